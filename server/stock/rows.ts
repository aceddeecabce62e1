/*
 * Turns stock held in base units into the rows that the stock lists show. The fields of a call
 * give the split, the shared query gives one Held per row, and rowShower adds the facts of the
 * goods, its prices, its items and what orders still ask for. The list and the single row both
 * take this path and differ only in the fields and flags they hand to the query.
 */
import { exact } from "../../contract/decimal";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, list, type Condition } from "../calls/lists";
import { granted } from "../calls/grants";
import { itemChoice } from "../goods/attributes";
import { pricesOf, unitIn } from "../goods/prices";
import { itemOf } from "../goods/references";
import { itemName } from "../goods/store";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import { goodsFacts, goodsReader, itemsThere, stockWriter } from "./goodsFacts";
import { isOpenOrder, stockList, type Held, type StockSplit } from "./query";

const isAsked = (value: string | undefined) => value === "1";

/**
 * isBatch stands for warehouse and batch together, while openBatch alone parts the batches without
 * telling where they lie. With isBatch and openAttr both "1", all three parts are true.
 */
export const splitOf = ({ fields }: Pick<Call, "fields">): StockSplit => ({
  attr: isAsked(fields.openAttr),
  warehouse: isAsked(fields.openWarehouse) || isAsked(fields.isBatch),
  batch: isAsked(fields.openBatch) || isAsked(fields.isBatch),
});

/** What running orders of customers and suppliers still ask for, where the row stands. */
function orderedOf({ db, user, fields }: Call, { goods, attr, warehouse, batch }: Held) {
  // What the split leaves out is null in the row, so its condition falls away and the sum runs
  // over all of it. A row without a warehouse still keeps to the one that the caller filters by.
  const { where, values } = joined([
    ["line.goods = ?", goods],
    [`bill.kind IN ('sor', 'bor') AND ${isOpenOrder}`],
    attr !== null && ["line.attr = ?", attr],
    batch !== null && ["line.batch = ?", batch],
    (warehouse ?? idOf(fields, "warehouse")) !== null && ["line.warehouse = ?", warehouse ?? idOf(fields, "warehouse")],
    granted(db, user, "db_warehouse", "line.warehouse"),
  ]);
  const rows = db.all<{ kind: "sor" | "bor"; open: string }>(
    `SELECT bill.kind, decimal(sum(base - done)) AS open FROM bill_line line JOIN bill ON bill.id = line.bill
     ${where} GROUP BY bill.kind`,
    ...values,
  );
  // A kind without open lines has no group in the result and counts as "0".
  const open = (kind: string) => rows.find((row) => row.kind === kind)?.open ?? "0";
  return { sor: open("sor"), bor: open("bor") };
}

/** Turns a row of the query into one of the stock list. */
function rowShower(call: Call) {
  // Reader and writer are made once per list, not per row, so rows of the same goods share what
  // was read.
  const read = goodsReader(call);
  const { money, priceOf, quantity, quantityOf, unitOf, beside, isStock1 } = stockWriter(call);
  return (held: Held) => {
    const stored = read(held.goods);
    const { amount, attr, warehouse, batch } = held;
    const { brandinfo, ...facts } = goodsFacts(call, stored, attr);
    const { sell, retail } = pricesOf(stored, unitIn(stored, ""), attr ?? "");
    const { attr_nums, attr_string, attrSameNameStr } = itemChoice(call.db, held.goods, itemsThere(call, stored));
    // This asks the database again for every row. Customers' orders lower canNums, 36 - 5 = 31,
    // while orders to suppliers are shown but not added.
    const { sor, bor } = orderedOf(call, held);
    return {
      ...facts,
      attr: attr ?? "",
      attrFull: itemName(stored, attr) || null,
      attr_nums,
      attr_string,
      attrSameNameStr,
      brand_string: brandinfo?.name ?? "",
      stock: quantityOf(stored, amount),
      stockF: beside(stored, amount),
      unitinfo: unitOf(stored, amount),
      stockBuy: priceOf(held.cost, amount, "cost"),
      stockMoney: money(held.cost, "cost"),
      isStock1,
      stock1: quantity(held.nums1),
      canNums: quantityOf(stored, exact(amount).minus(sor).toFixed()),
      sorNums: quantityOf(stored, sor),
      borNums: quantityOf(stored, bor),
      sell: money(sell, "sale"),
      retail: money(retail, "sale"),
      ...(warehouse !== null && { warehouse, warehouseinfo: named(call.db, "warehouse", warehouse) }),
      ...(batch !== null && { batch }),
    };
  };
}

export function stockRows(call: Call) {
  const split = splitOf(call);
  // Goods that never lay anywhere have no warehouse to name, so they are added only where the rows
  // are not parted by warehouse.
  const asked = { split, hidesZero: isAsked(call.fields.disZero), hasAbsent: !split.warehouse };
  return list(call, stockList(call, asked), rowShower(call));
}

/** One row of that list, as it is now. */
export function stockRow(call: Call) {
  const { goods, warehouse = "", isAssist = "" } = call.fields;
  const isByItem = call.fields.attr !== undefined;
  // Only these fields reach the query, so other filters sent along cannot hide the row. User and
  // database stay, and with them the warehouses granted.
  const asked = { ...call, fields: { warehouse, isAssist, limit: "1" } };
  const where = [
    ["goods.id = ?", idOf({ id: goods })],
    isByItem && ["ifnull(item.item, '') = ?", itemOf(call.fields.attr)],
  ] as Condition[];
  // The flags keep goods with no stock, stopped goods and items no longer offered, so that a
  // missing row means that there is no such goods or item.
  const wanted = stockList(asked, {
    split: { attr: isByItem },
    where,
    hasAbsent: true,
    hasStopped: true,
    hasFormer: true,
  });
  const [row] = list(asked, wanted, rowShower(asked)).info;
  if (!row) throw new Refusal("商品不存在");
  return row;
}
