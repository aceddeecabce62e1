/*
 * Tests that a save waits for the open questions of its own screen and ends when one of them
 * fails. Questions are settled by hand, so each test controls the order of events.
 */
import { expect, test, vi } from "vitest";
import type { Entry } from "@/platform/screens";
import { allAnswered, holdSaves } from "./openQuestions";

/** A question that is answered by hand. */
function question() {
  let answer!: (given?: boolean) => void;
  let fail!: (error: Error) => void;
  // The executor runs at once, so answer and fail are set before question() returns.
  const asked = new Promise<boolean | undefined>((done, failed) => ([answer, fail] = [done, failed]));
  return { asked, answer, fail };
}

test("a save waits for all that was asked, also for what is asked while it waits", async () => {
  const first = question();
  const second = question();
  holdSaves(first.asked);
  const told = vi.fn();
  const waiting = allAnswered().then(told);
  holdSaves(second.asked);
  first.answer(true);
  // Lets all pending promise callbacks run first; otherwise told could be uncalled merely because
  // it had no chance yet.
  await new Promise(setImmediate);
  expect(told).not.toHaveBeenCalled();
  // An answer of undefined counts as success; only false or an error fails.
  second.answer();
  await waiting;
  expect(told).toHaveBeenCalledWith(true);
});

test("a question that fails ends the save that waits for it, and not the next one", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  for (const end of ["answer", "fail"] as const) {
    const asked = question();
    holdSaves(asked.asked);
    const waiting = allAnswered();
    if (end === "answer") asked.answer(false);
    else asked.fail(new Error("broken"));
    // The second call starts after the first has ended, when the failed question is already gone
    // from the open ones.
    expect([await waiting, await allAnswered()]).toEqual([false, true]);
  }
  expect(log).toHaveBeenCalledOnce();
});

test("the questions of one screen hold up no other", async () => {
  const here = {} as Entry;
  const there = {} as Entry;
  const { asked, answer } = question();
  holdSaves(asked, there);
  expect(await allAnswered(here)).toBe(true);
  answer();
  expect(await allAnswered(there)).toBe(true);
});
