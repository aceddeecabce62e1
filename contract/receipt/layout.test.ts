/*
 * Checks that rows of cells keep their columns and that long ones wrap without breaking a figure.
 * The first table compares exact strings, the second test sends many rows through PrinterCommand
 * and reads them back at the paper's width, and the last covers the line breaks of label text.
 */
import { expect, test } from "vitest";
import { PrinterCommand } from "./commands";
import * as layout from "./layout";
import { readPaper, textOfPaper } from "./paper";

/**
 * Makes spaces countable in the expected strings.
 */
const spaces = (text: string) => text.replaceAll(" ", "·");

// In the first row the weights 8, 5, 5, 7, 7 add up to 32 and so are the columns themselves. The
// empty cell shrinks to one space and "=-=" to three, which is why 210 stands further left than
// its column.
test.each([
  [layout.inlinetitle(["合计", "", "2", "=-=", "210"], 32), "合计·····2·······210····"],
  [layout.inlinetitle(["商品", "单位", "数量", "单价", "金额"], 32), "商品····单位·数量·单价···金额···"],
  // A name that is too long has its lines to itself; one that ends with the line needs no filling.
  [
    layout.inlinetitle(["一二三四五六七八九十一二三", "个", "2", "1", "2"], 32),
    `一二三四五六七八九十一二三${"·".repeat(14)}个···2····1······2······`,
  ],
  [layout.inlinetitle(["一".repeat(16), "个", "", "", ""], 32), `${"一".repeat(16)}${"·".repeat(8)}个······`],
  [layout.inlinetitleSmall(["苹果500ml", "2瓶", "3.50", "7.00"], 32), "苹果500ml·2瓶····3.50···7.00···"],
  [layout.inlinetitleLarge(["a", "b", "c", "d", "e", "f"], 48), "a········b·····c·······d·····e·······f·······"],
  [layout.inlinetitleLarge(["a", "b", "c", "d", "e", "f"], 32), "a·····b···c····d···e····f····"],
  // Three pieces of M stand under M.
  [
    layout.inlinetitleByArr(["衫", "", "3", "3"], [8, 5, 5, 5], 48),
    `衫${"·".repeat(14)}${"·".repeat(10)}3·········3·········`,
  ],
  [layout.inline("a".repeat(15), "b".repeat(14), 48), `${"a".repeat(15)}${"·".repeat(18)}${"b".repeat(14)}`],
  [layout.inline("a".repeat(24), "b".repeat(23), 48), "a".repeat(24) + "b".repeat(23)],
  [layout.fillAround("abc", 32), `${"-".repeat(15)}abc${"-".repeat(14)}`],
])("a row has its columns: %s", (row, expected) => expect(spaces(row)).toBe(expected));

test.each([32, 48, 68])("no figure is broken on a line of %i, however long the others are", (width) => {
  const figures = ["3", "12.00", "37035.00", "1234567890.50"];
  // One leaves an odd column at the end of its line, one fills its own column.
  const names = ["cup", "[6901234567892]棉语纯棉毛巾加大加厚款式", "1".repeat(Math.trunc((width * 10) / 31))];
  // Four figures in three places with three names make 192 rows for each width.
  const rows = figures.flatMap((a) =>
    figures.flatMap((b) => figures.flatMap((c) => names.map((name) => [name, a, b, c] as const))),
  );
  for (const [name, ...cells] of rows) {
    for (const row of [
      layout.inlinetitleSmall([name, ...cells], width),
      layout.inlinetitleMid([name, "2", ...cells], width),
      layout.inlinetitleLarge([name, "2", "0.9", ...cells], width),
    ]) {
      // A figure cut by the end of a line would come back in two pieces and no longer match. The
      // row ends in spaces, hence the empty string after the last three cells.
      const printed = textOfPaper(readPaper(new PrinterCommand().print(row).buffer, width));
      expect(printed.split(/\s+/).slice(-4)).toEqual([...cells, ""]);
    }
  }
});

test("the text of a label breaks where its room ends", () => {
  const letters = "abcdefghijklmnopqrstuvwxyz";
  // The limit is 100 / 72 * 25.4, cut to 35, and a letter at size 2 takes 3. After eleven letters
  // 33 is used and another would reach 36, so the line ends; each line stands 36 * 2 = 72 lower.
  expect(layout.chunkStr(letters, 2, 100, 10)).toEqual([
    { str: "abcdefghijk", top: 10 },
    { str: "lmnopqrstuv", top: 82 },
    { str: "wxyz", top: 154 },
  ]);
  // Eleven letters take 33 of 35, so there is nothing to break.
  expect(layout.chunkStr("abcdefghijk", 2, 100, 10)).toBe(true);
});
