import { moveCodes } from "../../contract/ledgers";
import { placesOf } from "../../contract/sysCfg";
import { withoutTax } from "../../contract/tax";
import { readSettings, type Settings } from "../company";
import type { Db } from "../db/database";
import { taxInBuying } from "../goods/buying";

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
  line: number;
  batch: string;
  product_time: string;
}
interface Held {
  amount: number;
  cost: number;
}

type Round = (cost: number) => number;

/** Costs are booked as amounts are shown: 5.00 earned with goods for 3.33 shows a profit of 1.67. */
export function toCoins({ price_decimal_digits }: Settings): Round {
  const coin = 10 ** Math.max(4 - placesOf(price_decimal_digits), 0);
  return (cost) => Math.round(cost / coin) * coin;
}

/**
 * What one piece has last cost, for goods that leave beyond the stock: in their warehouse, else in any. Before any of
 * them has come at a price of its own nobody knows, and their buying price of that time stands in for it.
 */
function lastCosts(db: Db, goods: number, attr: string, start: number) {
  const told = new Map<number | undefined, { price: number; place: number }>();
  let first: number | undefined;
  let taxNow: string | undefined;
  function presentTax() {
    taxNow ??= taxInBuying(readSettings(db));
    return taxNow;
  }
  function bought(place: number) {
    const former = "SELECT rate FROM former_buying_tax WHERE until >= ? ORDER BY until LIMIT 1";
    const rate = db.get<{ rate: string }>(former, place)?.rate ?? presentTax();
    return withoutTax(buyingPrice(db, goods, attr, place), rate).toNumber();
  }
  function firstKnown() {
    first ??=
      db.get<{ place: number | null }>(
        "SELECT min(place) AS place FROM book_stock WHERE goods = ? AND attr = ? AND value IS NOT NULL",
        goods,
        attr,
      )!.place ?? Number.MAX_SAFE_INTEGER;
    return first;
  }

  function known(warehouse?: number): number | undefined {
    const latest = told.get(warehouse);
    if (latest && latest.place >= firstKnown()) return latest.price;
    if (firstKnown() >= start) return undefined;
    return db.get<{ price: number }>(
      `SELECT abs(coalesce(value, cost) * 1.0 / amount) AS price FROM book_stock
       WHERE goods = ? AND attr = ? AND place BETWEEN ? AND ? AND ${warehouse ? "warehouse = ?" : "? = 0"}
         AND (amount < 0 OR value IS NOT NULL) ORDER BY place DESC, id DESC LIMIT 1`,
      goods,
      attr,
      firstKnown(),
      start - 1,
      warehouse ?? 0,
    )?.price;
  }
  return {
    tell(warehouse: number, place: number, price: number) {
      for (const key of [warehouse, undefined]) told.set(key, { price, place });
    },
    ask: (warehouse: number, place: number) => known(warehouse) ?? known() ?? bought(place),
  };
}

