import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

type Row = Record<string, unknown> & { id: number; surplus: string; hx_cur?: string };
const start = () => trader(server.db, owner);
const done = { state: "success" };
const refused = (info: string) => ({ state: "error", info });
const owes = (customer: number) => balance(server.db, "customer", customer);
const open = async (module: string, of: Record<string, number>) =>
  (await owner("/finance_log/lists", { module, ...of })).info as Row[];
/** As the chooser hands them over. */
const picked = (rows: Row[], amounts: (number | string)[] = []) =>
  JSON.stringify(rows.map((row, index) => ({ ...row, hx_cur: amounts[index] ?? row.surplus })));
const load = async (path: string, id: number) =>
  ((await owner(path, { id, method: "edit" })).info as { class: Record<string, unknown> }).class;

test.each([
  { money: "20.019", discount: 0, left: "0", booked: "20.01" },
  { money: "20.019", discount: "0.001", left: "0", booked: "20.01" },
])("what is typed beyond the cents, $money and $discount, leaves no bill open by less than one", async (typed) => {
  const { post, goods, customer, account, receive } = start();
  await post("sale", [{ goods: goods(), nums: 1, price: typed.discount ? 20.02 : 20.01 }]);
  const accountList = JSON.stringify([{ account, money: typed.money }]);
  expect((await receive(0, { money: typed.money, discount: typed.discount, accountList })).reply).toMatchObject(done);
  expect([owes(customer), balance(server.db, "account", account)]).toEqual([typed.left, typed.booked]);
  expect(await open("gather", { customer })).toEqual([]);
});

test("what a stored receipt settles is offered as if it had not settled it", async () => {
  const { post, goods, customer, receive } = start();
  for (const price of [300, 200]) await post("sale", [{ goods: goods(), nums: 1, price }]);
  const { id } = await receive(350);
  const { billList } = await load("/gather/getInfo", id);
  const surplus = (rows: Row[]) => rows.map((row) => row.surplus).toSorted();
  expect(surplus(await open("gather", { customer }))).toEqual(["150.00"]);
  expect(surplus(await open("gather", { customer, bill: id }))).toEqual(["200.00", "300.00"]);
  expect((billList as Row[]).map((row) => Number(row.surplus)).toSorted()).toEqual([200, 300]);
});

test("an advance pays a debt: both shrink, what the customer owes stays, and the receipt takes the write-off along", async () => {
  const { post, goods, customer, receive, settle, audit } = start();
  const receipt = await receive(500);
  await post("sale", [{ goods: goods(), nums: 1, price: 320 }]);
  expect(owes(customer)).toBe("-180");
  const advances = await open("hx_yus", { customer });
  const debts = await open("hx_ygs", { customer });
  expect([advances, debts]).toMatchObject([
    [{ id: receipt.id, or: "500.00", surplus: "500.00" }],
    [{ increase: "320.00", surplus: "320.00" }],
  ]);

  const sides = { cate: 1, billOutList: picked(advances, [320]), billInList: picked(debts) };
  const uneven = { ...sides, billOutList: picked(advances) };
  expect((await settle("writeoff", 0, uneven)).reply).toMatchObject(refused("两边的核销金额不一致"));
  expect((await settle("writeoff", 0, { ...sides, billInList: "[]" })).reply).toMatchObject({ state: "error" });
  const { id, fields, reply } = await settle("writeoff", 0, sides);
  expect(reply).toMatchObject(done);
  expect(owes(customer)).toBe("-180");
  expect(await open("hx_yus", { customer })).toMatchObject([{ hx: "320.00", surplus: "180.00" }]);
  expect(await open("hx_ygs", { customer })).toEqual([]);

  const head = await load("/writeoff/getInfo", id);
  expect(head).toMatchObject({
    cate: { nod: 1, name: "预收抵扣应收" },
    billOutList: [{ id: receipt.id, hx: "0", surplus: "500", hx_cur: "320" }],
    billInList: [{ surplus: "320", hx_cur: "320" }],
  });
  const again = { billOutList: JSON.stringify(head.billOutList), billInList: JSON.stringify(head.billInList) };
  const before = await pictureOf(server.db, owner);
  expect(await owner("/writeoff/save", { ...fields, ...again, id, method: "exa" })).toMatchObject(done);
  expect(await pictureOf(server.db, owner)).toEqual(before);

  const linked = { state: "error", info: expect.stringContaining("relButCan") };
  const staff = await server.hire(["gather_del", "writeoff_form"]);
  const alone = await staff.call("/gather/del", { idStr: receipt.id, forceAud: 1 });
  expect(alone).toMatchObject({ state: "error", info: expect.stringContaining(String(fields.number)) });
  expect(await staff.call("/gather/del", { idStr: receipt.id, forceAud: 0 })).toEqual(alone);
  expect(await owner("/gather/del", { idStr: receipt.id, forceAud: 0 })).toMatchObject(linked);
  expect(await owner("/gather/del", { idStr: receipt.id, forceAud: 1 })).toMatchObject(done);
  expect(await audit("writeoff", id, "f")).toMatchObject({ state: "error" });
  expect(owes(customer)).toBe("320");
});

