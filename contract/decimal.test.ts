import { expect, test } from "vitest";
import { add, cut, div, mul, round, sub } from "./decimal";

test.each([
  [add(0.1, 0.2), 0.3],
  [add("2.5", 1), 3.5],
  [add("", 5), 5],
  [add(null, undefined), 0],
  [add("-", 5), 5],
  [sub(1, 0.9), 0.1],
  [sub("12.5kg", 2), 10.5],
  [mul(1.1, 3), 3.3],
  [mul("abc", 3), 0],
  [mul("1e999999999", 3), 0],
  [div(1, 3), 1 / 3],
  [div("0.3", 0.1), 3],
  [div(5, 0), Infinity],
  [div(-5, 0), -Infinity],
  [div(0, 0), NaN],
  [div("", 2), NaN],
])("sum, product and quotient %#: %d", (result, expected) => expect(result).toBe(expected));

test.each([
  [1.999, 2, 1.99, 2],
  [-1.239, 2, -1.23, -1.24],
  [-2.996, 2, -2.99, -3],
  [2.345, 2, 2.34, 2.35],
  [-2.345, 2, -2.34, -2.35],
  [1.005, 2, 1, 1.01],
  [-0.001, 2, 0, 0],
  [7.9, -1, 7, 8],
  ["", 2, NaN, NaN],
  [null, 2, NaN, NaN],
])("%s to %d places is cut to %d and rounded to %d", (value, places, expectedCut, expectedRound) => {
  expect(cut(value, places)).toBe(expectedCut);
  expect(round(value, places)).toBe(expectedRound);
});
