import { accAdd, accMul, accSub, isZero } from "../../accCalc";
import { decimalPrice } from "../global";
import { followTotal, noDiscount, typeDiscount, type Discounted, type DiscountField } from "./discount";

type Amount = string | number;

/** The money of a bill that is owed: from the sum of its lines to what is paid now. */
export interface DueMoney extends Discounted {
  /** How the due is called. */
  due: "本单应收" | "本单应付";
  cost: Amount;
  /** Due: `discount` + `cost`. */
  actual: Amount;
  deposit: Amount;
  /** As typed: it counts as far as the due reaches, which is low while an amount is typed digit by digit. */
  depositGiven: Amount;
  /** Nobody has typed it: all that the order has left is taken, as far as the due reaches. */
  isDepositFree: boolean;
  /** What the order's deposit still covers. */
  depositSup: Amount;
  /** Due after the deposit. */
  totalSum: Amount;
  /** The company keeps stored value for its customers. */
  isCz: boolean;
  /** Stored value is taken for this bill. */
  autoBalance: boolean;
  balanceOr: Amount;
  dk: Amount;
  /** What the saved bill has taken already. */
  dkSaved: Amount;
  balance: Amount;
  /** Whether the stored value taken follows the due; a saved bill's does once its customer is known. */
  isDkFree: boolean;
  money: Amount;
  /** As typed, like `depositGiven`. */
  moneyGiven: Amount;
  /** A saved bill keeps what was received, as far as the due reaches. */
  isStored: boolean;
  /** All that is due counts as received. */
  isAutoComplete: boolean;
  /** Points for each unit of money; 0 for none. */
  integral: Amount;
  integral_val: Amount;
}

export const startMoney = (due: DueMoney["due"]): DueMoney => ({
  due,
  ...noDiscount(),
  cost: "",
  actual: "",
  deposit: "",
  depositGiven: "",
  isDepositFree: false,
  depositSup: 0,
  totalSum: 0,
  isCz: false,
  autoBalance: false,
  balanceOr: 0,
  dk: 0,
  dkSaved: 0,
  balance: 0,
  isDkFree: true,
  money: "0",
  moneyGiven: "0",
  isStored: false,
  isAutoComplete: false,
  integral: 0,
  integral_val: "",
});

/** What a change has to tell the user, if anything. */
type Told = string | undefined;

const isMore = (a: Amount, b: Amount) => accSub(a, b) > 0;

const afterDeposit = (m: DueMoney) => accSub(m.actual, m.deposit);
/** What is left to pay now. */
const leftToPay = (m: DueMoney) => accSub(afterDeposit(m), m.isCz && m.autoBalance ? m.dk : 0);

/** An amount as far as it fits; an empty one stays empty. */
const atMost = (amount: Amount, most: number) => (isMore(amount, most) ? decimalPrice(most) : amount);

/** Nothing is received below 0, also while the due is: it will not stay so. */
const payable = (m: DueMoney, money: Amount) => atMost(money, Math.max(0, leftToPay(m)));

/** What the due and its parts leave to be received. */
function settle(m: DueMoney) {
  m.totalSum = decimalPrice(afterDeposit(m));
  m.money = m.isAutoComplete ? decimalPrice(leftToPay(m)) : payable(m, m.moneyGiven);
}

/** Ends a change: what was given and no longer fits is given up, and the user told so. */
function giveUp(m: DueMoney): Told {
  const { depositGiven, moneyGiven } = m;
  m.moneyGiven = m.money;
  if (!m.isDepositFree) m.depositGiven = m.deposit;
  if (!m.isDepositFree && isMore(depositGiven, m.deposit)) return `扣除定金不可超过${m.due}`;
  return !m.isAutoComplete && isMore(moneyGiven, m.money) ? `本次付款不可超过:${leftToPay(m)}` : undefined;
}

function takeDk(m: DueMoney) {
  if (!m.isCz) return;
  const due = Math.max(0, afterDeposit(m));
  if (m.isDkFree) {
    m.dk = atMost(m.balanceOr, due);
    m.balance = accSub(m.balanceOr, m.dk);
  } else {
    m.dk = atMost(m.dkSaved, due);
    m.balance = Math.max(0, accSub(m.balanceOr, m.dk));
  }
}

const takePoints = (m: DueMoney) => {
  if (!isZero(m.integral)) m.integral_val = accMul(m.actual, m.integral);
};

