import { actualOf, isMore, noPrice, type Priced } from "./due";

type Amount = string | number;

/** What was typed for an order. Nothing is owed for it yet; its deposit is all that moves. */
interface OrderGiven extends Priced {
  deposit: Amount;
}

export const startOrderMoney = (): OrderGiven => ({ ...noPrice(), deposit: "" });

/** Gives what to tell the user, if anything. */
export function setOrderDeposit(given: OrderGiven, typed: Amount): string | undefined {
  const actual = actualOf(given);
  const isTooMuch = isMore(typed, actual);
  given.deposit = isTooMuch ? actual : typed;
  return isTooMuch ? "定金不可超过总计金额" : undefined;
}
