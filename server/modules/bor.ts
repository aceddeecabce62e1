/*
 * Takes the answers of bor whole from the shared order verbs.
 */
import { orderVerbs } from "../bills/orderVerbs";
import type { Answers } from "../calls/call";

export default orderVerbs("bor") satisfies Answers<"bor">;
