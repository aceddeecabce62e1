/*
 * Offers the verbs that `otherVerbs` builds for "otPayment".
 */
import { otherVerbs } from "../bills/otherVerbs";
import type { Answers } from "../calls/call";

export default otherVerbs("otPayment") satisfies Answers<"ot_payment">;
