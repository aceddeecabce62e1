/*
 * Keeps the types of other income and other expenses in one table, told apart by type: 1 for
 * income, 2 for expenses. The shared record verbs do the work; save and del get a right that
 * depends on the record's type.
 */
import type { Rights } from "../../contract/rights";
import type { Answers, Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { oneOrTwo, own, remark, text, type RecordKind } from "../records/kind";
import { stateOf } from "../records/state";
import { loadedWith, recordVerbs } from "../records/verbs";

export const gpType: RecordKind<"gp_type"> = {
  table: "gp_type",
  title: "收支类型",
  rights: { add: "otgather_", edit: "otgather_", del: "otgather_" },
  fields: { name: text, data: remark },
  fixed: { type: oneOrTwo },
  search: ["data"],
  row: own("id", "name"),
  filters: { type: "type = ?" },
};

/** Only the screens of other income and of other expenses lead here. */
function right({ db, fields }: Call): Rights {
  // The stored type wins over the one sent, so naming another type cannot change which right an
  // existing record needs. Only a record not found goes by the sent type.
  const stored = db.get<{ type: number }>("SELECT type FROM gp_type WHERE id = ?", idOf(fields));
  return String(stored?.type ?? fields.type) === "2" ? "otpayment_" : "otgather_";
}

const verbs = recordVerbs(gpType);

export default {
  ...verbs,
  getInfo: loadedWith(gpType, (_call, { type }) => ({
    type: { nod: Number(type), name: type === 1 ? "收入" : "支出" },
  })),
  save: { ...verbs.save, right },
  del: { ...verbs.del, right },
  state: {
    right: "login",
    look: (call) => ({ info: stateOf(call, gpType, [["type = ?", call.fields.type ?? ""]]) }),
  },
} satisfies Answers<"gp_type">;
