import type { Partner } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { moveCodes, moveTitles } from "../../contract/ledgers";
import { among } from "../books/codes";
import { mayOpen } from "../books/ledger";
import { advanceTypes } from "../books/openItems";
import { opening } from "../books/openings";
import { seesBill } from "../bills/bill";
import { sumOf } from "../bills/figures";
import type { Call } from "../calls/call";
import { between, joined, type ListQuery } from "../calls/lists";
import { tellers } from "../calls/tells";
import type { Db } from "../db/database";
import { contains } from "../records/kind";
import type { TimeSpan } from "./period";

/** One row of a partner's book: a bill that changed what he owes, or is owed. */
export interface DebtRow {
  /** Of the bill; 0 for his opening arrears. */
  id: number;
  type: number;
  module: string;
  number: string;
  time: string;
  shorttitle: string;
  /** What the bill came to; returns are negative, money alone is 0. */
  due: string;
  /** Granted on a receipt or payment. */
  discount: string;
  /** What it added to his arrears. */
  amount: string;
  /** His arrears after it. */
  balance: string;
}

const returned = [moveCodes.reSale, moveCodes.rePurchase];

/** Oldest first; bills of one second go by their ids. */
const inOrder = "book.time, ifnull(book.bill, 0)";

/**
 * A partner's whole book with its running balance. Lists, statements and files show parts of this reading, so a row
 * says the same whatever is filtered, sorted or on the page.
 */
const bookOf = (partner: Partner) => `(
  SELECT ifnull(book.bill, 0) AS id, book.type, book.module, ifnull(bill.number, '') AS number, book.time,
    ifnull(bill.shorttitle, '') AS shorttitle, ifnull(bill.data, '') AS remark, book.discount, book.amount,
    CASE WHEN ${among("book.type", advanceTypes)} THEN 0 WHEN bill.id IS NULL THEN book.amount
      WHEN ${among("book.type", returned)} THEN -bill.actual ELSE bill.actual END AS due,
    sum(book.amount) OVER (ORDER BY ${inOrder} ROWS UNBOUNDED PRECEDING) AS balance
  FROM book_${partner} book LEFT JOIN bill ON bill.id = book.bill WHERE book.party = ?) entry`;

/** His rows of a period, the newest first unless asked otherwise. */
export function entriesOf(partner: Partner, party: number, { start, end }: TimeSpan, orderAsc = "0"): ListQuery {
  const direction = orderAsc === "1" ? "ASC" : "DESC";
  return {
    columns: `id, type, module, number, time, shorttitle, discount, amount,
      decimal(due) AS due, decimal(balance) AS balance`,
    from: bookOf(partner),
    joins: [party],
    where: between("time", start, end),
    filters: {
      type: (type) => type !== "0" && ["type = ?", type],
      number: contains("number"),
      data: contains("remark"),
      keyword: contains("number || char(10) || remark"),
    },
    order: `time ${direction}, id ${direction}`,
  };
}

export function allEntries(db: Db, wanted: ListQuery): DebtRow[] {
  const { where, values } = joined(wanted.where ?? []);
  return db.all<DebtRow>(
    `SELECT ${wanted.columns} FROM ${wanted.from} ${where} ORDER BY ${wanted.order}`,
    ...(wanted.joins ?? []),
    ...values,
  );
}

/** His arrears before a bill, also one that is not in force yet: the `balance` of the row above its own. */
export function balanceBefore(db: Db, partner: Partner, party: number, { time, id }: { time: string; id: number }) {
  const { before } = db.get<{ before: string }>(
    `SELECT decimal(ifnull(sum(amount), 0)) AS before FROM book_${partner} book
     WHERE party = ? AND (${inOrder}) < (?, ?)`,
    party,
    time,
    id,
  )!;
  return before;
}

/** How a partner's arrears came about in a period: `before + increase - back - discount` is `arrears`. */
export function figuresOf(db: Db, partner: Partner, party: number, { start, end }: TimeSpan) {
  const sums = (from: string, to: string) => {
    const { where, values } = joined([["party = ?", party], ...between("time", from, to)]);
    const rows = db.all<{ type: number; amount: string; discount: string }>(
      `SELECT type, decimal(sum(amount)) AS amount, decimal(sum(discount)) AS discount
       FROM book_${partner} ${where} GROUP BY type`,
      ...values,
    );
    return {
      all: sumOf(rows.map(({ amount }) => amount)),
      of: (codes: readonly number[]) =>
        sumOf(rows.filter(({ type }) => codes.includes(type)).map(({ amount }) => amount)),
      discount: sumOf(rows.map(({ discount }) => discount)),
    };
  };
  const during = sums(start, end);
  const until = sums("", end);
  const ever = sums("", "");
  const begin = ever.of([opening[partner]]);
  const returns = during.of(returned).times(-1);
  const paid = during.of(advanceTypes).times(-1);
  const { discount } = during;
  return {
    begin,
    before: start ? until.all.minus(during.all) : begin,
    increase: during.of([moveCodes.sale, moveCodes.purchase]),
    returns,
    paid,
    discount,
    back: returns.plus(paid).minus(discount),
    arrears: until.all,
    now: ever.all,
  };
}

const amountNames: Partial<Record<number, string>> = {
  [moveCodes.sale]: "增加应收",
  [moveCodes.reSale]: "减少应收",
  [moveCodes.purchase]: "增加应付",
  [moveCodes.rePurchase]: "减少应付",
  [moveCodes.gather]: "收款金额",
  [moveCodes.payment]: "付款金额",
};

/** How ledgers, statements and the rows under the figures write an entry; each takes what it shows. */
export function entryWriter(call: Pick<Call, "db" | "user">) {
  const write = tellers(call);
  const money = (amount: string) => write.money(amount, "free");
  const sees = seesBill(call);
  const common = (entry: DebtRow) => ({
    type: { nod: entry.type, name: moveTitles[entry.type] ?? "" },
    number: entry.number,
    time: entry.time,
    module: entry.module,
  });
  const root = ({ module, id }: DebtRow) => (mayOpen(call.user, module) && (!id || sees(id)) ? 1 : 0);
  /** What changed hands with the bill itself. */
  const settled = ({ due, amount, discount }: DebtRow) => exact(due).minus(amount).minus(discount).toFixed();
  return {
    common,
    root,
    /** Of a ledger or a statement, where a return is told without its sign. */
    plain(entry: DebtRow) {
      const isMoney = advanceTypes.includes(entry.type);
      const sign = returned.some((code) => code === entry.type) ? -1 : 1;
      const due = exact(entry.due).times(sign);
      const surplus = exact(entry.amount).times(sign);
      return {
        ...common(entry),
        typeString: amountNames[entry.type] ?? "期初欠款",
        money: money(isMoney ? settled(entry) : surplus.toFixed()),
        discount: money(entry.discount),
        typedata: {
          shorttitle: entry.shorttitle,
          actual: money(due.toFixed()),
          money: money(due.minus(surplus).toFixed()),
        },
        surplus: money(surplus.toFixed()),
      };
    },
    /** With the balance, and signs by which the columns add up. */
    running(entry: DebtRow) {
      return {
        or: money(entry.due),
        settled: money(settled(entry)),
        yh: money(entry.discount),
        left: money(entry.amount),
        dqqk: money(entry.balance),
      };
    },
  };
}
