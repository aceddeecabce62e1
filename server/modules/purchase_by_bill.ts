/*
 * Reports purchases bill by bill. The shared bill report does the work, and `boughtBill` adds the
 * supplier, the cost and two ways to sort.
 */
import type { Answers } from "../calls/call";
import { named } from "../records/names";
import { billDetail, billList, ofBill, type OfBill } from "../reports/byBill";
import type { BoughtFigures } from "../reports/figures";
import { purchaseCount } from "../reports/purchaseCount";
import { purchases } from "../reports/sides";

const boughtBill = {
  sort: {
    free: { number: ofBill("number") },
    cost: { purchases: "sum(moved.total + moved.other_cost)" },
  },
  // The outer function takes the call once, the inner one each bill. The cost gets its sign from
  // the report's `signed`.
  head:
    ({ db }) =>
    ({ supplier, cost }, signed) => ({
      supplierinfo: named(db, "supplier", supplier),
      purchaseCost: signed(cost, "cost"),
    }),
} satisfies OfBill<BoughtFigures, object>;

export default {
  lists: { right: "data_form", read: (call) => billList(call, purchases, boughtBill) },
  count: { right: "data_form", read: (call) => purchaseCount(call, "bill") },
  detail: { right: "data_form", read: (call) => billDetail(call, purchases, ({ purchases: bought }) => bought) },
} satisfies Answers<"purchase_by_bill">;
