/*
 * Checks that the figures of a bill line stay in step when one of them changes: quantity, price,
 * discount, amount and tax. A test stores a configuration, builds a line and sends it through the
 * setters that lineFigures() gives for a place such as the drawer or the editor. The setters
 * change the line itself, so steps in a row build on one another. The places differ in how they
 * treat amounts and quantities, which is why many cases name theirs.
 */
import type { BillLine } from "@contract/bills";
import { beforeEach, expect, test } from "vitest";
import { setStorageSync } from "../../storage";
import { accSub } from "../../accCalc";
import { sumLines } from "../form/lines";
import { decimalPrice } from "../global";
import { lineFigures, type LineFigures } from "./figures";

const taxed = { isCanTax: 1, isCanSaleTax: 1, saleTaxRate: 13, saleTaxPriceMode: "price" };
/**
 * The record is replaced as a whole: a switch that an earlier call set is gone unless it is passed
 * again.
 */
const configure = (sysCfg: object) => setStorageSync("sysCfg", { price_decimal_digits: 2, ...sysCfg });
beforeEach(() => configure({}));

const lineOf = (fields: Partial<BillLine> = {}) =>
  ({ nums: 0, price: 0, discount: 100, discountprice: 0, total: 0, ...fields }) as BillLine;

type Step = (line: BillLine, figures: LineFigures) => void;
/**
 * Made before a configuration is stored, which does no harm: lineFigures() picks the rules of the
 * place here, and the setters read the configuration when they are called.
 */
const drawer = lineFigures("xs", "drawer");

test("quantity, price and discounts follow one another", () => {
  const line = lineOf();
  // The steps share one line. Setting the discounted price to 2.25 beside a price of 2.5 makes the
  // discount 90, and the next price of 10 is reduced by that same discount to 9, times 4 pieces is
  // 36.
  const steps: [Step, Partial<BillLine>][] = [
    [(to) => drawer.setPrice(to, 2.5), { discountprice: 2.5, total: 0 }],
    [(to) => drawer.setNums(to, 4), { total: 10 }],
    [(to) => drawer.setDiscount(to, 80), { discountprice: 2, total: 8 }],
    [(to) => drawer.setDiscountprice(to, 2.25), { discount: 90, total: 9 }],
    [(to) => drawer.setPrice(to, 10), { discountprice: 9, total: 36 }],
  ];
  for (const [step, expected] of steps) {
    step(line, drawer);
    expect(line).toMatchObject(expected);
  }
  // With a price of 0 there is nothing to work a percentage out from, so the discount stays at
  // 100.
  const free = lineOf();
  drawer.setDiscountprice(free, 3);
  expect(free.discount).toBe(100);
});

test("figures that were set by hand come back to the cent", () => {
  const line = lineOf({ nums: 2 });
  drawer.setStart(line, { price: 9.99, discount: 90, discountprice: 8.99 });
  expect(line).toMatchObject({ price: 9.99, discount: 90, discountprice: 8.99, total: 17.98 });
  // A start without a discount takes over the 90 that the line already has; 20 becomes 18, and two
  // pieces cost 36.
  drawer.setStart(line, { price: 20 });
  expect(line).toMatchObject({ discount: 90, discountprice: 18, total: 36 });
});

/**
 * Stands both for the start and for the expected result where an amount must be ignored.
 */
const nothing = { nums: 3, price: 5, discount: 90 };
// The rounded price is taken if it makes up the amount again, else the price is cut so that the
// line never costs more than was typed. 2 for 3 pieces gives 0.67, which makes 2.01, so it becomes
// 0.66. 39.05 for 7.3 gives 5.35, which makes 39.055 and is cut to 39.05, so it holds. A negative
// amount counts once the field is left, and in a place that may turn the quantity round: -12 for 3
// pieces becomes -3 at 4.
test.each<[Parameters<typeof lineFigures>[1], Partial<BillLine>, number, boolean, Partial<BillLine>]>([
  ["drawer", { nums: 3 }, 10, false, { nums: 3, price: 3.33, discountprice: 3.33, discount: 100, total: 9.99 }],
  ["drawer", { nums: 3 }, 2, false, { price: 0.66 }],
  ["drawer", { nums: 7.3 }, 39.05, false, { price: 5.35, discountprice: 5.35 }],
  ["attrDrawer", { nums: 7.3 }, 39.05, false, { price: 5.35, discountprice: 5.35 }],
  ["drawer", { nums: 0 }, 10, false, { nums: 1, price: 10 }],
  ["drawer", { nums: 0, discount: 90 }, 0, true, { nums: 0, discount: 90 }],
  ["editor", { nums: 0, discount: 90 }, 10, true, { nums: 0, discount: 90 }],
  ["drawer", nothing, -12, false, nothing],
  ["drawer", nothing, -12, true, { nums: -3, price: 4, discount: 100 }],
  ["attrDrawer", nothing, -12, true, nothing],
])("%s, %j: an amount of %d (left: %s) gives %j", (place, start, amount, isLeft, expected) => {
  const line = lineOf(start);
  lineFigures("xs", place).setAmount(line, amount, isLeft);
  expect(line).toMatchObject(expected);
});

