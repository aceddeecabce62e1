/*
 * Checks the arithmetic and the rules of a cart line without mounting anything. lineFigures writes
 * price, quantity, total and tax into the line it is given, while copyOf returns a new line and
 * leaves the old one as it was. The results depend on the stored company settings, so configure
 * runs before the figures are made.
 */
import type { BillLine } from "@contract/bills";
import { beforeEach, expect, test } from "vitest";
import { lineFigures } from "@/trait/logic/goods/figures";
import { setStorageSync } from "@/trait/storage";
import { copyOf, marksOf, priceLock, takesNegative } from "./cartLine";

const taxed = { isCanTax: 1, isCanSaleTax: 1, saleTaxRate: 13, saleTaxPriceMode: "price", price_decimal_digits: 2 };
/**
 * Replaces the whole settings, so a key that a test leaves out is unset.
 */
const configure = (sysCfg: object) => setStorageSync("sysCfg", sysCfg);
beforeEach(() => configure({ price_decimal_digits: 2, enable_serial: "1" }));

const line = (fields: Partial<BillLine> = {}): BillLine => ({
  uuid: "a",
  goods: 1,
  attr: -1,
  name: "抽纸",
  unit: 1,
  unitName: "箱",
  warehouse: 1,
  warehouseDis: "总仓",
  price: 8,
  discount: 90,
  discountprice: 7.2,
  nums: 3,
  total: 21.6,
  ...fields,
});

test.each([0, 1])("a new price is discounted, then taxed; so is a copy (new tax method: %i)", (isCanCalcTaxNew) => {
  configure({ ...taxed, isCanCalcTaxNew });
  const priced = line({ data: "急" });
  // 10 at a discount of 90 is 9, three pieces are 27, and 13 % of that is 3.51.
  lineFigures("xs", "cart").setPrice(priced, 10);
  expect(priced).toMatchObject({ price: 10, discountprice: 9, total: 27, tax: 3.51, tax_total: 30.51 });

  const copy = copyOf("xs", priced);
  expect(copy).toMatchObject({ uuidOld: "a", nums: 1, total: 9, tax: 1.17, tax_total: 10.17, data: "" });
  expect(copy.uuid).not.toBe("a");
  expect(priced).toMatchObject({ uuid: "a", nums: 3, tax: 3.51 });
});

// An empty discount means none, but a 0, as number or text, makes the price 0.
test.each([
  { discount: "", discountprice: 10, total: 30 },
  { discount: 0, discountprice: 0, total: 0 },
  { discount: "0", discountprice: 0, total: 0 },
])("a price of 10 with a discount of $discount is $discountprice", ({ discount, ...costs }) => {
  for (const place of ["cart", "editor", "drawer"] as const) {
    const priced = line({ discount });
    lineFigures("jh", place).setPrice(priced, 10);
    expect(priced, place).toMatchObject(costs);
  }
});

test("the amount of a line is exact, that of a copy is cut", () => {
  const weighed = line({ discountprice: 1.255 });
  lineFigures("xs", "cart").setNums(weighed, 2.5);
  expect(weighed).toMatchObject({ nums: 2.5, total: 3.1375 });
  // The copy has one piece, whose 1.255 is cut to 1.25, not rounded to 1.26.
  expect(copyOf("xs", weighed).total).toBe(1.25);
});

test("a line from before the company had taxes gets its tax with its new quantity", () => {
  configure(taxed);
  const old = line();
  // The line carries no tax yet: 10 × 7.2 is 72, and 13 % of it is 9.36.
  lineFigures("xs", "cart").setNums(old, 10);
  expect(old).toMatchObject({ total: 72, tax: 9.36, tax_total: 81.36 });
});

// The first copy has no pieces, as its quantity hung on serial numbers that are not copied.
// "&nbsp;" and "空批次" count as empty.
test.each<[Partial<BillLine>, string[], number]>([
  [{ serial: "S1,S2", batch: "B1", zp: true }, ["sn", "bn", "赠"], 0],
  [{ serial: "&nbsp;", batch: "空批次", zp: "0" }, [], 1],
  [{ serial: "", batch: "", zp: "1" }, ["赠"], 1],
])("%j is marked %j, and copied %i times", (fields, marks, nums) => {
  expect(marksOf(line(fields))).toEqual(marks);
  expect(copyOf("xs", line(fields))).toMatchObject({ nums, serial: "" });
});

test("which prices are locked, and which quantities may fall below zero", () => {
  const codes = ["xs", "ls", "xsyd", "xsth", "qtck", "jh"];
  configure({ isDisablePriceEdit: 1, isCanNumsF: 1 });
  expect(codes.filter((code) => priceLock(code, ""))).toEqual(["xs", "ls", "xsyd", "xsth"]);
  expect(codes.filter(takesNegative)).toEqual(["xs", "ls"]);
  configure({});
  // Without the settings nothing is locked by code, and "2" locks nothing either; "1" below does
  // so by itself.
  expect(codes.filter((code) => priceLock(code, "2") || takesNegative(code))).toEqual([]);
  expect(priceLock("xs", "1")).toBe("组装原商品无法修改价格");
});
