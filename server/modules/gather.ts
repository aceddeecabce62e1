/*
 * Serves gather with the verbs that moneyBillVerbs builds.
 */
import { moneyBillVerbs } from "../bills/moneyVerbs";
import type { Answers } from "../calls/call";

export default moneyBillVerbs("gather") satisfies Answers<"gather">;
