import type { ServerReply } from "../../contract/call";
import type { Answer, Call, FileAnswer } from "./call";

export interface Keys {
  app_key: string;
  app_secret: string;
}

/** A call as it came; who answers it takes its form apart. */
export interface Request {
  /** Behind /api, "/sale/lists". */
  path: string;
  body: Uint8Array;
  /** Content type of the body. */
  type: string | undefined;
  address: string;
  isLink: boolean;
}

export type Reply = ServerReply | FileAnswer;

/** Where calls are answered that would keep others waiting on the main thread. */
export interface Threads {
  /** Only reads. */
  read: (call: Call) => Promise<Answer | FileAnswer>;
  /** Changes data: one call after the other. */
  write: (request: Request) => Promise<Reply>;
}
