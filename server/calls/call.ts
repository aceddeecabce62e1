import type { AnswersOf } from "../../contract/replies";
import type { Rights } from "../../contract/rights";
import type { Db } from "../db/database";
import type { SharedStatement } from "../shares";
import type { User } from "./users";

export type Fields = Partial<Record<string, string>>;

export interface Call {
  module: string;
  verb: string;
  fields: Fields;
  /** What was uploaded with the fields, by the name of its part. Not covered by the signature. */
  files?: Partial<Record<string, Uint8Array>>;
  /** `nobody` on an open path. */
  user: User;
  /** What a shared code opens, where its viewing token stands in place of a login. */
  shared?: SharedStatement;
  db: Db;
  /** Network address of the caller. */
  address: string;
}

export interface Answer {
  /** Never undefined: a success without it reads as a failure. */
  info: string | number | object | null;
  count?: number;
  /** After an edit: the saved row as its list shows it. */
  newInfo?: unknown;
  extInfo?: Record<string, unknown>;
}

export interface FileAnswer {
  file: Uint8Array<ArrayBuffer> | string;
  /** Content type. */
  type: string;
  /** Under which the browser saves it; without one it is shown. */
  name?: string;
  /** What a page may run: the text of each of its scripts. */
  scripts?: string[];
}

/**
 * "open": no login. "login": any user. "quiet": any user, and what he may not see is 0. "owner": nobody else. Else the
 * codes he needs.
 */
export type Demand = "open" | "login" | "quiet" | "owner" | Rights;
type Right = Demand | ((call: Call) => Demand);

interface Access {
  right: Right;
  /** Also answers a signed GET link. Only for what changes nothing. */
  link?: true;
  /** Also answers the viewing token of a shared code. */
  forViewers?: true;
  /** The id of who asks, where something else stands in place of a login. */
  asker?: (fields: Fields) => number;
  /** Bytes that a signed-in user may post, where the usual limit is too low. */
  most?: number;
}

export type Verb = Access &
  (
    | {
        /** Changes something, in one transaction that is taken back when it throws. */
        run: (call: Call) => Answer | FileAnswer;
      }
    | {
        /** Only reads, and takes a moment: answered at once, whatever is being saved. */
        look: (call: Call) => Answer;
      }
    | {
        /**
         * Only reads, on a thread of its own: for lists, reports and files, which may take long and keep nobody waiting. What a
         * file needs is read before the first wait.
         */
        read: (call: Call) => Answer | FileAnswer | Promise<FileAnswer>;
      }
    | {
        /** For work that waits; opens its own `db.transaction` and never waits inside one. */
        runSlow: (call: Call) => Promise<Answer | FileAnswer>;
      }
  );

/** What a file of `modules/` exports as its default: /<file>/<name of the verb>. */
export type Module = Record<string, Verb>;

type Answering<Info> = (call: Call) => { info: Info };
/** A module whose replies are written down in `contract/replies`: what it answers must be that. */
export type Answers<Name extends string> = {
  [Of in keyof AnswersOf<Name>]: Verb &
    (
      | { run: Answering<AnswersOf<Name>[Of]> }
      | { look: Answering<AnswersOf<Name>[Of]> }
      | { read: Answering<AnswersOf<Name>[Of]> }
      | { runSlow: (call: Call) => Promise<{ info: AnswersOf<Name>[Of] }> }
    );
} & Module;
