import { expect, test } from "vitest";
import { discountFields, followTotal, noDiscount, typeDiscount, type Discounted, type DiscountField } from "./discount";

type Step = (m: Discounted) => unknown;
function followed(total: number, added = 0): Step {
  return (m) => followTotal(m, total, added);
}
function typed(field: DiscountField, value: string | number): Step {
  return (m) => typeDiscount(m, field, value);
}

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
  expect(discountFields(m)).toMatchObject(result);
});

test.each([
  ["fewer, and all again", [followed(108), followed(120)], 60],
  ["fewer", [followed(108)], 54],
  ["other goods beside them, and fewer", [followed(132, 12), followed(72, 12)], 42],
  ["a field that is only touched", [typed("discount", "60"), followed(108)], 54],
  ["another amount, and fewer", [typed("discount", 55), followed(108)], 49.5],
  ["another rate, and fewer", [typed("discount_rate", 40), followed(60)], 24],
  ["an amount for a tenth, and all again", [followed(12), typed("discount", 5), followed(120)], 50],
  ["an amount that is wiped out, and fewer", [typed("discount", ""), followed(108)], 54],
  ["an amount for them and other goods", [followed(132, 12), typed("discount", 70), followed(120)], 58],
  ["less than the other goods alone cost", [followed(132, 120), typed("discount", 100), followed(120)], 0],
  ["an amount for other goods alone", [followed(12, 12), typed("discount", 10), followed(120)], 60],
])("goods for 120 were agreed at 60; then %s", (_, steps, discount) => {
  const m = { ...noDiscount(), total: "120", discount: "60", agreed: { total: "120", discount: "60" } };
  for (const step of steps) step(m);
  expect(Number(m.discount)).toBe(discount);
});
