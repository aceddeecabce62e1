import type { Call } from "../calls/call";
import { joined } from "../calls/lists";
import { stockSeen } from "../calls/grants";
import { hides, tellers } from "../calls/tells";
import { readSettings, type Settings } from "../company";
import { inWords, picturesOf } from "../goods/rows";
import { codeShown, findGoods, type StoredGoods, type StoredItem } from "../goods/store";
import { named } from "../records/names";

/** How the lists of stock tell quantities, read once for a page. */
export function stockWriter({ db, user, fields }: Pick<Call, "db" | "user" | "fields">) {
  const settings: Settings = readSettings(db);
  const { money, priceOf, quantity } = tellers({ db, user });
  const isAssist = fields.isAssist === "1";
  const wordsOf = ({ goods, units }: StoredGoods, amount: string) =>
    goods.open_multi_unit ? inWords(units, amount) : "";
  return {
    money,
    priceOf,
    quantity,
    isStock1: Number(settings.enable_nums1),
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

/** What every row of stock tells of its goods; `item` is null where the row is not that of one item. */
export function goodsFacts({ db }: Pick<Call, "db">, stored: StoredGoods, item: string | null) {
  const { goods } = stored;
  const { img, imgBig } = picturesOf(goods.imgs);
  return {
    id: goods.id,
    name: goods.name,
    spec: goods.spec,
    location: goods.location,
    img,
    imgBig,
    number: goods.number || "暂无",
    code: codeShown(stored, item),
    brandinfo: named(db, "brand", goods.brand),
  };
}

/**
 * The items that stock of a goods is told by: what is offered, and what else lies there. Pieces without an item are one
 * of them, with an empty name, where others have one.
 */
export function itemsThere({ db, user }: Call, { goods, items, formerItems }: StoredGoods): StoredItem[] {
  const { where, values } = joined([["goods = ?", goods.id], stockSeen(db, user)]);
  const isWorth = hides(user, "cost") ? "" : "OR sum(cost) <> 0";
  const there = db.all<{ attr: string }>(
    `SELECT attr FROM stock ${where} GROUP BY attr, warehouse HAVING sum(amount) <> 0 ${isWorth}`,
    ...values,
  );
  const lying = new Set(there.map(({ attr }) => attr));
  const named = [...items, ...formerItems.filter(({ nod }) => lying.has(nod))];
  return named.length && lying.has("") ? [...named, { nod: "", name: "" }] : named;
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
