/*
 * Works out which attributes tell the items of a goods apart, and shapes them for the chooser. An
 * item's key, `nod`, is a row of value ids joined by "_". `axesOf` turns the ids in use into
 * attributes with their options, and `itemChoice` divides these into what is left to choose and
 * what all items share.
 */
import type { Named } from "../../contract/named";
import type { Axis } from "../../contract/replies/goods";
import type { Db } from "../db/database";
import type { StoredItem } from "./store";

/** The attributes whose values the items combine, in the order in which the items' keys name them. */
export function axesOf(db: Db, goods: number, items: StoredItem[]): Axis[] {
  // Values that the goods has but no item uses are dropped by this set.
  const used = new Set(items.flatMap(({ nod }) => nod.split("_").map(Number)));
  const values = db
    .all<Named & { pid: number; title: string }>(
      `SELECT attr.id, attr.name, pid, attribute.name AS title FROM goods_value
       JOIN attr ON attr.id = value JOIN attribute ON attribute.id = pid WHERE goods = ? ORDER BY attr.id`,
      goods,
    )
    .filter(({ id }) => used.has(id));
  const axes = new Map<number, Axis>();
  for (const { id, name, pid, title } of values) {
    const axis = axes.get(pid) ?? { id: pid, name: title, options: [] };
    axis.options.push({ id, name });
    axes.set(pid, axis);
  }
  // The first item's key stands for all of them. With "12_5" the attribute of 12 comes before that
  // of 5, though the query gives 5 first.
  const key = items[0]?.nod.split("_").map(Number) ?? [];
  const placeOf = ({ options }: Axis) => key.findIndex((value) => options.some(({ id }) => id === value));
  return [...axes.values()].sort((a, b) => placeOf(a) - placeOf(b));
}

/** How the chooser offers the items of a goods. */
export function itemChoice(db: Db, goods: number, items: StoredItem[]) {
  const axes = items.length ? axesOf(db, goods, items) : [];
  // An attribute with a single option leaves nothing to choose.
  const attrChoose = axes.filter(({ options }) => options.length > 1);
  // Compares whole parts of the key, so 1 is not found in "12_5". With one item, all its values
  // count as shared.
  const isShared = ({ id }: Named) => items.every(({ nod }) => nod.split("_").includes(String(id)));
  const same = axes.flatMap(({ options }) => options).filter(isShared);
  const only = items.length === 1 ? items[0] : undefined;
  return {
    attr: only?.nod ?? "",
    subName: only?.name ?? "",
    attr_nums: items.length,
    attr_string: only?.name ?? "",
    attrSameNameStr: same.map(({ name }) => name).join("|"),
    attrSameIdStr: same.map(({ id }) => id).join("_"),
    attrinfo: items,
    isAttrChoose: items.length > 1 ? 1 : 0,
    attrChooseType: attrChoose.length > 1 ? ("double" as const) : ("single" as const),
    attrChoose,
  };
}
