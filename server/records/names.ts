import type { Named } from "../../contract/named";
import type { Db, Row } from "../db/database";
import type { Call } from "../calls/call";
import { joined, type Condition } from "../calls/lists";
import { isGranted, type GrantKind } from "../calls/grants";

/** {id, name} of the record that a column names, or null. */
export const named = (db: Db, table: string, id: Row[string] | undefined) =>
  (id && db.get<Named>(`SELECT id, name FROM ${table} WHERE id = ?`, id)) || null;

/** The same, for whom that record was granted. */
export const namedFor = ({ db, user }: Pick<Call, "db" | "user">, kind: GrantKind, id: number | null) =>
  id && isGranted(db, user, kind, id) ? named(db, kind === "db_warehouse" ? "warehouse" : kind, id) : null;

export function namesOf(db: Db, table: string, conditions: Condition[] = []): Named[] {
  const { where, values } = joined(conditions);
  return db.all<Named>(`SELECT id, name FROM ${table} ${where} ORDER BY id`, ...values);
}
