/*
 * Takes all its verbs from the maker of money bills.
 */
import { moneyBillVerbs } from "../bills/moneyVerbs";
import type { Answers } from "../calls/call";

export default moneyBillVerbs("store") satisfies Answers<"store">;
