/*
 * Checks how a quantity is told in the largest unit, split over the units and counted in base
 * units, and how one typed in the largest unit is converted back.
 */
import type { UnitEntry } from "@contract/replies/goods";
import { expect, test } from "vitest";
import { calcAssistFNumsQuick, calcAssistNumsQuick } from "./units";

const entry = (id: number, name: string, nums: number, index: number, is_new = 0): UnitEntry => ({
  id,
  name: `${name}(${nums})`,
  nameOr: name,
  nums: String(nums),
  index,
  is_new,
});
/**
 * The 套 has is_new 1 and an index outside the chain of 0 to 2, so it is neither converted nor used
 * in a split. The largest unit has to stand last.
 */
const cup = {
  unitinfo: { name: "个" },
  multi_unit_info: [entry(1, "个", 1, 0), entry(4, "套", 6, 9, 1), entry(2, "包", 10, 1), entry(3, "箱", 100, 2)],
};

// 12.35 包 are 123.5 pieces: 1 箱 leaves 23.5, 2 包 leave 3.5, and 3 个 drop the half that sm still
// shows.
test.each([
  [3, "2", { lgVal: 0.3, lg: "3 包", sm: "30个" }],
  [105, 1, { lgVal: 1.05, lg: "1 箱 / 5 个", sm: "105个" }],
  [200, 1, { lgVal: 2, lg: "2 箱", sm: "200个" }],
  [12.35, 2, { lgVal: 1.23, lg: "1 箱 / 2 包 / 3 个", sm: "123.5个" }],
  [0, 1, { lgVal: 0, lg: "", sm: "0个" }],
  [-105, 1, { lgVal: -1.05, lg: "-1 箱 / 5 个", sm: "-105个" }],
  [7, 4, { lgVal: 7, lg: "7套(6)", sm: "7套(6)" }],
  [7, 99, { lgVal: 7, lg: "7个", sm: "7个" }],
])("%d of unit %s", (nums, unit, expected) => {
  expect(calcAssistNumsQuick(nums, unit, cup)).toEqual(expected);
});

test("what was typed in the largest unit comes back in the line's", () => {
  expect(calcAssistFNumsQuick("1.5", 2, cup)).toBe(15);
});

test("goods with one unit, or with a broken list, keep the quantity", () => {
  expect(calcAssistNumsQuick(7, 1, { unitinfo: null })).toEqual({ lgVal: 7, lg: "7", sm: "7" });
  expect(calcAssistFNumsQuick(7, 1, { multi_unit_info: [entry(1, "个", 0, 0)] })).toBe(7);
});