test("only the editor cuts the amount", () => {
  const totals = (["cart", "drawer", "attrDrawer", "editor"] as const).map((place) => {
    const line = lineOf({ discountprice: 3.33 });
    lineFigures("xs", place).setNums(line, 0.5);
    return line.total;
  });
  // 0.5 times 3.33 is 1.665. The editor cuts this to 1.66 and does not round it up.
  expect(totals).toEqual([1.665, 1.665, 1.665, 1.66]);
});

const editor = lineFigures("xs", "editor");

// Typing a price with tax digit by digit must not wear the discount away: after 1, 11 and 11.3 it
// is still 90. An amount typed here stays even if no price makes it up: 10 for 3 pieces keeps its
// total beside a price of 3.33, and a new rate of 6 taxes that 10, not 9.99. For 100 pieces at 1
// with tax the total is likewise taken out of 100, giving 88.5 and not 100 times 0.88.
test.each<[string, Partial<BillLine>, Step, Partial<BillLine>]>([
  [
    "price",
    { nums: 3, discount: 90 },
    (line) => editor.setPrice(line, 20),
    { discountprice: 18, total: 54, tax: 7.02, tax_price: 20.34, tax_discountprice: 20.34, tax_total: 61.02 },
  ],
  ["price, all taken off", { nums: 3, discount: 0 }, (line) => editor.setPrice(line, 20), { discount: 0, total: 0 }],
  [
    "price with tax",
    { nums: 3, discount: 90 },
    (line) => ["1", "11", "11.3"].forEach((typed) => editor.setTaxPrice(line, typed)),
    { price: 10, discount: 90, discountprice: 9, total: 27, tax: 3.51, tax_total: 30.51 },
  ],
  [
    "price with tax of many",
    { nums: 100 },
    (line) => editor.setTaxPrice(line, 1),
    { price: 0.88, total: 88.5, tax: 11.5, tax_total: 100 },
  ],
  [
    "price with tax of none",
    { nums: 0 },
    (line) => editor.setTaxPrice(line, 11.3),
    { price: 10, tax_price: 11.3, total: 0, tax: 0, tax_total: 0 },
  ],
  [
    "discounted price",
    { nums: 3, price: 12 },
    (line) => editor.setDiscountprice(line, 10),
    { price: 12, discount: 83.33, total: 30, tax_total: 33.9 },
  ],
  [
    "amount",
    { nums: 3, price: 12, discount: 90 },
    (line) => editor.setAmount(line, 10),
    { price: 3.33, discountprice: 3.33, discount: 100, total: 10, tax: 1.3, tax_total: 11.3 },
  ],
  [
    "amount of weighed goods",
    { nums: 7.3, price: 6 },
    (line) => editor.setAmount(line, 39.05),
    { price: 5.35, discountprice: 5.35, total: 39.05 },
  ],
  ["amount below zero, typed", { nums: 2, price: 7 }, (line) => editor.setAmount(line, -50), { nums: 2, price: 7 }],
  [
    "amount below zero, left",
    { nums: 2, price: 7 },
    (line) => editor.setAmount(line, -50, true),
    { nums: -2, price: 25, discountprice: 25, total: -50 },
  ],
  ["tax", { nums: 1, total: 10 }, (line) => editor.setTax(line, 1.29), { tax: 1.29, tax_total: 11.29, total: 10 }],
  [
    "rate",
    { nums: 2, discountprice: 10, total: 20 },
    (line) => editor.setTaxRate(line, 6),
    { tax: 1.2, tax_price: 10.6, tax_total: 21.2, total: 20 },
  ],
  [
    "rate beside an amount that no price makes up",
    { nums: 3, price: 3.33, discountprice: 3.33, total: 10 },
    (line) => editor.setTaxRate(line, 6),
    { price: 3.33, total: 10, tax: 0.6, tax_total: 10.6 },
  ],
])("the editor follows a new %s on %j", (_figure, start, change, expected) => {
  // The setters read the configuration while they run, so it has to be stored before the change.
  // It replaces the plain one from beforeEach.
  configure(taxed);
  const line = lineOf({ tax_rate: 13, ...start });
  change(line, editor);
  expect(line).toMatchObject(expected);
});

