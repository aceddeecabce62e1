/*
 * Lets the server carry out a request while its reply is lost, and checks that the list underneath
 * still shows the true state once the user goes back. Each test gets goods named by a counter, and
 * its bills are found by that name; the trader posts them directly, without the screens. The last
 * test fails on the phone's side instead, by filling its storage.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { now } from "../server/calls/fields";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, line } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, loseReply, meet, open, page, shop, tap, told, top, usePhone } from "./phone";
import { holdToasts } from "./toasts";

usePhone({ user: "demo", after: () => checkBooks(shop.db, ask) });
let trade: ReturnType<typeof trader>;
let name: string;
let goods: number;
let count = 0;
beforeAll(() => {
  trade = trader(shop.db, ask);
  // New bills are approved as they are saved, so that 反审核 below has something to take back.
  saveSettings(shop.db, { auto_auditing: "1" });
});
beforeEach(() => {
  name = `白茶${++count}号`;
  goods = trade.goods({ name });
});

const lost = "您的网络开小差了";
const list = "/pagesSale/sale/lists";
const rows = () => top().locator(".bill-row", { hasText: name });
const choose = async (word: string) => {
  await top().getByLabel("更多").first().tap();
  await page.locator(".van-action-sheet").getByText(word, { exact: true }).tap();
};

test("the list below shows a bill that is saved, whether its reply was lost or Back came before its message had gone", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }], { time: now() });
  await open(list);
  await expect.poll(() => rows().count()).toBe(1);
  // bySale=1 opens a new bill filled from the sale of that id, so each settling adds one row: 1,
  // then 2, then 3.
  const copy = async () => {
    await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
    await line(name).waitFor();
  };
  await copy();
  await meet("sale/save", loseReply);
  await tap("确认结算");
  await told(lost);
  await page.goBack();
  await page.getByText("单据可能已保存").waitFor();
  await answer("确定");
  await expect.poll(() => rows().count()).toBe(2);

  await copy();
  // Held toasts keep the success message standing while Back is pressed, so the form is left
  // before it has finished with its save.
  const passToasts = await holdToasts(page);
  await tap("确认结算");
  await told("成功");
  await page.goBack();
  await expect.poll(address).toBe(list);
  await passToasts();
  await expect.poll(() => rows().count()).toBe(3);
});

test("the list below shows a bill as it is after 反审核, and neither a bill nor a record that is gone, although nobody heard so", async () => {
  const { id } = await trade.post("otPurchase", [{ goods, nums: 2, price: 34 }], { time: now(), pagetype: 1 });
  await open("/pagesRoom/otPurchase/lists");
  await rows().getByText("已审核").waitFor();
  await open(`/pagesRoom/otPurchase/otPurchase?id=${id}`);
  await meet("ot_purchase/auditing", loseReply);
  await tap("反审核");
  await answer("确定");
  await told(lost);
  await page.goBack();
  // The list was loaded with 已审核 and no reply told of the change, so it has to ask the server
  // again on return.
  await rows().getByText("未审核").waitFor();

  await meet("ot_purchase/del", loseReply);
  await choose("删除");
  await answer("确定");
  await rows().waitFor({ state: "detached" });

  shop.db.insert("unit", { name });
  await open("/pagesBase/unit/lists");
  const unit = top().locator(".record", { hasText: name });
  await meet("unit/del", loseReply);
  await unit.getByText("删除", { exact: true }).tap();
  await answer("确定");
  await unit.waitFor({ state: "detached" });
});

test("a sale is paid in the list below, although nobody heard that its receipt was stored", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }], { time: now() });
  await open(list);
  await rows().getByText("未付款").waitFor();
  await open(`/pagesFinance/gather/gatherQuick?saleId=${id}`);
  // 2 × 34 = 68 is still open. Waiting for it makes sure that the bill is loaded before the amount
  // is filled in.
  await expect.poll(() => field("未结算额").inputValue()).toContain("68");
  await top().getByPlaceholder("请输入本次实收").fill("68");
  await top().getByPlaceholder("请选择收款账户").tap();
  await top().locator(".record").first().tap();
  await meet("gather/save", loseReply);
  await tap("确认结算");
  await told(lost);
  await page.goBack();
  await expect.poll(address).toBe(list);
  await rows().getByText("未付款").waitFor({ state: "detached" });
});

test("a full phone says so where something is handed over, and the choice stays open", async () => {
  await open("/pagesSale/sale/sale");
  await tap("客户");
  const customer = top().locator(".record").first();
  await customer.waitFor();
  await page.evaluate(() => {
    // Each size is tried once from 4,194,304 characters down to 1, and one that does not fit is
    // skipped, so the smaller ones fill up the rest until hardly a character more can be stored.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        sessionStorage.setItem(`filler${size}`, "x".repeat(size));
      } catch {
        // then half as much
      }
    }
  });
  await customer.tap();
  await told("手机存储空间不足");
  expect(await address()).toBe("/pagesSale/customer/lists");
});