test.each([
  { kind: "gather", lists: { billList: [7, 7] } },
  { kind: "payment", lists: { billList: [7, 8, "7"] } },
  { kind: "writeoff", lists: { billOutList: [7, 7], billInList: [8] } },
  { kind: "writeoff", lists: { billOutList: [8], billInList: [7, 7] } },
  { kind: "writeoff", lists: { billOutList: [7], billInList: [8, "7"] } },
] as const)("no $kind settles a bill twice: $lists", async ({ kind, lists }) => {
  const rowsOf = (ids: readonly (number | string)[]) => JSON.stringify(ids.map((id) => ({ id, hx_cur: 5 })));
  const posted = Object.fromEntries(Object.entries(lists).map(([name, ids]) => [name, rowsOf(ids)]));
  const { reply } = await start().settle(kind, 0, { ...posted, hxMethod: "" });
  expect(reply).toEqual(refused("同一单据不可重复核销"));
});

test("a supplier's advance pays his purchase, not a customer's sale", async () => {
  const { post, goods, customer, supplier, settle } = start();
  const item = goods();
  await settle("payment", 100);
  await post("purchase", [{ goods: item, nums: 1, price: 60 }]);
  await post("sale", [{ goods: item, nums: 1, price: 60 }]);
  const billOutList = picked(await open("hx_yuf", { supplier }), [60]);
  const strange = { cate: 2, billOutList, billInList: picked(await open("hx_ygs", { customer })) };
  expect((await settle("writeoff", 0, strange)).reply).toMatchObject({ state: "error" });
  const own = { cate: 2, billOutList, billInList: picked(await open("hx_ygf", { supplier })) };
  const { id, reply } = await settle("writeoff", 0, own);
  expect(reply).toMatchObject(done);
  expect(await load("/writeoff/getInfo", id)).toMatchObject({ cate: { nod: 2 }, supplierinfo: { id: supplier } });
  expect((await owner("/writeoff/lists", { supplier })).info).toMatchObject([
    { id, cate: { name: "预付抵扣应付" }, customerinfo: null, type: { name: "已审核" } },
  ]);
});

test("a top-up with a gift is spent, and then cannot be taken back", async () => {
  const { post, goods, customer, account, settle, audit } = start();
  const stored = () => balance(server.db, "stored", customer);
  const list = JSON.stringify([{ account: "", accountDis: "", money: 100 }]);
  expect((await settle("store", 100, { accountList: list })).reply).toMatchObject(refused("请选择收款账户"));
  expect((await settle("store", 0, { discount: 20 })).reply).toMatchObject({ state: "error" });
  expect((await settle("store", 10, { discount: -30 })).reply).toMatchObject({ state: "error" });

  const { id, fields } = await settle("store", 100, { discount: 20 });
  expect([stored(), balance(server.db, "account", account), owes(customer)]).toEqual(["120", "100", "0"]);
  expect(await load("/store/getInfo", id)).toMatchObject({ money: "100", discount: "20", total: "120", bcys: "0" });
  const sale = await post("sale", [{ goods: goods(), nums: 1, price: 70 }], { balance: 70, time: "2026-03-07" });
  expect(stored()).toBe("50");
  expect((await owner("/balance/lists", { customer })).info).toMatchObject([
    { typeOr: "sale", out_money: "70.00", set: "2" },
    { typeOr: "store", inTotal: "120.00", set: "1", root: 1 },
  ]);
  expect((await owner("/balance/lists", { customer, keyword: fields.number })).count).toBe(1);

  const short = refused("客户余额不足");
  expect(await audit("store", id, "f")).toMatchObject(short);
  expect(await owner("/store/del", { idStr: id })).toMatchObject(short);
  const less = { ...fields, id, method: "exa", money: 40, accountList: JSON.stringify([{ account, money: 40 }]) };
  expect(await owner("/store/save", less)).toMatchObject(short);
  expect(await owner("/store/save", { ...less, discount: 30 })).toMatchObject(done);
  await audit("sale", sale.id, "f");
  expect(await audit("store", id, "f")).toMatchObject(done);
  expect([stored(), balance(server.db, "account", account)]).toEqual(["0", "0"]);
});

