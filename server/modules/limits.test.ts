/*
 * Checks over a running server that limits hold where they are easily passed by: stale forms,
 * hidden prices, shared links, names inside other replies and odd input. All tests share one
 * server and one database, with an owner who sets things up and freshly hired users who carry just
 * the rights under test. Records therefore add up from test to test, and ids are taken from
 * replies instead of being assumed. The order matters at the end, since the last test empties the
 * shop.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
});
// The server is still undefined if starting it failed; the optional call keeps that first error
// from being buried under a second.
afterAll(() => server?.close());

/**
 * Grants a user one record of a kind, straight in the table; from then on he is limited to the
 * granted ones of that kind.
 */
const limit = (user: number, kind: string, record: number) => server.db.insert("user_grant", { user, kind, record });

test("an older screen of rights or grants brings nothing back; the same form once more is no other", async () => {
  const { id } = await server.hire(["sale_form", "sale_add"]);
  const arr = (...names: string[]) => JSON.stringify(names.map((name) => ({ name, info: "1" })));
  const { version } = (await owner("/root/get_root", { id })).info as { version: string };
  const less = { id, version, arr: arr("sale_form") };
  // The second round sends the version from before the first, yet succeeds, because it asks for
  // exactly what is already stored.
  for (let time = 0; time < 2; time++) expect(await owner("/root/set_root", less)).toMatchObject({ state: "success" });
  // The same old version with sale_add back in the list is a different wish, and is refused.
  expect(await owner("/root/set_root", { id, version, arr: arr("sale_form", "sale_add") })).toMatchObject({
    info: "资料已被他人修改，请重新打开",
  });

  const before = (await owner("/auth/get_auth", { id })).info as { version: string };
  const limited = JSON.stringify([{ name: "customer", info: ["3"] }]);
  await owner("/auth/set_auth", { id, version: before.version, arr: limited });
  // Had this older form been taken, its empty list would have lifted the limit to customer 3; the
  // row checked below shows that the limit stays.
  expect(await owner("/auth/set_auth", { id, version: before.version, arr: "[]" })).toMatchObject({ state: "error" });
  expect(server.db.all("SELECT record FROM user_grant WHERE user = ?", id)).toEqual([{ record: 3 }]);
});

test("what an account holds is told to who sees both records and money; purchases only to who sees their prices", async () => {
  const account = shop.add("account");
  // The account pays 70 and takes in 90, so its true balance is 20.00.
  await shop.post("purchase", [{ goods: shop.goods(), nums: 1, price: 70 }], { account, money: 70 });
  await shop.post("sale", [{ goods: shop.goods(), nums: 1, price: 90 }], { account, money: 90 });
  const seen = async ({ call }: Awaited<ReturnType<typeof server.hire>>) => {
    const rows = (await call("/account/lists")).info as { id: number; balance: string }[];
    const moved = (await call("/account/infoLists", { pid: account })).info;
    // A refused call has no array in info and counts as no movements, so the first user below
    // yields only his balance.
    const money = Array.isArray(moved) ? moved.map((row: { money: string }) => row.money).toSorted() : [];
    return [rows.find(({ id }) => id === account)?.balance, ...money];
  };
  // Either right alone gives a balance of 0.00. Both together show the 20.00, while purchase_price
  // takes the 70.00 of the purchase out of the movements.
  expect(await seen(await server.hire(["basics_form"]))).toEqual(["0.00"]);
  expect(await seen(await server.hire(["eft_form"]))).toEqual(["0.00", "70.00", "90.00"]);
  expect(await seen(await server.hire(["basics_form", "eft_form", "purchase_price"]))).toEqual(["20.00", "90.00"]);
});

test("who opened a form without its prices and may save it since does not store 0.00 for them", async () => {
  const goods = shop.goods({ sell: 30 });
  const lines = [{ goods, nums: 1, price: 30 }];
  const bill = await shop.post("sale", lines, { actual: 30 });
  await shop.audit("sale", bill.id, "f");
  // With sale_price the user loads the bill without its prices; the rights to save come only after
  // both forms were opened.
  const { id: user, call } = await server.hire(["sale_form", "basics_form", "sale_price"]);
  const loaded = (await call("/sale/getInfo", { id: bill.id })).info as { class: { version: number } };
  const { version } = (await call("/goods/getInfo", { id: goods })).info as { version: number };
  for (const code of ["sale_edit", "sale_auditing", "basics_edit"]) server.db.insert("user_right", { user, code });

  const refused = { state: "error", info: "打开时价格未显示，请重新打开" };
  // The version is current, so the refusals below are due to the prices that were not shown and
  // not to a stale form. Taken as sent, the zeros would replace 30.
  const seen = { id: bill.id, version: loaded.class.version };
  expect(await call("/sale/save", { ...bill.fields, ...seen, method: "btn", actual: 0 })).toMatchObject(refused);
  expect(await call("/goods/save", { id: goods, name: "茶", version, sell: 0 })).toMatchObject(refused);
  // Auditing with the same version goes through, since it sends no prices that could overwrite the
  // stored ones.
  expect(await call("/sale/auditing", { idStr: bill.id, version: seen.version, direction: "z" })).toMatchObject({
    info: "审核成功",
  });
});

