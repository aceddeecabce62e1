import { exact } from "../../contract/decimal";
import type { Call } from "../calls/call";
import { tellers } from "../calls/tells";
import { boughtColumns, boughtTexts, soldColumns, soldTexts, type BoughtFigures, type SoldFigures } from "./figures";
import { secondQuantities } from "./goods";
import type { Side } from "./selection";

/** What the reports on one side of the trade say of their sums; everything else is the same for both. */
export interface ReportSide<Sums, Shown = object, ShownBill = object> {
  side: Side;
  columns: string;
  /** For a goods, a warehouse or a partner. */
  texts: (call: Call) => (sums: Sums) => Shown;
  /** For a bill or one of its lines, where what came back stands below zero. */
  billTexts: (call: Call) => (sums: Sums) => ShownBill;
}

const soldBy = (call: Call) => {
  const write = tellers(call);
  const { second } = secondQuantities(call);
  return (sums: SoldFigures) => ({ ...soldTexts(write, sums), totalGoods1: second(sums.nums1) });
};

export const sales = {
  side: "sale",
  columns: soldColumns,
  texts: soldBy,
  billTexts: soldBy,
} satisfies ReportSide<SoldFigures>;

const figures = ["nums", "nums1", "total", "tax", "expense"] as const;
const backs = {
  nums: "backNums",
  nums1: "backNums1",
  total: "backTotal",
  tax: "backTax",
  expense: "backExpense",
} as const;

export const purchases = {
  side: "purchase",
  columns: boughtColumns,
  texts(call) {
    const write = tellers(call);
    const { second } = secondQuantities(call);
    return (sums) => ({
      ...boughtTexts(write, sums),
      totalGoods1: second(sums.nums1),
      backGoods: write.quantity(sums.backNums),
      backGoods1: second(sums.backNums1),
      backPurchases: write.money(exact(sums.backTotal).plus(sums.backExpense).toFixed(), "cost"),
      backRate: write.percent(sums.backNums, sums.nums, "free"),
    });
  },
  billTexts(call) {
    const write = tellers(call);
    const { second } = secondQuantities(call);
    return (sums) => {
      const net = Object.fromEntries(
        figures.map((name) => [name, exact(sums[name]).minus(sums[backs[name]]).toFixed()]),
      ) as Record<(typeof figures)[number], string>;
      return { ...boughtTexts(write, net), totalGoods1: second(net.nums1) };
    };
  },
} satisfies ReportSide<BoughtFigures>;
