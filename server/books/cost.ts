import { moveCodes } from "../../contract/ledgers";
import { placesOf } from "../../contract/sysCfg";
import { readSettings, type Settings } from "../company";
import type { Db } from "../db/database";
import { LastCosts } from "./lastCosts";

/** A row of the book of stock. Everything here counts in ten-thousandths. */
interface Moved {
  id: number;
  /** Of its bill in the order of the books. */
  place: number;
  warehouse: number;
  /** Negative goes out, and so does its cost. */
  amount: number;
  cost: number;
  /** What came in at its own price, as bought goods do. */
  value: number | null;
  /** The sale that the goods come back from. */
  returned: number | null;
  type: number;
  line: number;
  batch: string;
  product_time: string;
}
/** What lies in a warehouse. */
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

/** The part of a sale's cost that comes back with its goods; the last of them bring all that is left of it. */
function costOfSale(db: Db, goods: number, attr: string, row: Moved, round: Round): number | undefined {
  const { id, place, returned: sale, amount } = row;
  if (!sale) return undefined;
  // The sale's own rows, less what its earlier returns have brought back.
  const left = db.get<Held>(
    `SELECT ifnull(-sum(cost), 0) AS cost, ifnull(-sum(amount), 0) AS amount FROM book_stock
     WHERE bill IN (SELECT id FROM bill WHERE id = ? OR source = ?) AND (bill = ? OR returned = ?)
       AND goods = ? AND attr = ? AND type <> ${moveCodes.revaluation} AND (place, id) < (?, ?)`,
    sale,
    sale,
    sale,
    sale,
    goods,
    attr,
    place,
    id,
  )!;
  if (left.amount <= 0) return undefined;
  return amount === left.amount ? left.cost : round((left.cost / left.amount) * amount);
}

/** What leaves a warehouse that holds some takes its part of the value along. */
function costFromStock(held: Held, amount: number, round: Round): number {
  const average = held.cost / held.amount;
  if (amount < held.amount) return round(average * amount);
  // The last piece takes all that remains, so that no value stays without goods; pieces beyond it cost the average.
  return held.cost + round((amount - held.amount) * average);
}

/** Where nothing is left, what leaves all the same costs what one piece has last cost. */
function costOut(held: Held, amount: number, round: Round, lastCost: () => number): number {
  return held.amount > 0 ? costFromStock(held, amount, round) : round(amount * lastCost());
}

/**
 * What comes into a negative stock sets the price of all that is there, so that no value stays without goods. By so much
 * what was sold before has cost more or less than it was booked at. Two pieces were sold at a cost of 5 each before any
 * was there, then three come at 6 each: the one that stays is worth 6, not 8, so the revaluation is -2.
 */
function revaluationBy(held: Held, amount: number, cost: number, round: Round): number {
  if (held.amount >= 0) return 0;
  const worthAfter = round((cost / amount) * (held.amount + amount));
  return worthAfter - held.cost - cost;
}

interface Leaving {
  goods: number;
  attr: string;
  warehouse: number;
  amount: number;
}

/**
 * What goods take along that leave one after the other with the bill at that place, or now; undefined where nobody knows.
 * What this bill has moved already, and what later ones have, does not count.
 */
export function costsAt(db: Db, leaving: readonly Leaving[], place: number | null): (number | undefined)[] {
  const at = place ?? Number.MAX_SAFE_INTEGER; // after all bills
  const stores = new Map<string, Held>();
  const round = toCoins(readSettings(db));
  return leaving.map(({ goods, attr, warehouse, amount }) => {
    const key = [goods, attr, warehouse].join();
    const held = stores.get(key) ?? heldBefore(db, goods, attr, warehouse, at);
    stores.set(key, held);
    const isInStock = held.amount > 0;
    const lastCost = () => new LastCosts(db, goods, attr, at).costAt(warehouse, at);
    const cost = costOut(held, amount, round, lastCost);
    held.amount -= amount;
    held.cost -= cost;
    // Beyond the stock, a cost of 0 only says that no price of these goods is known.
    return isInStock || cost ? cost : undefined;
  });
}

/** What lay in a warehouse before the bill at that place: the present stock less all that has moved since. */
const heldBefore = (db: Db, goods: number, attr: string, warehouse: number, place: number) =>
  db.get<Held>(
    `SELECT ifnull(sum(amount), 0) AS amount, ifnull(sum(cost), 0) AS cost FROM (
       SELECT warehouse, amount, cost FROM stock WHERE goods = ? AND attr = ?
       UNION ALL SELECT warehouse, -amount, -cost FROM book_stock WHERE goods = ? AND attr = ? AND place >= ?
     ) WHERE warehouse = ?`,
    goods,
    attr,
    goods,
    attr,
    place,
    warehouse,
  )!;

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
  // The cost of later rows may depend on this one.
  if (held.isFollowed) return undefined;
  if (amount < 0) return held.amount > 0 ? -costFromStock(held, -amount, round) : undefined;
  // Without a value of its own it takes one from earlier rows, and a negative stock is to be revalued.
  if (value === null || held.amount < 0) return undefined;
  return round(value);
}

