import type { StockEntry } from "@contract/replies/goods";
import { EMPTY_BATCH, type BillLine } from "@contract/bills";
import { accAdd } from "../../accCalc";

/** What a line can be taken from: its item, and its batch once one is picked. */
export function stockOf(entries: readonly StockEntry[], { attr, batch }: Pick<BillLine, "attr" | "batch">): number {
  const isItem = Number(attr) !== -1;
  return entries
    .filter((entry) => !isItem || String(entry.attr) === String(attr))
    .filter((entry) => !batch || (entry.batch || EMPTY_BATCH) === batch)
    .reduce((sum, { nums }) => accAdd(sum, nums), 0);
}
