/*
 * Runs counted lines through `counted` and then `rowFigures`, so that the words shown on a line
 * and the difference that is posted are checked against each other, with several units and with
 * one.
 */
import { expect, test } from "vitest";
import { counted, rowFigures, type StocktakeLine } from "./stocktake";

/**
 * Largest first and base unit last, the order in which `inUnits` divides.
 */
const units = [
  { nums: 24, nameOr: "箱" },
  { nums: 6, nameOr: "盒" },
  { nums: 1, nameOr: "个" },
];
/**
 * With units, `countOf` ignores the line's own `sjNums` and adds up the units.
 */
const line = (book: number, sjNums: unknown, of = units) => {
  // The whole count stands in the base unit.
  const multi = of.map((unit) => ({ ...unit, sjNums: unit.nums === 1 ? sjNums : "" }));
  return {
    sjNumsOr: book,
    sjNums,
    unitinfo: { id: 1, name: "个" },
    multi_unit_info: multi,
  } as unknown as StocktakeLine;
};

// Books 55, shelf 48: the difference is -7, its words start at the first unit that fits into 7, so
// 6 + 1 gives "-(1 盒 / 1 个)". In floating point 0.1 - 0.3 is not exactly -0.2, which the last row
// would notice.
test.each([
  [55, 48, units, "2 箱", "-(1 盒 / 1 个)", -7],
  [55, 104, units, "4 箱 / 1 盒 / 2 个", "2 箱 / 0 盒 / 1 个", 49],
  [55, 5, units, "0 箱 / 0 盒 / 5 个", "-(2 箱 / 0 盒 / 2 个)", -50],
  [55, "", units, "", "无盈亏", 0],
  [10, 7, [], "7 个", "-(3 个)", -3],
  [10, 0, [], "0 个", "-(10 个)", -10],
  [10, "", [], "", "无盈亏", 0],
  [0.3, 0.1, [], "0.1 个", "-(0.2 个)", -0.2],
])("books %s, shelf %s", (book, nums, of, sjNumsStr, ykStr, pl_nums) => {
  const shown = counted(line(book, nums, of));
  expect(shown).toMatchObject({ sjNumsStr, ykStr });
  expect(rowFigures(shown).pl_nums).toBe(pl_nums);
});
