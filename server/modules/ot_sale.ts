/*
 * Offers the verbs that `goodsBillVerbs` builds for "otSale".
 */
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Answers } from "../calls/call";

export default goodsBillVerbs("otSale") satisfies Answers<"ot_sale">;
