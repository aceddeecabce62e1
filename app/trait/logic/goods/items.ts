import type { Axis, GoodsRow } from "@contract/replies/goods";
import type { GoodsItem } from "./selection";

/** Items that share the values of all attributes but the last. */
export interface ItemGroup {
  /** "" where the goods has one attribute only. */
  name: string;
  items: (GoodsItem & { name: string })[];
}

interface Combination {
  ids: (string | number)[];
  names: string[];
}
const combine = (axes: readonly Axis[]) =>
  axes.reduce<Combination[]>(
    (made, { options }) =>
      made.flatMap(({ ids, names }) => options.map(({ id, name }) => ({ ids: [...ids, id], names: [...names, name] }))),
    [{ ids: [], names: [] }],
  );

/** The items that a person chooses from, as the drawer shows them. */
export function itemGroups({ attrChoose = [] }: GoodsRow): ItemGroup[] {
  const last = attrChoose.at(-1);
  if (!last) return [];
  return combine(attrChoose.slice(0, -1)).map(({ ids, names }) => ({
    name: names.join("|"),
    items: last.options.map(({ id, name }) => ({
      id: [...ids, id].join("_"),
      name,
      attrStr: [...names, name].join("|"),
    })),
  }));
}
