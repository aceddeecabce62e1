import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import type { Condition } from "./lists";
import type { User } from "./users";

export const grantKinds = ["merchant", "customer", "supplier", "warehouse", "user", "account", "db_warehouse"] as const;
export type GrantKind = (typeof grantKinds)[number];

export const grantsOf = (db: Db, user: number, kind: GrantKind) =>
  db
    .all<{ record: number }>("SELECT record FROM user_grant WHERE user = ? AND kind = ? ORDER BY record", user, kind)
    .map(({ record }) => record);

/** Whoever is made by somebody sees no more than he does. */
export const copyGrants = (db: Db, from: number, to: number) =>
  db.run(
    "INSERT INTO user_grant (user, kind, record, place) SELECT ?, kind, record, place FROM user_grant WHERE user = ?",
    to,
    from,
  );

export const isLimited = (db: Db, user: User, kind: GrantKind) =>
  !user.isOwner && !!db.get("SELECT 1 FROM user_grant WHERE user = ? AND kind = ? LIMIT 1", user.id, kind);

/** For lists: keeps the rows whose `column` the user was granted. No grant at all allows everything. */
export const granted = (db: Db, user: User, kind: GrantKind, column: string): Condition =>
  isLimited(db, user, kind) && [
    `${column} IN (SELECT record FROM user_grant WHERE user = ? AND kind = ?)`,
    user.id,
    kind,
  ];

/** Stock that a user may know of: where he sells from, and where he transfers and looks. */
export function stockSeen(db: Db, user: User, column = "warehouse"): Condition {
  const sells = granted(db, user, "warehouse", column);
  const looks = granted(db, user, "db_warehouse", column);
  return sells && looks && [`${sells[0]} OR ${looks[0]}`, ...sells.slice(1), ...looks.slice(1)];
}

export const isGranted = (db: Db, user: User, kind: GrantKind, record: number) =>
  !isLimited(db, user, kind) ||
  !!db.get("SELECT 1 FROM user_grant WHERE user = ? AND kind = ? AND record = ?", user.id, kind, record);

/** For saves that name a record. */
export function demandGrant(db: Db, user: User, kind: GrantKind, record: number) {
  if (!isGranted(db, user, kind, record)) throw new Refusal("抱歉您没有此数据的权限");
}

/** Who may only see some records of a kind also sees those that he makes. */
export function grantNew(db: Db, user: User, kind: GrantKind, record: number) {
  if (!isLimited(db, user, kind)) return;
  const { last } = db.get<{ last: number }>(
    "SELECT max(place) AS last FROM user_grant WHERE user = ? AND kind = ?",
    user.id,
    kind,
  )!;
  db.insert("user_grant", { user: user.id, kind, record, place: last + 1 });
}
