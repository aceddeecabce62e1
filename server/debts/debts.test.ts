/*
 * Calls the debt routes of a started server and holds their figures, rows, statements and
 * spreadsheets against each other. Each test has dealings post the same bills at fixed times, so
 * the expected amounts can be worked out by hand. The tests share one server and one database, and
 * the books are checked after each of them. Calls are made as the owner, as a hired user with few
 * grants, or through server.call without a login, and the replies must differ accordingly.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import { sign, type Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { sheetIn } from "../../test/spreadsheet";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

type Row = Record<string, string> & { type: { nod: number }; typedata: Record<string, string>; root?: number };
/**
 * The cast to never lets each caller take the reply as the type it needs; a refusal already fails
 * the test here.
 */
const info = async (path: string, fields: Record<string, string | number>, ask = owner) => {
  const reply = await ask(path, fields);
  expect(reply).toMatchObject({ state: "success" });
  return reply.info as never;
};
const rows = (path: string, fields: Record<string, string | number>, ask = owner): Promise<Row[]> =>
  info(path, fields, ask);

/** What is asked for is told by date, so the story needs no clock. */
const april = { cycleId: "other", startTime: "2026-04-01 00:00", endTime: "2026-04-30 23:59" };
/**
 * The flow routes read the span from start_time and end_time, where detail reads startTime and
 * endTime.
 */
const inApril = { cycleId: "other", start_time: april.startTime, end_time: april.endTime };

/**
 * Oldest first, the balance runs 10, 310, 399.82, 399.82, 384.82, 43.32, 50.32; April holds the
 * third to the sixth of these rows.
 */
async function dealings() {
  const shop = trader(server.db, owner);
  const { customer, post, goods, receive, audit } = shop;
  const item = goods();
  server.db.update("customer", customer, { name: "甲&乙" });
  await owner("/customer/save", { id: customer, begin_arrears: 10 });
  // Half a minute before April, so its 300 belongs to the arrears brought forward.
  await post("sale", [{ goods: item, nums: 3, price: 100 }], { time: "2026-03-31 23:59:30" });
  const sale = await post("sale", [{ goods: item, nums: 1, price: 89.82 }], { time: "2026-04-02 10:00:00" });
  // Paid in full at once: it has a row of its own but adds nothing to the arrears.
  await post("sale", [{ goods: item, nums: 1, price: 50 }], { time: "2026-04-02 10:00:00", money: 50 });
  await post("reSale", [{ goods: item, nums: 1, price: 20 }], { time: "2026-04-03 10:00:00", money: 5 });
  // An end of 23:59 takes in that whole minute, so this receipt still counts in April and the sale
  // one second later does not.
  const receipt = await receive(340, { discount: 1.5, time: "2026-04-30 23:59:59" });
  await post("sale", [{ goods: item, nums: 1, price: 7 }], { time: "2026-05-01 00:00:00" });
  // Approved again, a bill keeps its row.
  await audit("gather", receipt.id, "f");
  // The book goes by the time of a bill and its id, so approving these again after the May sale
  // must not move them behind it.
  await audit("sale", sale.id, "f");
  await audit("sale", sale.id, "z");
  await audit("gather", receipt.id, "z");
  return shop;
}

test("figures, rows, statement and file tell one truth for every period", async () => {
  const { customer } = await dealings();
  // Stopped before anything is read, so the list and the count below also show that his debt stays
  // in them.
  await owner("/customer/changeStop", { id: customer, op: "sp" });
  const of = { customer };
  // 310 + 89.82 - 355 - 1.50 is 43.32. The 355 is 15 for the return and 341.50 for the receipt,
  // less its discount of 1.50, which has a line of its own.
  expect(await info("/receivable_arrears/detail", { id: customer, ...april })).toMatchObject({
    begin_arrears: "10.00",
    bef_arrears: "310.00",
    increase_arrears: "89.82",
    re: "15.00",
    totalBack: "341.50",
    back_arrears: "355.00",
    discount: "1.50",
    arrears: "43.32",
    arrearsNow: "50.32",
    startTime: "2026-04-01 00:00",
    endTime: "2026-04-30 23:59",
    theStr: "2026-04-01 ~ 2026-04-30",
  });
  expect(await info("/receivable_arrears/detail", { id: customer, cycleId: "all" })).toMatchObject({
    begin_arrears: "10.00",
    increase_arrears: "396.82",
    arrears: "50.32",
    startTime: "",
    endTime: "",
  });

  const newest = await rows("/receivable_arrears/flowNew", { ...of, ...inApril });
  // The two sales share one second and go by their ids. The later one changed nothing, so both
  // show 399.82.
  expect(newest.map((row) => [row.type.nod, row.or, row.sk, row.yh, row.ysqk, row.dqqk])).toEqual([
    [15, "0.00", "340.00", "1.50", "-341.50", "43.32"],
    [5, "-20.00", "-5.00", "0.00", "-15.00", "384.82"],
    [4, "50.00", "50.00", "0.00", "0.00", "399.82"],
    [4, "89.82", "0.00", "0.00", "89.82", "399.82"],
  ]);
  expect(await rows("/receivable_arrears/flowNew", { ...of, ...inApril, orderAsc: 1 })).toEqual(newest.toReversed());
  // Balances are reckoned before paging, so the second page repeats the amounts of the full list.
  expect(await rows("/receivable_arrears/flowNew", { ...of, ...inApril, limit: 2, page: 2 })).toEqual(newest.slice(2));
  expect((await rows("/receivable_arrears/flowNew", of)).at(-1)).toMatchObject({ type: { nod: 14 }, dqqk: "10.00" });

  const tab = (type: number) => rows("/receivable_arrears/flow", { ...of, ...inApril, type });
  expect((await tab(4)).map((row) => row.surplus)).toEqual(["0.00", "89.82"]);
  // A return is told without its sign: goods for 20, of which 5 was paid back and 15 came off the
  // debt. The receipt below keeps its minus.
  expect(await tab(5)).toMatchObject([{ surplus: "15.00", typedata: { actual: "20.00", money: "5.00" } }]);
  expect(await tab(15)).toMatchObject([{ money: "340.00", discount: "1.50", surplus: "-341.50" }]);

  const [listed] = await rows("/receivable_arrears/lists", { keyword: "甲&乙" });
  expect(listed).toMatchObject({ id: customer, arrears: "50.32" });
  expect(await info("/receivable_arrears/count", { name: "甲&乙" })).toMatchObject({
    totalCustomer: 1,
    totalArrears: "50.32",
    beginArrears: "10.00",
    increaseArrears: "396.82",
    backArrears: "355.00",
    discount: "1.50",
  });
});

