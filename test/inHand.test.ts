/*
 * Puts the phone away and takes it up again by faking the page's visibility, at moments when
 * requests are open or figures have grown old. A bill must keep what was entered and be saved
 * once, and home must not ask more than once for the same return. Both tests count the recorded
 * requests before and after a `flip`, with `quiet` in between so that late ones are included.
 */
import { beforeAll, expect, test } from "vitest";
import { billScreen } from "../app/config/billScreens";
import { trader } from "./bills";
import { field, line, slow } from "./billWords";
import { address, ask, hand, open, page, posted, quiet, sent, shop, tap, told, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const HOUR = 3_600_000;

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});

/** Puts the phone away and takes it in hand again. */
const flip = (times = 1) =>
  page.evaluate((count) => {
    for (let time = 0; time < count; time++) {
      for (const state of ["hidden", "visible"]) {
        // The browser's own property is read-only and sits on the prototype, so one on the
        // document hides it. It is configurable because the next turn defines it again.
        Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
        document.dispatchEvent(new Event("visibilitychange"));
      }
    }
  }, times);

test("a purchase stays as it was entered and is saved once, however often the phone is put away meanwhile", async () => {
  const { unit, warehouse } = trade;
  const goods = trade.goods({ name: "夜茶" });
  const price = { price: 5, discount: 100, discountprice: 5, nums: 1, total: 5 };
  const place = { unit, unitName: "包", warehouse, warehouseDis: "前仓", serial: "", batch: "" };
  // The number and the save take three seconds each, so the flips fall while they are still open.
  await slow(3000, "number/get");
  await slow(3000, "purchase/save");
  // Hands over goods, supplier and account as the choosers would, so none of them has to be
  // opened.
  await hand({
    goodsChooseRet: [{ uuid: "one", goods, attr: -1, name: "夜茶", ...price, ...place }],
    supplierChooseRet: { id: trade.supplier, name: "李记" },
    accountChooseRet: { id: trade.account, name: "现金" },
  });
  await open(billScreen("purchase"));
  await line("夜茶").waitFor();
  await flip(2);
  await expect.poll(() => field("单据日期").inputValue()).not.toBe("");
  await quiet();
  await flip();
  // The flip just before may still cause requests. Counting starts after it, and another one right
  // away must post nothing.
  const before = posted.length;
  await flip();
  await quiet();
  expect(posted.slice(before).map(({ path }) => path)).toEqual([]);
  await tap("确认结算");
  await expect.poll(() => sent("/purchase/save").length).toBe(1);
  await flip(2);
  await told("保存成功");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/purchase/save")).toHaveLength(1);
  expect(JSON.parse(sent("/purchase/save")[0]!.tab!)).toMatchObject([{ goods }]);
});

test("home asks once for its figures, however often the phone is taken in hand within a moment", async () => {
  const noon = new Date().setHours(12, 0, 0, 0); // far from the next day
  await page.clock.install({ time: noon });
  await page.reload();
  await top().waitFor();
  await quiet();
  // An hour later the figures are due again. Setting the time fires no timers, so the request
  // comes from the flips, and five of them may cause one.
  await page.clock.setSystemTime(noon + HOUR);
  const before = sent("/index/count").length;
  await flip(5);
  await quiet();
  expect(sent("/index/count")).toHaveLength(before + 1);
});
