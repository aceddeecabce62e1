import type { Db, Row } from "../db/database";
import { among } from "./codes";

/** Arrears of customers and suppliers, money of accounts, stored value and points of customers. */
export const books = ["customer", "supplier", "account", "stored", "points"] as const;
export type Book = (typeof books)[number];

interface Entry {
  party: number;
  /** What it adds to the party's balance; negative takes away. */
  amount: string | number;
  time: string;
  /** The code that the ledger shows. */
  type: number;
  /** Page module and id of the bill; an opening and a change by hand have none. */
  module?: string;
  bill?: number;
}
interface Extra {
  customer: { discount?: string | number };
  supplier: { discount?: string | number };
  account: { text: string; user: number };
  stored: object;
  points: { user: number; data: string };
}

export const enter = <Name extends Book>(db: Db, book: Name, entry: Entry & Extra[Name]) =>
  db.insert(`book_${book}`, { ...entry } as Row);

/** Undoes what a bill has moved in these books. */
export function removeEntries(db: Db, module: string, bill: number) {
  for (const book of books) db.run(`DELETE FROM book_${book} WHERE bill = ? AND module = ?`, bill, module);
}

/** SQL of the balance of the party in that column, as a decimal text. */
export const balanceOf = (book: Book, party: string, types?: readonly number[]) =>
  `(SELECT decimal(coalesce(sum(amount), 0)) FROM book_${book}
    WHERE party = ${party} ${types ? `AND ${among("type", types)}` : ""})`;

export const balance = (db: Db, book: Book, party: number, types?: readonly number[]) =>
  db.get<{ balance: string }>(`SELECT ${balanceOf(book, "?", types)} AS balance`, party)?.balance ?? "0";
