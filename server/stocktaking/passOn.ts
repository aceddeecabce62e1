import { moveCodes } from "../../contract/ledgers";
import type { BillRow, LineRow } from "../bills/bill";
import type { Change } from "../books/change";
import { moveSerials } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";
import type { Told } from "./book";

interface Place {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
  product_time: string;
  type: number;
}
type QuantityCorrection = Place & { amount: string; nums1: string };
type SerialCorrection = Place & { code: string; moved: 1 | -1 };

const PLACE = "goods, attr, warehouse, batch, product_time, type";
const quantitiesOf = (db: Db, { id, kind }: BillRow) =>
  db.all<QuantityCorrection>(
    `SELECT ${PLACE}, amount, nums1 FROM book_stock WHERE bill = ? AND module = ? AND type <> ${moveCodes.revaluation}`,
    id,
    kind,
  );
const serialsMovedBy = (db: Db, { id, kind }: BillRow) =>
  db.all<SerialCorrection>(`SELECT ${PLACE}, code, moved FROM book_serial WHERE bill = ? AND module = ?`, id, kind);

type Heir = LineRow & { billPlace: number; billTime: string; told: Told | null };

const keyOf = ({ goods, attr, warehouse }: Pick<Heir, "goods" | "attr" | "warehouse">) =>
  [goods, attr, warehouse].join("\n");

/** What later counts say of the same goods, the earliest first. */
function heirsOf(db: Db, { id, kind, place }: BillRow) {
  const lines = db.all<Heir>(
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
  const heirs = new Map<string, Heir[]>();
  for (const line of lines) heirs.set(keyOf(line), [...(heirs.get(keyOf(line)) ?? []), line]);
  return heirs;
}

/** Who counts by serial numbers tells how many pieces there are in all, too. */
function tellsQuantity({ told, batch, empty_batch, product_time }: Heir, corrected: QuantityCorrection): boolean {
  if (told !== "nums") return told === "serials";
  const isOfBatch = !!batch || !!empty_batch;
  return !isOfBatch || (batch === corrected.batch && product_time === corrected.product_time);
}

/**
 * A later count found the goods as this one had left them. Deleted without it, the books would again hold what two
 * people did not find: the later count takes the correction over, once this one is undone.
 */
export function passOn(db: Db, count: BillRow): (change: Change) => void {
  const heirs = heirsOf(db, count);
  const quantities = quantitiesOf(db, count);
  const serials = serialsMovedBy(db, count);
  const heirOf = (place: Place, relies: (heir: Heir) => boolean) => heirs.get(keyOf(place))?.find(relies);
  const takenOver = ({ bill, place, billTime }: Heir) => ({ module: count.kind, bill, line: place, time: billTime });
  return (change) => {
    for (const corrected of quantities) {
      const heir = heirOf(corrected, (line) => tellsQuantity(line, corrected));
      if (!heir) continue;
      const nums1 = heir.nums1 === "0" ? "0" : corrected.nums1;
      enterStock(db, change, { ...corrected, ...takenOver(heir), nums1, place: heir.billPlace });
    }
    for (const { code, moved, ...place } of serials) {
      const heir = heirOf(place, ({ told }) => told === "serials");
      if (heir) moveSerials(db, change, { ...place, ...takenOver(heir) }, [code], moved);
    }
  };
}
