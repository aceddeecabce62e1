import { itemsOf, recount, totalStrOf, type AttributeNode, type AttributeValue } from "@contract/items";
import type { Draft } from "./draft";

const maxMore = 2;
const maxPer = 100;

/** Why no further value of the attribute can be ticked. */
function refuseTick(tree: readonly AttributeNode[], node: AttributeNode): string | undefined {
  const others = tree.filter((other) => other !== node && other.childCheckedNums > 1).length;
  if (others >= maxMore && node.childCheckedNums >= 1) return `最多允许${maxMore}个属性多选，其余属性仅可单选`;
  return node.childCheckedNums >= maxPer ? `最多允许选择${maxPer}个属性值` : undefined;
}

/** Gives why the value was not ticked. */
export function toggle(tree: readonly AttributeNode[], node: AttributeNode, value: AttributeValue): string | undefined {
  const fault = value.checked ? undefined : refuseTick(tree, node);
  if (!fault) value.checked = value.checked ? 0 : 1;
  recount(node);
  return fault;
}

/** 全选 takes as many as it may, 取消 drops all. */
export function toggleAll(tree: readonly AttributeNode[], node: AttributeNode): string | undefined {
  const isOn = node.isChildChecked === 1;
  const faults = node.child.filter(({ checked }) => !!checked === isOn).map((value) => toggle(tree, node, value));
  return faults.findLast(Boolean);
}

/** What an item had stays with it; without items nothing differs by item. */
export function takeAttributes(draft: Draft, tree: AttributeNode[], isOld: boolean) {
  const items = itemsOf(tree, { isOld, like: draft.items[0] });
  Object.assign(draft, { tree, items, totalStr: totalStrOf(tree) });
  if (!items.length) Object.assign(draft, { defPrice: false, defCode: false });
}
