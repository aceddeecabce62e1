/*
 * Feeds each result of sortBy into the next call.
 */
import { expect, test } from "vitest";
import { sortBy, startSorting, type SortOption } from "./sorting";

test("a row sorts downwards first and turns with each further tap", () => {
  const options: SortOption[] = [{ name: "默认", notIcon: true }, { name: "金额" }, { name: "单号" }];
  let sorting = startSorting;
  // Row 1 gives desc, asc, desc; row 2 starts at desc, row 1 starts anew, and row 0 has notIcon.
  const taps = [1, 1, 1, 2, 1, 0].map((position) => (sorting = sortBy(options, sorting, position)).direction);
  expect(taps).toEqual(["desc", "asc", "desc", "desc", "desc", ""]);
});
