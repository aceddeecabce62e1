/*
 * Describes the types of income and expense bills as a record kind. Beside the usual verbs, one
 * answer fills both choices of a form, types and accounts.
 */
import type { Answers } from "../calls/call";
import { granted } from "../calls/grants";
import { oneOrTwo, own, remark, text, type RecordKind } from "../records/kind";
import { namesOf } from "../records/names";
import { recordVerbs } from "../records/verbs";

export const costtype: RecordKind<"costtype"> = {
  table: "costtype",
  title: "单据支出类型",
  rights: { add: "otpayment_add", edit: "otpayment_edit", del: "otpayment_del" },
  fields: { name: text, data: remark },
  fixed: { type: oneOrTwo },
  search: ["data"],
  row: own("id", "name", "data"),
  filters: { type: "type = ?" },
};

export default {
  ...recordVerbs(costtype),
  getTypeAccount: {
    right: "login",
    // Accounts that are stopped or not granted to the user are left out. Types are narrowed by the
    // type asked for.
    look: ({ db, user, fields }) => ({
      info: {
        typeList: namesOf(db, "costtype", [["type = ?", fields.type ?? ""]]),
        accountList: namesOf(db, "account", [["is_stop = 0"], granted(db, user, "account", "id")]),
      },
    }),
  },
} satisfies Answers<"costtype">;
