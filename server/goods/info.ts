/*
 * Builds the answer with which the editor of goods opens. goodsInfo finds the stored goods once
 * and hands it to helpers that shape items, units, item settings and opening stock for their
 * sub-screens. Prices and barcodes are looked up by slot and item key, where slot 0 is the base
 * unit and an empty key the goods without items. Lists named Ret hold values to edit and post
 * back, those named Dis the short text shown for them.
 */
import { exact } from "../../contract/decimal";
import { type AttributeNode, rangeOf, recount, spot, totalStrOf } from "../../contract/items";
import type { GoodsInfo } from "../../contract/replies/goods";
import { each } from "../../contract/each";
import { thumbOf } from "../../contract/picture";
import { priceNames, type PriceName } from "../../contract/prices";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { stockSeen } from "../calls/grants";
import { joined } from "../calls/lists";
import type { Row } from "../db/database";
import { named } from "../records/names";
import { openingOf, openingWarehouses } from "./opening";
import { picturesOf } from "./rows";
import { findGoods, type StoredGoods, type StoredItem } from "./store";

/** The present attributes, with those values ticked that the items of the goods are made of. */
function selection(items: StoredItem[], tree: AttributeNode[]) {
  // An item's key joins the ids of its values, so "12_31" ticks the values 12 and 31.
  const chosen = new Set(items.flatMap(({ nod }) => nod.split("_")));
  const or = tree.map((node) =>
    recount({ ...node, child: node.child.map((value) => ({ ...value, checked: Number(chosen.has(`${value.id}`)) })) }),
  );
  // Prices and barcodes stay blank here; the values themselves travel in the settings by item.
  const entries = items.map(({ nod, name }) => ({
    id: nod,
    name,
    buy: "",
    sell: "",
    retail: "",
    code: "",
    stockNums: [],
    stockPrice: [],
  }));
  // A single item goes to sigArr and several to moreArr, so at most one of the two is filled.
  return {
    or,
    moreArr: entries.length > 1 ? entries : [],
    sigArr: entries.length === 1 ? entries : [],
    totalStr: totalStrOf(or),
    goodsNums: items.length,
    goodsNumsTips: `${items.length}个单品`,
  };
}

/** "buy_priceCfgRet", …: what the screen of each price has set, and "…Dis" what is shown of it. */
const ofPrices = <Part extends "Ret" | "Dis", Value>(part: Part, of: (name: PriceName) => Value) =>
  Object.fromEntries(priceNames.map((name) => [`${name}_priceCfg${part}`, of(name)])) as Record<
    `${PriceName}_priceCfg${Part}`,
    Value
  >;

function itemSettings({ goods, items, formerItems, prices }: StoredGoods) {
  // Former items keep their values in the lists to edit, but the ranges and the sample barcode
  // below are drawn from present items only.
  const known = [...items, ...formerItems];
  const ofItems = (name: PriceName | "code") =>
    known.map(({ nod }) => ({ id: nod, val: prices.get(spot(0, nod))?.[name] ?? (name === "code" ? "" : "0") }));
  const codes = ofItems("code");
  // The first barcode of a present item; items without one are passed over, and the text stays
  // empty if none has any.
  const code = codes.find(({ id, val }) => val && items.some(({ nod }) => nod === id))?.val;
  // A switch at 0 adds no keys at all, so the editor can tell prices by item from prices that
  // happen to be 0.
  return {
    ...(goods.def_price && {
      ...ofPrices("Ret", (name) => ofItems(name).map(({ id, val }) => ({ id, val: Number(val) }))),
      ...ofPrices("Dis", (name) => rangeOf(items.map(({ nod }) => prices.get(spot(0, nod))?.[name] ?? "0"))),
    }),
    ...(goods.def_code && { codeCfgRet: codes, codeCfgDis: code ? `${code}等` : "" }),
    defCodeSwitch: goods.def_code,
  };
}

/**
 * Matches the text "0" exactly; "0.00" would pass through, so amounts have to come in their
 * shortest form.
 */
const orEmpty = (value: string) => (value === "0" ? "" : value);

