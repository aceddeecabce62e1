import type { Call } from "../calls/call";
import { select } from "../calls/lists";
import type { BoughtFigures } from "./figures";
import { movedRows } from "./selection";
import { purchases } from "./sides";

/** By goods, what was bought stands apart from what went back; by bill, returns are rows below zero. */
export function purchaseCount(call: Call, about: "goods" | "bill") {
  const { from, ...selection } = movedRows(call, "purchase", about);
  const { where, values } = select(call, { from, ...selection });
  const sums = call.db.get<BoughtFigures>(`SELECT ${purchases.columns} FROM ${from} ${where}`, ...values)!;
  const write = about === "bill" ? purchases.billTexts : purchases.texts;
  const { totalGoods, totalGoods1, purchases: all, totalNoCost, otherCost } = write(call)(sums);
  return { info: { totalBill: sums.bills, totalGoods, totalGoods1, purchases: all, totalNoCost, otherCost } };
}
