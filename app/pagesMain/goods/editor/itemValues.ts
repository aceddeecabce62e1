import { spot } from "@contract/items";
import { reactive } from "vue";
import { keepForm } from "@/trait";
import { unitText, valueAt, type SpotValues, type Draft } from "./draft";
import type { Values } from "./prices";

/** A copy of one price, or of the barcodes, of all items: nothing counts before it is confirmed. */
export function itemValues(draft: Draft, key: keyof SpotValues) {
  const base = draft.shown.unit ?? "";
  const sections = [
    { slot: 0, text: draft.openMultiUnit ? base : "" },
    ...draft.units.map((unit) => ({ slot: unit.slot, text: unitText(unit, base) })),
  ];
  const values: Values = reactive({});
  for (const { slot } of sections) {
    for (const { id } of draft.items) values[spot(slot, id)] = valueAt(draft, key, slot, id);
  }
  keepForm({ values }, values);
  return { sections, values };
}
