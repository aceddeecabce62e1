import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { billKinds } from "../../contract/bills";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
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

type Row = Record<string, unknown> & { id: number; surplus: string };
const done = { state: "success" };
const open = async (module: string, of: Record<string, number>) =>
  (await owner("/finance_log/lists", { module, ...of })).info as Row[];
const picked = (rows: Row[], amount: number) => JSON.stringify(rows.map((row) => ({ ...row, hx_cur: amount })));
const isThere = (id: number) => !!server.db.get("SELECT 1 FROM bill WHERE id = ? AND approved = 1", id);

/** A refusal that names these bills and no others. */
const naming = (...bills: [title: string, number: unknown, amount: string][]) => ({
  state: "error",
  info: `此单据已关联${bills.map(([title, number, amount]) => `${title}【${number}】￥${amount}`).join("\n")} relButCan`,
});

test.each([
  { kind: "sale", by: "gather", paid: 100 },
  { kind: "purchase", by: "payment", paid: 100 },
  { kind: "reSale", by: "gather", paid: -100 },
  { kind: "rePurchase", by: "payment", paid: -100 },
] as const)("a settled $kind keeps its money bills as long as they fit", async ({ kind, by, paid }) => {
  const trade = trader(server.db, owner);
  const bill = await trade.post(kind, [{ goods: trade.goods(), nums: 1, price: 100 }], { actual: 100 });
  const first = await trade.settle(by, paid * 0.6);
  const second = await trade.settle(by, paid * 0.5, { discount: -paid * 0.1 });
  expect([first.reply, second.reply]).toMatchObject([done, done]);
  const save = (more: Record<string, string | number>) => trade.saveAgain(kind, bill.id, more);
  const isReturn = paid < 0;
  const worth = (amount: number) => ({ [isReturn ? "actual" : "discount"]: amount });

  expect(await save({ data: "周五送" })).toMatchObject(done);
  expect(await save({ ...worth(130), money: 30 })).toMatchObject(done);
  expect([isThere(first.id), isThere(second.id)]).toEqual([true, true]);

  const { title } = billKinds[by];
  const late = naming([title, second.fields.number, (paid * 0.4).toFixed(2)]);
  expect(await save({ ...worth(100), money: 1 })).toEqual(late);
  expect(await save({ ...worth(99), money: 0 })).toEqual(late);
  const partner = by === "gather" ? "customer" : "supplier";
  const other = { [partner]: trade.add(partner) };
  const both = naming(
    [title, first.fields.number, (paid * 0.6).toFixed(2)],
    [title, second.fields.number, (paid * 0.4).toFixed(2)],
  );
  expect(await save(other)).toEqual(both);
  expect(await trade.audit(kind, bill.id, "f")).toEqual(both);

  expect(await save({ ...worth(99), money: 0, forceAud: 1 })).toMatchObject(done);
  expect([isThere(first.id), isThere(second.id)]).toEqual([true, false]);
  expect(balance(server.db, partner, trade[partner])).toBe(String(paid * 0.99 - paid * 0.6));
});

test.each([
  { by: "gather", debt: "sale", partner: "customer", cate: 1, advances: "hx_yus", debts: "hx_ygs" },
  { by: "payment", debt: "purchase", partner: "supplier", cate: 2, advances: "hx_yuf", debts: "hx_ygf" },
] as const)("a $by whose advance was used keeps its write-off as long as it fits", async (names) => {
  const { by, debt, partner, cate, advances, debts } = names;
  const trade = trader(server.db, owner);
  const of = { [partner]: trade[partner] };
  const line = { goods: trade.goods(), nums: 1 };
  const advance = await trade.settle(by, 100);
  const paid = await trade.post(debt, [{ ...line, price: 60 }]);
  const sides = { billOutList: picked(await open(advances, of), 60), billInList: picked(await open(debts, of), 60) };
  const writeOff = await trade.settle("writeoff", 0, { cate, ...sides });
  expect(writeOff.reply).toMatchObject(done);
  await trade.post(debt, [{ ...line, price: 70 }]);

  const { fields } = advance;
  const save = (money: number, more: Record<string, string | number> = {}) => {
    const accountList = JSON.stringify([{ account: trade.account, money }]);
    const posted = { ...fields, id: advance.id, method: "exa", hxMethod: "not", money, accountList, ...more };
    return owner(`/${by}/save`, posted);
  };
  expect(await save(100, { data: "现金" })).toMatchObject(done);
  expect(await save(60)).toMatchObject(done);
  const gone = naming(["核销单", writeOff.fields.number, "60.00"]);
  expect(await save(59)).toEqual(gone);
  expect(await save(100, { [partner]: trade.add(partner) })).toEqual(gone);

  // Settled by itself, it pays only with what the write-off has left of it.
  expect(await save(100, { hxMethod: "old" })).toMatchObject(done);
  expect(await open(debts, of)).toMatchObject([{ surplus: "30.00" }]);
  expect(isThere(writeOff.id)).toBe(true);

  const all = naming([billKinds[by].title, fields.number, "100.00"], ["核销单", writeOff.fields.number, "60.00"]);
  const rest = (await open(debts, of))[0]!.id;
  expect(await trade.audit(debt, rest, "f")).toEqual(all);
  expect(await owner(`/${debt}/del`, { idStr: `${rest},${paid.id}`, forceAud: 0 })).toEqual(all);
  expect(await owner(`/${debt}/del`, { idStr: `${rest},${paid.id}`, forceAud: 1 })).toMatchObject(done);
  expect([advance.id, writeOff.id].map(isThere)).toEqual([false, false]);
  expect(balance(server.db, partner, trade[partner])).toBe("0");
});

test("a sale paid with more places than the company has now is saved beside its receipt", async () => {
  const { post, goods, receive, saveAgain } = trader(server.db, owner);
  saveSettings(server.db, { price_decimal_digits: "4" });
  const sale = await post("sale", [{ goods: goods(), nums: 1, price: 10.0055, total: 10.0055 }]);
  const receipt = await receive(10.0055);
  saveSettings(server.db, { price_decimal_digits: "2" });
  expect(await saveAgain("sale", sale.id, { data: "周五送" })).toMatchObject(done);
  expect(isThere(receipt.id)).toBe(true);
});

test("whoever agrees that a receipt goes is asked again once another has come meanwhile", async () => {
  const trade = trader(server.db, owner);
  const sale = await trade.post("sale", [{ goods: trade.goods(), nums: 1, price: 100 }]);
  const first = await trade.receive(60);
  const { info: agreed } = await trade.audit("sale", sale.id, "f");
  const second = await trade.receive(40);
  const both = naming(["收款单", first.fields.number, "60.00"], ["收款单", second.fields.number, "40.00"]);
  const stale = { idStr: sale.id, forceAud: 1, agreed: String(agreed) };
  expect(await owner("/sale/auditing", { ...stale, direction: "f" })).toEqual(both);
  expect(await owner("/sale/del", stale)).toEqual(both);
  expect([first.id, second.id].map(isThere)).toEqual([true, true]);
  expect(await owner("/sale/del", { idStr: sale.id, forceAud: 1, agreed: both.info })).toMatchObject(done);
  expect([first.id, second.id].map(isThere)).toEqual([false, false]);
});
