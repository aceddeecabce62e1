/*
 * Tries how `Attempts` makes a key wait after repeated failures, on fake timers instead of real
 * waiting. An attempt that resolves to undefined counts as a failure, any other result as a
 * success.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Attempts } from "./attempts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("the wait doubles with each failure and is forgotten after a success", async () => {
  const attempts = new Attempts();
  const fail = () => attempts.guard("demo", async () => undefined);
  const succeed = () => attempts.guard("demo", async () => "in");

  // The fifth failure is the first to set a pause, 1000 * 2 ** 0 ms; the sixth doubles it to 2000.
  for (let count = 0; count < 5; count++) await fail();
  await expect(succeed()).rejects.toThrow("请1秒后再试");
  vi.advanceTimersByTime(1000);
  await fail();
  await expect(succeed()).rejects.toThrow("请2秒后再试");
  vi.advanceTimersByTime(2000);
  expect(await succeed()).toBe("in");
  // Counts as the first failure again, so no pause follows.
  await fail();
  expect(await succeed()).toBe("in");
});

test("a clock that is set back makes nobody wait longer", async () => {
  const attempts = new Attempts();
  for (let count = 0; count < 5; count++) await attempts.guard("demo", async () => undefined);
  // Moves the time of day only; the pause is measured with `performance.now()`.
  vi.setSystemTime(Date.now() - 2 * 3_600_000);
  const succeed = () => attempts.guard("demo", async () => "in");
  await expect(succeed()).rejects.toThrow("请1秒后再试");
  vi.advanceTimersByTime(1000);
  expect(await succeed()).toBe("in");
});
