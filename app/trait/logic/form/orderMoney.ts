import { accAdd, accSub } from "../../accCalc";
import { decimalPrice } from "../global";
import { followTotal, noDiscount, typeDiscount, type Discounted, type DiscountField } from "./discount";

type Amount = string | number;

/** The amounts of an order. Nothing is owed for it yet; its deposit is all that moves. */
interface OrderMoney extends Discounted {
  cost: Amount;
  /** `discount` + `cost`. */
  actual: Amount;
  deposit: Amount;
}

export const startOrderMoney = (): OrderMoney => ({ ...noDiscount(), cost: "", actual: "", deposit: "" });

const followDiscount = (m: OrderMoney) => {
  m.actual = decimalPrice(accAdd(m.discount, m.cost));
};

export function setOrderTotal(m: OrderMoney, total: number) {
  followTotal(m, total);
  followDiscount(m);
}

export function setOrderDiscount(m: OrderMoney, field: DiscountField, typed: Amount) {
  if (typeDiscount(m, field, typed)) followDiscount(m);
}

export function setOrderCost(m: OrderMoney, cost: Amount) {
  m.cost = cost;
  followDiscount(m);
}

/** Gives what to tell the user, if anything. */
export function setOrderDeposit(m: OrderMoney, deposit: Amount): string | undefined {
  const isMore = accSub(deposit, m.actual) > 0;
  m.deposit = isMore ? m.actual : deposit;
  return isMore ? "定金不可超过总计金额" : undefined;
}
