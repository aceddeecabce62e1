import type { GoodsBill } from "@contract/replies/loadedBills";
import { accAdd, accMul, accSub, isZero } from "../../accCalc";
import { decimalPrice } from "../global";
import { discountOf, discountTo, noDiscount, type Discounted, type DiscountField } from "./discount";

type Amount = string | number;

/** What was agreed for a bill: for its goods, and beside them. */
export interface Priced extends Discounted {
  cost: Amount;
  /** What a saved bill has: it stays while the bill comes to the same, whatever places and points the company has now. */
  saved: { actual: Amount; integral_val: Amount } | null;
}
export const noPrice = (): Priced => ({ ...noDiscount(), cost: "", saved: null });

/** What a loaded bill has; `isSaved` unless it is only made from that. */
export function loadPrice(given: Priced, { class: header }: GoodsBill, isSaved: boolean) {
  const { total, discount, cost, actual, integral_val } = header;
  given.total = total;
  discountTo(given, discount);
  given.cost = cost;
  given.saved = isSaved ? { actual, integral_val } : null;
}

const isAsSaved = ({ discount, cost, saved }: Priced) =>
  saved !== null && accSub(accAdd(discount, cost), saved.actual) === 0;

/** The discounted total with the other costs. */
export function actualOf(given: Priced): Amount {
  if (isAsSaved(given)) return given.saved!.actual;
  const { total, discount, cost } = given;
  const isEmpty = total === "" && discount === "" && cost === "";
  return isEmpty ? "" : decimalPrice(accAdd(discount, cost));
}

/** What changes the due above what is paid, and may be a slip: an amount that is typed, goods, or their partner. */
export type Corrected = DiscountField | "cost" | "deposit" | "goods" | "partner";

/** What is taken and paid of a due. */
interface Settled {
  /** What is taken from the deposit of the bill's order. */
  deposit: Amount;
  /** Nobody has typed `deposit`: `depositFree` is taken instead. */
  isDepositFree: boolean;
  /** What is taken of the stored value, as it was typed; null while nobody has: then all that can be. */
  dk: Amount | null;
  /** What was due when `dk` was typed: the deduction was meant for that amount alone. */
  dkFor: Amount;
  /** What is paid now, as it was typed; null while nobody has: then the company's setting tells. */
  money: Amount | null;
  /** What was left to pay when `money` was typed: the payment was meant for that amount alone. */
  moneyFor: Amount;
  /** `money` was not typed in digits: all that was left to pay then was taken with one tap. */
  isAllTaken: boolean;
}

/** What was typed for a bill that is owed, and what is known beside it: `workOut` tells what follows from that. */
export interface DueGiven extends Priced, Settled {
  /** How the due is called. */
  due: "本单应收" | "本单应付";

  /** What other bills leave of the order's deposit, those that wait for approval, too. */
  depositFree: Amount;
  /** The most that can be typed: those that wait may never be approved. */
  depositSup: Amount;

  /** The company keeps stored value for its customers. */
  isCz: boolean;
  /** Stored value is taken for this bill. */
  autoBalance: boolean;
  /** What the customer has. */
  balanceOr: Amount;
  /** What the saved bill has taken already. */
  dkSaved: Amount;
  /** All that the customer has can be taken. Of a saved bill's, only `dkSaved` can until he is looked up again. */
  isDkFree: boolean;

  /** The company wants all that is left to pay to count as paid by itself; else nothing does. */
  isAutoComplete: boolean;
  /** Points for each unit of money; 0 for none. */
  integral: Amount;
  /** What was changed last, and what stood before it: that comes back while the same is put right. */
  correction: { field: Corrected; before: Settled } | null;
}

export const startMoney = (due: DueGiven["due"]): DueGiven => ({
  ...noPrice(),
  due,
  deposit: "",
  isDepositFree: false,
  depositFree: 0,
  depositSup: 0,
  isCz: false,
  autoBalance: false,
  balanceOr: 0,
  dk: null,
  dkFor: 0,
  dkSaved: 0,
  isDkFree: true,
  money: null,
  moneyFor: 0,
  isAllTaken: false,
  isAutoComplete: false,
  integral: 0,
  correction: null,
});

export const isMore = (a: Amount, b: Amount) => accSub(a, b) > 0;

/** An amount as far as it fits; what fits stays as it was typed. */
export const atMost = (amount: Amount, most: number) => (isMore(amount, most) ? decimalPrice(most) : amount);

/** What the customer gets for the bill. */
function pointsOf(given: DueGiven, actual: Amount): Amount {
  const { saved, integral } = given;
  if (isAsSaved(given) || isZero(integral)) return saved?.integral_val ?? "";
  return accMul(actual, integral);
}

/** What is paid where nobody has typed a payment. */
export const paidByItself = (due: Amount, isAutoComplete: boolean) => (isAutoComplete ? decimalPrice(due) : 0);

/** What is paid now, of all that can be. */
function paidOf({ money, isAutoComplete }: DueGiven, payable: number): Amount {
  if (money !== null) return atMost(money, payable);
  return paidByItself(payable, isAutoComplete);
}

/** What is to be taken of the order's deposit and of the customer's stored value, as far as the due allows. */
const wantedDeposit = (given: DueGiven) => (given.isDepositFree ? given.depositFree : given.deposit);
const wantedDk = (given: DueGiven) => given.dk ?? (given.isDkFree ? given.balanceOr : given.dkSaved);

/**
 * All amounts of a bill that is owed, from its due to what is paid now. What was typed counts as far as it fits: the due
 * is low while it is typed digit by digit, and below 0 only for a while.
 */
export function workOut(given: DueGiven) {
  const actual = actualOf(given);
  const due = Math.max(0, Number(actual));
  const wanted = wantedDeposit(given);
  const deposit = isMore(wanted, due) ? due : wanted;
  const totalSum = accSub(actual, deposit);

  const dk = given.isCz ? atMost(wantedDk(given), Math.max(0, totalSum)) : 0;
  // A saved bill that takes nothing leaves its customer all that he has.
  const isLeftWhole = given.saved !== null && given.isDkFree && !given.autoBalance;
  const balance = Math.max(0, accSub(given.balanceOr, isLeftWhole ? 0 : dk));

  const leftToPay = accSub(totalSum, given.autoBalance ? dk : 0);
  return {
    actual,
    deposit,
    /** What is due after the deposit. */
    totalSum,
    /** Stored value that is taken where the user wants it, and what the customer has left then. */
    dk,
    balance,
    leftToPay,
    money: paidOf(given, Math.max(0, leftToPay)),
    integral_val: pointsOf(given, actual),
  };
}
export type DueFigures = ReturnType<typeof workOut>;

/**
 * What somebody has entered or agreed for a bill that is owed. A typed payment was meant for what was left to pay then;
 * without one, all is paid or nothing.
 */
export function agreedMoney(given: DueGiven) {
  const { money, leftToPay } = workOut(given);
  const payment = given.money === null ? [given.isAutoComplete] : [Number(money), leftToPay];
  const dk = given.isCz && given.autoBalance ? wantedDk(given) : 0;
  return [discountOf(given), Number(wantedDeposit(given)), Number(dk), ...payment];
}
