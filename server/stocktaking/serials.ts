import { exact } from "../../contract/decimal";
import type { LineRow } from "../bills/bill";
import { divide, type Part } from "../bills/goodsMoves";
import { moveSerials, serialsOf } from "../books/serials";
import type { Db } from "../db/database";
import { enterParts, entryOf, lostFrom, type Counter } from "./entries";
import { isLater, unnamedSeen, type Spot } from "./reading";

/** The serial numbers that lie there. */
export const codesAt = (db: Db, { goods, attr, warehouse }: Spot) =>
  db
    .all<{ code: string }>(
      `SELECT code FROM book_serial WHERE goods = ? AND attr = ? AND warehouse = ?
       GROUP BY code HAVING sum(moved) > 0 ORDER BY code`,
      goods,
      attr,
      warehouse,
    )
    .map(({ code }) => code);

/** What was bought, sold or moved away since the reading. Another count of the same shelf has moved nothing. */
function codesMovedSince({ db, bill }: Counter, seen: string, { goods, attr, warehouse }: Spot) {
  const moves = db.all<{ code: string; id: number; place: number }>(
    `SELECT code, bill.id, bill.place FROM book_serial book JOIN bill ON bill.id = book.bill
     WHERE goods = ? AND bill.id <> ? AND NOT (module = 'roomCheck' AND attr = ? AND book.warehouse = ?)`,
    goods,
    bill.id,
    attr,
    warehouse,
  );
  return new Set(moves.filter((move) => isLater(seen, move)).map(({ code }) => code));
}

/** By how much the pieces of each batch differ from the serial numbers in it. */
const unnamedParts = (db: Db, { goods, attr, warehouse }: Spot) =>
  db.all<Part>(
    `SELECT batch, product_time, decimal(sum(pieces)) AS amount FROM (
       SELECT batch, product_time, amount AS pieces FROM stock WHERE goods = ? AND attr = ? AND warehouse = ?
       UNION ALL
       SELECT batch, product_time, -10000 * moved FROM book_serial WHERE goods = ? AND attr = ? AND warehouse = ?)
     GROUP BY batch, product_time HAVING sum(pieces) <> 0 ORDER BY batch <> '', product_time, batch`,
    goods,
    attr,
    warehouse,
    goods,
    attr,
    warehouse,
  );
const beyondNumbers = (db: Db, spot: Spot) => unnamedParts(db, spot).filter(({ amount }) => exact(amount).gt(0));
const shortOfNumbers = (db: Db, spot: Spot) =>
  unnamedParts(db, spot)
    .filter(({ amount }) => exact(amount).lt(0))
    .map((part) => ({ ...part, amount: exact(part.amount).abs().toFixed() }));

/** A number that the books did not have belongs to a piece that had none, as long as there are such. */
function enterFound({ db, change, bill }: Counter, line: LineRow, codes: string[]) {
  const batches = beyondNumbers(db, line).flatMap(({ amount, ...batch }) =>
    Array.from({ length: Math.min(Math.floor(Number(amount)), codes.length) }, () => batch),
  );
  codes.forEach((code, at) => moveSerials(db, change, { ...entryOf(bill, line), ...batches[at] }, [code], 1));
}

/**
 * These numbers lie there, and nothing without a number does. A number that was bought or sold since it was read stays
 * where it is, and so do the pieces that came or left without one.
 */
export function enterSerials(counter: Counter, line: LineRow, seen: string) {
  const { db, change, bill } = counter;
  const unnamed = unnamedSeen(db, seen, line, bill.id);
  const moved = codesMovedSince(counter, seen, line);
  const book = new Set(codesAt(db, line));
  const shelf = new Set(serialsOf(line.serial));
  const missing = [...book].filter((code) => !shelf.has(code) && !moved.has(code));
  const found = [...shelf].filter((code) => !book.has(code) && !moved.has(code));
  moveSerials(db, change, entryOf(bill, line), missing, -1);
  enterFound(counter, line, found);

  const difference = exact(found.length - missing.length).minus(unnamed);
  const size = { ...line, base: difference.abs().toFixed() };
  if (difference.gt(0)) enterParts(counter, line, divide(size, shortOfNumbers(db, line)));
  if (difference.lt(0)) {
    // Batches in which pieces have no number lose theirs first.
    const taken = JSON.stringify(divide(size, beyondNumbers(db, line)));
    enterParts(counter, line, lostFrom(counter, { ...line, serial: "", taken }, difference.abs()));
  }
}
