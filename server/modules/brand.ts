/*
 * Defines brands as a plain dictionary and derives their verbs from it.
 */
import { dictionaryKind } from "../records/dictionary";
import type { Answers } from "../calls/call";
import { recordVerbs } from "../records/verbs";

export const brand = dictionaryKind("brand", "品牌");

export default recordVerbs(brand) satisfies Answers<"brand">;
