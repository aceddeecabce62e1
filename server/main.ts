/*
 * Starts the program, either as the main server or as one of its workers. The main thread creates
 * the server, reports its addresses and closes it on a signal. A worker instead serves reads or
 * writes, depending on the data it was given.
 */
import { fileURLToPath } from "node:url";
import { isMainThread, workerData } from "node:worker_threads";
import type { Keys } from "./calls/request";
import { isOverheard } from "./addresses";
import { serveReads } from "./reader";
import { createServer } from "./server";
import { readStartSettings } from "./startSettings";
import { told } from "./startError";
import { serveWrites } from "./writer";

function fail(error: unknown) {
  console.error(told(error));
  process.exit(1);
}

async function start() {
  // Set before the server is created, because it applies only to files made afterwards: a file
  // asked for with 666 gets 600.
  process.umask(0o077); // the company's data is for its owner's eyes
  const pagesDir = fileURLToPath(new URL("../app", import.meta.url));
  const server = await createServer(readStartSettings(process.env), pagesDir, new URL(import.meta.url));
  console.log(`The company's clock: ${new Date().toTimeString()}`);
  for (const address of server.addresses) console.log(`Open ${address}`);
  if (server.addresses.some(isOverheard)) {
    console.log("Over http, passwords cross the network in the clear: TLS_CERT and TLS_KEY protect them");
  }
  if (server.firstLogin) {
    const { user, password } = server.firstLogin;
    console.log(`Sign in as ${user} with the password ${password}`);
  }
  // Exits with 0 only once closing has finished. The handlers run once, so repeating the same
  // signal ends the process without waiting.
  const stop = () => void server.close().then(() => process.exit(0), fail);
  process.once("SIGINT", stop);
  process.once("SIGTERM", stop);
}

if (isMainThread) {
  start().catch(fail);
} else {
  const { file, keys } = workerData as { file: string; keys?: Keys };
  // Only the writer is handed the keys, so their presence tells the two kinds of worker apart.
  if (keys) serveWrites(file, keys);
  else serveReads(file);
}
