import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { followNums, takeLoaded } from "../form/lines";
import { takeUnit } from "./pieces";

const units = [
  { id: 1, nameOr: "个", nums: "1" },
  { id: 2, nameOr: "盒", nums: "12" },
];

test("a box that was sold costs the same as twelve pieces, and as a box again", () => {
  const sold = { unit: 2, nums: 1, price: 791.21, discountprice: 791.21, total: 791.21, multi_unit_info: units };
  const [line] = takeLoaded([{ ...sold, origin: "taken" } as unknown as BillLine]);
  function count(nums: number) {
    line!.nums = nums;
    followNums("xsth", line!);
    return line!.total;
  }
  takeUnit(line!, 1);
  expect(line).toMatchObject({ unit: 1, unitName: "个", price: 65.93 });
  expect([count(12), count(6)]).toEqual([791.21, 395.61]);
  takeUnit(line!, 2);
  expect([line!.unitName, count(1)]).toEqual(["盒", 791.21]);
  expect(takeUnit(line!, 3)).toBe(false);
});
