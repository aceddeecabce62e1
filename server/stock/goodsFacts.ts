import type { Call } from "../calls/call";
import { tellers } from "../calls/tells";
import { readSettings, type Settings } from "../company";
import { inWords, picturesOf } from "../goods/rows";
import { findGoods, type StoredGoods } from "../goods/store";
import { named } from "../records/names";

/** How the lists of stock tell quantities, read once for a page. */
export function stockWriter({ db, user, fields }: Pick<Call, "db" | "user" | "fields">) {
  const settings: Settings = readSettings(db);
  const { money, quantity } = tellers({ db, user });
  const isAssist = fields.isAssist === "1";
  const wordsOf = ({ goods, units }: StoredGoods, amount: string) =>
    goods.open_multi_unit ? inWords(units, amount) : "";
  return {
    ...{ money, quantity, isStock1: Number(settings.enable_nums1) },
    /** "2 箱 / 3 瓶", where a goods has several units and nobody asked for it in place of the number. */
    beside: (stored: StoredGoods, amount: string) => (isAssist ? "" : wordsOf(stored, amount)),
    quantityOf: (stored: StoredGoods, amount: string) => (isAssist && wordsOf(stored, amount)) || quantity(amount),
    /** Words name their units themselves. */
    unitOf(stored: StoredGoods, amount: string) {
      const [base] = stored.units;
      return base && !(isAssist && wordsOf(stored, amount)) ? { id: base.id, name: base.name } : null;
    },
  };
}

/** What every row of stock tells of its goods. */
export function goodsFacts({ db }: Pick<Call, "db">, stored: StoredGoods) {
  const { goods, prices } = stored;
  const { img, imgBig } = picturesOf(goods.imgs);
  const itemCode = [...prices.values()].find(({ code }) => code)?.code;
  return {
    ...{ id: goods.id, name: goods.name, spec: goods.spec, location: goods.location, img, imgBig },
    ...{ number: goods.number || "暂无", code: goods.code || itemCode || "暂无" },
    brandinfo: named(db, "brand", goods.brand),
  };
}

/** Rows of one goods follow one another; it is read once. */
export function goodsReader({ db }: Pick<Call, "db">) {
  const known = new Map<number, StoredGoods>();
  return (id: number) => {
    const stored = known.get(id) ?? findGoods(db, id);
    known.set(id, stored);
    return stored;
  };
}
