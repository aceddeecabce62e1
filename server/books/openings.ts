import { now } from "../calls/fields";
import type { User } from "../calls/users";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { exact } from "../../contract/decimal";
import { accountCodes, moveCodes } from "../../contract/ledgers";
import { Refusal } from "../refusal";
import { balance, enter } from "./books";
import { among } from "./codes";
import { settledSql } from "./openItems";

/** Codes of what a partner owed, or an account held, before the first bill. */
export const opening = { customer: moveCodes.openingCustomer, supplier: moveCodes.openingSupplier };
export const accountOpenings = [accountCodes.opening, accountCodes.openingChanged];
const isOpening = among("type", accountOpenings);

/** Lies before every period, so it has no time. */
export function openArrears(db: Db, book: keyof typeof opening, party: number, amount: string) {
  const type = opening[book];
  db.run(`DELETE FROM book_${book} WHERE party = ? AND type = ?`, party, type);
  if (toUnits(amount)) enter(db, book, { party, amount, time: "", type });
  const { settled } = db.get<{ settled: string }>(`SELECT decimal(${settledSql(book, "?")}) AS settled`, -party)!;
  const left = exact(amount).minus(settled);
  if (!exact(settled).eq(0) && left.s !== exact(settled).s && !left.eq(0)) {
    throw new Refusal("期初欠款不能少于已核销的金额");
  }
}

/** A later change stands in the ledger as its difference. Both are dated when the account was opened. */
export function openAccount(db: Db, user: User, party: number, amount: string) {
  const { createtime } = db.get<{ createtime: string }>("SELECT createtime FROM account WHERE id = ?", party)!;
  const time = `${createtime || now().slice(0, 10)} 00:00:00`;
  if (createtime) db.run(`UPDATE book_account SET time = ? WHERE party = ? AND ${isOpening}`, time, party);
  const before = balance(db, "account", party, accountOpenings);
  const change = exact(fromUnits(toUnits(amount)))
    .minus(before)
    .toFixed();
  if (!toUnits(change)) return;
  const isFirst = !db.get("SELECT 1 FROM book_account WHERE party = ? AND type = ?", party, accountCodes.opening);
  const row = isFirst
    ? { type: accountCodes.opening, text: "账户开账" }
    : { type: accountCodes.openingChanged, text: "期初余额调整" };
  enter(db, "account", { ...row, party, amount: change, time, user: user.id });
}

/** An opening that was set back to nothing does not keep the account from being deleted. */
export function clearAccountOpening(db: Db, party: number) {
  if (toUnits(balance(db, "account", party, accountOpenings))) return;
  db.run(`DELETE FROM book_account WHERE party = ? AND ${isOpening}`, party);
}
