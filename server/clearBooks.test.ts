/*
 * Runs a whole server on its demonstration data and clears the books through the calls that a
 * screen would make. Requests go through `owner`, while ids and broken references are read
 * straight from the database behind it. Both tests share one server, and the first deletes
 * customers, accounts and warehouses, so the second makes the customer that it needs.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../test/client";
import { checkBooks } from "../test/invariants";
import { startServer } from "../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server?.close());

const succeed = async (path: string, fields = {}) =>
  expect(await owner(path, fields), path).toMatchObject({ state: "success" });
const idsOf = (table: string) =>
  server.db.all<{ id: number }>(`SELECT id FROM ${table} ORDER BY id DESC`).map(({ id }) => id);

test("who clears the demonstration begins with his own money, and can delete all that is not his", async () => {
  const { db } = server;
  const funds = async () => (await owner("/log_finance/count")).info;
  const account = idsOf("account")[0]!;
  const { initial } = (await owner("/account/getInfo", { id: account })).info as { initial: string };
  await succeed("/account/save", { id: account, initial: "5" });
  await succeed("/account/save", { id: account, initial });
  await succeed("/sys_cfg/reInit");
  expect(await funds(), "an opening changed and changed back leaves no trace").toEqual({
    in_money: "221806.00",
    out_money: "0.00",
  });

  // The total of 4000.00 is four accounts at 1000 each: an opening counts as money in, and a new
  // one replaces the old instead of adding to it.
  for (const id of idsOf("account")) await succeed("/account/save", { id, initial: "1000" });
  expect(await funds()).toEqual({ in_money: "4000.00", out_money: "0.00" });
  await checkBooks(db, owner);

  for (const id of idsOf("account")) await succeed("/account/save", { id, initial: "0" });
  // Those whom others name come after them; of a tree, the lowest were made last.
  const partners = ["customer", "supplier", "salesman", "customer_class", "supplier_class"];
  const others = ["goods_class", "brand", "unit", "attribute", "gp_type", "costtype", "account", "warehouse"];
  for (const kind of [...partners, ...others]) {
    for (const id of idsOf(kind)) await succeed(`/${kind}/del`, { id });
  }
  // SQLite gives a row for each reference that leads nowhere, so an empty list means that the
  // deletions left none behind.
  expect(db.all("PRAGMA foreign_key_check")).toEqual([]);
  await checkBooks(db, owner);
});

test("points begin anew, those given and taken by hand too", async () => {
  const customer = server.db.insert("customer", { name: "积分客户" });
  const points = async () => (await owner("/customer/getInfo", { id: customer })).info;
  await succeed("/customer/setIntegral", { id: customer, method: "add", integral: "100" });
  // 100 given and 80 taken leave 20, so the 0 expected below must come from the reset.
  await succeed("/customer/setIntegral", { id: customer, method: "sub", integral: "80" });
  await succeed("/sys_cfg/reInit", { isKeepGoods: "1" });
  expect(await points()).toMatchObject({ integral: "0" });
});
