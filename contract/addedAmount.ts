import type { BillLine } from "./bills";
import { add, sub } from "./decimal";
import { lineAmount, type LineAmounts } from "./lineAmounts";

type Line = LineAmounts & Pick<BillLine, "goods" | "attr" | "origin" | "originTotal">;

/** What goes beyond the amount that the other bill has. Both are negative for goods that a sale took back. */
function beyond(amount: number, had: number): number {
  if (amount * had <= 0) return amount;
  return Math.abs(amount) > Math.abs(had) ? sub(amount, had) : 0;
}

/**
 * What goods cost that were added to those of the bill that this one was made from, each beyond what that had left of
 * it. What was agreed there does not hold for them: they cost their own price.
 */
export function addedAmount(lines: readonly Line[], places: number): number {
  let added = 0;
  const shared = new Map<string, { amount: number; had: number }>();
  for (const line of lines) {
    const amount = lineAmount(line, places);
    if (!line.origin) {
      added = add(added, amount);
      continue;
    }
    const item = `${line.goods}/${line.attr}`;
    const before = shared.get(item)?.amount ?? 0;
    shared.set(item, { amount: add(before, amount), had: Number(line.originTotal) });
  }
  for (const { amount, had } of shared.values()) added = add(added, beyond(amount, had));
  return added;
}
