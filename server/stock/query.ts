import { placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, select, type Condition, type ListQuery, type Scope } from "../calls/lists";
import { granted } from "../calls/grants";
import { hides } from "../calls/tells";
import { readSettings } from "../company";
import type { Value } from "../db/database";
import { nameOrder } from "../db/search";
import { goodsFilters } from "../goods/filters";
import { contains } from "../records/kind";

/** What parts the stock of a goods into rows of their own. */
export interface StockSplit {
  attr?: boolean;
  warehouse?: boolean;
  batch?: boolean;
  product_time?: boolean;
}

/** One row of stock, in base units; what the split does not tell is null. */
export interface Held {
  goods: number;
  attr: string | null;
  warehouse: number | null;
  batch: string | null;
  product_time: string | null;
  amount: string;
  nums1: string;
  cost: string;
}

/** Where the caller looks: his warehouses, less those that the filters leave out. */
function placeOf({ db, user, fields }: Call): { sql: string; values: Value[] } {
  const warehouse = idOf(fields, "warehouse");
  const { where, values } = joined([
    ["stock.goods = goods.id"],
    warehouse !== null && ["stock.warehouse = ?", warehouse],
    granted(db, user, "db_warehouse", "stock.warehouse"),
    !!fields.batch && [contains("stock.batch"), fields.batch],
  ]);
  return { sql: where.replace("WHERE", "ON"), values };
}

/** A filter by item finds goods that have such a one, or those pieces alone, where they are told by item. */
const havingItem = `goods.id IN (SELECT goods FROM goods_item WHERE ${contains("name")})`;
const itemAt = ({ fields }: Call, column: string) =>
  fields.openAttr === "1"
    ? `EXISTS (SELECT 1 FROM goods_item named WHERE named.goods = goods.id AND named.item = ${column}
        AND ${contains("named.name")})`
    : havingItem;

/** Which goods the caller asks for. */
const goodsOf = (where: Condition[] = [], items = havingItem): Scope => {
  const { warehouse: _, ...filters } = goodsFilters;
  return { from: "goods", where, filters: { ...filters, attrStr: items }, search: { kind: "goods", id: "goods.id" } };
};

/**
 * Goods cost the same in every batch of a place: its value is divided by what lies there, to the last place of amounts,
 * so that the batches add up to it. Elsewhere the booked cost tells it at once.
 * A place that holds nothing, as with 5 of one batch and -5 of another, is worth nothing, and so is each of its batches.
 */
function costOf({ db, fields }: Call, { batch, product_time }: StockSplit = {}): string {
  if (!batch && !product_time && !fields.batch) return "stock.cost";
  const least = 10 ** Math.max(4 - placesOf(readSettings(db).price_decimal_digits), 0);
  const until =
    "sum(whole.amount) FILTER (WHERE (whole.batch, whole.product_time) <= (stock.batch, stock.product_time))";
  const share = (amount: string) => `round(1.0 * sum(whole.cost) * (${amount}) / sum(whole.amount) / ${least})`;
  return `ifnull((SELECT ${least} * (${share(until)} - ${share(`${until} - stock.amount`)}) FROM stock whole
    WHERE whole.goods = stock.goods AND whole.attr = stock.attr AND whole.warehouse = stock.warehouse), 0)`;
}

interface Asked {
  split: StockSplit;
  where?: Condition[];
  /** Only where something lies. */
  hidesZero?: boolean;
  /** Also goods that never lay anywhere. */
  hasAbsent?: boolean;
  /** Also stopped goods of which nothing is left. */
  hasStopped?: boolean;
  /** Also items of which nothing is left, and which are no longer offered. */
  hasFormer?: boolean;
}

const parts = {
  attr: "ifnull(item.item, '')",
  warehouse: "stock.warehouse",
  batch: "stock.batch",
  product_time: "stock.product_time",
};
const partNames = Object.keys(parts) as (keyof StockSplit)[];

