import { beforeAll, beforeEach, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, line, pick, scan, turnOnScanner, type } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, open, page, quiet, sent, shop, tap, told, top, usePhone } from "./phone";

usePhone({
  browser: handheld,
  after: () => checkBooks(shop.db, ask),
});

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
beforeEach(() => void shop.db.run("DELETE FROM setting WHERE name <> 'auto_auditing'"));

const saves = () => sent("/purchase/save");

test("a scanned and a chosen goods become a purchase", async () => {
  saveSettings(shop.db, { auto_complete_purchase: "1" });
  const code = "6900000000111";
  trade.goods({ name: "龙井茶", code, buy: 8, sell: 12 });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesRoom/purchase/purchase");
  await scan(code);
  await top().getByText("商品数量(1)").waitFor();
  await scan(code);
  await top().getByText("商品数量(2)").waitFor();
  await pick("供应商", "supplier");
  await pick("结算账户", "account");
  expect(await field("本单应付").inputValue()).toBe("16");
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await quiet();
  await page.goBack();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()[0]).toMatchObject({ total: "16", actual: "16", money: "16", method: "direct", invoice_open: "0" });
  await tap("查看单据详情");
  await top().getByText("未审核").or(top().getByText("已审核")).first().waitFor();
  await line("龙井茶").waitFor();
  await page.goBack();
  await open("/pagesRoom/purchase/lists");
  await top().locator(".bill-row").first().waitFor();
});

test("an order becomes a purchase, its deposit within its caps", async () => {
  const goods = trade.goods({ name: "普洱茶饼" });
  const order = await trade.post("bor", [{ goods, nums: 2, price: 50 }], { deposit: 50 });
  await shop.signIn(page, "demo");
  await open(`/pagesRoom/purchase/purchase?id=${order.id}&byBor=1`);
  await top().getByText("预定转进货").waitFor();
  await line("普洱茶饼").waitFor();
  await quiet();
  await type("扣除定金", "80");
  await told("扣除定金不可超过:50");
  expect(await field("扣除定金").inputValue()).toBe("50");
  await type("本次付款", "60");
  await told("本次付款不可超过:50");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()[0]).toMatchObject({ id: "", source: String(order.id), deposit: "50", money: "50" });
});

test("a saved purchase is taken back, changed and approved again", async () => {
  const goods = trade.goods({ name: "碧螺春" });
  const { id } = await trade.post("purchase", [{ goods, nums: 3, price: 10 }]);
  await shop.signIn(page, "demo");
  await open(`/pagesRoom/purchase/purchase?id=${id}`);
  await top().getByText("已审核").waitFor();
  await tap("反审核");
  await answer("确定");
  await told("反审核成功");
  await top().getByText("未审核").waitFor();
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
});
