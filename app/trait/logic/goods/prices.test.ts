/*
 * Checks which price a line gets when its unit changes, and which day counts as that of the last
 * deal.
 */
import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { lastPriceDayOf, priceOfUnit } from "./prices";

/**
 * Each column holds a different price, so the result reveals which one was read. A last price of
 * "0.00" counts as none, and an empty sale type is treated as "xs".
 */
const simple = { buy: "1", sell: "2", retail: "3", last: "" };
test.each([
  ["9", 4, "xs", { ...simple, last: "9" }],
  ["2", 4, "", { ...simple, last: "0.00" }],
  ["2", 5, "", simple],
  ["3", 5, "ls", simple],
  ["3", 6, "ls", simple],
  ["1", 1, "", simple],
])("a new unit costs %s (type %i, sold as %j)", (price, chooseType, saleType, prices) => {
  expect(priceOfUnit({ chooseType, saleType }, prices).price).toBe(price);
});

const last = (lastPriceDay: string) => ({ isLastPrice: 1, lastPriceDay });
const red = { nod: "5", ...last("昨天") };
const blue = { nod: "6", isLastPrice: 0, lastPriceDay: "" };
// A line with a subName looks for its own item; a sole item stands in when the key does not match,
// but among several the answer is "". Without a subName or items, the day of the reply itself
// counts.
test.each<[string, object[], Partial<BillLine>]>([
  ["昨天", [red, blue], { subName: "红", attr: "5" }],
  ["", [red, blue], { subName: "蓝", attr: "6" }],
  ["", [red, blue], { subName: "绿", attr: "7" }],
  ["昨天", [red], { subName: "绿", attr: -1, attrId: "" }],
  ["上周", [red], { subName: "", attr: -1 }],
  ["上周", [], { subName: "红", attr: -1 }],
])("last price %j among %j for %j", (day, attrList, line) => {
  const reply = { ...last("上周"), attrList } as Parameters<typeof lastPriceDayOf>[0];
  expect(lastPriceDayOf(reply, line as BillLine)).toBe(day);
});

test("a new unit keeps the grade of the customer, and an agreed price takes no further discount", () => {
  const column = { chooseType: 4, saleType: "xs" };
  const graded = {
    ...simple,
    gradePrice: "90",
    gradePriceFill: "discount",
    gradePriceOr: "100",
    gradeDiscount: "90",
  } as const;
  // The grade gives 100 at discount 90, not its already reduced 90, which would be discounted
  // twice.
  expect(priceOfUnit(column, graded)).toEqual({ price: "100", discount: "90" });
  expect(priceOfUnit(column, { ...graded, last: "88" })).toEqual({ price: "88", discount: 100 });
});