/**
 * Files are fetched with a signed query instead of through the client, because the reply is bytes
 * and its status matters.
 */
const fileOf = async (path: string, fields: Record<string, string | number>) => {
  const query = new URLSearchParams(sign(server.keys, fields));
  const reply = await fetch(`${server.address}/api${path}?${query}`);
  return { status: reply.status, bytes: Buffer.from(await reply.arrayBuffer()) };
};

test("a shared statement opens without a login, and opens nothing else", async () => {
  const { customer, add } = await dealings();
  const other = add("customer");
  // Sending orderAsc is what makes detail answer with a share code.
  const statement = await info("/receivable_arrears/detail", { id: customer, ...april, orderAsc: 1 });
  const { shareStr, arrearsNow, ...head } = statement as Record<string, string>;
  const encodeStr = decodeURIComponent(shareStr!);
  expect(encodeStr).toMatch(/^\w{22,}$/);
  const again = await info("/receivable_arrears/detail", { id: customer, ...april, orderAsc: 1 });
  expect(again).toMatchObject({ shareStr });

  // Another customer and an unbounded period are sent along with the code; the replies must still
  // follow the statement that was shared.
  const asked = { encodeStr, id: other, customer: other, cycleId: "all", start_time: "", end_time: "" };
  expect(arrearsNow).toBe("50.32");
  expect(await info("/receivable_arrears/detailNoAuth", asked, server.call)).toEqual({
    ...head,
    orderAsc: "1",
    shareStr,
  });
  // Oldest first, as the statement was shared, though this call names no order. The filter by type
  // is still obeyed.
  const shown = await rows("/receivable_arrears/flowNoAuth", { ...asked, type: 4 }, server.call);
  expect(shown.map((row) => [row.surplus, row.root])).toEqual([
    ["89.82", undefined],
    ["0.00", undefined],
  ]);
  for (const path of ["/pay_arrears/detailNoAuth", "/pay_arrears/flowNoAuth"]) {
    expect(await server.call(path, { encodeStr })).toMatchObject({ state: "error" });
  }
  expect(await server.call("/share/getToken", { encodeStr: "x" })).toMatchObject({ info: "分享码不正确或已失效" });

  const { token } = (await info("/share/getToken", { encodeStr }, server.call)) as { token: string };
  // The token got for a share code serves the export below but does not count as a login.
  expect(await server.call("/receivable_arrears/lists", { token })).toMatchObject({ code: "tokenExpire" });
  const { status, bytes } = await fileOf("/arrears/exportFlowEntNew", { ...asked, token, module: 2 });
  expect(status).toBe(200);
  const sheet = sheetIn(bytes);
  // The sheet is XML, so the ampersand of the name appears escaped.
  expect(sheet).toContain("甲&amp;乙");
  expect(sheet).toMatch(/<v>43.32<\/v>/);
  expect(sheet).toContain("2026-04-01 ~ 2026-04-30");
  expect(sheet).not.toContain("2026-05-01");
  expect((await fileOf("/arrears/exportFlowEnt", { id: customer, module: 1, token: "" })).status).toBe(400);
});

test("who was granted one customer sees him whole and no other", async () => {
  const { customer, add } = await dealings();
  const other = add("customer");
  const { id, call } = await server.hire(["gather_form", "sale_form"]);
  server.db.insert("user_grant", { user: id, kind: "customer", record: customer });
  // A new warehouse, in which none of the bills above was made.
  server.db.insert("user_grant", { user: id, kind: "warehouse", record: add("warehouse") });
  // With showNone even customers without debts are listed, so the second one is missing only for
  // want of a grant.
  expect(await rows("/receivable_arrears/lists", { showNone: 1 }, call)).toMatchObject([{ arrears: "50.32" }]);
  const seen = await rows("/receivable_arrears/flowNew", { customer }, call);
  expect(seen).toHaveLength(7);
  // Newest first: only the receipt and the opening arrears can be opened. The other bills still
  // show their amounts, or the balance would not add up.
  expect(seen.map((row) => row.root)).toEqual([0, 1, 0, 0, 0, 0, 1]);
  expect(await call("/receivable_arrears/detail", { id: other })).toMatchObject({ state: "error" });
  expect(await call("/receivable_arrears/flow", { customer: other })).toMatchObject({ state: "error" });
  // Naming no customer gives an empty list, not an error.
  expect((await call("/receivable_arrears/flow", {})).count).toBe(0);
});
