/*
 * Reports profit bill by bill. The shared bill report does the listing, the summing and the
 * detail, and `soldBill` tells it what a sale's head adds and by what it can be sorted. The totals
 * take the shared profit count and add the cost noted on the bills themselves.
 */
import { exact } from "../../contract/decimal";
import type { Answers, Call } from "../calls/call";
import { select } from "../calls/lists";
import { tellers } from "../calls/tells";
import { named } from "../records/names";
import { billDetail, billList, ofBill, type OfBill } from "../reports/byBill";
import type { SoldFigures } from "../reports/figures";
import { profitCount } from "../reports/profit";
import { movedRows } from "../reports/selection";
import { sales } from "../reports/sides";

const soldBill = {
  sort: {
    free: { number: ofBill("number") },
    sale: { actual: ofBill("iif(kind = 'reSale', -actual, actual)") },
  },
  // Called once for the request and then for each bill, so the tellers are made only once.
  // `signed` is handed in with each bill.
  head(call) {
    const { money, percent } = tellers(call);
    return (
      { customer, total, discount, cost, actual, money: paid },
      signed,
      { added },
      { grossProfit, totalVolume },
    ) => {
      // The net profit takes in what the bill added to its lines: a gross profit of 30 and 5 added
      // make 35, and with a volume of 100 the rate is 35 of 100.
      const net = exact(grossProfit).plus(added);
      return {
        customerinfo: named(call.db, "customer", customer),
        netProfit: money(net.toFixed(), "profit"),
        netProfitRate: percent(net, totalVolume, "profit"),
        actual: signed(actual, "sale"),
        money: signed(paid, "sale"),
        discount: signed(exact(total).minus(discount).toFixed(), "sale"),
        saleCost: signed(cost, "sale"),
      };
    };
  },
} satisfies OfBill<SoldFigures, { grossProfit: string; totalVolume: string }>;

/** Besides the sums of every report: what the bills added to their lines. */
function count(call: Call) {
  const { from, ...selection } = movedRows(call, "sale", "bill");
  const { where, values } = select(call, { from, ...selection });
  // Each bill's cost counts once, however many of its lines were selected, as joining the lines
  // would repeat it. Returns are taken off: a sale at 50 and a return at 20 give 30. With no bills
  // the sum is 0, not null.
  const { cost } = call.db.get<{ cost: string }>(
    `SELECT decimal(ifnull(sum(iif(kind = 'reSale', -cost, cost)), 0)) AS cost FROM bill
     WHERE id IN (SELECT moved.bill FROM ${from} ${where})`,
    ...values,
  )!;
  return { info: { ...profitCount(call, "bill").info, saleCost: tellers(call).money(cost, "sale") } };
}

export default {
  lists: { right: "data_form", read: (call) => billList(call, sales, soldBill) },
  count: { right: "data_form", read: count },
  detail: { right: "data_form", read: (call) => billDetail(call, sales, ({ totalVolume }) => totalVolume) },
} satisfies Answers<"profit_by_bill">;
