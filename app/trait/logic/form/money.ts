import type { GoodsBill } from "@contract/replies/loadedBills";
import { accSub, isZero } from "../../accCalc";
import { followTotal, loadAgreed, typeDiscount, type DiscountField } from "./discount";
import { atMost, isMore, loadPrice, workOut, type DueFigures, type DueGiven } from "./due";

type Amount = string | number;

/** What a change has to tell the user, if anything. */
type Told = string | undefined;

// What no longer fits is given up for good, and the user is told so.

function cutMoney(given: DueGiven): Told {
  const { money, leftToPay } = workOut(given);
  if (given.money === null || !isMore(given.money, money)) return undefined;
  given.money = money;
  return `本次付款不可超过:${leftToPay}`;
}

function cutDeposit(given: DueGiven): Told {
  const { deposit } = workOut(given);
  if (given.isDepositFree || !isMore(given.deposit, deposit)) return undefined;
  given.deposit = deposit;
  return `扣除定金不可超过${given.due}`;
}

/** A reply that comes while the due is being typed cuts nothing: "1" may become "100". */
function cutBoth(given: DueGiven): Told {
  if (given.isTyping) return undefined;
  const ofDeposit = cutDeposit(given);
  const ofMoney = cutMoney(given);
  return ofDeposit ?? ofMoney;
}

/**
 * A payment or deposit that has fallen with the due does not rise with it again: nobody has given that money. Gives the
 * amounts as they stand.
 */
function keepFallen(given: DueGiven): DueFigures {
  const stood = workOut(given);
  if (given.isTyping) return stood;
  if (given.money !== null) given.money = stood.money;
  if (!given.isDepositFree) given.deposit = stood.deposit;
  return stood;
}

/** The user turns to something else. A due below 0 cannot be saved: it is still to be put right. */
export function endTyping(given: DueGiven) {
  if (!given.isTyping || Number(workOut(given).actual) < 0) return;
  given.isTyping = false;
  keepFallen(given);
}

/** Where all that is left to pay counts as paid by itself, a typed payment is over once that is another amount. */
function payAnew(given: DueGiven) {
  const isSame = accSub(workOut(given).leftToPay, given.moneyFor) === 0;
  if (given.isAutoComplete && !isSame) given.money = null;
}

/** Something else is due: a deduction that was typed before is over, too. */
function settleAnew(given: DueGiven) {
  given.dk = null;
  payAnew(given);
}

export function setCost(given: DueGiven, cost: Amount) {
  given.isTyping = true;
  given.cost = cost;
  settleAnew(given);
}

export function setSums(given: DueGiven, total: number, added?: number): Told {
  keepFallen(given);
  followTotal(given, total, added);
  settleAnew(given);
  return cutBoth(given);
}

export function setDiscount(given: DueGiven, field: DiscountField, typed: Amount) {
  if (!typeDiscount(given, field, typed)) return;
  given.isTyping = true;
  settleAnew(given);
}

/** A loaded bill that took all it could of its order's deposit goes on doing so; another amount was typed. */
export function loadDeposit(given: DueGiven, deposit: Amount, depositSup: Amount = 0, depositFree = depositSup) {
  Object.assign(given, { deposit, depositSup, depositFree });
  const most = workOut({ ...given, isDepositFree: true }).deposit;
  given.isDepositFree = Number(depositFree) > 0 && accSub(deposit, most) === 0;
}

/** Takes a saved bill, or one that a new bill `isMade` from. */
export function loadMoney(given: DueGiven, reply: GoodsBill, isMade: boolean) {
  const { discount, deposit, depositSup, depositFree, money } = reply.class;
  loadPrice(given, reply, !isMade);
  Object.assign(given, loadAgreed(reply, discount, isMade));
  loadDeposit(given, deposit, depositSup, depositFree);
  given.money = isMade || isZero(money) ? null : money;
  if (!isMade) given.isAutoComplete = false;
}

export function setDeposit(given: DueGiven, typed: Amount): Told {
  given.isTyping = true;
  const { depositSup, due } = given;
  const { actual } = workOut(given);
  const isOrderLess = isMore(actual, depositSup);
  given.deposit = atMost(typed, Math.max(0, Number(isOrderLess ? depositSup : actual)));
  given.isDepositFree = false;
  settleAnew(given);
  if (!isMore(typed, given.deposit)) return undefined;
  return isOrderLess ? `扣除定金不可超过:${depositSup}` : `扣除定金不可超过${due}`;
}

export function setMoney(given: DueGiven, typed: Amount): Told {
  endTyping(given);
  given.money = typed;
  given.moneyFor = workOut(given).leftToPay;
  return cutMoney(given);
}

/** Nothing while everything counts as paid by itself, else all that is left. */
export function payNoneOrAll(given: DueGiven) {
  const all = workOut({ ...given, money: null, isAutoComplete: true }).money;
  setMoney(given, given.isAutoComplete ? 0 : all);
}

/** The company's settings may answer after the first entries, which count as if they had been known. */
export function setAutoComplete(given: DueGiven, on: boolean) {
  if (on === given.isAutoComplete) return;
  given.isAutoComplete = on;
  payAnew(given);
}

export function setAutoBalance(given: DueGiven, on: boolean): Told {
  endTyping(given);
  given.autoBalance = on;
  payAnew(given);
  return cutBoth(given);
}

/** A typed deduction; refused when it is too much. */
export function setDk(given: DueGiven, typed: Amount): Told {
  if (isMore(typed, given.balanceOr)) return "抵扣金额不能超过客户余额";
  if (isMore(typed, workOut(given).totalSum)) return `抵扣金额不能超过${given.due}`;
  endTyping(given);
  given.dk = Number(typed);
  payAnew(given);
  return cutBoth(given);
}

/** What a saved bill took from its customer stays taken, though nobody knows yet what he has. */
export function loadTaken(given: DueGiven, dk: Amount) {
  given.dkSaved = dk;
  given.isDkFree = false;
  given.dk = null;
  given.balanceOr = 0;
  given.autoBalance ||= !isZero(dk);
}

/** The customer's stored value is known; what was taken from another's stays within it. */
export function setBalance(given: DueGiven, balance: Amount): Told {
  const isKnown = given.isDkFree && accSub(balance, given.balanceOr) === 0;
  if (isKnown) return undefined; // a typed deduction stays
  const stood = keepFallen(given);
  given.dk = given.isDkFree ? null : atMost(stood.dk, Number(balance));
  given.isDkFree = true;
  given.balanceOr = balance;
  payAnew(given);
  return cutBoth(given);
}

/**
 * A bill that was saved or begun earlier is taken up again: others may have spent the customer's stored value since. What
 * was saved or typed is taken as far as it reaches.
 */
export function renewBalance(given: DueGiven, balance: Amount): Told {
  const stood = keepFallen(given);
  const isTyped = accSub(stood.dk, workOut({ ...given, dk: null }).dk) !== 0;
  if (given.isDkFree && !isTyped) return setBalance(given, balance);
  const most = Number(balance);
  if (!given.isDkFree) given.dkSaved = atMost(given.dkSaved, most);
  given.dk = isTyped ? atMost(stood.dk, most) : null;
  given.balanceOr = balance;
  payAnew(given);
  const told = cutBoth(given);
  const { dk } = workOut(given);
  return given.autoBalance && isMore(stood.dk, dk) ? `客户余额不足，抵扣金额改为:${dk}` : told;
}
