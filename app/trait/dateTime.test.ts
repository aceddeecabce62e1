/*
 * Checks how moments are written and how date texts are read, with the clock held still so that
 * the expected texts can be exact.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { getDateTime, getDateTimeBack, getMonthBegin, toDateTime, toTime, type DateFormatCode } from "./dateTime";

// Months count from 0, so 2 is March.
beforeAll(() => void vi.useFakeTimers({ now: new Date(2024, 2, 5, 9, 7, 3) }));
afterAll(() => void vi.useRealTimers());

test("now, the end of the day and the beginning of the month, cut as asked", () => {
  expect(getDateTime("nyrsf")).toBe("2024-03-05 09:07");
  expect(getDateTime("nyr", true)).toBe("2024-03-05");
  expect(getDateTime("nyrsfm", true)).toBe("2024-03-05 23:59:59");
  // An unknown code has no length of its own and falls back to all 19 characters.
  expect(getDateTime("other" as DateFormatCode)).toBe("2024-03-05 09:07:03");
  expect(getMonthBegin("nyr")).toBe("2024-03-01");
  expect(getMonthBegin()).toBe("2024-03-01 00:00:00");
});

test("the time of UTC+8 does not depend on the phone's zone", () => {
  // 20:00 UTC plus eight hours is 04:00 on the next day.
  vi.setSystemTime(Date.UTC(2024, 2, 5, 20));
  expect(getDateTimeBack()).toBe("2024-03-06 04:00:00");
});

test.each([
  ["2024-03-05 09:07:03", "2024-03-05 09:07:03"],
  ["2024-03-05 09:07", "2024-03-05 09:07:00"],
  ["2024/3/5", "2024-03-05 00:00:00"],
  [new Date(2024, 2, 5, 9, 7, 3).getTime(), "2024-03-05 09:07:03"],
  [String(new Date(2024, 2, 5).getTime()), "2024-03-05 00:00:00"],
  ["", ""],
  [null, ""],
  [undefined, ""],
  ["2024-02-31", ""],
  ["soon", ""],
])("%s is read as %s", (value, expected) => {
  expect(toDateTime(value)).toBe(expected);
  // Both readers must agree on what is no date: 31 February would roll over to 2 March, and the
  // changed month gives it away.
  expect(Number.isNaN(toTime(value))).toBe(expected === "");
});
