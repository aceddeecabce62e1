/*
 * Describes the values of an attribute as a record kind and lets recordVerbs turn that into the
 * answers. The parent attribute is held in pid.
 */
import type { Answers } from "../calls/call";
import { forgetUntradedOf } from "../goods/offered";
import { auxiliaryRights } from "../records/dictionary";
import { own, reference, text, type RecordKind } from "../records/kind";
import { recordVerbs } from "../records/verbs";

export const attr: RecordKind<"attr"> = {
  table: "attr",
  title: "属性值",
  rights: auxiliaryRights,
  fields: { name: text },
  fixed: { pid: (fields, name) => reference(fields, name) ?? 0 }, // 0 is refused as an attribute that is gone
  search: [],
  row: own("id", "name"),
  filters: { pid: "pid = ?" },
  // Runs while the value still exists, and passes its id on to forgetUntradedOf.
  beforeDelete: ({ db }, id) => forgetUntradedOf(db, id),
};

export default recordVerbs(attr) satisfies Answers<"attr">;
