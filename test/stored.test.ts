/*
 * Checks that screens which edit stored data offer no entry until that data has arrived, and that
 * a failed load can be repeated. One set of records is made up front, and its ids complete the
 * addresses in the table. Each case loses the first answer, looks for the retry button and then
 * loads again.
 */
import { beforeAll, expect, test } from "vitest";
import { now } from "../server/calls/fields";
import { trader } from "./bills";
import { holdBack, open, shop, ask, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });
let ids: Record<string, string | number>;
beforeAll(async () => {
  const trade = trader(shop.db, ask);
  const goods = trade.goods({ name: "云雾茶" });
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }], { time: now() });
  ids = { goods, sale: id, customer: trade.add("customer"), user: 2 };
});

/**
 * Covers whatever a user could change or send: fields, switches, enabled words in the bar and
 * buttons at the foot.
 */
const entries = () => top().locator("input, textarea, [role=switch], .nav-word:enabled, .screen-foot button");

test.each([
  { address: "/pagesSale/sale/sale?id=", of: "sale", path: "sale/getInfo" },
  { address: "/pagesSale/customer/customer?id=", of: "customer", path: "customer/getInfo" },
  { address: "/pagesMain/goods/goods?id=", of: "goods", path: "goods/getInfo" },
  { address: "/pagesBase/goods/printSingle?id=", of: "goods", path: "goods/getInfo" },
  { address: "/pagesAdvanced/user/authSet?id=", of: "user", path: "auth/get_auth" },
  { address: "/pagesAdvanced/user/rootSet?id=", of: "user", path: "root/get_root" },
  { address: "/pagesAdvanced/sys/sys", path: "sys_cfg/all" },
  { address: "/pagesBase/fields/cfg?module=goods", path: "fields_m/getCfg" },
  { address: "/pagesBase/merchant/rise", path: "merchant/getRiseInfo" },
])("$address offers nothing before $path has answered, and asks again", async ({ address, of = "", path }) => {
  const lose = await holdBack(path, "abort");
  // Rows without an "of" look up an empty key, find no id and open the address as it stands.
  await open(`${address}${ids[of] ?? ""}`);
  await top().getByText("加载中").waitFor();
  expect(await entries().count()).toBe(0);
  lose();
  await top().getByText("重新加载").waitFor();
  expect(await entries().count()).toBe(0);
  await tap("重新加载");
  // The retry must get a real answer, as entries appear only then.
  await entries().first().waitFor();
  expect(await top().getByText("加载中").count()).toBe(0);
});
