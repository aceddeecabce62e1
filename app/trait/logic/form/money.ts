import type { GoodsBill } from "@contract/replies/loadedBills";
import { accSub, isZero } from "../../accCalc";
import { followPrices, followTotal, loadAgreed, typeDiscount, type DiscountField } from "./discount";
import { atMost, isMore, loadPrice, workOut, type Corrected, type DueGiven } from "./due";

/*
 * `given` holds what was entered, and `workOut` tells what follows from it. Between two calls here, the payment (`money`),
 * the deduction of stored value (`dk`) and the deposit are as follows:
 *
 * - What was typed is kept as it was typed. A `money` or `dk` of null was not typed, and follows the due by itself.
 * - A payment or deposit that is more than the due allows has been cut, in `given`, too. While the due is below 0, and so
 *   wrong, nothing is cut.
 * - A typed deduction is over once another amount is due, and so is a typed payment where all counts as paid by itself.
 *   Prices of another partner end neither; his stored value ends the deduction.
 * - What a change has cut or ended comes back while the same is changed again: the same field, the goods, or the partner.
 *   `correction` holds it. Once something else is changed, what has fallen stays there: nobody has given more.
 */

type Amount = string | number;

/** What a change has to tell the user, if anything. */
type Told = string | undefined;

// What no longer fits is cut, and the user is told so.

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

function cut(given: DueGiven): Told {
  const ofDeposit = cutDeposit(given);
  const ofMoney = cutMoney(given);
  return ofDeposit ?? ofMoney;
}

/** A due below 0 cannot be saved: until it is put right, what was entered waits for it. */
const isWrong = (given: DueGiven) => Number(workOut(given).actual) < 0;

/** Where all that is left to pay counts as paid by itself, a typed payment is over once that is another amount. */
function settle(given: DueGiven): Told {
  if (isWrong(given)) return undefined;
  const isSame = accSub(workOut(given).leftToPay, given.moneyFor) === 0;
  if (given.isAutoComplete && !isSame) given.money = null;
  return cut(given);
}

/** Something else may be due: then a deduction that was typed before is over, too. */
function settleAnew(given: DueGiven): Told {
  const isSame = accSub(workOut(given).totalSum, given.dkFor) === 0;
  if (!isSame && !isWrong(given)) given.dk = null;
  return settle(given);
}

/** Before a change: what the last one has cut comes back if that was a change of the same. */
function correct(given: DueGiven, field: Corrected) {
  if (given.correction?.field === field) {
    Object.assign(given, given.correction.before);
    return;
  }
  const { deposit, isDepositFree, dk, dkFor, money, moneyFor, isAllTaken } = given;
  given.correction = { field, before: { deposit, isDepositFree, dk, dkFor, money, moneyFor, isAllTaken } };
}

/** A field that is emptied and left reports what it shows. */
const isTouched = (typed: Amount, shown: Amount) => String(typed) === String(shown);

export function setCost(given: DueGiven, cost: Amount) {
  if (isTouched(cost, given.cost)) return;
  correct(given, "cost");
  given.cost = cost;
  settleAnew(given);
}

export function setSums(given: DueGiven, total: number, added?: number): Told {
  correct(given, "goods");
  followTotal(given, total, added);
  return settleAnew(given);
}

/** `change` comes with another partner, not by hand: what was entered stays as far as it fits, and all goes on being all. */
function keepEntered(given: DueGiven, change: () => void): Told {
  const before = workOut(given);
  const isAll = given.isAllTaken && accSub(before.money, before.leftToPay) === 0;
  change();
  if (isWrong(given)) return undefined;
  if (isAll) given.money = allOf(given);
  const { totalSum, leftToPay } = workOut(given);
  given.dkFor = totalSum;
  given.moneyFor = leftToPay;
  return cut(given);
}

/** The same goods have the prices of another partner or type of sale, who may be a slip. */
export const setPrices = (given: DueGiven, total: number, added?: number): Told =>
  keepEntered(given, () => {
    correct(given, "partner");
    followPrices(given, total, added);
  });

export function setDiscount(given: DueGiven, field: DiscountField, typed: Amount) {
  if (!typeDiscount(given, field, typed)) return;
  correct(given, field);
  settleAnew(given);
}

