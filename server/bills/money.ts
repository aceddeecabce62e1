import { exact } from "../../contract/decimal";
import { enter } from "../books/books";
import { allocate, notAdvance, openItems, type OpenItem } from "../books/openItems";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import type { BillRow } from "./bill";
import { sumOf } from "./figures";
import { moneyKinds, type MoneyBillKind } from "./kinds";

export interface MoneyPosted {
  /** "old" and "new" settle the earliest or the latest bills first; else the rows that were sent hold. */
  hxMethod: string;
  /** The bill that the amount is for, before all others. */
  first: number | null;
}

interface Settlement {
  item: number;
  amount: string;
}

const storedRows = (db: Db, bill: number) =>
  db.all<Settlement>("SELECT item, amount FROM settlement WHERE bill = ?", bill);

function inOrder(items: OpenItem[], { hxMethod, first }: MoneyPosted): OpenItem[] {
  const sorted = hxMethod === "new" ? items.toReversed() : items;
  return [...sorted.filter(({ id }) => id === first), ...sorted.filter(({ id }) => id !== first)];
}

function checkRows(rows: Settlement[], items: OpenItem[], total: string) {
  for (const { item, amount } of rows) {
    const open = exact(items.find(({ id }) => id === item)?.open);
    const share = exact(amount);
    const fits = !share.eq(0) && share.s === open.s && share.abs().lte(open.abs());
    if (!fits) throw new Refusal("核销金额不正确，请重新选择单据");
  }
  const sum = sumOf(rows.map(({ amount }) => amount));
  if (exact(total).lt(0) ? sum.lt(total) : sum.gt(total)) throw new Refusal("核销金额不能超过本次合计金额");
}

/** Finds, or checks, what the bill settles. It must not be in force. */
export function settle(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { partner } = moneyKinds[kind];
  const posted = JSON.parse(bill.posted) as MoneyPosted;
  const items = openItems(db, partner, [["party = ?", bill[partner]], notAdvance, ["open <> 0"]]);
  if (posted.hxMethod !== "old" && posted.hxMethod !== "new") {
    checkRows(storedRows(db, bill.id), items, bill.total);
    return;
  }
  db.run("DELETE FROM settlement WHERE bill = ?", bill.id);
  for (const [item, amount] of allocate(inOrder(items, posted), bill.total)) {
    db.insert("settlement", { bill: bill.id, partner, item, amount });
  }
}

export function bookMoney(db: Db, kind: MoneyBillKind, bill: BillRow) {
  const { partner, type, account } = moneyKinds[kind];
  const entry = { time: bill.time, module: kind, bill: bill.id };
  const amount = exact(bill.total).times(-1).toFixed();
  enter(db, partner, { ...entry, party: bill[partner]!, amount, type, discount: bill.discount });
  const accounts = db.all<{ account: number; money: string }>(
    "SELECT account, money FROM bill_account WHERE bill = ?",
    bill.id,
  );
  for (const { account: party, money } of accounts) {
    const paid = exact(money).times(account.sign).toFixed();
    enter(db, "account", { ...entry, party, amount: paid, type: account.type, text: account.text, user: bill.user });
  }
}
