import type { BillKind } from "../../contract/bills";
import { placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { joined, type Condition } from "../calls/lists";
import { granted, type GrantKind } from "../calls/grants";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { asSeen, type Figures } from "./figures";

export interface BillRow extends Figures {
  id: number;
  kind: BillKind;
  number: string;
  time: string;
  user: number;
  approved: 0 | 1;
  /** Its position in the order of the books, from its first approval on. */
  place: number | null;
  customer: number | null;
  supplier: number | null;
  account: number | null;
  warehouse: number | null;
  to_warehouse: number | null;
  salesman: number | null;
  source: number | null;
  /** What other income, or other expenses, are for. */
  gp_type: number | null;
  price_type: 1 | 2;
  pagetype: 0 | 1;
  integral_val: string;
  state: 0 | 1 | 2;
  is_stop: 0 | 1;
  shorttitle: string;
  data: string;
  files: string;
  version: number;
  /** JSON of what no query needs. */
  posted: string;
}

export interface LineRow {
  id: number;
  bill: number;
  /** Its row on the bill, from 0; the books call it `line`. */
  place: number;
  made: 0 | 1;
  party: number | null;
  goods: number;
  attr: string;
  unit: number | null;
  warehouse: number | null;
  batch: string;
  empty_batch: 0 | 1;
  product_time: string;
  /** JSON of the batches that it held when its bill was last undone. */
  taken: string;
  serial: string;
  nums: string;
  base: string;
  done: string;
  nums1: string;
  price: string;
  discount: string;
  discountprice: string;
  total: string;
  tax_price: string | null;
  tax_rate: string | null;
  tax: string | null;
  tax_total: string | null;
  tax_discountprice: string | null;
  zp: 0 | 1;
  data: string;
  posted: string;
}

/** Lines as they are kept; who reads them sees the company's places. */
export function seeLines<Line extends LineRow>(db: Db, lines: Line[]): Line[] {
  const places = placesOf(readSettings(db).price_decimal_digits);
  return lines.map((line) => asSeen(line, places));
}

export const linesOf = (db: Db, bill: number) =>
  seeLines(db, db.all<LineRow>("SELECT * FROM bill_line WHERE bill = ? ORDER BY place", bill));

/** The warehouses of these are granted apart. */
const isTransfer = "bill.kind IN ('allocation', 'packdis')";
const ofTransfers = (column: string) => `iif(${isTransfer}, ${column}, NULL)`;
const ofOthers = (column: string) => `iif(${isTransfer}, NULL, ${column})`;

/** Wherever a bill names a record that users can be limited to: in a column of its own, or in rows of a further table. */
const grantedColumns: [GrantKind, column: string, table?: string][] = [
  ["customer", "bill.customer"],
  ["supplier", "bill.supplier"],
  ["warehouse", ofOthers("bill.warehouse")],
  ["warehouse", ofOthers("part.warehouse"), "bill_line"],
  ["db_warehouse", ofTransfers("bill.warehouse")],
  ["db_warehouse", ofTransfers("bill.to_warehouse")],
  ["db_warehouse", ofTransfers("part.warehouse"), "bill_line"],
  ["account", "bill.account"],
  ["account", "part.account", "bill_account"],
  ["account", "part.account", "bill_expense"],
  ["user", "bill.user"],
  ["merchant", "(SELECT merchant FROM user WHERE id = bill.user)"],
];

/** Leaves out bills that name a record which the user was not granted; those that he made himself stay. */
export function visible({ db, user }: Pick<Call, "db" | "user">): Condition[] {
  const limits = grantedColumns.flatMap(([kind, column, table]) => {
    const limit = granted(db, user, kind, column);
    if (!limit) return [];
    const [sql, ...values] = limit;
    const found = table
      ? `NOT EXISTS (SELECT 1 FROM ${table} part WHERE part.bill = bill.id AND NOT (${sql}))`
      : `${column} IS NULL OR ${sql}`;
    return [[found, ...values] as const];
  });
  if (!limits.length) return [];
  const all = limits.map(([sql]) => `(${sql})`).join(" AND ");
  return [[`bill.user = ? OR (${all})`, user.id, ...limits.flatMap(([, ...values]) => values)]];
}

/** For rows of books that name their bill: each looks up its own, so that a month reads no other bills. */
export function ofVisibleBills(call: Pick<Call, "db" | "user">): Condition {
  const limits = visible(call).filter(Boolean);
  const { where, values } = joined([["bill.id = bill"], ...limits]);
  return limits.length > 0 && [`EXISTS (SELECT 1 FROM bill ${where})`, ...values];
}

/** Tells of single bills whether the caller may see them. */
export function seesBill(call: Pick<Call, "db" | "user">) {
  const limits = visible(call);
  const { where, values } = joined([...limits, ["bill.id = ?"]]);
  return (id: number) => !limits.length || !!call.db.get(`SELECT 1 FROM bill ${where}`, ...values, id);
}

export function findBill(call: Call, kind: BillKind, by: { id?: number | null; number?: string }): BillRow {
  const { where, values } = joined([
    ["kind = ?", kind],
    by.id ? ["bill.id = ?", by.id] : ["number = ?", by.number ?? ""],
    ...visible(call),
  ]);
  const found = call.db.get<BillRow>(`SELECT * FROM bill ${where}`, ...values);
  if (!found) throw new Refusal("单据不存在");
  return found;
}
