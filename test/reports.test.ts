import { expect, test } from "vitest";
import { address, holdBack, open, page, quiet, sent, store, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const figure = (label: string) =>
  top().locator(".report-sums .figure", { hasText: label }).locator(".money").innerText();

test("from the ranking to what a person sold, its warehouses, and back to the same row", async () => {
  await open("/pagesAnalysis/commission/countFormList");
  await tap("便捷日期");
  const loaded = page.waitForResponse("**/commission/countFormList");
  await tap("本年");
  await loaded;
  const row = top().locator(".report-row").first();
  // Rows that are not drawn yet have text, but none that is seen.
  const name = ((await row.locator(".report-name").textContent()) ?? "").trim();
  await row.tap();
  await expect.poll(address).toBe("/pagesAnalysis/profit/goodsLists");
  await expect.poll(() => top().locator(".report-whose").innerText()).toBe(name);
  expect(sent("/profit_by_goods/lists")[0]).toMatchObject({ user: expect.stringMatching(/^\d+$/) });

  // Picked, but not confirmed: neither the sums nor the detail know of it.
  await tap("筛选");
  await top().getByPlaceholder("请输入商品名称").fill("没有这个");
  await tap("筛选");
  await top().locator(".report-row").nth(1).tap();
  await expect.poll(address).toBe("/pagesAnalysis/profit/goodsDetail");
  await top().getByText("主仓库").first().waitFor();
  expect(sent("/profit_by_goods/detail")[0]).toMatchObject({ name: "", user: expect.stringMatching(/^\d+$/) });
  await page.goBack();

  await tap("筛选");
  await tap("清空条件");
  await expect.poll(() => sent("/profit_by_goods/count").at(-1)).toMatchObject({ user: "", start_time: "", name: "" });
});

test("the sums of an earlier search never stand over the rows of a later one", async () => {
  await open("/pagesAnalysis/profit/goodsLists");
  await expect.poll(() => figure("总销售额")).toMatch(/\d/);
  const letGo = await holdBack("profit_by_goods/count");
  const box = top().locator("input[type=search]");
  await box.fill("抽纸");
  await box.press("Enter");
  await top().locator(".report-sums.former").waitFor();
  await box.fill("没有这样的商品");
  await box.press("Enter");
  await expect.poll(() => figure("总销售额")).toBe("￥0.00");
  letGo();
  await quiet();
  expect(await figure("总销售额")).toBe("￥0.00");
});

test("who may not see what goods cost reads no profit, and a tap on it tells nothing", async () => {
  await store({ userType: 0, rootList: [{ name: "data_form" }, { name: "purchase_price" }] });
  await open("/pagesAnalysis/profit/goodsLists");
  await expect.poll(() => figure("销售毛利")).toBe("￥0.00");
  await top().locator(".report-sums .figure", { hasText: "销售毛利" }).tap();
  expect(await page.locator(".van-dialog:visible").count()).toBe(0);
  expect(await top().locator(".report-row").first().innerText()).not.toMatch(/毛利|净利/);
});

test.each([
  "/pagesAnalysis/profit/goodsLists",
  "/pagesAnalysis/profit/billLists",
  "/pagesAnalysis/purchaseAnalyse/goodsLists",
  "/pagesAnalysis/purchaseAnalyse/billLists",
  "/pagesSale/sale/infoLists",
])("%s sets no name like an amount", async (report) => {
  await open(report);
  await top().locator(".report-cells .money").first().waitFor();
  const amounts = await top().locator(".report-cells .money").allTextContents();
  expect(amounts.filter((text) => text && !/^-?\d/.test(text))).toEqual([]);
});
