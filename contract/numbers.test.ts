/*
 * Checks how numberOf joins prefix, date parts, digit and padded running number, with settings
 * given as numbers or as strings.
 */
import { expect, test } from "vitest";
import { numberOf } from "./numbers";

const plain = { prefix: "XS", len: 4, year: 0, month: 0, day: 0, rand: 0 };

test.each([
  [{ year: 1, day: "1" }, "XS202490001"],
  [{ month: "1", rand: 1 }, "XS370001"],
  [{ len: "6" }, "XS000001"],
  [{ len: 0 }, "XS1"],
  [{ len: "abc" }, "XS1"],
  [{ len: 9_999_999_999 }, `XS${"1".padStart(30, "0")}`],
])("%j on 9 March 2024", (changes, number) => {
  // Date counts months from 0, so 2 is March.
  expect(numberOf({ ...plain, ...changes }, new Date(2024, 2, 9), 1, 7)).toBe(number);
});
