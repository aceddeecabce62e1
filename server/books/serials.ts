/*
 * Keeps the whereabouts of serial numbers as rows of 1 and -1 in `book_serial`: a piece lies where
 * its rows add up to 1. Moving writes one row for each code, taking a bill back deletes its rows,
 * and both report the codes to the `Change`, which `enterOpeningStock` judges once all is entered.
 */
import type { Db } from "../db/database";
import type { Change } from "./change";

interface Entry {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
  product_time: string;
  time: string;
  type: number;
  module: string;
  bill: number | null;
  /** Its row on the bill, from 0. */
  line: number;
}

/**
 * `" a1,b2,,a1"` gives a1 and b2: a code entered twice moves once.
 */
export const serialsOf = (joined: string) => [...new Set(joined.split(",").map((code) => code.trim()))].filter(Boolean);

/** A line need not name the batch that its serial number lies in. */
const findSerial = (db: Db, { goods, attr, warehouse }: Entry, code: string) =>
  db.get<{ batch: string; product_time: string }>(
    `SELECT batch, product_time FROM book_serial WHERE goods = ? AND code = ? AND attr = ? AND warehouse = ?
     GROUP BY batch, product_time HAVING sum(moved) = 1`,
    goods,
    code,
    attr,
    warehouse,
  );

/** Nor the one that it was sold from. */
const findSold = (db: Db, { goods }: Entry, code: string, sale: number) =>
  db.get<{ batch: string; product_time: string }>(
    "SELECT batch, product_time FROM book_serial WHERE bill = ? AND goods = ? AND code = ? AND moved < 0",
    sale,
    goods,
    code,
  );

/** `sale`: the bill from which they come back. */
export function moveSerials(
  db: Db,
  change: Change,
  entry: Entry,
  codes: string[],
  moved: 1 | -1,
  sale?: number | null,
) {
  for (const code of codes) {
    // Going out, the batch found in the books replaces the one on the line, which stays when none
    // is found. Coming back, the sale's batch fills in only where the line names none.
    const lies = moved < 0 ? findSerial(db, entry, code) : !entry.batch && sale && findSold(db, entry, code, sale);
    db.insert("book_serial", { ...entry, ...(lies || undefined), code, moved });
    change.touchSerial({ ...entry, code });
  }
}

export function takeBackSerials(db: Db, change: Change, module: string, bill: number) {
  // Read before the delete, which would leave no codes to report.
  const rows = db.all<{ goods: number; code: string; line: number }>(
    "SELECT goods, code, line FROM book_serial WHERE bill = ? AND module = ?",
    bill,
    module,
  );
  db.run("DELETE FROM book_serial WHERE bill = ? AND module = ?", bill, module);
  for (const row of rows) change.touchSerial({ ...row, bill });
}
