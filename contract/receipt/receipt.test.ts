/*
 * Prints bills with receiptBuffer and testBuffer, then reads the bytes back with readPaper, so
 * that the tests compare what stands on the paper and not the commands behind it. Settings go from
 * set into print, which yields the parts of the paper, and linesOf reduces these to lines of text.
 * Since readPaper throws at a byte it does not know, a test that reads a paper also checks that
 * its commands are well formed. The bill and its goods are shared between tests, which therefore
 * build changed copies.
 */
import { expect, test } from "vitest";
import { hexToBinary, PrinterCommand } from "./commands";
import { getLineWidth, printsetOf, receiptKinds, type StoredField } from "./fields";
import { columnsOf } from "./layout";
import { readPaper, textOfPaper } from "./paper";
import { receiptBuffer, testBuffer, type ReceiptData, type ReceiptSettings } from "./receipt";

const goods = [
  { code: "6901234567892", title: "苹果汁", spec: "/500ml", nums: "2", unit: "瓶", price: "3.50", total: "7.00" },
  { title: "毛巾", nums: "10", unit: "条", price: "12.00", total: "120.00" },
];
/**
 * The figures agree with one another: 7.00 + 120.00 = 127.00, of which 100.00 is paid and 27.00
 * stays open, and 500.00 + 27.00 = 527.00. receiptBuffer does not work these sums out, it prints
 * the texts it is given.
 */
const bill: ReceiptData = {
  data: {
    customer: "张三",
    user: "管理员",
    number: "XSD20240309001",
    time: "2024-03-09",
    goods,
    allnum: "12",
    alltotal: "127.00",
    actual: "127.00",
    money: "100.00",
    account: "现金",
    qqarrears: "500.00",
    bdarrears: "27.00",
    arrears: "527.00",
    customerIntegral: "127",
    mname: "小店",
  },
};
/**
 * A number sets ifshow and keeps the usual caption, a string replaces the text and shows the
 * field. So { price: 2 } hides the price, and { width: "58" } chooses the paper. Captions are
 * looked up in the sale's fields, whatever kind is printed later.
 */
const set = (fields: Record<string, string | number>): StoredField[] =>
  Object.entries(fields).map(([fieldid, value]) => ({
    fieldid,
    text: typeof value === "string" ? value : (printsetOf("sale").find((one) => one.fieldid === fieldid)?.text ?? ""),
    ifshow: typeof value === "number" ? value : 1,
  }));
const print = (settings: ReceiptSettings = {}, data = bill, kind: (typeof receiptKinds)[number] = "sale") => {
  // Relies on the width being the first field of a printset. Reading with the receipt's own width
  // makes a line that is too long show up as two.
  const width = printsetOf(kind, settings.cfg)[0]!.text;
  return readPaper(receiptBuffer(kind, settings, data, "2024-03-09 10:00"), getLineWidth(width));
};
const linesOf = (...asked: Parameters<typeof print>) => textOfPaper(print(...asked)).split("\n");

test("a sale leaves the printer as its customer reads it", () => {
  const rule = "-".repeat(48);
  const parts = print();
  // The name takes 15 + 6 + 6 = 27 columns and is filled up to 48. Its spaces survive trimEnd
  // because the figures follow in the same text. The empty first line is the header, which is fed
  // even when it is not shown.
  expect(textOfPaper(parts).split("\n")).toEqual([
    "",
    rule,
    "客户: 张三",
    "制单人: 管理员",
    "单号: XSD20240309001",
    "日期：2024-03-09",
    rule,
    "商品           数量      单价      金额",
    "[6901234567892]苹果汁/500ml                     ",
    "               2瓶       3.50      7.00",
    "毛巾           10条      12.00     120.00",
    rule,
    "合计         12        127.00",
    "",
    "应收金额:127.00",
    "合计实收:100.00",
    rule,
    "累计欠款:527.00",
    rule,
    "结算账户:现金",
    "备注:",
    rule,
    "送货日期:",
    "送货地址:",
    "联系电话:",
    "客户联系人:",
    "",
    "店铺名称:小店",
    "店铺电话:",
    "店铺地址:",
    "打印时间:2024-03-09 10:00",
    "",
    "页脚",
    "",
    "",
    "",
  ]);
  expect(parts.at(-1)).toEqual({ type: "cut" });
  expect(parts.find((part) => part.type === "line" && part.bold)).toMatchObject({ text: "累计欠款:527.00" });
});