test("a statement opens its bills for who gets it only if its sender may see them all; old links go on", async () => {
  const customer = shop.add("customer");
  const { fields } = await shop.post("sale", [{ goods: shop.goods(), nums: 1, price: 10 }], { customer });
  // Plays both ends: the asker makes the statement's link, then the receiver opens it without the
  // asker's session and tries its two codes on the bill. The states come in the order shareStr,
  // shareItemStr.
  const sent = async (ask: Ask) => {
    const asked = await ask("/receivable_arrears/detail", { id: customer, cycleId: "all", orderAsc: 0 });
    const { shareStr } = asked.info as { shareStr: string };
    const { info } = await server.call("/receivable_arrears/detailNoAuth", { encodeStr: shareStr });
    const { shareItemStr } = info as { shareItemStr: string };
    const open = (encodeStr: string) => server.call("/sale/shareDetail", { encodeStr, number: fields.number! });
    return { shareStr, shareItemStr, states: [(await open(shareStr)).state, (await open(shareItemStr)).state] };
  };
  const whole = await sent(owner);
  expect(whole.states).toEqual(["success", "success"]);
  // The code for the bills does not open the statement itself.
  expect(await server.call("/receivable_arrears/detailNoAuth", { encodeStr: whole.shareItemStr })).toMatchObject({
    state: "error",
  });

  // Two reasons for not seeing the bills in full: one user has the prices hidden, the other is
  // limited to warehouse 2.
  const hidden = await server.hire(["gather_form", "sale_price"]);
  const elsewhere = await server.hire(["gather_form"]);
  limit(elsewhere.id, "warehouse", 2);
  for (const { call } of [hidden, elsewhere]) {
    const closed = await sent(call);
    expect(closed).toMatchObject({ shareItemStr: "", states: ["error", "error"] });
    // The link has to differ from the owner's; one code for both would open the bills to the
    // receiver of the lesser statement.
    expect(closed.shareStr).not.toBe(whole.shareStr);
  }
  // A limit to this very customer hides nothing of his statement, so the user gets the same codes
  // as the owner.
  const ofCustomer = await server.hire(["gather_form"]);
  limit(ofCustomer.id, "customer", customer);
  expect(await sent(ofCustomer.call)).toEqual(whole);

  // A link as stored earlier, holding only what the statement was asked with; its own code goes on
  // serving for the bills.
  const old = { partner: "customer", party: customer, cycleId: "all", start: "", end: "", orderAsc: "1" };
  server.db.insert("share", { code: "OLD", opens: JSON.stringify(old) });
  expect((await server.call("/receivable_arrears/detailNoAuth", { encodeStr: "OLD" })).info).toMatchObject({
    shareItemStr: "OLD",
  });
});

test("names of warehouses and shops that were not granted stay unknown", async () => {
  // Both names share the character 密, so one search through each reply finds either of them.
  const warehouse = shop.add("warehouse", { name: "密仓" });
  const merchant = shop.add("merchant", { name: "密店" });
  const colleague = await server.hire([]);
  server.db.update("user", colleague.id, { merchant });
  const { id, call } = await server.hire(["room_add", "data_form", "senior_form"]);
  // Granting record 1 of each kind leaves the new warehouse and the colleague's shop outside what
  // the user may see.
  for (const kind of ["warehouse", "db_warehouse", "merchant"]) limit(id, kind, 1);
  const asked = { id: colleague.id, goodsId: 1, warehouseId: warehouse, warehouse };
  for (const path of ["/room/detail", "/profit_by_goods/detail", "/purchase_by_goods/lists", "/user/getInfo"]) {
    const reply = await call(path, asked);
    // Success is checked first, as a refusal would lack the names too and prove nothing.
    expect(reply.state).toBe("success");
    expect(JSON.stringify(reply)).not.toContain("密");
  }
});

// "constructor" is a member every plain object inherits, so a look-up by type must not take it for
// an entry. The ids 7 and "7" differ in JSON but mean one bill, which may be settled only once. A
// row without a message has to succeed.
test.each<[string, Record<string, string | number>, string?]>([
  ["/gather/lists", { type: "constructor" }],
  ["/ot_payment/chart", { type: "constructor" }],
  ["/goods/save", { id: "", name: "数", attr: JSON.stringify([{ nod: 5, name: "红" }]) }],
  [
    "/gather/save",
    {
      id: "",
      number: "G1",
      customer: 1,
      money: 2,
      account: 1,
      method: "direct",
      billList: JSON.stringify([
        { id: 7, hx_cur: 1 },
        { id: "7", hx_cur: 1 },
      ]),
    },
    "同一单据不可重复核销",
  ],
])("%s understands, or names, what is odd in %o", async (path, fields, message) => {
  // The row's own fields are spread last and win over the common time and user.
  const reply = await owner(path, { time: "2026-03-01 10:00", user: 1, ...fields });
  if (message) expect(reply).toMatchObject({ info: message });
  else expect(reply).toMatchObject({ state: "success" });
});

// The last one: it leaves an empty shop.
test("after a new beginning, an editor left open elsewhere puts no stock and no debts back", async () => {
  const goods = shop.goods();
  const records = { customer: shop.add("customer"), supplier: shop.add("supplier"), goods };
  // All three forms are opened before the reset, so the versions they carry are from the old shop.
  const opened = await Promise.all(
    Object.entries(records).map(async ([kind, id]) => [kind, (await owner(`/${kind}/getInfo`, { id })).info] as const),
  );
  expect(await owner("/sys_cfg/reInit", { isKeepGoods: 1 })).toMatchObject({ state: "success" });
  // Goods are kept by isKeepGoods, yet their old form is refused like the others; otherwise
  // begin_arrears of 100 could come back as a debt.
  for (const [kind, info] of opened) {
    const { id, name, version } = info as { id: number; name: string; version: number };
    const reply = await owner(`/${kind}/save`, { id, name, version, begin_arrears: 100 });
    expect(reply).toMatchObject({ info: "资料已被他人修改，请重新打开" });
  }
});
