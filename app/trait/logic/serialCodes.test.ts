/*
 * Tests how a series of serial numbers is written out, and why a series or a single code is turned
 * away, with "" meaning accepted.
 */
import { expect, test } from "vitest";
import { codesOfSeries, refuseCode, refuseSeries } from "./serialCodes";

const series = (prefix: string, start: string, count: string) => ({ prefix, start, count });

// Leading zeros are lost, so "007" goes on as 7, 8. Twenty digits are more than a number holds
// exactly, yet still count up by one.
test.each([
  ["A", "9", "3", ["A9", "A10", "A11"]],
  ["", "007", "2", ["7", "8"]],
  ["", "0", "1", ["0"]],
  ["SN", "99999999999999999999", "2", ["SN99999999999999999999", "SN100000000000000000000"]],
])("%s from %s, %s codes", (prefix, start, count, codes) => {
  expect(codesOfSeries(series(prefix, start, count))).toEqual(codes);
});

// The first failing check decides the message. In the last row B6, B7, B8 meet the existing B7.
test.each([
  ["A,", "", "", "前缀不能包含逗号"],
  ["A", "", "", "请先输入起始号"],
  ["A", "1", "", "请先输入个数"],
  ["A", "1", "101", "单次最多生成100个"],
  ["A", "1", "100", ""],
  ["A", "1.5", "2", "请输入0或正整数"],
  ["A", "-1", "2", "请输入0或正整数"],
  ["A", "1", "0", "请输入正整数"],
  ["A", "1", "1.5", "请输入正整数"],
  ["B", "6", "3", "序列号重复请检查"],
])("a series of %j from %j, %j codes: %j", (prefix, start, count, refusal) => {
  expect(refuseSeries(["B7"], series(prefix, start, count))).toBe(refusal);
});

test.each([
  ["", "请先输入序列号"],
  ["B7", "序列号已存在请勿重复添加"],
  ["B,8", "序列号不能包含逗号"],
  ["B70", ""],
])("the code %j: %j", (code, refusal) => {
  expect(refuseCode(["B7"], code)).toBe(refusal);
});
