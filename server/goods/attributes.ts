import type { Db } from "../db/database";
import type { Item } from "./store";

interface Option {
  id: number;
  name: string;
}
interface Axis extends Option {
  options: Option[];
}

const idsOf = ({ nod }: Item) => nod.split("_").map(Number);

/** The attributes whose values the items of a goods combine, in the order of the company's attributes. */
export function axesOf(db: Db, goods: number): Axis[] {
  const values = db.all<Option & { pid: number; title: string }>(
    `SELECT attr.id, attr.name, pid, attribute.name AS title FROM goods_value
     JOIN attr ON attr.id = value JOIN attribute ON attribute.id = pid
     WHERE goods = ? ORDER BY attribute.place, pid DESC, attr.id`,
    goods,
  );
  const axes = new Map<number, Axis>();
  for (const { id, name, pid, title } of values) {
    const axis = axes.get(pid) ?? { id: pid, name: title, options: [] };
    axis.options.push({ id, name });
    axes.set(pid, axis);
  }
  return [...axes.values()];
}

/** How the chooser offers the items of a goods. */
export function itemChoice(db: Db, goods: number, items: Item[]) {
  const axes = items.length ? axesOf(db, goods) : [];
  const attrChoose = axes.filter(({ options }) => options.length > 1);
  const shared = axes.filter(({ options }) => options.length === 1).flatMap(({ options }) => options);
  // In the order in which the items name them, for the application builds their keys from it.
  const same = idsOf(items[0] ?? { nod: "", name: "" }).flatMap((id) => shared.find((value) => value.id === id) ?? []);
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
    attrChooseType: attrChoose.length > 1 ? "double" : "single",
    attrChoose,
  };
}
