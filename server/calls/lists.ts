import type { Value } from "../db/database";
import { hits } from "../db/search";
import { Refusal } from "../refusal";
import type { Answer, Call } from "./call";
import { isTime } from "./fields";
import { hides, type Tells } from "./tells";

/** SQL with its values; anything false filters nothing. */
export type Condition = [sql: string, ...values: Value[]] | false | undefined | "";

/** Condition with one "?" for what is asked, or what makes it. */
export type Filter = string | ((asked: string) => Condition);

export interface Scope {
  /** Tables with their joins. */
  from: string;
  /** Conditions that always hold. */
  where?: Condition[];
  /** By field of the call; a missing or empty one filters nothing. */
  filters?: Record<string, Filter>;
  /** Column that `start_time` and `end_time` bound. */
  time?: string;
  /** Column of stopped records: `is_stop` 1 gives only those, anything else only the others. */
  stopped?: string;
  /** What `keyword` looks through: the kind given to `remember`, and the column of its ids. */
  search?: { kind: string; id: string };
}

/**
 * An order that an index holds. Where many rows match, a page is read along the index: the next one is never far,
 * and sorting them all would take longer.
 */
interface Indexed {
  columns: string[];
  /** The same tables as `from`, beginning with the one of the index. */
  from: string;
}

const MANY = 10_000;

export interface ListQuery extends Scope {
  columns: string;
  /** Column that names one row, where rows are many and columns dear: only those of the page are then worked out. */
  key?: string;
  /** Values of the "?" in `from`. */
  joins?: Value[];
  /** Columns whose rows make one row of the list together, with their HAVING. */
  group?: string;
  /** Order without a wish of the caller; it tells nothing. */
  order: string;
  /** A figure that comes before it, highest first. */
  ranked?: [by: string, tells: Tells];
  /** All rows, where that is known without searching them. */
  count?: () => number | undefined;
  sort?: Sorting;
}

/** Accepted `sortField` → column, by what the order tells: it gives a hidden figure away to the cent. */
export type Sorting = Partial<Record<Tells, Record<string, string | Indexed>>>;

function bound(text: string, rest: string): string {
  if (!isTime(text)) throw new Refusal("时间格式不正确");
  return text + rest.slice(text.length);
}

const filterBy = (filter: Filter, asked = ""): Condition =>
  asked !== "" && (typeof filter === "string" ? [filter, asked] : filter(asked));

/** Rows of a period; an empty bound leaves it open on that side. */
export const between = (column: string, start = "", end = ""): Condition[] => [
  // A time without seconds sorts before its own minute's first second.
  start && [`${column} >= ?`, bound(start, "0000-00-00 00:00:00").replace(/:00$/, "")],
  end && [`${column} <= ?`, bound(end, "0000-00-00 23:59:59")],
];

export const filtered = ({ fields }: Pick<Call, "fields">, filters: Record<string, Filter>): Condition[] =>
  Object.entries(filters).map(([name, filter]) => filterBy(filter, fields[name]));

function conditionsOf(call: Call, wanted: Scope): Condition[] {
  const { fields } = call;
  return [
    ...(wanted.where ?? []),
    ...filtered(call, wanted.filters ?? {}),
    ...(wanted.time ? between(wanted.time, fields.start_time, fields.end_time) : []),
  ];
}

const isStopped = ({ fields }: Call, wanted: Scope) => (wanted.stopped ? fields.is_stop === "1" : undefined);

const stoppedCondition = (call: Call, wanted: Scope): Condition =>
  wanted.stopped && [`${wanted.stopped} = ?`, +(call.fields.is_stop === "1")];

function hitsOf(call: Call, wanted: Scope) {
  const { keyword } = call.fields;
  return wanted.search && keyword?.trim()
    ? hits(call.db, wanted.search.kind, keyword, isStopped(call, wanted))
    : undefined;
}

/** Conditions as one WHERE part, "" without any. */
export function joined(conditions: Condition[]): { where: string; values: Value[] } {
  const used = conditions.filter((condition) => !!condition);
  return {
    where: used.length ? `WHERE ${used.map(([sql]) => `(${sql})`).join(" AND ")}` : "",
    values: used.flatMap(([, ...values]) => values),
  };
}

