/*
 * Runs made-up bill lines through the sharing of a cost and compares the prices and totals that
 * are left on them. The functions under test change the lines in place, so results are read from
 * the same objects that went in. Single calls come first; the later tests chain them, since what a
 * line was worth at the first sharing is kept on it and decides the next one.
 */
import type { BillLine } from "@contract/bills";
import type { CostRow } from "@contract/replies/loadedBills";
import { beforeEach, expect, test } from "vitest";
import { markPreset, setStorageSync, takeLoaded } from "@/trait";
import { lineFigures } from "@/trait/logic/goods";
import { fillCosts, findShares, followCosts, lacksCost, takeCosts } from "./cost";

beforeEach(() => void setStorageSync("sysCfg", {}));

/**
 * An attr of -1 matches the empty attr of a cost row, and numeric ids match text ones, as keys are
 * joined into strings.
 */
const line = (fields: object) =>
  ({
    warehouse: 1,
    goods: 7,
    attr: -1,
    batch: "",
    unit: 3,
    nums: 2,
    price: 20,
    discountprice: 18,
    total: 36,
    ...fields,
  }) as BillLine;
const row = (fields: object): CostRow => ({
  warehouse: "1",
  goods: "7",
  attr: "",
  batch: "",
  unit: "3",
  isGetCost: 1,
  cost: "8",
  ...fields,
});
const worth = ({ price, discountprice, total }: BillLine) => [price, discountprice, total];

// Only the first row with the line's key is asked, so a known cost in a second one is not used. In
// the last case 7 times the cost is 9.9999999999999999998, which rounding to 8 places turns into
// 10.
test.each<[string, object, object[], unknown[]]>([
  ["its cost", {}, [{}], [8, 8, 16]],
  ["the price it had, without a row of its own", { goods: 8 }, [{}], [20, 18, 36]],
  ["the price it had, elsewhere", { warehouse: 2 }, [{}], [20, 18, 36]],
  ["the price it had, as another item", { attr: 5 }, [{}], [20, 18, 36]],
  ["the cost of its own unit", { unit: 4 }, [{}, { unit: 4, cost: 96 }], [96, 96, 192]],
  ["the cost of goods without batch", { batch: "空批次" }, [{ batch: "B1", cost: 1 }, {}], [8, 8, 16]],
  ["the price it had, where the first of its rows knows none", {}, [{ isGetCost: 0 }, {}], [20, 18, 36]],
  ["whole cents in all, however they divide", { nums: 7 }, [{ cost: "1.4285714285714285714" }], [10 / 7, 10 / 7, 10]],
])("a used line takes %s", (_, fields, rows, expected) => {
  const used = line(fields);
  takeCosts([used], [], { tab: rows.map(row), total: "0" });
  expect(worth(used)).toEqual(expected);
});

test.each<[string, object[], number[]]>([
  ["one takes all", [{ nums: 3 }], [100]],
  ["by their amounts", [{ total: 30 }, { total: 10 }], [75, 25]],
  [
    "by quantity where nothing has a price",
    [
      { total: 0, nums: 1 },
      { total: 0, nums: 4 },
    ],
    [20, 80],
  ],
  ["the last takes the rest", [{ total: 5 }, { total: 5 }, { total: 5 }], [33.33, 33.34, 33.33]],
])("what was used passes to the new goods: %s", (_, lines, shares) => {
  const made = lines.map(line);
  takeCosts([], made, { tab: [], total: "100" });
  expect(made.map(({ total }) => total)).toEqual(shares);
  expect(made.map(({ price, discount, nums }) => [price, discount, nums])).toEqual(
    made.map(({ total, nums }) => [Number(total) / Number(nums), 100, nums]),
  );
});

