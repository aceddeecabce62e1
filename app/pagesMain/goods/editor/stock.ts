import { div, exact, isGiven, mul, type Numeric } from "@contract/decimal";
import { rangeOf, spot, type Item } from "@contract/items";
import { stockSpot, valueAt, type Draft, type Opening, type Parts, type OpeningRow, type StockKey } from "./draft";
import { isSame, type Values } from "./prices";

const isAbove0 = (value: Numeric) => Number(value) > 0;
const orNone = (value: Numeric) => (Number(value) === 0 ? "" : value);

function takeBuy(entry: Opening, buy: Numeric) {
  entry.price = isAbove0(buy) ? buy : "";
  entry.isFilled = true;
}

/** What a piece costs unless told otherwise. */
export function fillCost(row: OpeningRow, buy: Numeric) {
  if (isAbove0(row.nums) && !isGiven(row.price) && isAbove0(buy)) takeBuy(row, buy);
}

export function typeCost(entry: Opening, price: Numeric) {
  if (isSame(entry.price, price)) return;
  entry.price = price;
  entry.isFilled = false;
}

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
  row.isFilled = false;
}

const buyOf = (draft: Draft, item: string) => (draft.defPrice ? valueAt(draft, "buy", 0, item) : draft.form.buy);

/** Gives every item that has pieces, but no cost, the one it is bought at. */
function fillItemCosts(draft: Draft, warehouse: OpeningRow["id"]) {
  for (const { id } of draft.items) {
    const entry = draft.itemStock[stockSpot(warehouse, id)];
    if (!entry || !isAbove0(entry.nums) || isAbove0(entry.price)) continue;
    const buy = buyOf(draft, id);
    if (isAbove0(buy)) takeBuy(entry, buy);
  }
}

/** The purchase price may have been put right since costs were filled in with it. */
export function followBuy(draft: Draft, toPlaces: (value: number) => number) {
  const { items, itemStock, form } = draft;
  for (const row of draft.stock ?? []) {
    if (!items.length && row.isFilled) {
      takeBuy(row, form.buy);
      sumRow(row, toPlaces);
    }
    const filled = items.filter(({ id }) => itemStock[stockSpot(row.id, id)]?.isFilled);
    for (const { id } of filled) {
      const buy = buyOf(draft, id);
      // An item that has got no price of its own yet is still bought at that of the goods.
      takeBuy(itemStock[stockSpot(row.id, id)]!, isAbove0(buy) ? buy : form.buy);
    }
    if (filled.length) sumItems(row, items, itemStock);
  }
}

/** Takes the quantities or costs that were confirmed for the items of one warehouse. */
export function takeItemStock(draft: Draft, warehouse: OpeningRow["id"], key: StockKey, values: Values) {
  for (const { id } of draft.items) {
    const at = stockSpot(warehouse, id);
    draft.itemStock[at] ??= {};
    const value = values[spot(0, id)];
    if (key === "price") typeCost(draft.itemStock[at], value);
    else draft.itemStock[at].nums = value;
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
