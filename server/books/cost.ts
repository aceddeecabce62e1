import { moveCodes } from "../../contract/ledgers";
import { placesOf } from "../../contract/sysCfg";
import { readSettings, type Settings } from "../company";
import type { Db } from "../db/database";

/** Everything here counts in ten-thousandths. */
interface Moved {
  id: number;
  place: number;
  warehouse: number;
  amount: number;
  cost: number;
  value: number | null;
  returned: number | null;
  type: number;
}
interface Held {
  amount: number;
  cost: number;
  /** Of one piece, for what goes out beyond the stock. */
  last?: number;
}

type Round = (cost: number) => number;

/** Costs are booked as amounts are shown: 5.00 earned with goods for 3.33 shows a profit of 1.67. */
export function toCoins({ price_decimal_digits }: Settings): Round {
  const coin = 10 ** Math.max(4 - placesOf(price_decimal_digits), 0);
  return (cost) => Math.round(cost / coin) * coin;
}

function lastKnown(db: Db, goods: number, attr: string, warehouse: number, place: number): number {
  const row = db.get<{ price: number }>(
    `SELECT abs(coalesce(value, cost) * 1.0 / amount) AS price FROM book_stock
     WHERE goods = ? AND attr = ? AND place < ? AND warehouse = ? AND (amount < 0 OR value IS NOT NULL)
     ORDER BY place DESC, id DESC LIMIT 1`,
    ...[goods, attr, place, warehouse],
  );
  return row?.price ?? buyingPrice(db, goods, attr);
}

/** Of one piece, as a plain number. */
function buyingPrice(db: Db, goods: number, attr: string): number {
  const row = db.get<{ price: number }>(
    `SELECT coalesce(nullif(item.buy, 0), goods.buy) / 10000.0 AS price FROM goods
     LEFT JOIN goods_price item ON item.goods = goods.id AND slot = 0 AND item = ? WHERE goods.id = ?`,
    attr,
    goods,
  );
  return row?.price ?? 0;
}

/** The part of a sale's cost that comes back with its goods; the last of them bring all that is left of it. */
function costOfSale(db: Db, goods: number, attr: string, row: Moved, round: Round): number | undefined {
  const { id, place, returned, amount } = row;
  if (!returned) return undefined;
  const left = db.get<Held>(
    `SELECT ifnull(-sum(cost), 0) AS cost, ifnull(-sum(amount), 0) AS amount FROM book_stock
     WHERE bill IN (SELECT id FROM bill WHERE id = ? OR source = ?) AND (bill = ? OR returned = ?)
       AND goods = ? AND attr = ? AND (place, id) < (?, ?)`,
    ...[returned, returned, returned, returned, goods, attr, place, id],
  )!;
  if (left.amount <= 0) return undefined;
  return amount === left.amount ? left.cost : round((left.cost / left.amount) * amount);
}

/** What leaves: its part of the value, the last piece all that remains, beyond the stock the last known cost. */
function costOut(held: Held, amount: number, round: Round, last: () => number): number {
  if (held.amount <= 0) return round(amount * last());
  if (amount < held.amount) return round((held.cost / held.amount) * amount);
  return held.cost + round((amount - held.amount) * (held.cost / held.amount));
}

/** What comes into a negative stock sets the price of all that is there, so that no value stays without goods. */
function costIn(held: Held, amount: number, round: Round, value: number): number {
  if (held.amount >= 0) return value;
  return round((value / amount) * (held.amount + amount)) - held.cost;
}

interface Leaving {
  goods: number;
  attr: string;
  warehouse: number;
  amount: number;
}

