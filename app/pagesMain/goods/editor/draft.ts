import type { Numeric } from "@contract/decimal";
import { type AttributeNode, type Item, spot } from "@contract/items";
import type { PriceName } from "@contract/prices";
import type { PriceLevel } from "@contract/replies/goods";

export type SpotValues = Partial<Record<PriceName | "code", Numeric>>;

type Id = string | number;

/** A unit beside the base unit, in one of three slots. */
export interface DraftUnit {
  slot: number;
  id: Id;
  name: string;
  /** How many base units it holds. */
  nums: Numeric;
}

/** What lay somewhere before the first bill. */
export interface Opening {
  nums?: Numeric;
  price?: Numeric;
  /** Nobody has typed the cost: it is the purchase price, and goes with it. */
  isFilled?: boolean;
}

/** The opening stock of one warehouse; of a goods with items, the sums of theirs. */
export interface OpeningRow extends Opening {
  id: Id;
  name: string;
  nums: Numeric;
  /** "8 ~ 12" where the items differ. */
  price: Numeric;
  money: Numeric;
}
export type StockKey = "nums" | "price";

/** What belongs to a goods beside its own fields. */
export interface Parts {
  openMultiUnit: boolean;
  units: DraftUnit[];
  /** All attributes with the goods' values ticked; none until they were asked for. */
  tree: AttributeNode[];
  items: Item[];
  /** "red|blue,S" */
  totalStr: string;
  defPrice: boolean;
  defCode: boolean;
  /** Prices and barcodes of items and further units, by `spot`. */
  cells: Record<string, SpotValues>;
  /** Opening stock by warehouse; none until it was entered. */
  stock?: OpeningRow[];
  /** Opening stock by `stockSpot`. */
  itemStock: Record<string, Opening>;
}

/** A goods while it is edited: the editor and the screens that it opens work on this one record. */
export interface Draft extends Parts {
  form: Record<string, string | number | undefined>;
  shown: Record<string, string>;
  levels: PriceLevel[];
}

export const noParts = (): Parts => ({
  openMultiUnit: false,
  units: [],
  tree: [],
  items: [],
  totalStr: "",
  defPrice: false,
  defCode: false,
  cells: {},
  stock: undefined,
  itemStock: {},
});

export const stockSpot = (warehouse: Id, item: string) => `${warehouse} ${item}`;

export const valueAt = (
  { form, cells }: Pick<Draft, "form" | "cells">,
  key: keyof SpotValues,
  slot: number,
  item = "",
) => (slot || item ? cells[spot(slot, item)]?.[key] : form[key]) ?? "";

export function setAt({ form, cells }: Draft, key: keyof SpotValues, value: Numeric, slot: number, item = "") {
  if (!slot && !item) {
    form[key] = value ?? "";
    return;
  }
  const at = spot(slot, item);
  cells[at] ??= {};
  cells[at][key] = value;
}

/** (1箱 = 12瓶) */
export const unitText = ({ name, nums }: Pick<DraftUnit, "name" | "nums">, base: string) =>
  `(1${name} = ${nums}${base})`;
