/*
 * Answers where one goods lies: in all, by warehouse and by item. The stock is read once, grouped
 * by warehouse and item, and the same rows are summed anew for each level, so the totals agree
 * with each other. Sums stay as they are stored until they are written out, when the ratio of the
 * asked unit is applied. Both ways of finding places go through the user's grants for warehouses.
 */
import { sumOf } from "../bills/figures";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined } from "../calls/lists";
import { granted } from "../calls/grants";
import { axesOf, itemChoice } from "../goods/attributes";
import { unitIn } from "../goods/prices";
import { unitChoice } from "../goods/rows";
import { findGoods, type StoredItem } from "../goods/store";
import { namedFor } from "../records/names";
import { goodsFacts, itemsThere, stockWriter } from "./goodsFacts";

/**
 * One item in one warehouse. The figures are decimal text, summed with sumOf and not as
 * floating-point numbers; `attr` is the item's `nod`, or empty for goods without items.
 */
interface Place {
  warehouse: number;
  name: string;
  attr: string;
  amount: string;
  nums1: string;
  cost: string;
}

/** Where the goods lies or once lay: what the books call sold out may still be found on the shelf. */
function placesOf({ db, user }: Call, goods: number, warehouse: number | null) {
  const { where, values } = joined([
    ["stock.goods = ?", goods],
    warehouse !== null && ["warehouse.id = ?", warehouse],
    granted(db, user, "db_warehouse", "warehouse.id"),
  ]);
  return db.all<Place>(
    `SELECT warehouse.id AS warehouse, warehouse.name, attr, decimal(sum(amount)) AS amount,
       decimal(sum(nums1)) AS nums1, decimal(sum(cost)) AS cost
     FROM stock JOIN warehouse ON warehouse.id = stock.warehouse ${where}
     GROUP BY warehouse.id, attr ORDER BY is_def DESC, warehouse.id, attr`,
    ...values,
  );
}

/** Where nothing ever lay something may still be found: the asked warehouse shows each item with nothing. */
function emptyPlace({ db, user }: Call, items: StoredItem[], warehouse: number | null): Place[] {
  // With no warehouse asked for, `id = NULL` is true of no row, so nothing is found and the result
  // is empty; that is what makes `warehouse!` below hold. A warehouse outside the user's grants is
  // not found either.
  const { where, values } = joined([["id = ?", warehouse], granted(db, user, "db_warehouse", "id")]);
  const found = db.get<{ name: string }>(`SELECT name FROM warehouse ${where}`, ...values);
  // Goods without items still need one place, under the empty attr.
  const attrs = items.length ? items.map(({ nod }) => nod) : [""];
  return found
    ? attrs.map((attr) => ({ warehouse: warehouse!, name: found.name, attr, amount: "0", nums1: "0", cost: "0" }))
    : [];
}

/** Where one goods lies, by warehouse and item, counted in the asked unit. */
export function stockDetail(call: Call) {
  const { db, user, fields } = call;
  const stored = findGoods(db, idOf(fields, "goodsId"));
  const { goods, items, units } = stored;
  const { ratio } = unitIn(stored, fields.unitId);
  // Gets empty fields, so the request's own do not sway how figures are written; the asked unit
  // comes in through `ratio` alone.
  const { money, priceOf, quantity, isStock1 } = stockWriter({ db, user, fields: {} });
  const warehouse = idOf(fields, "warehouseId");
  const lying = placesOf(call, goods.id, warehouse);
  const places = lying.length ? lying : emptyPlace(call, items, warehouse);

  // With a ratio of 12, an amount of 30 and a cost of 60, the stock is 30 / 12 = 2.5. The price is
  // made from 60 × 12 = 720 against 30, which is 24 for the larger unit, and the worth stays 60 in
  // whatever unit is asked. `nums1` is not divided by the ratio.
  const figures = (rows: Place[]) => {
    const amount = sumOf(rows.map((row) => row.amount));
    const cost = sumOf(rows.map((row) => row.cost));
    return {
      stock: quantity(amount.div(ratio).toFixed()),
      stock1: quantity(sumOf(rows.map((row) => row.nums1)).toFixed()),
      stockBuy: priceOf(cost.times(ratio), amount, "cost"),
      stockMoney: money(cost.toFixed(), "cost"),
    };
  };
  const shown = itemsThere(call, stored);
  const header = axesOf(db, goods.id, shown);
  // A key such as "3_8" holds option ids. The names follow the order of the header's axes, not
  // that of the key, so they line up with attributeHeader; an axis with no match gives an empty
  // name and keeps its column.
  const namesOf = (key: string) => {
    const values = key.split("_").map(Number);
    return header.map(({ options }) => options.find(({ id }) => values.includes(id))?.name ?? "");
  };
  const itemRows = (rows: Place[]) =>
    shown.flatMap(({ nod }) => {
      // An item with no row among these is left out, so a warehouse lists only the items that have
      // a place there.
      const here = rows.filter(({ attr }) => attr === nod);
      return here.length ? [{ full: nod, nameArr: namesOf(nod), ...figures(here) }] : [];
    });

  const { attr_nums, attr_string } = itemChoice(db, goods.id, shown);
  const [base] = units;
  return {
    goodsInfo: {
      ...goodsFacts(call, stored, null),
      attr_nums,
      attr_string,
      open_multi_unit: goods.open_multi_unit,
      multi_unit_info: unitChoice(stored).map(({ id, nameOr }) => ({ id, name: nameOr })),
      unitinfo: base ? { id: base.id, name: base.name } : null,
    },
    totalInfo: figures(places),
    wareInfo: namedFor(call, "db_warehouse", warehouse),
    wareList: [...new Map(places.map(({ warehouse: id, name }) => [id, name]))].map(([id, name]) => {
      // The Map leaves one entry for each warehouse, in the order of the query; its rows are
      // gathered here to be summed as a whole and by item.
      const rows = places.filter((place) => place.warehouse === id);
      return { id, name, ...figures(rows), attrList: itemRows(rows) };
    }),
    attributeHeader: header.map(({ id, name }) => ({ id, name })),
    attrTotalList: itemRows(places),
    isEnableNums1: isStock1,
  };
}
