import { createHmac } from "node:crypto";
import { Refusal } from "../refusal";
import type { Answer, Call, FileAnswer } from "./call";
import { now } from "./fields";

const ownOfEachPost = new Set(["save_key", "timeStamp", "signature", "token", "forceAud", "agreed"]);

function contentOf({ module, verb, fields }: Call) {
  const content = Object.entries(fields).filter(([name]) => !ownOfEachPost.has(name));
  return JSON.stringify([module, verb, content.toSorted(([a], [b]) => (a < b ? -1 : 1))]);
}

/** Made with the key, which is not stored: a form can hold a password. */
const sign = (key: string, text: string) => createHmac("sha256", key).update(text).digest("base64url");
/** What the note of a stored form begins with; its content follows. */
const formOf = ({ user }: Call, key: string) => `${sign(key, String(user.id))}/`;
const findNote = ({ db }: Call, form: string) =>
  db.get<{ token: string }>("SELECT token FROM new_token_used WHERE token > ? AND token < ?", form, `${form}~`);

/** Whether this user has stored a form under that `save_key`. */
export const isStored = (call: Call, key: string) => !!findNote(call, formOf(call, key));

/**
 * A form keeps its `save_key` until it hears that it was saved. When that reply was lost, the form comes again:
 * then it is told so, and nothing is stored twice. Runs in the transaction of the save.
 */
export function once<Reply extends Answer | FileAnswer>(call: Call, save: () => Reply): Reply | Answer {
  const { db, fields } = call;
  const key = fields.save_key ?? "";
  if (!/^[\w-]{10,40}$/.test(key)) return save();
  const form = formOf(call, key);
  const token = form + sign(key, contentOf(call));
  const done = findNote(call, form);
  if (done?.token === token) return { info: "保存成功" };
  if (done) throw new Refusal("上次的内容已保存成功，请返回后重新打开", { code: "savedBefore" });
  const reply = save();
  db.insert("new_token_used", { token, time: now() });
  return reply;
}
