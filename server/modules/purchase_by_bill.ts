import type { Module } from "../calls/call";
import { billDetail, billList, ofBill, type OfBill } from "../reports/byBill";
import type { Bought } from "../reports/figures";
import { purchaseCount } from "../reports/purchaseCount";
import { purchases } from "../reports/sides";

const boughtBill: OfBill<Bought> = {
  sort: {
    free: { number: ofBill("number") },
    cost: { purchases: "sum(moved.total + moved.other_cost)" },
  },
  head: () => (bill, signed) => ({ purchaseCost: signed(bill.cost, "cost") }),
};

export default {
  lists: { right: "data_form", read: (call) => billList(call, purchases, boughtBill) },
  count: { right: "data_form", read: (call) => purchaseCount(call, "bill") },
  detail: { right: "data_form", read: (call) => billDetail(call, purchases) },
} satisfies Module;
