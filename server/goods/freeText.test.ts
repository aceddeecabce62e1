/*
 * Runs typical chat lines through `readOrder`, once with a single wish per line and once with a
 * whole message, where what orders nothing must turn up in `left`.
 */
import { expect, test } from "vitest";
import { readOrder } from "./freeText";

/**
 * 大箱 stands behind 箱, so the longer unit has to win whatever the order. 条, 把 and 板 are missing
 * here, yet the cases expect them as units.
 */
const units = ["瓶", "箱", "大箱", "支"];

test.each([
  ["1. 牛奶 ５箱", "牛奶 5 箱"],
  ["五箱牛奶", "牛奶 5 箱"],
  ["①汽水x3瓶", "汽水 3 瓶"],
  ["3、牛奶两大箱", "牛奶 2 大箱"],
  ["7号电池2板", "7号电池 2 板"],
  ["洗手液500毫升3瓶", "洗手液500毫升 3 瓶"],
  ["A4纸 20", "A4纸 20 "],
  ["毛巾（蓝色）：十二条", "毛巾(蓝色) 12 条"],
  ["麻烦给我来半箱苹果，谢谢", "苹果 0.5 箱"],
  ["五粮液3瓶", "五粮液 3 瓶"],
  ["中性笔 一百二十支（要黑的）", "中性笔 120 支"],
  ["雨伞1,000把", "雨伞 1000 把"],
])("%s", (text, wish) => {
  const { wishes } = readOrder(text, units);
  expect(wishes.map(({ name, nums, unit }) => `${name} ${nums} ${unit}`)).toEqual([wish]);
});

test("greetings, sizes and telephone numbers order nothing", () => {
  const text = "老板早上好\n洗手液500毫升\n电话13800138000\n牛奶5箱，汽水3瓶；下午送到";
  const { wishes, left } = readOrder(text, units);
  expect(wishes.map(({ name }) => name)).toEqual(["牛奶", "汽水"]);
  expect(left).toEqual(["老板早上好", "洗手液500毫升", "电话13800138000", "下午送到"]);
});
