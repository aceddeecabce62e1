import type { Answer, Call, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { writeLog } from "../calls/log";
import { demandGrant, granted, grantNew } from "../calls/rights";
import { tellers } from "../calls/tells";
import { isBrokenLink, type Row } from "../db/database";
import { forget, nameOrder, remember } from "../db/search";
import { Refusal } from "../refusal";
import type { RecordKind } from "./kind";

export function linked<T>(work: () => T, message: string): T {
  try {
    return work();
  } catch (error) {
    throw isBrokenLink(error) ? new Refusal(message) : error;
  }
}

/** The record that the call names, if the caller may use it. */
export function findRecord<Shown extends object>(call: Call, { table, grant }: RecordKind<Shown>) {
  const { db, fields, user } = call;
  const id = idOf(fields);
  const record = id && db.get<Row & { id: number; name: string }>(`SELECT * FROM ${table} WHERE id = ?`, id);
  if (!record || record.removed) throw new Refusal("记录不存在");
  if (grant) demandGrant(db, user, grant, record.id);
  return record;
}

/** Gives a record as its list shows it. */
function rowReader<Shown extends object>(call: Call, { table, row, show }: RecordKind<Shown>) {
  const { db, user } = call;
  const write = tellers(call);
  return (id: number) => {
    const found = db.get<Shown>(`SELECT ${row} FROM ${table} WHERE id = ?`, id);
    return found && show ? show(found, write, user) : found;
  };
}

export function rememberRecord<Shown extends object>(db: Call["db"], { table, search }: RecordKind<Shown>, id: number) {
  const record = db.get(`SELECT * FROM ${table} WHERE id = ?`, id);
  if (!record) return;
  const texts = ["name", ...search].map((column) => String(record[column] ?? ""));
  remember(db, table, id, texts, record.is_stop === 1);
}

function write<Shown extends object>(call: Call, kind: RecordKind<Shown>, more: Row): number {
  const { db, fields, user } = call;
  const { table, grant } = kind;
  const isNew = !idOf(fields);
  const sent = Object.entries(kind.fields).filter(([name]) => fields[name] !== undefined);
  const columns = isNew ? [...sent, ...Object.entries(kind.fixed ?? {})] : sent;
  const row: Row = { ...Object.fromEntries(columns.map(([name, read]) => [name, read(fields, name)])), ...more };
  if (isNew ? !row.name : row.name === "") throw new Refusal("请输入名称");
  if (isNew) {
    const id = db.insert(table, row);
    if (grant) grantNew(db, user, grant, id);
    return id;
  }
  const { id, version } = findRecord(call, kind);
  if (fields.version && fields.version !== String(version)) throw new Refusal("资料已被他人修改，请重新打开");
  db.update(table, id, { ...row, version: Number(version) + 1 });
  return id;
}

/** Makes or changes the record that the call carries; `more` are columns that the call does not hold as they are. */
export function saveRecord<Shown extends object>(call: Call, kind: RecordKind<Shown>, more: Row = {}) {
  const { db, fields } = call;
  const id = linked(() => write(call, kind, more), "所选资料不存在，请重新选择");
  kind.afterSave?.(call, id);
  rememberRecord(db, kind, id);
  const name = db.get<{ name: string }>(`SELECT name FROM ${kind.table} WHERE id = ?`, id)?.name ?? "";
  writeLog(call, `${idOf(fields) ? "修改" : "新增"}${kind.title}【${name}】`);
  const answer: Answer = { info: fields.returnId === "1" ? { id, name } : "保存成功" };
  if (idOf(fields)) answer.newInfo = rowReader(call, kind)(id);
  return { id, answer };
}

export function recordVerbs<Shown extends object>(kind: RecordKind<Shown>) {
  const { table, title, rights, grant, listGrant = () => grant } = kind;
  return {
    lists: {
      right: "login",
      read(call) {
        const read = rowReader(call, kind);
        const limit = listGrant(call.fields);
        return list<{ id: number }>(
          call,
          {
            columns: `${table}.id`,
            from: table,
            where: [limit && granted(call.db, call.user, limit, `${table}.id`), ...(kind.where?.(call) ?? [])],
            filters: kind.filters,
            stopped: kind.stops && "is_stop",
            search: { kind: table, id: `${table}.id` },
            sort: { free: { id: "id", name: nameOrder(table), ...("number" in kind.fields && { number: "number" }) } },
            order: kind.order ?? `${table}.id DESC`,
          },
          ({ id }) => read(id),
        );
      },
    },
    getInfo: {
      right: "login",
      look(call) {
        const record = findRecord(call, kind);
        return { info: { ...record, ...kind.load?.(call, record) } };
      },
    },
    save: {
      right: ({ fields }) => (idOf(fields) ? rights.edit : rights.add),
      run: (call) => saveRecord(call, kind).answer,
    },
    del: {
      right: rights.del,
      run(call) {
        const { id, name } = findRecord(call, kind);
        kind.beforeDelete?.(call, id);
        linked(() => call.db.run(`DELETE FROM ${table} WHERE id = ?`, id), "已被使用，无法删除");
        forget(call.db, table, id);
        writeLog(call, `删除${title}【${name}】`);
        return { info: "删除成功" };
      },
    },
  } satisfies Module;
}
