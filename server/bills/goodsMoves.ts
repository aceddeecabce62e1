import { exact } from "../../contract/decimal";
import type { Change } from "../books/change";
import { moveSerials, serialsOf } from "../books/serials";
import { enterStock, type StockRow } from "../books/stock";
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
function pick(db: Db, line: LineRow): Part[] {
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

const signed = (value: string, sign: 1 | -1) => exact(value).times(sign).toFixed();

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

export function moveGoods(db: Db, change: Change, kind: GoodsKind, bill: BillRow, lines: LineRow[], expenses: string) {
  if (kind.goods === "ordered") return;
  const type = (bill.price_type === 2 && kind.retailType) || kind.type;
  const bases = lines.map(({ base }) => base);
  const amounts = lines.map(amountOf);
  const shares = spread(expenses, amounts, bases);
  const added = spread(addedByHead(kind, bill, lines), amounts, bases);
  const values = kind.hasOwnCost ? ownValues(bill, lines, shares) : [];

  lines.forEach((line, index) => {
    const head = { goods: line.goods, attr: line.attr, time: bill.time, type, module: bill.kind, bill: bill.id };
    const common = { ...head, line: line.place, place: bill.place ?? 0 };
    const enter = (part: Part, sign: 1 | -1, more: Partial<StockRow> & { warehouse: number }) => {
      const { batch, product_time } = part;
      enterStock(db, change, { ...common, batch, product_time, amount: signed(part.amount, sign), ...more });
    };
    const serials = (warehouse: number, sign: 1 | -1) =>
      moveSerials(
        db,
        change,
        { ...head, warehouse, batch: line.batch, product_time: line.product_time, line: line.place },
        serialsOf(line.serial),
        sign,
      );
    const warehouse = line.warehouse!;

    if (kind.goods === "in" || line.made) {
      const value = line.made ? line.total : (values[index] ?? null);
      const returned = kind.hasOwnCost || line.made ? null : bill.source;
      const { nums1, total } = line;
      const more = { warehouse, value, returned, nums1, total, other_cost: shares[index]!, added: added[index]! };
      enter({ batch: line.batch, product_time: line.product_time, amount: line.base }, 1, more);
      serials(warehouse, 1);
      return;
    }
    const parts = pick(db, line);
    const sizes = parts.map((part) => part.amount);
    const wholes = [line.nums1, line.total, shares[index]!, added[index]!];
    const [nums1, total, other, extra] = wholes.map((whole) => spread(whole, sizes));
    parts.forEach((part, at) => {
      const columns = { nums1: nums1![at]!, total: total![at]!, other_cost: other![at]!, added: extra![at]! };
      const gone = Object.fromEntries(Object.entries(columns).map(([name, value]) => [name, signed(value, -1)]));
      enter(part, -1, { warehouse, ...gone });
      if (kind.goods === "across")
        enter(part, 1, { warehouse: bill.to_warehouse!, nums1: nums1![at]!, total: total![at]! });
    });
    serials(warehouse, -1);
    if (kind.goods === "across") serials(bill.to_warehouse!, 1);
  });
}
