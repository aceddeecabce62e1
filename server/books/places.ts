import type { Db } from "../db/database";

/**
 * The place of a bill is its position in the order of the books, which is that of first approvals, not of dates. What
 * held up to a place, as a price of goods, holds for no later bill.
 */
export const nextPlace = (db: Db) =>
  db.get<{ place: number }>(
    `SELECT max(place) + 1 AS place FROM (SELECT 0 AS place UNION ALL SELECT max(place) FROM bill
       UNION ALL SELECT max(until) FROM former_buy UNION ALL SELECT max(until) FROM former_buying_tax)`,
  )!.place;
