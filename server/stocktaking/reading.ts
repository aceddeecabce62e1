import { exact } from "../../contract/decimal";
import type { Db } from "../db/database";

/** Where goods are counted: all that lies there, or one batch of it. */
export interface Spot {
  goods: number;
  attr: string;
  warehouse: number | null;
  of?: { batch: string; product_time: string };
}

/** What all counts in force have corrected there, the bill left out. */
export function correctedAt(db: Db, { goods, attr, warehouse, of }: Spot, bill = 0) {
  const { corrected } = db.get<{ corrected: string }>(
    `SELECT decimal(ifnull(sum(amount), 0)) AS corrected FROM book_stock
     WHERE module = 'roomCheck' AND goods = ? AND attr = ? AND warehouse = ? AND bill <> ?
       AND (? = 0 OR batch = ? AND product_time = ?)`,
    goods,
    attr,
    warehouse,
    bill,
    of ? 1 : 0,
    of?.batch ?? "",
    of?.product_time ?? "",
  )!;
  return exact(corrected);
}

/**
 * The moment of a reading: bills made or put in force after it are later. A number alone would not do, as the last
 * place is given again once its bill is deleted.
 */
export function markNow(db: Db): string {
  const { id, place } = db.get<{ id: number; place: number }>(
    `SELECT ifnull((SELECT seq FROM sqlite_sequence WHERE name = 'bill'), 0) AS id,
       ifnull((SELECT max(place) FROM bill), 0) AS place`,
  )!;
  return `${id}-${place}`;
}

export function isLater(seen: string, { id, place }: { id: number; place: number }) {
  const [lastId = 0, lastPlace = 0] = seen.split("-").map(Number);
  return id > lastId || place > lastPlace;
}

/** A book quantity is what counts have made of it: with the moment goes how much of it they had corrected. */
export const seenAt = (db: Db, mark: string, spot: Spot) => `${mark} ${correctedAt(db, spot).toFixed()}`;

/** How much counts have corrected since, made or deleted: it is no longer what was read. */
export function correctedSince(db: Db, seen: string, spot: Spot, bill: number) {
  const before = seen.split(" ")[1];
  return before === undefined ? exact(0) : correctedAt(db, spot, bill).minus(before);
}

/** Pieces that no serial number stands for; fewer than none where some left without being named. */
function unnamed(db: Db, { goods, attr, warehouse }: Spot, where: string, bill = -1) {
  const spot = [goods, attr, warehouse, bill];
  const { pieces } = db.get<{ pieces: string }>(
    `SELECT decimal(
       (SELECT ifnull(sum(amount), 0) FROM book_stock
        WHERE goods = ? AND attr = ? AND warehouse = ? AND bill IS NOT ? AND ${where})
       - 10000 * (SELECT ifnull(sum(moved), 0) FROM book_serial
        WHERE goods = ? AND attr = ? AND warehouse = ? AND bill IS NOT ? AND ${where})) AS pieces`,
    ...spot,
    ...spot,
  )!;
  return exact(pieces);
}

const withoutCounts = (db: Db, spot: Spot) => unnamed(db, spot, "module <> 'roomCheck'");

/** For a count by serial numbers: it tells of the pieces without one, too, that none is there. */
export const serialsSeenAt = (db: Db, mark: string, spot: Spot) =>
  `${seenAt(db, mark, spot)} ${withoutCounts(db, spot).toFixed()}`;

/** The pieces without a number that were read, with what other counts have made of them until now. */
export function unnamedSeen(db: Db, seen: string, spot: Spot, bill: number) {
  const read = seen.split(" ")[2];
  const booked = read === undefined ? withoutCounts(db, spot) : exact(read);
  return booked.plus(unnamed(db, spot, "module = 'roomCheck'", bill));
}
