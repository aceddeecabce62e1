/*
 * Checks how labels are counted and how ticking rows changes the choice, on plain arrays without
 * any screen.
 */
import { expect, test } from "vitest";
import { allOf, countLabels, toggled, type Chosen } from "./choice";

const chosen = (more: Partial<Chosen>): Chosen => ({ id: 1, printNums: 1, ...more });

// In the second case "" counts as 1 and "2.9" is cut to 2, giving 3. In the third only the stock
// of 5 adds anything.
test.each<[name: string, rows: Partial<Chosen>[], byStock: boolean, labels: number]>([
  ["two copies of each of four items", [{ attr_nums: 4, printNums: 2 }], false, 8],
  ["an emptied box is one copy", [{ printNums: "" }, { printNums: "2.9" }], false, 3],
  ["stock counts in whole pieces above zero", [{ stock: 5 }, { stock: -2 }, { stock: 0 }, { stock: "0.9" }], true, 5],
])("%s", (_name, rows, byStock, labels) => expect(countLabels(rows.map(chosen), byStock)).toBe(labels));

test("全选 takes the rows that are seen, and leaves copies as they were", () => {
  // Numeric ids here meet string ids below, so the match must go by text; 9 is not among the rows
  // and drops out.
  const before = [chosen({ id: 1, printNums: 3 }), chosen({ id: 2 }), chosen({ id: 9, printNums: 5 })];
  const after = allOf(before, [{ id: "1" }, { id: "2" }, { id: "3" }]);
  expect(after.map(({ id, printNums }) => [String(id), printNums])).toEqual([
    ["1", 3],
    ["2", 1],
    ["3", 1],
  ]);
});

test("what is ticked again starts from one copy", () => {
  const without = toggled([chosen({ printNums: 3 })], { id: "1" });
  expect(without).toEqual([]);
  expect(toggled(without, { id: "1" })).toMatchObject([{ id: "1", printNums: 1 }]);
});
