import { parentPort } from "node:worker_threads";
import { answer } from "./calls/answer";
import type { Keys } from "./calls/request";
import type { Done, Task } from "./calls/writer";
import { Db } from "./db/database";
import { tidy } from "./upkeep";

const DAY = 86_400_000;

/** The thread of `Writer`: answers in the order in which it is asked; only what waits for something lets others by. */
export function serveWrites(file: string, keys: Keys) {
  const db = new Db(file);
  setInterval(() => tidy(db), DAY);
  parentPort!.on("message", async ({ id, request }: Task) => {
    parentPort!.postMessage({ id, reply: await answer(db, keys, request) } satisfies Done);
  });
}
