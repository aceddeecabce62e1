import { exact, isGiven, mul, type Numeric } from "@contract/decimal";
import { rangeOf, type Item } from "@contract/items";
import { stockSpot, valueAt, type Draft, type Parts, type OpeningRow } from "./draft";

const isAbove0 = (value: Numeric) => Number(value) > 0;
const orNone = (value: Numeric) => (Number(value) === 0 ? "" : value);

/** What a piece costs unless told otherwise. */
export const fillCost = (row: OpeningRow, buy: Numeric) => {
  if (isAbove0(row.nums) && !isGiven(row.price) && isAbove0(buy)) row.price = buy;
};

/** The amount of a warehouse, for goods without items. A range of costs tells no new amount. */
export function sumRow(row: OpeningRow, toPlaces: (value: number) => number) {
  if (!isGiven(row.nums) || !isGiven(row.price)) row.money = "";
  else if (!Number.isNaN(Number(row.price))) row.money = orNone(toPlaces(mul(row.nums, row.price)));
}

/** What the items of one warehouse come to. */
export function sumItems(row: OpeningRow, items: readonly Item[], itemStock: Parts["itemStock"]) {
  const entries = items.map(({ id }) => itemStock[stockSpot(row.id, id)] ?? {});
  const sum = (values: (typeof entries)[number][], of: (entry: (typeof entries)[number]) => Numeric) =>
    orNone(values.reduce((total, entry) => total.plus(exact(of(entry))), exact(0)).toNumber());
  row.nums = sum(entries, ({ nums }) => nums);
  row.price = rangeOf(entries.map(({ price }) => price).filter(isGiven));
  row.money = sum(entries, ({ nums, price }) => mul(nums, price));
}

/** Gives every item that has pieces, but no cost, the one it is bought at. */
export function fillItemCosts(draft: Draft, warehouse: OpeningRow["id"]) {
  for (const { id } of draft.items) {
    const entry = draft.itemStock[stockSpot(warehouse, id)];
    if (!entry || !isAbove0(entry.nums) || isAbove0(entry.price)) continue;
    const buy = draft.defPrice ? valueAt(draft, "buy", 0, id) : draft.form.buy;
    if (isAbove0(buy)) entry.price = buy;
  }
}

/** The pieces in all warehouses that the user sees. */
export function totalPieces(rows: readonly OpeningRow[], toPlaces: (value: number) => number): Numeric {
  const seen = rows.filter(({ isHide }) => String(isHide) !== "1");
  const total = seen.reduce((sum, { nums }) => sum.plus(exact(nums)), exact(0));
  return total.gt(0) ? toPlaces(total.toNumber()) : "";
}

export const lacksCost = (rows: readonly OpeningRow[]) =>
  rows.some(({ nums, price }) => isGiven(nums) && !isGiven(price));
