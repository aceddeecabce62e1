/*
 * Stores a stocktake count step by step and compares what is read back with what was put in. The
 * count lives in storage under fixed keys, so it is cleared before each test. Lines, batch counts
 * and the snapshot taken when a choice begins are stored apart, and the tests check that they stay
 * in step.
 */
import type { StocktakeLine } from "@contract/stocktake";
import { beforeEach, expect, test } from "vitest";
import {
  beginChoice,
  clearCount,
  readCount,
  setCount,
  storeBatches,
  storeLines,
  storeScanned,
  undoChoice,
} from "./caches";

const line = (mid: string, values: Partial<StocktakeLine> = {}) =>
  ({ mid, checked: "true", sjNums: 7, ...values }) as StocktakeLine;
const batchesOf = (mid: string) => ({
  theId: `${mid}-`,
  mid,
  unitId: "",
  unitNums: 1,
  zmNums: 10,
  sjNums: 7,
  checkedNums: 0,
  checkedList: [],
});
beforeEach(clearCount);

test("a scanned line is found among all, and a later store of all holds", () => {
  const lines = [line("1"), line("2")];
  storeLines(lines);
  const counted = line("2", { sjNums: 8 });
  storeScanned(counted, [lines[0]!, counted]);
  storeScanned(line("3"), [lines[0]!, counted, line("3")]);
  // The scanned line lies over the stored one with the same mid and keeps its place; storing all
  // lines afterwards drops the scanned ones.
  expect(readCount().lines).toEqual([lines[0], counted, line("3")]);
  storeLines([line("1")]);
  expect(readCount().lines).toEqual([line("1")]);
});

test("an unticked line keeps what was typed, and forgets what was counted by batches", () => {
  const typed = line("1", { checked: "false" });
  storeBatches(batchesOf("2"));
  storeBatches(batchesOf("3"));
  const kept = line("3", { isBatch: 1 });
  storeLines([typed, line("2", { checked: "false", isBatch: 1 }), kept]);
  expect(readCount()).toMatchObject({ lines: [typed, kept], batches: [{ mid: "3" }] });
});

test("what was counted by batches in a chooser that was never confirmed leaves the count, and touches no other one", () => {
  const found = { lines: [line("1")], batches: [batchesOf("1")], serials: [] };
  setCount(found);
  beginChoice();
  storeBatches({ ...batchesOf("1"), sjNums: 9 });
  undoChoice();
  expect(readCount()).toEqual(found);

  // setCount ends the open choice, so undoChoice finds no snapshot to put back.
  beginChoice();
  const other = { lines: [line("2")], batches: [batchesOf("2")], serials: [] };
  setCount(other);
  undoChoice();
  expect(readCount()).toEqual(other);
});
