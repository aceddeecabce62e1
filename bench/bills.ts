/*
 * Fills the database with approved sales through a few bulk SQL statements. The highest ids are
 * read beforehand, so that comparing with them picks out just the new rows in each later step.
 * Bills are written first, and their lines and the entries in the books are then derived from
 * them, so the figures in the statements have to agree with each other.
 */
import type { Db } from "../server/db/database";
import { addGoods } from "./goods";

const LINES = 10;
const GOODS = 100_000;

/** A year of sales of ten lines each, written straight into the books; its goods are there from the start. */
export function addYear(db: Db, lines: number) {
  // The new goods are taken to have ids that run on from here without a gap; `goods` below
  // computes ids on that ground.
  const first = db.get<{ id: number }>("SELECT ifnull(max(id), 0) + 1 AS id FROM goods")!.id;
  addGoods(db, GOODS);
  // Rounded up to whole bills: 25 lines would become 3 bills with 30 lines.
  const bills = Math.ceil(lines / LINES);
  const { id, place } = db.get<{ id: number; place: number }>(
    "SELECT ifnull(max(id), 0) AS id, ifnull(max(place), 0) AS place FROM bill",
  )!;
  const customers = db.all<{ id: number }>("SELECT id FROM customer LIMIT 40").map((row) => row.id);
  // A number of its own for each line, far from its neighbour's.
  const goods = `(${first} + ((bill.id * ${LINES} + nth) * 7919) % ${GOODS})`;
  // Gives `(0), (1), …, (9)`, the rows of a VALUES list whose only column SQLite calls `column1`.
  const nth = Array.from({ length: LINES }, (_, index) => `(${index})`).join(", ");

  db.transaction(() => {
    db.run(
      `INSERT INTO book_stock (goods, warehouse, amount, value, cost, total, time, type, module)
       SELECT id, 1, 10000000, 50000000, 50000000, 0, datetime('now', '-1 year'), 13, 'startStock'
       FROM goods WHERE id >= ?`,
      first,
    );
    // `n` runs from 1 to the number of bills. The last bill is dated now and the first nearly 365
    // days back. Customers take turns by `n % ?`: with 40 of them, bill 41 goes to the one at
    // index 1.
    db.run(
      `WITH RECURSIVE counted (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counted WHERE n < ?)
       INSERT INTO bill (id, kind, number, time, user, place, customer, account, warehouse,
         total, discount, actual, total_sum, money, shorttitle)
       SELECT ? + n, 'sale', 'Y' || n, datetime('now', 'localtime', '-' || ((? - n) * 365 * 1440 / ?) || ' minutes'),
         1, ? + n, (SELECT value FROM json_each(?) WHERE key = n % ?), 1, 1,
         ${"1600000, ".repeat(5)} '一年的销售'
       FROM counted`,
      bills,
      id,
      bills,
      bills,
      place,
      JSON.stringify(customers),
      customers.length,
    );
    const made = `FROM bill, (SELECT column1 AS nth FROM (VALUES ${nth})) WHERE bill.id > ${id}`;
    // Ten lines of 160000 make up the 1600000 of their bill. The factor 7919 shares no divisor
    // with 100,000, so 100,000 lines in a row touch each of the goods exactly once.
    db.run(
      `INSERT INTO bill_line (bill, place, party, goods, unit, warehouse, nums, base, price, discount, discountprice, total)
       SELECT bill.id, nth, customer, ${goods}, 1, 1, 20000, 20000, 80000, 1000000, 80000, 160000 ${made}`,
    );
    db.run("UPDATE bill SET approved = 1 WHERE id > ?", id);
    // Uses the same `goods` expression as the lines, so each entry takes out what its line sold.
    db.run(
      `INSERT INTO book_stock (goods, warehouse, amount, cost, total, time, type, module, bill, place, line)
       SELECT ${goods}, 1, -20000, -100000, -160000, time, 4, 'sale', bill.id, place, nth ${made}`,
    );
    // The whole sum of the bill enters the account below, so the customer's balance moves by 0.
    db.run(
      `INSERT INTO book_customer (party, amount, time, type, module, bill)
       SELECT customer, 0, time, 4, 'sale', id FROM bill WHERE id > ?`,
      id,
    );
    db.run(
      `INSERT INTO book_account (party, amount, time, type, module, bill, text, user)
       SELECT 1, 1600000, time, 2, 'sale', id, '销售收入', 1 FROM bill WHERE id > ?`,
      id,
    );
    db.run("INSERT INTO number_taken SELECT 'XSD', number FROM bill WHERE id > ?", id);
  });
  db.measure();
}
