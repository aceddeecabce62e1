/*
 * Compares lines with earlier counts: b grew from 2 to 3 and d is new, while a stayed at 2 and c
 * fell to 0.
 */
import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { grownLines } from "./newLines";

test("what a scan adds or counts up is pointed out, and what became less is not", () => {
  const lines = [
    { uuid: "a", nums: 2 },
    { uuid: "b", nums: "3" },
    { uuid: "c", nums: 0 },
    { uuid: "d", nums: 1 },
  ] as BillLine[];
  const before = new Map(Object.entries({ a: 2, b: 2, c: 5 }));
  expect(grownLines(lines, before).map(({ uuid }) => uuid)).toEqual(["b", "d"]);
});
