import { moveCodes } from "../../contract/ledgers";
import type { Db } from "../db/database";

/** Everything here counts in ten-thousandths. */
interface Moved {
  id: number;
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

function costOfSale(db: Db, goods: number, attr: string, { returned, amount }: Moved): number | undefined {
  if (!returned) return undefined;
  const sold = db.get<{ cost: number | null; amount: number | null }>(
    `SELECT -sum(cost) AS cost, -sum(amount) AS amount FROM book_stock
     WHERE bill = ? AND goods = ? AND attr = ? AND amount < 0`,
    ...[returned, goods, attr],
  );
  return sold?.amount ? Math.round(((sold.cost ?? 0) / sold.amount) * amount) : undefined;
}

/** What leaves: its part of the value, the last piece all that remains, beyond the stock the last known cost. */
function costOut(held: Held, amount: number, last: () => number): number {
  if (held.amount <= 0) return Math.round(amount * last());
  if (amount < held.amount) return Math.round((held.cost / held.amount) * amount);
  return held.cost + Math.round((amount - held.amount) * (held.cost / held.amount));
}

/** What comes into a negative stock sets the price of all that is there, so that no value stays without goods. */
function costIn(held: Held, amount: number, value: number): number {
  if (held.amount >= 0) return value;
  return Math.round((value / amount) * (held.amount + amount)) - held.cost;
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
    const cost = costOut(held, amount, () => lastKnown(db, goods, attr, warehouse, Number.MAX_SAFE_INTEGER));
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
export function costAtEnd(db: Db, { goods, attr, warehouse, amount, value, place }: Entering): number | undefined {
  const held = db.get<Held & { isFollowed: number }>(
    `SELECT ifnull(sum(amount), 0) AS amount, ifnull(sum(cost), 0) AS cost,
       EXISTS (SELECT 1 FROM book_stock WHERE goods = ? AND attr = ? AND place > ?) AS isFollowed
     FROM stock WHERE goods = ? AND attr = ? AND warehouse = ?`,
    ...[goods, attr, place, goods, attr, warehouse],
  )!;
  if (held.isFollowed || (amount < 0 ? held.amount <= 0 : value === null)) return undefined;
  return amount < 0 ? -costOut(held, -amount, () => 0) : costIn(held, amount, value ?? 0);
}

/**
 * Works out the moving average of a goods' item anew, from the bill at that place on. It starts from what the later
 * rows leave of the present stock, so a bill at the end reads its own rows and not the history.
 */
export function revalue(db: Db, goods: number, attr: string, place: number) {
  const rows = db.all<Moved>(
    `SELECT id, warehouse, amount + 0 AS amount, cost + 0 AS cost, value + 0 AS value, returned, type FROM book_stock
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
    const present = () => (held.amount > 0 ? Math.round((held.cost / held.amount) * size) : Math.round(size * last()));
    let cost: number;
    if (row.amount < 0) {
      cost = -costOut(held, size, last);
    } else {
      const isMoved = row.type === moveCodes.allocation;
      const value = row.value ?? (isMoved ? -before : costOfSale(db, goods, attr, row)) ?? present();
      cost = costIn(held, size, value);
    }
    // By the same rows as `lastKnown`, so that it does not matter where the replay began.
    if (row.amount < 0 || row.value !== null) held.last = Math.abs(row.value ?? cost) / size;
    held.amount += row.amount;
    held.cost += cost;
    before = cost;
    if (cost !== row.cost) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, row.id);
  }
}
