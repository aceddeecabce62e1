import type { Db, Row } from "../db/database";
import { remember, rememberAll, type Searched } from "../db/search";
import type { SearchedKind } from "./kind";

/** What a keyword finds the records of a kind by: all of them, or one. */
function searchedOf(db: Db, { table, search, searchMore, stopped }: SearchedKind, id?: number): Searched[] {
  const only = id === undefined ? "" : "WHERE id = ?";
  const values = id === undefined ? [] : [id];
  const more = new Map<number, string[]>();
  if (searchMore) {
    const sql = `SELECT DISTINCT id, text FROM (${searchMore}) ${only}`;
    for (const row of db.all<{ id: number; text: string }>(sql, ...values)) {
      more.set(row.id, [...(more.get(row.id) ?? []), row.text]);
    }
  }
  const names = ["name", ...search];
  const columns = ["id", ...names, ...(stopped ? [stopped] : [])].map((name) => `${table}."${name}"`);
  return db.all<Row & { id: number }>(`SELECT ${columns.join()} FROM ${table} ${only}`, ...values).map((record) => ({
    id: record.id,
    texts: [...names.map((name) => String(record[name] ?? "")), ...(more.get(record.id) ?? [])],
    isStopped: !!stopped && record[stopped] === 1,
  }));
}

/** To be called whenever something has changed that a keyword finds the record by, or whether it is stopped. */
export function rememberRecord(db: Db, kind: SearchedKind, id: number) {
  for (const { texts, isStopped } of searchedOf(db, kind, id)) remember(db, kind.table, id, texts, isStopped);
}

const definitionOf = ({ search, searchMore, stopped }: SearchedKind) => [...search, searchMore, stopped].join();

/** Where a keyword looks through other texts than before, it finds by them what was saved before, too. */
export function renewSearch(db: Db, kinds: readonly SearchedKind[]) {
  const rows = db.all<{ kind: string; texts: string }>("SELECT kind, texts FROM searched");
  const former = new Map(rows.map(({ kind, texts }) => [kind, texts]));
  const changed = kinds.filter((kind) => former.get(kind.table) !== definitionOf(kind));
  if (!changed.length) return;
  db.transaction(() => {
    for (const kind of changed) {
      rememberAll(db, kind.table, searchedOf(db, kind));
      db.run("INSERT OR REPLACE INTO searched (kind, texts) VALUES (?, ?)", kind.table, definitionOf(kind));
    }
  });
}
