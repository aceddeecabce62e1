import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  saveSettings(server.db, { auto_auditing: "1" });
  owner = await server.login();
});
afterAll(() => server?.close());

test("a list of lines tells its length, whatever was approved, undone, saved again and deleted", async () => {
  const shop = trader(server.db, owner);
  const tea = shop.goods({ name: "岩茶", spec: "盒装" });
  const cup = shop.goods({ name: "茶杯", spec: "盒装" });
  await owner("/goods/changeState", { id: tea, state: 1 }); // only what was saved is found by a keyword
  await owner("/goods/changeState", { id: cup, state: 0 });
  const lines = [
    { goods: tea, nums: 1, price: 9 },
    { goods: tea, nums: 2, price: 9, data: "送给岩茶的朋友" },
    { goods: cup, nums: 1, price: 5, data: "配岩茶" },
    { goods: cup, nums: 1, price: 0, zp: 1 },
  ];
  const post = () => shop.post("sale", lines);
  const bills = [await post(), await post(), await post(), await post()].map(({ id }) => id);
  await shop.post("purchase", lines);
  await shop.audit("sale", bills[0]!, "f");
  await shop.audit("sale", bills[1]!, "f");
  await shop.audit("sale", bills[1]!, "z");
  await shop.saveAgain("sale", bills[2]!, {
    tab: JSON.stringify([{ ...lines[0], unit: shop.unit, warehouse: shop.warehouse }]),
  });
  await owner("/sale/del", { idStr: bills[3]! });

  const { customer } = shop;
  const told: Record<string, [fields: Record<string, string | number>, lines: number]> = {
    "of a goods": [{ name: "岩茶", spec: "盒装" }, 3],
    "of a keyword, by name or remark": [{ keyword: "岩茶" }, 4],
    "of a keyword and a goods": [{ keyword: "岩茶", name: "茶杯" }, 1],
    "of a customer": [{ keyword: "岩茶", customer }, 4],
    "of gifts": [{ name: "茶杯", zp: 1 }, 1],
    "of a time": [{ name: "茶杯", start_time: "2026-03-06" }, 0],
  };
  for (const [what, [fields, count]] of Object.entries(told)) {
    const all = await owner("/sale/infoLists", { ...fields, limit: 1000 });
    expect([(all.info as object[]).length, all.count], what).toEqual([count, count]);
    expect(await owner("/sale/infoLists", { ...fields, limit: 1 }), what).toMatchObject({ count });
  }
  const all = await owner("/sale/infoLists", { limit: 1000 });
  expect(await owner("/sale/infoLists", { limit: 1 })).toMatchObject({ count: (all.info as object[]).length });
});
