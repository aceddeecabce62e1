import { expect, test } from "vitest";
import { checkBooks } from "./invariants";
import { address, ask, loseReply, meet, page, quiet, sent, shop, tap, told, top, usePhone } from "./phone";
import { holdToasts } from "./toasts";

usePhone({ after: () => checkBooks(shop.db, ask) });

const saves = () => sent("/sale/save");
const salesOf = (number: string) =>
  shop.db.all<{ id: number }>("SELECT id FROM bill WHERE kind = 'sale' AND number = ?", number).length;

const customer = "杭州丰足商贸有限公司";

/** From the sale tab to a bill with its customer and three pieces of the first goods. */
async function fillBill() {
  await shop.signIn(page, "demo");
  await page.locator(".tab-bar").getByText("销售").tap();
  await top().getByRole("button", { name: "新增销售", exact: true }).tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("客户");
  await top().getByText(customer).tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("选择商品");
  await top().getByRole("button", { name: "添加新居入住清洁礼包" }).tap();
  const stepper = top().locator(".van-stepper, .number-box").first();
  for (const _ of [2, 3]) await stepper.locator("button").last().tap();
  await tap("下一步");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("结算账户");
  await top().locator(".record").first().tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
}

test("a sale goes from the tab to the saved bill, and stands in the list", async () => {
  await fillBill();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const query = new URLSearchParams(new URL(page.url()).hash.split("?")[1]);
  const [save] = saves();
  expect(Object.fromEntries(query)).toMatchObject({
    number: save!.number,
    module: "sale",
    title: "销售单",
    showTotal: "1",
    showTool: "1",
    isEdit: "0",
    pages: "pagesSale",
    totalNums: "3",
    customer,
    totalPrice: save!.actual,
    time: save!.time,
  });
  expect(save).toMatchObject({
    id: "",
    method: "direct",
    debt: "",
    priceType: "1",
    forceAud: "0",
    discount: save!.total,
  });
  expect(JSON.parse(save!.tab!)).toEqual([expect.objectContaining({ nums: 3, discount: 1, empty_batch: 0 })]);

  await tap("返回列表");
  await expect.poll(address).toBe("/pagesSale/sale/lists");
  await top().locator(".bill-row", { hasText: save!.number }).waitFor();
});

test("a double tap and Back during the second after it make one bill and leave one screen", async () => {
  await fillBill();
  const passToasts = await holdToasts(page);
  const settle = top().getByRole("button", { name: "确认结算" });
  await settle.dispatchEvent("click");
  await settle.dispatchEvent("click");
  await told("保存成功");
  await settle.dispatchEvent("click");
  await page.goBack();
  await expect.poll(address).toBe("/pages/nav/sale");
  await passToasts();
  await quiet();
  expect(await address()).toBe("/pages/nav/sale");
  expect(saves()).toHaveLength(1);
  expect(salesOf(saves()[0]!.number!)).toBe(1);
});

test("a lost reply keeps the bill on the screen; the second try finds it saved, and makes no second bill", async () => {
  await fillBill();
  await meet("sale/save", loseReply);
  await tap("确认结算");
  await told("您的网络开小差了");
  expect(await top().locator(".cart-line").count()).toBe(1);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()).toHaveLength(2);
  expect(salesOf(saves()[0]!.number!)).toBe(1);
});

test("a bill opened while the network was away gets its number when it is saved", async () => {
  // The route stays: taking it away while other requests are under way can leave one of those without an answer.
  let isAway = true;
  await page.route("**/api/number/get", (route) => (isAway ? route.abort() : route.continue()));
  await fillBill();
  isAway = false;
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()).toHaveLength(1);
  expect(salesOf(saves()[0]!.number!)).toBe(1);
});
