import { existsSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { StartError } from "../startError";

const hasCode = (error: unknown, ...words: string[]) =>
  error instanceof Error && words.some((word) => error.message.includes(word));

/** Holds the folder for one server until `close`; the lock ends with the process, however that ends. */
export function holdFolder(folder: string): { close: () => void } {
  const lock = new DatabaseSync(join(folder, "running.lock"), { timeout: 0 });
  try {
    lock.exec("BEGIN EXCLUSIVE");
    return lock;
  } catch (error) {
    lock.close();
    if (!hasCode(error, "locked")) throw error;
    throw new StartError(`Another server is running on the data in ${folder}: stop it, or name another DATA_DIR.`);
  }
}

/** Books that went on over a damaged page would be wrong without anybody seeing it. */
export function demandSound(file: string) {
  if (!existsSync(file)) return;
  const damaged = () => new StartError(`${file} is damaged: put back a copy, as the README says.`);
  const db = new DatabaseSync(file);
  try {
    const found = db.prepare("PRAGMA quick_check(1)").get() as { quick_check: string };
    if (found.quick_check !== "ok") throw damaged();
  } catch (error) {
    throw hasCode(error, "not a database", "malformed", "vtable constructor failed") ? damaged() : error;
  } finally {
    db.close();
  }
}
