import { expect, test } from "vitest";
import { setOrderCost, setOrderDeposit, setOrderDiscount, setOrderTotal, startOrderMoney } from "./orderMoney";

test("an order comes from its lines to its deposit, which never exceeds its total", () => {
  const m = startOrderMoney();
  setOrderTotal(m, 42);
  setOrderDiscount(m, "discount_rate", 90);
  setOrderCost(m, "5");
  expect(m).toMatchObject({ discount: 37.8, discount_val: 4.2, actual: 42.8 });
  expect(setOrderDeposit(m, "9")).toBeUndefined(); // as a number, not as a text
  expect(m.deposit).toBe("9");
  expect(setOrderDeposit(m, "50")).toBe("定金不可超过总计金额");
  expect(m.deposit).toBe(42.8);
  setOrderTotal(m, 30);
  expect(m).toMatchObject({ discount: 30, discount_rate: 100, discount_val: 0, actual: 35 });
});
