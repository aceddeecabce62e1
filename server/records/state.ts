/*
 * Picks the record that a new bill starts with, and offers the calls that stop a record or make it
 * the default. `stateOf` only reads, counting what the caller may use. The two changing calls look
 * the record up first, so one that is missing or not granted is refused before anything is
 * written, and they end with a log entry.
 */
import type { FirstChoice, ListedModule } from "../../contract/replies/records";
import type { Call, Module } from "../calls/call";
import { joined, type Condition } from "../calls/lists";
import { writeLog } from "../calls/log";
import { granted } from "../calls/grants";
import type { RecordKind } from "./kind";
import { namesOf } from "./names";
import { rememberRecord } from "./search";
import { findRecord } from "./verbs";

/** What a new bill fills in by itself, told by `num` 1: the only record there is, else the default one. */
export function stateOf<Of extends ListedModule>(
  call: Call,
  kind: RecordKind<Of>,
  more: Condition[] = [],
): FirstChoice {
  const { db, user, fields } = call;
  const { table, stopped, grant, listGrant = () => grant } = kind;
  const limit = listGrant(fields);
  const usable = [stopped && [`${stopped} = 0`], limit && granted(db, user, limit, "id"), ...more] as Condition[];
  const { where, values } = joined(usable);
  const num = db.get<{ num: number }>(`SELECT count(*) AS num FROM ${table} ${where}`, ...values)?.num ?? 0;
  // Left out for a single record, which is taken whether or not it is the default.
  const isDefault: Condition = num !== 1 && ["is_def = 1"];
  const found = num === 1 || kind.hasDefault ? namesOf(db, table, [...usable, isDefault])[0] : undefined;
  // Three usable records with a default give 1 and that record; without a default they give 3 and
  // an empty object.
  return { num: found ? 1 : num, info: found ?? {} };
}

const flag = (text: string | undefined) => (text === "1" ? 1 : 0);

/** For records that can be stopped, and of which one is the default. */
export function stopVerbs<Of extends ListedModule>(kind: RecordKind<Of>) {
  const { table, title, rights } = kind;
  return {
    changeDef: {
      right: rights.edit,
      run(call) {
        const { id, name } = findRecord(call, kind);
        const is_def = flag(call.fields.is_def);
        // The old default has to go first: run after the update, this would clear the new one as
        // well.
        if (is_def) call.db.run(`UPDATE ${table} SET is_def = 0 WHERE is_def = 1`);
        call.db.update(table, id, { is_def });
        writeLog(call, `${is_def ? "设为" : "取消"}默认${title}【${name}】`);
        return { info: "操作成功" };
      },
    },
    changeStop: {
      right: rights.edit,
      run(call) {
        const { id, name } = findRecord(call, kind);
        const is_stop = flag(call.fields.is_stop);
        call.db.update(table, id, { is_stop });
        // The search keeps its own mark of what is stopped, which would otherwise lag behind the
        // table.
        rememberRecord(call.db, kind, id);
        writeLog(call, `${is_stop ? "停用" : "启用"}${title}【${name}】`);
        return { info: "操作成功" };
      },
    },
    state: { right: "login", look: (call) => ({ info: stateOf(call, kind) }) },
  } satisfies Module;
}
