/*
 * Checks company-wide settings and their effects through real requests to a started server. The
 * tests share one server, one owner and one trader, so what one test leaves behind is there for
 * the next. Several therefore set their switches back at the end. The last test wipes the
 * company's data and has to stay last.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { saveCompany } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
// The order counts: the login needs the server, and the trader needs both the database and the
// owner's session.
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
});
// The server may be undefined here if starting it failed.
afterAll(() => server?.close());

const set = (values: Record<string, string>) => owner("/sys_cfg/save", values);
/**
 * Gives just the texts of the log; the tests below expect the newest entry first.
 */
const logged = async (fields: Record<string, string | number> = {}) =>
  ((await owner("/log/lists", fields)).info as { text: string; userinfo: { name: string } }[]).map(({ text }) => text);

test("a phone that was opened earlier changes only what was touched on it", async () => {
  const { list } = (await owner("/sys_cfg/all")).info as { list: { name: string; info: string }[] };
  const loaded = Object.fromEntries(list.map(({ name, info }) => [name, info]));
  // Stands for a change made elsewhere after the first phone had loaded its settings.
  await set({ open_chkprice: "1" });
  // Sends the old values back in full, with a copy of what was loaded. Only sym differs from that
  // copy, so open_chkprice must not fall back.
  await set({ ...loaded, sym: "$", loaded: JSON.stringify(loaded) });
  const after = (await owner("/sys_cfg/all")).info as { list: typeof list };
  expect(Object.fromEntries(after.list.map(({ name, info }) => [name, info]))).toEqual({
    ...loaded,
    sym: "$",
    open_chkprice: "1",
  });
  // One entry for each save: the second names the currency sign alone, although it sent the full
  // set.
  expect(await logged({ limit: 2 })).toEqual([
    "修改系统参数：偏好·货币符号【$】",
    "修改系统参数：开单·售价不低于进价【开】",
  ]);
  // Later tests share this company, so both switches are set back.
  await set({ sym: "￥", open_chkprice: "0" });
});

test("where makers are not chosen, a bill is made in one's own name and keeps the one it has", async () => {
  const { id: clerk, call } = await server.hire(["sale_add", "sale_edit", "sale_form"]);
  const line = { goods: shop.goods(), unit: shop.unit, nums: 1, price: 1 };
  // Made in the clerk's name while makers may still be chosen; this has to precede the switch
  // below.
  const theirs = await shop.post("sale", [line], { user: clerk });
  await set({ user_opt: "0" });
  // The owner is refused when naming the clerk, yet passes without naming a maker.
  expect((await shop.post("sale", [line], { user: clerk })).reply).toMatchObject({ info: "制单人不可选择" });
  expect((await shop.post("sale", [line])).reply).toMatchObject({ state: "success" });
  // Saving the clerk's bill again as the owner must work, since it keeps the maker it has.
  expect(await shop.saveAgain("sale", theirs.id)).toMatchObject({ state: "success" });
  // Naming oneself is no choice of another maker, so the clerk's own request passes.
  expect((await trader(server.db, call).post("sale", [line], { user: clerk })).reply).toMatchObject({
    state: "success",
  });
  await set({ user_opt: "1" });
});

test("empty batches are offered unless the company hides them, and always to a count", async () => {
  await set({ enable_batch: "1" });
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, nums: 2, price: 1, batch: "B1" }]);
  // Sells the 2 that were bought, which leaves batch B1 at zero.
  await shop.post("sale", [{ goods, nums: 2, price: 1, batch: "B1" }]);
  const offered = async (more = {}) => (await owner("/batch/lists", { goods, ...more })).count;
  expect(await offered()).toBe(1);
  await set({ not_zero_batch: "1" });
  expect(await offered()).toBe(0);
  // A count has to offer the empty batch even while the setting hides it elsewhere.
  expect(await offered({ isPd: 1, module: "roomCheck" })).toBe(1);
  await set({ not_zero_batch: "0" });
});

