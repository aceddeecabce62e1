import type { Partner } from "../../contract/bills";
import { exact, type Decimal } from "../../contract/decimal";
import { moveCodes } from "../../contract/ledgers";
import { joined, type Condition } from "../calls/lists";
import type { Db } from "../db/database";
import { among } from "./codes";

/** Receipts and payments: what they do not settle is an open advance. */
export const advanceTypes: readonly number[] = [moveCodes.gather, moveCodes.payment];

const settled = (partner: Partner, match: string) =>
  `ifnull((SELECT sum(settlement.amount) FROM settlement JOIN bill maker ON maker.id = settlement.bill
    WHERE ${match} AND settlement.partner = '${partner}' AND maker.approved = 1), 0)`;

/** SQL of what bills in force have settled of that bill, signed as its debt. */
export const settledSql = (partner: Partner, item: string) => settled(partner, `settlement.item = ${item}`);

export const settledOf = (db: Db, partner: Partner, item: number) =>
  db.get<{ sum: string }>(`SELECT decimal(${settledSql(partner, "?")}) AS sum`, item)!.sum;

export interface OpenItem {
  /** Of the bill; a partner's opening arrears go by his own id, made negative. */
  id: number;
  party: number;
  type: number;
  module: string;
  number: string;
  time: string;
  /** What it added to the partner's arrears. */
  amount: string;
  /** What of that is open now. */
  open: string;
}

/**
 * Every row of a partner's book with what is open of it: together they are his arrears. `hasChange`: as if the bill
 * named by the two "?" had settled nothing, for it is being changed.
 */
export const openItemsSql = (partner: Partner, hasChange = false) => {
  const id = "coalesce(book.bill, -book.party)";
  const others = hasChange ? "maker.id <> ? AND " : "";
  return `(SELECT ${id} AS id, book.party, book.type, book.module, ifnull(bill.number, '') AS number, book.time,
    bill.user, book.amount, book.amount - ${settled(partner, `${others}settlement.item = ${id}`)}
      + iif(${among("book.type", advanceTypes)}, ${settled(partner, `${others}settlement.bill = book.bill`)}, 0) AS open
    FROM book_${partner} book LEFT JOIN bill ON bill.id = book.bill) item`;
};

export function openItems(db: Db, partner: Partner, conditions: Condition[]): OpenItem[] {
  const { where, values } = joined(conditions);
  return db.all<OpenItem>(
    `SELECT id, party, type, module, number, time, amount, decimal(open) AS open FROM ${openItemsSql(partner)} ${where}
     ORDER BY time, id`,
    ...values,
  );
}

export const notAdvance: Condition = [`NOT ${among("item.type", advanceTypes)}`];

/**
 * Which items an amount settles, in their order. Open returns are settled along with debts, so that they add to what
 * the amount can pay; money given back settles returns only.
 */
export function allocate(items: Pick<OpenItem, "id" | "open">[], total: Decimal): Map<number, string> {
  const rows = new Map<number, string>();
  const take = (sign: 1 | -1, most: ReturnType<typeof exact>) => {
    let left = most;
    for (const { id, open } of items) {
      const size = exact(open).times(sign);
      if (size.lte(0) || left.lte(0)) continue;
      const part = size.lt(left) ? size : left;
      rows.set(id, part.times(sign).toFixed());
      left = left.minus(part);
    }
    return most.minus(left);
  };
  const amount = exact(total);
  if (amount.lt(0)) take(-1, amount.times(-1));
  else {
    const returns = items.reduce((sum, { open }) => (open.startsWith("-") ? sum.minus(open) : sum), exact(0));
    take(-1, take(1, amount.plus(returns)));
  }
  return rows;
}
