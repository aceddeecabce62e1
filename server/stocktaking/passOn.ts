import { moveCodes } from "../../contract/ledgers";
import type { BillRow, LineRow } from "../bills/bill";
import type { Change } from "../books/change";
import { moveSerials, serialsOf } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";
import type { Told } from "./book";

/** What a count had corrected: a quantity, or a single piece. */
interface Correction {
  goods: number;
  attr: string;
  warehouse: number;
  batch: string;
  product_time: string;
  amount: string;
  nums1: string;
  type: number;
  code: string | null;
}

const SPOT = "goods, attr, warehouse, batch, product_time, type";
const correctionsOf = (db: Db, { id, kind }: BillRow) =>
  db.all<Correction>(
    `SELECT ${SPOT}, amount, nums1, NULL AS code FROM book_stock
     WHERE bill = ? AND module = ? AND type <> ${moveCodes.revaluation}
       AND line NOT IN (SELECT line FROM book_serial WHERE bill = ? AND module = ?)
     UNION ALL
     SELECT ${SPOT}, moved * 10000, 0, code FROM book_serial WHERE bill = ? AND module = ?`,
    ...[id, kind, id, kind, id, kind],
  );

type Heir = LineRow & { billPlace: number; billTime: string; told: Told | null };

const keyOf = ({ goods, attr, warehouse }: Pick<Heir, "goods" | "attr" | "warehouse">) =>
  [goods, attr, warehouse].join("\n");

/** What later counts say of the same goods, the earliest first. */
function heirsOf(db: Db, { id, kind, place }: BillRow) {
  const lines = db.all<Heir>(
    `SELECT line.*, bill.place AS billPlace, bill.time AS billTime, line.posted ->> '$.told' AS told
     FROM bill JOIN bill_line line ON line.bill = bill.id
     WHERE bill.kind = ? AND bill.place > ? AND line.goods IN (SELECT goods FROM book_stock WHERE bill = ? AND module = ?)
     ORDER BY bill.place, line.place`,
    ...[kind, place, id, kind],
  );
  const heirs = new Map<string, Heir[]>();
  for (const line of lines) heirs.set(keyOf(line), [...(heirs.get(keyOf(line)) ?? []), line]);
  return heirs;
}

/** With the correction, the books of that time had the piece where the later count found it. */
function agrees(db: Db, { goods, attr, warehouse, code }: Correction, heir: Heir): boolean {
  const { left } = db.get<{ left: number }>(
    `SELECT ifnull(sum(moved), 0) AS left FROM book_serial book LEFT JOIN bill ON bill.id = book.bill
     WHERE goods = ? AND attr = ? AND book.warehouse = ? AND code = ? AND ifnull(bill.place, 0) <= ?`,
    ...[goods, attr, warehouse, code, heir.billPlace],
  )!;
  return left > 0 === serialsOf(heir.serial).includes(code!);
}

function reliesOn(db: Db, correction: Correction, heir: Heir): boolean {
  if (correction.code !== null) return heir.told === "serials" && agrees(db, correction, heir);
  const isOfBatch = !!heir.batch || !!heir.empty_batch;
  const isSame = heir.batch === correction.batch && heir.product_time === correction.product_time;
  return heir.told === "nums" && (!isOfBatch || isSame);
}

/**
 * A later count found the goods as this one had left them. Deleted without it, the books would again hold what two
 * people did not find: the later count takes the correction over, once this one is undone.
 */
export function passOn(db: Db, count: BillRow): (change: Change) => void {
  const heirs = heirsOf(db, count);
  const passed = correctionsOf(db, count).flatMap((correction) => {
    const heir = heirs.get(keyOf(correction))?.find((line) => reliesOn(db, correction, line));
    return heir ? [{ correction, heir }] : [];
  });
  return (change) => {
    for (const { correction, heir } of passed) {
      const { code, ...spot } = correction;
      const of = { module: count.kind, bill: heir.bill, line: heir.place, time: heir.billTime };
      const nums1 = heir.nums1 === "0" ? "0" : spot.nums1;
      enterStock(db, change, { ...spot, ...of, nums1, place: heir.billPlace });
      if (code === null) continue;
      const { amount, nums1: _, ...entry } = spot;
      moveSerials(db, change, { ...entry, ...of }, [code], amount.startsWith("-") ? -1 : 1);
    }
  };
}