const sumsOf = (cost: string) => `decimal(ifnull(sum(stock.amount), 0)) AS amount,
  decimal(ifnull(sum(stock.nums1), 0)) AS nums1, decimal(ifnull(sum(${cost}), 0)) AS cost`;

/** Everything that tells how much there is comes from this one query: a list of stock in any split. */
export function stockList(call: Call, asked: Asked): ListQuery {
  const { split, where, hidesZero = false, hasAbsent = false, hasStopped = false, hasFormer = false } = asked;
  const place = placeOf(call);
  const cost = costOf(call, split);
  const key = ["goods.id", ...partNames.filter((name) => split[name]).map((name) => parts[name])];
  const shown = partNames.map((name) => `${split[name] ? parts[name] : "NULL"} AS ${name}`);
  const isOuter = hasAbsent && !hidesZero && !call.fields.batch;
  // What one warehouse lacks and another has is nothing together, but may still be worth something.
  const isWorth = hides(call.user, "cost") ? "" : `sum(${cost}) <> 0 OR`;
  // Stopped goods are told as long as some of them lie there.
  let isKept = `productstate = 0 OR ${isWorth}`;
  if (hidesZero) isKept = isWorth;
  else if (hasStopped) isKept = "1 OR";
  const isOffered =
    split.attr && !hasFormer ? `AND (ifnull(item.offered, 1) OR ${isWorth} sum(stock.amount) <> 0)` : "";
  return {
    ...goodsOf(where, split.attr ? contains("item.name") : havingItem),
    columns: `goods.id AS goods, ${shown.join(", ")}, ${sumsOf(cost)}`,
    from: `goods ${split.attr ? "LEFT JOIN goods_item item ON item.goods = goods.id" : ""}
      ${isOuter ? "LEFT" : ""} JOIN stock ${place.sql} ${split.attr ? "AND stock.attr = ifnull(item.item, '')" : ""}`,
    joins: place.values,
    group: `${key.join(", ")} HAVING (${isKept} sum(stock.amount) <> 0) ${isOffered}`,
    order: ["goods.id DESC", ...key.slice(1)].join(", "),
    sort: {
      free: { id: "goods.id", name: nameOrder("goods"), stock: "sum(stock.amount)", nums: "sum(stock.amount)" },
      cost: { stockMoney: `sum(${cost})` },
    },
  };
}

/** What running orders ask for, and have not got. */
export const isOpenOrder = "approved = 1 AND is_stop = 0 AND state < 2 AND base > done";

/** What customers have ordered of all rows that such a list has. */
export function orderedTotal(call: Call): string {
  const { db, user, fields } = call;
  const warehouse = idOf(fields, "warehouse");
  const goods = select(call, goodsOf([["goods.id = line.goods"]], itemAt(call, "line.attr")));
  const { where, values } = joined([
    [`bill.kind = 'sor' AND ${isOpenOrder}`],
    warehouse !== null && ["line.warehouse = ?", warehouse],
    granted(db, user, "db_warehouse", "line.warehouse"),
    !!fields.batch && [contains("line.batch"), fields.batch],
    [`EXISTS (SELECT 1 FROM goods ${goods.where})`, ...goods.values],
  ]);
  return db.get<{ open: string }>(
    `SELECT decimal(ifnull(sum(base - done), 0)) AS open FROM bill JOIN bill_line line ON line.bill = bill.id ${where}`,
    ...values,
  )!.open;
}

/** The sums of all rows that such a list has, whatever their split. */
export function stockTotals(call: Call): Pick<Held, "amount" | "nums1" | "cost"> {
  const place = placeOf(call);
  const { where, values } = select(call, goodsOf([], itemAt(call, "stock.attr")));
  return call.db.get<Held>(
    `SELECT ${sumsOf(costOf(call))} FROM goods JOIN stock ${place.sql} ${where}`,
    ...place.values,
    ...values,
  )!;
}
