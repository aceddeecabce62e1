/*
 * Checks how attribute axes become groups of items, how stock entries add up for an item and
 * batch, and which price each item starts with.
 */
import type { AllReference, Axis, GoodsRow } from "@contract/replies/goods";
import { EMPTY_BATCH } from "@contract/bills";
import { expect, test } from "vitest";
import { itemGroups } from "./items";
import { priceOfItem } from "./prices";
import { stockOf } from "./stock";

const axis = (name: string, ...values: [number, string][]): Axis => ({
  id: 0,
  name,
  options: values.map(([id, value]) => ({ id, name: value })),
});
const colour = axis("颜色", [3, "红"], [4, "蓝"]);
const size = axis("尺寸", [5, "大"], [6, "小"]);
const cloth = axis("面料", [7, "棉"], [8, "麻"]);

test.each<[Axis[], Record<string, string[]>]>([
  [[size], { "": ["5 大", "6 小"] }],
  [[colour, size], { 红: ["3_5 红|大", "3_6 红|小"], 蓝: ["4_5 蓝|大", "4_6 蓝|小"] }],
  [
    [colour, cloth, size],
    {
      "红|棉": ["3_7_5 红|棉|大", "3_7_6 红|棉|小"],
      "红|麻": ["3_8_5 红|麻|大", "3_8_6 红|麻|小"],
      "蓝|棉": ["4_7_5 蓝|棉|大", "4_7_6 蓝|棉|小"],
      "蓝|麻": ["4_8_5 蓝|麻|大", "4_8_6 蓝|麻|小"],
    },
  ],
  [[axis("颜色"), size], {}],
  [[], {}],
])("items of %j", (attrChoose, groups) => {
  // Each item is flattened to its id and attrStr, so one string shows that both follow the order
  // of the axes.
  const found = itemGroups({ attrChoose } as GoodsRow).map(({ name, items }) => [
    name,
    items.map(({ id, attrStr }) => `${id} ${attrStr}`),
  ]);
  // An axis without options leaves no combination to build on, hence no groups at all, just as
  // with no axes.
  expect(Object.fromEntries(found)).toEqual(groups);
});

test.each([
  ["3_5", "", 3.75],
  ["3_5", "A", 1.5],
  ["3_5", EMPTY_BATCH, 2.25],
  ["3_6", "A", 4],
  ["9", "", 0],
  [-1, "", 7.75],
  [-1, "A", 5.5],
])("of item %s, batch %j, there are %d", (attr, batch, nums) => {
  // Item -1 with batch "" adds up everything, 1.5 + 2.25 + 4 = 7.75. Batch "" takes in every
  // batch, whereas EMPTY_BATCH finds just the entry whose batch is blank, 2.25.
  const entries = [
    { attr: "3_5", batch: "A", nums: "1.5" },
    { attr: "3_5", batch: "", nums: "2.25" },
    { attr: "3_6", batch: "A", nums: "4" },
  ];
  expect(stockOf(entries, { attr, batch })).toBe(nums);
});

test("each item starts with its own price", () => {
  const attrList = [
    { nod: "3", isLastPrice: 1, choosePrice: "8", lastPriceDay: "2024-03-05", sell: "10" },
    { nod: "4", gradePrice: "90", gradePriceFill: "discount", gradePriceOr: "100", gradeDiscount: "90" },
    { nod: "5", sell: "10" },
  ] as AllReference["attrList"];
  // Keys may be numbers or text, as they are compared as strings. Item 3 takes its last price,
  // item 4 the undiscounted 100 with discount 90, item 5 the listed price, and the unknown 6 gives
  // undefined.
  const prices = [3, "4", 5, 6].map((key) => priceOfItem({ chooseType: 4, saleType: "xs" }, { attrList }, key));
  expect(prices).toEqual([
    { price: "8", discount: 100, lastPriceDay: "2024-03-05" },
    { price: "100", discount: "90" },
    { price: "10" },
    undefined,
  ]);
});
