import { OPENING_STOCK } from "../books/stock";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";

/** What a goods is sold as: its items, or '' for the plain goods. */
export function offeredItems(db: Db, goods: number): string[] {
  const items = db.all<{ item: string }>("SELECT item FROM offered_item WHERE goods = ? ORDER BY place", goods);
  return items.length ? items.map(({ item }) => item) : [""];
}

/** The items that bills or the books name, by more than their own opening stock. */
export function tradedItems(db: Db, goods: number): ReadonlySet<string> {
  const traded = db.all<{ attr: string }>(
    `SELECT attr FROM book_stock WHERE goods = ?1 AND module <> ?2
     UNION SELECT attr FROM bill_line WHERE goods = ?1`,
    goods,
    OPENING_STOCK,
  );
  return new Set(traded.map(({ attr }) => attr));
}

/** Offers these items and no others. What is taken off keeps its row; `forgetUntraded` looks whether anything needs it. */
export function offerItems(db: Db, goods: number, items: readonly string[]) {
  db.run("UPDATE goods_item SET offered = 0 WHERE goods = ?", goods);
  const offered = items.length ? items : [""];
  offered.forEach((item, place) => {
    db.run(
      `INSERT INTO goods_item (goods, item, name, place) VALUES (?, ?, '', ?)
       ON CONFLICT DO UPDATE SET offered = 1, place = excluded.place`,
      goods,
      item,
      place,
    );
  });
  db.run("INSERT OR IGNORE INTO goods_item (goods, item, name, place, offered) VALUES (?, '', '', 0, 0)", goods);
  for (const value of new Set(items.flatMap((item) => item.split("_")))) {
    db.run("INSERT OR IGNORE INTO goods_value (goods, value) VALUES (?, ?)", goods, Number(value));
  }
}

/** Pieces of an item that is no longer offered could not be sold any more. */
export function refuseLostStock(db: Db, goods: number, takenOff: readonly string[]) {
  for (const item of takenOff) {
    const lies = db.get(
      "SELECT 1 FROM stock WHERE goods = ? AND attr = ? GROUP BY warehouse HAVING sum(amount) > 0",
      goods,
      item,
    );
    if (!lies) continue;
    if (!item) throw new Refusal("商品还有库存，不能设置辅助属性");
    const { name } = db.get<{ name: string }>("SELECT name FROM goods_item WHERE goods = ? AND item = ?", goods, item)!;
    throw new Refusal(`单品【${name}】还有库存，不能去掉`);
  }
}

/** Items that are not offered, not traded and not there go, and with them the values that no other item is made of. */
export function forgetUntraded(db: Db, goods: number) {
  const former = db.all<{ item: string }>("SELECT item FROM goods_item WHERE goods = ? AND offered = 0", goods);
  const traded = former.length ? tradedItems(db, goods) : new Set<string>();
  for (const { item } of former) {
    const isThere = db.get("SELECT 1 FROM stock WHERE goods = ? AND attr = ? AND amount <> 0", goods, item);
    if (traded.has(item) || isThere) continue;
    db.run("DELETE FROM goods_item WHERE goods = ? AND item = ?", goods, item);
    if (item) db.run("DELETE FROM goods_price WHERE goods = ? AND item = ?", goods, item);
  }
  // Where there never was another item, the plain goods needs no row.
  db.run(
    "DELETE FROM goods_item WHERE goods = ?1 AND NOT EXISTS (SELECT 1 FROM goods_item WHERE goods = ?1 AND item <> '')",
    goods,
  );
  db.run(
    `DELETE FROM goods_value WHERE goods = ?1 AND value NOT IN (
       SELECT CAST(part.value AS INTEGER)
       FROM goods_item, json_each('["' || replace(item, '_', '","') || '"]') part WHERE goods = ?1
     )`,
    goods,
  );
}

/** A value that only such items are made of can be deleted after this. */
export function forgetUntradedOf(db: Db, value: number) {
  const having = db.all<{ goods: number }>(
    `SELECT goods FROM goods_value WHERE value = ?
     AND EXISTS (SELECT 1 FROM goods_item WHERE goods = goods_value.goods AND offered = 0)`,
    value,
  );
  for (const { goods } of having) forgetUntraded(db, goods);
}
