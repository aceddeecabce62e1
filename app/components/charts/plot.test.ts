/*
 * Checks the line chart's scale and path, the choice of labelled points and the split of a ring
 * against results worked out by hand.
 */
import { expect, test } from "vitest";
import { labelled, plot, shares } from "./plot";

const frame = { width: 100, height: 100, top: 10, bottom: 10, side: 10 };

test("values below zero stay in the frame, and zero is always in sight", () => {
  const { y, least, most } = plot([[-50, 50]], frame);
  expect([least, most, y(50), y(0), y(-50)]).toEqual([-50, 50, 10, 50, 90]);
  // The scale runs from 0 to 60 here, not from 30, so zero lands at 10 + 60 / 60 * 80 = 90.
  expect(plot([[30, 60]], frame).y(0)).toBe(90);
});

test.each([
  [[[7]], "M50 10"],
  [[[0, 0]], "M10 90C50 90 50 90 90 90"],
  [[[]], ""],
])("%j is drawn as %s", (series, path) => {
  expect(plot(series, frame).curve(series[0]!)).toBe(path);
});

// Steps count back from the last point: ceil(45 / 7) = 7 gives 44, 37 and so on down to 2.
test.each([
  [7, 7, [0, 1, 2, 3, 4, 5, 6]],
  [45, 7, [2, 9, 16, 23, 30, 37, 44]],
  [1, 7, [0]],
  [0, 7, []],
])("of %i days, %i words at most: %j", (count, most, expected) => {
  expect(labelled(count, most)).toEqual(expected);
});

test("an overdrawn account takes no part of the ring", () => {
  expect(shares([-20, 30, 10])).toEqual([
    { length: 0, from: 0 },
    { length: 75, from: 0 },
    { length: 25, from: 75 },
  ]);
  expect(shares([0, 0])).toEqual([
    { length: 0, from: 0 },
    { length: 0, from: 0 },
  ]);
});
