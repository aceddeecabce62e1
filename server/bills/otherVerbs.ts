/*
 * Builds the calls for one kind of other money bill: the shared verbs, with a getInfo that loads
 * this kind of head, and two sums over the list. Both sums filter through the same select, so for
 * equal fields the slices of the chart add up to the money of the count.
 */
import type { MoneyBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { Module } from "../calls/call";
import { select } from "../calls/lists";
import { tellers } from "../calls/tells";
import { loadingBill, moneyBills, moneyBillVerbs } from "./moneyVerbs";
import { loadOtherBill } from "./otherHead";

/** Other income and other expenses: their list also tells its sums, in all and by what they are for. */
export function otherVerbs(kind: MoneyBillKind) {
  const right = billRight(kind, "form");
  return {
    ...moneyBillVerbs(kind),
    getInfo: loadingBill(kind, loadOtherBill),
    count: {
      right,
      read(call) {
        const { where, values } = select(call, moneyBills(call, kind));
        // Without GROUP BY there is one row even where no bill matches; its sum is null then,
        // which ifnull makes 0.
        const sums = call.db.get<{ nums: number; money: string }>(
          `SELECT count(*) AS nums, decimal(ifnull(sum(total), 0)) AS money FROM bill ${where}`,
          ...values,
        )!;
        return { info: { nums: sums.nums, money: tellers(call).money(sums.money, "free") } };
      },
    },
    chart: {
      right,
      read(call) {
        const { where, values } = select(call, moneyBills(call, kind));
        const { money } = tellers(call);
        // Sorted by the sum itself, since the selected value is text, in which 9 would come before
        // 10.
        const data = call.db.all<{ name: string; value: string }>(
          `SELECT (SELECT name FROM gp_type WHERE id = bill.gp_type) AS name, decimal(sum(total)) AS value
           FROM bill ${where} GROUP BY gp_type ORDER BY sum(total) DESC`,
          ...values,
        );
        return { info: { data: data.map(({ name, value }) => ({ name, value: money(value, "free") })) } };
      },
    },
  } satisfies Module;
}
