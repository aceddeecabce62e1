/*
 * Checks the path of a text through reading, fitting into the years on offer and writing back,
 * then the wheels built for a date.
 */
import { expect, test } from "vitest";
import { fitDate, readDate, wheelsOf, writeDate } from "./picking";

const years = { startYear: 1940, endYear: 2080 };

// "nyrs" is no known code, so it picks a day like "nyr". "15:30" holds two numbers, as many as
// "fm" has wheels, so they are read as minute and second.
test.each([
  ["nyr", "2026-12-22 09:15:30", "2026-12-22"],
  ["nyrsf", "2026-12-22 09:15:30", "2026-12-22 09:15"],
  ["nyrsf", "2026-12-22", "2026-12-22 00:00"],
  ["nyrsfm", "2026-12-22 09:15:30", "2026-12-22 09:15:30"],
  ["ny", "2026-12", "2026-12"],
  ["sf", "2026-12-22 09:15:30", "09:15"],
  ["fm", "15:30", "15:30"],
  ["nyrs", "2026-12-22 09:15:30", "2026-12-22"],
  ["nyr", "2027-02-31", "2027-02-28"],
  ["nyr", "1900-05-01", "1940-05-01"],
])("%s picks from %s: %s", (code, start, written) => {
  expect(writeDate(fitDate(readDate(start, code), years), code)).toBe(written);
});

test("there are as many days as the month has, and no year out of range", () => {
  // 2028 is a leap year, so its February has 29 days.
  const [years_, months, days] = wheelsOf(readDate("2028-02-10", "nyr"), "nyr", years);
  expect([years_?.at(0)?.value, years_?.at(-1)?.value, months?.length, days?.length]).toEqual([1940, 2080, 12, 29]);
});
