/*
 * Turns the description of a kind (table, field readers, rights, hooks) into the calls that list,
 * load, save and delete its records. A save writes the row, runs the kind's hook, renews the
 * search texts and logs, in this order. Edits and deletions find their record through
 * `findRecord`, which also checks the grant. Refusals are thrown, and since they take back what
 * the call wrote, a step may write first and refuse later. `storedVerbs` covers saving and
 * deleting; `recordVerbs` builds on it and adds the list and the loading.
 */
import type { ListedModule, RecordModule, RecordRows, StoredRecord } from "../../contract/replies/records";
import { dropOpening, openingLabel } from "../books/openings";
import type { Answer, Call, Module, Verb } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { writeLog } from "../calls/log";
import { demandGrant, granted, grantNew } from "../calls/grants";
import { tellers } from "../calls/tells";
import { demandNewest } from "../calls/version";
import { toUnits } from "../db/amount";
import { isBrokenLink, type Row } from "../db/database";
import { forget, nameOrder } from "../db/search";
import { Refusal } from "../refusal";
import type { RecordKind, StoredKind } from "./kind";
import { rememberRecord } from "./search";

/**
 * Runs the work and turns a broken reference in the database into a refusal with the given
 * message. Other errors, refusals among them, pass through unchanged.
 */
export function linked<T>(work: () => T, message: string): T {
  try {
    return work();
  } catch (error) {
    throw isBrokenLink(error) ? new Refusal(message) : error;
  }
}

/** The record that the call names, if the caller may use it. */
export function findRecord<Of extends RecordModule>(call: Call, { table, grant }: StoredKind<Of>) {
  const { db, fields, user } = call;
  const id = idOf(fields);
  const record = id && db.get<Row & StoredRecord<Of>>(`SELECT * FROM ${table} WHERE id = ?`, id);
  // A missing id, an unknown one and a record marked as removed all get the same message.
  if (!record || record.removed) throw new Refusal("记录不存在");
  if (grant) demandGrant(db, user, grant, record.id);
  return record;
}

/** Gives a record as its list shows it. */
function rowReader<Of extends ListedModule>(call: Call, { table, row, show }: RecordKind<Of>) {
  const { db, user } = call;
  const write = tellers(call);
  const columns = Object.entries(row).map(([name, from]) => `${from} AS ${name}`);
  return (id: number): RecordRows[Of] => {
    const found = db.get<RecordRows[Of]>(`SELECT ${columns.join()} FROM ${table} WHERE id = ?`, id)!;
    return show ? show(found, write, user) : found;
  };
}

function write<Of extends RecordModule>(call: Call, kind: StoredKind<Of>, more: Row): number {
  const { db, fields, user } = call;
  const { table, grant } = kind;
  const isNew = !idOf(fields);
  // Fields that the call does not carry are left out, so an edit keeps their stored values. An
  // empty text does count as sent.
  const sent = Object.entries(kind.fields).filter(([name]) => fields[name] !== undefined);
  const columns = isNew ? [...sent, ...Object.entries(kind.fixed ?? {})] : sent;
  // `more` is spread last and wins over a field of the same name.
  const row: Row = { ...Object.fromEntries(columns.map(([name, read]) => [name, read(fields, name)])), ...more };
  // A new record needs a name. An edit may leave it out, but may not empty it.
  if (isNew ? !row.name : row.name === "") throw new Refusal("请输入名称");
  if (isNew) {
    const id = db.insert(table, row);
    if (grant) grantNew(db, user, grant, id);
    return id;
  }
  const { id, version } = findRecord(call, kind);
  // Must come before the update, which raises the version that the form is compared with.
  demandNewest(fields, Number(version));
  db.update(table, id, { ...row, version: Number(version) + 1 });
  return id;
}

/** Makes or changes the record that the call carries; `more` are columns that the call does not hold as they are. */
export function saveRecord<Of extends RecordModule>(call: Call, kind: StoredKind<Of>, more: Row = {}) {
  const { db, fields } = call;
  // Covers insert and update alike: a class or shop that does not exist breaks a reference in
  // either.
  const id = linked(() => write(call, kind, more), "所选资料不存在，请重新选择");
  kind.afterSave?.(call, id);
  // After the hook, so that the search also picks up what the hook has stored.
  rememberRecord(db, kind, id);
  // Read back from the table, because an edit need not have sent the name.
  const name = db.get<{ name: string }>(`SELECT name FROM ${kind.table} WHERE id = ?`, id)?.name ?? "";
  writeLog(call, `${idOf(fields) ? "修改" : "新增"}${kind.title}【${name}】`);
  return { id, answer: { info: fields.returnId === "1" ? { id, name } : "保存成功" } as Answer };
}