test("arrears stand side by side on wide paper, one below the other on narrow paper", () => {
  const shown = { qqarrears: 1, bdarrears: 1, customerIntegral: 1 };
  // Both lines end at column 47 of 48: 15 + 18 + 14 and 15 + 20 + 12, with Chinese characters
  // counted as two.
  expect(linesOf({ cfg: set(shown) })).toEqual(
    expect.arrayContaining([
      `前期欠款:500.00${" ".repeat(18)}本单欠款:27.00`,
      `累计欠款:527.00${" ".repeat(20)}客户积分:127`,
    ]),
  );
  expect(linesOf({ cfg: set({ ...shown, width: "58" }) })).toEqual(
    expect.arrayContaining(["前期欠款:500.00", "本单欠款:27.00", "累计欠款:527.00", "客户积分:127"]),
  );
});

// Without its title a sale's row begins with the pieces, while a purchase keeps the blank where
// the name stood.
test.each([
  ["sale", { price: 2 }, "毛巾           10条      120.00"],
  ["reSale", { price: 2 }, "毛巾           10条       120.00"],
  ["sale", { title: 2 }, "10条           12.00     120.00"],
  ["purchase", { title: 2 }, "               10条      12.00     120.00"],
] as const)("a hidden column closes up on a sale only: %s %j", (kind, hidden, row) =>
  expect(linesOf({ cfg: set(hidden) }, bill, kind)).toContain(row),
);

test("sizes are columns, and pieces stand under theirs", () => {
  const shirts: ReceiptData = {
    isPf: "1",
    tHeadArr: [
      { title: "S", field: "s" },
      { title: "M", field: "m" },
    ],
    data: { goods: [{ code: "1", title: "衬衫", m: "3", nums: "3", price: "9.00", total: "27.00" }] },
  };
  const lines = linesOf({}, shirts);
  const heading = lines.find((line) => line.startsWith("商品"));
  const row = lines.find((line) => line.startsWith("衬衫"));
  // Indexes can be compared because both lines begin with two characters of double width. The
  // first "3" is the size's, as the total of pieces stands further right.
  expect(row!.indexOf("3")).toBe(heading!.indexOf("M"));
  expect(linesOf({ cfg: set({ width: "58" }) }, shirts).some((line) => line.startsWith("[1]衬衫"))).toBe(true);
});

/** Pieces of each size as somebody reads them: under its title, or in words. */
function readSizes(lines: string[], titles: string[]) {
  // As many signs as the line has columns.
  const places = lines.map((line) => line.replaceAll(/./gu, (sign) => sign.padEnd(columnsOf(sign))));
  const heading = places.findIndex((line) => titles.every((title) => line.split(/ +/).includes(title)));
  const read: Record<string, string> = {};
  for (const title of titles) {
    const words = lines.flatMap((line) => line.split("  ")).find((word) => word.startsWith(`${title}:`));
    // The added spaces make the title match as a whole word, so "L" is not found in "XL". The
    // match starts at the space before the title, which cancels the shift by one: the index is the
    // title's own column.
    const start = heading < 0 ? 0 : ` ${places[heading]} `.indexOf(` ${title} `);
    // Digits count only if they start in the title's column and end at a space or the line's end.
    // A price such as "12.00" is passed over, because a point follows its digits.
    const below = places.slice(heading + 1).map((line) => /^\d+(?= |$)/.exec(line.slice(start))?.[0]);
    const pieces = heading < 0 ? words?.slice(title.length + 1) : below.find(Boolean);
    // Sizes without pieces get no entry, so the result can be compared with a bill that names only
    // what was sold.
    if (pieces) read[title] = pieces;
  }
  return read;
}