/** Of one piece, as a plain number and as the company keeps it, when bills of that place were first approved. */
function buyingPrice(db: Db, goods: number, attr: string, place: number): number {
  const then = (item: string, now: string) =>
    `ifnull((SELECT buy FROM former_buy WHERE goods = goods.id AND item = ${item} AND until >= ? ORDER BY until LIMIT 1), ${now})`;
  const row = db.get<{ price: number }>(
    `SELECT coalesce(nullif(${then("?", "item.buy")}, 0), ${then("''", "goods.buy")}) / 10000.0 AS price FROM goods
     LEFT JOIN goods_price item ON item.goods = goods.id AND slot = 0 AND item = ? WHERE goods.id = ?`,
    attr,
    place,
    place,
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
       AND goods = ? AND attr = ? AND type <> ${moveCodes.revaluation} AND (place, id) < (?, ?)`,
    returned,
    returned,
    returned,
    returned,
    goods,
    attr,
    place,
    id,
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

/**
 * What comes into a negative stock sets the price of all that is there, so that no value stays without goods. By so much
 * what was sold before has cost more or less than it was booked at.
 */
function changeIn(held: Held, amount: number, value: number, round: Round): number {
  return held.amount < 0 ? round((value / amount) * (held.amount + amount)) - held.cost - value : 0;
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
        goods,
        attr,
        warehouse,
      )!;
    stores.set(place, held);
    const isInStock = held.amount > 0;
    const now = Number.MAX_SAFE_INTEGER;
    const cost = costOut(held, amount, round, () => lastCosts(db, goods, attr, now).ask(warehouse, now));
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
    goods,
    attr,
    place,
    goods,
    attr,
    warehouse,
  )!;
  if (held.isFollowed || (amount < 0 ? held.amount <= 0 : held.amount < 0 || value === null)) return undefined;
  return amount < 0 ? -costOut(held, -amount, round, () => 0) : round(value ?? 0);
}

/** Where a movement has its own value and the goods sold before it another one, the difference is a row beside it. */
function writeRevaluations(db: Db, former: readonly Moved[], changes: readonly { row: Moved; cost: number }[]) {
  const keyOf = ({ place, warehouse, line, batch, product_time }: Moved) =>
    [place, warehouse, line, batch, product_time].join("\n");
  const left = new Map(former.map((row) => [keyOf(row), row]));
  for (const { row, cost } of changes) {
    const known = left.get(keyOf(row));
    left.delete(keyOf(row));
    if (known?.cost === cost) continue;
    if (known) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, known.id);
    else {
      const same = "goods, attr, warehouse, batch, product_time, time, module, bill, place, line";
      db.run(
        `INSERT INTO book_stock (${same}, type, amount, cost, total)
         SELECT ${same}, ${moveCodes.revaluation}, 0, ?, 0 FROM book_stock WHERE id = ?`,
        cost,
        row.id,
      );
    }
  }
  for (const { id } of left.values()) db.run("DELETE FROM book_stock WHERE id = ?", id);
}

/**
 * Works out the moving average of a goods' item anew, from the bill at that place on. It starts from what the later
 * rows leave of the present stock, so a bill at the end reads its own rows and not the history.
 */
export function revalue(db: Db, goods: number, attr: string, place: number, round: Round) {
  const rows = db.all<Moved>(
    `SELECT id, place, warehouse, line, batch, product_time, amount + 0 AS amount, cost + 0 AS cost, value + 0 AS value,
       returned, type FROM book_stock
     WHERE goods = ? AND attr = ? AND place >= ? ORDER BY place, id`,
    goods,
    attr,
    place,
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
  const lasts = lastCosts(db, goods, attr, place);
  const changes: { row: Moved; cost: number }[] = [];
  let before = 0;
  for (const row of rows) {
    if (!row.amount) continue; // a revaluation, or a count that corrected the second quantity alone
    const held = stores.get(row.warehouse)!;
    const last = () => lasts.ask(row.warehouse, row.place);
    const size = Math.abs(row.amount);
    const present = () => round(held.amount > 0 ? (held.cost / held.amount) * size : size * last());
    let cost: number;
    if (row.amount < 0) {
      cost = -costOut(held, size, round, last);
    } else {
      const isMoved = row.type === moveCodes.allocation;
      const own = row.value === null ? undefined : round(row.value);
      cost = own ?? (isMoved ? -before : costOfSale(db, goods, attr, row, round)) ?? present();
      const change = changeIn(held, size, cost, round);
      if (change) changes.push({ row, cost: change });
      held.cost += change;
    }
    // By the same rows as a look-up, so that it does not matter where the replay began.
    if (row.amount < 0 || row.value !== null) lasts.tell(row.warehouse, row.place, Math.abs(row.value ?? cost) / size);
    held.amount += row.amount;
    held.cost += cost;
    before = cost;
    if (cost !== row.cost) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, row.id);
  }
  const former = rows.filter(({ type }) => type === moveCodes.revaluation);
  if (former.length || changes.length) writeRevaluations(db, former, changes);
}
