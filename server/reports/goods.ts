/*
 * Gathers what reports tell beside their sums: the goods' own data, the name of an item, second
 * quantities and the warehouse asked for. Lookups turn a missing name into null, so a reply
 * carries either an object with a name or null.
 */
import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { picturesOf } from "../goods/rows";
import { nameOf } from "../records/kind";
import { namedFor } from "../records/names";

interface Facts {
  name: string;
  number: string;
  spec: string;
  location: string;
  imgs: string;
  is_package: number;
  brand: string;
  unit: string;
}

const named = (name: string | undefined) => (name ? { name } : null);

/** Second quantities are told where the company counts them. */
export function secondQuantities(call: Pick<Call, "db" | "user">) {
  // The flag goes out as 1 or 0, and the returned function closes over it: when it is 0, even a
  // non-zero quantity becomes an empty text.
  const isEnableNums1 = Number(isOn(readSettings(call.db).enable_nums1));
  const { quantity } = tellers(call);
  return { isEnableNums1, second: (nums: string) => (isEnableNums1 ? quantity(nums) : "") };
}

/** What reports tell of a goods beside its figures. */
export function reportedGoods(db: Db, id: number) {
  // The id must belong to an existing row, since the result is taken apart without a check. What
  // the rest pattern collects, namely name, number, spec and location, goes into goodsinfo
  // unchanged.
  const { imgs, brand, unit, is_package, ...facts } = db.get<Facts>(
    `SELECT name, number, spec, location, imgs, is_package, ${nameOf("brand", "goods.brand")} AS brand,
       ${nameOf("unit", "goods.unit")} AS unit FROM goods WHERE id = ?`,
    id,
  )!;
  const { img, imgBig } = picturesOf(imgs);
  return {
    is_package,
    goodsinfo: { id, ...facts, img, imgBig, brandinfo: named(brand), unitinfo: named(unit) },
  };
}

export const itemInfo = (db: Db, goods: number, item: string) =>
  item
    ? named(db.get<{ name: string }>("SELECT name FROM goods_item WHERE goods = ? AND item = ?", goods, item)?.name)
    : null;

/** The warehouse that a report was narrowed to; null stands for all. */
export const askedWarehouse = (call: Call) => namedFor(call, "warehouse", idOf(call.fields, "warehouse"));
