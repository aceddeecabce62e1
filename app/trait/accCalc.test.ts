/*
 * Pins down how amounts are rounded and written, and which values count as zero.
 */
import { expect, test } from "vitest";
import { calcSamePc, getDigit, isZero, roundTo } from "./accCalc";

test.each([
  [2.345, 2, 2.35],
  [-2.345, 2, -2.34],
  [-2.5, 0, -2],
  [-2.51, 0, -3],
  [-0.5, 0, 0],
  [1.005, 2, 1.01],
])("%d to %d places is %d: halves go up", (value, places, expected) => {
  // toBe tells 0 from -0, so -0.5 has to become a plain 0.
  expect(roundTo(value, places)).toBe(expected);
});

test.each([
  [3, 2, "3.00"],
  [2.5, 3, "2.500"],
  [1.26, 0, "1.26"],
  [1.005, 9, "1.01"],
  [-0.001, 2, "0.00"],
  ["", 2, "0.00"],
])("%s with %d places reads %s", (value, places, expected) => {
  // Nine places lie outside 1 to 8, so 1.005 is written with two.
  expect(calcSamePc(value, places)).toBe(expected);
});

test.each([
  ["", 0],
  ["   ", 0],
  [null, 0],
  [undefined, 0],
  ["abc", 0],
  ["12.5kg", 0],
  ["12.5", 12.5],
])("%j holds %d", (value, expected) => {
  expect(getDigit(value)).toBe(expected);
  expect(isZero(value)).toBe(expected === 0);
});
