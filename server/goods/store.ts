import type { StoredRecord } from "../../contract/replies/records";
import { spot } from "../../contract/items";
import type { PriceName } from "../../contract/prices";
import type { Db, Row } from "../db/database";
import { Refusal } from "../refusal";
import { unitsOf, type GoodsUnit } from "./units";

export type Prices = Record<PriceName, string>;

interface Goods extends StoredRecord<"goods"> {
  open_multi_unit: number;
  def_price: number;
  def_code: number;
  is_package: number;
  /** Who made it while reading an order. */
  maker: number | null;
}

/** Red and small, red and large …: its key is made of the ids of its attribute values. */
export interface StoredItem {
  nod: string;
  name: string;
}

export interface StoredGoods {
  goods: Goods;
  /** The base unit first. */
  units: GoodsUnit[];
  /** What it is offered as. */
  items: StoredItem[];
  /** What bills or the books still name, but nobody can choose any more. */
  formerItems: StoredItem[];
  /** Prices and barcodes of units and items, by `spot`. */
  prices: Map<string, Prices & { code: string }>;
}

export function findGoods(db: Db, id: number | null): StoredGoods {
  const goods = db.get<Goods & Row>("SELECT * FROM goods WHERE id = ?", id);
  if (!goods) throw new Refusal("商品不存在");
  const prices = db.all<Prices & { code: string; slot: number; item: string }>(
    "SELECT * FROM goods_price WHERE goods = ?",
    id,
  );
  const items = db.all<StoredItem & { offered: number }>(
    "SELECT item AS nod, name, offered FROM goods_item WHERE goods = ? AND item <> '' ORDER BY place",
    id,
  );
  const asItem = ({ nod, name }: StoredItem) => ({ nod, name });
  return {
    goods,
    units: unitsOf(db, goods.id),
    items: items.filter(({ offered }) => offered).map(asItem),
    formerItems: items.filter(({ offered }) => !offered).map(asItem),
    prices: new Map(prices.map((row) => [spot(row.slot, row.item), row])),
  };
}

/** "" for a goods without items. */
export const itemName = ({ items, formerItems }: StoredGoods, item: string | null) =>
  [...items, ...formerItems].find(({ nod }) => nod === item)?.name ?? "";

/** The barcode of one item, else that of its goods. A row that tells of all items (`null`) shows any that they have. */
export function codeShown({ goods, items, formerItems, prices }: StoredGoods, item: string | null): string {
  const hasItems = items.length + formerItems.length > 0;
  if (item !== null && hasItems) return prices.get(spot(0, item))?.code || goods.code || "暂无";
  const other = [...prices.values()].find(({ code }) => code);
  return goods.code || other?.code || "暂无";
}
