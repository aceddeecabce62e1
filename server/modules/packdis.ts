/*
 * Offers the goods bill verbs for "packdis", and `pullCost` beside them.
 */
import { goodsBillVerbs } from "../bills/goodsVerbs";
import { pullCost } from "../bills/pullCost";
import type { Answers } from "../calls/call";

export default {
  ...goodsBillVerbs("packdis"),
  pullCost: { right: "packdis_add / packdis_edit", read: pullCost },
} satisfies Answers<"packdis">;
