/*
 * Finds the goods, and the item of it, that somebody means by a text. An exact name, number or
 * barcode wins. Otherwise each way of searching brings candidates, `fit` scores them by the
 * character pairs they share with the text, and the best in stock is taken. A match says by
 * `isSure` whether the text named the goods outright or just resembles it.
 */
import type { Db } from "../db/database";
import { alike, allWays, type Way } from "../db/search";
import { itemsIn, plain, wordsIn } from "./items";
import { findGoods, type StoredGoods, type StoredItem } from "./store";

/** Goods that are looked at for one text. */
const CANDIDATES = 100;

/**
 * `item` is the key of the chosen item, or "" for a goods without items.
 */
export interface Match {
  stored: StoredGoods;
  item: string;
  isSure: boolean;
}

interface Candidate {
  id: number;
  name: string;
  spec: string;
  items: StoredItem[];
}

/**
 * "蓝毛巾" gives 蓝毛 and 毛巾. Spreading splits by code points, so rare characters stay whole; a single
 * character gives no pair.
 */
const pairsOf = (text: string) => [...text].slice(1).map((character, at) => [...text][at]! + character);

/** How well a text fits a goods: 1 when it says nothing else, more than a half when most of it agrees. */
export function fit(
  text: string,
  { name, spec, items }: Omit<Candidate, "id">,
): { share: number; items: StoredItem[] } {
  const names = [name, name + spec, spec + name].map(plain);
  // Tried before `itemsIn` splits the text, so a goods whose own name contains a colour is still
  // matched as a whole.
  if (names.includes(plain(text))) return { share: 1, items: [] };
  const { items: meant, rest } = itemsIn(text, items);
  if (names.includes(rest)) return { share: 1, items: meant };
  const pairs = pairsOf(rest);
  const found = pairs.filter((pair) => names[1]!.includes(pair));
  // The cap keeps 1 for exact names: "毛巾" has its one pair in "纯棉毛巾", yet gets 0.99. Of "毛巾架" one
  // pair in two is in "毛巾", which gives 0.5 and is too little for `best`. Without pairs the share
  // is 0.
  return { share: pairs.length ? Math.min(found.length / pairs.length, 0.99) : 0, items: meant };
}

const stockOf = (db: Db, goods: number, item = "") =>
  db.get<{ stock: number }>(
    "SELECT ifnull(sum(amount), 0) AS stock FROM stock WHERE goods = ? AND (? = '' OR attr = ?)",
    goods,
    item,
    item,
  )!.stock;

/** Of the items that are meant, the first in stock. */
function itemFor(db: Db, { goods, items }: StoredGoods, named: readonly StoredItem[] = []) {
  // A single item needs no look at the stock. When none is in stock the first is taken, and
  // without items the result is undefined.
  const meant = named.length ? named : items;
  return (meant.length > 1 ? meant.find(({ nod }) => stockOf(db, goods.id, nod) > 0) : undefined) ?? meant[0];
}

/** By name, number or barcode; a stopped goods is found, but not sold. */
export function exactly(db: Db, name: string) {
  // Sorting by `productstate` puts a goods on sale before a stopped one with the same name, then
  // the lowest id decides. The test for an empty number keeps an empty text from matching goods
  // without one. Just a barcode can name an item.
  const sql = `SELECT id, '' AS item, productstate FROM goods WHERE name = ?1 OR (number = ?1 AND number <> '')
    UNION ALL SELECT goods, item, productstate FROM barcode JOIN goods ON goods.id = goods WHERE barcode.code = ?1
    ORDER BY productstate, id LIMIT 1`;
  return db.get<{ id: number; item: string; productstate: number }>(sql, name);
}

