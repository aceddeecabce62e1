/*
 * Defines records that form a tree through pid, and the verbs for them. A list shows one level or,
 * with a keyword, everything below it; wayTo climbs the other way, from a class to the top.
 */
import type { Named } from "../../contract/named";
import type { Call, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import type { Condition } from "../calls/lists";
import type { Db } from "../db/database";
import { auxiliaryRights } from "./dictionary";
import { inClass, own, reference, remark, text, type RecordKind } from "./kind";
import { recordVerbs } from "./verbs";

type ClassModule = "goods_class" | "customer_class" | "supplier_class";

/** One level of the tree; a search goes through all levels below, too. */
function shownClasses({ fields }: Call, table: ClassModule): Condition {
  // IS and not =, because the top level has no pid and = never matches NULL.
  const pid = idOf(fields, "pid");
  if (!fields.keyword?.trim()) return ["pid IS ?", pid];
  // With 1 > 2 > 3, a search in 1 finds 2 and 3 but not 1 itself, as it compares their pid.
  // Without a pid there is no condition, and the whole tree is searched.
  return pid !== null && inClass("pid", table)(String(pid));
}

/** Classes in a tree. */
export const classKind = <Module extends ClassModule>(table: Module, title: string) =>
  ({
    table,
    title,
    rights: auxiliaryRights,
    fields: { name: text, data: remark },
    fixed: { pid: reference },
    search: ["data"],
    row: own("id", "name"),
    where: (call) => [shownClasses(call, table)],
  }) satisfies RecordKind<ClassModule>;

/** The way from the top down to a class, itself included. */
export const wayTo = (db: Db, table: string, id: number | null) =>
  db.all<Named>(
    `WITH RECURSIVE above (id, pid, name, height) AS (
       SELECT id, pid, name, 0 FROM ${table} WHERE id = ?
       UNION ALL
       SELECT up.id, up.pid, up.name, height + 1 FROM ${table} up JOIN above ON up.id = above.pid
     ) SELECT id, name FROM above ORDER BY height DESC`,
    id,
  );

export function classVerbs<Of extends ClassModule>(kind: RecordKind<Of>) {
  return {
    ...recordVerbs(kind),
    getCrumb: {
      right: "login",
      // Without an id no row matches, and the way is empty.
      look: ({ db, fields }) => ({ info: wayTo(db, kind.table, idOf(fields)) }),
    },
  } satisfies Module;
}
