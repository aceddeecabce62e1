import type { Numeric } from "@contract/decimal";
import { type Item, spot } from "@contract/items";
import { setAt, valueAt, type Draft, type DraftUnit } from "./draft";
import type { Values } from "./prices";

export const strPadLeft = (value: Numeric, length: number) => String(value ?? "").padStart(length, "0");

const CODE_LENGTH = 8;
/** Of the number of a unit or an item behind the goods' own. */
const TAIL = 3;

/** Makes barcodes of one number: of the base unit and all others, or of one of these alone. */
export function makeCodes(draft: Draft, slot: number, source: { code: Numeric; codeLen?: Numeric }) {
  const length = Math.trunc(Number(source.codeLen)) || CODE_LENGTH;
  const slots = draft.units.map((unit) => unit.slot).filter((other) => !slot || other === slot);
  if (!slot) setAt(draft, "code", strPadLeft(source.code, length), 0);
  for (const other of slots) {
    setAt(draft, "code", strPadLeft(source.code, length - 2) + strPadLeft(other, TAIL), other);
  }
}

/** Numbers all items, unit after unit. */
export function numberItems(values: Values, prefix: string, items: readonly Item[], units: readonly DraftUnit[]) {
  for (const slot of [0, ...units.map((unit) => unit.slot)]) {
    items.forEach(({ id }, index) => {
      values[spot(slot, id)] = prefix + strPadLeft(index + 1 + slot * items.length, TAIL);
    });
  }
}

export function itemCodesText(draft: Draft) {
  const first = draft.items.map(({ id }) => valueAt(draft, "code", 0, id)).find(Boolean);
  return first ? `${first}等` : "";
}
