/*
 * Starts the readers and the writer on the same program and file, and offers them as one object;
 * its close waits until both have closed.
 */
import { Readers } from "./readers";
import type { Keys, Threads } from "./request";
import { Writer } from "./writer";

/** `program` is the built server. */
export function startThreads(program: URL, file: string, keys: Keys) {
  const readers = new Readers(program, file);
  const writer = new Writer(program, file, keys);
  return {
    read: (call) => readers.read(call),
    write: (request) => writer.write(request),
    close: () => Promise.all([readers.close(), writer.close()]),
  } satisfies Threads & { close: () => Promise<unknown> };
}