/** The due follows the discounted total and the other costs; everything behind it follows the due. */
function followDue(m: DueMoney) {
  m.actual = decimalPrice(accAdd(m.discount, m.cost));
  m.deposit = atMost(m.depositGiven, Math.max(0, Number(m.actual)));
  takeDk(m);
  takePoints(m);
  settle(m);
}

export function setCost(m: DueMoney, cost: Amount) {
  m.cost = cost;
  followDue(m);
}

export function setSums(m: DueMoney, total: number, added?: number): Told {
  followTotal(m, total, added);
  followDue(m);
  return giveUp(m);
}

export function setDiscount(m: DueMoney, field: DiscountField, typed: Amount) {
  if (typeDiscount(m, field, typed)) followDue(m);
}

/** A loaded bill that took all it could of its order's deposit goes on doing so; another amount was typed. */
export function freeDeposit(m: DueMoney) {
  const most = Math.min(Number(m.depositSup), Math.max(0, Number(m.actual)));
  m.isDepositFree = Number(m.depositSup) > 0 && accSub(m.deposit, most) === 0;
  m.depositGiven = m.isDepositFree ? m.depositSup : m.deposit;
}

export function setDeposit(m: DueMoney, deposit: Amount): Told {
  const isOrderLess = isMore(m.actual, m.depositSup);
  m.deposit = atMost(deposit, Number(isOrderLess ? m.depositSup : m.actual));
  const isCut = isMore(deposit, m.deposit);
  Object.assign(m, { depositGiven: m.deposit, isDepositFree: false });
  takeDk(m);
  settle(m);
  if (!isCut) return undefined;
  return isOrderLess ? `扣除定金不可超过:${m.depositSup}` : `扣除定金不可超过${m.due}`;
}

export function setMoney(m: DueMoney, money: Amount): Told {
  m.money = payable(m, money);
  m.moneyGiven = m.money;
  return isMore(money, m.money) ? `本次付款不可超过:${leftToPay(m)}` : undefined;
}

/** Nothing while everything counts as paid by itself, else all that is left. */
export function payNoneOrAll(m: DueMoney) {
  m.money = m.isAutoComplete ? 0 : decimalPrice(Math.max(0, leftToPay(m)));
  m.moneyGiven = m.money;
}

export function setAutoBalance(m: DueMoney, on: boolean): Told {
  m.autoBalance = on;
  settle(m);
  return giveUp(m);
}

/** A typed deduction; refused when it is too much. */
export function setDk(m: DueMoney, dk: Amount): Told {
  if (isMore(dk, m.balanceOr)) return "抵扣金额不能超过客户余额";
  if (isMore(dk, afterDeposit(m))) return `抵扣金额不能超过${m.due}`;
  m.dk = Number(dk);
  m.balance = accSub(m.balanceOr, m.dk);
  settle(m);
  return giveUp(m);
}

/** What the customer of a saved bill has, together with what it took from him. */
export function showBalance(m: DueMoney, balance: Amount) {
  m.balanceOr = balance;
  m.balance = Math.max(0, accSub(balance, m.dk));
}

/** The customer's stored value is known; what was taken from another's stays within it. */
export function setBalance(m: DueMoney, balance: Amount): Told {
  const isKnown = m.isDkFree && accSub(balance, m.balanceOr) === 0;
  if (isKnown) return undefined; // a typed deduction stays
  m.balanceOr = balance;
  if (m.isDkFree) takeDk(m);
  else {
    m.dk = atMost(m.dk, Number(balance));
    m.balance = accSub(balance, m.autoBalance ? m.dk : 0);
    m.isDkFree = true;
  }
  settle(m);
  return giveUp(m);
}

/** A bill that was begun earlier is taken up again; a typed deduction stays as far as the customer's value reaches. */
export function renewBalance(m: DueMoney, balance: Amount): Told {
  const isTyped = accSub(m.dk, atMost(m.balanceOr, Math.max(0, afterDeposit(m)))) !== 0;
  if (!isTyped) return setBalance(m, balance);
  m.balanceOr = balance;
  m.dk = atMost(m.dk, Number(balance));
  m.balance = accSub(balance, m.dk);
  settle(m);
  return giveUp(m);
}

/** What a new bill pays and earns under the company's settings, which may answer after its first lines. */
export function settleNew(m: DueMoney) {
  takePoints(m);
  settle(m);
}
