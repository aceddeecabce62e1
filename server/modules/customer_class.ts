/*
 * Serves the customer_class records through the verbs that classVerbs builds for them.
 */
import type { Answers } from "../calls/call";
import { classKind, classVerbs } from "../records/classes";

export const customerClass = classKind("customer_class", "客户分类");

export default classVerbs(customerClass) satisfies Answers<"customer_class">;
