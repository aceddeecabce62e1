import { div, isGiven, mul, sub, type Numeric } from "@contract/decimal";
import { rangeOf, spot } from "@contract/items";
import { priceNames, type PriceName } from "@contract/prices";
import type { PriceLevel } from "@contract/replies/goods";
import { setAt, valueAt, type Draft, type DraftUnit } from "./draft";

const levelPrice = (sell: Numeric, { percent }: PriceLevel) => div(mul(sell, percent), 100);
/** A field that is left without typing tells its old value again: that changes nothing. */
export const isSame = (a: Numeric, b: Numeric) => String(a ?? "") === String(b ?? "");

function flow(draft: Draft, key: PriceName, price: Numeric) {
  setAt(draft, key, price, 0);
  for (const { slot, nums } of draft.units) if (isGiven(nums)) setAt(draft, key, mul(price, nums), slot);
}

/** A typed price of the base unit flows into the other units, the wholesale price into the levels before. */
export function setBasePrice(draft: Draft, key: PriceName, value: Numeric) {
  if (isSame(draft.form[key], value)) return;
  flow(draft, key, value);
  if (key === "sell") for (const level of draft.levels) flow(draft, level.pName, levelPrice(value, level));
}

/** The levels of a unit, or of an item in it, follow its own wholesale price. */
function setLevels(draft: Draft, sell: Numeric, slot: number, item?: string) {
  for (const level of draft.levels) setAt(draft, level.pName, levelPrice(sell, level), slot, item);
}

/** A typed price of another unit is its own. */
export function setUnitPrice(draft: Draft, key: PriceName, value: Numeric, slot: number) {
  if (isSame(valueAt(draft, key, slot), value)) return;
  setAt(draft, key, value, slot);
  if (key === "sell") setLevels(draft, value, slot);
}

/** The levels may arrive when wholesale prices have been typed already. */
export function takeLevels(draft: Draft, levels: PriceLevel[]) {
  draft.levels = levels;
  if (!isGiven(draft.form.sell)) return;
  const slots = [0, ...draft.units.map((unit) => unit.slot)];
  for (const level of levels.filter(({ pName }) => !isGiven(draft.form[pName]))) {
    for (const slot of slots) {
      const sell = valueAt(draft, "sell", slot);
      if (isGiven(sell)) setAt(draft, level.pName, levelPrice(sell, level), slot);
    }
  }
}

/**
 * A unit holds another quantity than was thought. Prices that are still those of the old one were worked out from it, and
 * follow; any other was agreed for the unit as it is.
 */
export function followRatio(draft: Draft, { slot, nums }: DraftUnit, before: Numeric) {
  if (sub(nums, before) === 0) return;
  for (const item of ["", ...draft.items.map(({ id }) => id)]) {
    for (const key of priceNames) {
      const price = valueAt(draft, key, slot, item);
      if (!isGiven(price)) continue;
      const ofOne = valueAt(draft, key, 0, item);
      if (sub(price, mul(ofOne, before)) === 0) setAt(draft, key, mul(ofOne, nums), slot, item);
    }
  }
}

/** One price of each item in each unit, by `spot`. */
export type Values = Record<string, Numeric>;

/** The same for one item. */
export function setItemPrice(values: Values, units: readonly DraftUnit[], item: string, value: Numeric) {
  if (isSame(values[spot(0, item)], value)) return;
  values[spot(0, item)] = value;
  for (const { slot, nums } of units) values[spot(slot, item)] = mul(value, nums);
}

/** Takes what was entered for one price; the levels of the items follow their wholesale price anew. */
export function takeItemPrices(draft: Draft, key: PriceName, values: Values) {
  for (const slot of [0, ...draft.units.map((unit) => unit.slot)]) {
    for (const { id } of draft.items) {
      const value = values[spot(slot, id)];
      setAt(draft, key, slot ? value : Number(value || 0), slot, id);
      if (key === "sell") setLevels(draft, value, slot, id);
    }
  }
}

export const itemPricesText = (draft: Draft, key: PriceName) =>
  rangeOf(draft.items.map(({ id }) => valueAt(draft, key, 0, id)));