test("two who take the money for one sale at once: one receipt is booked, also when both were drafts", async () => {
  const { post, goods, customer, account, receive, audit } = start();
  const item = goods();
  const first = await post("sale", [{ goods: item, nums: 1, price: 260 }]);
  const second = await post("sale", [{ goods: item, nums: 1, price: 300 }]);
  const late = refused("合计金额不能超过未结算金额");
  const both = await Promise.all([receive(260, { saleId: first.id }), receive(260, { saleId: first.id })]);
  expect(both.map(({ reply }) => reply.state).toSorted()).toEqual(["error", "success"]);
  expect([owes(customer), balance(server.db, "account", account)]).toEqual(["300", "260"]);

  saveSettings(server.db, { auto_auditing: "0" });
  const drafts = [await receive(300, { saleId: second.id }), await receive(300, { saleId: "" })];
  saveSettings(server.db, { auto_auditing: "1" });
  expect(await audit("gather", drafts[0]!.id, "z")).toMatchObject(done);
  expect(await audit("gather", drafts[1]!.id, "z")).toMatchObject(late);
  expect(owes(customer)).toBe("0");
});

test("money for one sale pays what that sale has open, whatever else the customer has", async () => {
  const { post, goods, customer, receive } = start();
  const item = goods();
  const sale = await post("sale", [{ goods: item, nums: 1, price: 100 }]);
  await post("reSale", [{ goods: item, nums: 1, price: 50 }]);
  await post("sale", [{ goods: item, nums: 1, price: 20 }]);
  const more = await receive(101, { saleId: sale.id });
  expect(more.reply).toMatchObject(refused("合计金额不能超过未结算金额"));
  expect((await receive(100, { saleId: sale.id })).reply).toMatchObject(done);
  expect(owes(customer)).toBe("-30");
  expect((await open("gather", { customer })).map(({ surplus }) => surplus).toSorted()).toEqual(["-50.00", "20.00"]);
});

test.each(["old", "not"])("what fewer places no longer show is settled with the last payment: %s", async (hxMethod) => {
  const { post, goods, customer, receive } = start();
  saveSettings(server.db, { price_decimal_digits: "4" });
  await post("sale", [{ goods: goods(), nums: 1, price: 10.0055, total: 10.0055 }]);
  saveSettings(server.db, { price_decimal_digits: "2" });
  const billList = picked(await open("gather", { customer }));
  const part = await receive(4, { hxMethod: "old" });
  expect([part.reply, owes(customer)]).toMatchObject([done, "6.0055"]);
  const rest = JSON.parse(billList).map((row: Row) => ({ ...row, hx_cur: 6 }));
  expect((await receive(6, { hxMethod, billList: JSON.stringify(rest) })).reply).toMatchObject(done);
  expect(owes(customer)).toBe("0");
  expect(await open("gather", { customer })).toEqual([]);
});

type Trade = ReturnType<typeof start>;
/** What becomes of a debt of 100 while a bill of 90 and a discount of 10 for it waits, and what is left of the discount. */
const losses: Record<
  string,
  { lose: (trade: Trade, kind: "sale" | "purchase", id: number) => unknown; kept?: number }