/** A loaded bill that took all it could of its order's deposit goes on doing so; another amount was typed. */
export function loadDeposit(given: DueGiven, deposit: Amount, depositSup: Amount = 0, depositFree = depositSup) {
  Object.assign(given, { deposit, depositSup, depositFree, correction: null });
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
  const { depositSup, due } = given;
  const { actual, deposit } = workOut(given);
  if (isTouched(typed, deposit)) return undefined;
  correct(given, "deposit");
  const isOrderLess = isMore(actual, depositSup);
  given.deposit = atMost(typed, Math.max(0, Number(isOrderLess ? depositSup : actual)));
  given.isDepositFree = false;
  settleAnew(given);
  if (!isMore(typed, given.deposit)) return undefined;
  return isOrderLess ? `扣除定金不可超过:${depositSup}` : `扣除定金不可超过${due}`;
}

export function setMoney(given: DueGiven, typed: Amount): Told {
  given.correction = null;
  const isTakenBack = given.money === "" && isTouched(typed, workOut({ ...given, money: null }).money);
  given.money = isTakenBack ? null : typed;
  given.moneyFor = workOut(given).leftToPay;
  given.isAllTaken = false;
  return cutMoney(given);
}

const allOf = (given: DueGiven) => workOut({ ...given, money: null, isAutoComplete: true }).money;

/** Nothing while everything counts as paid by itself, else all that is left. */
export function payNoneOrAll(given: DueGiven) {
  given.correction = null;
  setMoney(given, given.isAutoComplete ? 0 : allOf(given));
  given.isAllTaken = !given.isAutoComplete;
}

/** The company's settings may answer after the first entries, which count as if they had been known. */
export function setAutoComplete(given: DueGiven, on: boolean) {
  if (on === given.isAutoComplete) return;
  given.isAutoComplete = on;
  settle(given);
}

export function setAutoBalance(given: DueGiven, on: boolean): Told {
  given.correction = null;
  given.autoBalance = on;
  return settle(given);
}

/** A typed deduction; refused when it is too much. */
export function setDk(given: DueGiven, typed: Amount): Told {
  if (isMore(typed, given.balanceOr)) return "抵扣金额不能超过客户余额";
  if (isMore(typed, workOut(given).totalSum)) return `抵扣金额不能超过${given.due}`;
  given.correction = null;
  given.dk = Number(typed);
  given.dkFor = workOut(given).totalSum;
  return settle(given);
}

/** What a saved bill took from its customer stays taken, though nobody knows yet what he has. */
export function loadTaken(given: DueGiven, dk: Amount) {
  given.dkSaved = dk;
  given.isDkFree = false;
  given.dk = null;
  given.balanceOr = 0;
  given.autoBalance ||= !isZero(dk);
}

type StoredValue = Pick<DueGiven, "balanceOr" | "dk" | "dkSaved" | "isDkFree">;

function takeBalance(given: DueGiven, now: StoredValue): Told {
  return keepEntered(given, () => {
    // An amount that is being typed meanwhile has its own way back; so have goods, unless stored value is taken.
    const changed = given.correction?.field ?? "partner";
    if (changed === "partner" || (changed === "goods" && given.autoBalance)) correct(given, "partner");
    Object.assign(given, now);
    // What was taken of another balance does not come back.
    if (given.correction) given.correction.before.dk = now.dk;
  });
}

/** The customer's stored value is known; what was taken from another's stays within it. */
export function setBalance(given: DueGiven, balance: Amount): Told {
  const isKnown = given.isDkFree && accSub(balance, given.balanceOr) === 0;
  if (isKnown) return undefined; // a typed deduction stays
  const stood = workOut(given);
  const dk = given.isDkFree ? null : atMost(stood.dk, Number(balance));
  return takeBalance(given, { balanceOr: balance, dk, dkSaved: given.dkSaved, isDkFree: true });
}

/**
 * A bill that was saved or begun earlier is taken up again: others may have spent the customer's stored value since. What
 * was saved or typed is taken as far as it reaches.
 */
export function renewBalance(given: DueGiven, balance: Amount): Told {
  const stood = workOut(given);
  const isTyped = accSub(stood.dk, workOut({ ...given, dk: null }).dk) !== 0;
  if (given.isDkFree && !isTyped) return setBalance(given, balance);
  const most = Number(balance);
  const { isDkFree } = given;
  const dkSaved = isDkFree ? given.dkSaved : atMost(given.dkSaved, most);
  const dk = isTyped ? atMost(stood.dk, most) : null;
  const told = takeBalance(given, { balanceOr: balance, dk, dkSaved, isDkFree });
  const taken = workOut(given).dk;
  return given.autoBalance && isMore(stood.dk, taken) ? `客户余额不足，抵扣金额改为:${taken}` : told;
}
