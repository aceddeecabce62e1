/*
 * Collects the counters of the home page by calling the very lists and reports that they lead to,
 * so a figure and its list follow the same rules. `asking` makes this possible: it keeps the user
 * and database of the call but replaces its fields, and the helpers below build their filters on
 * it. Rights are tested before a list is called, since one refusal would otherwise cost the user
 * the whole page.
 */
import type { GoodsBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { RightCode } from "../../contract/rights";
import { listBills } from "../bills/list";
import type { Answer, Call, Fields } from "../calls/call";
import { now } from "../calls/fields";
import { holds } from "../calls/rights";
import { tellers } from "../calls/tells";
import { moneyIn } from "../modules/account";
import customer from "../modules/customer";
import { profitCount } from "../reports/profit";
import { expiringStock } from "../stock/expiry";
import { stockTotals } from "../stock/query";
import { scarceStock } from "../stock/warnings";

/** The call as the list behind a figure would make it. */
export const asking = (call: Call, fields: Fields = {}): Call => ({ ...call, fields });

/** How many rows that list has, for who may open it. */
function countOf(call: Call, right: RightCode, list: (call: Call) => Answer, fields?: Fields): number {
  // A single row is requested because `count` is what matters. `fields` comes last, so a caller
  // could override that limit.
  return holds(call.user, right) ? (list(asking(call, { limit: "1", ...fields })).count ?? 0) : 0;
}

/**
 * Like `countOf`, but for bills, where the needed right follows from the kind.
 */
function flagged(call: Call, kind: GoodsBillKind, flag: string): number {
  if (!holds(call.user, billRight(kind, "form"))) return 0;
  return listBills(asking(call, { limit: "1", flag }), kind).count ?? 0;
}

/**
 * Both ends lie within the day: 00:00:00 up to 23:59:59.
 */
function today(call: Call): Call {
  const day = now().slice(0, 10);
  return asking(call, { start_time: `${day} 00:00:00`, end_time: `${day} 23:59:59` });
}

/** How today goes, and what waits for somebody: each figure is asked of the list that it opens. */
export function todayCounts(call: Call) {
  const { user } = call;
  const { money, quantity } = tellers(call);
  // No `holds` here: the right is passed along to the report instead.
  const { info: sold } = profitCount(today(call), "goods", "index_sale_form");
  // Called once per status below, and the two counts are added.
  const expiring = (status: string) => countOf(call, "room_add", expiringStock, { status, disZero: "1" });
  return {
    info: {
      sales: sold.sales,
      grosssales: sold.grossProfit,
      numbers: sold.totalBill,
      money: money(holds(user, "index_sale_form") ? moneyIn(today(call)) : 0, "free"),
      roomNums: quantity(holds(user, "room_add") ? stockTotals(asking(call)).amount : 0),
      roomWarningNums: countOf(call, "room_add", scarceStock),
      expWarningNums: expiring("2") + expiring("3"),
      cusNums: countOf(call, "customer_form", customer.lists.read),
      sorFhNums: flagged(call, "sor", "fh"),
      borFhNums: flagged(call, "bor", "sh"),
      saleShNums: flagged(call, "sale", "dsh"),
      sorShNums: flagged(call, "sor", "dsh"),
      purchaseShNums: flagged(call, "purchase", "dsh"),
      borShNums: flagged(call, "bor", "dsh"),
    },
  };
}