/** An edit of what has a list also answers with the new row. */
export function saveListed<Of extends ListedModule>(call: Call, kind: RecordKind<Of>, more?: Row) {
  const saved = saveRecord(call, kind, more);
  // The row is read after the save, so it shows the new values. A new record gets no such row.
  if (idOf(call.fields)) saved.answer.newInfo = rowReader(call, kind)(saved.id);
  return saved;
}

/** Loads a record with what is worked out for it. */
export function loadedWith<Of extends ListedModule, More extends object>(
  kind: RecordKind<Of>,
  workOut: (call: Call, record: Row & StoredRecord<Of>) => More,
) {
  function load(call: Call): StoredRecord<Of> & More {
    const record = findRecord(call, kind);
    return { ...record, ...workOut(call, record) };
  }
  return { right: "login", look: (call) => ({ info: load(call) }) } satisfies Verb;
}

/** What others refer to stays. Points and openings are the record's own, but an amount is first set to 0 by hand. */
function deleteUnused<Of extends RecordModule>(call: Call, kind: StoredKind<Of>, id: number) {
  const { db } = call;
  const { table, opening } = kind;
  // The hook and the dropping of the opening come before the deletion, so that rows of the
  // record's own do not count as use by others.
  kind.beforeDelete?.(call, id);
  // With an opening of 50 the row is dropped and the record deleted, then the amount leads to the
  // refusal and both come back. With a bill as well, the deletion fails first and its message is
  // the one shown.
  const opened = opening ? dropOpening(db, opening, id) : "0";
  linked(() => db.run(`DELETE FROM ${table} WHERE id = ?`, id), "已被使用，无法删除");
  // Not before: what is in use would be refused with 0, too. The refusal takes everything back.
  if (opening && toUnits(opened)) throw new Refusal(`请先将${openingLabel(opening)}改为0，再删除`);
  // Reached only when the record is really gone, so a refused deletion leaves its search texts
  // alone.
  forget(db, table, id);
}

/** For records with a list and a loading of their own. */
export function storedVerbs<Of extends RecordModule>(kind: StoredKind<Of>) {
  const { title, rights } = kind;
  return {
    save: {
      // Whether an id is sent decides between the two rights, just as it decides in `write`
      // between update and insert.
      right: ({ fields }) => (idOf(fields) ? rights.edit : rights.add),
      run: (call) => saveRecord(call, kind).answer,
    },
    del: {
      right: rights.del,
      run(call) {
        // The name is taken before the deletion, as the log entry needs it afterwards.
        const { id, name } = findRecord(call, kind);
        deleteUnused(call, kind, id);
        writeLog(call, `删除${title}【${name}】`);
        return { info: "删除成功" };
      },
    },
  } satisfies Module;
}

export function recordVerbs<Of extends ListedModule>(kind: RecordKind<Of>) {
  const { table, grant, listGrant = () => grant } = kind;
  const { save, del } = storedVerbs(kind);
  return {
    lists: {
      right: "login",
      read(call) {
        const read = rowReader(call, kind);
        const limit = listGrant(call.fields);
        // The query selects ids only; `read` then fetches each row of the page. A list row and the
        // `newInfo` of an edit thus come from the same reader and cannot differ in shape.
        return list(
          call,
          {
            columns: `${table}.id`,
            from: table,
            where: [limit && granted(call.db, call.user, limit, `${table}.id`), ...(kind.where?.(call) ?? [])],
            filters: kind.filters,
            stopped: kind.stopped,
            search: { kind: table, id: `${table}.id` },
            sort: { free: { id: "id", name: nameOrder(table), ...("number" in kind.fields && { number: "number" }) } },
            order: kind.order ?? `${table}.id DESC`,
          },
          ({ id }: { id: number }) => read(id),
        );
      },
    },
    getInfo: loadedWith(kind, () => ({})),
    save: { ...save, run: (call) => saveListed(call, kind).answer },
    del,
  } satisfies Module;
}
