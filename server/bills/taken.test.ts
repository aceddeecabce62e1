/*
 * Checks how much of a bill's lines may still be returned, and what is left to pay, after later
 * lines have taken a part. The first two tables feed lines and earlier parts to divideTaken and
 * read different results from its rows: pieces and serial numbers, then totals. The last table is
 * about divide, which spreads the pieces of one line over batches. Lines come from one small
 * builder, so a case states only what matters to it.
 */
import { expect, test } from "vitest";
import { divide } from "./goodsMoves";
import { divideTaken } from "./taken";

const like = { zp: 0, unit: 1, warehouse: 1, batch: "", product_time: "", discountprice: "10" } as const;
/**
 * The total follows base, not nums, at 10 a piece: line("24", { nums: "2" }) has a total of 240.
 * What a case passes as more is spread last and so overrides all defaults.
 */
const line = (base: string, more: object = {}) => ({
  goods: 1,
  attr: "",
  nums: base,
  base,
  serial: "",
  total: String(Number(base) * 10),
  tax: null,
  tax_total: null,
  ...like,
  ...more,
});

// After the title come the lines, what was taken before, and for each line the pieces gone and the
// serial numbers left. In the case with D, the shared number sends the piece to the second line,
// though the first stands earlier and is otherwise just as like.
test.each([
  ["nothing taken", [line("3")], [], ["0"], [""]],
  ["a part", [line("3")], [line("2")], ["2"], [""]],
  ["two lines of one goods in order", [line("3"), line("4")], [line("5")], ["3", "2"], ["", ""]],
  ["in base units", [line("24", { nums: "2" })], [line("6")], ["6"], [""]],
  [
    "each item for itself",
    [line("3", { attr: "r" }), line("3", { attr: "b" })],
    [line("2", { attr: "b" })],
    ["0", "2"],
    ["", ""],
  ],
  ["goods added by hand", [line("3")], [line("9", { goods: 2 })], ["0"], [""]],
  ["more than there was", [line("3")], [line("9")], ["3"], [""]],
  ["given back on the sale itself", [line("3"), line("-1")], [], ["1", "0"], ["", ""]],
  [
    "serial numbers tell their line",
    [line("2", { serial: "A,B" }), line("2", { serial: "C,D" })],
    [line("1", { serial: "D" })],
    ["0", "1"],
    ["A,B", "C"],
  ],
  [
    "pieces without numbers are those that had none, wherever they come back",
    [line("2", { serial: "A,B", warehouse: 2 }), line("3")],
    [line("3", { warehouse: 2 })],
    ["0", "3"],
    ["A,B", ""],
  ],
  ["a piece whose number was not named", [line("2", { serial: "A,B" })], [line("1")], ["1"], [""]],
])("what is left to return: %s", (_, lines, before, done, serials) => {
  const rows = divideTaken(lines, before, 2);
  expect(rows.map((row) => row.done)).toEqual(done);
  expect(rows.map((row) => row.serial)).toEqual(serials);
});

/**
 * Another zp than the default weighs 64 in the matching, more than all other likenesses together,
 * which make 63. So a gift finds its line even from another warehouse.
 */
const gift = { zp: 1, discountprice: "0", total: "0" };
const cheap = { discountprice: "8", total: "40" };

// Eight taken at 8 empty the cheap line of five first; the other three take their share of the
// first line, 50 × 3 / 5 = 30, and leave 20. Four sold at 12 from ten at 10 take 40, not their own
// 48, and leave 60.
test.each([
  ["a gift first, in whatever order", [line("10"), line("1", gift)], [line("1", gift), line("5")], ["50", "0"]],
  ["a gift from elsewhere", [line("10"), line("1", gift)], [line("1", { ...gift, warehouse: 2 })], ["100", "0"]],
  ["the line of its price", [line("5"), line("5", cheap)], [line("5", cheap)], ["50", "0"]],
  ["the line of its warehouse", [line("5"), line("5", { warehouse: 2 })], [line("5", { warehouse: 2 })], ["50", "0"]],
  ["the line of its batch", [line("5", { batch: "B1" }), line("5")], [line("5")], ["50", "0"]],
  ["more than its own line had", [line("5"), line("5", cheap)], [line("8", { ...cheap, total: "64" })], ["20", "0"]],
  ["for a price of its own", [line("10")], [line("4", { discountprice: "12", total: "48" })], ["60"]],
  [
    "for an amount that no price makes up",
    [line("3", { total: "10", discountprice: "3.33" })],
    [line("2", { total: "6.66", discountprice: "3.33" })],
    ["3.34"],
  ],
  [
    "a small unit whose price is cut to nothing",
    [line("10000", { nums: "10", discountprice: "8", total: "80" })],
    [line("5", { discountprice: "0", total: "0.04" })],
    ["79.96"],
  ],
  ["one of them came back at once", [line("10")], [line("5"), line("-1", { total: "-10" })], ["60"]],
])("what is left to pay after: %s", (_, lines, before, left) => {
  expect(divideTaken(lines, before, 2).map((row) => row.left.total)).toEqual(left);
});

// Two thirds of 791.21 are 527.47 and of 894.07 are 596.05, which leaves 263.74 and 298.02. The
// tax is their difference, 34.28; rounded for itself it would leave 34.29 and no longer add up.
test("what is left of an amount and of its tax add up", () => {
  const box = line("12", { discountprice: "65.93", total: "791.21", tax: "102.86", tax_total: "894.07" });
  const own = line("8", { discountprice: "70", total: "560", tax: "72.8", tax_total: "632.8" });
  expect(divideTaken([box], [own], 2)[0]!.left).toEqual({ total: "263.74", tax: "34.28", tax_total: "298.02" });
});

const part = (batch: string, amount: string) => ({ batch, product_time: "", amount });

// Batches are used up in the order given. What exceeds them all goes to the line's own batch and
// is merged with the part already there: 9 against 4 of B1 is one part of 9.
test.each([
  ["fits into the first", "2", "", [part("", "3"), part("B1", "4")], [part("", "2")]],
  ["goes over several", "5", "", [part("", "3"), part("B1", "4")], [part("", "3"), part("B1", "2")]],
  ["beyond all keeps the line's own", "9", "B1", [part("B1", "4")], [part("B1", "9")]],
  ["no batch known", "2", "B7", [], [part("B7", "2")]],
])("the batches of a line: %s", (_, base, batch, among, parts) => {
  expect(divide({ base, batch, product_time: "" }, among)).toEqual(parts);
});
