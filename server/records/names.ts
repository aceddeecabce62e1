import type { Db, Row } from "../db/database";
import { joined, type Condition } from "../calls/lists";

interface Named {
  id: number;
  name: string;
}

/** {id, name} of the record that a column names, or null. */
export const named = (db: Db, table: string, id: Row[string] | undefined) =>
  (id && db.get<Named>(`SELECT id, name FROM ${table} WHERE id = ?`, id)) || null;

export function namesOf(db: Db, table: string, conditions: Condition[] = []): Named[] {
  const { where, values } = joined(conditions);
  return db.all<Named>(`SELECT id, name FROM ${table} ${where} ORDER BY id`, ...values);
}
