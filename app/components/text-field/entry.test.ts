/*
 * Pins down what filterEntry keeps of typed text for each pairing of a place limit with the signed
 * rule.
 */
import { expect, test } from "vitest";
import { filterEntry } from "./entry";

// When signed, a minus past the start makes the whole entry "1". Extra places are cut, not
// rounded.
test.each([
  [2, false, "12.345", "12.34"],
  [2, false, "1.2.3", "1.2"],
  [2, false, "-5", "0"],
  [2, false, "-", "-"],
  [2, true, "-30", "-30"],
  [2, true, "-0.129", "-0.12"],
  [0, false, "12.345", "12.345"],
  [0, false, "-5", "-5"],
  [0, true, "-3", "-3"],
  [0, true, "3-", "1"],
  [0, true, "--3", "1"],
  [0, true, "1-2", "1"],
  [0, true, "a-3", "-3"],
  [0, true, "1.2.3", "1.2.3"],
])("%i places, signed %s: %s → %s", (places, signed, typed, kept) => {
  expect(filterEntry(typed, { places, signed })).toBe(kept);
});
