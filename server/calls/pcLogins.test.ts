/*
 * Plays both sides of a PC's sign-in by code: show and ask are the PC's calls, announce and answer
 * the phone's. Fake timers and new PcLogins for each test let minutes pass at once and keep codes
 * apart.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PcLogins } from "./pcLogins";

let logins: PcLogins;
beforeEach(() => {
  vi.useFakeTimers();
  logins = new PcLogins();
});
afterEach(() => void vi.useRealTimers());

test("a PC is signed in as who confirmed its code, only with its own secret, and for a minute also after a lost reply", () => {
  const { code, secret } = logins.show("PC");
  logins.announce(code, 7);
  expect(logins.ask(code, secret)).toEqual({ state: "announced" });
  logins.answer(code, 7, true);
  // A wrong secret neither removes the code nor starts its last minute: the right one still works
  // below.
  expect(logins.ask(code, "guessed")).toEqual({ state: "ended" });
  // The first fetch sets the end 60,000 ms ahead and the second does not move it: 59,000 passes,
  // 61,000 is too late.
  for (const wait of [0, 59_000]) {
    vi.advanceTimersByTime(wait);
    expect(logins.ask(code, secret)).toEqual({ state: "confirmed", user: 7 });
  }
  vi.advanceTimersByTime(2000);
  expect(logins.ask(code, secret)).toEqual({ state: "ended" });
});

// In each case only the last step is refused; 181,000 ms is just over the 180,000 that a code
// lives.
test.each<[string, (code: string) => void]>([
  ["not announced", (code) => logins.answer(code, 7, true)],
  ["confirmed by somebody else", (code) => (logins.announce(code, 7), logins.answer(code, 8, true))],
  ["announced by two", (code) => (logins.announce(code, 7), logins.announce(code, 8))],
  ["confirmed twice", (code) => (logins.announce(code, 7), logins.answer(code, 7, true), logins.answer(code, 7, true))],
  ["refused before", (code) => (logins.announce(code, 7), logins.answer(code, 7, false), logins.announce(code, 7))],
  ["run out", (code) => (vi.advanceTimersByTime(181_000), logins.announce(code, 7))],
])("a code that was %s signs nobody in", (_, steps) => {
  const { code } = logins.show("PC");
  expect(() => steps(code)).toThrow("二维码已失效");
});

test.each([-1, 1])("a clock that is set by %i hour neither ends a code nor keeps it", (hours) => {
  const { code, secret } = logins.show("PC");
  // This moves Date but not performance.now, by which codes end.
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  expect(logins.ask(code, secret)).toEqual({ state: "shown" });
  vi.advanceTimersByTime(181_000);
  expect(logins.ask(code, secret)).toEqual({ state: "ended" });
});
