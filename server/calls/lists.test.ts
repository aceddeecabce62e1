/*
 * Runs `list` against a database in memory and compares the rows and the count it answers. A small
 * table of shops serves for filters, search, bounds, paging and grants; a large one of parts
 * checks that paging along an index gives the same page as plain sorting. The tests share one
 * database, and the grant entered by the second stays in it.
 */
import { beforeAll, expect, test } from "vitest";
import { Db } from "../db/database";
import { remember } from "../db/search";
import type { Fields } from "./call";
import { list } from "./lists";
import { granted } from "./grants";
import { nobody } from "./users";

const db = new Db(":memory:");
const user = { ...nobody, id: 1 };

beforeAll(() => {
  db.run("CREATE TABLE shop (id INTEGER PRIMARY KEY, name TEXT, city TEXT, time TEXT, is_stop INTEGER)");
  // They get the ids 1 to 4 in this order, which the expected lists name. The first time has no
  // seconds and the second lies 30 seconds into the same minute, so that the bounds are tried on
  // both.
  const shops: [string, string, string, number][] = [
    ["重庆银行", "A", "2026-01-01 10:00", 0],
    ["Tea & Co", "A", "2026-01-01 10:00:30", 0],
    ["百货", "B", "2026-01-02 09:00:00", 0],
    ["旧店", "B", "2026-01-02 09:00:00", 1],
  ];
  for (const [name, city, time, is_stop] of shops) {
    remember(db, "shop", db.insert("shop", { name, city, time, is_stop }), [name], is_stop === 1);
  }
  db.insert("user", { id: 1, user: "a", password: "", name: "a" });
});

/**
 * Without `grants` the condition is false, as it also is when `granted` finds no limit; `list` has
 * to pass over it.
 */
const ask = (fields: Fields, grants = false) => {
  const { info, count } = list<{ id: number }>(
    { module: "shop", verb: "lists", fields, user, db, address: "" },
    {
      columns: "id",
      from: "shop",
      where: [grants && granted(db, user, "merchant", "shop.id")],
      filters: { city: "city = ?" },
      time: "time",
      stopped: "is_stop",
      search: { kind: "shop", id: "shop.id" },
      sort: { free: { name: "name" } },
      order: "id DESC",
    },
    ({ id }) => id,
  );
  return { info, count };
};

// Each row holds a title, the fields sent, the ids expected in order and the count. The count is
// of all matches, not of the page: page 9 is empty and still counts 3. "constructor" is a name
// that every plain object inherits, so it must not pass for a sort field.
test.each<[string, Fields, number[], number]>([
  ["stopped ones stay out", {}, [3, 2, 1], 3],
  ["only stopped ones", { is_stop: "1" }, [4], 1],
  ["the second page", { page: "2", limit: "2" }, [1], 3],
  ["a full page", { limit: "2" }, [3, 2], 3],
  ["a page behind the last", { page: "9" }, [], 3],
  ["nonsense for a page", { page: "-1", limit: "x" }, [3, 2, 1], 3],
  ["an empty filter", { city: "", keyword: " " }, [3, 2, 1], 3],
  ["a filter", { city: "A" }, [2, 1], 2],
  ["pinyin initials", { keyword: "CQYH" }, [1], 1],
  ["a part of the name", { keyword: "tea &" }, [2], 1],
  ["a stopped one by keyword", { keyword: "旧", is_stop: "1" }, [4], 1],
  ["the end bound holds its whole minute", { end_time: "2026-01-01 10:00" }, [2, 1], 2],
  ["the start bound with seconds", { start_time: "2026-01-01 10:00:00" }, [3, 2, 1], 3],
  ["sorted", { sortField: "name", sortType: "asc" }, [2, 3, 1], 3],
  ["a sort field from outside", { sortField: "constructor", sortType: "asc; DROP TABLE shop" }, [3, 2, 1], 3],
])("%s", (_name, fields, info, count) => {
  expect(ask(fields)).toEqual({ info, count });
});

test("no grant allows all, one allows only itself", () => {
  // Has to come before the insert: the first grant turns "sees all" into "sees only these".
  expect(ask({}, true).count).toBe(3);
  db.insert("user_grant", { user: 1, kind: "merchant", record: 2 });
  expect(ask({}, true).info).toEqual([2]);
});

test("a page along an index is the one that sorting would give", () => {
  db.run("CREATE TABLE part (id INTEGER PRIMARY KEY, shop INTEGER, size INTEGER)");
  db.run("CREATE INDEX part_size ON part (size)");
  // Even numbers go to shop 1: n = 2 gives size 15838 % 1000 = 838. Each size comes up 25 times,
  // so the order within equal sizes matters too.
  db.run(`WITH RECURSIVE counted (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counted WHERE n < 25000)
    INSERT INTO part (shop, size) SELECT 1 + n % 2, n * 7919 % 1000 FROM counted`);
  // With `columns` the page is read along `part_size`, and CROSS JOIN keeps `part` as the outer
  // table. The id is sorted the same way as the size, as the index holds equal sizes in order of
  // id.
  const page = (sortType: string, columns?: string[]) =>
    list(
      { module: "part", verb: "lists", fields: { sortField: "size", sortType, page: "3" }, user, db, address: "" },
      {
        columns: "part.id",
        from: "shop JOIN part ON part.shop = shop.id",
        where: [
          ["city = ?", "A"],
          ["shop.id = ?", 1],
        ],
        sort: {
          free: {
            size: columns
              ? { columns, from: "part INDEXED BY part_size CROSS JOIN shop ON part.shop = shop.id" }
              : "part.size",
          },
        },
        order: `part.id ${sortType}`,
      },
    );
  for (const way of ["asc", "desc"]) expect(page(way, ["part.size", "part.id"])).toEqual(page(way));
  // Half of the 25000 parts, those of shop 1, however short the page is.
  expect(page("asc").count).toBe(12_500);
});
