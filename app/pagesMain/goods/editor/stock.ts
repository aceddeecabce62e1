import { div, exact, isGiven, mul, type Numeric } from "@contract/decimal";
import { rangeOf, spot, type Item } from "@contract/items";
import { stockSpot, valueAt, type Draft, type Parts, type OpeningRow, type StockKey } from "./draft";
import type { Values } from "./prices";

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
function fillItemCosts(draft: Draft, warehouse: OpeningRow["id"]) {
  for (const { id } of draft.items) {
    const entry = draft.itemStock[stockSpot(warehouse, id)];
    if (!entry || !isAbove0(entry.nums) || isAbove0(entry.price)) continue;
    const buy = draft.defPrice ? valueAt(draft, "buy", 0, id) : draft.form.buy;
    if (isAbove0(buy)) entry.price = buy;
  }
}

/** Takes the quantities or costs that were confirmed for the items of one warehouse. */
export function takeItemStock(draft: Draft, warehouse: OpeningRow["id"], key: StockKey, values: Values) {
  for (const { id } of draft.items) {
    const at = stockSpot(warehouse, id);
    draft.itemStock[at] ??= {};
    draft.itemStock[at][key] = values[spot(0, id)];
  }
  if (key === "nums") fillItemCosts(draft, warehouse);
  // A goods that loses its items keeps their sums, also when the stock screen was not confirmed after this.
  const row = draft.stock?.find(({ id }) => String(id) === String(warehouse));
  if (row) sumItems(row, draft.items, draft.itemStock);
}

/** What a save books for these warehouses: an entry for each, or for each item in each. */
export function openingEntries({ items, itemStock }: Pick<Draft, "items" | "itemStock">, rows: OpeningRow[] = []) {
  if (items.length) {
    return rows.flatMap((row) =>
      items.map(({ id, name }) => {
        const { nums = 0, price = 0 } = itemStock[stockSpot(row.id, id)] ?? {};
        const total = mul(nums, price);
        return { warehouse: row.id, warehouseName: row.name, attr: id, name, nums, price, total, data: "" };
      }),
    );
  }
  return rows.map((row) => ({
    warehouse: row.id,
    warehouseName: row.name,
    attr: -1,
    nums: row.nums || 0,
    // A goods that lost its items still tells their range of costs.
    price: Number.isNaN(Number(row.price)) ? div(row.money, row.nums) : row.price || 0,
    total: row.money || 0,
    data: "",
  }));
}

/** The pieces that a save books. */
export function openingTotal(draft: Draft, toPlaces: (value: number) => number): Numeric {
  const entries = openingEntries(draft, draft.stock);
  const total = entries.reduce((sum, { nums }) => sum.plus(exact(nums)), exact(0));
  return total.gt(0) ? toPlaces(total.toNumber()) : "";
}

export const lacksCost = (rows: readonly OpeningRow[]) =>
  rows.some(({ nums, price }) => isGiven(nums) && !isGiven(price));
