import type { BillKind } from "../contract/bills";
import type { Db, Value } from "../server/db/database";

const parts = ["bill_line", "bill_expense", "bill_account", "settlement"];
const books = ["customer", "supplier", "account", "stored", "points", "stock", "serial"];
/** Of one bill alone, whatever it says. */
const own = new Set(["id", "bill", "number", "version", "place"]);
/** The day on which it was begun, and the moment at which the stock was read for a count. */
const moments = new Set(["deliverytime", "seen"]);
/** Repeats the quantity of a line that was opened. */
const repeated = new Set(["nums_f"]);

/** What the server keeps of a bill, and what it has booked: the same for two that say the same. */
export function storedBill(db: Db, kind: BillKind, id: number) {
  const read = (json: string): unknown =>
    JSON.parse(json, (name, value) => {
      if (own.has(name) || moments.has(name) || repeated.has(name)) return undefined;
      return name === "posted" ? read(value) : value;
    });
  const rowsOf = (table: string, where: string, ...values: Value[]) =>
    read(JSON.stringify(db.all(`SELECT * FROM ${table} WHERE ${where}`, ...values)));
  return {
    head: rowsOf("bill", "id = ?", id),
    ...Object.fromEntries(parts.map((table) => [table, rowsOf(table, "bill = ?", id)])),
    ...Object.fromEntries(books.map((book) => [book, rowsOf(`book_${book}`, "module = ? AND bill = ?", kind, id)])),
  };
}
