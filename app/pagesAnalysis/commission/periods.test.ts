/*
 * Checks the quick periods at awkward moments: leap February, the turn of the year and the last
 * day of a long month.
 */
import { afterEach, expect, test, vi } from "vitest";
import { quickPeriods } from "./periods";

afterEach(() => void vi.useRealTimers());

test.each([
  ["2024-03-31T10:05", "上月", "2024-02-01 00:00", "2024-02-29 23:59"],
  ["2026-01-15T10:05", "上月", "2025-12-01 00:00", "2025-12-31 23:59"],
  ["2026-01-01T00:30", "昨日", "2025-12-31 00:00", "2025-12-31 23:59"],
  ["2026-03-31T10:05", "本月", "2026-03-01 00:00", "2026-03-31 10:05"],
  ["2026-03-31T10:05", "今日", "2026-03-31 00:00", "2026-03-31 23:59"],
  ["2026-03-31T10:05", "本年", "2026-01-01 00:00", "2026-12-31 23:59"],
])("at %s, %s is %s to %s", (now, name, start_time, end_time) => {
  // A time without a zone is read as local time, so the expected texts hold in any time zone.
  vi.useFakeTimers({ now: new Date(now) });
  expect(quickPeriods.find((each) => each.name === name)?.period()).toEqual({ start_time, end_time });
});