interface Revaluation {
  /** The movement that it stands beside. */
  row: Moved;
  cost: number;
}

/**
 * Where a movement has its own value and the goods sold before it another one, the difference is a row beside it. One
 * row serves all movements of a line and batch: a count also has those that it took over from a deleted one.
 */
function writeRevaluations(db: Db, former: readonly Moved[], revaluations: readonly Revaluation[]) {
  const keyOf = ({ place, warehouse, line, batch, product_time }: Moved) =>
    [place, warehouse, line, batch, product_time].join("\n");
  const unwritten = new Map<string, Revaluation>();
  for (const { row, cost } of revaluations) {
    const key = keyOf(row);
    const sum = cost + (unwritten.get(key)?.cost ?? 0);
    if (sum) unwritten.set(key, { row, cost: sum });
    else unwritten.delete(key);
  }
  for (const written of former) {
    const key = keyOf(written);
    const cost = unwritten.get(key)?.cost;
    unwritten.delete(key);
    if (cost === undefined) db.run("DELETE FROM book_stock WHERE id = ?", written.id);
    else if (cost !== written.cost) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, written.id);
  }
  for (const { row, cost } of unwritten.values()) {
    const same = "goods, attr, warehouse, batch, product_time, time, module, bill, place, line";
    db.run(
      `INSERT INTO book_stock (${same}, type, amount, cost, total)
       SELECT ${same}, ${moveCodes.revaluation}, 0, ?, 0 FROM book_stock WHERE id = ?`,
      cost,
      row.id,
    );
  }
}

/** What lay in each warehouse before these rows, the last of the book: the present stock less all that they moved. */
function stocksBefore(db: Db, goods: number, attr: string, rows: readonly Moved[]): Map<number, Held> {
  const stocks = db.all<Held & { warehouse: number }>(
    `SELECT warehouse, sum(amount) AS amount, sum(cost) AS cost FROM stock WHERE goods = ? AND attr = ?
     GROUP BY warehouse`,
    goods,
    attr,
  );
  const before = new Map(stocks.map(({ warehouse, amount, cost }): [number, Held] => [warehouse, { amount, cost }]));
  for (const { warehouse, amount, cost } of rows) {
    const held = before.get(warehouse)!;
    held.amount -= amount;
    held.cost -= cost;
  }
  return before;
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
  const stocks = stocksBefore(db, goods, attr, rows);
  const lastCosts = new LastCosts(db, goods, attr, place);
  const revaluations: Revaluation[] = [];
  let costOfRowBefore = 0;

  /** What the row itself tells of the cost of goods that come in. */
  function costBrought(row: Moved): number | undefined {
    if (row.value !== null) return round(row.value);
    // A transfer books each batch in two rows, one after the other: what left in the first arrives in the second.
    if (row.type === moveCodes.allocation) return -costOfRowBefore;
    return costOfSale(db, goods, attr, row, round);
  }

  for (const row of rows) {
    if (!row.amount) continue; // a revaluation, or a count that corrected the second quantity alone
    const held = stocks.get(row.warehouse)!;
    const size = Math.abs(row.amount);
    const lastCost = () => lastCosts.costAt(row.warehouse, row.place);
    let cost: number;
    let revaluation = 0;
    if (row.amount < 0) {
      cost = -costOut(held, size, round, lastCost);
    } else {
      // Goods that bring no cost along, as a count finds them, are worth as much as those that lie there.
      cost = costBrought(row) ?? round(size * (held.amount > 0 ? held.cost / held.amount : lastCost()));
      revaluation = revaluationBy(held, size, cost, round);
      if (revaluation) revaluations.push({ row, cost: revaluation });
    }
    // By the same rows as a look-up in the books, so that it does not matter where the replay began.
    if (row.amount < 0 || row.value !== null) {
      lastCosts.remember(row.warehouse, { cost: Math.abs(row.value ?? cost) / size, place: row.place });
    }
    held.amount += row.amount;
    held.cost += revaluation + cost;
    costOfRowBefore = cost;
    if (cost !== row.cost) db.run("UPDATE book_stock SET cost = ? WHERE id = ?", cost, row.id);
  }
  const former = rows.filter(({ type }) => type === moveCodes.revaluation);
  if (former.length || revaluations.length) writeRevaluations(db, former, revaluations);
}
