import type { Rights } from "../../contract/rights";
import type { Call, Fields } from "../calls/call";
import { idOf, isTime, textOf } from "../calls/fields";
import type { Condition, Filter } from "../calls/lists";
import type { GrantKind } from "../calls/rights";
import type { Tellers } from "../calls/tells";
import type { User } from "../calls/users";
import type { Row, Value } from "../db/database";
import { Refusal } from "../refusal";

type Read = (fields: Fields, name: string) => Value;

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

export const text: Read = (fields, name) => textOf(fields, name, { label: labels[name] }).trim();
export const remark: Read = (fields, name) => textOf(fields, name, { most: 600, label: "备注" });
/** "YYYY-MM-DD", or nothing. */
export const date: Read = (fields, name) => {
  const day = (fields[name] ?? "").slice(0, 10);
  if (day && !isTime(day)) throw new Refusal("日期格式不正确");
  return day;
};
/** The id of another record, or none. */
export const reference: Read = (fields, name) => idOf(fields, name);
export const oneOrTwo: Read = (fields, name) => {
  if (fields[name] !== "1" && fields[name] !== "2") throw new Refusal("类型不正确");
  return Number(fields[name]);
};

export const textFields = (...names: string[]) => Object.fromEntries(names.map((name) => [name, text]));

/** One definition gives a kind of record its list, its loading, its saving and its deleting. */
export interface RecordKind<Shown extends object = Row> {
  table: string;
  /** How messages and the log call it. */
  title: string;
  /** Codes, or "login" for everybody. */
  rights: Record<"add" | "edit" | "del", "login" | Rights>;
  /** Columns that a save writes. An edit leaves alone what it does not send. */
  fields: Record<string, Read>;
  /** Columns written when the record is made, and never again. */
  fixed?: Record<string, Read>;
  /** What a keyword looks through beside the name. */
  search: string[];
  /** Columns of a list row. */
  row: string;
  /** Turns the columns into what the list shows. */
  show?: (row: Shown, write: Tellers, user: User) => object;
  filters?: Record<string, Filter>;
  where?: (call: Call) => Condition[];
  order?: string;
  /** It can be stopped. */
  stops?: true;
  /** One of them can be the default. */
  hasDefault?: true;
  /** Users can be limited to some of its records. */
  grant?: GrantKind;
  /** Where some of its lists have a limit of their own. */
  listGrant?: (fields: Fields) => GrantKind;
  /** What a loaded record carries beside its own columns. */
  load?: (call: Call, record: Row) => object;
  afterSave?: (call: Call, id: number) => void;
  beforeDelete?: (call: Call, id: number) => void;
}

/** Condition for a text that a column contains. */
export const contains = (column: string) => `instr(lower(${column}), lower(?))`;

/** Finds a class and those below it; 0 stands for all, also for what has none. */
export const inClass =
  (column: string, classes: string): Filter =>
  (asked) =>
    asked !== "0" && [
      `${column} IN (
        WITH RECURSIVE below (id) AS (
          SELECT CAST(? AS INTEGER) UNION SELECT ${classes}.id FROM ${classes} JOIN below ON ${classes}.pid = below.id
        ) SELECT id FROM below)`,
      asked,
    ];

/** The name of the record that a column refers to, "" without one. */
export const nameOf = (table: string, column: string) => `ifnull((SELECT name FROM ${table} WHERE id = ${column}), '')`;
