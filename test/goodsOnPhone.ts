import { takeAttributes } from "../app/pagesMain/goods/editor/attributes";
import { noParts, setAt, stockSpot, type Draft } from "../app/pagesMain/goods/editor/draft";
import { packGoods, unpackGoods } from "../app/pagesMain/goods/editor/pack";
import { recount, type AttributeNode } from "../contract/items";
import type { GoodsInfo } from "../contract/replies/goods";
import type { Ask } from "./client";

/** Ticks just these values, as 辅助属性 does when it is confirmed. */
export function tick(draft: Draft, values: readonly number[]) {
  for (const node of draft.tree) {
    for (const value of node.child) value.checked = Number(values.includes(Number(value.id)));
    recount(node);
  }
  takeAttributes(draft, draft.tree, false);
}

/** Enters what lies in a warehouse at first; a goods without items has the only item "". */
export function enterOpening(draft: Draft, warehouse: number, pieces: Record<string, number>, price: number) {
  const nums = Object.values(pieces).reduce((sum, each) => sum + each, 0);
  draft.stock = [{ id: warehouse, name: "", nums, price, money: nums * price }];
  for (const [item, each] of Object.entries(pieces)) {
    if (item) draft.itemStock[stockSpot(warehouse, item)] = { nums: each, price };
  }
}

/** Gives an item a barcode of its own. */
export function codeItem(draft: Draft, item: string | number, code: string) {
  draft.defCode = true;
  setAt(draft, "code", code, 0, String(item));
}

/** The editor of goods, for a hand that changes its draft. */
export function goodsEditor(ask: Ask) {
  const save = (draft: Draft) => {
    const fields = { ...draft.form, ...packGoods(draft) };
    return ask("/goods/save", fields as Record<string, string | number>);
  };
  return {
    async make(form: Draft["form"], change: (draft: Draft) => unknown) {
      const tree = (await ask("/attribute/treeLists")).info as AttributeNode[];
      const draft: Draft = { ...noParts(), tree, form: { id: "", ...form }, shown: {}, levels: [] };
      change(draft);
      return save(draft);
    },
    async edit(id: number, change: (draft: Draft) => unknown) {
      const { form, shown, parts } = unpackGoods((await ask("/goods/getInfo", { id })).info as GoodsInfo);
      const draft: Draft = { ...parts, form, shown, levels: [] };
      change(draft);
      return save(draft);
    },
  };
}
