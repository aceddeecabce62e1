/*
 * Describes supplier records and derives their verbs, with stopping and a default among them. What
 * is owed is not a column of the supplier: lists and the loaded record take it from the books, and
 * a save writes the opening figure there. A loaded supplier shows two balances, the opening entry
 * alone and the whole.
 */
import type { Answers } from "../calls/call";
import { balance, balanceOf } from "../books/books";
import { openArrears, opening } from "../books/openings";
import { basicsRights } from "../records/dictionary";
import { contains, inClass, own, reference, remark, textFields, type RecordKind } from "../records/kind";
import { named } from "../records/names";
import { partnerSearch, partnerTexts } from "../records/partner";
import { stopVerbs } from "../records/state";
import { loadedWith, recordVerbs } from "../records/verbs";

export const supplier: RecordKind<"supplier"> = {
  table: "supplier",
  title: "供应商",
  rights: basicsRights,
  fields: { ...textFields(...partnerTexts), class: reference, data: remark },
  search: partnerSearch,
  row: {
    ...own("id", "name", "contacts", "tel", "is_def", "is_stop"),
    arrears: balanceOf("supplier", "supplier.id"),
  },
  // Formats the arrears only after the query, so the SQL works with the bare figure.
  show: (row, { money }) => ({ ...row, arrears: money(row.arrears, "free") }),
  filters: {
    ...Object.fromEntries(["name", "number", "contacts", "tel", "data"].map((name) => [name, contains(name)])),
    class: inClass("class", "supplier_class"),
  },
  stopped: "is_stop",
  hasDefault: true,
  grant: "supplier",
  // Needs the id, so it runs once the record is stored. A form without begin_arrears leaves the
  // opening as it was, while an empty text is still passed on.
  afterSave({ db, fields }, id) {
    if (fields.begin_arrears !== undefined) openArrears(db, "supplier", id, fields.begin_arrears);
  },
  opening: "supplier",
};

export default {
  ...recordVerbs(supplier),
  ...stopVerbs(supplier),
  getInfo: loadedWith(supplier, ({ db }, { id, class: classId }) => ({
    classInfo: named(db, "supplier_class", classId),
    begin_arrears: balance(db, "supplier", id, [opening.supplier]),
    arrears: balance(db, "supplier", id),
  })),
} satisfies Answers<"supplier">;
