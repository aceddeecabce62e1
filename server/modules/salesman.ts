/*
 * Describes the salesman records and derives their verbs from that description, adding a state
 * reply.
 */
import type { Answers } from "../calls/call";
import { own, remark, text, type RecordKind } from "../records/kind";
import { stateOf } from "../records/state";
import { recordVerbs } from "../records/verbs";

/**
 * Adding hangs on senior_add, while editing and deleting both hang on senior_form.
 */
export const salesman: RecordKind<"salesman"> = {
  table: "salesman",
  title: "业务员",
  rights: { add: "senior_add", edit: "senior_form", del: "senior_form" },
  fields: { name: text, data: remark },
  search: ["data"],
  row: own("id", "name", "data"),
  stopped: "is_stop",
};

export default {
  ...recordVerbs(salesman),
  state: { right: "login", look: (call) => ({ info: stateOf(call, salesman) }) },
} satisfies Answers<"salesman">;
