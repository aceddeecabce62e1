import type { Module } from "../calls/call";
import { balance, balanceOf } from "../books/books";
import { accountOpenings, clearAccountOpening, openAccount } from "../books/openings";
import { basicsRights } from "../records/dictionary";
import { date, remark, text, type RecordKind } from "../records/kind";
import { stopVerbs } from "../records/state";
import { recordVerbs } from "../records/verbs";

export const account: RecordKind<{ balance: string }> = {
  table: "account",
  title: "结算账户",
  rights: basicsRights,
  fields: { name: text, number: text, createtime: date, data: remark },
  search: ["number", "data"],
  row: `id, name, number, is_def, is_stop, ${balanceOf("account", "account.id")} AS balance`,
  show: (row, { money }) => ({ ...row, balance: money(row.balance) }),
  stops: true,
  hasDefault: true,
  grant: () => "account",
  load: ({ db }, { id }) => ({ initial: balance(db, "account", Number(id), accountOpenings) }),
  afterSave({ db, fields, user }, id) {
    if (fields.initial !== undefined) openAccount(db, user, id, fields.initial);
  },
  beforeDelete: ({ db }, id) => clearAccountOpening(db, id),
};

export default { ...recordVerbs(account), ...stopVerbs(account) } satisfies Module;
