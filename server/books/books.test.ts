/*
 * Tests the books of points, accounts, partners and stock against a started server. Entries are
 * made through calls or written directly with enter and insert, and then read back through the
 * replies that sum them up. All tests share one server and its data, so each works on a party of
 * its own, measures from a balance taken before, or keeps to its own warehouse.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { balance, enter, removeEntries } from "./books";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// The question mark matters when the start itself failed: server is then still undefined, and
// closing it would throw a second error.
afterAll(() => server?.close());

/**
 * Lies in March 2026, the month whose profit the last test asks for.
 */
const time = "2026-03-05 10:00:00";

test("points change by hand, never below nothing", async () => {
  const id = 1;
  const points = async () => Number(balance(server.db, "points", id));
  // The customer may have points already, so the expected balance is counted from here.
  const before = await points();
  const change = (method: string, integral: string) => owner("/customer/setIntegral", { id, method, integral });
  expect(await change("add", "50")).toMatchObject({ state: "success" });
  expect(await change("sub", "20.5")).toMatchObject({ state: "success" });
  // After adding 50 and taking 20.5 there are before + 29.5 points, so taking before + 30 is half
  // a point too much. The others fail for an amount that is zero, negative or empty, or for an
  // empty method.
  for (const [method, integral] of [
    ["sub", String(before + 30)],
    ["add", "0"],
    ["add", "-5"],
    ["add", ""],
    ["", "5"],
  ] as const) {
    expect(await change(method, integral)).toMatchObject({ state: "error" });
  }
  // None of the refused changes may have left an entry behind.
  expect(await points()).toBe(before + 29.5);
  expect((await owner("/customer/flowing", { pid: id, set: 1 })).info).toMatchObject([
    { type: { nod: 3, name: "手动操作" }, set: { nod: "0" }, integral: "20.5", typedata: { number: "无" } },
  ]);
});

test("an account's new opening replaces the old one until money has moved, and is a difference after", async () => {
  const id = server.db.insert("account", { name: "改期初账户" });
  // In the order of entry, not of date: a difference dated before a movement still comes after it.
  const rows = () =>
    server.db.all("SELECT type, amount, substr(time, 1, 10) AS day FROM book_account WHERE party = ? ORDER BY id", id);
  // Saves an opening, checks that the account shows it, and returns the entries it left. An empty
  // opening is shown as "0".
  const open = async (initial: string, createtime = "2026-02-01") => {
    expect(await owner("/account/save", { id, initial, createtime })).toMatchObject({ state: "success" });
    expect((await owner("/account/getInfo", { id })).info).toMatchObject({ initial: initial || "0" });
    return rows();
  };
  expect(await open("50")).toEqual([{ type: 11, amount: "50", day: "2026-02-01" }]);
  // An empty opening takes its entry away rather than leaving one of 0.
  expect(await open("")).toEqual([]);
  expect(await open("100")).toEqual([{ type: 11, amount: "100", day: "2026-02-01" }]);

  const bill = { module: "gather", bill: 1, type: 5, text: "", user: 1 };
  enter(server.db, "account", { ...bill, party: id, amount: "30", time });
  const moved = { type: 5, amount: "30", day: "2026-03-05" };
  // With money moved, the 100 stays and the difference 80.5 - 100 = -19.5 gets an entry of type
  // 12. Both carry the new opening day, while the movement keeps its own.
  expect(await open("80.5", "2026-01-15")).toEqual([
    { type: 11, amount: "100", day: "2026-01-15" },
    moved,
    { type: 12, amount: "-19.5", day: "2026-01-15" },
  ]);
  // 100 + 30 - 19.5 = 110.5.
  expect(((await owner("/account/lists", { keyword: "改期初账户" })).info as object[])[0]).toMatchObject({
    balance: "110.50",
  });

  // Takes the only movement away, so that the opening may be replaced again.
  removeEntries(server.db, "gather", 1);
  expect(await open("70"), "with the bill gone it is one amount again").toEqual([
    { type: 11, amount: "70", day: "2026-02-01" },
  ]);
});

test("an account's ledger and its totals agree for every period", async () => {
  await owner("/account/save", { id: "", name: "对账账户", initial: "100", createtime: "2026-03-02" });
  const [{ id: party }] = (await owner("/account/lists", { keyword: "对账账户" })).info as [{ id: number }];
  const row = { party, user: 1, text: "", module: "gather", type: 5 };
  enter(server.db, "account", { ...row, amount: "50", time: "2026-03-10 09:00:00", bill: 1 });
  enter(server.db, "account", { ...row, amount: "-20", time: "2026-04-10 09:00:00", bill: 2 });
  const ask = async (fields = {}) => (await owner("/account/count", { pid: party, ...fields })).info;
  const figures = (now: string, begin: string, increase: string, out: string) => ({ now, begin, increase, out });
  expect(await ask()).toEqual(figures("130.00", "100.00", "50.00", "20.00"));
  const april = { start_time: "2026-04-01 00:00", end_time: "2026-04-30 23:59" };
  // The 50 of March now belongs to the beginning, 100 + 50 = 150, and only the 20 of April lies in
  // the period.
  expect(await ask(april)).toEqual(figures("130.00", "150.00", "0.00", "20.00"));
  // The end limits the balance too: the 20 that left in April is not yet gone, so 150 is there.
  expect(await ask({ end_time: "2026-03-31 23:59" })).toEqual(figures("150.00", "100.00", "50.00", "0.00"));
  // The opening lies within this period and still counts as beginning, not as increase.
  expect(await ask({ start_time: "2026-01-01 00:00" })).toEqual(figures("130.00", "100.00", "50.00", "20.00"));
  expect(await ask({ set: "1" })).toMatchObject({ increase: "0.00", out: "20.00" });

  const rows = async (fields = {}) => (await owner("/account/infoLists", { pid: party, ...fields })).info as object[];
  // Newest first. Amounts come without a sign; the direction is told by set, "1" for what went out
  // and "2" for what came in.
  expect(await rows()).toMatchObject([
    { money: "20.00", set: { nod: "1" }, type: { nod: 5, name: "收款单" }, userinfo: { name: "陈老板" }, root: 1 },
    { money: "50.00", set: { nod: "2" } },
    { money: "100.00", type: { nod: 11, name: "账户开账" } },
  ]);
  // "0" filters nothing.
  expect(await rows({ type: "0", set: "0" })).toHaveLength(3);
  expect(await rows({ type: "5", set: "2" })).toHaveLength(1);
  // This user sees all rows too, but root is 1 only for the opening and 0 for the two entries of
  // receipts.
  const { call } = await server.hire(["eft_form"]);
  expect((await call("/account/infoLists", { pid: party })).info).toMatchObject([
    { root: 0 },
    { root: 0 },
    { root: 1 },
  ]);
});

