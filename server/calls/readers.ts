import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { Refusal } from "../refusal";
import type { Answer, Call, FileAnswer } from "./call";
import { findVerb } from "./modules";

type Reply = Answer | FileAnswer;

/** A call without its connection: each thread has its own. */
export type SentCall = Omit<Call, "db">;

/** How an answer comes back from its thread: errors lose their class on the way. */
export type Outcome = { reply: Reply } | { refusal: string; more: Refusal["more"] } | { failure: string };

/** Answers in place. A verb that writes throws here, as it does on a thread. */
export function readHere(call: Call): Reply | Promise<Reply> {
  const verb = findVerb(call.module, call.verb);
  if (verb && "look" in verb) return call.db.reading(() => verb.look(call));
  if (verb && "read" in verb) return call.db.reading(() => verb.read(call));
  throw new Error(`/${call.module}/${call.verb} does not read`);
}

interface Job {
  question: SentCall;
  end: (outcome: Outcome) => void;
}

interface Thread {
  worker: Worker;
  job?: Job;
}

/** Threads with a reading connection each. The first is there from the start, the others come when all are busy. */
export class Readers {
  private readonly threads = new Set<Thread>();
  private readonly waiting: Job[] = [];
  private isClosed = false;

  constructor(
    private readonly program: URL,
    private readonly file: string,
    private readonly most = 3,
  ) {
    this.start();
  }

  async read({ db: _, ...question }: Call): Promise<Reply> {
    const outcome = await new Promise<Outcome>((end) => {
      this.waiting.push({ question, end });
      this.next();
    });
    if ("reply" in outcome) return outcome.reply;
    throw "refusal" in outcome ? new Refusal(outcome.refusal, outcome.more) : new Error(outcome.failure);
  }

  /** Ended in the middle of a question, a thread would take the whole server with it. */
  async close() {
    this.isClosed = true;
    const ends = [...this.threads].map(async ({ worker, job }) => {
      if (job) await once(worker, "message");
      await worker.terminate();
    });
    await Promise.all(ends);
  }

  private next() {
    if (!this.waiting.length || this.isClosed) return;
    const idle = [...this.threads].find(({ job }) => !job) ?? (this.threads.size < this.most && this.start());
    if (!idle) return;
    idle.job = this.waiting.shift()!;
    idle.worker.postMessage(idle.job.question);
  }

  private start(): Thread {
    const thread: Thread = { worker: new Worker(this.program, { workerData: { file: this.file } }) };
    const end = (outcome: Outcome) => {
      const { job } = thread;
      thread.job = undefined;
      job?.end(outcome);
      this.next();
    };
    thread.worker.on("message", end);
    thread.worker.on("error", (error) => console.error(error));
    thread.worker.once("exit", () => {
      this.threads.delete(thread);
      end({ failure: "The reading thread ended" });
    });
    this.threads.add(thread);
    return thread;
  }
}
