/*
 * Offers the verbs that `goodsBillVerbs` builds for "otPurchase".
 */
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Answers } from "../calls/call";

export default goodsBillVerbs("otPurchase") satisfies Answers<"ot_purchase">;
