/*
 * Reports purchases by goods, handing list, totals and detail to the shared reports with the
 * purchase side.
 */
import type { Answers } from "../calls/call";
import { goodsDetail, goodsList } from "../reports/byGoods";
import { purchaseCount } from "../reports/purchaseCount";
import { purchases } from "../reports/sides";

export default {
  lists: { right: "data_form", read: (call) => goodsList(call, purchases) },
  count: { right: "data_form", read: (call) => purchaseCount(call, "goods") },
  detail: { right: "data_form", read: (call) => goodsDetail(call, purchases) },
} satisfies Answers<"purchase_by_goods">;
