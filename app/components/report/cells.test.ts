/*
 * Checks what the gates leave of a row's cells and of the sums above the rows. The cases start
 * from `all`, where nothing is hidden, and change one gate. A hidden cell disappears, while a
 * hidden sum keeps its place and its label.
 */
import { expect, test } from "vitest";
import { shownCells, shownSummary, type Cell, type Gates, type Summary } from "./cells";

const all: Gates = { hasTax: true, hasExpenses: true, hidesCost: false, hidesSales: false };
interface Row {
  volume: string;
  cost: string;
  gross: string;
  tax: string;
  second: string | number;
}
/**
 * 税额 and 净利润 exclude each other through `of`, so each list of labels holds at most one of them.
 */
const cells: Cell<Row>[] = [
  { label: "总销售额", value: "volume", tells: "sale" },
  { label: "成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "gross", tells: "profit" },
  { label: "税额", value: "tax", of: "tax" },
  { label: "净利润", value: "gross", of: "noTax", tells: "profit" },
  { label: "副数量", value: ({ second }) => String(second || ""), ifSet: true },
];
/**
 * `second` is 0, so its cell yields "" and `ifSet` drops it: 副数量 is in no expected list. 24.00
 * less 9.00 gives the cost of 15.00, which is why 销售毛利 goes as soon as either price is hidden.
 */
const row: Row = { volume: "24.00", cost: "15.00", gross: "9.00", tax: "3.12", second: 0 };

test.each<[string, Partial<Gates>, string[]]>([
  ["everything", {}, ["总销售额", "成本", "销售毛利", "税额"]],
  ["no tax", { hasTax: false }, ["总销售额", "成本", "销售毛利", "净利润"]],
  ["no cost, and nothing that tells it", { hidesCost: true }, ["总销售额", "税额"]],
  ["no sales, and nothing that tells them", { hidesSales: true }, ["成本", "税额"]],
])("a row shows %s", (_, gates, labels) => {
  expect(shownCells(cells, row, { ...all, ...gates }).map(({ label }) => label)).toEqual(labels);
});

test("a hidden sum is 0.00 and explains nothing", () => {
  const summary: Summary[] = [
    {
      label: "成本",
      field: "cost",
      isMoney: true,
      tellsCost: true,
      parts: [{ text: "分摊前成本：", field: "before" }],
    },
    {
      label: "毛利率",
      field: "rate",
      tellsCost: true,
      parts: [{ text: "分摊前毛利率：", field: "rate", isRate: true }],
    },
  ];
  const totals = { cost: "15.00", before: "12.00", rate: "37.50%" };
  // Only the part marked `isRate` goes without the symbol.
  expect(shownSummary(summary, totals, all, "￥")).toEqual([
    { label: "成本", value: "15.00", sym: "￥", breakdown: "分摊前成本：￥12.00" },
    { label: "毛利率", value: "37.50%", sym: "", breakdown: "分摊前毛利率：37.50%" },
  ]);
  expect(shownSummary(summary, totals, { ...all, hidesCost: true }, "￥")).toMatchObject([
    { value: "0.00", breakdown: undefined },
    { value: "0.00", breakdown: undefined },
  ]);
  // Without expenses the breakdown goes, even for a user who may see costs.
  expect(shownSummary(summary, totals, { ...all, hasExpenses: false }, "￥")[0]!.breakdown).toBeUndefined();
});
