/*
 * Checks how amounts, transactions and column names pass through `Db`, with a fresh database in
 * memory for each test. The table has one AMOUNT_INT column: decimals given to `insert` and
 * `update` are stored there as ten-thousandths and read back as text. Where a failure is provoked
 * inside a transaction, the table is read afterwards to see what stayed.
 */
import { beforeEach, expect, test } from "vitest";
import { fromUnits, toUnits } from "./amount";
import { Db } from "./database";

let db: Db;
beforeEach(() => {
  db = new Db(":memory:");
  db.run("CREATE TABLE line (id INTEGER PRIMARY KEY, name TEXT, total AMOUNT_INT)");
});

// 0.57 times 10000 falls just below 5700 in floating point, so short decimals are rounded. Longer
// ones are cut toward zero: -0.00019 is -1.9 units and becomes -1.
test.each([
  ["12.5", "12.5"],
  ["1,200", "1200"],
  ["", "0"],
  ["-0.00019", "-0.0001"],
  ["-0.00001", "0"],
  [0.57, "0.57"],
  [1e-7, "0"],
])("%s is read back as %s", (given, text) => {
  expect(fromUnits(toUnits(given))).toBe(text);
});

test.each(["abc", "-", "1e30", "690123456789"])("%s is no amount", (text) => {
  expect(() => toUnits(text)).toThrow("数字");
});

test("amounts go in and out as decimals and add up exactly", () => {
  for (let count = 0; count < 10; count++) db.insert("line", { name: "a", total: "0.1" });
  expect(db.get("SELECT total FROM line")).toEqual({ total: "0.1" });
  // Ten times 1000 units make 10000, which reads as "1". A sum has no declared column type, so
  // `decimal` must convert it in the SQL.
  expect(db.get("SELECT decimal(sum(total)) AS total FROM line WHERE total < units(?)", "0.2")).toEqual({ total: "1" });
  db.update("line", 1, { total: null });
  expect(db.get("SELECT total FROM line WHERE id = 1")).toEqual({ total: null });
});

test("a failure takes the whole transaction back, the inner one too", () => {
  const work = () => {
    db.insert("line", { name: "outer" });
    // Finds a transaction open and joins it, so it commits nothing by itself.
    db.transaction(() => db.insert("line", { name: "inner" }));
    throw new Error("refused");
  };
  expect(() => db.transaction(work)).toThrow("refused");
  expect(db.all("SELECT * FROM line")).toEqual([]);
});

test("names that are no columns never reach the SQL", () => {
  expect(() => db.insert("line", { "name) VALUES ('x'); --": "a" })).toThrow("has no column");
  expect(() => db.update("line", 1, { "id = 2, name": "a" })).toThrow("has no column");
});

test("what only reads writes nothing, and may write again afterwards", () => {
  expect(() => db.reading(() => db.insert("line", { name: "a" }))).toThrow("readonly");
  expect(db.reading(() => db.all("SELECT * FROM line"))).toEqual([]);
  // Works because `reading` lifts the ban on writing even when its work threw.
  db.insert("line", { name: "a" });
});
