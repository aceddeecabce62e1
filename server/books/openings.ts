import { now } from "../calls/fields";
import type { User } from "../calls/users";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { exact } from "../../contract/decimal";
import { accountCodes, moveCodes } from "../../contract/ledgers";
import { Refusal } from "../refusal";
import { balance, enter } from "./books";
import { among } from "./codes";
import { settledOf } from "./openItems";

/** Codes of what a partner owed, or an account held, before the first bill. */
export const opening = { customer: moveCodes.openingCustomer, supplier: moveCodes.openingSupplier };
export const accountOpenings = [accountCodes.opening, accountCodes.openingChanged];
const isOpening = among("type", accountOpenings);

/** How editors call the opening in each book, and the codes that it stands under. */
const openedBooks = {
  customer: { label: "期初欠款", types: [opening.customer] },
  supplier: { label: "期初欠款", types: [opening.supplier] },
  account: { label: "期初余额", types: accountOpenings },
};
export type OpenedBook = keyof typeof openedBooks;
export const openingLabel = (book: OpenedBook) => openedBooks[book].label;

/** Takes a party's opening out of its book, and answers what it was. */
export function dropOpening(db: Db, book: OpenedBook, party: number): string {
  const { types } = openedBooks[book];
  const amount = balance(db, book, party, types);
  db.run(`DELETE FROM book_${book} WHERE party = ? AND ${among("type", types)}`, party);
  return amount;
}

/** Lies before every period, so it has no time. */
export function openArrears(db: Db, book: keyof typeof opening, party: number, amount: string) {
  dropOpening(db, book, party);
  if (toUnits(amount)) enter(db, book, { party, amount, time: "", type: opening[book] });
  const settled = settledOf(db, book, -party);
  const left = exact(amount).minus(settled);
  if (!exact(settled).eq(0) && left.s !== exact(settled).s && !left.eq(0)) {
    throw new Refusal("期初欠款不能少于已核销的金额");
  }
}

/**
 * A new opening replaces the old one until something else has moved the account; from then on the ledger keeps what was
 * there, and shows the difference. Both are dated when the account was opened.
 */
export function openAccount(db: Db, user: User, party: number, amount: string) {
  const { createtime } = db.get<{ createtime: string }>("SELECT createtime FROM account WHERE id = ?", party)!;
  const time = `${createtime || now().slice(0, 10)} 00:00:00`;
  if (createtime) db.run(`UPDATE book_account SET time = ? WHERE party = ? AND ${isOpening}`, time, party);
  const opened = exact(fromUnits(toUnits(amount)));
  const before = balance(db, "account", party, accountOpenings);
  if (opened.eq(before)) return;
  const isMoved = db.get(`SELECT 1 FROM book_account WHERE party = ? AND NOT ${isOpening}`, party);
  if (!isMoved) dropOpening(db, "account", party);
  const change = isMoved ? opened.minus(before) : opened;
  if (change.eq(0)) return;
  const isFirst = !db.get("SELECT 1 FROM book_account WHERE party = ? AND type = ?", party, accountCodes.opening);
  const row = isFirst
    ? { type: accountCodes.opening, text: "账户开账" }
    : { type: accountCodes.openingChanged, text: "期初余额调整" };
  enter(db, "account", { ...row, party, amount: change.toFixed(), time, user: user.id });
}

/** Takes all accounts back to their openings, each one amount again, however often it was changed. */
export function resetAccounts(db: Db) {
  db.run(`DELETE FROM book_account WHERE NOT ${isOpening}`);
  db.run(
    `UPDATE book_account SET amount = (SELECT sum(amount) FROM book_account part WHERE part.party = book_account.party)
     WHERE type = ?`,
    accountCodes.opening,
  );
  db.run("DELETE FROM book_account WHERE type = ? OR amount = 0", accountCodes.openingChanged);
}
