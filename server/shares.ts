import { createHash } from "node:crypto";
import { customAlphabet } from "nanoid";
import type { partnerTitles } from "../contract/bills";
import type { Db } from "./db/database";
import { Refusal } from "./refusal";

/** A partner's statement. It keeps the period that it was sent with, whatever month it is read in. */
export interface SharedStatement {
  partner: keyof typeof partnerTitles;
  party: number;
  cycleId: string;
  start: string;
  end: string;
  orderAsc: "0" | "1";
  /** Its sender may not see all that its bills tell: they stay shut. */
  isClosed?: true;
}

/** What a code opens: one bill, a statement with the bills that it tells, or these bills alone. */
type Shared = { bill: number } | { billsOf: SharedStatement } | SharedStatement;

const DAY = 86_400_000;
const letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
const newCode = customAlphabet(letters, 24);
const hashOf = (token: string) => createHash("sha256").update(token).digest("hex");

export function shareCode(db: Db, shared: Shared): string {
  const opens = JSON.stringify(shared);
  db.run("INSERT INTO share (code, opens) VALUES (?, ?) ON CONFLICT (opens) DO NOTHING", newCode(), opens);
  return db.get<{ code: string }>("SELECT code FROM share WHERE opens = ?", opens)!.code;
}

function find(db: Db, code: string): Shared {
  const found = db.get<{ opens: string }>("SELECT opens FROM share WHERE code = ?", code);
  if (!found) throw new Refusal("分享码不正确或已失效");
  return JSON.parse(found.opens) as Shared;
}

export function openShare(db: Db, code = ""): SharedStatement {
  const shared = find(db, code);
  if ("bill" in shared || "billsOf" in shared) throw new Refusal("分享码不正确或已失效");
  return shared;
}

/** The code for the bills of a statement alone; one that was sent before there were such codes serves itself. */
export function billsCode(db: Db, statement: SharedStatement, code = ""): string {
  const opens = JSON.stringify({ billsOf: statement });
  return statement.isClosed
    ? ""
    : (db.get<{ code: string }>("SELECT code FROM share WHERE opens = ?", opens)?.code ?? code);
}

interface OpenedBill {
  id: number;
  time: string;
  approved: 0 | 1;
  customer: number | null;
  supplier: number | null;
}

/** A statement opens the bills in force that it tells, and nothing else. */
export function opensBill(db: Db, code: string, bill: OpenedBill): boolean {
  const shared = find(db, code);
  if ("bill" in shared) return shared.bill === bill.id;
  const { partner, party, start, end, isClosed } = "billsOf" in shared ? shared.billsOf : shared;
  // A bound without seconds holds its whole minute.
  return (
    !isClosed &&
    bill.approved === 1 &&
    bill[partner] === party &&
    bill.time >= start &&
    (!end || bill.time <= `${end}:59`)
  );
}

export function startViewing(db: Db, code = ""): string {
  find(db, code);
  const token = newCode();
  db.run("DELETE FROM share_token WHERE made < ?", Date.now() - DAY);
  db.insert("share_token", { hash: hashOf(token), code, made: Date.now() });
  return token;
}

/** What a viewing token opens; a login's token opens nothing here. */
export function viewedBy(db: Db, token = ""): SharedStatement | undefined {
  const found = db.get<{ code: string }>(
    "SELECT code FROM share_token WHERE hash = ? AND made >= ?",
    hashOf(token),
    Date.now() - DAY,
  );
  return found && openShare(db, found.code);
}
