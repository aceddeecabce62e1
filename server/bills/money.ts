import type { MoneyBillKind } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { enter } from "../books/books";
import type { Change } from "../books/change";
import { allocate, notAdvance, openItems, type OpenItem, type Partner } from "../books/openItems";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyKind } from "./kinds";

export interface MoneyPosted {
  /** "old" and "new" settle the earliest or the latest bills first; else the rows that were sent hold. */
  hxMethod: string;
  /** The bill that the amount is for, before all others. */
  first: number | null;
  /** Made to pay what is open, and no more: two who take the money for one bill at once do not both book it. */
  paysOpen?: boolean;
}

export interface Settlement {
  /** A bill; a partner's opening arrears go by his own id, made negative. */
  item: number;
  /** Signed like the item's share of the arrears: what it takes from an advance is negative. */
  amount: string;
}

export const storedRows = (db: Db, bill: number) =>
  db.all<Settlement>("SELECT item, amount FROM settlement WHERE bill = ?", bill);

/** Whose money it is. A write-off is with a customer or with a supplier. */
export const partnerOf = (bill: Pick<BillRow, "supplier">): Partner => (bill.supplier ? "supplier" : "customer");

function inOrder(items: OpenItem[], { hxMethod, first }: MoneyPosted): OpenItem[] {
  const sorted = hxMethod === "new" ? items.toReversed() : items;
  return [...sorted.filter(({ id }) => id === first), ...sorted.filter(({ id }) => id !== first)];
}

function demandOpen(db: Db, partner: Partner, bill: BillRow, items: OpenItem[]) {
  const { first } = JSON.parse(bill.posted) as MoneyPosted;
  const isOwn = first && db.get(`SELECT 1 FROM bill WHERE id = ? AND ${partner} = ?`, first, bill[partner]);
  const isClosed = isOwn && !items.some(({ id }) => id === first);
  if (isClosed || sumOf(items.map(({ open }) => open)).lt(bill.total)) {
    throw new Refusal("合计金额不能超过未结算金额");
  }
}

function checkRows(rows: Settlement[], items: OpenItem[]) {
  const open = new Map(items.map((item) => [item.id, exact(item.open)]));
  for (const { item, amount } of rows) {
    const [share, left] = [exact(amount), open.get(item) ?? exact(0)];
    const fits = !share.eq(0) && share.s === left.s && share.abs().lte(left.abs());
    if (!fits) throw new Refusal("核销金额不正确，请重新选择单据");
  }
}

/** Finds, or checks, what the bill settles. It must not be in force. */
export function settle(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { settles } = moneyKind(kind);
  if (!settles) return;
  const partner = partnerOf(bill);
  const posted = JSON.parse(bill.posted) as MoneyPosted;
  const isBoth = settles === "both";
  const items = openItems(db, partner, [["party = ?", bill[partner]], !isBoth && notAdvance, ["open <> 0"]]);
  if (!isBoth && (posted.hxMethod === "old" || posted.hxMethod === "new")) {
    if (posted.paysOpen) demandOpen(db, partner, bill, items);
    db.run("DELETE FROM settlement WHERE bill = ?", bill.id);
    for (const [item, amount] of allocate(inOrder(items, posted), bill.total)) {
      db.insert("settlement", { bill: bill.id, partner, item, amount });
    }
    return;
  }
  const rows = storedRows(db, bill.id);
  checkRows(rows, items);
  const sum = sumOf(rows.map(({ amount }) => amount));
  if (isBoth) {
    if (!sum.eq(0)) throw new Refusal("两边的核销金额不一致");
  } else if (exact(bill.total).lt(0) ? sum.lt(bill.total) : sum.gt(bill.total)) {
    throw new Refusal("核销金额不能超过本次合计金额");
  }
}

export function bookMoney(db: Db, change: Change, kind: MoneyBillKind, bill: BillRow) {
  const { moves, account } = moneyKind(kind);
  const partner = partnerOf(bill);
  const party = bill[partner]!;
  const entry = { time: bill.time, module: kind, bill: bill.id };
  if (moves?.book === "arrears") {
    const amount = exact(bill.total).times(-1).toFixed();
    enter(db, partner, { ...entry, party, amount, type: moves.type, discount: bill.discount });
  }
  if (moves?.book === "stored") {
    enter(db, "stored", { ...entry, party, amount: bill.total, type: moves.type });
    change.touchStoredValue(party);
  }
  if (!account) return;
  const shares = db.all<{ account: number; money: string }>(
    "SELECT account, money FROM bill_account WHERE bill = ?",
    bill.id,
  );
  for (const share of shares) {
    const amount = exact(share.money).times(account.sign).toFixed();
    const { type, text } = account;
    enter(db, "account", { ...entry, party: share.account, amount, type, text, user: bill.user });
  }
}
