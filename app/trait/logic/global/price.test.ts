import { beforeEach, expect, test } from "vitest";
import { removeStorageSync, setStorageSync } from "../../storage";
import {
  calcDiscount,
  calcDiscountPrice,
  calcTax,
  calcTaxByNums,
  calcTaxContain,
  getChooseInfo,
  getPriceByChooseType,
  getTaxPriceMode,
  getTaxRate,
  isCanTax,
  isCanTaxFunc,
  isHideLinePrice,
} from "./price";

const taxed = { isCanTax: "1", isCanSaleTax: "1", isCanPurchaseTax: "0", saleTaxRate: "13", purchaseTaxRate: "9" };
beforeEach(() => void setStorageSync("sysCfg", taxed));

test.each([
  ["db", 1, "出库仓库"],
  ["xsth", 5, "入库仓库"],
  ["abc", 0, ""],
  ["constructor", 0, ""],
])("%s asks for goods as type %d", (code, chooseType, warehouseTips) => {
  expect(getChooseInfo(code)).toEqual({ chooseType, warehouseTips });
});

test.each([
  [1, "ls", 1],
  [4, "xs", 2],
  [4, "ls", 3],
  [5, "", 0],
  [6, "ls", 2],
  [10, "", 1],
  [11, "", 2],
  [0, "xs", 0],
])("type %d and sale type %j start with price column %d", (chooseType, saleType, expected) => {
  expect(getPriceByChooseType(chooseType, saleType, { buy: 1, sell: 2, retail: 3 })).toBe(expected);
});

test.each([
  ["xs", true, true, "13"],
  ["jh", true, false, "9"],
  ["db", false, false, false],
])("%s and taxes", (code, canTax, applies, rate) => {
  expect([isCanTax(code), isCanTaxFunc(code), getTaxRate(code)]).toEqual([canTax, applies, rate]);
});

test("without the feature there is no rate, and prices are without tax", () => {
  removeStorageSync("sysCfg");
  expect([getTaxRate("xs"), getTaxPriceMode("xs"), isCanTax("xs")]).toEqual([0, "price", false]);
});

test("a line takes tax fields only where taxes apply", () => {
  const line = { nums: 3, price: 10, discountprice: 9, total: 27 };
  expect(calcTax("xs", line, 10)).toMatchObject({ tax: 3.51, tax_total: 30.51 });
  expect([calcTax("jh", line, 10), calcTaxContain("jh", line), calcTaxByNums("db", line)]).toEqual([true, true, true]);
});

test("a discount and its price follow each other, cut to the places", () => {
  expect(calcDiscountPrice(9.99, 85)).toBe(8.49);
  expect(calcDiscount(9.99, 8.49)).toBe(84.98);
  expect(calcDiscount(0, 5)).toBe(100);
});

test("each right hides the prices of its own bills", () => {
  setStorageSync("userType", 2);
  setStorageSync("rootList", [{ name: "purchase_price" }]);
  expect(["xs", "qtck", "jh", "qtrk", "db", "abc"].map(isHideLinePrice)).toEqual([
    false,
    false,
    true,
    true,
    true,
    false,
  ]);
});
