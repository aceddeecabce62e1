import { resetAccounts } from "./books/openings";
import type { Db } from "./db/database";

/** Whatever hangs on a bill, and the stock that they left. */
const books = [
  "settlement",
  "bill_account",
  "bill_expense",
  "bill_line",
  "line_count",
  "book_stock",
  "stock",
  "book_serial",
  "former_buy",
  "former_buying_tax",
  "book_customer",
  "book_supplier",
  "book_stored",
  "book_points",
];

/**
 * Takes the company back to before its first bill. Ids go on counting, so that a phone which still shows an old bill
 * changes no new one; so do numbers, for one may stand in a form that is open.
 */
export function clearBooks(db: Db, keepsGoods: boolean) {
  // Stock goes as a whole: following every movement back would take minutes.
  const triggers = db.all<{ name: string; sql: string }>(
    "SELECT name, sql FROM sqlite_schema WHERE type = 'trigger' AND tbl_name = 'book_stock'",
  );
  for (const { name } of triggers) db.run(`DROP TRIGGER ${name}`);
  for (const table of books) db.run(`DELETE FROM ${table}`);
  for (const { sql } of triggers) db.run(sql);

  resetAccounts(db);
  db.run("UPDATE bill SET source = NULL WHERE source IS NOT NULL");
  db.run("DELETE FROM bill");
  db.run("DELETE FROM number_taken");
  // An editor that is open elsewhere would put the old stock and debts back.
  for (const table of ["goods", "customer", "supplier"]) db.run(`UPDATE ${table} SET version = version + 1`);
  if (keepsGoods) return;
  db.run("DELETE FROM goods_package");
  db.run("DELETE FROM goods");
  db.run("DELETE FROM search WHERE kind = 'goods'");
  db.run("DROP TABLE IF EXISTS search_goods");
}
