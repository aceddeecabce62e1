import type { Module } from "../calls/call";
import { oneOrTwo, remark, text, type RecordKind } from "../records/kind";
import { stateOf } from "../records/state";
import { recordVerbs } from "../records/verbs";

export const gpType: RecordKind = {
  table: "gp_type",
  title: "收支类型",
  rights: { add: "login", edit: "login", del: "login" },
  fields: { name: text, data: remark },
  fixed: { type: oneOrTwo },
  search: ["data"],
  row: "id, name",
  filters: { type: "type = ?" },
  load: (_call, { type }) => ({ type: { nod: type, name: type === 1 ? "收入" : "支出" } }),
};

export default {
  ...recordVerbs(gpType),
  state: {
    right: "login",
    run: (call) => ({ info: stateOf(call, gpType, [["type = ?", call.fields.type ?? ""]]) }),
  },
} satisfies Module;
