import { priceSide, type GoodsBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { exact } from "../../contract/decimal";
import type { ListedLine } from "../../contract/replies/listedBills";
import { placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { between, filtered, joined, list, type Condition, type Filter } from "../calls/lists";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import type { Db, Value } from "../db/database";
import { hits } from "../db/search";
import { expiryOf, shelfLifeOf } from "../goods/shelfLife";
import { contains, inClass, nameOf } from "../records/kind";
import { visible, type LineRow } from "./bill";
import { goodsBillFacts } from "./kinds";
import { progressOf } from "./orders";

interface Listed extends LineRow {
  name: string;
  spec: string;
  item: string;
  warehouseName: string;
  number: string;
  time: string;
  maker: string;
  partnerName: string;
  salesmanName: string;
  cost: string;
}

const asInfo = (name: string) => (name ? { name } : null);

/** What left the stock for the line, with its share of the bill's expenses. */
const costSql = `(SELECT decimal(ifnull(-sum(cost + other_cost), 0)) FROM book_stock
  WHERE bill = bill.id AND module = bill.kind AND line = line.place AND amount <> 0)`;

/** Every line has its goods; joined like this, they are not read to count the lines. */
const goodsOfLine = `LEFT JOIN goods ON goods.id = line.goods
  LEFT JOIN goods_item ON goods_item.goods = line.goods AND goods_item.item = line.attr`;

const byTotal = {
  columns: ["line.total", "line.bill", "line.id"],
  from: `bill_line line INDEXED BY bill_line_total CROSS JOIN bill ON bill.id = line.bill ${goodsOfLine}`,
};

const MANY_GOODS = 1000;

/** Few goods lead to their lines; with many it is quicker to look at every line. */
function hasMany(db: Db, goods: string, values: Value[]) {
  return !!db.get(`SELECT 1 FROM (${goods}) LIMIT 1 OFFSET ${MANY_GOODS}`, ...values);
}

/** Lines by a filter for goods. */
const ofGoods =
  (db: Db, filter: Filter): Filter =>
  (asked) => {
    const wanted = typeof filter === "string" ? ([filter, asked] as const) : filter(asked);
    if (!wanted) return false;
    const [condition, ...values] = wanted;
    const goods = `SELECT id FROM goods WHERE ${condition}`;
    return [`${hasMany(db, goods, values) ? "+" : ""}line.goods IN (${goods})`, ...values];
  };

const goodsFilters = (db: Db): Record<string, Filter> => ({
  ...Object.fromEntries(["name", "number", "spec", "location"].map((name) => [name, ofGoods(db, contains(name))])),
  code: ofGoods(db, `id IN (SELECT goods FROM barcode WHERE ${contains("barcode.code")})`),
  class: ofGoods(db, inClass("class", "goods_class")),
  brand: ofGoods(db, "brand = ?"),
});

/** What a keyword finds: goods, and remarks of lines. */
function keywordCondition(db: Db, keyword?: string): Condition {
  if (!keyword) return false;
  const [goods, ...values] = hits(db, "goods", keyword);
  const found = hasMany(db, goods, values)
    ? `+line.goods IN (${goods}) OR (line.data <> '' AND ${contains("line.data")})`
    : `line.id IN (SELECT id FROM bill_line WHERE goods IN (${goods})
         UNION ALL SELECT id FROM bill_line WHERE data <> '' AND ${contains("data")})`;
  return [found, ...values, keyword];
}

/** How many lines there are of the goods that are asked for, and how many a keyword finds by their remark alone. */
function countByGoods(db: Db, kind: GoodsBillKind, ofGoods: Condition[], keyword?: string): number {
  const [found = "", ...goods] = keyword ? hits(db, "goods", keyword) : [];
  const counted = joined([["kind = ?", kind], ...ofGoods, found && [`+line.goods IN (${found})`, ...goods]]);
  const { lines } = db.get<{ lines: number }>(
    `SELECT ifnull(sum(lines), 0) AS lines FROM line_count line ${counted.where}`,
    ...counted.values,
  )!;
  if (!keyword) return lines;
  const remarked = joined([
    ["bill.kind = ? AND approved = 1 AND line.data <> ''", kind],
    ...ofGoods,
    [`${contains("line.data")} AND +line.goods NOT IN (${found})`, keyword, ...goods],
  ]);
  const { more } = db.get<{ more: number }>(
    `SELECT count(*) AS more FROM bill_line line CROSS JOIN bill ON bill.id = line.bill ${remarked.where}`,
    ...remarked.values,
  )!;
  return lines + more;
}

/** The goods lines of one kind of bill in force, as a list of their own. */
function listLines(call: Call, kind: GoodsBillKind) {
  const { db, fields } = call;
  const facts = goodsBillFacts(kind);
  const partner = facts.partner ?? "customer";
  const { money, priceOf, percent, quantity } = tellers(call);
  const side = priceSide(kind);
  const keyword = fields.keyword?.trim();
  const goods = filtered(call, goodsFilters(db));
  const narrower = [
    ...visible(call),
    ...filtered(call, {
      cls_number: contains("bill.number"),
      data: contains("bill.data || char(10) || line.data"),
      user: "bill.user = ?",
      salesman: "bill.salesman = ?",
      account: "bill.account = ?",
      [partner]: `bill.${partner} = ?`,
      warehouse: "line.warehouse = ?",
      unit: "line.unit = ?",
      zp: (asked) => asked === "1" && ["line.zp = 1"],
    }),
    ...between("bill.time", fields.start_time, fields.end_time),
  ];
  return list<Listed, ListedLine>(
    call,
    {
      columns: `line.*, goods.name, goods.spec, ifnull(goods_item.name, '') AS item, bill.number, bill.time,
        ${nameOf("warehouse", "line.warehouse")} AS warehouseName, ${nameOf("user", "bill.user")} AS maker,
        ${nameOf(partner, `bill.${partner}`)} AS partnerName, ${nameOf("salesman", "bill.salesman")} AS salesmanName,
        ${kind === "sale" ? costSql : "''"} AS cost`,
      key: "line.id",
      from: `bill JOIN bill_line line ON line.bill = bill.id ${goodsOfLine}`,
      where: [["bill.kind = ? AND approved = 1", kind], ...goods, keywordCondition(db, keyword), ...narrower],
      count: () => (narrower.some(Boolean) ? undefined : countByGoods(db, kind, goods, keyword)),
      sort: { free: { time: "bill.time", number: "bill.number" }, [side]: { total: byTotal } },
      order: "bill.time DESC, bill.id DESC, line.place",
    },
    (row): ListedLine => {
      const profit = exact(row.total).minus(exact(row.cost));
      const progress = facts.states && progressOf(row, placesOf(readSettings(db).num_decimal_digits));
      return {
        cls_id: row.bill,
        cls_number: row.number,
        cls_time: row.time,
        cls_user: row.maker,
        goodsinfo: { name: row.name, spec: row.spec },
        attrInfo: asInfo(row.item),
        nums: quantity(row.nums),
        nums1: quantity(row.nums1),
        warehouseinfo: asInfo(row.warehouseName),
        price: money(row.discountprice, side),
        total: money(row.total, side),
        batch: row.batch,
        cls_customer: partner === "customer" ? row.partnerName : undefined,
        cls_supplier: partner === "supplier" ? row.partnerName : undefined,
        ...(!facts.states &&
          ({
            serial: row.serial,
            product_time: row.product_time,
            expire_time: expiryOf(row.product_time, shelfLifeOf(db, row.goods)).expire_time,
          } satisfies Partial<ListedLine>)),
        ...(kind === "sale" &&
          ({
            salesmaninfo: asInfo(row.salesmanName),
            cost: priceOf(row.cost, row.nums, "cost"),
            total_cost: money(row.cost, "cost"),
            profit: money(profit.toFixed(), "profit"),
            profit_rate: percent(profit, row.total, "profit"),
          } satisfies Partial<ListedLine>)),
        nums_already1: progress && quantity(progress.taken),
        nums_not1: progress && quantity(progress.open),
      };
    },
  );
}

export const lineListVerb = (kind: GoodsBillKind) => ({
  right: billRight(kind, "lines"),
  read: (call: Call) => listLines(call, kind),
});
