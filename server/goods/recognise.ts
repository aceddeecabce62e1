import { isOn } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf, textOf } from "../calls/fields";
import { holds, priceShower } from "../calls/rights";
import { readSettings } from "../company";
import { hits } from "../db/search";
import { Refusal } from "../refusal";
import { exactly, finder, fit, sameGoods, type Match } from "./byWords";
import { readOrder, type Wish } from "./freeText";
import { countedIn, isWeight } from "./quantity";
import { dealOf } from "./references";
import { firstUnit, goodsRow, stockAsked } from "./rows";
import { saveGoods } from "./save";
import { findGoods, type StoredGoods } from "./store";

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

/** Stands for a goods that is yet to be made. */
const blank = (name: string, unit: number | "", unitName: string) => {
  const unitinfo = unit ? { id: unit, name: unitName } : null;
  return {
    ...{ id: "", name, number: "", spec: "", location: "", data: "", img: "", imgBig: "", imgArr: [] },
    ...{ unit, unitName, unitinfo, unitinfoBase: unitinfo, open_multi_unit: 0, multi_unit_info: [] },
    ...{ brandinfo: null, attr_nod: null, attr_name: "", buy: "0", sell: "0", retail: "0", quality_day: 0 },
  };
};

const quantityOf = ({ nums, unit }: Wish) => ({ nums: Number(nums), unit });

/** How far a text speaks of what was found for it: 1 when all of it does. */
const agreement = (text: string, { stored: { goods, items } }: Match) => {
  const { share, items: meant } = fit(text, { name: goods.name, spec: goods.spec, items });
  return Math.max(share, meant.length ? 0.5 : 0);
};
/** All of it stands in the goods' name. */
const WHOLE = 0.99;

/** Turns an order written as text into rows of goods; what was not understood is `left`. */
export function recognise(call: Call) {
  const { db, user, fields } = call;
  const { row } = rowsFor(call);
  const units = db.all<{ id: number; name: string }>("SELECT id, name FROM unit");
  const unitNames = units.map(({ name }) => name);
  const { wishes, left } = readOrder(textOf(fields, "keywords", { most: 20_000 }), unitNames);
  const { find } = finder(db);
  const mayCreate = holds(user, "basics_add") && isOn(readSettings(db).open_new_goods_bill);
  const idOfUnit = (unit: string) => units.find(({ name }) => name === unit)?.id ?? "";

  function foundRow(wish: Wish, { stored, item, isSure }: Match) {
    const { name } = wish;
    const names = stored.units.map((own) => own.name);
    const { nums, unit } = countedIn(names, quantityOf(wish), names[0]) ?? quantityOf(wish);
    const goodsInfo = row(stored, item, unit);
    const hasUnit = !unit || goodsInfo.unitName === unit;
    const unitId = idOfUnit(unit);
    return {
      flag: isSure && hasUnit ? "ok" : "like",
      ...{ name, nums: String(nums), unitName: goodsInfo.unitName, unitId },
      ...{ goodsId: goodsInfo.id, goodsName: goodsInfo.name, goodsInfo },
      blank: blank(name, unitId, unitId ? unit : ""),
    };
  }
  /** Nothing is made before somebody has confirmed it. */
  function newRow(wish: Wish) {
    const { name } = wish;
    const { nums, unit } = countedIn(unitNames, quantityOf(wish)) ?? quantityOf(wish);
    const unitId = idOfUnit(unit);
    if (unit && !unitId) left.push(`${name}${nums}${unit}`);
    const unitName = unitId ? unit : "";
    return {
      flag: "new",
      name,
      nums: String(nums),
      unitName,
      unitId,
      goodsId: "",
      goodsName: name,
      goodsInfo: blank(name, unitId, unitName),
    };
  }

  /** "可乐雪碧各2箱": each name goes as far as a goods is called so. */
  function sideBySide(text: string): string[] | undefined {
    for (let end = text.length; end > 1; end--) {
      const name = text.slice(0, end);
      const found = find(name);
      if (!found || found === "stopped" || agreement(name, found) < WHOLE) continue;
      const others = end < text.length ? sideBySide(text.slice(end)) : [];
      return others && [name, ...others];
    }
    return undefined;
  }
  /** "张三：牛奶5箱": who speaks is no goods, unless its name says the same. */
  function withoutSpeaker(wish: Wish): Wish {
    const [, speaker = "", name = ""] = /^([^:]+):(.+)$/.exec(wish.name) ?? [];
    const whole = name && find(wish.name);
    if (!name || whole === "stopped" || (whole && agreement(speaker, whole))) return wish;
    left.push(speaker);
    return { ...wish, name };
  }

  const apart = (wish: Wish): Wish[] => {
    const names = (wish.isEach && sideBySide(wish.name)) || [wish.name];
    return names.map((name, at) => ({ ...wish, name, note: at === names.length - 1 ? wish.note : "" }));
  };

  let last: Match | undefined;
  const list = wishes.flatMap(apart).flatMap((given): (ReturnType<typeof foundRow> | ReturnType<typeof newRow>)[] => {
    let wish = withoutSpeaker(given);
    let found = (last && sameGoods(db, last, wish.name)) ?? find(wish.name);
    const behind = !found && wish.note ? find(wish.note) : undefined;
    if (behind) {
      left.push(wish.name); // "张三：5箱牛奶"
      wish = { ...wish, name: wish.note, note: "" };
      found = behind;
    }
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
    if (isWeight(unit) && !countedIn(ownUnits, quantityOf(wish))) {
      left.push(name + wish.nums + unit); // ten pounds are not ten boxes
      return [];
    }
    const noted = wish.note ? sameGoods(db, found, wish.note) : undefined;
    if (wish.note && !noted) left.push(wish.note);
    last = noted ?? found;
    return [foundRow(wish, last)];
  });
  return { list, left };
}

/** What a row of the text could stand for as well: every item of every goods that is alike. */
export function replacements(call: Call) {
  const { db, fields } = call;
  const { row } = rowsFor(call);
  const text = textOf(fields, "keywords").trim();
  const same = text ? exactly(db, text) : undefined;
  const containing = () => {
    const [sql, ...values] = hits(db, "goods", text, false);
    return db.all<{ found: number }>(`${sql} LIMIT 200`, ...values).map(({ found }) => found);
  };
  const ids = text
    ? [
        ...new Set([
          ...(same && !same.productstate ? [same.id] : []),
          ...containing(),
          ...finder(db).near(text, "pairs", 200),
        ]),
      ]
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
    ...[name, spec, unit ?? 0, user.id],
  );
  const made = { id: "", name, number, spec, unit: String(unit ?? ""), token: fields.token };
  const { id } = mine ?? saveGoods({ ...call, fields: made }, { maker: user.id });
  const stored = findGoods(db, id);
  return rowsFor(call).row(stored, "", stored.units[0]?.name ?? "");
}