/** The WHERE part for the call's filters, for lists as for their totals. */
export function select(call: Call, wanted: Scope): { where: string; values: Value[] } {
  const [found, ...values] = hitsOf(call, wanted) ?? [];
  return joined([
    ...conditionsOf(call, wanted),
    stoppedCondition(call, wanted),
    found && [`${wanted.search?.id} IN (${found})`, ...values],
  ]);
}

interface Source {
  from: string;
  /** With the grouping. */
  where: string;
  values: Value[];
  order: string;
  /** All rows, where that is quicker to find out than by counting them. */
  count?: [string, ...Value[]];
}

/**
 * Records that are listed newest first are read in the order of the search table:
 * a page of a broad keyword then ends after its last row instead of after the last hit.
 */
function sourceOf(call: Call, wanted: ListQuery): Source {
  const { from, order, search, joins = [], group } = wanted;
  const found = !group && order === `${search?.id} DESC` && hitsOf(call, wanted);
  if (!found) {
    const { where, values } = select(call, wanted);
    return { from, order, where: group ? `${where} GROUP BY ${group}` : where, values: [...joins, ...values] };
  }
  const [sql, ...searched] = found;
  const conditions = conditionsOf(call, wanted).filter(Boolean);
  const { where, values } = joined([...conditions, stoppedCondition(call, wanted), [`found = ${search?.id}`]]);
  return {
    from: `(${sql}) CROSS JOIN ${from}`,
    order: "found DESC",
    where,
    values: [...searched, ...joins, ...values],
    count: conditions.length ? undefined : [sql, ...searched],
  };
}

const natural = (text: string | undefined, otherwise: number) =>
  /^[1-9]\d{0,8}$/.test(text ?? "") ? Number(text) : otherwise;

/** The order that the caller wishes, or the usual one; `along` are the tables, where an index holds that order. */
function orderOf(
  { user, fields }: Call,
  { sort = {}, ranked }: ListQuery,
  last: string,
): { order: string; along?: string } {
  const usual = ranked && !hides(user, ranked[1]) ? `${ranked[0]} DESC, ${last}` : last;
  const { sortField = "", sortType } = fields;
  const seen = Object.entries(sort).filter(([tells]) => !hides(user, tells as Tells));
  const wish = seen.find(([, columns]) => Object.hasOwn(columns, sortField))?.[1][sortField];
  if (!wish || (sortType !== "asc" && sortType !== "desc")) return { order: usual };
  if (typeof wish === "string") return { order: `${wish} ${sortType}, ${usual}` };
  return { order: wish.columns.map((column) => `${column} ${sortType}`).join(", "), along: wish.from };
}

/** One page and the number of all rows. `shape` turns a row into what the list shows. */
export function list<Row = Record<string, Value>, Shown = unknown>(
  call: Call,
  wanted: ListQuery,
  shape: (row: Row) => Shown = (row) => row as unknown as Shown,
): Answer & { info: Shown[]; count: number } {
  const { from, where, values, order: usual, count } = sourceOf(call, wanted);
  const { order, along } = orderOf(call, wanted, usual);
  const { page, limit } = call.fields;
  const size = Math.min(natural(limit, 30), 1000);
  const offset = (natural(page, 1) - 1) * size;
  const countAll = () => {
    const known = wanted.count?.();
    if (known !== undefined) return known;
    // The limit keeps the inner query apart: only so are outer joins left out that no condition needs.
    const [sql, ...counted] = count ?? [`SELECT 1 FROM ${from} ${where} LIMIT -1`, ...values];
    return call.db.get<{ count: number }>(`SELECT count(*) AS count FROM (${sql})`, ...counted)?.count ?? 0;
  };
  const all = along ? countAll() : undefined;
  const tables = along && all! > MANY ? along : from;
  const pageOf = <T>(columns: string) =>
    call.db.all<T>(
      `SELECT ${columns} FROM ${tables} ${where} ORDER BY ${order} LIMIT ? OFFSET ?`,
      ...values,
      size,
      offset,
    );
  const rowOf = `SELECT ${wanted.columns} FROM ${wanted.from} WHERE ${wanted.key} = ?`;
  const rows = wanted.key
    ? pageOf<{ key: Value }>(`${wanted.key} AS key`).map(({ key }) => call.db.get<Row>(rowOf, key)!)
    : pageOf<Row>(wanted.columns);
  // The last page tells the number of all rows without a second search.
  const isLast = rows.length < size && (rows.length > 0 || offset === 0);
  return { info: rows.map(shape), count: all ?? (isLast ? offset + rows.length : countAll()) };
}
