import { followPrices, followTotal } from "./discount";
import { actualOf, isMore, noPrice, type Priced } from "./due";

type Amount = string | number;

/** What was typed for an order. Nothing is owed for it yet; its deposit is all that moves. */
interface OrderGiven extends Priced {
  deposit: Amount;
  /** The deposit as it was typed, while another partner's prices cut it: he may be a slip. */
  depositBefore: Amount | null;
}

export const startOrderMoney = (): OrderGiven => ({ ...noPrice(), deposit: "", depositBefore: null });

/** What a cut has to tell the user, if anything. */
function takeDeposit(given: OrderGiven, wanted: Amount): string | undefined {
  const actual = actualOf(given);
  const isTooMuch = isMore(wanted, actual);
  given.deposit = isTooMuch ? actual : wanted;
  return isTooMuch ? "定金不可超过总计金额" : undefined;
}

export function setOrderDeposit(given: OrderGiven, typed: Amount): string | undefined {
  given.depositBefore = null;
  return takeDeposit(given, typed);
}

export function setOrderSums(given: OrderGiven, total: number) {
  given.depositBefore = null;
  followTotal(given, total);
}

/** The same goods have the prices of another partner or type of sale. */
export function setOrderPrices(given: OrderGiven, total: number): string | undefined {
  given.depositBefore ??= given.deposit;
  followPrices(given, total);
  if (Number(actualOf(given)) < 0) return undefined; // until that is put right, the deposit waits
  return takeDeposit(given, given.depositBefore);
}
