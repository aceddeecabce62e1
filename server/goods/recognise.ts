/*
 * Turns an order typed as free text into bill rows, offers other goods for a row, and stores a
 * goods that the text named but nobody had yet. `recognise` reads wishes from the text, has
 * `meanings` match each of them, and ends with a matched row, a proposal for a new goods, or a
 * piece of `left`. Goods that exist are shown through `rowsFor` in all three calls, so deal,
 * warehouse and price visibility come from the request in the same way.
 */
import type { MeantGoods, ReadLine } from "../../contract/replies/orderText";
import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { priceShower } from "../calls/hiddenPrices";
import { holds } from "../calls/rights";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { hits } from "../db/search";
import { Refusal } from "../refusal";
import { exactly, finder, sameGoods, type Match } from "./byWords";
import { readOrder, type Wish } from "./freeText";
import { meanings } from "./meanings";
import { countedIn, isWeight } from "./quantity";
import { dealOf } from "./references";
import { firstUnit, goodsRow, stockAsked } from "./rows";
import { saveGoods } from "./save";
import { findGoods, type StoredGoods } from "./store";

/**
 * Gathers once what depends on the call and not on the goods, so that a list of rows does not read
 * it again. The deal type comes from the field `chooseType` here, not from `type`, which `dealOf`
 * would take by itself.
 */
