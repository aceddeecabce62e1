/*
 * Defines units as a kind of dictionary record and answers the usual record calls for them.
 */
import { dictionaryKind } from "../records/dictionary";
import type { Answers } from "../calls/call";
import { recordVerbs } from "../records/verbs";

export const unit = dictionaryKind("unit", "单位");

export default recordVerbs(unit) satisfies Answers<"unit">;