const chests = ["160/80A", "165/84A", "170/88A", "175/92A", "180/96A"];
const heights = ["100", "110", "120", "130", "140", "150", "160"];
const letters = ["S", "M", "L", "XL", "XXL", "3XL", "4XL", "5XL"];
const shoes = Array.from({ length: 10 }, (_, index) => String(34 + index));
// The length of the titles matters as well as their number: on 80 mm five letters get columns, two
// chest sizes do not.
test.each([
  ["58", ["S", "M"], "words"],
  ["58", chests, "words"],
  ["58", letters, "words"],
  ["80", ["S", "M"], "columns"],
  ["80", letters.slice(0, 5), "columns"],
  ["80", chests.slice(3), "words"],
  ["80", heights, "words"],
  ["80", letters, "words"],
  ["80", shoes, "words"],
  ["110", chests.slice(3), "columns"],
  ["110", chests, "words"],
  ["110", heights, "columns"],
  ["110", letters, "columns"],
  ["110", shoes, "columns"],
])("%s mm paper tells the pieces of each size: %j in %s", (width, titles, form) => {
  const tHeadArr = titles.map((title, index) => ({ title, field: `attr${index}` }));
  const printed = (kind: (typeof receiptKinds)[number], cfg: object, sold: Record<string, string>, more = {}) => {
    const pieces = Object.fromEntries(tHeadArr.map(({ title, field }) => [field, sold[title] ?? ""]));
    const one = {
      title: "童装",
      spec: "/粉",
      nums: "6",
      unit: "件",
      price: "9.00",
      total: "54.00",
      ...pieces,
      ...more,
    };
    const lines = linesOf({ cfg: set({ width, ...cfg }) }, { isPf: "1", tHeadArr, data: { goods: [one] } }, kind);
    const rules = lines.flatMap((line, index) => (line.startsWith("---") ? [index] : []));
    // The second rule stands above the goods' heading and the third below the last row, so only
    // the table is returned.
    return lines.slice(rules[1]! + 1, rules[2]);
  };

  const first = titles[0]!;
  const last = titles.at(-1)!;
  const inWords = printed("sale", {}, { [last]: "6" }).includes(`${last}:6`);
  expect(inWords ? "words" : "columns").toBe(form);

  // Counts of one to five digits, at the first and last size and at all of them. With ten shoe
  // sizes the fourth bill runs from 8 to 17.
  const bills = [
    { [first]: "6" },
    { [last]: "5" },
    { [first]: "12345", [last]: "1" },
    Object.fromEntries(titles.map((title, index) => [title, String(index + 8)])),
    Object.fromEntries(titles.map((title) => [title, "100"])),
  ];
  const looks = [{ wordSize: "字体稍大" }, { title: 2 }, { discount: 1, discountPrice: 1 }, { nums: 2, total: 2 }];
  const rows = [
    // One of these fills its column, whatever the paper.
    ...Array.from({ length: 16 }, (_, index) => ({ title: "a".repeat(index + 1), spec: "" })),
    { title: "纯棉加厚保暖儿童连帽外套两件套装（含帽子与围巾）" },
    { nums: "12345", price: "1290.00", total: "15925050.00" },
    { price: "123456789.50", total: "740740737.00" },
  ];
  // Looks are tried with the ordinary goods and rows with the ordinary settings, not each with
  // each: 5 bills by 4 + 19 variants make 115 receipts per kind.
  for (const kind of receiptKinds) {
    for (const sold of bills) {
      for (const look of looks) expect(readSizes(printed(kind, look, sold), titles)).toEqual(sold);
      for (const row of rows) expect(readSizes(printed(kind, {}, sold, row), titles)).toEqual(sold);
    }
  }
});

