/*
 * Pairs two quantities of a listed order line with their captions, as cells for a report.
 */
import type { ListedLine } from "@contract/replies/listedBills";
import type { Cell } from "../report/cells";

export const orderedCells: readonly Cell<ListedLine>[] = [
  { label: "已转数量", value: "nums_already1" },
  { label: "未转数量", value: "nums_not1" },
];
