import { each } from "../../contract/each";
import type { ListedModule, RecordModule, RecordRows, Records } from "../../contract/replies/records";
import type { Rights } from "../../contract/rights";
import type { OpenedBook } from "../books/openings";
import type { Call, Fields } from "../calls/call";
import { idOf, isTime, textOf } from "../calls/fields";
import type { Condition, Filter } from "../calls/lists";
import type { GrantKind } from "../calls/grants";
import type { Tellers } from "../calls/tells";
import type { User } from "../calls/users";
import type { Value } from "../db/database";
import { Refusal } from "../refusal";

type Read<As extends Value = Value> = (fields: Fields, name: string) => As;

/** How messages call the fields that most kinds have. */
const labels: Partial<Record<string, string>> = {
  name: "名称",
  number: "编号",
  contacts: "联系人",
  tel: "联系电话",
  add: "地址",
  bank: "开户银行",
  account: "银行账号",
  tax: "税号",
  other: "社交账号",
  email: "邮箱地址",
};

export const text: Read<string> = (fields, name) => textOf(fields, name, { label: labels[name] }).trim();
export const remark: Read<string> = (fields, name) => textOf(fields, name, { most: 600, label: "备注" });
/** "YYYY-MM-DD", or nothing. */
export const date: Read<string> = (fields, name) => {
  const day = (fields[name] ?? "").slice(0, 10);
  if (day && !isTime(day)) throw new Refusal("日期格式不正确");
  return day;
};
/** The id of another record, or none. */
export const reference: Read<number | null> = (fields, name) => idOf(fields, name);
export const oneOrTwo: Read<number> = (fields, name) => {
  if (fields[name] !== "1" && fields[name] !== "2") throw new Refusal("类型不正确");
  return Number(fields[name]);
};

/** The same for several fields. */
export const readAll = <Name extends string, As extends Value>(names: readonly Name[], read: Read<As>) =>
  each(names, () => read);
export const textFields = <Name extends string>(...names: Name[]) => readAll(names, text);
/** Columns that a list shows as they are stored. */
export const own = <Name extends string>(...names: Name[]) => each(names, (name): string => name);

type TextField<Module extends RecordModule> = {
  [Name in keyof Records[Module] & string]: Records[Module][Name] extends string ? Name : never;
}[keyof Records[Module] & string];

/** By what a keyword finds records, beside their names. A start sees that it has changed: `renewSearch`. */
export interface SearchedKind {
  table: string;
  /** Columns. */
  search: readonly string[];
  /** SQL of further texts, each with the record's id. */
  searchMore?: string;
  /** The column that tells whether a record was stopped, where it can be. */
  stopped?: "is_stop" | "productstate";
}

/** How a record is made, changed and deleted. */
export interface StoredKind<Module extends RecordModule> extends SearchedKind {
  /** Named like its module. */
  table: Module;
  /** How messages and the log call it. */
  title: string;
  /** Codes, or "login" for everybody. */
  rights: Record<"add" | "edit" | "del", "login" | Rights>;
  /** Columns that a save writes. An edit leaves alone what it does not send. */
  fields: { [Name in keyof Records[Module]]: Read<Records[Module][Name] & Value> } & Record<string, Read>;
  /** Columns written when the record is made, and never again. */
  fixed?: Record<string, Read>;
  search: readonly TextField<Module>[];
  /** Users can be limited to some of its records. */
  grant?: GrantKind;
  afterSave?: (call: Call, id: number) => void;
  beforeDelete?: (call: Call, id: number) => void;
  /** The book in which it can have an opening: only at 0 does that go with the record. */
  opening?: OpenedBook;
}

/** One definition gives a kind of record its list, its loading, its saving and its deleting. */
export interface RecordKind<Module extends ListedModule> extends StoredKind<Module> {
  /** What a list row is read from. */
  row: { [Name in keyof RecordRows[Module]]: string } & Record<string, string>;
  /** Writes out its figures for who asks. */
  show?: (row: RecordRows[Module], write: Tellers, user: User) => RecordRows[Module];
  filters?: Record<string, Filter>;
  where?: (call: Call) => Condition[];
  order?: string;
  /** One of them can be the default. */
  hasDefault?: true;
  /** Where some of its lists have a limit of their own. */
  listGrant?: (fields: Fields) => GrantKind;
}

/** Condition for a text that a column contains. */
export const contains = (column: string) => `instr(lower(${column}), lower(?))`;

/** Finds a class and those below it; 0 stands for all, also for what has none. */
export const inClass =
  (column: string, classes: string) =>
  (asked: string): Condition =>
    asked !== "0" && [
      `${column} IN (
        WITH RECURSIVE below (id) AS (
          SELECT CAST(? AS INTEGER) UNION SELECT ${classes}.id FROM ${classes} JOIN below ON ${classes}.pid = below.id
        ) SELECT id FROM below)`,
      asked,
    ];

/** The name of the record that a column refers to, "" without one. */
export const nameOf = (table: string, column: string) => `ifnull((SELECT name FROM ${table} WHERE id = ${column}), '')`;
