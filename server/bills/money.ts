import type { MoneyBillKind, Partner } from "../../contract/bills";
import { exact, type Decimal } from "../../contract/decimal";
import { moveCodes } from "../../contract/ledgers";
import { placesOf } from "../../contract/sysCfg";
import { enter } from "../books/books";
import type { Change } from "../books/change";
import { allocate, notAdvance, openItems, type OpenItem } from "../books/openItems";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyBillFacts } from "./kinds";

export interface MoneyPosted {
  /** "old" and "new" settle the earliest or the latest bills first; else the rows that were sent hold. */
  hxMethod: string;
  /** The bill that the amount is for, before all others. */
  first: number | null;
  /** Made to pay what is open, and no more: two who take the money for one bill at once do not both book it. */
  paysOpen?: boolean;
  /** What it settled when it was last saved or approved: the server adds that. */
  settled?: string;
}

export interface Settlement {
  /** A bill; a partner's opening arrears go by his own id, made negative. */
  item: number;
  /** Signed like the item's share of the arrears: what it takes from an advance is negative. */
  amount: string;
}

export const storedRows = (db: Db, bill: number) =>
  db.all<Settlement>("SELECT item, amount FROM settlement WHERE bill = ?", bill);

/** What goes through each account. */
export const savedShares = (db: Db, bill: number) =>
  db.all<{ account: number; money: string }>("SELECT account, money FROM bill_account WHERE bill = ?", bill);

/** Whose money it is. A write-off is with a customer or with a supplier. */
export const partnerOf = (bill: Pick<BillRow, "supplier">): Partner => (bill.supplier ? "supplier" : "customer");

const isAutomatic = ({ hxMethod }: MoneyPosted) => hxMethod === "old" || hxMethod === "new";

/** What a receipt or payment leaves for others to use, signed like its share of the arrears. */
export function advanceOf(db: Db, bill: BillRow) {
  // An automatic one settles only what others have left of it.
  const own = isAutomatic(JSON.parse(bill.posted) as MoneyPosted) ? [] : storedRows(db, bill.id);
  return sumOf(own.map(({ amount }) => amount)).minus(bill.total);
}

/** What is left of a receipt or payment once others have used up some of its advance. */
function unusedOf(db: Db, bill: BillRow) {
  const used = db.all<{ amount: string }>(
    "SELECT amount FROM settlement JOIN bill ON bill.id = settlement.bill WHERE item = ? AND approved = 1",
    bill.id,
  );
  return sumOf(used.map(({ amount }) => amount)).plus(bill.total);
}

/** Nothing is settled beyond what is open, nor the other way round. */
export function fitsIn(open: Decimal, amount: Decimal) {
  const left = exact(open);
  const settled = exact(amount);
  return !settled.eq(0) && settled.s === left.s && settled.abs().lte(left.abs());
}

/** What the partner's other bills have open; a write-off also uses the advances. */
function openDebts(db: Db, bill: BillRow, withAdvances = false) {
  const partner = partnerOf(bill);
  return openItems(db, partner, [["party = ?", bill[partner]], !withAdvances && notAdvance, ["open <> 0"]]);
}

const openOf = (items: OpenItem[]) => sumOf(items.map(({ open }) => open));

/** A bill that was made to pay what is open pays no more. */
function demandUnpaid(db: Db, partner: Partner, bill: BillRow, items: OpenItem[]) {
  const { first, paysOpen } = JSON.parse(bill.posted) as MoneyPosted;
  if (!paysOpen) return;
  const own = items.filter(({ id }) => id === first);
  const isOwn = first && db.get(`SELECT 1 FROM bill WHERE id = ? AND ${partner} = ?`, first, bill[partner]);
  const isClosed = isOwn && !own.length;
  if (isClosed || (openOf(own).lt(bill.total) && openOf(items).lt(bill.total))) {
    throw new Refusal("合计金额不能超过未结算金额");
  }
}

/** What an automatic bill settles: the bill that it was opened for, whatever else is open, and then the others. */
function share(db: Db, bill: BillRow, items: OpenItem[]): Settlement[] {
  const { first, hxMethod } = JSON.parse(bill.posted) as MoneyPosted;
  const unused = unusedOf(db, bill);
  const inOrder = hxMethod === "new" ? items.toReversed() : items;
  const own = inOrder.filter(({ id }) => id === first);
  const paid = allocate(own, unused);
  const left = unused.minus(sumOf([...paid.values()]));
  const others = left.eq(0)
    ? []
    : allocate(
        inOrder.filter(({ id }) => id !== first),
        left,
      );
  return [...paid, ...others].map(([item, amount]) => ({ item, amount }));
}

function checkRows(rows: Settlement[], items: OpenItem[]) {
  const open = new Map(items.map((item) => [item.id, item.open]));
  for (const { item, amount } of rows) {
    if (!fitsIn(open.get(item) ?? 0, amount)) throw new Refusal("核销金额不正确，请重新选择单据");
  }
}

/**
 * A discount is one on debts. What a waiting bill was to settle may be gone by now: then the discount on that goes, too,
 * and only the money is left as an advance. One that was typed as an advance stays.
 */
