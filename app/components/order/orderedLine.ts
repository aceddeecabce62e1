import type { ListedLine } from "../line-list/lineList";
import type { Cell } from "../report/cells";

/** A line of an order, with how much of it bills have taken. */
export interface OrderedLine extends ListedLine {
  nums_already1: string;
  nums_not1: string;
}

export const orderedCells: readonly Cell<OrderedLine>[] = [
  { label: "已转数量", value: "nums_already1" },
  { label: "未转数量", value: "nums_not1" },
];
