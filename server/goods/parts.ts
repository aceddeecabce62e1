/*
 * Checks the units, items, prices and barcodes posted for a goods and replaces the stored ones
 * with them. readParts works without the database: it refuses malformed input and merges the
 * separately posted lists into one row per unit slot and item, slot 0 being the base unit and item
 * "" the goods as a whole. writeParts takes that result and needs the goods row to hold its base
 * unit already.
 */
import { spot } from "../../contract/items";
import type { Fields } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { priceNames, type PriceName } from "../../contract/prices";
import { ratioFault } from "../../contract/units";
import type { Db, Value } from "../db/database";
import { Refusal } from "../refusal";
import { offerItems } from "./offered";

type Given = string | number | null | undefined;
type Entry = Partial<Record<PriceName, Given>> & { index?: Given; nod?: string; unit?: Given; code?: string };
interface SentItem extends Entry {
  nod: string;
}

const MOST_ITEMS = 10_000;
const text = (value: Given) => String(value ?? "").trim();

function ratioOf(nums: string): string {
  const fault = ratioFault(nums);
  if (fault) throw new Refusal(fault);
  return nums;
}

interface Row {
  slot: number;
  item: string;
  prices?: Entry;
  code: string;
}

/** What the goods' units, items, prices and barcodes are, as the editor sends them. */
export function readParts(fields: Fields) {
  const hasUnits = fields.open_multi_unit === "1";
  const items = jsonOf<SentItem[]>(fields, "attr", []).map((item) => ({ ...item, nod: text(item.nod) }));
  if (items.length > MOST_ITEMS) throw new Refusal("单品数量过多");
  if (items.some(({ nod }) => !/^\d{1,15}(_\d{1,15})*$/.test(nod))) throw new Refusal("提交的数据格式不正确");
  if (new Set(items.map(({ nod }) => nod)).size < items.length) throw new Refusal("单品不可重复");
  // Without items both flags are off, whatever was posted.
  const defPrice = items.length > 0 && fields.defPrice === "1";
  const defCode = items.length > 0 && fields.defCode === "1";
  // One list a slot where the items have their own prices.
  const unitPrices = hasUnits
    ? jsonOf<(Entry | Entry[])[]>(fields, "multi_price_info", [])
        .flat()
        .filter((entry) => entry && text(entry.unit))
    : [];
  const slots = new Map(unitPrices.map(({ unit, index }) => [text(unit), Number(index)]));
  const taken = new Set<number>();
  // A unit keeps its posted slot if that is 1 to 3 and not taken; otherwise it gets the lowest one
  // that is neither taken nor claimed. If unit 7 claims slot 2 and a new unit 9 comes first, 9
  // gets 1 and 7 still gets 2.
  const slotOf = (unit: string) => {
    const given = slots.get(unit);
    const isFree = (slot: number) => !taken.has(slot) && ![...slots.values()].includes(slot);
    const slot = given && [1, 2, 3].includes(given) && !taken.has(given) ? given : [1, 2, 3].find(isFree);
    if (!slot) throw new Refusal("副单位不能超过3个");
    taken.add(slot);
    return slot;
  };
  const units = (hasUnits ? jsonOf<{ id: Given; nums: Given }[]>(fields, "multi_unit_info", []) : []).map(
    ({ id, nums }) => ({ slot: slotOf(text(id)), unit: idOf({ id: text(id) }) ?? 0, ratio: ratioOf(text(nums)) }),
  );
  const open = new Set(units.map(({ slot }) => slot));

  const rows = new Map<string, Row>();
  // Prices and barcodes can come from different lists; looking the row up by slot and item lets
  // both end in the same one.
  const at = (index: Given, nod = "") => {
    const key = spot(Number(index), nod);
    const row = rows.get(key) ?? { slot: Number(index), item: nod, code: "" };
    rows.set(key, row);
    return row;
  };
  for (const item of items) {
    if (defPrice) at(0, item.nod).prices = item;
    if (defCode) at(0, item.nod).code = text(item.code);
  }
  for (const entry of unitPrices) {
    // Entries of items count only while items have their own prices, goods-wide ones only while
    // they have not.
    if (!open.has(Number(entry.index)) || !!entry.nod !== defPrice) continue;
    const row = at(entry.index, entry.nod);
    row.prices = entry;
    // One entry carries both only where prices and barcodes are kept at the same level. With own
    // prices but common barcodes, the codes come from code_info into rows of item "".
    if (defPrice === defCode) row.code = text(entry.code);
  }
  if (defPrice !== defCode) {
    for (const { index, nod, code } of jsonOf<Entry[]>(fields, "code_info", [])) {
      if (text(code) && open.has(Number(index)) && !!nod === defCode) at(index, nod).code = text(code);
    }
  }
  const known = new Set(["", ...items.map(({ nod }) => nod)]);
  return { items, units, defPrice, defCode, rows: [...rows.values()].filter(({ item }) => known.has(item)) };
}

export function writeParts(db: Db, goods: number, { items, units, rows }: ReturnType<typeof readParts>) {
  const before = db.all<{ slot: number; unit: number }>("SELECT slot, unit FROM goods_unit WHERE goods = ?", goods);
  db.run("DELETE FROM goods_unit WHERE goods = ?", goods);
  const base = db.get<{ unit: number | null }>("SELECT unit FROM goods WHERE id = ?", goods)?.unit;
  if (units.length && !base) throw new Refusal("请选择基本单位");
  // The base and n units must make n + 1 different ids: base 5 with 7 and 7 makes only 2, so it is
  // refused.
  if (new Set([base, ...units.map(({ unit }) => unit)]).size <= units.length) throw new Refusal("单位不可重复");
  for (const unit of units) db.insert("goods_unit", { goods, ...unit });
  offerItems(
    db,
    goods,
    items.map(({ nod }) => nod),
  );
  // What an item cost that is no longer offered is known again once it is, as far as the units are the same.
  const sameSlots = before
    .filter(({ slot, unit }) => units.some((other) => other.slot === slot && other.unit === unit))
    .map(({ slot }) => slot);
  // Has to follow offerItems, as it reads offered_item. What survives are rows of items no longer
  // offered, in slot 0 or in a slot whose unit stayed the same.
  db.run(
    `DELETE FROM goods_price WHERE goods = ?1 AND (
       item = '' OR item IN (SELECT item FROM offered_item WHERE goods = ?1)
       OR slot NOT IN (SELECT 0 UNION SELECT value FROM json_each(?2)))`,
    goods,
    JSON.stringify(sameSlots),
  );
  for (const { slot, item, prices, code } of rows) {
    // A blank price becomes "0", which priceOf takes as not set in slots above 0: a base price of
    // 8 and a ratio of 12 then give 96.
    const columns = Object.fromEntries(priceNames.map((name): [string, Value] => [name, text(prices?.[name]) || "0"]));
    db.insert("goods_price", { goods, slot, item, code, ...columns });
  }
}
