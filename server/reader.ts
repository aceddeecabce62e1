import { parentPort, workerData } from "node:worker_threads";
import { readHere, type Outcome, type Question } from "./calls/readers";
import { Db } from "./db/database";
import { Refusal } from "./refusal";

function answer(db: Db, question: Question): Outcome {
  try {
    return { reply: readHere({ ...question, db }) };
  } catch (error) {
    if (error instanceof Refusal) return { refusal: error.message, more: error.more };
    return { failure: error instanceof Error ? (error.stack ?? error.message) : String(error) };
  }
}

/** One thread of `Readers`: answers one question after the other. */
export function serveReads() {
  const db = new Db(workerData as string, { readOnly: true });
  parentPort!.on("message", (question: Question) => parentPort!.postMessage(answer(db, question)));
}
