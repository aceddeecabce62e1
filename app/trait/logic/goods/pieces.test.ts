/*
 * Checks that changing the unit of goods taken from another bill keeps their worth. Lines are
 * loaded first, then switched between units and recounted, and the totals must match what was sold
 * despite rounded unit prices.
 */
import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { followNums, takeLoaded } from "../form/lines";
import { lineFigures } from "./figures";
import { changeUnit } from "./otherUnit";
import { takeUnit } from "./pieces";

const units = [
  { id: 1, nameOr: "个", nums: "1" },
  { id: 2, nameOr: "盒", nums: "12" },
  { id: 4, nameOr: "双", nums: "2" },
];

test("a box that was sold costs the same as twelve pieces, and as a box again", () => {
  const sold = { unit: 2, nums: 1, price: 791.21, discountprice: 791.21, total: 791.21, multi_unit_info: units };
  const [line] = takeLoaded([{ ...sold, origin: "taken" } as unknown as BillLine]);
  function count(nums: number) {
    line!.nums = nums;
    followNums("xsth", line!);
    return line!.total;
  }
  // A piece is 791.21 / 12, rounded to 65.93. Twelve times that is only 791.16, so the total of
  // 791.21 has to come from the remembered whole.
  takeUnit(line!, 1);
  expect(line).toMatchObject({ unit: 1, unitName: "个", price: 65.93 });
  expect([count(12), count(6)]).toEqual([791.21, 395.61]);
  takeUnit(line!, 2);
  expect([line!.unitName, count(1)]).toEqual(["盒", 791.21]);
  // Unit 3 is not among the units, so nothing can be converted.
  expect(takeUnit(line!, 3)).toBe(false);
});

test("seven pieces that were sold for 20 are that again, whatever they were counted in", () => {
  const sold = { unit: 1, unitName: "个", nums: 7, price: 2.85, discount: 100, discountprice: 2.85, total: 20 };
  const [line] = takeLoaded([{ ...sold, multi_unit_info: units, origin: "taken" } as unknown as BillLine]);
  const figures = lineFigures("xs", "editor");
  const change = (unit: number) => changeUnit(figures, line!, { unit, unitName: "" }, true);
  expect([change(2), change(4)]).toEqual([true, true]);
  // Taking a unit leaves the quantity alone, so seven pieces must be entered as 3.5 pairs.
  figures.setNums(line!, 3.5);
  expect(line!.total).toBe(20);
  // What is typed for one unit is the measure of those that only had their share.
  change(2);
  figures.setPrice(line!, 60);
  change(4);
  expect(line!.price).toBe(10);
  figures.setNums(line!, 7);
  change(1);
  // Pieces return to their sold price of 2.85, not to the 60 / 12 = 5 that the typed box price
  // would give.
  expect(line).toMatchObject(sold);
});
