/*
 * Checks how the getters turn the stored sysCfg into switches, defaults and decimal places. The
 * tests write the record straight into storage, and nothing has to be reloaded because the getters
 * read it anew on each call. A missing configuration and one that lacks a key are different cases
 * with different results.
 */
import { beforeEach, expect, test } from "vitest";
import { removeStorageSync, setStorageSync } from "../../storage";
import {
  decimalNo,
  decimalPrice,
  getSaleTaxPriceMode,
  getSaleTaxRate,
  getSym,
  getSysField,
  getUpMoreInfo,
  isAttrOld,
  isCanLy,
  isProtectTime,
} from "./sysCfg";

beforeEach(() => void removeStorageSync("sysCfg"));

test.each([
  ["1", true],
  [1, true],
  ["0", false],
  [0, false],
  ["", false],
  [null, false],
  [undefined, false],
])("a switch stored as %j is %j", (stored, expected) => {
  setStorageSync("sysCfg", { isCanLy: stored, protectTime: stored, isAttrNew: stored });
  // isAttrOld() is the reverse of the stored isAttrNew, so a missing value turns it on.
  expect([isCanLy(), isProtectTime(), isAttrOld()]).toEqual([expected, expected, !expected]);
});

test.each([undefined, "", []])("without a configuration (%j) all have their defaults", (stored) => {
  if (stored !== undefined) setStorageSync("sysCfg", stored);
  expect(isCanLy()).toBe(false);
  expect(isAttrOld()).toBe(true);
  expect(getSym()).toBe("￥");
  expect(getSysField("sym")).toBe(false);
  expect(getSaleTaxRate()).toBe(0);
  expect(getSaleTaxPriceMode()).toBe("price");
  expect(getUpMoreInfo()).toEqual({ isCanUpMoreImg: false, imgUpMult: false, imgUpLimit: 1 });
  expect(decimalPrice(2.679)).toBe(2.67);
});

test("stored values come as they are", () => {
  setStorageSync("sysCfg", { sym: "$", isCanUpMoreImg: "1", upMoreImgLimit: 9, notice: 0 });
  expect(getSym()).toBe("$");
  expect(getSysField("notice")).toBe(0);
  // The default 0 steps in without a configuration, not where an existing one lacks the key.
  expect(getSaleTaxRate()).toBeUndefined();
  expect(getUpMoreInfo()).toEqual({ isCanUpMoreImg: true, imgUpMult: true, imgUpLimit: 9 });
  setStorageSync("sysCfg", { sym: "" });
  expect(getSym()).toBe("￥");
});

test.each([
  ["3", 2.679, "2.679"],
  ["0", 2.67, "2.68"],
  [0, 2.67, "2.68"],
  ["", 2.67, "2.68"],
  [undefined, 2.67, "2.68"],
])("places stored as %j", (stored, cut, text) => {
  // A stored 0 or an empty text gives two places, like a missing value: 2.6791 is cut to 2.67,
  // while 2.679 rounds to 2.68.
  setStorageSync("sysCfg", { price_decimal_digits: stored, num_decimal_digits: "1" });
  expect(decimalPrice(2.6791)).toBe(cut);
  expect(decimalPrice(2.679, true)).toBe(Number(text));
  expect(decimalPrice(2.679, false, true)).toBe(text);
  expect(decimalNo("2.679")).toBe(2.6);
  expect(decimalNo("")).toBeNaN();
});
