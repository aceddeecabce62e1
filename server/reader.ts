/*
 * Runs in a worker thread: opens the database read-only once, then answers each message with a
 * reply, a refusal or a failure.
 */
import { parentPort } from "node:worker_threads";
import { readHere, type Outcome, type SentCall } from "./calls/readers";
import { Db } from "./db/database";
import { Refusal } from "./refusal";

async function answer(db: Db, question: SentCall): Promise<Outcome> {
  try {
    return { reply: await readHere({ ...question, db }) };
  } catch (error) {
    // Posting between threads strips an error of its own class, so a refusal travels as plain
    // fields.
    if (error instanceof Refusal) return { refusal: error.message, more: error.more };
    return { failure: error instanceof Error ? (error.stack ?? error.message) : String(error) };
  }
}

/** One thread of `Readers`: answers one question after the other. */
export function serveReads(file: string) {
  const db = new Db(file, { readOnly: true });
  parentPort!.on("message", async (question: SentCall) => parentPort!.postMessage(await answer(db, question)));
}
