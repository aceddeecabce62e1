import { makeSignature, type ServerReply } from "../../contract/call";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { viewedBy } from "../shares";
import type { Answer, Call, Fields, FileAnswer, Verb } from "./call";
import { verbAt } from "./modules";
import { once } from "./once";
import { readHere } from "./readers";
import { demand } from "./rights";
import { findUser, nobody, readUser } from "./users";

export interface Keys {
  app_key: string;
  app_secret: string;
}

export interface Request {
  /** Behind /api, "/sale/lists". */
  path: string;
  fields: Record<string, string>;
  files?: Call["files"];
  address: string;
  isLink: boolean;
}

const DAY = 86_400_000;
/** A call is good for a day, whichever clock is right. */
export const isFresh = (timeStamp: unknown) => Math.abs(Date.now() - Number(timeStamp || NaN)) <= DAY;

function checkSignature({ app_key, app_secret }: Keys, fields: Record<string, string>) {
  if (fields.app_key !== app_key || fields.signature !== makeSignature(fields, app_secret)) {
    throw new Refusal("签名不正确");
  }
  if (!isFresh(fields.timeStamp)) throw new Refusal("请求已过期，请检查手机时间");
}

function findRight(verb: Verb, call: Call) {
  return typeof verb.right === "function" ? verb.right(call) : verb.right;
}

function userOf(db: Db, { right, asker }: Verb, fields: Fields) {
  if (asker) return readUser(db, asker(fields));
  return right === "open" ? nobody : findUser(db, fields.token ?? "");
}

/** Where a verb that only reads is answered. */
export type Read = (call: Call) => Answer | FileAnswer | Promise<Answer | FileAnswer>;

async function run(db: Db, keys: Keys, request: Request, read: Read): Promise<Answer | FileAnswer> {
  checkSignature(keys, request.fields);
  const { module, name, verb } = verbAt(request.path);
  if (!verb || (request.isLink && !verb.link)) throw new Refusal("接口不存在");

  const fields: Fields = request.fields;
  const shared = verb.forViewers && viewedBy(db, fields.token);
  const user = shared ? nobody : userOf(db, verb, fields);
  const { address, files } = request;
  const call: Call = { module, verb: name, fields, files, user, shared, db, address };
  const right = shared ? "open" : findRight(verb, call);
  if (right !== "open" && right !== "login" && right !== "quiet") demand(user, right);
  if ("read" in verb) {
    const found = await read(call);
    const { complete } = verb;
    return complete && !("file" in found) ? db.transaction(() => complete(call, found)) : found;
  }
  return "run" in verb ? db.transaction(() => once(call, () => verb.run(call))) : verb.runSlow(call);
}

/** Every call ends here in a reply; only a refusal speaks in its own words. */
export async function answer(
  db: Db,
  keys: Keys,
  request: Request,
  read: Read = readHere,
): Promise<ServerReply | FileAnswer> {
  try {
    const result = await run(db, keys, request, read);
    return "file" in result ? result : { state: "success", ...result };
  } catch (error) {
    if (error instanceof Refusal) return { state: "error", info: error.message, ...error.more };
    console.error(request.path, error);
    return { state: "error", info: "服务器出错，请稍后再试" };
  }
}
