import { randomBytes, randomInt } from "node:crypto";
import { allBillKinds, billFacts, listedTitle } from "../contract/bills";
import { leadOf, numberOf, type NumberRule } from "../contract/numbers";
import { now } from "./calls/fields";
import type { Db } from "./db/database";
import { Refusal } from "./refusal";

/** At every start: a kind that the company has not met before is numbered from now on. */
export function makeNumberRules(db: Db) {
  for (const kind of allBillKinds) {
    const { numberPrefix: prefix } = billFacts(kind);
    db.run(
      "INSERT OR IGNORE INTO number_rule (module, name, prefix) VALUES (?, ?, ?)",
      prefix,
      listedTitle(kind),
      prefix,
    );
  }
}

const isTaken = (db: Db, module: string, number: string) =>
  !!db.get("SELECT 1 FROM number_taken WHERE module = ? AND number = ?", module, number);

/** A number that nobody else is given, and the token that lets one save pass. */
export function nextNumber(db: Db, module: string, date = new Date()) {
  const rule = db.get<NumberRule>(
    "SELECT prefix, len, year, month, day, rand FROM number_rule WHERE module = ?",
    module,
  );
  if (!rule) throw new Refusal("单据类型不存在");
  const lead = leadOf(rule, date);
  let last =
    db.get<{ last: number }>("SELECT last FROM number_count WHERE module = ? AND lead = ?", module, lead)?.last ?? 0;
  let number: string;
  do {
    last++;
    number = numberOf(rule, date, last, randomInt(10));
  } while (isTaken(db, module, number));
  db.run("INSERT OR REPLACE INTO number_count (module, lead, last) VALUES (?, ?, ?)", module, lead, last);
  return { number, new_token: randomBytes(16).toString("hex") };
}

/** At the save of a new bill; the token is spent only when that save succeeds. */
export function takeNumber(db: Db, module: string, number: string, newToken = "") {
  if (newToken && !db.run("INSERT OR IGNORE INTO new_token_used (token, time) VALUES (?, ?)", newToken, now())) {
    throw new Refusal("请勿重复提交");
  }
  if (!db.run("INSERT OR IGNORE INTO number_taken (module, number) VALUES (?, ?)", module, number)) {
    throw new Refusal("单号已存在");
  }
}

/** When a bill is deleted or gets another number. */
export const freeNumber = (db: Db, module: string, number: string) =>
  db.run("DELETE FROM number_taken WHERE module = ? AND number = ?", module, number);
