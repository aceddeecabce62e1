import type { Answers } from "../calls/call";
import { goodsDetail, goodsList } from "../reports/byGoods";
import { profitCount } from "../reports/profit";
import { sales } from "../reports/sides";

export default {
  lists: { right: "data_form", read: (call) => goodsList(call, sales) },
  // The tabs show these figures, too, to whoever may see them.
  count: { right: "quiet", read: (call) => profitCount(call, "goods") },
  detail: { right: "data_form", read: (call) => goodsDetail(call, sales) },
} satisfies Answers<"profit_by_goods">;
