/*
 * Starts a server and drives it through its calls as the owner, to test bills that move money
 * without goods and the expense lines of a sale. The tests share one database but get their own
 * account and partners from trader, so balances can be compared with plain numbers. The books are
 * checked after each test.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
// The result is returned, so that vitest can wait for the check before the next test writes to the
// same database.
afterEach(() => checkBooks(server.db, owner));
// Where the start failed there is no server to close, and its error stays the one that is
// reported.
afterAll(() => server?.close());

const done = { state: "success" };

test("other income and expenses move an account, say what they were for, and are taken back whole", async () => {
  const { account, customer, supplier, add } = trader(server.db, owner);
  const rent = add("gp_type", { type: 1, name: "房租" });
  const fee = add("gp_type", { type: 2, name: "运费" });
  const form = (number: string, more = {}) => ({
    id: "",
    number,
    time: "2026-03-05 10:00",
    user: 1,
    orgtype: "",
    org: "",
    account,
    data: "三月",
    method: "direct",
    forceAud: 0,
    ...more,
  });
  // The third decimal is there to be cut: 120.509 is kept as 120.50, where rounding would give
  // 120.51.
  const income = form("QT1", {
    total: "120.509",
    incomeandpaytype: rent,
    orgtype: 2,
    org: supplier,
    save_key: "k".repeat(12),
  });
  expect(await owner("/ot_gather/save", income)).toMatchObject(done);
  // Carries the same save_key, so it succeeds without booking again: the balance below would else
  // be 221 and not 100.5.
  expect(await owner("/ot_gather/save", income)).toMatchObject(done); // its reply was lost
  expect(await owner("/ot_payment/save", form("QT2", { total: "20", incomeandpaytype: fee }))).toMatchObject(done);
  expect(balance(server.db, "account", account)).toBe("100.5");
  // The supplier is named on the income but owes nothing for it, as it was paid whole.
  expect(balance(server.db, "supplier", supplier)).toBe("0");

  const [row] = (await owner("/ot_gather/lists", { account })).info as [{ id: number }];
  expect(row).toMatchObject({ total: "120.50", incomeandpaytypeinfo: { name: "房租" }, type: { name: "已审核" } });
  const { class: head } = (await owner("/ot_gather/getInfo", { number: "QT1" })).info as { class: object };
  expect(head).toMatchObject({ orgtype: 2, orginfo: { id: supplier }, accountinfo: { id: account }, total: "120.5" });
  expect((await owner("/ot_gather/count", { org: supplier, orgtype: 2 })).info).toEqual({ nums: 1, money: "120.50" });
  // The same id asked for as a customer finds nothing: orgtype decides whose id it is.
  expect((await owner("/ot_gather/count", { org: supplier, orgtype: 1 })).info).toEqual({ nums: 0, money: "0.00" });
  expect((await owner("/ot_payment/chart", { account })).info).toEqual({ data: [{ name: "运费", value: "20.00" }] });
  expect((await owner("/log_finance/lists", { account })).info).toMatchObject([
    { desc: "其他支出", dir: "out", type: "otPayment", money: "20.00", root: 1 },
    { desc: "其他收入", dir: "in", type: "otGather", sup: expect.stringContaining("supplier"), money: "120.50" },
  ]);

  expect(await owner("/gp_type/del", { id: rent })).toMatchObject({ info: "已被使用，无法删除" });
  // Each case spoils a form that would pass. The last names a stored bill while the method is
  // still "direct"; with "exa" the change further down is taken.
  for (const [more, info] of [
    [{ total: "" }, "请输入金额"],
    [{ total: "0" }, "请输入金额"],
    [{ total: "5", incomeandpaytype: fee }, "账目类型不正确"],
    [{ total: "5", account: "" }, "请选择收入账户"],
    [{ total: "5", id: row.id }, "单据已保存，请重新打开"],
  ] as const) {
    const refused = form("QT3", { incomeandpaytype: rent, ...more });
    expect(await owner("/ot_gather/save", refused)).toMatchObject({ state: "error", info });
  }
  const changed = { ...income, id: row.id, method: "exa", orgtype: 1, org: customer, save_key: "" };
  expect(await owner("/ot_gather/save", changed)).toMatchObject(done);
  expect((await owner("/ot_gather/count", { org: customer, orgtype: 1 })).info).toMatchObject({ nums: 1 });
  expect(await owner("/ot_gather/auditing", { idStr: row.id, direction: "f", forceAud: 0 })).toMatchObject(done);
  // Withdrawing the approval takes back all of the income: 100.5 - 120.5 leaves the -20 of the
  // expense.
  expect(balance(server.db, "account", account)).toBe("-20");
  expect(await owner("/ot_gather/del", { idStr: row.id, forceAud: 0 })).toMatchObject(done);
  // Refused above while the bill used the type; with the bill deleted it can go.
  expect(await owner("/gp_type/del", { id: rent })).toMatchObject(done);
});

test("a line of expenses without an amount costs nothing, whatever it names", async () => {
  const { account, add, post, goods } = trader(server.db, owner);
  const type = add("costtype", { type: 1 });
  // The first line names a type but neither account nor amount, and must not stop the sale. Of the
  // second, 7.509 is cut to 7.5, which is all that leaves the account.
  const other_cost = JSON.stringify([
    { type, account: "", money: "", data: "" },
    { type, account, money: "7.509", data: "搬运" },
  ]);
  const { reply, id } = await post("sale", [{ goods: goods(), nums: 1, price: 10 }], { other_cost });
  expect(reply).toMatchObject(done);
  expect(balance(server.db, "account", account)).toBe("-7.5");
  const { class: head } = (await owner("/sale/getInfo", { id })).info as { class: Record<string, string> };
  expect(head.other_cost).toBe("7.5");
});
