/*
 * Tests what a formula makes of a line's sizes, how garment sizes add up, and which defaults fill
 * a line. Prices get three decimals and quantities two, so the expected text also shows which
 * rounding was used.
 */
import type { BillLine } from "@contract/bills";
import { beforeEach, expect, test } from "vitest";
import { setStorageSync } from "../../storage";
import { fillLineFields, type LineFieldsCfg } from "./lineFields";
import { figureOfSizes, numsOfGarments } from "./sizes";

beforeEach(() => void setStorageSync("sysCfg", { price_decimal_digits: 3, num_decimal_digits: 2 }));

const lineOf = (fields: object) => fields as BillLine;

// A blank width takes the default, 2 * 3.5 = 7.00, but a typed 0 stays 0. Division by zero and an
// empty formula give no figure at all.
test.each<[LineFieldsCfg, object, object | undefined]>([
  [{ formula: "长*宽" }, { length: 2, width: 3 }, { nums: "6.00" }],
  [{ formula: "长*宽", width_def: 3.5 }, { length: "2", width: "" }, { nums: "7.00" }],
  [{ formula: "长*宽", width_def: 3.5 }, { length: 2, width: 0 }, { nums: "0.00" }],
  [{ formula: "长/3", lenW_to: "price" }, { length: 2 }, { price: "0.667" }],
  [{ formula: "长/宽" }, { length: 2, width: 0 }, undefined],
  [{ formula: "" }, { length: 2 }, undefined],
])("%j makes of %j: %j", (cfg, line, figure) => expect(figureOfSizes(cfg, lineOf(line))).toEqual(figure));

test("garment sizes add up exactly", () => {
  expect(numsOfGarments(lineOf({ size1: 0.1, size2: "0.2", size3: "", size10: 4 }))).toBe(4.3);
});

test("a line gets only what it lacks: a new one the usual sizes, a saved one its own", () => {
  const cfg: LineFieldsCfg = {
    lenWHas: 1,
    is_lenW: 1,
    length_def: 5,
    width_def: 6,
    lenWList: [
      { name: "length", label: "长", val: 7 },
      { name: "width", label: "宽", val: 8 },
    ],
    dataHas: 1,
    dataList: [{ name: "engraving", label: "刻字", val: "福" }],
  };
  // fillLineFields changes the records in place. The one with a classId takes its sizes from
  // lenWList, the other from length_def and width_def; an engraving that is present but empty is
  // left alone.
  const fresh = lineOf({ length: 1 });
  const saved = lineOf({ classId: 3, engraving: "" });
  fillLineFields(cfg, fresh);
  fillLineFields(cfg, saved);
  expect([fresh, saved]).toEqual([
    { length: 1, width: 6, engraving: "福" },
    { classId: 3, length: 7, width: 8, engraving: "" },
  ]);
});
