import { beforeAll, expect, test } from "vitest";
import { trader } from "./bills";
import { address, ask, open, page, shop, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});

const isInSight = (selector: string, text: string) =>
  top()
    .locator(selector, { hasText: text })
    .evaluate((element) => {
      const { top: from, bottom } = element.getBoundingClientRect();
      const body = element.closest(".screen-body")!.getBoundingClientRect();
      return from >= body.top && bottom <= body.bottom;
    });

test("goods are the next step of a new sale; the line that comes, and what is missing, are brought into sight", async () => {
  shop.db.run("UPDATE customer SET is_def = 0"); // else a new sale has its customer
  for (let i = 1; i <= 7; i++) trade.goods({ name: `展柜茶${i}` });
  await open("/pagesSale/sale/sale");
  await top().locator(".van-button--primary", { hasText: "选择商品" }).tap();
  for (let i = 1; i <= 6; i++) await top().getByLabel(`添加展柜茶${i}`).tap();
  await tap("下一步");
  await top().locator(".cart-line").nth(5).waitFor();
  expect(await top().locator(".van-button--primary").allInnerTexts()).toEqual(["确认结算"]);

  await tap("选择商品");
  await top().getByLabel("添加展柜茶7").tap();
  await tap("下一步");
  await expect.poll(() => isInSight(".cart-line", "展柜茶7")).toBe(true);
  await tap("确认结算");
  await expect.poll(() => isInSight(".missing", "客户")).toBe(true);
});

test("a sale that was refused still shows what is missing after a reload, also of the chooser above it", async () => {
  const missing = top().locator(".missing", { hasText: "客户" });
  shop.db.run("UPDATE customer SET is_def = 0");
  trade.goods({ name: "柜台茶" });
  await open("/pagesSale/sale/sale");
  await tap("选择商品");
  await top().getByLabel("添加柜台茶").tap();
  await tap("下一步");
  await tap("确认结算");
  await missing.waitFor();
  await page.reload();
  await missing.tap();
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  await page.reload();
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  await page.goBack();
  await missing.waitFor();
});

test.each([
  ["", false],
  [", after a reload, too", true],
])("返回列表 leads to the list that lies below, and the new sale stands in it%s", async (_, isReloaded) => {
  const { id } = await trade.post("sale", [{ goods: trade.goods({ name: "柜台茶" }), nums: 1, price: 10 }]);
  await open("/pagesSale/sale/lists");
  await top().locator(".bill-row").first().waitFor();
  await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
  await top().locator(".cart-line").waitFor();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const number = new URLSearchParams(page.url().split("?")[1]).get("number")!;
  if (isReloaded) await page.reload();
  await tap("返回列表");
  await top().locator(".bill-row", { hasText: number }).waitFor();
  expect(await page.locator('.layer[data-address="/pagesSale/sale/lists"]').count()).toBe(1);
  await page.goBack();
  await expect.poll(address).toBe("/pages/index/index");
});

test("a class chooser that was turned into a list is a chooser again, also on a level below", async () => {
  await open("/pagesBase/goodsClass/lists?pageType=choose");
  await tap("编辑");
  await top().getByLabel("家纺毛巾的下级").tap();
  const towels = top().locator(".record", { hasText: "毛巾浴巾" });
  await towels.getByRole("button", { name: "删除" }).waitFor();
  await tap("取消");
  await towels.tap();
  await expect.poll(address).toBe("/pages/index/index");
});
