import { once } from "node:events";
import { Worker } from "node:worker_threads";
import type { Keys, Reply, Request } from "./request";

export interface Task {
  id: number;
  request: Request;
}
export interface Done {
  id: number;
  reply: Reply;
}

/** The one thread that changes data. What modules remember between calls, they remember there. */
export class Writer {
  private readonly waiting = new Map<number, (reply: Reply) => void>();
  private last = 0;
  /** Should it fail, the whole server ends as it would without threads. */
  private readonly worker: Worker;

  constructor(program: URL, file: string, keys: Keys) {
    this.worker = new Worker(program, { workerData: { file, keys } });
    this.worker.on("message", ({ id, reply }: Done) => {
      this.waiting.get(id)?.(reply);
      this.waiting.delete(id);
    });
  }

  write(request: Request): Promise<Reply> {
    const id = ++this.last;
    return new Promise((end) => {
      this.waiting.set(id, end);
      this.worker.postMessage({ id, request } satisfies Task);
    });
  }

  /** What was asked is still done. */
  async close() {
    while (this.waiting.size) await once(this.worker, "message");
    await this.worker.terminate();
  }
}