const rowsFor = (call: Call) => {
  const settings = readSettings(call.db);
  const asked = { ...dealOf(call, call.fields.chooseType), ...stockAsked(call), show: priceShower(call.user) };
  return {
    settings,
    asked,
    /** A goods, or one item of it, in the unit that the text names if it has that. */
    row(stored: StoredGoods, item: string, unitName: string): MeantGoods {
      // A name that the goods does not carry is not refused but falls back to another unit.
      // Whoever needs to know compares the returned `unitName` with the one asked for, as
      // `foundRow` does.
      const unit = stored.units.find(({ name }) => name === unitName) ?? firstUnit(settings, stored, asked.chooseType);
      // `goodsRow` fills an empty number with 暂无 for display. It is taken out and emptied again
      // below, so that the filler cannot end up as a real number when the row is used further.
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

/** Stands for a goods that is yet to be made. */
const blank = (name: string, unit: number | "", unitName: string): MeantGoods => {
  // Without a unit both entries are null. With one, the same entry serves as chosen and as base
  // unit, since a goods that is not made yet has no second one.
  const unitinfo = unit ? { id: unit, name: unitName } : null;
  return {
    id: "",
    name,
    number: "",
    spec: "",
    location: "",
    data: "",
    img: "",
    imgBig: "",
    imgArr: [],
    unit,
    unitName,
    unitinfo,
    unitinfoBase: unitinfo,
    open_multi_unit: 0,
    multi_unit_info: [],
    brandinfo: null,
    attr_nod: null,
    attr_name: "",
    buy: "0",
    sell: "0",
    retail: "0",
    quality_day: 0,
  };
};

const quantityOf = ({ nums, unit }: Wish) => ({ nums: Number(nums), unit });

/** Turns an order written as text into rows of goods; what was not understood is `left`. */
export function recognise(call: Call) {
  const { db, user, fields } = call;
  const { row } = rowsFor(call);
  const units = db.all<{ id: number; name: string }>("SELECT id, name FROM unit");
  const unitNames = units.map(({ name }) => name);
  // `left` begins with what the reader could not use and stays one array to the end: the loop
  // below adds to it and the reply returns it.
  const { wishes, left } = readOrder(textOf(fields, "keywords", { most: 20_000 }), unitNames);
  // Both are needed, the user's own right and the company's setting. Without them an unknown name
  // goes to `left` and no row is proposed.
  const mayCreate = holds(user, "basics_add") && isOn(readSettings(db).open_new_goods_bill);
  const idOfUnit = (unit: string) => units.find(({ name }) => name === unit)?.id ?? "";

  function foundRow(wish: Wish, { stored, item, isSure }: Match): ReadLine {
    const { name } = wish;
    const names = stored.units.map((own) => own.name);
    // Counts the wish in the units of this goods. If that gives nothing, number and unit stay as
    // they were written.
    const { nums, unit } = countedIn(names, quantityOf(wish), names[0]) ?? quantityOf(wish);
    const goodsInfo = row(stored, item, unit);
    // A wish without a unit is content with any. If 箱 was written and the goods has only 瓶, `row`
    // fell back to 瓶, this is false, and even a sure match is flagged "like" for somebody to look
    // at.
    const hasUnit = !unit || goodsInfo.unitName === unit;
    // This is the id of the unit as written, from the table of all units, so it can differ from
    // the unit in `goodsInfo`. `blank` is built from it too and describes the goods that would be
    // made instead.
    const unitId = idOfUnit(unit);
    return {
      flag: isSure && hasUnit ? "ok" : "like",
      name,
      nums: String(nums),
      unitName: goodsInfo.unitName,
      unitId,
      unknownUnit: unitId ? "" : unit,
      goodsId: goodsInfo.id,
      goodsName: goodsInfo.name,
      goodsInfo,
      blank: blank(name, unitId, unitId ? unit : ""),
    };
  }
  /** Nothing is made before somebody has confirmed it. */
  function newRow(wish: Wish): ReadLine {
    const { name } = wish;
    // There are no units of a goods to count in yet, so all known ones serve. A unit that the
    // table does not have leaves `unitId` empty and is told in `unknownUnit`.
    const { nums, unit } = countedIn(unitNames, quantityOf(wish)) ?? quantityOf(wish);
    const unitId = idOfUnit(unit);
    const unitName = unitId ? unit : "";
    return {
      flag: "new",
      name,
      nums: String(nums),
      unitName,
      unitId,
      unknownUnit: unitId ? "" : unit,
      goodsId: "",
      goodsName: name,
      goodsInfo: blank(name, unitId, unitName),
    };
  }

  const { apart, meant } = meanings(db, left);

  // The goods of the last matched row, handed to `meant` with each wish. The wishes must therefore
  // be worked through in the order of the text. New rows and leftovers do not change it.
  let last: Match | undefined;
  const list = wishes.flatMap(apart).flatMap((given): ReadLine[] => {
    // Go on with the `wish` that comes back and not with `given`, as `meant` returns its own.
    const { wish, found } = meant(given, last);
    // "stopped" counts as found here, so a goods that exists but is stopped is not proposed a
    // second time. A new row has no place for the note, which is why that goes to `left`.
    if (!found && mayCreate) {
      if (wish.note) left.push(wish.note);
      return [newRow(wish)];
    }
    if (!found || found === "stopped") {
      left.push(wish.name);
      return [];
    }
    const { name, unit } = wish;
    const ownUnits = found.stored.units.map((own) => own.name);
    // Has to come before `foundRow`: there a quantity that cannot be counted in the goods' units
    // would keep its number while the row falls back to another unit.
    if (isWeight(unit) && !countedIn(ownUnits, quantityOf(wish))) {
      left.push(name + wish.nums + unit); // ten pounds are not ten boxes
      return [];
    }
    // The note can lead to a closer match. If it does not, the first match stands and the note is
    // reported as not understood.
    const noted = wish.note ? sameGoods(db, found, wish.note) : undefined;
    if (wish.note && !noted) left.push(wish.note);
    last = noted ?? found;
    return [foundRow(wish, last)];
  });
  return { list, left };
}

/** The goods of exactly that name, those that contain it, and those that are alike; without a text the latest. */
function goodsLike(db: Db, text: string): number[] {
  if (!text)
    return db
      .all<{ id: number }>("SELECT id FROM goods WHERE productstate = 0 ORDER BY id DESC LIMIT 1000")
      .map(({ id }) => id);
  // The search gives its SQL and values without a limit, so one can be put behind it here.
  const [sql, ...values] = hits(db, "goods", text, false);
  const found = db.all<{ found: number }>(`${sql} LIMIT 200`, ...values).map(({ found: id }) => id);
  found.push(...finder(db).near(text, "pairs", 200));
  const same = exactly(db, text);
  // The look-up by exact name can bring a stopped goods, hence the check. Put in front, it also
  // wins over its own later entry: hits 7, 3, alike 3, 9 and exact 9 become 9, 7, 3, since a Set
  // keeps the first place of each id.
  if (same && !same.productstate) found.unshift(same.id);
  return [...new Set(found)];
}

/** What a row of the text could stand for as well: every item of every goods that is alike. */
export function replacements(call: Call) {
  const { db, fields } = call;
  const { row } = rowsFor(call);
  const text = textOf(fields, "keywords").trim();
  // A goods without items still gives one entry, with an empty item. Pages and `count` therefore
  // go by these entries and not by goods.
  const all = goodsLike(db, text).flatMap((id) => {
    const items = db.all<{ item: string }>("SELECT item FROM offered_item WHERE goods = ? ORDER BY place", id);
    return items.length ? items.map(({ item }) => ({ id, item })) : [{ id, item: "" }];
  });
  // A limit that is missing, zero or not a number becomes 30, and a larger one than 100 is cut.
  // Page 3 with 30 a page starts at 60 and shows entries 60 to 89.
  const size = Math.min(Number(fields.limit) || 30, 100);
  const start = ((Number(fields.page) || 1) - 1) * size;
  // Full rows with prices and stock are built after slicing, for this page alone, because each one
  // costs several queries.
  const info = all.slice(start, start + size).map(({ id, item }) => row(findGoods(db, id), item, fields.unit ?? ""));
  return { info, count: all.length };
}

export function createNamed(call: Call) {
  const { db, user, fields } = call;
  const name = textOf(fields, "name").trim();
  if (!name) throw new Refusal("请输入名称");
  const unit = idOf(fields, "unitId");
  const number = textOf(fields, "number")
    .trim()
    .replace(/^暂无$/, "");
  const spec = textOf(fields, "spec").trim();
  // When the reply was lost, the same is asked for again.
  const mine = db.get<{ id: number }>(
    "SELECT id FROM goods WHERE name = ? AND spec = ? AND ifnull(unit, 0) = ? AND maker = ? AND productstate = 0",
    name,
    spec,
    unit ?? 0,
    user.id,
  );
  // Replaces the fields of the call as a whole, so nothing else that it carried is saved. The
  // empty id makes `saveGoods` create a goods.
  const made = { id: "", name, number, spec, unit: String(unit ?? ""), token: fields.token };
  // A goods found above is returned as it is, without saving. The maker is stored along with a new
  // one, as the look-up above goes by it when the call is repeated.
  const { id } = mine ?? saveGoods({ ...call, fields: made }, { maker: user.id });
  const stored = findGoods(db, id);
  return rowsFor(call).row(stored, "", stored.units[0]?.name ?? "");
}
