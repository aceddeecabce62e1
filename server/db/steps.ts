/*
 * Runs the numbered SQL files that the database has not had yet; user_version counts the steps
 * already done, so a second run changes nothing.
 */
import type { DatabaseSyncInstance } from "@photostructure/sqlite";
import { StartError } from "../startError";

const files = import.meta.glob<string>("./steps/*.sql", { query: "?raw", import: "default", eager: true });
/**
 * Paths sort as text, so 10 comes before 2 unless the numbers are padded, and climb would then
 * throw.
 */
const steps = Object.keys(files)
  .sort()
  .map((file) => ({ number: Number(/(\d+)\.sql$/.exec(file)?.[1]), sql: files[file] ?? "" }));

/** Brings the tables up to date, one transaction a step. */
export function climb(db: DatabaseSyncInstance) {
  steps.forEach(({ number }, index) => {
    if (number !== index + 1) throw new Error(`Step ${index + 1} of the database is missing`);
  });
  const { user_version: reached } = db.prepare("PRAGMA user_version").get() as { user_version: number };
  if (reached > steps.length) throw new StartError("The data was written by a newer version of this program.");
  for (const { number, sql } of steps.slice(reached)) {
    db.exec("BEGIN IMMEDIATE");
    try {
      db.exec(sql);
      // The number is part of the transaction, so a failed step leaves it as it was and the step
      // runs again next time.
      db.exec(`PRAGMA user_version = ${number}`);
      db.exec("COMMIT");
    } catch (error) {
      db.exec("ROLLBACK");
      throw error;
    }
  }
}