/** What goods would take along if they left now, one after the other; undefined where nobody knows. */
export function costsNow(db: Db, leaving: readonly Leaving[]): (number | undefined)[] {
  const stores = new Map<string, Held>();
  const round = toCoins(readSettings(db));
  return leaving.map(({ goods, attr, warehouse, amount }) => {
    const place = [goods, attr, warehouse].join();
    const held =
      stores.get(place) ??
      db.get<Held>(
        `SELECT ifnull(sum(amount), 0) AS amount, ifnull(sum(cost), 0) AS cost FROM stock
         WHERE goods = ? AND attr = ? AND warehouse = ?`,
        ...[goods, attr, warehouse],
      )!;
    stores.set(place, held);
    const isInStock = held.amount > 0;
    const cost = costOut(held, amount, round, () => lastKnown(db, goods, attr, warehouse, Number.MAX_SAFE_INTEGER));
    held.amount -= amount;
    held.cost -= cost;
    return isInStock || cost ? cost : undefined;
  });
}

interface Entering {
  goods: number;
  attr: string;
  warehouse: number;
  amount: number;
  value: number | null;
  place: number;
}

/** The cost of a new row, where the present stock tells it; undefined where only `revalue` can. */
export function costAtEnd(db: Db, entering: Entering, round: Round): number | undefined {
  const { goods, attr, warehouse, amount, value, place } = entering;
  const held = db.get<Held & { isFollowed: number }>(
    `SELECT ifnull(sum(amount), 0) AS amount, ifnull(sum(cost), 0) AS cost,
       EXISTS (SELECT 1 FROM book_stock WHERE goods = ? AND attr = ? AND place > ?) AS isFollowed
     FROM stock WHERE goods = ? AND attr = ? AND warehouse = ?`,
    ...[goods, attr, place, goods, attr, warehouse],
  )!;
  if (held.isFollowed || (amount < 0 ? held.amount <= 0 : value === null)) return undefined;
  return amount < 0 ? -costOut(held, -amount, round, () => 0) : costIn(held, amount, round, round(value ?? 0));
}

/**
 * Works out the moving average of a goods' item anew, from the bill at that place on. It starts from what the later
 * rows leave of the present stock, so a bill at the end reads its own rows and not the history.
 */
export function revalue(db: Db, goods: number, attr: string, place: number, round: Round) {
  const rows = db.all<Moved>(
    `SELECT id, place, warehouse, amount + 0 AS amount, cost + 0 AS cost, value + 0 AS value, returned, type FROM book_stock
     WHERE goods = ? AND attr = ? AND place >= ? ORDER BY place, id`,
    ...[goods, attr, place],
  );
  if (!rows.length) return;
  const stocks = db.all<Held & { warehouse: number }>(
    `SELECT warehouse, sum(amount) AS amount, sum(cost) AS cost FROM stock WHERE goods = ? AND attr = ?
     GROUP BY warehouse`,
    goods,
    attr,
  );
  const stores = new Map(stocks.map(({ warehouse, amount, cost }): [number, Held] => [warehouse, { amount, cost }]));
  for (const { warehouse, amount, cost } of rows) {
    const held = stores.get(warehouse)!;
    held.amount -= amount;
    held.cost -= cost;
  }
  let before = 0;
  for (const row of rows) {
    if (!row.amount) continue; // a count that corrected the second quantity alone
    const held = stores.get(row.warehouse)!;
    const last = () => (held.last ??= lastKnown(db, goods, attr, row.warehouse, place));
    const size = Math.abs(row.amount);
    const present = () => round(held.amount > 0 ? (held.cost / held.amount) * size : size * last());
    let cost: number;
    if (row.amount < 0) {
      cost = -costOut(held, size, round, last);
    } else {
      const isMoved = row.type === moveCodes.allocation;
      const own = row.value === null ? undefined : round(row.value);
      const value = own ?? (isMoved ? -before : costOfSale(db, goods, attr, row, round)) ?? present();
      cost = costIn(held, size, round, value);
    }
    // By the same rows as `lastKnown`, so that it does not matter where the replay began.
    if (row.amount < 0 || row.value !== null) held.last = Math.abs(row.value ?? cost) / size;
    held.amount += row.amount;
    held.cost += cost;
    before = cost;
    if (cost !== row.cost) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, row.id);
  }
}
