/*
 * Offers the verbs that `otherVerbs` builds for "otGather".
 */
import { otherVerbs } from "../bills/otherVerbs";
import type { Answers } from "../calls/call";

export default otherVerbs("otGather") satisfies Answers<"ot_gather">;
