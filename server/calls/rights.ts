import { hidingCodes, isAllowed, rightCodes, type RightCode, type Rights } from "../../contract/rights";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { copyGrants, grantKinds, grantsOf } from "./grants";
import type { User } from "./users";

const isHiding = (code: RightCode) => hidingCodes.some((hiding) => hiding === code);

/** Needed to change what others may do. */
const setsRights = "senior_form + senior_add";

const sells: readonly RightCode[] = [
  "sale_form",
  "sale_add",
  "sale_edit",
  "resale_form",
  "resale_add",
  "resale_edit",
  "basics_form",
  "basics_add",
  "room_add",
  "index_sale_form",
  "purchase_price",
];

/** What a new user may do at first. */
const roles: Partial<Record<string, readonly RightCode[]>> = {
  admin: rightCodes.filter((code) => !isHiding(code)),
  seller: sells,
  supSeller: [...sells, "purchase_form", "purchase_add", "purchase_edit"],
};
export const firstCodes = (role: string) => (Object.hasOwn(roles, role) && roles[role]) || [];

export function setCodes(db: Db, user: number, held: readonly string[]) {
  db.run("DELETE FROM user_right WHERE user = ?", user);
  for (const code of new Set(held)) {
    if (!rightCodes.includes(code as RightCode)) throw new Refusal("权限不存在");
    db.insert("user_right", { user, code });
  }
}

const codesOf = (db: Db, user: number) =>
  db.all<{ code: RightCode }>("SELECT code FROM user_right WHERE user = ? ORDER BY code", user).map(({ code }) => code);

/** Who may set rights may give any; everybody else only what he holds, and never a view of prices hidden from him. */
function demandOwn(giver: User, given: readonly RightCode[]) {
  const isMore = given.some((code) => !isHiding(code) && !giver.codes.has(code));
  if (isMore && !holds(giver, setsRights)) throw new Refusal("不能授予自己没有的权限");
}

export function giveFirstCodes(db: Db, giver: User, user: number, role: string) {
  const first = firstCodes(role);
  demandOwn(giver, first);
  setCodes(db, user, [...first, ...hiddenFrom(giver)]);
  if (!giver.isOwner) copyGrants(db, giver.id, user);
}

const hiddenFrom = (user: User) => (user.isOwner ? [] : hidingCodes.filter((code) => user.codes.has(code)));

/** What a user sees: the codes that hide prices from him, and the records that he is limited to. */
export const sightOf = (db: Db, user: number) => ({
  codes: codesOf(db, user),
  grants: new Map(grantKinds.map((kind) => [kind, grantsOf(db, user, kind)])),
});
type Sight = ReturnType<typeof sightOf>;

/** Nobody opens to another, or to himself, what is closed to him; what that user saw `before` he may keep. */
export function demandSight(db: Db, giver: User, user: number, before?: Sight) {
  if (giver.isOwner) return;
  const after = sightOf(db, user);
  const showsPrice = hiddenFrom(giver).some(
    (code) => !after.codes.includes(code) && (!before || before.codes.includes(code)),
  );
  const own = before && giver.id === user ? before : sightOf(db, giver.id);
  const showsRecord = grantKinds.some((kind) => {
    const mine = own.grants.get(kind) ?? [];
    const old = before?.grants.get(kind) ?? [];
    const now = after.grants.get(kind) ?? [];
    if (!mine.length || (before && !old.length)) return false; // an empty list is all
    return !now.length || now.some((record) => !mine.includes(record) && !old.includes(record));
  });
  if (showsPrice || showsRecord) throw new Refusal("不能授予自己没有的权限");
}

/** A password opens everything that its user may do and see. */
export function demandPasswordOf(db: Db, giver: User, user: number) {
  demandOwn(giver, codesOf(db, user));
  demandSight(db, giver, user);
}

export const holds = (user: User, wanted: Rights | "owner") =>
  user.isOwner || (wanted !== "owner" && isAllowed(wanted, (code) => user.codes.has(code)));

export function demand(user: User, wanted: Rights | "owner") {
  if (!holds(user, wanted)) throw new Refusal("抱歉您没有此权限");
}
