import { expect, test } from "vitest";
import { PrinterCommand } from "../receipt/commands";
import { labelLines, type LabelCommandItem, type LabelGoods, type LabelJob } from "./job";
import { readLabels } from "./label";

const text = (more: Partial<LabelCommandItem> = {}): LabelCommandItem => ({
  type: "text",
  field: "name",
  cmd: 'TEXT 8,10,"F",0,1,1,"{$val}"',
  cmdTpl: 'TEXT 8,{$top},"F",0,1,1,"{$val}"',
  top: 10,
  width: 104,
  size: 1,
  ...more,
});
const bars: LabelCommandItem = { type: "barcode", field: "code", cmd: 'BARCODE "{$val}"' };
const print: LabelCommandItem = { type: "direct", cmd: "PRINT 1", isOutput: "1" };
const goods = (more: Partial<LabelGoods> = {}): LabelGoods => ({ id: 7, attr_id: "", stock: "1", name: "杯", ...more });
const job = (more: Partial<LabelJob> = {}): LabelJob => ({
  entries: [{ id: "7", aid: 0, nums: 3 }],
  byItem: false,
  byStock: false,
  ...more,
});

const head = 'TEXT 8,10,"F",0,1,1,';
test.each<[name: string, item: LabelCommandItem, value: LabelGoods, lines: string[]]>([
  ["a title stands before its value", text({ title: "品名:" }), goods(), [`${head}"品名:杯"`]],
  ["a title stands alone", text({ title: "品名:" }), goods({ name: null }), [`${head}"品名:"`]],
  ["a quote does not end the text", text(), goods({ name: '8" 盘' }), [`${head}"8\\["] 盘"`]],
  ["a line end starts no command", text(), goods({ name: "杯\r\nCLS\t!" }), [`${head}"杯  CLS !"`]],
  ["a value that looks like a place", text(), goods({ name: "$& {$top}" }), [`${head}"$& {$top}"`]],
  ["a number is not measured", text({ width: 1 }), goods({ name: 123456 }), [`${head}"123456"`]],
  [
    "a long text wraps by what is read, not by what is sent",
    text(),
    goods({ name: `${'"'.repeat(17)}盘盘` }),
    [`${head}"${'\\["]'.repeat(17)}"`, 'TEXT 8,46,"F",0,1,1,"盘盘"'],
  ],
  ["no bars without a code", bars, goods({ code: "" }), []],
  ["bars", bars, goods({ code: "690" }), ['BARCODE "690"']],
  ["only the plain print command takes copies", { ...print, cmd: "PRINT 1,1" }, goods(), ["PRINT 1,1"]],
  ["copies", print, goods(), ["PRINT 3"]],
  ["a direct command without output stays", { ...print, isOutput: "0" }, goods(), ["PRINT 1"]],
  ["an unknown kind is sent as it is", { type: "line", cmd: "BAR 1,1,1,1" }, goods(), ["BAR 1,1,1,1"]],
])("%s", (_name, item, value, lines) => expect(labelLines({ main: [item] }, [value], job())).toEqual(lines));

const items = [11, 12, 13].map((attr_id, index) => goods({ attr_id, stock: ["12.00", "2.5", "0.9"][index] }));
test.each<[name: string, more: Partial<LabelJob>, copies: number[]]>([
  ["a whole goods: each of its items", { entries: [{ id: 7, aid: 0, nums: 2 }] }, [2, 2, 2]],
  [
    "items: only those that were ticked",
    { byItem: true, entries: [11, 12].map((aid) => ({ id: 7, aid: String(aid), nums: aid })) },
    [11, 12],
  ],
  ["by stock: whole pieces, whatever was typed", { byStock: true }, [12, 2]],
  ["goods that the job does not name", { entries: [{ id: 8, aid: 0, nums: 2 }] }, []],
])("%s", (_name, more, copies) =>
  expect(labelLines({ start: [{ cmd: "GAP 2 mm" }], main: [print] }, items, job(more))).toEqual([
    "GAP 2 mm",
    ...copies.map((count) => `PRINT ${count}`),
  ]),
);

test("what is sent reads back as it was meant", () => {
  const command = new PrinterCommand("\r\n");
  const start = [{ cmd: "SIZE 40 mm,30 mm" }];
  const main = [{ type: "direct", cmd: "CLS" }, text(), print];
  for (const line of labelLines({ start, main }, [goods({ name: '8" 盘, \\["] 大' })], job())) command.print(line);
  const [label, ...others] = readLabels(new TextDecoder("gb18030").decode(command.buffer));
  expect(others).toEqual([]);
  expect(label).toMatchObject({ width: 320, height: 240, copies: 3, marks: [{ text: '8" 盘, \\["] 大' }] });
  expect(() => readLabels('TEXT 1,1,"F",0,1,1,"8" 盘"')).toThrow("Unbalanced");
});