// A price of 130 leaves 100 - 130, which is held at 0, so the other line gets nothing rather than
// a negative total.
test.each<[string, object[], number[]]>([
  ["all, where nothing has a price", [{ nums: 1 }, { nums: 4 }], [20, 80]],
  ["what the priced ones leave", [{ price: 30, total: 30 }, { nums: 1 }], [30, 70]],
  ["nothing, where the priced ones have it all", [{ price: 130, total: 130 }, { nums: 1 }], [130, 0]],
])("new goods without a price take %s", (_, lines, totals) => {
  const made = lines.map((fields) => line({ price: 0, discountprice: 0, total: 0, ...fields }));
  fillCosts([], made, { tab: [], total: "100" });
  expect(made.map(({ total }) => total)).toEqual(totals);
});

test("a cost that was shared among cents is shared anew by what the goods are worth", () => {
  const made = [10, 20, 30].map((price) => line({ nums: 1, price, discountprice: price, total: price }));
  const cost = (total: string) => ({ tab: [], total });
  // One cent leaves two of the three lines at 0, yet each keeps its worth of 10, 20 or 30. That is
  // why 600 can still be split 1:2:3.
  takeCosts([], made, cost("0.01"));
  // A new tax rate must not pass for a typed price: this line still takes its 100 of the 600.
  lineFigures("jh", "editor").setTaxRate(made[0]!, 6);
  followCosts([], made, cost("600"));
  expect(made.map(({ total }) => total)).toEqual([100, 200, 300]);
  // The typed 150 stays out of the sharing: of 60 nothing is left for the others, of 450 they
  // split 300 as 10 to 20.
  Object.assign(made[2]!, { price: 150, discountprice: 150, total: 150 });
  followCosts([], made, cost("60"));
  expect(made.map(({ total }) => total)).toEqual([0, 0, 150]);
  followCosts([], made, cost("450"));
  expect(made.map(({ total }) => total)).toEqual([100, 200, 150]);
});

test("new goods that had a price when the others got theirs keep it", () => {
  const made = [
    line({ nums: 1, price: 30, discountprice: 30, total: 30 }),
    line({ price: 0, discountprice: 0, total: 0 }),
  ];
  // fillCosts clears this mark because the line has a price but no share; otherwise followCosts
  // would count the line among those that share, and its 30 would be replaced.
  markPreset(made[0]!, "");
  fillCosts([], made, { tab: [], total: "100" });
  followCosts([], made, { tab: [], total: "200" });
  expect(made.map(({ total }) => total)).toEqual([30, 170]);
});

// The used 3.33 and 6.66 fall 0.01 short of 10, which is less than 0.01 for each used line, so the
// goods count as sharing. 41 against 40 is too far off and stays as typed.
test.each<[string, { used: number[]; made: number[]; lacks: boolean; totals: number[] }]>([
  ["by what they are worth", { used: [40], made: [30, 10], lacks: false, totals: [60, 20] }],
  ["though no price makes it up", { used: [10], made: [6.67, 3.33], lacks: false, totals: [53.36, 26.64] }],
  ["though one was left with nothing", { used: [0.01], made: [0.01, 0], lacks: false, totals: [80, 0] }],
  ["though its parts were cut", { used: [3.33, 6.66], made: [10], lacks: false, totals: [80] }],
  ["not where somebody has typed a price", { used: [40], made: [30, 11], lacks: false, totals: [30, 11] }],
  ["all of it where nobody knew one", { used: [0], made: [0, 0], lacks: true, totals: [40, 40] }],
])("stored goods share a new cost %s", (_, { used, made, lacks, totals }) => {
  const load = (total: number) => {
    const price = Math.floor((total / 3) * 10_000) / 10_000;
    return line({ nums: 3, price, discount: 100, discountprice: price, total });
  };
  const lines = takeLoaded(made.map(load));
  findShares(used.map(load), lines);
  expect(lines.map(({ total }) => total)).toEqual(made);
  expect(lacksCost(lines)).toBe(lacks);
  followCosts([], lines, { tab: [], total: "80" });
  expect(lines.map(({ total }) => total)).toEqual(totals);
});
