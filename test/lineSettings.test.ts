/*
 * Follows two sale lines with formula sizes, tax, a second quantity and a free text field from the
 * goods drawer through settlement into the stock table, then opens the stored bill and expects the
 * same values again. The helpers drive whichever drawer, popup or picker is open, so they work
 * only in the order in which the screens appear.
 */
import { expect, test } from "vitest";
import { saveLineSettings } from "../server/goods/lineSettings";
import { checkBooks } from "./invariants";
import { address, ask, page, shop, tap, top, usePhone } from "./phone";

usePhone();

const drawer = () => top().locator(".line-drawer:visible");
/** A quantity that a formula made is written with its places. */
const lines = async () =>
  (await top().locator(".cart-line").allTextContents()).map((text) =>
    text.replace(/改价×([\d.]+)/, (_, nums) => `改价×${Number(nums)}`),
  );

async function pick(caption: string) {
  await tap(caption);
  await top().locator(".record").first().tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
}
async function openGoods(name: string) {
  await top().getByPlaceholder("名称、简拼、条形码、编号、规格、备注").fill(name);
  await page.keyboard.press("Enter");
  await top().locator(".goods-row", { hasText: name }).locator(".van-button").tap();
  await drawer().waitFor();
}
async function type(place: string, text: string) {
  await top().locator(".van-popup:visible").getByPlaceholder(place, { exact: true }).first().tap();
  await page.keyboard.type(text);
}
async function finish() {
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
}

test("tax, sizes, a second quantity and the company's own fields go from the drawer to the books and back", async () => {
  // The settings must be in place before signIn below, since the app fetches its configuration
  // while signing in.
  await ask("/sys_cfg/save", { tax_open: 1, enable_nums1: 1 });
  saveLineSettings(shop.db, {
    captions: [{ name: "nums1", label: "卷数" }],
    sizes: [
      { name: "length", label: "长" },
      { name: "width", label: "宽" },
    ],
    usual: { length: "2", width: "1.5" },
    formula: "长*宽",
    custom: { sale: [{ name: "engraving", label: "刻字" }] },
  });
  await shop.signIn(page, "demo");
  await page.locator(".tab-bar").getByText("销售").tap();
  await top().getByRole("button", { name: "新增销售", exact: true }).tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await pick("客户");
  await tap("选择商品");
  await openGoods("棉语儿童方巾");
  // Only the length is typed; the usual width 1.5 stays, so 长*宽 gives 3 × 1.5 = 4.5 as the
  // quantity.
  await type("长", "3");
  await drawer().locator(".van-field", { hasText: "卷数" }).getByLabel("增加").tap();
  await drawer().getByPlaceholder("请输入刻字").fill("囍");
  await tap("税率 13%");
  await type("含税单价", "11.3");
  await tap("确定");
  await finish();
  await openGoods("带轮收纳箱");
  // 4 × 1.5 = 6, and no roll is added to this line, hence nums1 is 0 in the books.
  await type("长", "4");
  await finish();
  await tap("下一步");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  // Kept to compare with the lines of the stored bill once it is opened from the success page.
  const shown = await lines();
  expect(shown).toHaveLength(2);
  await pick("结算账户");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // A sale takes goods out, so both quantities are booked as negative.
  const booked = "SELECT amount, nums1 FROM book_stock WHERE bill = (SELECT max(id) FROM bill) AND module = 'sale'";
  expect(shop.db.all(booked)).toEqual([
    { amount: "-4.5", nums1: "-1" },
    { amount: "-6", nums1: "0" },
  ]);

  await tap("查看单据详情");
  await expect.poll(lines).toEqual(shown);
  await top().locator(".cart-text").first().tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  const value = (caption: string) =>
    top().locator(".van-field, .size-fields > div", { hasText: caption }).locator("input").first().inputValue();
  const captions = ["数量", "卷数", "单价", "总价", "含税单价", "税金", "价税合计", "长", "宽", "刻字"];
  // 11.3 with 13% tax is 11.3 / 1.13 = 10 without it; 4.5 × 10 = 45, the tax is 45 × 0.13 = 5.85,
  // together 50.85.
  await expect
    .poll(() => Promise.all(captions.map(value)))
    .toEqual(["4.5", "1", "10", "45", "11.3", "5.85", "50.85", "3", "1.5", "囍"]);
  await checkBooks(shop.db, ask);
});