const both = ["优惠金额:12.00", "其他费用:6.00"];
// A difference nobody has decided on appears while some due is shown and its amount is not zero.
// Hiding both actual and money removes it, showing bdarrears brings it back, and cost: 1 prints
// the costs regardless.
test.each([
  ["sale", {}, both],
  ["purchase", {}, both],
  ["sale", { actual: 2 }, both],
  ["sale", { actual: 2, money: 2, bdarrears: 1 }, both],
  ["sale", { actual: 2, money: 2 }, []],
  ["purchase", { actual: 2, money: 2 }, []],
  ["sale", { actual: 2, money: 2, cost: 1 }, ["其他费用:6.00"]],
] as const)("discount and costs explain what is due or paid: %s %j", (kind, cfg, expected) => {
  const given = { data: { ...bill.data, discount_val_full: "12.00", cost: "6.00" } };
  expect(linesOf({ cfg: set(cfg) }, given, kind).filter((line) => /^(优惠金额|其他费用)/.test(line))).toEqual(expected);
});

test("a name cannot command the printer", () => {
  const lines = linesOf({}, { data: { customer: "张\u001b@三\u001dV", data: "一\n二" } });
  expect(lines).toContain("客户: 张 @三 V");
  expect(lines.join("\n")).toContain("备注:一\n二");
});

test("signs that printers lack are printed as those most like them", () => {
  const lines = linesOf({}, { data: { customer: "¥9 20m² a\u00a0b 😀" } });
  expect(lines).toContain("客户: ￥9 20m2 a b ??");
});

test("settings change words and presence, never the order, and never another receipt", () => {
  expect(receiptKinds.map((kind) => printsetOf(kind).length)).toEqual([49, 39, 37]);
  const stored = [
    { fieldid: "salesman", text: "导购", ifshow: 1 },
    { fieldid: "number", text: "编码", ifshow: 2 },
  ];
  expect(printsetOf("purchase", stored)).toHaveLength(37);
  // Stored settings replace text and ifshow in the field's usual place, and fieldname keeps the
  // delivered caption. The next expectation asks for the defaults again, which the merge must not
  // have written to.
  expect(printsetOf("sale", stored)[4]).toEqual({ fieldid: "number", fieldname: "单号", text: "编码", ifshow: 2 });
  expect(printsetOf("sale")[4]).toMatchObject({ text: "单号", ifshow: 1 });
  expect(printsetOf("sale")[47]).toMatchObject({ fieldid: "wordSize", text: "标准大小" });
});

test("pictures follow the text and bring the cut with them", () => {
  const picture = new PrinterCommand().raster({ across: 1, rows: 2, dots: Uint8Array.of(255, 0) }).cut("full").buffer;
  // Padding keeps two digits for each byte, since a zero would otherwise be written as a single
  // "0".
  const parts = print({ printImgStr: Array.from(picture, (byte) => byte.toString(16).padStart(2, "0")).join(" ") });
  expect(parts.slice(-2).map(({ type }) => type)).toEqual(["raster", "cut"]);
  // receiptBuffer adds its own cut only when there are no pictures; with both, the paper would be
  // cut twice.
  expect(parts.filter(({ type }) => type === "cut")).toHaveLength(1);
  // Only pairs of hex digits become bytes: the lone "3", the "g" and the last "b" are dropped.
  expect([...hexToBinary("1D 76 3 00 gA1b")]).toEqual([0x1d, 0x76, 0, 0xa1]);
});

test.each(receiptKinds)("a test print of a %s is what a printer knows", (kind) => {
  const cfg = set({ width: "58" });
  const parts = readPaper(testBuffer(kind, { cfg }), 32);
  expect(parts.at(-1)).toEqual({ type: "cut" });
  // A sale's test print is just a barcode and does not depend on the width. For the other kinds
  // the rule must fill exactly the 32 columns of 58 mm paper.
  if (kind === "sale") expect(parts).toContainEqual({ type: "barcode", digits: "698800123456" });
  else expect(textOfPaper(parts)).toContain(`\n${"-".repeat(32)}\n`);
});
