/*
 * Checks that keywords find records by parts of their texts, first through the index and at last
 * without it. The tests share one database and depend on their order: the second changes and then
 * forgets record 2, and the third drops the index.
 */
import { expect, test } from "vitest";
import { Db } from "./database";
import { forget, hits, remember } from "./search";

const db = new Db(":memory:");
const found = (keyword: string, isStopped?: boolean) => {
  const [sql, ...values] = hits(db, "shop", keyword, isStopped);
  return db.all<{ found: number }>(`${sql} ORDER BY found`, ...values).map((row) => row.found);
};

// "shop" is not among the kinds whose sound is stored, so no table of that name is needed.
remember(db, "shop", 1, ["重庆银行", "AB-12", '5" 杯 & "碗"']);
remember(db, "shop", 2, ["百货", "12", "OR 百"], true);

// A single character is looked up as the start of a pair, so "行" is found even where no character
// follows it. "行a" fails because each text ends its own run of pairs.
test.each<[string, string, number[]]>([
  ["any part", "庆银", [1]],
  ["one character", "百", [2]],
  ["one that ends a text", "行", [1]],
  ["capitals or not", "ab-1", [1]],
  ["pinyin initials of the name", "CQYH", [1]],
  ["several texts", "12", [1, 2]],
  ["no text across two", "行a", []],
  ["characters apart", "重行", []],
  ["signs as they are", '5" 杯 & "', [1]],
  ["words of the query language", "or 百", [2]],
  ["nothing of a longer one", "百货店", []],
])("a keyword finds %s", (_what, keyword, ids) => expect(found(keyword)).toEqual(ids));

test("stopped, resumed, changed and deleted records are found as they are now", () => {
  expect([found("12", false), found("12", true)]).toEqual([[1], [2]]);
  remember(db, "shop", 2, ["超市", "12"]);
  expect([found("12", false), found("12", true), found("百")]).toEqual([[1, 2], [], []]);
  forget(db, "shop", 2);
  expect(found("超市")).toEqual([]);
});

test("texts kept before there was an index are found", () => {
  db.run("DROP TABLE search_shop");
  expect(found("银行")).toEqual([1]);
});
