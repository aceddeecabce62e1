/*
 * Offers the verbs that `moneyBillVerbs` builds for "payment".
 */
import { moneyBillVerbs } from "../bills/moneyVerbs";
import type { Answers } from "../calls/call";

export default moneyBillVerbs("payment") satisfies Answers<"payment">;