test("a number rule holds from the next bill on, and one that no bill could bear is refused", async () => {
  const rules = (await owner("/number_rule/lists")).info as Record<string, string>[];
  const rule = rules.find(({ name }) => name === "销售单")!;
  // Without date and random parts a number consists of the prefix and the sequence alone, so the
  // expected one can be written out.
  const plain = { ...rule, year: "0", month: "0", day: "0", rand: "0" };
  // A blank prefix, a length that is no number, a length far too great, and a prefix that is too
  // long.
  const faults: Record<string, string>[] = [
    { prefix: " " },
    { len: "x" },
    { len: "9999999999" },
    { prefix: "X".repeat(47) },
  ];
  for (const wrong of faults) {
    expect(await owner("/number_rule/save", { ...plain, ...wrong })).toMatchObject({ state: "error" });
  }
  const saved = await owner("/number_rule/save", { ...plain, prefix: "KB-", len: "6" });
  expect(saved).toMatchObject({ state: "success", newInfo: { id: rule.id, rule: "KB- + 6位序号" } });
  // Length 6 pads the first number of the new prefix to 000001.
  expect((await owner("/number/get", { module: "XSD" })).info).toMatchObject({ number: "KB-000001" });
  expect(await owner("/number_rule/save", { ...plain, prefix: "Z" })).toMatchObject({ state: "error" });
});

test("the log names a form as its readers do", async () => {
  await owner("/fields_m/setCfg", { module: "sor", cfg: JSON.stringify([{ field: "data", label: "说明", show: 1 }]) });
  await owner("/fields_m/reset", { module: "goods" });
  // The log shows the titles of the forms, not the module names sent above.
  expect(await logged({ limit: 2 })).toEqual(["还原字段配置【商品】", "修改字段配置【销售预定单】"]);
  // Removes the changed label, so that no later test meets it.
  await owner("/fields_m/reset", { module: "sor" });
});

test("who is limited to some records reads only what he did himself", async () => {
  const { id, call } = await server.hire(["senior_form", "customer_add"]);
  await call("/customer/save", { id: "", name: "自己的客户" });
  const seen = async () => ((await call("/log/lists")).info as { text: string }[]).map(({ text }) => text);
  // Without limits the clerk also reads entries of others, so more than his own one is there.
  expect((await seen()).length).toBeGreaterThan(1);
  // Written straight to the table. A single grant of one kind is enough to narrow the log.
  server.db.insert("user_grant", { user: id, kind: "customer", record: 1 });
  expect(await seen()).toEqual(["新增客户【自己的客户】"]);
});

test("points are refused by the name that the company gives them", async () => {
  saveCompany(server.db, { intName: "金币" });
  // Takes a point from a customer who has none, to provoke the refusal that carries the name.
  const taken = await owner("/customer/setIntegral", { id: shop.customer, method: "sub", integral: 1 });
  // Set back before the check, so that a failing expectation does not leave the other name in
  // place.
  saveCompany(server.db, { intName: "积分" });
  expect(taken).toMatchObject({ state: "error", info: "客户金币不足" });
});

test("a company begins anew: nothing of its bills is left, and no phone mistakes a new one for an old", async () => {
  const { db } = server;
  const goods = shop.goods();
  const line = { goods, nums: 3, price: 5 };
  await shop.post("purchase", [line]);
  const old = await shop.post("sale", [line], { money: 5 });
  // Gives the customer points, so that book_customer is not the only customer book in use before
  // the reset.
  await owner("/customer/setIntegral", { id: shop.customer, integral: 7 });
  const count = (table: string) => db.get<{ rows: number }>(`SELECT count(*) AS rows FROM ${table}`)!.rows;
  // Counted before the reset, to be compared with what is left after it.
  const customers = count("customer");

  expect(await owner("/sys_cfg/reInit", { isKeepGoods: 1 })).toMatchObject({ state: "success" });
  for (const table of ["bill", "bill_line", "stock", "book_stock", "book_customer", "settlement"]) {
    // The second argument names the table in the message when the check fails.
    expect(count(table), table).toBe(0);
  }
  expect([count("customer"), count("goods") > 0]).toEqual([customers, true]);
  expect(await owner("/sale/getInfo", { id: old.id, method: "edit" })).toMatchObject({ info: "单据不存在" });

  const next = await shop.post("purchase", [line]);
  expect(next.reply).toMatchObject({ state: "success" });
  // Ids go on rising after the reset, so an id that a phone still holds cannot meet a new bill.
  expect(next.id).toBeGreaterThan(old.id);
  expect(db.get("SELECT decimal(amount) AS amount FROM stock WHERE goods = ?", goods)).toEqual({ amount: "3" });

  // Without isKeepGoods the goods go as well, so a bill on the old goods is refused below.
  await owner("/sys_cfg/reInit");
  expect(count("goods")).toBe(0);
  expect((await shop.post("purchase", [line])).reply).toMatchObject({ state: "error" });
  expect((await owner("/goods/save", { id: "", name: "新的开始" })).state).toBe("success");
  // New goods must be found by keyword after the reset, which shows that the search still takes
  // entries.
  expect((await owner("/goods/lists", { keyword: "开始" })).count).toBe(1);
});
