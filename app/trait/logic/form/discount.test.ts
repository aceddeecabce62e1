import { expect, test } from "vitest";
import { followTotal, noDiscount, typeDiscount, type DiscountField } from "./discount";

test.each([
  [42, "discount_rate", 90, { discount: 37.8, discount_val: 4.2 }],
  [10.01, "discount_rate", 33, { discount: 3.3, discount_val: 6.71 }],
  [10.01, "discount_val", 3, { discount: 7.01, discount_rate: 70.02 }],
  [0, "discount_val", 3, { discount: -3, discount_rate: 100 }],
  [0, "discount_rate", 50, { discount: 0, discount_val: 0 }],
  [200, "discount", 180, { discount_rate: 90, discount_val: 20 }],
] satisfies [number, DiscountField, number, object][])("of %d the user types %s %d", (total, field, typed, result) => {
  const m = noDiscount();
  followTotal(m, total);
  typeDiscount(m, field, typed);
  expect(m).toMatchObject(result);
});

test("what was agreed on another bill holds in proportion, and whole for all of it, until an amount is typed", () => {
  const m = { ...noDiscount(), agreed: { total: "120", discount: "116" } };
  followTotal(m, 108);
  expect(m).toMatchObject({ discount: 104.4, discount_val: 3.6 });
  followTotal(m, 120);
  expect(Number(m.discount)).toBe(116);
  typeDiscount(m, "discount", 116); // only touched
  followTotal(m, 60);
  expect(m.discount).toBe(58);
  typeDiscount(m, "discount", 50);
  followTotal(m, 72);
  expect(m.discount).toBe(72);
});
