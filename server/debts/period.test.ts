/*
 * Checks the named periods on days where months go wrong: a month back from March 31 must end on
 * February 28, and one from January falls in the year before.
 */
import { expect, test } from "vitest";
import { periodOf, periodText } from "./period";

const picked = ["2025-05-03 08:00", "2025-05-09 18:30"] as const;

test.each([
  ["all", "2026-03-31", "", "", "全部"],
  ["month", "2026-02-10", "2026-02-01 00:00", "2026-02-28 23:59", "2026-02-01 ~ 2026-02-28"],
  ["month", "2028-02-29", "2028-02-01 00:00", "2028-02-29 23:59", "2028-02-01 ~ 2028-02-29"],
  ["monthBef", "2026-03-31", "2026-02-01 00:00", "2026-02-28 23:59", "2026-02-01 ~ 2026-02-28"],
  ["monthBef", "2026-01-31", "2025-12-01 00:00", "2025-12-31 23:59", "2025-12-01 ~ 2025-12-31"],
  ["other", "2026-01-31", ...picked, "2025-05-03 08:00 ~ 2025-05-09 18:30"],
  ["", "2026-01-31", ...picked, "2025-05-03 08:00 ~ 2025-05-09 18:30"],
])("%s on %s is %s to %s, whatever was picked before", (cycleId, today, start, end, text) => {
  // Without a zone the text is local time; this late, a month taken from UTC could already be the
  // next.
  const period = periodOf(cycleId, ...picked, new Date(`${today}T23:30:00`));
  expect(period).toEqual({ start, end });
  expect(periodText(period)).toBe(text);
});
