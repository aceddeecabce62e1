/*
 * Pins the tax figures of bill lines by worked examples at 13 percent and two places. Prices are
 * taken first as without tax, then as containing it, then a line gets a new quantity; the last
 * test covers how settings are read from the configuration. The three settings objects differ in
 * one flag at a time, so the same line can show where the methods part.
 */
import { describe, expect, test } from "vitest";
import { calcHsTaxVal, calcTax, calcTaxByNums, calcTaxContain, taxSettings, type TaxSettings } from "./tax";

const old: TaxSettings = { rate: 13, priceMode: "price", isNew: false, keepsUnitPrice: false, places: 2 };
const fresh: TaxSettings = { ...old, isNew: true };
const unrounded: TaxSettings = { ...fresh, keepsUnitPrice: true };

describe("from a price without tax", () => {
  const discounted = { nums: 3, discountprice: 9 };
  // Chosen because rounding shows: 7 × 9.99 = 69.93, and its tax of 9.09 makes 79.02. The new
  // method multiplies the rounded unit price, 7 × 11.29 = 79.03; unrounded, 7 × 11.2887 comes back
  // to 79.02.
  const seven = { nums: 7, discountprice: 9.99 };
  // An empty discounted price falls back to the price, 3 × 10 with 3.9 tax, while 0 is a real
  // price and stays free. Negative halves round away from zero: -0.065 becomes -0.07.
  test.each([
    ["old", old, discounted, 10, { tax: 3.51, tax_price: 11.3, tax_discountprice: 10.17, tax_total: 30.51 }],
    ["old", old, seven, 9.99, { tax: 9.09, tax_price: 11.29, tax_discountprice: 11.29, tax_total: 79.02 }],
    ["new", fresh, seven, 9.99, { tax: 9.09, tax_price: 11.29, tax_discountprice: 11.29, tax_total: 79.03 }],
    ["new, unrounded", unrounded, seven, 9.99, { tax: 9.09, tax_price: 11.29, tax_total: 79.02 }],
    ["old, goods given back", old, { nums: -1, discountprice: 0.5 }, 0.5, { tax: -0.07, tax_total: -0.57 }],
    ["old, never discounted", old, { nums: 3, discountprice: "" }, 10, { tax: 3.9, tax_total: 33.9 }],
    ["old, free of charge", old, { nums: 3, discountprice: 0 }, 10, { tax: 0, tax_price: 11.3, tax_total: 0 }],
  ])("%s method %#", (_name, settings, line, price, expected) => {
    expect(calcTax(settings, line, price)).toMatchObject({ ...expected, tax_rate: 13 });
  });

  test("an emptied rate means no tax, a missing one the company's", () => {
    const line = { nums: 1, discountprice: 100 };
    expect(calcTax(old, { ...line, tax_rate: "" }, 100)).toMatchObject({ tax: 0, tax_total: 100, tax_rate: 0 });
    expect(calcTax(old, line, 100)).toMatchObject({ tax: 13, tax_total: 113 });
  });
});

