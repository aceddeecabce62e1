import { exact } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import type { Change } from "../books/change";
import { moveSerials, serialsOf } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Settings } from "../company";
import type { Db } from "../db/database";
import type { BillRow, LineRow } from "./bill";
import { amountOf, spread, sumOf, totalOf } from "./figures";
import type { GoodsBillFacts } from "./kinds";

export interface Part {
  batch: string;
  product_time: string;
  amount: string;
}

type Spot = Pick<LineRow, "base" | "batch" | "product_time">;

/** Divides a line among batches; what is beyond them keeps to the one that the line names. */
export function divide({ base, batch, product_time }: Spot, among: readonly Part[]): Part[] {
  const parts: Part[] = [];
  let open = exact(base);
  for (const spot of among) {
    if (open.lte(0)) break;
    const taken = open.lt(spot.amount) ? open : exact(spot.amount);
    parts.push({ ...spot, amount: taken.toFixed() });
    open = open.minus(taken);
  }
  if (open.eq(0)) return parts;
  const same = parts.find((part) => part.batch === batch && part.product_time === product_time);
  if (same) same.amount = exact(same.amount).plus(open).toFixed();
  else parts.push({ batch, product_time, amount: open.toFixed() });
  return parts;
}

/** Without batch first, then the oldest. */
const BATCH_ORDER = "ORDER BY batch <> '', product_time, batch";
const namesBatch = ({ batch, empty_batch }: LineRow) => !!batch || !!empty_batch;
const ofBatch = (line: LineRow) => [namesBatch(line) ? 1 : 0, line.batch, line.product_time] as const;

/** What a line asks for, as far as anybody can see it: for the rest it takes whatever lies there. */
const asSeenNow = (line: LineRow, { enable_batch, enable_quality }: Settings): LineRow => ({
  ...line,
  ...(enable_batch !== "1" && { batch: "", empty_batch: 0 }),
  ...(enable_quality !== "1" && { product_time: "" }),
});

/** How far a batch is from the one that the line names. */
function distanceFrom(line: LineRow, { batch, product_time }: Part): number {
  const isOtherBatch = namesBatch(line) && line.batch !== batch;
  const isOtherDate = !!line.product_time && line.product_time !== product_time;
  return (isOtherBatch ? 2 : 0) + (isOtherDate ? 1 : 0);
}

/** Which batches a line takes: the one it names, those of its serial numbers, else what lies there. */
export function batchesFor(db: Db, settings: Settings, line: LineRow): Part[] {
  const found = db.all<Part>(
    `SELECT batch, product_time, amount FROM stock
     WHERE goods = ? AND attr = ? AND warehouse = ? AND amount > 0 AND (? = 0 OR batch = ?) AND ? IN ('', product_time)
     ${BATCH_ORDER}`,
    line.goods,
    line.attr,
    line.warehouse,
    ...ofBatch(asSeenNow(line, settings)),
  );
  const stock = found.toSorted((a, b) => distanceFrom(line, a) - distanceFrom(line, b));
  const codes = serialsOf(line.serial);
  return prefer(codes.length ? batchesOfSerials(db, line, codes) : (JSON.parse(line.taken) as Part[]), line, stock);
}

const batchesOfSerials = (db: Db, { goods, attr, warehouse }: LineRow, codes: string[]) =>
  db.all<Part>(
    `SELECT batch, product_time, decimal(sum(moved) * 10000) AS amount FROM book_serial
     WHERE goods = ? AND attr = ? AND warehouse = ? AND code IN (SELECT value FROM json_each(?))
     GROUP BY batch, product_time HAVING sum(moved) > 0 ${BATCH_ORDER}`,
    goods,
    attr,
    warehouse,
    JSON.stringify(codes),
  );

