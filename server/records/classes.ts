import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import type { Db } from "../db/database";
import { auxiliaryRights } from "./dictionary";
import { reference, remark, text, type RecordKind } from "./kind";
import { recordVerbs } from "./verbs";

/** Classes in a tree: a list shows one level. */
export const classKind = (table: string, title: string): RecordKind => ({
  table,
  title,
  rights: auxiliaryRights,
  fields: { name: text, data: remark },
  fixed: { pid: reference },
  search: ["data"],
  row: "id, name",
  where: ({ fields }) => [[`pid IS ?`, idOf(fields, "pid")]],
});

/** The way from the top down to a class, itself included. */
export const wayTo = (db: Db, table: string, id: number | null) =>
  db.all<{ id: number; name: string }>(
    `WITH RECURSIVE above (id, pid, name, height) AS (
       SELECT id, pid, name, 0 FROM ${table} WHERE id = ?
       UNION ALL
       SELECT up.id, up.pid, up.name, height + 1 FROM ${table} up JOIN above ON up.id = above.pid
     ) SELECT id, name FROM above ORDER BY height DESC`,
    id,
  );

export function classVerbs(kind: RecordKind) {
  return {
    ...recordVerbs(kind),
    getCrumb: {
      right: "login",
      look: ({ db, fields }) => ({ info: wayTo(db, kind.table, idOf(fields)) }),
    },
  } satisfies Module;
}
