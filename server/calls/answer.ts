import { makeSignature } from "../../contract/call";
import type { Db } from "../db/database";
import { isDiskFull } from "../fullDisk";
import { takeApart } from "../requestFields";
import { Refusal } from "../refusal";
import { viewedBy } from "../shares";
import type { Answer, Call, Fields, FileAnswer, Verb } from "./call";
import { verbAt } from "./modules";
import { once } from "./once";
import { readHere } from "./readers";
import { demand } from "./rights";
import type { Keys, Reply, Request, Threads } from "./request";
import { findUser, keepLogin, nobody, readUser } from "./users";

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

function userOf(db: Db, { right, asker }: Verb, fields: Fields, keep: (token: string) => void) {
  if (asker) return readUser(db, asker(fields));
  const { token = "" } = fields;
  return right === "open" ? nobody : findUser(db, token, () => keep(token));
}

/** Who asks for what, once he is found to have a right to it. */
async function admit(db: Db, keys: Keys, request: Request, keep: (token: string) => void) {
  const form = await takeApart(request);
  checkSignature(keys, form.fields);
  const { module, name, verb } = verbAt(request.path);
  if (!verb || (request.isLink && !verb.link)) throw new Refusal("接口不存在");

  const { fields, files }: Pick<Call, "fields" | "files"> = form;
  const shared = verb.forViewers && viewedBy(db, fields.token);
  const user = shared ? nobody : userOf(db, verb, fields, keep);
  const call: Call = { module, verb: name, fields, files, user, shared, db, address: request.address };
  const right = shared ? "open" : findRight(verb, call);
  if (right !== "open" && right !== "login" && right !== "quiet") demand(user, right);
  return { verb, call };
}

/** Answers on this thread. */
async function run(db: Db, keys: Keys, request: Request): Promise<Answer | FileAnswer> {
  const { verb, call } = await admit(db, keys, request, (token) => keepLogin(db, token));
  if ("run" in verb) return db.transaction(() => once(call, () => verb.run(call)));
  if ("runSlow" in verb) return verb.runSlow(call);
  return readHere(call);
}

/** Leaves to the other threads whatever changes data or takes longer than a moment. */
async function handOver(db: Db, keys: Keys, request: Request, { read, write }: Threads): Promise<Answer | Reply> {
  const asked = verbAt(request.path).verb;
  // Admitted only there: what is saved before it may take away the right to it.
  if (asked && ("run" in asked || "runSlow" in asked)) return write(request);
  const { verb, call } = await admit(
    db,
    keys,
    request,
    () => void write({ ...request, path: "/login/keep", isLink: false }),
  );
  if ("look" in verb) return readHere(call);
  return read(call);
}

/** Every call ends here in a reply; only a refusal speaks in its own words. */
export async function answer(db: Db, keys: Keys, request: Request, threads?: Threads): Promise<Reply> {
  try {
    const result = await (threads ? handOver(db, keys, request, threads) : run(db, keys, request));
    return "file" in result ? result : { state: "success", ...result };
  } catch (error) {
    if (error instanceof Refusal) return { state: "error", info: error.message, ...error.more };
    console.error(request.path, error);
    if (isDiskFull(error)) return { state: "error", info: "服务器磁盘空间已满，请清理后再试" };
    return { state: "error", info: "服务器出错，请稍后再试" };
  }
}