test("the new tax method needs no quantity for the price of one", () => {
  configure({ ...taxed, isCanCalcTaxNew: 1 });
  const line = lineOf({ tax_rate: 13, discount: 90 });
  // The price is taken out of 11.3 although there is no piece yet; the amounts must still end at
  // 0.
  editor.setTaxPrice(line, 11.3);
  expect(line).toMatchObject({ price: 10, discount: 90, discountprice: 9, total: 0, tax: 0, tax_total: 0 });
});

test.each([0, 1])("a price with tax is taken apart (new tax method: %i)", (isCanCalcTaxNew) => {
  configure({ ...taxed, isCanCalcTaxNew });
  const line = lineOf({ nums: 2, tax_rate: 13 });
  drawer.setTaxPrice(line, 11.3);
  expect(line).toMatchObject({ price: 10, discountprice: 10, discount: 100, total: 20, tax: 2.6, tax_total: 22.6 });
  // A new rate leaves the price without tax alone: two pieces at 10 now carry 1.2 of tax instead
  // of 2.6.
  drawer.setTaxRate(line, 6);
  expect(line).toMatchObject({ price: 10, tax: 1.2, tax_total: 21.2 });
});

test.each(["0", "1"])(
  "a price that is kept with tax costs that, in every place and number (new tax method: %s)",
  (isCanCalcTaxNew) => {
    configure({ ...taxed, saleTaxPriceMode: "tax_price", isCanCalcTaxNew });
    for (const place of ["drawer", "attrDrawer", "editor", "cart"] as const) {
      const figures = lineFigures("xs", place);
      const line = lineOf({ tax_rate: 13 });
      // The price comes before the quantity, so setNums() has to remember that it was agreed with
      // tax. Working from the rounded 0.88 would give 99.44 for 100 pieces instead of 100.
      figures.setPresetAtRate(line, { price: 1 });
      figures.setNums(line, 100);
      expect(line, place).toMatchObject({ price: 0.88, tax_price: 1, tax_total: 100 });
      figures.setPresetAtRate(line, { price: 100, discount: 90 });
      expect(line, place).toMatchObject({ price: 88.5, discount: 90, tax_price: 100, tax_total: 9000 });
    }
  },
);

test("a line has as many pieces as serial numbers, whatever is typed", () => {
  configure({ enable_serial: "1" });
  const line = lineOf({ serial: "A1,A2", nums: 2, price: 5, discountprice: 5 });
  // The two codes in serial outweigh the typed 10. A negative amount is refused as well, since
  // numbered pieces cannot be turned into a negative quantity.
  drawer.setNums(line, 10);
  expect(line).toMatchObject({ nums: 2, total: 10 });
  drawer.setAmount(line, -8, true);
  expect(line).toMatchObject({ nums: 2, total: 10 });
});

test.each<[string, string, number, Partial<BillLine>]>([
  ["ten pieces are a carton", "1", 10, { unit: 2, nums: 1, price: 96, total: 96 }],
  ["twenty are two", "1", 20, { unit: 2, nums: 2, total: 192 }],
  ["eleven go singly, each at its share", "1", 11, { unit: 1, unitName: "只", nums: 11, price: 9.6, total: 105.6 }],
  ["switched off, numbers hold no quantity", "0", 11, { unit: 2, nums: 3, total: 288 }],
])("numbered pieces in a carton of ten: %s", (_, enable_serial, count, expected) => {
  configure({ enable_serial });
  const multi_unit_info = [
    { id: 1, nums: "1", nameOr: "只" },
    { id: 2, nums: "10", nameOr: "箱" },
  ];
  const serial = Array.from({ length: count }, (_code, at) => `E${at}`).join();
  const line = lineOf({ unit: 2, unitName: "箱", multi_unit_info, serial, price: 96, discountprice: 96 });
  // The typed 3 counts only when serial numbers are switched off. Eleven codes do not fill whole
  // cartons, so the line moves to the single unit, and its price is divided by ten from 96 to 9.6.
  drawer.setNums(line, 3);
  expect(line).toMatchObject(expected);
});

