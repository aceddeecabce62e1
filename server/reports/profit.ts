/*
 * Computes the totals block of the reports on sales. The sums come from the same selection of
 * stock rows that the lists use, and net profit then adds what bills' heads added and the other
 * income, and takes off other expense. A reader without the right still gets a complete reply, but
 * with zero sums.
 */
import { exact } from "../../contract/decimal";
import { accountCodes } from "../../contract/ledgers";
import type { RightCode } from "../../contract/rights";
import { ofVisibleBills } from "../bills/bill";
import { among } from "../books/codes";
import type { Call } from "../calls/call";
import { select } from "../calls/lists";
import { holds } from "../calls/rights";
import { tellers } from "../calls/tells";
import { soldColumns, soldTexts, type SoldFigures } from "./figures";
import { secondQuantities } from "./goods";
import { isNarrowed, movedRows, type About } from "./selection";

const { otGather, otPayment } = accountCodes;

/** Other income and expense of the period. The rent is no loss on one customer or one clerk. */
function besides(call: Call) {
  // A narrowed report covers part of the sales, so company-wide income and expense are left out of
  // its net profit.
  if (isNarrowed(call)) return { income: "0", expense: "0" };
  const { where, values } = select(
    { ...call, fields: { start_time: call.fields.start_time, end_time: call.fields.end_time } },
    { from: "book_account", time: "time", where: [[among("type", [otGather, otPayment])], ofVisibleBills(call)] },
  );
  // Payments are summed with their sign turned: an amount of -30 is told as an expense of 30.
  return call.db.get<{ income: string; expense: string }>(
    `SELECT decimal(ifnull(sum(iif(type = ${otGather}, amount, 0)), 0)) AS income,
       decimal(ifnull(-sum(iif(type = ${otPayment}, amount, 0)), 0)) AS expense
     FROM book_account ${where}`,
    ...values,
  )!;
}

/** The sums over everything that a report on sales selects. Who lacks the right is answered with nothing. */
export function profitCount(call: Call, about: About, right: RightCode = "data_form") {
  const { db, user } = call;
  const selection = movedRows(call, "sale", about);
  const isHidden = !holds(user, right);
  // The condition 0 matches no row. An aggregate without grouping still yields one row, whose sums
  // fall back to 0.
  const { where, values } = select(call, { ...selection, where: [...selection.where!, isHidden && ["0"]] });
  const sold = db.get<SoldFigures>(`SELECT ${soldColumns} FROM ${selection.from} ${where}`, ...values)!;
  const { income, expense } = isHidden ? { income: "0", expense: "0" } : besides(call);
  const write = tellers(call);
  const { totalVolume, grossProfit, grossProfitBef, ...texts } = soldTexts(write, sold);
  // Starts from the gross as already written by money, so that text must stay a plain decimal.
  // With gross 9.00, added 1 and nothing else, net is 10.00.
  const net = (gross: string) =>
    write.money(exact(gross).plus(sold.added).plus(income).minus(expense).toFixed(), "profit");
  const info = {
    totalBill: sold.bills,
    totalGoods: texts.totalGoods,
    totalGoods1: secondQuantities(call).second(sold.nums1),
    sales: totalVolume,
    cost: texts.cost,
    grossProfit,
    grossProfitRate: texts.grossProfitRate,
    costBef: texts.costBef,
    grossProfitBef,
    grossProfitRateBef: texts.grossProfitRateBef,
    netProfit: net(grossProfit),
    netProfitBef: net(grossProfitBef),
    otG: write.money(income, "free"),
    otP: write.money(expense, "free"),
  };
  return { info };
}