test("arrears add up from openings, bills and receipts, and a bill is taken back whole", async () => {
  const count = async (fields = {}) => (await owner("/receivable_arrears/count", fields)).info;
  await owner("/customer/save", { id: "", name: "欠款客户", begin_arrears: "100" });
  const [{ id: party }] = (await owner("/customer/lists", { keyword: "欠款客户" })).info as [{ id: number }];
  // All three share the bill number 7 and differ in module, so that the removal below must go by
  // both.
  enter(server.db, "customer", { party, amount: "300", time, type: 4, module: "sale", bill: 7 });
  enter(server.db, "customer", { party, amount: "-50", time, type: 5, module: "reSale", bill: 7 });
  enter(server.db, "customer", { party, amount: "-210", time, type: 15, module: "gather", bill: 7, discount: "10" });
  // 100 + 300 - 50 - 210 = 140. The receipt of 210 includes a discount of 10, so 200 paid and 50
  // returned make the 250 in backArrears.
  const whole = { totalCustomer: 1, totalArrears: "140.00", beginArrears: "100.00", increaseArrears: "300.00" };
  expect(await count({ name: "欠款客户" })).toEqual({ ...whole, backArrears: "250.00", discount: "10.00" });
  // Only the receipt goes: the arrears rise by its whole 210 to 350, and its discount goes with
  // it.
  removeEntries(server.db, "gather", 7);
  expect(await count({ name: "欠款客户" })).toMatchObject({ totalArrears: "350.00", discount: "0.00" });

  const { call } = await server.hire([]);
  expect((await call("/receivable_arrears/count")).info).toMatchObject({ totalCustomer: 0, totalArrears: "0.00" });
});

test("profit and stock follow from the stock book, hidden from whom they are", async () => {
  const { db } = server;
  db.run("PRAGMA foreign_keys = OFF"); // these rows need no goods
  const line = { goods: 1, warehouse: 99, time, module: "x" };
  // Ten come in at 5 each, four are sold for 32 and one comes back for 8. Goods leaving have
  // negative amounts, costs and totals.
  db.insert("book_stock", { ...line, type: 1, bill: 1, amount: "10", cost: "50", total: "50" });
  db.insert("book_stock", { ...line, type: 4, bill: 2, amount: "-4", cost: "-20", total: "-32" });
  db.insert("book_stock", { ...line, type: 5, bill: 3, amount: "1", cost: "5", total: "8" });
  db.run("PRAGMA foreign_keys = ON");
  const month = { start_time: "2026-03-01 00:00:00", end_time: "2026-03-31 23:59:59" };
  const figures = async (call: Ask) => ({
    ...((await call("/profit_by_goods/count", month)).info as object),
    ...((await call("/room/getTotal", { warehouse: 99 })).info as object),
  });
  // The return is taken off the sale: 4 - 1 = 3 pieces and 32 - 8 = 24. Profit is asked for
  // without a warehouse, so any other sale booked in this month would change these figures.
  const sales = { totalBill: 1, totalGoods: "3.00", sales: "24.00" };
  // Cost is 20 - 5 = 15, which leaves 24 - 15 = 9, and 9 / 24 is 37.5%.
  const profit = { cost: "15.00", grossProfit: "9.00", grossProfitRate: "37.50%" };
  const hidden = { cost: "0.00", grossProfit: "0.00", grossProfitRate: "0.00" };
  expect(await figures(owner)).toMatchObject({ ...sales, ...profit, stock: "7.00", stockMoney: "35.00" });
  // These rights open sales and stock, yet cost and all that would reveal it, such as profit and
  // the value of the stock, come as zeros.
  const { call } = await server.hire(["data_form", "room_add", "purchase_price"]);
  expect(await figures(call)).toMatchObject({ ...sales, ...hidden, stock: "7.00", stockMoney: "0.00" });
  const nobody = await server.hire([]);
  expect(await figures(nobody.call)).toMatchObject({ totalBill: 0, sales: "0.00", stock: "0.00" });
  // Stock entries of March must not reach into the next month's profit.
  const next = { start_time: "2026-04-01 00:00:00", end_time: "2026-04-30 23:59:59" };
  expect((await owner("/profit_by_goods/count", next)).info).toMatchObject({ totalBill: 0, sales: "0.00" });
});
