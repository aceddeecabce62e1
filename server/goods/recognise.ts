import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { holds, priceShower } from "../calls/rights";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { alike } from "../db/search";
import { Refusal } from "../refusal";
import { readOrder, type Wish } from "./freeText";
import { dealOf } from "./references";
import { firstUnit, goodsRow, stockAsked } from "./rows";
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

function findExactly(db: Db, name: string): Match | "stopped" | undefined {
  const same = exactly(db, name);
  if (!same || same.productstate) return same && "stopped";
  const stored = findGoods(db, same.id);
  return { stored, item: same.item || itemFor(db, stored), isSure: true };
}

function find(db: Db, name: string): Match | "stopped" | undefined {
  const same = findExactly(db, name);
  if (same && same !== "stopped") return same;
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
  return same;
}

const rowsFor = (call: Call) => {
  const settings = readSettings(call.db);
  const asked = { ...dealOf(call, call.fields.chooseType), ...stockAsked(call), show: priceShower(call.user) };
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

const unitsOf = (db: Db) => db.all<{ id: number; name: string }>("SELECT id, name FROM unit");

/** What the text wanted, with the goods that stands for it. */
function rowMaker(call: Call) {
  const { row } = rowsFor(call);
  const units = unitsOf(call.db);
  return ({ name, nums, unit }: Wish, { stored, item, isSure }: Match, isNew = false) => {
    const goodsInfo = row(stored, item, unit);
    const hasUnit = !unit || goodsInfo.unitName === unit;
    return {
      flag: isNew ? "new" : isSure && hasUnit ? "ok" : "like",
      ...{ name, nums, unitName: goodsInfo.unitName, unitId: units.find((known) => known.name === unit)?.id ?? "" },
      ...{ goodsId: goodsInfo.id, goodsName: goodsInfo.name, goodsInfo },
    };
  };
}

/** What a text wanted that no goods stands for yet. */
interface Missing {
  missing: Wish;
}
type Row = ReturnType<ReturnType<typeof rowMaker>>;

/** Turns an order written as text into rows of goods; what was not understood is `left`. */
export function recognise(call: Call): { list: (Row | Missing)[]; left: string[] } {
  const { db, user, fields } = call;
  const toRow = rowMaker(call);
  const { wishes, left } = readOrder(
    textOf(fields, "keywords", { most: 20_000 }),
    unitsOf(db).map(({ name }) => name),
  );
  const mayCreate = holds(user, "basics_add") && isOn(readSettings(db).open_new_goods_bill);
  const list = wishes.flatMap((wish): (Row | Missing)[] => {
    const found = find(db, wish.name);
    if (found && found !== "stopped") return [toRow(wish, found)];
    if (!found && mayCreate) return [{ missing: wish }];
    left.push(wish.name);
    return [];
  });
  return { list, left };
}

/** Makes the goods that the text wanted and nobody has: once, however often it is named or read. */
export function makeMissing(call: Call, { list, left }: ReturnType<typeof recognise>) {
  const { db } = call;
  const toRow = rowMaker(call);
  const units = unitsOf(db);
  const made = list.map((row) => {
    if (!("missing" in row)) return row;
    const { missing } = row;
    const same = findExactly(db, missing.name);
    if (same && same !== "stopped") return toRow(missing, same);
    const unit = units.find(({ name }) => name === missing.unit)?.id ?? null;
    return toRow(missing, { stored: create(call, missing.name, unit), item: "", isSure: true }, true);
  });
  return { list: made, left };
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
  // When the reply was lost, the same is asked for again.
  const mine = call.db.get<{ id: number }>(
    "SELECT id FROM goods WHERE name = ? AND spec = '' AND ifnull(unit, 0) = ? AND maker = ? AND productstate = 0",
    ...[name, unit ?? 0, call.user.id],
  );
  const stored = mine ? findGoods(call.db, mine.id) : create(call, name, unit);
  return rowsFor(call).row(stored, "", stored.units[0]?.name ?? "");
}
