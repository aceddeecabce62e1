import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { followNums, moveLines, takeLoaded } from "./lines";

const line = (more: Partial<BillLine>) =>
  ({ goods: 1, unit: 1, warehouse: 1, warehouseDis: "主仓", nums: 3, price: 3.33, total: 10, ...more }) as BillLine;

test.each([
  ["an amount that no price makes up", { discountprice: 3.33 }, 2, 6.66],
  ["a price that was cut to nothing", { nums: 9995, discountprice: 0, total: 79.96 }, 5000, 40],
  ["more than there was", { discountprice: 3.33 }, 6, 20],
])("a part of a line from another bill costs its share: %s", (_, more, nums, total) => {
  const [made] = takeLoaded([line({ origin: "taken", ...more })]);
  const [whole] = [made!.nums, (made!.nums = nums)];
  followNums("xs", made!);
  expect(made!.total).toBe(total);
  made!.nums = whole;
  followNums("xs", made!);
  expect(made!.total).toBe("total" in more ? more.total : 10);
  Object.assign(made!, { discountprice: 5, nums: 2 });
  followNums("xs", made!);
  expect(made!.total).toBe(10);
});

test.each([
  ["xs", { nums: 0, serial: "", batch: "" }],
  ["xsth", { nums: 3, serial: "A,B,C", batch: "B1" }],
  ["jh", { nums: 3, serial: "A,B,C", batch: "B1" }],
])("another warehouse for what was picked, on a bill of kind %s", (code, kept) => {
  const picked = line({ serial: "A,B,C", batch: "B1" });
  moveLines(code, [picked], { id: 2, name: "二仓" });
  expect(picked).toMatchObject({ warehouse: 2, warehouseDis: "二仓", ...kept });
});
