import type { BillLine } from "@contract/bills";
import { expect, test } from "vitest";
import { setStorageSync } from "../../storage";
import { amountOf, followNums, moveLines, sumAdded, sumLines, takeLoaded } from "./lines";

const line = (more: Partial<BillLine>) =>
  ({ goods: 1, unit: 1, warehouse: 1, warehouseDis: "主仓", nums: 3, price: 3.33, total: 10, ...more }) as BillLine;

test.each([
  ["an amount that no price makes up", { discountprice: 3.33 }, 2, 6.67],
  ["weighed goods, whose amount was cut", { nums: 20.5, discountprice: 5.35, total: 109.67 }, 2, 10.7],
  ["a price that was cut to nothing", { nums: 9995, discountprice: 0, total: 79.96 }, 5000, 40],
  ["more than there was, at its own price", { discountprice: 3.33 }, 6, 19.99],
  ["more small parts than there were", { nums: 995, discountprice: 0, total: 7.96 }, 2000, 16],
  ["given back instead", { discountprice: 3.33 }, -3, -9.99],
])("a part of a line from another bill costs its share: %s", (_, more, nums, total) => {
  const [made] = takeLoaded([line({ origin: "taken", ...more })]);
  const whole = made!.nums;
  made!.nums = nums;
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
  { kept: "a nail at 0.35", whole: { nums: 1, total: 0.35, tax: 0.05, tax_total: 0.4 }, nums: 1000 },
  { kept: "ten nails for 3.50", whole: { nums: 10, total: 3.5, tax: 0.46, tax_total: 3.96 }, nums: 1000 },
])("$kept has the tax of its price when there are a thousand", ({ whole, nums }) => {
  setStorageSync("sysCfg", { isCanTax: 1, isCanSaleTax: 1, saleTaxRate: 13, saleTaxPriceMode: "price" });
  const prices = { price: 0.35, discountprice: 0.35, tax_rate: 13, tax_price: 0.4, tax_discountprice: 0.4 };
  const [nail] = takeLoaded([line({ origin: "taken", ...prices, ...whole })]);
  nail!.nums = nums;
  followNums("xs", nail!);
  expect(nail).toMatchObject({ total: 350, tax: 45.5, tax_total: 395.5 });
  setStorageSync("sysCfg", {});
});

test("what is seen of a line is what counts in the sum, also below zero", () => {
  const lines = [12.2877, 12.2877, 12.2877, 12.2877, -3.129].map((total) => line({ nums: 1.23, total }));
  expect(lines.map((each) => amountOf(each))).toEqual([12.28, 12.28, 12.28, 12.28, -3.12]);
  expect(sumLines("xs", lines)).toEqual({ totalNums: 6.15, totalPrice: 46 });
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

test("what goes beyond the other bill's goods was added, each goods for itself", () => {
  const cup = { goods: 1, origin: "taken", originTotal: 120 } as const;
  const plate = { goods: 2, origin: "taken", originTotal: 12 } as const;
  const sum = (...lines: Partial<BillLine>[]) => sumAdded(lines.map(line));
  expect(sum({ ...cup, total: 120 }, { ...plate, total: 12 })).toBe(0);
  expect(sum({ ...cup, total: 132 })).toBe(12);
  expect(sum({ ...cup, total: 96 }, { ...cup, total: 36 })).toBe(12);
  expect(sum({ ...cup, total: 60 }, { goods: 1, total: 24 })).toBe(24);
  expect(sum({ ...cup, originTotal: -120, total: -60 })).toBe(0);
});