function stockSettings(call: Call, { goods, items, formerItems }: StoredGoods) {
  const known = [...items, ...formerItems];
  // Goods without items keep their opening under an empty key, which has to be offered or their
  // rows would drop out.
  const offered = items.length ? items.map(({ nod }) => nod) : [""];
  const openings = openingOf(call.db, goods.id);
  // Adds exact decimals, not floating numbers; an empty list gives "0", which orEmpty then blanks.
  const sum = (amounts: string[]) => amounts.reduce((total, next) => total.plus(exact(next)), exact(0)).toFixed();
  const rows = openingWarehouses(call).flatMap(({ id, name, is_stop }) => {
    const here = openings.filter(({ warehouse, attr }) => warehouse === id && offered.includes(attr));
    // A stopped warehouse is left out unless it still holds an opening, which would otherwise be
    // lost when the goods is posted back.
    if (is_stop && !here.length) return [];
    // Each opening is multiplied before adding: 10 at 5 and 3 at 4 make 62, which no single price
    // shown for the warehouse would give.
    const money = sum(here.map(({ nums, price }) => exact(nums).times(price).toFixed()));
    const nums = sum(here.map((opening) => opening.nums));
    const price = rangeOf(here.map((opening) => opening.price));
    return [{ id, name, nums: orEmpty(nums), price, money: orEmpty(money) }];
  });
  // Every listed warehouse gets an entry for each known item, with an empty value where there is
  // no opening.
  const perItem = (field: "nums" | "price") =>
    Object.fromEntries(
      rows.map(({ id }) => [
        id,
        known.map(({ nod }) => ({
          id: nod,
          val: openings.find(({ warehouse, attr }) => warehouse === id && attr === nod)?.[field] ?? "",
        })),
      ]),
    );
  return {
    stockCfgRet: rows,
    stockCfgDis: orEmpty(sum(rows.map(({ nums }) => nums))),
    ...(known.length > 0 && { stockNumsCfgRet: perItem("nums"), stockPriceCfgRet: perItem("price") }),
  };
}

/** Units with their prices and barcodes, as the sub-screens of the editor keep them. */
function unitSettings({ units, items, formerItems, prices }: StoredGoods) {
  const known = [...items, ...formerItems];
  // Relies on the base unit coming first in the list; the others are told against it.
  const [base, ...others] = units;
  // Without an item this reads the row of the unit as a whole. The full name of a carton of 12
  // reads "(1箱 = 12个)".
  const entry = ({ id, name, slot, ratio }: (typeof units)[number], item?: StoredItem) => {
    const row = prices.get(spot(slot, item?.nod ?? ""));
    return {
      unit: id,
      unit_name: name,
      unit_nums: ratio,
      unit_name_full: `(1${name} = ${ratio}${base?.name ?? ""})`,
      // Without a price of its own it costs what its pieces cost, not 0.
      ...each(priceNames, (price) => orEmpty(row?.[price] ?? "")),
      code: row?.code ?? "",
      ...(item && { name: item.name, nod: item.nod, enable: 1 }),
    };
  };
  // Keyed by slot and not by position, so a unit in slot 2 stays at 2 even when slot 1 is free.
  const bySlot = <Entry>(make: (unit: (typeof units)[number]) => Entry[]) =>
    Object.fromEntries(others.map((unit) => [unit.slot, make(unit)]));
  return {
    multiList: others.map(({ id, name, ratio }) => ({ id, info: { name }, nums: ratio })),
    multiAll: others.map(({ id, name, slot, ratio }) => ({ id, index: slot, nums: ratio, name_or: name })),
    multiPriceList: bySlot((unit) => (known.length ? known.map((item) => entry(unit, item)) : [entry(unit)])),
    multiPriceBaseList: bySlot((unit) => [entry(unit)]),
  };
}

/** Everything that the editor needs to show a goods and to post it back unharmed. */
export function goodsInfo(call: Call, tree: AttributeNode[]): GoodsInfo {
  const { db, user, fields } = call;
  const stored = findGoods(db, idOf(fields));
  const { goods, items } = stored;
  // Pictures and the two switches are taken out because they go out in another form or under
  // another name; the rest of the record is passed on as stored.
  const { imgs, def_price, def_code: _, ...record } = goods as typeof goods & Row;
  // The second condition limits the sums to the stock that this user may see, so two users can get
  // different totals.
  const { where, values } = joined([["goods = ?", goods.id], stockSeen(db, user)]);
  const stocks = db.all<{ attr: string; stock: string }>(
    `SELECT attr, decimal(sum(amount)) AS stock FROM stock ${where} GROUP BY attr`,
    ...values,
  );
  const { img, imgArr } = picturesOf(imgs);
  // The record is spread first, so the computed fields after it win wherever a name occurs twice.
  return {
    ...record,
    classinfo: named(db, "goods_class", goods.class),
    brandinfo: named(db, "brand", goods.brand),
    unitinfo: named(db, "unit", goods.unit),
    stock: stocks.reduce((sum, { stock }) => sum.plus(stock), exact(0)).toFixed(),
    img,
    imgs: imgArr.map(thumbOf),
    imgsBig: imgArr,
    attrList: items.map(({ nod, name }) => ({
      id: nod,
      name,
      stock: stocks.find(({ attr }) => attr === nod)?.stock ?? "0",
    })),
    defPrice: def_price,
    ...unitSettings(stored),
    storage: {
      attributeChooseRet: selection(items, tree),
      ...itemSettings(stored),
      ...stockSettings(call, stored),
    },
  };
}