> = {
  "is deleted": { lose: (_, kind, id) => owner(`/${kind}/del`, { idStr: id, forceAud: 0 }) },
  "is reversed": { lose: ({ audit }, kind, id) => audit(kind, id, "f") },
  "goes to another partner": {
    lose: ({ saveAgain, add }, kind, id) =>
      saveAgain(kind, id, { customer: add("customer"), supplier: add("supplier") }),
  },
  "is paid by another bill": { lose: ({ settle }, kind) => settle(kind === "sale" ? "gather" : "payment", 100) },
  "is paid by another bill but for 4": {
    lose: ({ settle }, kind) => settle(kind === "sale" ? "gather" : "payment", 96),
    kept: 4,
  },
  "becomes 30": { lose: ({ saveAgain }, kind, id) => saveAgain(kind, id, { discount: 30 }), kept: 10 },
  "is deleted while another one is open": {
    async lose({ post, goods }, kind, id) {
      await owner(`/${kind}/del`, { idStr: id, forceAud: 0 });
      await post(kind, [{ goods: goods(), nums: 1, price: 100 }]);
    },
    kept: 10,
  },
  stays: { lose: () => done, kept: 10 },
};
const sides = [
  { by: "gather", kind: "sale", partner: "customer", flow: "receivable_arrears", debt: "ysqk", how: "approved" },
  { by: "payment", kind: "purchase", partner: "supplier", flow: "pay_arrears", debt: "yfqk", how: "opened and saved" },
] as const;
const waits = Object.entries(losses).flatMap(([name, loss]) => sides.map((side) => ({ name, ...side, ...loss })));

test.each(waits)("a $by that is $how after its debt $name: the discount goes with the debt", async (wait) => {
  const { by, kind, partner, flow, debt, how, lose, kept = 0 } = wait;
  const trade = start();
  const { id: bill } = await trade.post(kind, [{ goods: trade.goods(), nums: 1, price: 100 }]);
  saveSettings(server.db, { auto_auditing: "0" });
  const { id, fields } = await trade.settle(by, 90, { discount: 10 });
  saveSettings(server.db, { auto_auditing: "1" });
  await lose(trade, kind, bill);
  const owed = Number(balance(server.db, partner, trade[partner]));

  const total = 90 + kept;
  const amounts = { money: "90", discount: String(kept), total: String(total) };
  const seen = await load(`/${by}/getInfo`, id);
  expect(seen).toMatchObject(amounts);
  if (how === "approved") expect(await trade.audit(by, id, "z")).toMatchObject(done);
  else {
    // What no longer fits is put right on the screen.
    const rows = (seen.billList as Row[]).filter(({ surplus }) => Number(surplus));
    const fitting = rows.map(({ surplus, hx_cur }) => Math.min(Number(surplus), Number(hx_cur)));
    const posted = { ...fields, id, method: "exa", hxMethod: "not", discount: kept, billList: picked(rows, fitting) };
    expect(await owner(`/${by}/save`, posted)).toMatchObject(done);
  }
  expect(await load(`/${by}/getInfo`, id)).toMatchObject(amounts);
  expect(balance(server.db, partner, trade[partner])).toBe(String(owed - total));
  const { info } = await owner(`/${flow}/flowNew`, { [partner]: trade[partner], number: fields.number! });
  expect(info).toMatchObject([{ yh: `${kept}.00`, [debt]: `-${total}.00` }]);
});

test("a discount that was typed as an advance stays one, and so does that of a bill approved twice", async () => {
  const { post, goods, customer, receive, audit } = start();
  const sale = await post("sale", [{ goods: goods(), nums: 1, price: 100 }]);
  const receipt = await receive(90, { discount: 10 });
  for (const direction of ["f", "z"] as const) expect(await audit("gather", receipt.id, direction)).toMatchObject(done);
  expect(owes(customer)).toBe("0");
  expect(await audit("gather", receipt.id, "f")).toMatchObject(done);
  expect(await owner("/sale/del", { idStr: sale.id })).toMatchObject(done);
  expect(await audit("gather", receipt.id, "z")).toMatchObject(done);
  expect(owes(customer)).toBe("-90");

  const advance = await receive(90, { discount: 10 });
  for (const direction of ["f", "z"] as const) expect(await audit("gather", advance.id, direction)).toMatchObject(done);
  expect(owes(customer)).toBe("-190");
});