/** Takes these batches as far as they are there: a line that was undone has those that it had. */
function prefer(wanted: readonly Part[], line: LineRow, stock: readonly Part[]): Part[] {
  const isAt = (spot: Part) => (part: Part) => part.batch === spot.batch && part.product_time === spot.product_time;
  const had = wanted.flatMap((part) => {
    const here = stock.find(isAt(part));
    return here ? [{ ...part, amount: exact(here.amount).lt(part.amount) ? here.amount : part.amount }] : [];
  });
  const open = exact(line.base).minus(sumOf(had.map(({ amount }) => amount)));
  if (!had.length || open.lt(0)) return divide(line, stock);
  if (open.eq(0)) return had;
  const left = stock
    .map((part) => ({
      ...part,
      amount: exact(part.amount)
        .minus(had.find(isAt(part))?.amount ?? 0)
        .toFixed(),
    }))
    .filter(({ amount }) => exact(amount).gt(0));
  for (const part of divide({ ...line, base: open.toFixed() }, left)) {
    const same = had.find(isAt(part));
    if (same) same.amount = exact(same.amount).plus(part.amount).toFixed();
    else had.push(part);
  }
  return had;
}

/** Before a bill is undone. */
export const rememberBatches = (db: Db, { id, kind }: BillRow) =>
  db.run(
    `UPDATE bill_line SET taken = (
       SELECT json_group_array(json_object('batch', batch, 'product_time', product_time, 'amount', decimal(-amount)))
       FROM book_stock WHERE bill = bill_line.bill AND module = ? AND line = bill_line.place AND amount < 0)
     WHERE bill = ?`,
    kind,
    id,
  );

/** Into which batches returned goods go: those that left with the sale and are not back yet. */
function batchesBack(db: Db, sale: number, line: LineRow): Part[] {
  const codes = serialsOf(line.serial);
  const [isNamed, ...named] = ofBatch(line);
  const left = codes.length
    ? db.all<Part>(
        `SELECT batch, product_time, decimal(count(*) * 10000) AS amount FROM book_serial
         WHERE bill = ? AND goods = ? AND moved < 0 AND code IN (SELECT value FROM json_each(?))
           AND (? = 0 OR batch = ?) AND ? IN ('', product_time) GROUP BY batch, product_time ${BATCH_ORDER}`,
        sale,
        line.goods,
        JSON.stringify(codes),
        isNamed,
        ...named,
      )
    : db.all<Part>(
        `SELECT batch, product_time, decimal(-sum(amount)) AS amount FROM book_stock
         WHERE bill IN (SELECT id FROM bill WHERE id = ? OR source = ?) AND goods = ? AND attr = ?
           AND (? = 0 OR batch = ?) AND ? IN ('', product_time)
         GROUP BY batch, product_time HAVING sum(amount) < 0 ${BATCH_ORDER}`,
        sale,
        sale,
        line.goods,
        line.attr,
        isNamed,
        ...named,
      );
  return divide(line, left);
}

/** Value of goods that bring their own price: without tax, after the bill's discount, with their share of expenses. */
function ownValues(bill: BillRow, lines: LineRow[], shares: string[], places: number): string[] {
  const nets = lines.map((line) => line.total);
  const total = totalOf(lines);
  const rate = total.eq(0) ? exact(1) : exact(bill.discount).div(total);
  return spread(sumOf(nets).times(rate).round(places), nets, places).map((net, index) =>
    exact(net).plus(shares[index]!).toFixed(),
  );
}

/** What the head adds to the lines, without tax: further costs less the discount on the whole. */
function addedByHead(facts: GoodsBillFacts, bill: BillRow, lines: LineRow[], places: number): string {
  if (!facts.due) return "0";
  const total = totalOf(lines);
  const discount = total.minus(bill.discount);
  const isTaxed = !discount.eq(0) && !total.eq(0);
  const net = isTaxed ? discount.times(totalOf(lines, false)).div(total) : discount;
  return exact(bill.cost).minus(net).round(places).toFixed();
}

interface Booking {
  db: Db;
  change: Change;
  facts: GoodsBillFacts;
  bill: BillRow;
}

/** Shares are booked as they are shown, so that rows in a report add up to their sum. */
function placesIn({ settings: { price_decimal_digits, num_decimal_digits } }: Change) {
  return { ofAmounts: placesOf(price_decimal_digits), ofQuantities: placesOf(num_decimal_digits) };
}

/** A line's share of what stands in the bill's head. */
interface Shares {
  other_cost: string;
  added: string;
  /** What the goods bring along; null: they come in at the cost of their time. */
  value: string | null;
}

function rowOf({ facts, bill }: Booking, { goods, attr, place: line }: LineRow) {
  const type = (bill.price_type === 2 && facts.retailType) || facts.type;
  return { goods, attr, time: bill.time, type, module: bill.kind, bill: bill.id, line };
}