describe("from a price with tax", () => {
  // Tax is what remains after the net total: 30 / 1.13 = 26.55, leaving 3.45. The new method's
  // rows pass neither `discountprice` nor `total`, so these must come from price, discount and
  // quantity.
  test.each([
    [
      old,
      { price: 11.3, discount: 90, discountprice: 10.17, nums: 3, total: 30.51 },
      { price: 10, discountprice: 9, total: 27, tax: 3.51, tax_price: 11.3, tax_discountprice: 10.17 },
    ],
    [
      old,
      { price: 10, discount: 100, discountprice: 10, nums: 3, total: 30 },
      { price: 8.85, discountprice: 8.85, total: 26.55, tax: 3.45, tax_total: 30 },
    ],
    [
      fresh,
      { price: 10, nums: 3 },
      { price: 8.85, discountprice: 8.85, total: 26.55, tax: 3.45, tax_total: 30, tax_price: 10 },
    ],
    [
      fresh,
      { price: 11.3, discount: 90, nums: 3 },
      { price: 10, discountprice: 9, total: 27, tax: 3.51, tax_price: 11.3, tax_discountprice: 10.17 },
    ],
    [fresh, { price: 10, nums: 0 }, { price: 8.85, discountprice: 8.85, total: 0, tax: 0, tax_total: 0 }],
  ])("%#", (settings, line, expected) => {
    expect(calcTaxContain(settings, line)).toMatchObject({ ...expected, tax_rate: 13 });
  });

  // The same 11.3 is either 10 plus 1.3 tax, or a net price that gets 1.47 on top. A fourth
  // argument of true means net here, even though the settings say "tax_price".
  test("the company's price mode decides, unless the caller does", () => {
    const line = { price: 11.3, discount: 100, discountprice: 11.3, nums: 1, total: 11.3 };
    const withTax: TaxSettings = { ...old, priceMode: "tax_price" };
    expect(calcTax(withTax, line, 11.3)).toMatchObject({ price: 10, tax: 1.3 });
    expect(calcTax(withTax, line, 11.3, true)).toMatchObject({ tax: 1.47, tax_price: 12.77 });
    expect(calcTax(old, line, 11.3, "tax_price")).toMatchObject({ price: 10, tax: 1.3 });
  });

  test("no rate makes it throw", () => {
    // At -100 the factor 1 + rate / 100 is 0 and cannot be divided by; the total is still expected
    // to be 10.
    expect(calcHsTaxVal(old, 1, 10, -100).tax_total).toBe(10);
  });
});

// In the row agreed with tax, 100 × 1 must stay exactly 100, so the tax is 100 - 88.50 = 11.5 and
// not 13 percent of 88, which is 11.44.
test.each([
  ["old", old, { nums: 4, discountprice: 9, tax_price: 11.3, tax_discountprice: 10.17 }, 4.68, 40.68],
  ["old, cut once", old, { nums: 4.5, discountprice: 9, tax_price: 11.3, tax_discountprice: 10.17 }, 5.27, 45.77],
  ["new", fresh, { nums: 7, discountprice: 9.99, tax_price: 11.29, tax_discountprice: 11.29 }, 9.09, 79.03],
  [
    "new, agreed with tax",
    { ...fresh, priceMode: "tax_price" as const },
    { nums: 100, discountprice: 0.88, tax_price: 1, tax_discountprice: 1 },
    11.5,
    100,
  ],
  ["old, on a line without tax fields", old, { nums: 3, price: 10, discountprice: 9 }, 3.51, 30.51],
])("a new quantity: %s", (_name, settings, line, tax, tax_total) => {
  expect(calcTaxByNums(settings, line)).toMatchObject({ tax, tax_total });
});

test("each side of the business has its own switch, rate and price mode", () => {
  // The purchase side has no rate or mode here, and the switch for the new method is missing,
  // which must read as off.
  const sysCfg = {
    isCanTax: "1",
    isCanSaleTax: "1",
    isCanPurchaseTax: "0",
    saleTaxRate: "13",
    saleTaxPriceMode: "tax_price",
    price_decimal_digits: "3",
  };
  // The rate stays the stored string, whereas the places become a number.
  expect(taxSettings("xsth", sysCfg)).toMatchObject({ rate: "13", priceMode: "tax_price", places: 3, isNew: false });
  expect(taxSettings("jh", sysCfg)).toBeUndefined();
  // Switches count as on for 1 as well as "1"; a missing price mode means "price".
  expect(taxSettings("jh", { ...sysCfg, isCanPurchaseTax: 1 })).toMatchObject({ priceMode: "price" });
  expect(taxSettings("db", sysCfg)).toBeUndefined();
  // `isCanTax` stands above both sides: at 0 it turns tax off although the sales switch is on.
  expect(taxSettings("xs", { ...sysCfg, isCanTax: 0 })).toBeUndefined();
});
