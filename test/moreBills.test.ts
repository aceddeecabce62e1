import { beforeAll, expect, test } from "vitest";
import { trader } from "./bills";
import { handheld, line, scan, turnOnScanner } from "./billWords";
import { checkBooks } from "./invariants";
import { address, ask, open, page, quiet, sent, shop, tap, top, usePhone } from "./phone";

usePhone({
  browser: handheld,
  after: () => checkBooks(shop.db, ask),
});
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});

test("a purchase is given back", async () => {
  const goods = trade.goods({ name: "龙井茶" });
  const { id } = await trade.post("purchase", [{ goods, nums: 3, price: 10 }]);
  await shop.signIn(page, "demo");
  await open(`/pagesRoom/purchase/purchase?id=${id}`);
  await top().getByText("已审核").waitFor();
  await tap("更多");
  await page.locator(".van-action-sheet").getByText("退货").tap();
  await top().getByText("新增进货退货单").waitFor();
  await line("龙井茶").waitFor();
  await quiet();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/re_purchase/save")[0]).toMatchObject({
    id: "",
    purchase_id: String(id),
    actual: "30",
    method: "direct",
  });
  await tap("查看单据详情");
  await top().getByText("审核").first().waitFor();
  await line("龙井茶").waitFor();
  await quiet();
  await open("/pagesRoom/rePurchase/lists");
  await top().locator(".bill-row").first().waitFor();
});

test("goods found in the shop are entered", async () => {
  const code = "6900000000999";
  trade.goods({ name: "碧螺春", code, buy: 8 });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesRoom/otPurchase/otPurchase");
  await scan(code);
  await line("碧螺春").waitFor();
  await tap("单据类型");
  await page.locator(".van-action-sheet").getByText("盘盈单").tap();
  await quiet();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/ot_purchase/save")[0]).toMatchObject({ pagetype: "1", total: "8" });
});
