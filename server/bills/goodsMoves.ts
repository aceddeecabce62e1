import { exact } from "../../contract/decimal";
import type { Change } from "../books/change";
import { moveSerials, serialsOf } from "../books/serials";
import { enterStock } from "../books/stock";
import type { Db } from "../db/database";
import type { BillRow, LineRow } from "./bill";
import { amountOf, spread, sumOf } from "./figures";
import type { GoodsKind } from "./kinds";

interface Part {
  batch: string;
  product_time: string;
  amount: string;
}

/** Which batches a line takes: the one it names, else goods without batch first, then the oldest. */
export function pick(db: Db, line: LineRow): Part[] {
  const { goods, attr, warehouse, batch, empty_batch, product_time } = line;
  const isNamed = batch || empty_batch ? 1 : 0;
  const stock = db.all<Part>(
    `SELECT batch, product_time, amount FROM stock
     WHERE goods = ? AND attr = ? AND warehouse = ? AND amount > 0 AND (? = 0 OR batch = ?) AND ? IN ('', product_time)
     ORDER BY batch <> '', product_time, batch`,
    ...[goods, attr, warehouse, isNamed, batch, product_time],
  );
  const parts: Part[] = [];
  let open = exact(line.base);
  for (const spot of stock) {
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

/** Value of goods that bring their own price: without tax, after the bill's discount, with their share of expenses. */
function ownValues(bill: BillRow, lines: LineRow[], shares: string[]): string[] {
  const nets = lines.map((line) => line.total);
  const rate = exact(bill.total).eq(0) ? exact(1) : exact(bill.discount).div(bill.total);
  return spread(sumOf(nets).times(rate).round(4), nets).map((net, index) => exact(net).plus(shares[index]!).toFixed());
}

/** What the head adds to the lines, without tax: further costs less the discount on the whole. */
function addedByHead(kind: GoodsKind, bill: BillRow, lines: LineRow[]): string {
  if (!kind.due) return "0";
  const discount = exact(bill.total).minus(bill.discount);
  const isTaxed = !discount.eq(0) && !exact(bill.total).eq(0);
  const net = isTaxed ? discount.times(sumOf(lines.map(({ total }) => total))).div(bill.total) : discount;
  return exact(bill.cost).minus(net).round(4).toFixed();
}

interface Booking {
  db: Db;
  change: Change;
  kind: GoodsKind;
  bill: BillRow;
}

/** A line's share of what stands in the bill's head. */
interface Shares {
  other_cost: string;
  added: string;
  /** What the goods bring along; null: they come in at the cost of their time. */
  value: string | null;
}

function rowOf({ kind, bill }: Booking, { goods, attr, place: line }: LineRow) {
  const type = (bill.price_type === 2 && kind.retailType) || kind.type;
  return { goods, attr, time: bill.time, type, module: bill.kind, bill: bill.id, line };
}

function enterSerials(booking: Booking, line: LineRow, warehouse: number, sign: 1 | -1) {
  const { batch, product_time } = line;
  const entry = { ...rowOf(booking, line), warehouse, batch, product_time };
  moveSerials(booking.db, booking.change, entry, serialsOf(line.serial), sign);
}

function takeIn(booking: Booking, line: LineRow, shares: Shares) {
  const { db, change, kind, bill } = booking;
  const { batch, product_time, base: amount, nums1, total, zp: gift } = line;
  const tax = line.tax ?? "0";
  const warehouse = line.warehouse!;
  const returned = kind.hasOwnCost || line.made ? null : bill.source;
  const row = { ...rowOf(booking, line), place: bill.place!, warehouse, batch, product_time, returned };
  enterStock(db, change, { ...row, amount, nums1, total, tax, gift, ...shares });
  enterSerials(booking, line, warehouse, 1);
}

/** Out of the warehouse, and for a transfer straight into the other one, batch by batch. */
function giveOut(booking: Booking, line: LineRow, { other_cost, added }: Shares) {
  const { db, change, kind, bill } = booking;
  const into = kind.goods === "across" ? bill.to_warehouse : null;
  const parts = pick(db, line);
  const sizes = parts.map(({ amount }) => amount);
  const columns = Object.entries({ nums1: line.nums1, total: line.total, tax: line.tax ?? "0", other_cost, added });
  const spreads = columns.map(([name, whole]) => [name, spread(whole, sizes)] as const);
  parts.forEach(({ batch, product_time, amount }, at) => {
    const row = { ...rowOf(booking, line), place: bill.place!, batch, product_time, gift: line.zp };
    const figures = (sign: 1 | -1) => ({
      amount: exact(amount).times(sign).toFixed(),
      ...Object.fromEntries(spreads.map(([name, values]) => [name, exact(values[at]).times(sign).toFixed()])),
    });
    enterStock(db, change, { ...row, warehouse: line.warehouse!, ...figures(-1) });
    if (into) enterStock(db, change, { ...row, warehouse: into, ...figures(1) });
  });
  enterSerials(booking, line, line.warehouse!, -1);
  if (into) enterSerials(booking, line, into, 1);
}

/** Moves the goods of a bill's lines. Expenses and discounts of the whole bill are divided among them. */
export function moveGoods(booking: Booking, lines: LineRow[], expenses: string) {
  const { kind, bill } = booking;
  if (kind.goods === "ordered") return;
  const [amounts, bases] = [lines.map(amountOf), lines.map(({ base }) => base)];
  const otherCosts = spread(expenses, amounts, bases);
  const added = spread(addedByHead(kind, bill, lines), amounts, bases);
  const values = kind.hasOwnCost ? ownValues(bill, lines, otherCosts) : [];
  lines.forEach((line, index) => {
    const value = line.made ? line.total : (values[index] ?? null);
    const shares = { other_cost: otherCosts[index]!, added: added[index]!, value };
    if (kind.goods === "in" || line.made) takeIn(booking, line, shares);
    else giveOut(booking, line, shares);
  });
}
