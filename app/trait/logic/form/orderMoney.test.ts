import { expect, test } from "vitest";
import { discountFields, followTotal, typeDiscount } from "./discount";
import { actualOf } from "./due";
import { setOrderDeposit, setOrderPrices, setOrderSums, startOrderMoney } from "./orderMoney";

test("an order comes from its lines to its deposit, which never exceeds its total", () => {
  const m = startOrderMoney();
  followTotal(m, 42);
  typeDiscount(m, "discount_rate", 90);
  m.cost = "5";
  expect(discountFields(m)).toMatchObject({ discount: 37.8, discount_val: 4.2 });
  expect(actualOf(m)).toBe(42.8);
  expect(setOrderDeposit(m, "9")).toBeUndefined(); // as a number, not as a text
  expect(m.deposit).toBe("9");
  expect(setOrderDeposit(m, "50")).toBe("定金不可超过总计金额");
  expect(m.deposit).toBe(42.8);
  followTotal(m, 30);
  expect(discountFields(m)).toEqual({ discount: 30, discount_rate: 100, discount_val: 0 });
  expect(actualOf(m)).toBe(35);
});

test("a deposit falls with the prices of another partner, and comes back with the right one's", () => {
  const m = startOrderMoney();
  setOrderSums(m, 100);
  setOrderDeposit(m, 100);
  expect(setOrderPrices(m, 90)).toBe("定金不可超过总计金额");
  expect(m.deposit).toBe(90);
  expect(setOrderPrices(m, 104)).toBeUndefined();
  expect(m.deposit).toBe(100);
});
