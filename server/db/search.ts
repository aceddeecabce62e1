import type { Db, Value } from "./database";
import { initialsOf, soundOf } from "./sound";

const code = (character = "") => character && character.codePointAt(0)!.toString(16);

/**
 * A full-text index knows words; a keyword is any part of a text. So its words are pairs of neighbouring
 * characters, written as codes that no tokenizer takes apart: a part of a text is then a phrase.
 */
function pairsOf(text: string): string[] {
  const characters = [...text];
  return characters.map((character, index) => `${code(character)}x${code(characters[index + 1])}`);
}

const wordsOf = (text: string) =>
  text
    .split("\n")
    .map((line) => pairsOf(line).join(" "))
    .join(" end ");

function phraseOf(keyword: string): string {
  const pairs = pairsOf(keyword.trim().toLowerCase().slice(0, 100));
  return pairs.length === 1 ? `"${pairs[0]}" *` : `"${pairs.slice(0, -1).join(" ")}"`;
}

const indexRow = (db: Db, kind: string, id: number, text: string, isStopped: boolean) =>
  db.run(
    `INSERT OR REPLACE INTO search_${kind} (rowid, active, stopped) VALUES (?, ?, ?)`,
    id,
    isStopped ? "" : wordsOf(text),
    isStopped ? wordsOf(text) : "",
  );

/** The index is made from the table of texts at the first save; a search before that reads the texts. */
const hasIndex = (db: Db, kind: string) => !!db.get("SELECT 1 FROM sqlite_schema WHERE name = ?", `search_${kind}`);

function openIndex(db: Db, kind: string) {
  if (hasIndex(db, kind)) return;
  db.run(
    `CREATE VIRTUAL TABLE search_${kind}
     USING fts5 (active, stopped, content = '', contentless_delete = 1, tokenize = 'ascii', prefix = '3 5')`,
  );
  const rows = db.all<{ id: number; text: string; stopped: number }>("SELECT * FROM search WHERE kind = ?", kind);
  for (const { id, text, stopped } of rows) indexRow(db, kind, id, text, stopped === 1);
}

/** The first text is a record's name, found by pinyin initials too. */
const joined = (texts: (string | null)[]) =>
  [initialsOf(texts[0] ?? ""), ...texts].filter(Boolean).join("\n").toLowerCase();

/** Keeps what a keyword finds a record by; to be called at every save, also when a record is stopped or resumed. */
export function remember(db: Db, kind: string, id: number, texts: (string | null)[], isStopped = false) {
  openIndex(db, kind);
  const text = joined(texts);
  db.run("INSERT OR REPLACE INTO search (kind, id, stopped, text) VALUES (?, ?, ?, ?)", kind, id, +isStopped, text);
  indexRow(db, kind, id, text, isStopped);
  if (sounding.includes(kind)) db.update(kind, id, { sound: soundOf(texts[0] ?? "") });
}

export interface Searched {
  id: number;
  texts: string[];
  isStopped: boolean;
}

/** Keeps other texts of all records of a kind than before. One that was forgotten stays so. */
export function rememberAll(db: Db, kind: string, records: readonly Searched[]) {
  for (const { id, texts, isStopped } of records) {
    db.run("UPDATE search SET text = ?, stopped = ? WHERE kind = ? AND id = ?", joined(texts), +isStopped, kind, id);
  }
  // Made as a whole, the index takes a fraction of the time.
  db.run(`DROP TABLE IF EXISTS search_${kind}`);
  openIndex(db, kind);
}

export function forget(db: Db, kind: string, id: number) {
  openIndex(db, kind);
  db.run("DELETE FROM search WHERE kind = ? AND id = ?", kind, id);
  db.run(`DELETE FROM search_${kind} WHERE rowid = ?`, id);
}

/** Kinds with so many records that the sound of their names is stored. */
const sounding = ["goods", "customer", "supplier"];

/** By which lists sort the names of a kind: its own list, or one whose `column` refers to its records. */
export function nameOrder(kind: string, column?: string) {
  const sound = sounding.includes(kind) ? `${kind}.sound` : `sound(${kind}.name)`;
  return column ? `(SELECT ${sound} FROM ${kind} WHERE id = ${column})` : sound;
}

/** Where the index looks: it keeps the words of stopped records apart. */
function columnOf(isStopped: boolean | undefined) {
  if (isStopped === undefined) return "";
  return isStopped ? "stopped : " : "active : ";
}

/** SQL of the ids that a keyword finds, as `found`. `isStopped` left out finds both. */
export function hits(db: Db, kind: string, keyword: string, isStopped?: boolean): [string, ...Value[]] {
  if (!hasIndex(db, kind)) {
    const sql = "SELECT id AS found FROM search WHERE kind = ? AND instr(text, ?) AND stopped = ifnull(?, stopped)";
    return [sql, kind, keyword.trim().toLowerCase().slice(0, 100), isStopped === undefined ? null : +isStopped];
  }
  const sql = `SELECT rowid AS found FROM search_${kind} WHERE search_${kind} MATCH ?`;
  return [sql, columnOf(isStopped) + phraseOf(keyword)];
}

/** How a text is looked for that nobody writes exactly as it is kept; each finds more than the one before, and slower. */
const ways = {
  whole: (pairs: readonly string[]) => [`"${pairs.join(" ")}"`],
  /** Four neighbouring characters of it. */
  runs: (pairs: readonly string[]) => pairs.slice(2).map((_, at) => `"${pairs.slice(at, at + 3).join(" ")}"`),
  /** More than half of its pairs: two of them lie no further apart than two places. Single ones find too much. */
  pairs: (pairs: readonly string[]) =>
    pairs.flatMap((pair, at) => pairs.slice(at + 1, at + 3).map((other) => `("${pair}" AND "${other}")`)),
};
export type Way = keyof typeof ways;
export const allWays = Object.keys(ways) as Way[];

/** Ids of what is like a text, the best first; stopped records are left out. */
export function alike(
  db: Db,
  kind: string,
  text: string,
  { most, way = "pairs", where }: { most: number; way?: Way; where?: [sql: string, ...values: Value[]] },
): number[] {
  const pairs = pairsOf(text.toLowerCase().slice(0, 40)).slice(0, -1);
  const phrases = pairs.length ? ways[way](pairs) : [];
  if (!phrases.length || !hasIndex(db, kind)) return [];
  const [narrowed = "1", ...values] = where ?? [];
  const sql = `SELECT rowid AS id FROM search_${kind} WHERE search_${kind} MATCH ? AND ${narrowed}
    ORDER BY ${way === "whole" ? "rowid" : "rank"} LIMIT ?`;
  return db.all<{ id: number }>(sql, `active : (${phrases.join(" OR ")})`, ...values, most).map(({ id }) => id);
}
