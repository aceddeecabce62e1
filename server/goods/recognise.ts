import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { holds } from "../calls/rights";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { alike } from "../db/search";
import { Refusal } from "../refusal";
import { readOrder, type Wish } from "./freeText";
import { dealOf } from "./references";
import { firstUnit, goodsRow } from "./rows";
import { saveGoods } from "./save";
import { findGoods, type Item, type StoredGoods } from "./store";

/** Goods that are looked at for one text. */
const CANDIDATES = 40;

const plain = (text: string) => text.toLowerCase().replaceAll(/[^\p{L}\p{N}]/gu, "");
const pairsOf = (text: string) => [...text].slice(1).map((character, at) => [...text][at]! + character);

interface Match {
  stored: StoredGoods;
  item: string;
  isSure: boolean;
}

/** The words of an item, "红色/大号", that a text names. */
const namedIn = (text: string, { name }: Item) =>
  name.split(/[^\p{L}\p{N}]+/u).filter((word) => word && text.includes(plain(word)));

/** How well a text fits a goods: 1 when it says nothing else, more than a half when most of it agrees. */
function fit(text: string, { goods, items }: StoredGoods): { share: number; item?: Item } {
  const named = items.map((item) => ({ item, words: namedIn(text, item) }));
  const best = named.toSorted((a, b) => b.words.length - a.words.length)[0];
  const isItemNamed = !!best?.words.length && !plain(goods.name).includes(text);
  const rest = isItemNamed ? best.words.reduce((left, word) => left.replace(plain(word), ""), text) : text;
  const item = isItemNamed ? best.item : undefined;
  const names = [goods.name, goods.name + goods.spec, goods.spec + goods.name].map(plain);
  if (names.includes(rest) || names.includes(text)) return { share: 1, item };
  const pairs = pairsOf(rest);
  const found = pairs.filter((pair) => names[1]!.includes(pair));
  return { share: pairs.length ? Math.min(found.length / pairs.length, 0.99) : 0, item };
}

const stockOf = (db: Db, goods: number, item = "") =>
  db.get<{ stock: number }>(
    "SELECT ifnull(sum(amount), 0) AS stock FROM stock WHERE goods = ? AND (? = '' OR attr = ?)",
    ...[goods, item, item],
  )!.stock;

/** The item that was named, else the first in stock. */
const itemFor = (db: Db, { goods, items }: StoredGoods, named?: Item) =>
  (named ?? items.find(({ nod }) => stockOf(db, goods.id, nod) > 0) ?? items[0])?.nod ?? "";

/** By name, number or barcode; a stopped goods is found, but not sold. */
function exactly(db: Db, name: string) {
  const sql = `SELECT id, '' AS item, productstate FROM goods WHERE name = ?1 OR (number = ?1 AND number <> '')
    UNION ALL SELECT goods, item, productstate FROM barcode JOIN goods ON goods.id = goods WHERE barcode.code = ?1
    ORDER BY productstate, id LIMIT 1`;
  return db.get<{ id: number; item: string; productstate: number }>(sql, name);
}

function find(db: Db, name: string): Match | "stopped" | undefined {
  const same = exactly(db, name);
  if (same && !same.productstate) {
    const stored = findGoods(db, same.id);
    return { stored, item: same.item || itemFor(db, stored), isSure: true };
  }
  const text = plain(name);
  const [best] = alike(db, "goods", text, CANDIDATES)
    .map((id) => {
      const stored = findGoods(db, id);
      return { stored, ...fit(text, stored), stock: Number(stockOf(db, id) > 0) };
    })
    .filter(({ share }) => share > 0.5)
    .toSorted(
      (a, b) => b.share - a.share || b.stock - a.stock || a.stored.goods.name.length - b.stored.goods.name.length,
    );
  if (best) return { stored: best.stored, item: itemFor(db, best.stored, best.item), isSure: best.share === 1 };
  return same && "stopped";
}

