/*
 * Judges the layout on a screen 320 wide by measured boxes, not by pictures. Goods and bills are
 * posted to the server first, then the screens that show them are opened.
 */
import { expect, test } from "vitest";
import { trader } from "./bills";
import { field } from "./billWords";
import { ask, open, quiet, shop, tap, top, usePhone } from "./phone";

usePhone({ user: "demo", browser: { viewport: { width: 320, height: 640 } } });

test("on a narrow phone a stored bill's date keeps one line, and long units run over nothing", async () => {
  const own = trader(shop.db, ask);
  shop.db.run("UPDATE unit SET name = '大号礼盒装带提手和贺卡' WHERE id = ?", own.unit);
  const goods = own.goods({ name: "中秋礼盒" });
  await own.post("purchase", [{ goods, nums: 123456, price: 1234 }]);
  const { id } = await own.post("sale", [{ goods, nums: 1, price: 100 }]);

  await open(`/pagesSale/sale/sale?id=${id}`);
  await quiet();
  const date = (await field("单据日期").boundingBox())!;
  const customer = (await field("客户").boundingBox())!;
  // The customer's field is the yardstick: a date that wrapped would make its own box taller.
  expect(date.height).toBe(customer.height);

  await open(`/pagesRoom/room/detail?goodsId=${goods}`);
  await top().locator(".figure .money").first().waitFor();
  // A figure whose content is wider than its box has a scrollWidth above its clientWidth, so 0
  // means that it fits. The list also demands exactly two figures.
  const overflow = await top()
    .locator(".figure")
    .evaluateAll((all) => all.map((figure) => Math.max(0, figure.scrollWidth - figure.clientWidth)));
  expect(overflow).toEqual([0, 0]);

  await open("/pagesSale/sale/sale");
  await tap("选择商品");
  const row = top().locator(".goods-row", { hasText: "中秋礼盒" });
  const hint = (await row.getByText("改价").boundingBox())!;
  const price = (await row.locator(".goods-price").boundingBox())!;
  expect(price.x).toBeGreaterThanOrEqual(hint.x + hint.width);
  expect(price.x + price.width).toBeLessThanOrEqual(320);
});

test("on a narrow phone a barcode keeps one line, in letters into which no iPhone zooms", async () => {
  await open("/pagesMain/goods/goods");
  const code = field("条形码");
  const { height } = (await code.boundingBox())!;
  await code.fill("6958000600000");
  await quiet();
  // The first height is that of the empty field, so thirteen digits must not add a second line.
  expect((await code.boundingBox())!.height).toBe(height);
  // Safari on an iPhone zooms into a focused entry whose letters are smaller than 16 pixels.
  expect(await code.evaluate((entry) => parseFloat(getComputedStyle(entry).fontSize))).toBeGreaterThanOrEqual(16);
});