export function amountsFor({ posted, money, discount }: BillRow, settled: Decimal) {
  const { settled: before = settled } = JSON.parse(posted) as MoneyPosted;
  const given = exact(discount);
  const onDebts = (debts: Decimal) => {
    const size = exact(debts).abs();
    return size.lt(given.abs()) ? size : given.abs();
  };
  const lost = onDebts(before).minus(onDebts(settled));
  const kept = lost.gt(0) ? given.minus(lost.times(given.s)) : given;
  const total = kept.plus(money).toFixed();
  return { discount: kept.toFixed(), total, actual: total };
}

/** The rows of the bill are found: its discount follows them. */
function noteSettled(db: Db, bill: BillRow) {
  const settled = sumOf(storedRows(db, bill.id).map(({ amount }) => amount)).toFixed();
  const posted = JSON.stringify({ ...(JSON.parse(bill.posted) as MoneyPosted), settled });
  const figures = { ...amountsFor(bill, settled), posted };
  Object.assign(bill, figures);
  db.update("bill", bill.id, figures);
}

/**
 * After the company took fewer places, nobody could pay what they no longer show: the last payment or write-off settles
 * it, and lets it off.
 */
function settleUnseen(db: Db, bill: BillRow, items: OpenItem[]) {
  const unit = exact(10).pow(-placesOf(readSettings(db).price_decimal_digits));
  const open = new Map(items.map((item) => [item.id, item.open]));
  const rows = storedRows(db, bill.id);
  let unseen = exact(0);
  for (const { item, amount } of rows) {
    const left = exact(open.get(item)).minus(amount);
    if (left.eq(0) || left.abs().gte(unit)) continue;
    unseen = unseen.plus(left);
    db.run("DELETE FROM settlement WHERE bill = ? AND item = ?", bill.id, item);
    db.insert("settlement", { bill: bill.id, partner: partnerOf(bill), item, amount: open.get(item)! });
  }
  if (unseen.eq(0)) return;
  const rest = unusedOf(db, bill).minus(sumOf(rows.map(({ amount }) => amount)));
  // Nor does anybody see a rest as small as that: it pays for them first.
  if (rest.abs().lt(unit)) unseen = unseen.minus(rest);
  const total = unseen.plus(bill.total).toFixed();
  const figures = { total, actual: total, discount: unseen.plus(bill.discount).toFixed() };
  Object.assign(bill, figures);
  db.update("bill", bill.id, figures);
}

/** What the bill settles. An automatic one that waits is seen as its approval would leave it. */
export function settledRows(db: Db, bill: BillRow): Settlement[] {
  const isFound = bill.approved || !isAutomatic(JSON.parse(bill.posted) as MoneyPosted);
  return isFound ? storedRows(db, bill.id) : share(db, bill, openDebts(db, bill));
}

/** Finds, or checks, what the bill settles. It must not be in force. */
export function settle(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { settles } = moneyBillFacts(kind);
  if (!settles) return;
  const partner = partnerOf(bill);
  const posted = JSON.parse(bill.posted) as MoneyPosted;
  const isBoth = settles === "both";
  const items = openDebts(db, bill, isBoth);
  if (!isBoth && isAutomatic(posted)) {
    db.run("DELETE FROM settlement WHERE bill = ?", bill.id);
    demandUnpaid(db, partner, bill, items);
    for (const row of share(db, bill, items)) {
      db.insert("settlement", { bill: bill.id, partner, ...row });
    }
    noteSettled(db, bill);
    return settleUnseen(db, bill, items);
  }
  const rows = storedRows(db, bill.id);
  checkRows(rows, items);
  const sum = sumOf(rows.map(({ amount }) => amount));
  if (isBoth) {
    if (!sum.eq(bill.total)) throw new Refusal("两边的核销金额不一致");
  } else if (exact(bill.total).lt(0) ? sum.lt(bill.total) : sum.gt(bill.total)) {
    throw new Refusal("核销金额不能超过本次合计金额");
  }
  if (!isBoth) noteSettled(db, bill);
  settleUnseen(db, bill, items);
}

export function bookMoney(db: Db, change: Change, kind: MoneyBillKind, bill: BillRow) {
  const { moves, account, settles } = moneyBillFacts(kind);
  const partner = partnerOf(bill);
  const party = bill[partner]!;
  const entry = { time: bill.time, module: kind, bill: bill.id };
  // A write-off moves nothing but what it lets off.
  const isLetOff = settles === "both" && !exact(bill.total).eq(0);
  if (moves?.book === "arrears" || isLetOff) {
    const type = partner === "customer" ? moveCodes.gather : moveCodes.payment;
    const amount = exact(bill.total).times(-1).toFixed();
    enter(db, partner, { ...entry, party, amount, type, discount: bill.discount });
  }
  if (moves?.book === "stored") {
    enter(db, "stored", { ...entry, party, amount: bill.total, type: moves.type });
    change.touchStoredValue(party);
  }
  if (!account) return;
  for (const share of savedShares(db, bill.id)) {
    const amount = exact(share.money).times(account.sign).toFixed();
    const { type, text } = account;
    enter(db, "account", { ...entry, party: share.account, amount, type, text, user: bill.user });
  }
}
