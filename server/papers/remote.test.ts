/*
 * Checks how long a text stays good, and that moving the wall clock changes nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { remoteAsker, remoteText } from "./remote";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([-1, 1])("a page to print opens for five minutes, also when the clock is set by %i hour", (hours) => {
  const [first, second] = [remoteText(7), remoteText(7)];
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  vi.advanceTimersByTime(299_000);
  expect(remoteAsker({ str: first })).toBe(7);
  // Together 301 s have passed, one more than the 300 s limit.
  vi.advanceTimersByTime(2000);
  expect(() => remoteAsker({ str: second })).toThrow("页面已失效");
});
