import { moveCodes } from "../../contract/ledgers";
import type { BillRow, LineRow } from "../bills/bill";
import type { Change } from "../books/change";
import { moveSerials } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";
import type { Told } from "./book";

/** What a count has changed in the books, and where. */
interface Correction {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
  product_time: string;
  type: number;
}
type QuantityCorrection = Correction & { amount: string; nums1: string };
type SerialCorrection = Correction & { code: string; moved: 1 | -1 };

const CORRECTION = "goods, attr, warehouse, batch, product_time, type";
const quantitiesOf = (db: Db, { id, kind }: BillRow) =>
  db.all<QuantityCorrection>(
    `SELECT ${CORRECTION}, amount, nums1 FROM book_stock
     WHERE bill = ? AND module = ? AND type <> ${moveCodes.revaluation}`,
    id,
    kind,
  );
const serialsMovedBy = (db: Db, { id, kind }: BillRow) =>
  db.all<SerialCorrection>(
    `SELECT ${CORRECTION}, code, moved FROM book_serial WHERE bill = ? AND module = ?`,
    id,
    kind,
  );

/** A line of a later count, with what is needed of its bill. */
type LaterLine = LineRow & { billPlace: number; billTime: string; told: Told | null };

const keyOf = ({ goods, attr, warehouse }: Pick<LaterLine, "goods" | "attr" | "warehouse">) =>
  [goods, attr, warehouse].join("\n");

/** What later counts say of the same goods, the earliest first. */
function laterLinesOf(db: Db, { id, kind, place }: BillRow) {
  const lines = db.all<LaterLine>(
    `SELECT line.*, bill.place AS billPlace, bill.time AS billTime, line.posted ->> '$.told' AS told
     FROM bill JOIN bill_line line ON line.bill = bill.id
     WHERE bill.kind = ? AND bill.place > ? AND line.goods IN (
       SELECT goods FROM book_stock WHERE bill = ? AND module = ?
       UNION SELECT goods FROM book_serial WHERE bill = ? AND module = ?)
     ORDER BY bill.place, line.place`,
    kind,
    place,
    id,
    kind,
    id,
    kind,
  );
  const byGoods = new Map<string, LaterLine[]>();
  for (const line of lines) byGoods.set(keyOf(line), [...(byGoods.get(keyOf(line)) ?? []), line]);
  return byGoods;
}

/** Who counts by serial numbers tells how many pieces there are in all, too. */
function tellsQuantity({ told, batch, empty_batch, product_time }: LaterLine, corrected: QuantityCorrection): boolean {
  if (told !== "nums") return told === "serials";
  const isOfBatch = !!batch || !!empty_batch;
  return !isOfBatch || (batch === corrected.batch && product_time === corrected.product_time);
}

/**
 * Hands the corrections of a count that is deleted to the next one that counted the same goods. The books had 10 pieces,
 * the first count found 8 and took 2 off; the second found 8, too, and had nothing to correct. Without the first the
 * books would say 10 again, though two people saw 8: the second takes the 2 off instead.
 *
 * Called while the count is still in the books; what it returns enters the corrections anew, once the count is gone.
 */
export function passOn(db: Db, count: BillRow): (change: Change) => void {
  const laterLines = laterLinesOf(db, count);
  const quantities = quantitiesOf(db, count);
  const serials = serialsMovedBy(db, count);
  const nextLine = (corrected: Correction, confirms: (line: LaterLine) => boolean) =>
    laterLines.get(keyOf(corrected))?.find(confirms);
  /** What makes an entry one of that line. */
  const entryOf = (line: LaterLine) => ({ module: count.kind, bill: line.bill, line: line.place, time: line.billTime });

  return function enterAnew(change) {
    for (const corrected of quantities) {
      const next = nextLine(corrected, (line) => tellsQuantity(line, corrected));
      if (!next) continue;
      // A second quantity that nobody counted is stored as 0: it confirms no correction.
      const nums1 = next.nums1 === "0" ? "0" : corrected.nums1;
      enterStock(db, change, { ...corrected, ...entryOf(next), nums1, place: next.billPlace });
    }
    for (const { code, moved, ...corrected } of serials) {
      const next = nextLine(corrected, ({ told }) => told === "serials");
      if (next) moveSerials(db, change, { ...corrected, ...entryOf(next) }, [code], moved);
    }
  };
}
