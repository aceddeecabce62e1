/*
 * Starts, finds and ends logins, and reads users with their rights. The caller gets the token
 * itself while the table keeps its SHA-256, so a lookup by token hashes it first. findUser reads
 * the rights anew, so a changed right counts from the next lookup.
 */
import { createHash, randomBytes } from "node:crypto";
import type { RightCode } from "../../contract/rights";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";

/**
 * Some codes hide prices instead of allowing something, so more codes are not always more rights;
 * isOwner overrides both kinds.
 */
export interface User {
  id: number;
  name: string;
  merchant: number | null;
  isOwner: boolean;
  codes: ReadonlySet<RightCode>;
}

export const nobody: User = { id: 0, name: "", merchant: null, isOwner: false, codes: new Set() };

const HOUR = 3_600_000;
const LIFE = 30 * 24 * HOUR;

const hashOf = (token: string) => createHash("sha256").update(token).digest("hex");

export function startLogin(db: Db, user: number): string {
  const token = randomBytes(24).toString("base64url");
  // Clears unused logins of all users, by the same limit at which findUser refuses them.
  db.run("DELETE FROM token WHERE used < ?", Date.now() - LIFE);
  db.insert("token", { hash: hashOf(token), user, used: Date.now() });
  return token;
}

export const endLogin = (db: Db, token: string) => db.run("DELETE FROM token WHERE hash = ?", hashOf(token));

/** After a change of password; the login that changed its own stays. */
export const endLogins = (db: Db, user: number, kept = "") =>
  db.run("DELETE FROM token WHERE user = ? AND hash <> ?", user, hashOf(kept));

interface Account {
  id: number;
  name: string;
  merchant: number | null;
  type: number;
  removed: number;
}

/** A user with the rights that he has now. */
export function readUser(db: Db, id: number): User {
  const found = db.get<Account>("SELECT id, name, merchant, type, removed FROM user WHERE id = ?", id)!;
  if (found.removed) throw new Refusal("该账号已被删除", { isDel: 1 });
  const held = db.all<{ code: RightCode }>("SELECT code FROM user_right WHERE user = ?", id);
  const { name, merchant, type } = found;
  return { id, name, merchant, isOwner: type === 1, codes: new Set(held.map(({ code }) => code)) };
}

/** A login ends when it was not used for so long. */
export const keepLogin = (db: Db, token: string) =>
  db.run("UPDATE token SET used = ? WHERE hash = ?", Date.now(), hashOf(token));

/** `keep` is asked for once an hour. */
export function findUser(db: Db, token: string, keep?: () => void): User {
  const login = db.get<{ user: number; used: number }>("SELECT user, used FROM token WHERE hash = ?", hashOf(token));
  const user = login && readUser(db, login.user);
  const now = Date.now();
  // A removed user was already refused in readUser, even when his login is also too old.
  if (!user || login.used < now - LIFE) throw new Refusal("登录已失效，请重新登录", { code: "tokenExpire" });
  // Last used 20 minutes ago, nothing is written; two hours ago, keep is called, and once it has
  // renewed the time, the next hour is quiet again.
  if (login.used < now - HOUR) keep?.();
  return user;
}
