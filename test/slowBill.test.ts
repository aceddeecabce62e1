/*
 * Drives the sale screen of the phone over delayed replies and through a reload, and checks that
 * the bill keeps the right sum. usePhone runs checkBooks through its after hook, and trade is made
 * in beforeAll because it needs shop.db.
 */
import { beforeAll, expect, test } from "vitest";
import { trader } from "./bills";
import { line, more, slow } from "./billWords";
import { checkBooks } from "./invariants";
import { address, ask, open, page, sent, shop, tap, top, usePhone } from "./phone";

usePhone({ after: () => checkBooks(shop.db, ask) });
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});

test.each([300, 3000])(
  "a copied sale that is changed at once is stored with its new sum, replies after %i ms",
  async (delay) => {
    const goods = trade.goods({ name: `龙井茶${delay}` });
    const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }]);
    await shop.signIn(page, "demo");
    await slow(delay);
    await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
    await more("龙井茶");
    await tap("确认结算");
    await expect.poll(address).toBe("/pagesCfg/common/suc");
    // Two pieces copied from the sale and one added make 3 × 34 = 102; a sum of 68 would be that
    // of the bill before the change.
    expect(sent("/sale/save").at(-1)).toMatchObject({ total: "102", actual: "102" });
  },
);

test("goods chosen after a reload of the chooser belong to the bill, and to its sum", async () => {
  trade.goods({ name: "普洱茶饼", sell: 49.9 });
  await shop.signIn(page, "demo");
  await slow(300);
  await open("/pagesSale/sale/sale");
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await page.reload();
  await top().locator(".load-row", { hasText: "普洱茶饼" }).locator("button").last().tap();
  await tap("下一步");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await line("普洱茶饼").waitFor();
  await expect.poll(() => top().locator(".goods-totals").textContent()).toContain("49.9");
});
