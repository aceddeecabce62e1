/*
 * Tests how chosen goods become bill lines, which button and price a row offers, and with which
 * price a new line starts. The goods() fixture gives buy, sell and retail different prices, so an
 * expected price tells which column it came from. Settings come from storage under "sysCfg",
 * written anew before each test; the attribute test puts its own over them.
 */
import type { GoodsRow } from "@contract/replies/goods";
import { beforeEach, expect, test } from "vitest";
import { setStorageSync } from "../../storage";
import { priceOfAllReference, priceOfReference } from "./prices";
import { getBtnType, rowPrice } from "./rowButton";
import {
  addChoice,
  chosenNums,
  getRet,
  handleAttrPos,
  newLine,
  removeChoice,
  totalsOf,
  type GoodsItem,
  type Selection,
} from "./selection";

beforeEach(() => void setStorageSync("sysCfg", { price_decimal_digits: 2, num_decimal_digits: 2 }));

const goods = (fields: Partial<GoodsRow> = {}) =>
  ({
    id: 7,
    name: "保温杯",
    unit: 1,
    unitinfo: { name: "只" },
    attr_nums: 0,
    attr_string: "",
    attrSameNameStr: "",
    attrSameIdStr: "",
    attrinfo: null,
    open_multi_unit: 0,
    data: "易碎",
    buy: "30",
    sell: "42.5",
    retail: "59",
    ...fields,
  }) as GoodsRow;
const bill = { code: "xs", warehouse: 1, warehouseDis: "总仓", fields: {} };

function pick(selection: Selection, row: GoodsRow, nums: number, item?: GoodsItem) {
  // A total of twice the quantity lets sums be checked by head: 3.75 pieces make 7.5. The
  // selection holds this very record, so the returned uuid finds it again.
  const line = Object.assign(newLine(row, bill, item), { nums, total: nums * 2 });
  addChoice(selection, row, { id: item?.id ?? "", line, lastPriceDay: "", isPriceTyped: false });
  return line;
}

test("lines without quantity stay behind; those below zero go only where they may", () => {
  const selection: Selection = [];
  const cup = goods({ attrinfo: [{ nod: "3_5", name: "红|大" }] });
  pick(selection, cup, 1.5, { id: "3_5", attrStr: "红|大" });
  // Touched between two picks of the cup, yet its line comes out last: lines are grouped by goods,
  // in the order of first touch.
  pick(selection, goods({ id: 8 }), -2);
  pick(selection, cup, 2.25, { id: "3_6", attrStr: "红|小" });
  const last = pick(selection, cup, 0, { id: "4_6", attrStr: "蓝|小" });
  expect(totalsOf("xs", getRet(selection, false))).toEqual({ totalType: 2, totalNums: 3.75, totalPrice: 7.5 });
  expect(getRet(selection, true).map(({ nums }) => nums)).toEqual([1.5, 2.25, -2]);
  removeChoice(selection, last.uuid);
  // This was the only choice of goods 8, so its whole entry goes and chosenNums keeps no "8" with
  // 0.
  removeChoice(selection, selection[1]!.choices[0]!.line.uuid);
  expect([...chosenNums(selection)]).toEqual([["7", 3.75]]);
});

test("a goods with a single item is known by that item's key, its words and its unit", () => {
  const row = goods({ attrinfo: [{ nod: "5", name: "红" }], attr_nums: 1, attr_string: "红" });
  expect(newLine(row, bill)).toMatchObject({
    attr: -1,
    attrId: "5",
    attrStr: "",
    subName: "红",
    unitName: "只",
    data: "易碎",
    warehouse: 1,
  });
  expect(newLine(row, bill, { id: "5", attrStr: "红" })).not.toHaveProperty("attrId");
});

test.each([
  [0, "3_5_9", "红|大|棉"],
  [1, "5_3_9", "大红棉"],
])("isAttrNew %i: the item of two picked values is %s", (isAttrNew, key, name) => {
  setStorageSync("sysCfg", { isAttrNew });
  // "3_5" matches "5_3_9" in any order but not "53_9", because keys are compared part by part.
  // With isAttrNew 0 this list is passed over and the shared id is appended: "3_5" and "9" make
  // "3_5_9".
  const row = goods({
    attrSameIdStr: "9",
    attrSameNameStr: "棉",
    attrinfo: [
      { nod: "53_9", name: "" },
      { nod: "5_3_9", name: "大红棉" },
    ],
  });
  expect(handleAttrPos(row, "3_5")).toBe(key);
  expect(newLine(row, bill, { id: "3_5", attrStr: "红|大" })).toMatchObject({ attr: key, subName: name });
});

