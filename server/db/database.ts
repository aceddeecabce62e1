import { dirname } from "node:path";
import { DatabaseSync, type DatabaseSyncInstance, type StatementSyncInstance } from "@photostructure/sqlite";
import { fromUnits, toUnits } from "./amount";
import { soundOf } from "./sound";
import { climb } from "./steps";

export type Value = string | number | null;
export type Row = Record<string, Value>;

/** Columns declared as AMOUNT_INT hold ten-thousandths; everywhere else such a value is a decimal text. */
const AMOUNT = "AMOUNT_INT";

interface Prepared {
  statement: StatementSyncInstance;
  amounts: string[];
}

/**
 * The company's data. In SQL, a computed amount is read as `decimal(sum(total))`,
 * and a decimal text is compared as `total > units(?)`.
 */
export class Db {
  /** Where the company's files lie beside its data. */
  readonly folder: string;
  private readonly file: DatabaseSyncInstance;
  private readonly statements = new Map<string, Prepared>();
  private readonly insertions = new Map<string, string>();
  private readonly tables = new Map<string, Map<string, string>>();

  constructor(path: string, { readOnly = false } = {}) {
    this.folder = dirname(path);
    this.file = new DatabaseSync(path, { readOnly, timeout: 5000 });
    if (!readOnly) {
      this.file.exec("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
      this.file.exec("PRAGMA wal_autocheckpoint = 8000"); // whose save writes the log back waits for it
      this.file.exec("PRAGMA journal_size_limit = 40000000"); // bytes; as long as the log usually gets
    }
    this.file.function("decimal", { deterministic: true }, fromUnits);
    this.file.function("sound", { deterministic: true }, (name: unknown) => soundOf(String(name)));
    this.file.function("units", { deterministic: true }, toUnits);
    if (!readOnly) climb(this.file);
  }

  all<T = Row>(sql: string, ...values: Value[]): T[] {
    const { statement, amounts } = this.prepare(sql);
    const rows = statement.all(...values) as Row[];
    if (amounts.length) for (const row of rows) readAmounts(row, amounts);
    return rows as T[];
  }

  get<T = Row>(sql: string, ...values: Value[]): T | undefined {
    const { statement, amounts } = this.prepare(sql);
    const row = statement.get(...values) as Row | undefined;
    if (row) readAmounts(row, amounts);
    return row as T | undefined;
  }

  /** The number of rows changed. */
  run(sql: string, ...values: Value[]): number {
    return Number(this.prepare(sql).statement.run(...values).changes);
  }

  /** Gives the new id. A name that is no column of the table throws. */
  insert(table: string, row: Row): number {
    const values = this.writable(table, row);
    return Number(this.prepare(this.insertion(table, Object.keys(row))).statement.run(...values).lastInsertRowid);
  }

  /** The number of rows changed: 0 when there is no such id. */
  update(table: string, id: Value, row: Row): number {
    const values = this.writable(table, row);
    if (!values.length) return 0;
    const changes = Object.keys(row).map((name) => `${quoted(name)} = ?`);
    return this.run(`UPDATE ${table} SET ${changes.join(", ")} WHERE id = ?`, ...values, id);
  }

  /** All or nothing. Inside another transaction it is a part of that one. */
  transaction<T>(work: () => T): T {
    if (this.file.isTransaction) return work();
    this.file.exec("BEGIN");
    try {
      const result = work();
      this.file.exec("COMMIT");
      return result;
    } catch (error) {
      if (this.file.isTransaction) this.file.exec("ROLLBACK");
      throw error;
    }
  }

  /** Sees the data as it is at one moment; whatever writes throws. */
  reading<T>(work: () => T): T {
    this.file.exec("PRAGMA query_only = ON");
    try {
      return this.transaction(work);
    } finally {
      this.file.exec("PRAGMA query_only = OFF");
    }
  }

  /** Counts anew what has grown tenfold since: without knowing how much there is of each, some reports take ten times longer. */
  measure() {
    this.file.exec("PRAGMA optimize = 0x10002");
  }

  close() {
    this.file.exec("PRAGMA wal_checkpoint(TRUNCATE)"); // so that the file alone holds all that was saved
    this.file.close();
  }

  private prepare(sql: string): Prepared {
    let prepared = this.statements.get(sql);
    if (!prepared) {
      const statement = this.file.prepare(sql);
      const amounts = statement.columns().flatMap(({ name, type }) => (type === AMOUNT ? [name] : []));
      prepared = { statement, amounts };
      if (this.statements.size >= 500) this.statements.delete(this.statements.keys().next().value ?? "");
      this.statements.set(sql, prepared);
    }
    return prepared;
  }

  /** Hundreds of rows with the same columns come one after the other: their SQL is written once. */
  private insertion(table: string, names: string[]): string {
    const shape = `${table} ${names.join()}`;
    let sql = this.insertions.get(shape);
    if (!sql) {
      sql = `INSERT INTO ${table} (${names.map(quoted).join(", ")}) VALUES (${names.map(() => "?").join(", ")})`;
      this.insertions.set(shape, sql);
    }
    return sql;
  }

  private writable(table: string, row: Row): Value[] {
    const columns = this.columns(table);
    return Object.entries(row).map(([name, value]) => {
      const type = columns.get(name);
      if (type === undefined) throw new Error(`${table} has no column ${name}`);
      return type === AMOUNT ? toUnits(value) : value;
    });
  }

  private columns(table: string): Map<string, string> {
    let columns = this.tables.get(table);
    if (!columns) {
      const found = this.all<{ name: string; type: string }>("SELECT name, type FROM pragma_table_info(?)", table);
      columns = new Map(found.map(({ name, type }) => [name, type]));
      this.tables.set(table, columns);
    }
    return columns;
  }
}

/** "add" is a word of SQL, too. */
const quoted = (name: string) => `"${name}"`;

/** A record was named that is not there, or one was deleted that others name. */
export const isBrokenLink = (error: unknown) => error instanceof Error && error.message.includes("FOREIGN KEY");

function readAmounts(row: Row, amounts: string[]) {
  for (const name of amounts) row[name] = fromUnits(row[name] as number | null);
}
