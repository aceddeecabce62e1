import Big from "big.js";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";

export interface GoodsUnit {
  id: number;
  name: string;
  /** 0 is the base unit. */
  slot: number;
  /** How many base units it holds, as decimal text. */
  ratio: string;
}

/** The units that a goods is traded in, the base unit first. */
export const unitsOf = (db: Db, goods: number): GoodsUnit[] =>
  db.all<GoodsUnit>(
    `SELECT unit.id, unit.name, 0 AS slot, '1' AS ratio FROM goods JOIN unit ON unit.id = goods.unit WHERE goods.id = ?
     UNION ALL
     SELECT unit.id, unit.name, slot, decimal(ratio) FROM goods_unit JOIN unit ON unit.id = goods_unit.unit
     WHERE goods = ? ORDER BY slot`,
    goods,
    goods,
  );

/** How many base units one `unit` of the goods holds; no unit means the base unit. */
function ratioOf(db: Db, goods: number, unit: number | string | null | undefined): string {
  const id = Number(unit) || null;
  const found = db.get<{ base: number | null; ratio: string | null }>(
    `SELECT goods.unit AS base, decimal(ratio) AS ratio FROM goods
     LEFT JOIN goods_unit ON goods_unit.goods = goods.id AND goods_unit.unit = ? WHERE goods.id = ?`,
    id,
    goods,
  );
  if (!found) throw new Refusal("商品不存在");
  if (!id || id === found.base) return "1";
  if (!found.ratio) throw new Refusal("商品没有此单位，请重新选择");
  return found.ratio;
}

/** A quantity of `unit` in base units, as exact decimal text. */
export const toBase = (db: Db, goods: number, unit: number | string | null | undefined, nums: string | number) =>
  new Big(nums).times(ratioOf(db, goods, unit)).toFixed();
