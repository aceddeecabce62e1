import { hidingCodes, isAllowed, rightCodes, type RightCode, type Rights } from "../../contract/rights";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import type { Condition } from "./lists";
import { hides, HIDDEN } from "./tells";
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
  if (giver.isOwner) return;
  db.run(
    "INSERT INTO user_grant (user, kind, record, place) SELECT ?, kind, record, place FROM user_grant WHERE user = ?",
    user,
    giver.id,
  );
}

const hiddenFrom = (user: User) => (user.isOwner ? [] : hidingCodes.filter((code) => user.codes.has(code)));

const grantsOf = (db: Db, user: number, kind: GrantKind) =>
  db
    .all<{ record: number }>("SELECT record FROM user_grant WHERE user = ? AND kind = ? ORDER BY record", user, kind)
    .map(({ record }) => record);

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
    const [mine, old, now] = [own, before, after].map((sight) => sight?.grants.get(kind) ?? []) as [
      number[],
      number[],
      number[],
    ];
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

/** Forms that post a price back or build lines from it: who may use one of them needs the price whole. */
const priceForms: Record<"goods" | PriceSide, readonly Rights[]> = {
  goods: ["basics_add / basics_edit"],
  cost: [
    "purchase_add / purchase_edit",
    "repurchase_add / repurchase_edit",
    "bor_add / bor_edit",
    "otpurchase_add / otpurchase_edit",
    "allocation_add / allocation_edit",
    "packdis_add / packdis_edit",
  ],
  sale: ["sale_add / sale_edit", "resale_add / resale_edit", "sor_add / sor_edit", "otsale_add / otsale_edit"],
};
type PriceSide = "cost" | "sale";

/** `form` "goods" is the editor of goods; without it the bills of the price's own side count. */
export function seesPrice(user: User, side: PriceSide, form?: "goods") {
  return !hides(user, side) || priceForms[form ?? side].some((wanted) => holds(user, wanted));
}

/**
 * Writes plain prices, each with what it tells. For a `form` that posts them back or builds lines from them, the right
 * to use it is enough.
 */
export const priceShower =
  (user: User, isForm = true) =>
  (price: string, tells: PriceSide) =>
    (isForm ? seesPrice(user, tells) : !hides(user, tells)) ? price : HIDDEN;
export type PriceShower = ReturnType<typeof priceShower>;

/** Hides prices in what a form loads, at any depth, from who may not see them and cannot use such a form. */
export function coverPrices<T>(user: User, loaded: T, hidden: Record<PriceSide, string[]>, form?: "goods"): T {
  const sides = (["cost", "sale"] as const).filter((side) => !seesPrice(user, side, form));
  const names = new Set(sides.flatMap((side) => hidden[side]));
  const cover = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(cover);
    if (!value || typeof value !== "object") return value;
    return Object.fromEntries(
      Object.entries(value).map(([name, inner]) => [
        name,
        names.has(name) && inner !== undefined ? HIDDEN : cover(inner),
      ]),
    );
  };
  return names.size ? (cover(loaded) as T) : loaded;
}

export const grantKinds = ["merchant", "customer", "supplier", "warehouse", "user", "account", "db_warehouse"] as const;
export type GrantKind = (typeof grantKinds)[number];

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
