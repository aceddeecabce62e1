import type { OpenBill } from "@contract/replies/loadedBills";
import { beforeEach, expect, test } from "vitest";
import { removeStorageSync } from "../../storage";
import { cutRows, faultOfRows, mergePick, pickOf, sharesOf, splitAccounts, workOutTotals } from "./settle";

beforeEach(() => void removeStorageSync("sysCfg"));

const row = (id: number, hx_cur: number | string, open = 1000): OpenBill => ({
  id,
  number: `N${id}`,
  module: "sale",
  type: { nod: 4, name: "销售单" },
  increase: String(open),
  or: "",
  hx: "0",
  surplus: String(open),
  hx_cur,
});
const settled = (rows: OpenBill[]) => rows.map(({ id, hx_cur }) => `${id}:${hx_cur}`).join(" ");

test.each([
  [100, 0.005, [], { total: 100, settled: 0, rest: 100 }],
  ["100", -5, [], { total: 95, settled: 0, rest: 95 }],
  ["10.019", "0", [], { total: 10.01, settled: 0, rest: 10.01 }],
  ["", "", [], { total: 0, settled: 0, rest: 0 }],
  [100, 0, [70, 40], { total: 100, settled: 110, rest: -10 }],
])("%s and a discount of %s, with %j settled", (money, discount, rows, totals) => {
  const bills = rows.map((amount, at) => row(at, amount));
  expect(workOutTotals(money, discount, bills)).toEqual(totals);
});

test.each([
  ["10.005", "10.005", { total: 10.005, settled: 10.005, rest: 0 }],
  ["10.009", "10.005", { total: 10, settled: 10.005, rest: -0.005 }],
  ["10.005", "4.009", { total: 10.005, settled: 4, rest: 6.005 }],
])("a bill saved with three places is opened with two: %s received, %s settled", (money, share, totals) => {
  const saved = { money: "10.005", discount: "0", shares: sharesOf([row(1, "10.005")]) };
  expect(workOutTotals(money, "0", [row(1, share)], saved)).toEqual(totals);
});

test("a split names only the accounts that are there, and counts all money", () => {
  const list = [
    { account: 3, accountDis: "现金", money: "60" },
    { account: "", accountDis: "", money: 40.5 },
  ];
  expect(splitAccounts(list)).toEqual({ accountIdStr: "3", accountNameStr: "现金", totalMoney: 100.5, list });
});

test.each([
  ["", [3, 9], "3:1000 9:1000"],
  ["1 2 3 4", [3, 5], "3:7 5:1000"],
  ["1 2", [2, 1], "1:7 2:7"],
])("%s with %j picked", (held, picked, kept) => {
  const rows = held.split(" ").filter(Boolean);
  const merged = mergePick(
    rows.map((id) => row(Number(id), 7)),
    pickOf(picked.map((id) => row(id, 1000))),
  );
  expect(settled(merged)).toBe(kept);
});

test.each([
  [row(1, "", 5), "核销单据第2行本次核销格式有误"],
  [row(1, "0.00", 5), "核销单据第2行本次核销格式有误"],
  [row(1, -30, -50), undefined],
  [row(1, -60, -50), "核销单据第2行本次核销不能大于-50"],
])("what is wrong with %o", (second, fault) => expect(faultOfRows([row(0, 1), second], "核销单据")).toBe(fault));

test.each([
  [[300, 200], 370, "0:300 1:70"],
  [[300, 200], 250, "0:250"],
  [[300, 200, 5], 500, "0:300 1:200"],
])("%j cut to %d", (amounts, target, kept) => {
  const rows = amounts.map((amount, at) => row(at, amount));
  expect(settled(cutRows(rows, target))).toBe(kept);
});