/** Of a plain decimal. */
const opposite = (figure: string) => (figure.startsWith("-") ? figure.slice(1) : `-${figure}`);

interface Way {
  warehouse: number;
  sign: 1 | -1;
}

/** Enters a line batch by batch, with its share of all figures, on each way that its goods go. */
function move(booking: Booking, line: LineRow, parts: Part[], { value, ...shares }: Shares, ways: Way[]) {
  const { db, change, bill } = booking;
  const returned = sourceOfReturn(booking, line);
  const sizes = parts.map(({ amount }) => amount);
  const { ofAmounts, ofQuantities } = placesIn(change);
  const amounts = { total: line.total, tax: line.tax ?? "0", ...shares, ...(value && { value }) };
  const spreads = [
    ["nums1", spread(line.nums1, sizes, ofQuantities)] as const,
    ...Object.entries(amounts).map(([name, whole]) => [name, spread(whole, sizes, ofAmounts)] as const),
  ];
  parts.forEach(({ batch, product_time, amount }, at) => {
    const row = { ...rowOf(booking, line), place: bill.place!, batch, product_time, gift: line.zp, returned };
    for (const { warehouse, sign } of ways) {
      const signed = (figure = "0") => (sign > 0 ? figure : opposite(figure));
      const figures = Object.fromEntries(spreads.map(([name, values]) => [name, signed(values[at])]));
      enterStock(db, change, { ...row, warehouse, amount: signed(amount), ...figures });
    }
  });
  for (const { warehouse, sign } of ways) {
    const { batch, product_time } = line;
    const entry = { ...rowOf(booking, line), warehouse, batch, product_time };
    moveSerials(db, change, entry, serialsOf(line.serial), sign, returned);
  }
}

/** The sale that a line comes back from. */
const sourceOfReturn = ({ facts, bill }: Booking, { made }: LineRow) =>
  facts.goods === "in" && !facts.hasOwnCost && !made ? bill.source : null;

function takeIn(booking: Booking, line: LineRow, shares: Shares) {
  const { base: amount, batch, product_time } = line;
  const sale = sourceOfReturn(booking, line);
  const parts = sale ? batchesBack(booking.db, sale, line) : [{ batch, product_time, amount }];
  move(booking, line, parts, shares, [{ warehouse: line.warehouse!, sign: 1 }]);
}

/** Out of the warehouse, and for a transfer straight into the other one. */
function giveOut(booking: Booking, line: LineRow, shares: Shares) {
  const into = booking.facts.goods === "across" && booking.bill.to_warehouse;
  move(booking, line, batchesFor(booking.db, booking.change.settings, line), shares, [
    { warehouse: line.warehouse!, sign: -1 },
    ...(into ? [{ warehouse: into, sign: 1 } as const] : []),
  ]);
}

/** Who names a batch, a date or a piece takes it before the others choose. New goods come last, out of the rest. */
function rankOf({ made, batch, empty_batch, product_time, serial }: LineRow) {
  if (made) return 2;
  return batch || empty_batch || product_time || serial ? 0 : 1;
}

/** Moves the goods of a bill's lines. Expenses and discounts of the whole bill are divided among them. */
export function moveGoods(booking: Booking, lines: LineRow[], expenses: string) {
  const { facts, bill } = booking;
  if (facts.goods === "ordered") return;
  const amounts = lines.map(amountOf);
  const bases = lines.map(({ base }) => base);
  const { ofAmounts: places } = placesIn(booking.change);
  const otherCosts = spread(expenses, amounts, places, bases);
  const added = spread(addedByHead(facts, bill, lines, places), amounts, places, bases);
  const values = facts.hasOwnCost ? ownValues(bill, lines, otherCosts, places) : [];
  const order = [...lines.entries()].toSorted(([, a], [, b]) => rankOf(a) - rankOf(b));
  for (const [index, line] of order) {
    const value = line.made ? line.total : (values[index] ?? null);
    const shares = { other_cost: otherCosts[index]!, added: added[index]!, value };
    if (facts.goods === "in" || line.made) takeIn(booking, line, shares);
    else giveOut(booking, line, shares);
  }
}
