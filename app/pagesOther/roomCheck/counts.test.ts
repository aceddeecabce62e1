/*
 * Checks the arithmetic of a stocktake: how scans, serial numbers and batches become a count, and
 * how a count becomes the rows that are posted. The helpers build lines, batch rows and scans with
 * book figures already in them, so a case states little more than what was counted. Batch cases
 * expect the book quantity plus the differences of the batches.
 */
import type { BatchRow, StocktakeLine } from "@contract/stocktake";
import { expect, test } from "vitest";
import {
  countCode,
  isSameList,
  moreSecond,
  quickCounter,
  setPieces,
  sumBatches,
  tabOf,
  type QuickCode,
} from "./counts";

/**
 * The counted figures make 2 * 24 + 3 * 6 + 1 = 67, the sjNumsOr ones 2 * 24 + 6 + 1 = 55.
 */
const units = [
  { id: 3, nums: 24, nameOr: "箱", sjNums: 2, sjNumsOr: 2, isBase: 0 },
  { id: 2, nums: 6, nameOr: "盒", sjNums: 3, sjNumsOr: 1, isBase: 0 },
  { id: 1, nums: 1, nameOr: "个", sjNums: 1, sjNumsOr: 1, isBase: 1 },
];
const line = (more: object) =>
  ({
    mid: "7",
    id: 7,
    a_nod: "",
    unitinfo: { id: 1, name: "个" },
    multi_unit_info: [],
    brandinfo: null,
    sjNums: 10,
    sjNumsOr: 10,
    isBatch: 0,
    isSerial: 0,
    ...more,
  }) as unknown as StocktakeLine;
const scan = (data: StocktakeLine, mIndex = 0) => ({ data, by: "code" as const, mIndex, toEdit: 0 });

test("a scan counts one more; the first one starts its unit anew, but keeps what was entered by hand", () => {
  const fresh = line({});
  const once = countCode(undefined, scan(fresh), true);
  expect(countCode(once, scan(fresh), false).sjNums).toBe(2);
  expect(countCode(line({ sjNums: 5 }), scan(fresh), true).sjNums).toBe(6);
  const multi = line({ multi_unit_info: units, sjNumsOr: 55 });
  // Scanning the 6-piece unit sets its 3 back to 1 and leaves the other units, which gives the 55
  // of sjNumsOr and so no difference.
  expect(countCode(multi, scan(multi, 1), true)).toMatchObject({ sjNums: 48 + 6 + 1, ykStr: "无盈亏" });
  expect(countCode(undefined, scan(multi, 1), true).sjNums).toBe(6);
  expect(countCode(undefined, { ...scan(fresh), toEdit: 1 }, true).ykStr).toBe("无盈亏");
});

test.each([
  { numbers: 5, shown: "5 个", difference: "无盈亏" },
  { numbers: 2, shown: "2 个", difference: "-(3 个)" },
  { numbers: 0, shown: "0 个", difference: "-(5 个)" },
])("of 5 pieces, some without a serial number, $numbers numbers leave $numbers", ({ numbers, shown, difference }) => {
  const told = { sjNums: numbers, sjNumsStr: shown, ykStr: difference };
  expect(setPieces(line({ sjNums: 5, sjNumsOr: 5 }), numbers)).toMatchObject(told);
});

test("a list of serial numbers is the same in any order, and another one with as many others", () => {
  expect(isSameList(["A", "B"], ["B", "A"])).toBe(true);
  expect(isSameList(["A", "C"], ["A", "B"])).toBe(false);
  expect(isSameList([], ["A"])).toBe(false);
});

const batch = (id: string, book: number, sjNums: unknown, more = {}) =>
  ({
    id,
    batch: id,
    zmNums: book,
    sjNumsOr: book,
    zmNumsTotal: book,
    nums: book,
    sjNums,
    checked: "true",
    ...more,
  }) as BatchRow;

