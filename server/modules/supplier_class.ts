/*
 * Builds the supplier classes from the shared class kind and its verbs.
 */
import type { Answers } from "../calls/call";
import { classKind, classVerbs } from "../records/classes";

export const supplierClass = classKind("supplier_class", "供应商分类");

export default classVerbs(supplierClass) satisfies Answers<"supplier_class">;