function candidates(db: Db, ids: readonly number[]): Candidate[] {
  // One JSON value carries any number of ids. CROSS JOIN makes SQLite go through them first and
  // look up each, in place of scanning the table.
  const asked = JSON.stringify(ids);
  const items = db.all<StoredItem & { goods: number }>(
    "SELECT goods, item AS nod, name FROM json_each(?) CROSS JOIN offered_item ON goods = value ORDER BY place",
    asked,
  );
  return db
    .all<Omit<Candidate, "items">>(
      "SELECT goods.id, name, spec FROM json_each(?) CROSS JOIN goods ON goods.id = value",
      asked,
    )
    .map((goods) => ({ ...goods, items: items.filter((item) => item.goods === goods.id) }));
}

/** The one in stock with the shortest name. */
function firstOf<T extends Candidate>(db: Db, goods: readonly T[]): T | undefined {
  // The sort is stable, so among names of equal length the earlier candidate stays ahead.
  const [first, ...others] = goods.toSorted((a, b) => a.name.length - b.name.length);
  if (!first || !others.length) return first;
  const there = db.all<{ id: number }>(
    "SELECT goods AS id FROM json_each(?) CROSS JOIN stock ON goods = value GROUP BY goods HAVING sum(amount) > 0",
    JSON.stringify(goods.map(({ id }) => id)),
  );
  const inStock = new Set(there.map(({ id }) => id));
  // With nothing in stock the shortest name still wins.
  return [first, ...others].find(({ id }) => inStock.has(id)) ?? first;
}

/** Finds goods by what people call them. */
export function finder(db: Db) {
  // Read once for each finder: attribute values that are added later are unknown to it.
  const values = db.all<{ name: string }>("SELECT DISTINCT name FROM attr").map(({ name }) => name);

  /** Colour and size are no part of a goods' name: "白色毛巾" is 毛巾, one of those that come in white. */
  function withItem(text: string, way: Way, most: number): number[] {
    const { named, rest } = wordsIn(text, values);
    const having = `rowid IN (SELECT goods FROM goods_value JOIN attr ON attr.id = value
      WHERE lower(attr.name) IN (SELECT value FROM json_each(?)))`;
    return named.length ? alike(db, "goods", rest, { most, way, where: [having, JSON.stringify(named)] }) : [];
  }
  // Goods found through their colour or size come first, and the set drops those found twice.
  // `most` goes to each of the two searches, not to their sum.
  const near = (text: string, way: Way, most: number) => [
    ...new Set([...withItem(text, way, most), ...alike(db, "goods", plain(text), { most, way })]),
  ];

  function best(text: string, way: Way) {
    const fitting = candidates(db, near(text, way, CANDIDATES))
      .map((goods) => ({ ...goods, ...fit(text, goods) }))
      .filter(({ share }) => share > 0.5);
    // With nothing fitting this is -Infinity, the filter passes nothing and `firstOf` gives
    // undefined.
    const share = Math.max(...fitting.map((goods) => goods.share));
    return firstOf(
      db,
      fitting.filter((goods) => goods.share === share),
    );
  }

  function find(name: string): Match | "stopped" | undefined {
    const same = exactly(db, name);
    // A stopped goods does not end the search: something similar may still be on sale. "stopped"
    // is the answer when no way finds anything.
    if (same && !same.productstate) {
      const stored = findGoods(db, same.id);
      return { stored, item: same.item || (itemFor(db, stored)?.nod ?? ""), isSure: true };
    }
    // The first way with a fitting goods ends the search, even if a later one might fit better.
    for (const way of allWays) {
      const found = best(name, way);
      if (!found) continue;
      const stored = findGoods(db, found.id);
      return { stored, item: itemFor(db, stored, found.items)?.nod ?? "", isSure: found.share === 1 };
    }
    return same && "stopped";
  }
  return { find, near };
}

/** "白色3条" behind "蓝色毛巾5条": another item of the same goods. */
export function sameGoods(db: Db, { stored }: Match, text: string): Match | undefined {
  const { items, rest } = itemsIn(text, stored.items);
  // Text left over means that more than an item was named, so it may be another goods. As `items`
  // is not empty here, `itemFor` has one to give.
  return items.length && !rest ? { stored, item: itemFor(db, stored, items)!.nod, isSure: true } : undefined;
}
