import { DOUBLE_TAP, stack } from "./stack";

/** Two buttons are further apart than this; the halves of a double tap are not. */
const FINGER = 40;

/** By the taps' own time stamps, as a busy phone may get to the second one late. iPhones do not count taps. */
function isDoubleTap(first: MouseEvent | undefined, second: MouseEvent | undefined) {
  if (!first || !second) return false;
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < DOUBLE_TAP && distance < FINGER;
}

/**
 * Gives what deals with one tap at a time: nothing starts while the first is under way, nor by the second half of a
 * double tap, which may come when the first is done with already. What does start, starts within its tap.
 * `patience`: for what may never end. A tap that comes so many milliseconds after the first starts it anew.
 */
export function createOnce(patience = Infinity) {
  let running: { since: number } | undefined;
  let before: MouseEvent | undefined;

  /** undefined for a tap that belongs to the one before. */
  return async function once<Result>(run: () => Promise<Result>): Promise<Result | undefined> {
    const tap = stack.lastTap();
    const isSecondHalf = isDoubleTap(before, tap);
    before = tap;
    const now = tap?.timeStamp ?? 0;
    const isBusy = running && now - running.since < patience;
    if (isBusy || isSecondHalf) return undefined;
    const own = { since: now };
    running = own;
    try {
      return await run();
    } finally {
      if (running === own) running = undefined;
    }
  };
}
