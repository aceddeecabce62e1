import { exact } from "../../contract/decimal";
import { moveCodes } from "../../contract/ledgers";
import type { BillRow, LineRow } from "../bills/bill";
import { batchesFor, type Part } from "../bills/goodsMoves";
import type { Change } from "../books/change";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";

type Exact = ReturnType<typeof exact>;

export interface Counter {
  db: Db;
  change: Change;
  bill: BillRow;
}

/** What the entries of a line have in common, in the book of stock and in that of serial numbers. */
export const entryOf = (bill: BillRow, { goods, attr, warehouse, place: line, batch, product_time }: LineRow) => ({
  goods,
  attr,
  warehouse: warehouse!,
  batch,
  product_time,
  time: bill.time,
  type: moveCodes.roomCheck,
  module: bill.kind,
  bill: bill.id,
  line,
});

/** Corrects a line in these batches; the second quantity goes with the first of them. */
export function enterParts({ db, change, bill }: Counter, line: LineRow, parts: Part[], nums1 = "0") {
  const entry = { ...entryOf(bill, line), place: bill.place! };
  parts.forEach((part, at) => enterStock(db, change, { ...entry, ...part, nums1: at ? "0" : nums1 }));
}

/** A loss leaves the batches that any line without one would take. */
export const lostFrom = ({ db, change }: Counter, line: LineRow, loss: Exact): Part[] =>
  batchesFor(db, change.settings, { ...line, base: loss.toFixed() }).map((part) => ({
    ...part,
    amount: `-${part.amount}`,
  }));