const company = { isBatch: false, isSn: false, isQuality: false };
const xs = { ...company, code: "xs", hasWarehouse: true, hasExtra: false };
const jh = { ...xs, code: "jh", hasWarehouse: false };
// Batches make jh ask first but leave xs direct; a lacking warehouse does the reverse. Where units
// and attributes are both open, chooseAttr wins.
test.each<[string, Partial<GoodsRow>, Parameters<typeof getBtnType>[1]]>([
  ["direct", {}, xs],
  ["direct", {}, jh],
  ["direct", {}, { ...xs, isBatch: true }],
  ["choose", {}, { ...jh, isBatch: true }],
  ["choose", {}, { ...xs, hasWarehouse: false }],
  ["choose", {}, { ...xs, hasExtra: true }],
  ["choose", { quality_day: 30 }, xs],
  ["chooseUnit", { open_multi_unit: 1 }, xs],
  ["chooseAttr", { open_multi_unit: 1, isAttrChoose: 1 }, xs],
])("%s is offered for %j", (button, fields, state) => expect(getBtnType(goods(fields), state)).toBe(button));

// A last price of "0.00" counts as none, so the grade's 41 shows. With saleType ls, xs shows
// retail 59 despite a last price, while xsth keeps to 40.
test.each<[object | undefined, string, string, Partial<GoodsRow>]>([
  [{ price: "40" }, "xs", "xs", { theLastPrice: "40", gradePrice: "41" }],
  [{ price: "41" }, "xs", "xs", { theLastPrice: "0.00", gradePrice: "41" }],
  [{ price: "59", isFrom: false }, "xs", "ls", { theLastPrice: "40" }],
  [{ price: "40" }, "xsth", "ls", { theLastPrice: "40" }],
  [{ price: "30", isFrom: false }, "jh", "", {}],
  [undefined, "db", "", {}],
])("a row shows %j for %s %s, %j", (shown, code, saleType, fields) => {
  expect(rowPrice(goods(fields), "direct", { code, saleType })).toEqual(shown);
});

const sale = { chooseType: 4, saleType: "xs" };
const grade = { gradePrice: "90", gradePriceFill: "discount", gradePriceOr: "100", gradeDiscount: "90" } as const;
test("a new line starts with the last price, else that of the grade, else the column of the bill", () => {
  const columns = { buy: "1", sell: "2", retail: "3", last: "" };
  const list = [{ name: "批发价", val: "2" }];
  // Without a list the row's own 42.5 serves, though simple.last is 9. With one, 9 beats the
  // grade; a last of "0" lets the grade in, as 100 at discount 90.
  expect([
    priceOfReference(sale, { list: [], simple: { ...columns, last: "9" } }, goods()),
    priceOfReference(sale, { list, simple: { ...columns, last: "9", ...grade } }, goods({ lastPriceDay: "昨天" })),
    priceOfReference(sale, { list, simple: { ...columns, last: "0", ...grade } }, goods()),
    priceOfReference({ ...sale, saleType: "ls" }, { list, simple: columns }, goods()),
  ]).toEqual([
    { price: "42.5" },
    { price: "9", discount: 100, lastPriceDay: "昨天" },
    { price: "100", discount: "90" },
    { price: "3" },
  ]);

  const never = { ...columns, isLastPrice: 0, choosePrice: "", lastPriceDay: "" };
  const item = { ...columns, nod: "5", id: "5", isLastPrice: 1, choosePrice: "8", lastPriceDay: "2024-03-05" };
  expect(priceOfAllReference(sale, { ...never, attrList: [item] })).toEqual({
    price: "8",
    discount: 100,
    lastPriceDay: "2024-03-05",
  });
  // A lone item's last price speaks for the whole goods; with two items it does not, and the sell
  // column's 2 is taken.
  expect(priceOfAllReference(sale, { ...never, attrList: [item, { ...never, nod: "6", id: "6" }] })).toEqual({
    price: "2",
  });
});
