import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PcLogins } from "./pcLogins";

let logins: PcLogins;
beforeEach(() => {
  vi.useFakeTimers();
  logins = new PcLogins();
});
afterEach(() => void vi.useRealTimers());

test("a PC is signed in once, as who confirmed its code, and only with its own secret", () => {
  const { code, secret } = logins.show("PC");
  logins.announce(code, 7);
  expect(logins.ask(code, secret)).toEqual({ state: "announced" });
  logins.answer(code, 7, true);
  expect(logins.ask(code, "guessed")).toEqual({ state: "ended" });
  expect(logins.ask(code, secret)).toEqual({ state: "confirmed", user: 7 });
  expect(logins.ask(code, secret)).toEqual({ state: "ended" });
});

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
