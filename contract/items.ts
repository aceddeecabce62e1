import { exact, type Numeric } from "./decimal";

type Id = string | number;

/** An attribute with all its values; those of one goods are ticked. */
export interface AttributeNode {
  id: Id;
  name: string;
  isChild: number;
  isChildChecked: number;
  childCheckedNums: number;
  child: AttributeValue[];
}
export interface AttributeValue {
  id: Id;
  name: string;
  checked: number;
}

/** Red and small, red and large …: named by the ids of its values, joined by "_". */
export interface Item {
  id: string;
  name: string;
}

/** Where prices and barcodes of a goods stand: slot 0 is its base unit, item "" the whole goods. */
export const spot = (slot: number, item = "") => `${slot} ${item}`;

/** Brings what is told about an attribute's values in line with them. */
export function recount<Node extends AttributeNode>(node: Node): Node {
  node.childCheckedNums = node.child.filter(({ checked }) => checked).length;
  node.isChildChecked = Number(node.childCheckedNums > 0);
  node.isChild = Number(node.child.length > 0);
  return node;
}

const joined = (values: readonly { name: string }[]) => values.map(({ name }) => name).join("|");
const ticked = ({ child }: AttributeNode) => child.filter(({ checked }) => checked);

/** "red|blue,S": the ticked values of each attribute. */
export const totalStrOf = (tree: readonly AttributeNode[]) =>
  tree
    .map((node) => joined(ticked(node)))
    .filter(Boolean)
    .join(",");

interface ItemOrder {
  /** Attributes with several values stand first. */
  isOld: boolean;
  /** An item that is there already: its order holds, else all items would be others and lose what they have. */
  like?: Item;
}

/** One item for every combination of the ticked values. */
export function itemsOf(tree: readonly AttributeNode[], { isOld, like }: ItemOrder): Item[] {
  const used = tree.filter((node) => ticked(node).length);
  const known = like?.id.split("_") ?? [];
  const placeOf = ({ child }: AttributeNode) =>
    known.findIndex((value) => child.some(({ id }) => String(id) === value));
  const isSingle = (node: AttributeNode) => Number(ticked(node).length === 1);
  const isKnown = used.every((node) => placeOf(node) >= 0);
  if (isKnown) used.sort((a, b) => placeOf(a) - placeOf(b));
  else if (isOld) used.sort((a, b) => isSingle(a) - isSingle(b));
  const combined = used.reduce<AttributeValue[][]>(
    (items, node) => items.flatMap((item) => ticked(node).map((value) => [...item, value])),
    [[]],
  );
  return used.length
    ? combined.map((values) => ({ id: values.map(({ id }) => id).join("_"), name: joined(values) }))
    : [];
}

/** "8 ~ 12", or the one figure that all have; nothing where all are 0. */
export function rangeOf(values: readonly Numeric[]): string {
  const figures = values.map(exact);
  const most = figures.reduce((high, value) => (value.gt(high) ? value : high), exact(0));
  const least = figures.reduce((low, value) => (value.lt(low) ? value : low), most);
  if (!least.eq(most)) return `${least.toFixed()} ~ ${most.toFixed()}`;
  return most.eq(0) ? "" : most.toFixed();
}
