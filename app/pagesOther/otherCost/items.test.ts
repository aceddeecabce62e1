/*
 * Checks the sum and the first fault of a bill's expense lines, and tells a missing list from an
 * emptied one.
 */
import { expect, test } from "vitest";
import { blankItem, faultOf, readItems, totalOf } from "./items";

const item = (money: string, type = "1", account = "2") => ({ ...blankItem(), money, type, account });

// Plain floats would make 0.7 + 0.1 come to 0.7999999999999999. An amount of 0 still needs an
// account, while an empty one is skipped.
test.each([
  ["two", [item("0.7"), item("0.1")], 0.8, undefined],
  ["a blank one", [blankItem()], 0, undefined],
  ["none", [], 0, undefined],
  ["a third without a type", [item("1"), blankItem(), item("5", "")], 6, "第3行请选择类型"],
  ["an amount of nothing without an account", [item("0", "1", "")], 0, "第1行请选择账户"],
  ["one that says neither", [item("3", "", "")], 3, "第1行请选择类型"],
])("%s: sum and fault", (_, items, total, fault) => {
  expect([totalOf(items), faultOf(items)]).toEqual([total, fault]);
});

test("without a bill's items there is a blank one; a bill whose items were all removed has none", () => {
  expect(readItems(undefined)).toEqual([blankItem()]);
  expect(readItems("[]")).toEqual([]);
});