test("the batches' differences make the count of their line", () => {
  // The line's 10 moves by each batch's difference: -1 gives 9, -1 and +2 give 11. A blank count
  // or an unticked batch adds nothing, though B's figures alone would make -3.
  expect(sumBatches(10, [batch("A", 6, 5)])).toBe(9);
  expect(sumBatches(10, [batch("A", 6, 5), batch("B", 4, 6)])).toBe(11);
  expect(sumBatches(10, [batch("A", 6, ""), batch("B", 4, 1, { checked: "false" })])).toBe(10);
});

test("a batch counted in two units is one row; lines that nobody counted change nothing", () => {
  const entry = (unitId: number, unitNums: number, row: BatchRow) => ({
    theId: `7-${unitId}`,
    mid: "7",
    unitId,
    unitNums,
    zmNums: 0,
    sjNums: 0,
    checkedNums: 1,
    checkedList: [row],
  });
  // One box more than the book is +24 and one piece less is -1, so the batch's 30 becomes 53 with
  // a difference of 23.
  const inBoxes = batch("A", 1, 2, { zmNumsTotal: 30, nums: 30 });
  const inPieces = batch("A", 0, -1, { zmNumsTotal: 30, nums: 30 });
  const entries = { batches: [entry(3, 24, inBoxes), entry(1, 1, inPieces)], serials: [] };
  expect(tabOf([line({ isBatch: 1 })], entries, 1)).toMatchObject([
    { batch: "A", nums: 53, pl_nums: 23, empty_batch: 0 },
  ]);
  const none = { batches: [], serials: [] };
  expect(tabOf([line({ sjNums: 7 })], none, 1)).toMatchObject([{ attr: "-1", nums: 7, pl_nums: -3, empty_batch: 1 }]);
  // A blank count posts the 10 of the line unchanged, with a difference of 0, whereas the typed 7
  // above posts -3.
  expect(tabOf([line({ sjNums: "" })], none, 1)).toMatchObject([{ nums: 10, pl_nums: 0 }]);
  expect(tabOf([line({ isSerial: 1 })], none, 1)).toMatchObject([{ serial: "", pl_nums: 0, isSerial: 1 }]);
});

test("a second quantity is posted only where it was changed, and a batch changes its line's by the difference", () => {
  const second = (book: number, sjNums1: unknown) => ({ isEnableNums1: 1, nums1: book, sjNums1 });
  // A goes from 12 to 10, B stays at 8 and C is blank, so the sum is -2 and A alone posts a second
  // quantity.
  const rows = [batch("A", 6, 6, second(12, 10)), batch("B", 4, 4, second(8, 8)), batch("C", 1, 1, second(2, ""))];
  expect(moreSecond(rows)).toBe(-2);
  const entry = {
    theId: "7-1",
    mid: "7",
    unitId: 1,
    unitNums: 1,
    zmNums: 0,
    sjNums: 0,
    checkedNums: 3,
    checkedList: rows,
  };
  const posted = (of: StocktakeLine) => tabOf([of], { batches: [entry], serials: [] }, 1).map(({ nums1 }) => nums1);
  expect(posted(line({ isBatch: 1 }))).toEqual([10, undefined, undefined]);
  // A typed 0 differs from 20 and is posted; the unchanged 20 is left out.
  const plain = { isEnableNums1: 1, sjNums1Or: "20" };
  expect([posted(line({ ...plain, sjNums1: "20" })), posted(line({ ...plain, sjNums1: 0 }))]).toEqual([
    [undefined],
    [0],
  ]);
});

test("codes within 100 ms are echoes, and each echo starts the time anew", () => {
  const take = quickCounter();
  let codes: QuickCode[] = [];
  // B at 1080 and A at 1160 each follow a code by 80 ms and are dropped. A at 1300 comes 140 ms
  // later and counts; B at 1400 comes exactly 100 ms later and is still an echo.
  for (const [at, code] of [
    [1000, "A"],
    [1080, "B"],
    [1160, "A"],
    [1300, "A"],
    [1400, "B"],
  ] as const)
    codes = take(codes, code, at);
  expect(codes).toEqual([{ code: "A", nums: 2, isDanger: false }]);
});
