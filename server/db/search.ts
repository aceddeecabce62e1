import { pinyin } from "pinyin-pro";
import type { Db, Value } from "./database";

const initialsOf = (name: string) => pinyin(name, { pattern: "first", toneType: "none", type: "array" }).join("");

/**
 * Keeps what a keyword finds a record by; to be called at every save, also when a record is stopped or resumed.
 * The first text is its name, found by pinyin initials too.
 */
export function remember(db: Db, kind: string, id: number, texts: (string | null)[], isStopped = false) {
  const text = [initialsOf(texts[0] ?? ""), ...texts].filter(Boolean).join("\n").toLowerCase();
  db.run("INSERT OR REPLACE INTO search (kind, id, stopped, text) VALUES (?, ?, ?, ?)", kind, id, +isStopped, text);
}

export const forget = (db: Db, kind: string, id: number) =>
  db.run("DELETE FROM search WHERE kind = ? AND id = ?", kind, id);

/** SQL of the ids that a keyword finds, as `found`. `isStopped` left out finds both. */
export function hits(kind: string, keyword: string, isStopped?: boolean): [string, ...Value[]] {
  const text = keyword.trim().toLowerCase();
  return isStopped === undefined
    ? ["SELECT id AS found FROM search WHERE kind = ? AND instr(text, ?)", kind, text]
    : ["SELECT id AS found FROM search WHERE kind = ? AND stopped = ? AND instr(text, ?)", kind, +isStopped, text];
}
