import { createHmac } from "node:crypto";
import { Refusal } from "../refusal";
import type { Answer, Call, FileAnswer } from "./call";
import { now } from "./fields";

const ownOfEachPost = new Set(["save_key", "timeStamp", "signature", "token"]);

function contentOf({ module, verb, fields }: Call) {
  const content = Object.entries(fields).filter(([name]) => !ownOfEachPost.has(name));
  return JSON.stringify([module, verb, content.toSorted(([a], [b]) => (a < b ? -1 : 1))]);
}

/**
 * A form keeps its `save_key` until it hears that it was saved. When that reply was lost, the form comes again:
 * then it is told so, and nothing is stored twice. Runs in the transaction of the save.
 */
export function once<Reply extends Answer | FileAnswer>(call: Call, save: () => Reply): Reply | Answer {
  const { db, fields, user } = call;
  const key = fields.save_key ?? "";
  if (!/^[\w-]{10,40}$/.test(key)) return save();
  // Made with the key, which is not stored: a form can hold a password.
  const sign = (text: string) => createHmac("sha256", key).update(text).digest("base64url");
  const form = `${sign(String(user.id))}/`;
  const token = form + sign(contentOf(call));
  const done = db.get<{ token: string }>(
    "SELECT token FROM new_token_used WHERE token > ? AND token < ?",
    form,
    `${form}~`,
  );
  if (done?.token === token) return { info: "保存成功" };
  if (done) throw new Refusal("上次的内容已保存成功，请返回后重新打开", { code: "savedBefore" });
  const reply = save();
  db.insert("new_token_used", { token, time: now() });
  return reply;
}
