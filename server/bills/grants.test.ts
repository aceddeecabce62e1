import { afterAll, beforeAll, expect, test } from "vitest";
import { hidingCodes, rightCodes } from "../../contract/rights";
import { trader } from "../../test/bills";
import { startServer } from "../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

/** Somebody who may do everything, with some records only. */
async function hireLimited(limits: Record<string, number[]>) {
  const { id, call } = await server.hire(rightCodes.filter((code) => !hidingCodes.some((hiding) => hiding === code)));
  for (const [kind, records] of Object.entries(limits)) {
    for (const record of records) server.db.insert("user_grant", { user: id, kind, record });
  }
  return { id, call, shop: trader(server.db, call) };
}

test("neither stock in a warehouse that was not granted nor the price of such a customer is told", async () => {
  const owner = trader(server.db, await server.login());
  const here = owner.warehouse;
  const there = owner.add("warehouse");
  const stranger = owner.add("customer");
  const goods = owner.goods({ sell: 10 });
  const codes = Array.from({ length: 731 }, (_, at) => `SN${at}`).join(",");
  await (
    await server.login()
  )("/sys_cfg/save", { enable_serial: 1 });
  await owner.post("otPurchase", [{ goods, nums: 731, price: 1, warehouse: there, serial: codes }]);
  await owner.post("sale", [{ goods, nums: 1, price: 7.31, warehouse: there, serial: "SN0" }], { customer: stranger });
  const { call } = await hireLimited({ warehouse: [here], db_warehouse: [here], customer: [owner.customer] });

  const asked = { goods, goodsId: goods, id: goods, unit: "", attr: "", module: "sale", getType: "choose" };
  const paths = ["goods/lists", "goods/getTheStock", "goods/getTheStockSig", "goods/getInfo", "goods/getAllReference"];
  const others = ["goods/getReference", "batch/lists", "product_time/lists", "serial/lists", "serial/pdLists"];
  for (const path of [...paths, ...others]) {
    for (const warehouse of ["", there]) {
      const reply = await call(`/${path}`, { ...asked, warehouse, person: stranger, chooseType: 4, type: 4 });
      expect(JSON.stringify(reply), path).not.toMatch(/"730"|7\.31|SN1/);
    }
  }
});

test("a transfer goes to the warehouses granted for transfers; nothing else does, and no call changes them", async () => {
  const owner = trader(server.db, await server.login());
  const here = owner.warehouse;
  const branch = owner.add("warehouse");
  const far = owner.add("warehouse");
  const goods = owner.goods();
  await owner.post("otPurchase", [{ goods, nums: 10, price: 1 }]);
  const { call, shop, id } = await hireLimited({ warehouse: [here], db_warehouse: [here, branch] });
  const line = { goods, nums: 1, price: 1, unit: owner.unit };
  const post = async (kind: "allocation" | "otPurchase", warehouse: number, towarehouse: number) =>
    (await shop.post(kind, [{ ...line, warehouse }], { user: id, warehouse, towarehouse })).reply.state;
  expect(await post("allocation", here, branch)).toBe("success");
  expect(await post("allocation", here, far)).toBe("error");
  expect(await post("otPurchase", branch, 0)).toBe("error");
  for (const verb of ["save", "del", "changeStop", "getInfo"]) {
    expect(await call(`/warehouse/${verb}`, { id: branch, isDb: 1, is_stop: 1, name: "x" })).toMatchObject({
      state: "error",
    });
  }
});

test("a bill does not take a receipt with it that its user may not see", async () => {
  const owner = trader(server.db, await server.login());
  const goods = owner.goods();
  await owner.post("otPurchase", [{ goods, nums: 10, price: 1 }]);
  const { customer, warehouse, account, unit } = owner;
  const { shop, id: user } = await hireLimited({ account: [account], user: [1] });
  const sale = await shop.post("sale", [{ goods, nums: 1, price: 50, unit, warehouse }], { user, customer, account });
  expect(sale.reply).toMatchObject({ state: "success" });
  const bank = owner.add("account");
  const receipt = await owner.receive(50, {
    account: bank,
    accountList: JSON.stringify([{ account: bank, money: 50 }]),
  });
  for (const force of [0, 1]) {
    const { state, info } = await shop.audit("sale", sale.id, "f", force);
    expect(state).toBe("error");
    expect(info).not.toMatch(new RegExp(`relButCan|${receipt.fields.number}`));
  }
  expect(server.db.get("SELECT approved FROM bill WHERE id = ?", receipt.id)).toEqual({ approved: 1 });
});

test("an account has one balance, also for who may not see all of its bills", async () => {
  const owner = trader(server.db, await server.login());
  const { account, customer } = owner;
  await owner.receive(50);
  await owner.receive(30, { customer: owner.add("customer") });
  const { call } = await hireLimited({ customer: [customer] });
  expect((await call("/account/count", { pid: account })).info).toMatchObject({ now: "80.00", increase: "80.00" });
  expect((await call("/account/infoLists", { pid: account })).count).toBe(1);
});