const rowsFor = (call: Call) => {
  const settings = readSettings(call.db);
  const asked = { ...dealOf(call, call.fields.chooseType), warehouse: idOf(call.fields, "warehouse") };
  return {
    settings,
    asked,
    /** A goods, or one item of it, in the unit that the text names if it has that. */
    row(stored: StoredGoods, item: string, unitName: string) {
      const unit = stored.units.find(({ name }) => name === unitName) ?? firstUnit(settings, stored, asked.chooseType);
      const { number, ...row } = goodsRow(call.db, stored.goods.id, { ...asked, unit: unit.id, item }, settings);
      const attr = stored.items.find(({ nod }) => nod === item);
      return {
        ...row,
        number: number === "暂无" ? "" : number,
        attr_nod: attr?.nod ?? null,
        attr_name: attr?.name ?? "",
      };
    },
  };
};

function create(call: Call, name: string, unit: number | null) {
  const fields = { id: "", name, unit: String(unit ?? ""), token: call.fields.token };
  return findGoods(call.db, saveGoods({ ...call, fields }, { maker: call.user.id }).id);
}

/** Turns an order written as text into rows of goods; what was not understood is `left`. */
export function recognise(call: Call) {
  const { db, user, fields } = call;
  const { settings, row } = rowsFor(call);
  const units = db.all<{ id: number; name: string }>("SELECT id, name FROM unit");
  const { wishes, left } = readOrder(
    textOf(fields, "keywords", { most: 20_000 }),
    units.map(({ name }) => name),
  );
  const mayCreate = holds(user, "basics_add") && isOn(settings.open_new_goods_bill);
  const list = wishes.flatMap(({ name, nums, unit }: Wish) => {
    const unitId = units.find((known) => known.name === unit)?.id ?? null;
    const found = find(db, name);
    if (found === "stopped" || (!found && !mayCreate)) {
      left.push(name);
      return [];
    }
    const { stored, item, isSure } = found ?? { stored: create(call, name, unitId), item: "", isSure: true };
    const goodsInfo = row(stored, item, unit);
    const hasUnit = !unit || goodsInfo.unitName === unit;
    return {
      flag: !found ? "new" : isSure && hasUnit ? "ok" : "like",
      ...{ name, nums, unitName: goodsInfo.unitName, unitId: unitId ?? "" },
      ...{ goodsId: goodsInfo.id, goodsName: goodsInfo.name, goodsInfo },
    };
  });
  return { list, left };
}

/** What a row of the text could stand for as well: every item of every goods that is alike. */
export function replacements(call: Call) {
  const { db, fields } = call;
  const { row } = rowsFor(call);
  const text = textOf(fields, "keywords").trim();
  const same = text ? exactly(db, text) : undefined;
  const ids = text
    ? [...new Set([...(same && !same.productstate ? [same.id] : []), ...alike(db, "goods", text, 200)])]
    : db
        .all<{ id: number }>("SELECT id FROM goods WHERE productstate = 0 ORDER BY id DESC LIMIT 1000")
        .map(({ id }) => id);
  const all = ids.flatMap((id) => {
    const items = db.all<{ item: string }>("SELECT item FROM goods_item WHERE goods = ? ORDER BY place", id);
    return items.length ? items.map(({ item }) => ({ id, item })) : [{ id, item: "" }];
  });
  const size = Math.min(Number(fields.limit) || 30, 100);
  const start = ((Number(fields.page) || 1) - 1) * size;
  const info = all.slice(start, start + size).map(({ id, item }) => row(findGoods(db, id), item, fields.unit ?? ""));
  return { info, count: all.length };
}

export function createNamed(call: Call) {
  const name = textOf(call.fields, "name").trim();
  if (!name) throw new Refusal("请输入名称");
  const unit = idOf(call.fields, "unitId");
  const stored = create(call, name, unit);
  return rowsFor(call).row(stored, "", stored.units[0]?.name ?? "");
}