type Told = [step: Step, tax_total: number];
const cart = lineFigures("xs", "cart");
// At rate 6 the price without tax of 7.5, which is 6.64, stays: 664 with tax is 703.84. Going back
// to 13 from 7.5 at rate 6 starts from 7.08 and gives 800.04. An amount of 1000 for 300 pieces is
// shared out by quantity: 301 cost 1003.33, with tax 1133.76, and 300 come back to exactly 1130.
// Typing a price that the line already has must change nothing, because its rounded form without
// tax would not lead back to 1000.
test.each<[string, object, Partial<BillLine>, Told[]]>([
  [
    "prices with tax keep their discounts with tax",
    { saleTaxPriceMode: "tax_price" },
    { nums: 100 },
    [
      [(line) => cart.setAgreedPrice(line, 10), 1000],
      [(line) => editor.setDiscount(line, 90), 900],
      [(line) => editor.setDiscount(line, 100), 1000],
      [(line) => editor.setPrice(line, line.price), 1000],
      [(line) => cart.setAgreedPrice(line, cart.agreedPrice(line)), 1000],
      [(line) => cart.setAgreedPrice(line, 16.5), 1650],
    ],
  ],
  [
    "another rate keeps the price without tax, and the amount follows it",
    { saleTaxPriceMode: "tax_price" },
    { nums: 100 },
    [
      [(line) => cart.setAgreedPrice(line, 7.5), 750],
      [(line) => editor.setTaxRate(line, 6), 703.84],
      [(line) => cart.setAgreedPrice(line, 7.5), 750],
      [(line) => drawer.setTaxRate(line, 13), 800.04],
    ],
  ],
  [
    "an amount that was typed is taxed itself, and comes back with its quantity",
    {},
    { nums: 300 },
    [
      [(line) => editor.setAmount(line, 1000), 1130],
      [(line) => cart.setNums(line, 301), 1133.76],
      [(line) => cart.setNums(line, 300), 1130],
      [(line) => editor.setTaxRate(line, 6), 1060],
    ],
  ],
  [
    "one more and one less changes nothing, whichever price was typed",
    {},
    { nums: 1000 },
    [
      [(line) => editor.setPrice(line, 9.99), 11288.7],
      [(line) => cart.setNums(line, 1001), 11299.99],
      [(line) => cart.setNums(line, 1000), 11288.7],
      [(line) => editor.setTaxPrice(line, 11.29), 11290],
      [(line) => cart.setNums(line, 1001), 11301.29],
      [(line) => cart.setNums(line, 1000), 11290],
    ],
  ],
])("%s", (_, sysCfg, start, steps) => {
  // Both tax methods have to give the same sums; the line is built anew so that neither run
  // inherits figures.
  for (const isCanCalcTaxNew of [0, 1]) {
    configure({ ...taxed, ...sysCfg, isCanCalcTaxNew, isCanCalcTaxOr: 1 });
    const line = lineOf({ tax_rate: 13, ...start });
    const told = steps.map(([step]) => {
      step(line, cart);
      // After a step the amount with tax, less the tax, must still be the amount without it, also
      // where rounding was needed.
      expect(decimalPrice(accSub(line.tax_total, line.tax))).toBe(decimalPrice(line.total));
      return line.tax_total;
    });
    expect(told).toEqual(steps.map(([, tax_total]) => tax_total));
  }
});

test("after the company gave up taxes an old line costs what it did, until it changes", () => {
  configure(taxed);
  const line = lineOf({ nums: 2, tax_rate: 13 });
  editor.setPrice(line, 100);
  configure({});
  // A remark is not a figure, so it must not make the line lose its tax: two pieces at 100 still
  // cost 226.
  line.data = "新备注";
  expect(sumLines("xs", [line]).totalPrice).toBe(226);
  cart.setNums(line, 3);
  expect(sumLines("xs", [line]).totalPrice).toBe(300);
  // The new quantity takes the tax fields off the line altogether, and three pieces then cost a
  // plain 300.
  expect(line).not.toHaveProperty("tax_total");
});
