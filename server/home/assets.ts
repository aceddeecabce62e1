/*
 * Adds up money, stock and debts for the home page, each figure taken from the module that keeps
 * it. A part that the user may not see becomes "0" before the sum, so the arithmetic needs no
 * special cases.
 */
import type { Partner } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import type { RightCode } from "../../contract/rights";
import type { Call } from "../calls/call";
import { holds } from "../calls/rights";
import { hides, tellers } from "../calls/tells";
import { countDebts } from "../debts/partners";
import { moneyThere } from "../modules/account";
import { stockTotals } from "../stock/query";
import { asking } from "./today";

/** What the company owns and owes. Who may not see it all sees the parts whose lists he may open. */
export function assets(call: Call) {
  const { user } = call;
  const { money } = tellers(call);
  const seesAll = holds(user, "index_assets_form");
  // `asking` empties the fields, so filters sent with this call do not narrow the figures.
  const of = (right: RightCode, amount: (call: Call) => string) =>
    seesAll || holds(user, right) ? amount(asking(call)) : "0";
  // Hands on the same right that opened the figure: the overall one if held, else that of the
  // single list.
  const owed = (partner: Partner, right: RightCode) =>
    of(right, (whole) => countDebts(whole, partner, seesAll ? "index_assets_form" : right).info.totalArrears);

  const accountAmt = seesAll ? moneyThere(call) : "0";
  const productAmt = hides(user, "cost") ? "0" : of("room_add", (whole) => stockTotals(whole).cost);
  const receiveAmt = owed("customer", "gather_form");
  const repayAmt = owed("supplier", "payment_form");
  const total = exact(accountAmt).plus(productAmt).plus(receiveAmt).minus(repayAmt);
  // Without the overall right the total is shown as 0, though single parts may still appear.
  return {
    info: {
      totalmoney: money(seesAll ? total.toFixed() : 0, "free"),
      accountAmt: money(accountAmt, "free"),
      productAmt: money(productAmt, "cost"),
      receiveAmt: money(receiveAmt, "free"),
      repayAmt: money(repayAmt, "free"),
    },
  };
}
