import { expect, test } from "vitest";
import { itemsOf, rangeOf, recount, totalStrOf } from "./items";

const node = (name: string, values: Record<string, number>, ...checked: number[]) =>
  recount({
    id: name,
    name,
    isChild: 0,
    isChildChecked: 0,
    childCheckedNums: 0,
    child: Object.entries(values).map(([value, id]) => ({ id, name: value, checked: Number(checked.includes(id)) })),
  });
const colour = node("颜色", { red: 11, blue: 12, green: 13 }, 11, 12);
const size = node("尺寸", { S: 21, M: 22 }, 21);
const cloth = node("材质", { cotton: 31, linen: 32 }, 31, 32);
const tree = [colour, size, cloth];

test.each([
  ["several values first", { isOld: true }, ["11_31_21", "11_32_21", "12_31_21", "12_32_21"], "red|cotton|S"],
  ["as the attributes stand", { isOld: false }, ["11_21_31", "11_21_32", "12_21_31", "12_21_32"], "red|S|cotton"],
  [
    "as the goods has them",
    { isOld: true, like: { id: "31_11_22", name: "" } },
    ["31_11_21", "31_12_21", "32_11_21", "32_12_21"],
    "cotton|red|S",
  ],
  [
    "an item of fewer attributes tells no order",
    { isOld: false, like: { id: "31_11", name: "" } },
    ["11_21_31", "11_21_32", "12_21_31", "12_21_32"],
    "red|S|cotton",
  ],
])("items: %s", (_what, order, ids, first) => {
  const items = itemsOf(tree, order);
  expect(items.map(({ id }) => id)).toEqual(ids);
  expect(items[0]!.name).toBe(first);
});

test("one value of each attribute makes one item, no value none", () => {
  expect(itemsOf([node("颜色", { red: 11 }, 11), size], { isOld: true })).toEqual([{ id: "11_21", name: "red|S" }]);
  expect(itemsOf([node("颜色", { red: 11 })], { isOld: true })).toEqual([]);
  expect(totalStrOf(tree)).toBe("red|blue,S,cotton|linen");
});

test.each([
  [[8, "12.50"], "8 ~ 12.5"],
  [[0, 12.5], "0 ~ 12.5"],
  [["9", "10"], "9 ~ 10"],
  [[8, "8.0"], "8"],
  [[0, ""], ""],
  [[], ""],
])("%j is told as %j", (values, text) => expect(rangeOf(values)).toBe(text));
