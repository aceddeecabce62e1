/*
 * Answers for allocation bills with the verbs common to goods bills.
 */
import { goodsBillVerbs } from "../bills/goodsVerbs";
import type { Answers } from "../calls/call";

export default goodsBillVerbs("allocation") satisfies Answers<"allocation">;
