import { fileURLToPath } from "node:url";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, line, scan, slow, turnOnScanner } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, holdBack, open, page, quiet, sent, shop, tap, told, top, usePhone } from "./phone";

usePhone({
  browser: handheld,
  after: () => checkBooks(shop.db, ask),
});
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
beforeEach(() => {
  shop.db.run("DELETE FROM setting");
  saveSettings(shop.db, { auto_auditing: "1" });
});

const shot = async (name: string) => {
  if (!process.env.SHOTS) return;
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${process.env.SHOTS}/${name}.png` });
};
async function pick(caption: string, name: string, at = 0) {
  const here = await address();
  await top().getByText(caption, { exact: true }).nth(at).tap();
  await top().locator(".record", { hasText: name }).first().tap();
  await expect.poll(address).toBe(here);
}
/** Chooses so many of each goods. */
async function choose(button: string, goods: Record<string, number>) {
  const here = await address();
  await tap(button);
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  for (const [name, nums] of Object.entries(goods)) {
    const row = top().locator(".load-row", { hasText: name });
    for (let count = 0; count < nums; count++) await row.locator("button").last().tap();
  }
  await shot(`choose-${button}`);
  await tap("下一步");
  await expect.poll(address).toBe(here);
}
const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
/** Scans a picture with the last button of that name, or with another. */
async function photograph(button: string, picture: string, at = -1) {
  await top().getByText(button, { exact: true }).nth(at).tap();
  await answer("确定"); // the phone has not been asked for its camera yet
  const choice = page.waitForEvent("filechooser");
  await page.getByRole("dialog", { name: "扫码" }).getByText("拍照").tap();
  await (await choice).setFiles(picture);
}
const stock = (goods: number) =>
  shop.db.all("SELECT amount, cost FROM stock WHERE goods = ? AND amount <> 0 ORDER BY warehouse", goods);

test("goods go to another warehouse with their value, and nobody sees a price", async () => {
  const code = "6900000000222";
  const goods = trade.goods({ name: "龙井茶", code, buy: 8, sell: 12 });
  await trade.post("purchase", [{ goods, nums: 12, price: 5 }]);
  await trade.post("purchase", [{ goods, nums: 8, price: 10 }]);
  const there = trade.add("warehouse", { name: "二号店" });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesOther/allocation/allocation");
  await shot("transfer-new");
  await pick("出库仓库", "warehouse");
  await tap("选择商品");
  await told("请先选择入库仓库");
  await pick("入库仓库", "warehouse");
  await scan(code);
  await told("出入库不能相同");
  await pick("入库仓库", "二号店");
  await choose("选择商品", { 龙井茶: 4 });
  await scan(code);
  await top().getByText("商品数量(5)").waitFor();
  await shot("transfer");
  expect(await top().textContent()).not.toContain("￥");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  await shot("transfer-saved");
  expect(await top().textContent()).not.toContain("￥");
  expect(sent("/goods/getByCode")[0]).toMatchObject({ type: "11" });
  const [saved] = sent("/allocation/save");
  expect(saved).toMatchObject({ towarehouse: String(there), method: "direct" });
  expect(JSON.parse(saved!.tab!)).toMatchObject([{ towarehouse: there, nums: 5 }]);
  const moved = [
    { amount: "15", cost: "105" },
    { amount: "5", cost: "35" },
  ];
  expect(stock(goods)).toEqual(moved);

  await tap("查看单据详情");
  await expect.poll(() => field("入库仓库").inputValue()).toBe("二号店");
  await tap("反审核");
  await answer("确定");
  await top().getByText("未审核").waitFor();
  expect(stock(goods)).toEqual([{ amount: "20", cost: "140" }]);
  await shot("transfer-loaded");
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(stock(goods)).toEqual(moved);
  await tap("返回列表");
  await top().locator(".bill-row", { hasText: "龙井茶" }).waitFor();
  await shot("transfer-list");
  await tap("筛选");
  await shot("transfer-filter");
});

test("parts become boxes that take over what they cost", async () => {
  const cup = trade.goods({ name: "盖碗", buy: 8, sell: 20 });
  const tin = trade.goods({ name: "茶叶罐", buy: 3, sell: 5 });
  const box = trade.goods({ name: "新年礼盒", code: "6901234567892", buy: 1 });
  await trade.post("purchase", [
    { goods: cup, nums: 3, price: 8 },
    { goods: tin, nums: 2, price: 15 },
  ]);
  await shop.signIn(page, "demo");
  await open("/pagesOther/packdis/packdis");
  await shot("assembly-new");
  await tap("一键获取成本");
  await told("请先选择原商品");
  await pick("仓库", "warehouse");
  await choose("选择原商品", { 盖碗: 3, 茶叶罐: 2 });
  await line("盖碗").locator(".cart-price").tap();
  await told("组装原商品无法修改价格");
  await photograph("扫码添加", ean);
  await line("新年礼盒").locator(".cart-nums").tap();
  for (let count = 1; count < 6; count++) await line("新年礼盒").getByLabel("增加").tap();
  await tap("一键获取成本");
  const totals = () => top().locator(".goods-totals").allTextContents();
  await expect.poll(totals).toEqual([expect.stringContaining("54"), expect.stringContaining("54")]);
  await line("盖碗").locator("h3").tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await page.goBack();
  await shot("assembly");
  await tap("确认结算");
  await told("[ 新年礼盒 ]未设置仓库，请检查");
  await pick("仓库", "warehouse", 1);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  await shot("assembly-saved");
  expect(stock(box)).toEqual([{ amount: "6", cost: "54" }]);
  expect([...stock(cup), ...stock(tin)]).toEqual([]);
  await tap("查看单据详情");
  await line("新年礼盒").waitFor();
  await shot("assembly-loaded");
  await open("/pagesOther/packdis/lists");
  await top().locator(".bill-row", { hasText: "新年礼盒" }).waitFor();
  await shot("assembly-list");
});

test("what is made without a price is saved with what it cost, once the answer has come", async () => {
  const driver = trade.goods({ name: "螺丝刀", buy: 1 });
  const pliers = trade.goods({ name: "老虎钳" });
  const kit = trade.goods({ name: "工具箱" });
  await trade.post("purchase", [{ goods: driver, nums: 9, price: 6 }]);
  await shop.signIn(page, "demo");
  async function enter(used: Record<string, number>, made: Record<string, number>) {
    await open("/pagesOther/packdis/packdis");
    await pick("仓库", "warehouse");
    await pick("仓库", "warehouse", 1);
    await choose("选择原商品", used);
    await choose("选择新商品", made);
  }
  const saves = () => sent("/packdis/save");

  await enter({ 螺丝刀: 4 }, { 工具箱: 2 });
  const lose = await holdBack("packdis/pullCost", "lose");
  await tap("确认结算");
  lose();
  await told("网络");
  expect(saves()).toEqual([]);

  const answerLate = await holdBack("packdis/pullCost");
  await top().getByText("确认结算", { exact: true }).dblclick({ force: true });
  await page.goBack();
  await answer("取消");
  expect(saves()).toEqual([]);
  answerLate();
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()).toMatchObject([{ total: "24" }]);
  expect(stock(kit)).toEqual([{ amount: "2", cost: "24" }]);

  // Taken apart again, what has a price keeps it, and the other takes the rest.
  await enter({ 工具箱: 1 }, { 螺丝刀: 2, 老虎钳: 1 });
  const answerNobody = await holdBack("packdis/pullCost");
  await tap("确认结算");
  await page.goBack();
  await answer("确定");
  await expect.poll(address).not.toBe("/pagesOther/packdis/packdis");
  answerNobody();
  await quiet();
  expect(saves()).toHaveLength(1);

  await enter({ 工具箱: 1 }, { 螺丝刀: 2, 老虎钳: 1 });
  await slow(3000, "packdis/pullCost");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  await shot("taken-apart");
  expect(stock(pliers)).toEqual([{ amount: "1", cost: "10" }]);
  expect(stock(driver)).toEqual([{ amount: "7", cost: "32" }]);
});

test("a numbered piece is moved by its number, and not from another warehouse", async () => {
  saveSettings(shop.db, { enable_serial: "1" });
  const goods = trade.goods({ name: "收银机" });
  await trade.post("purchase", [{ goods, nums: 2, price: 600, serial: "P1,P2" }]);
  const there = trade.add("warehouse", { name: "三号店" });
  await trade.post("purchase", [{ goods, nums: 1, price: 600, serial: "P3", warehouse: there }]);
  const elsewhere = trade.add("warehouse", { name: "四号店" });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesOther/allocation/allocation");
  await pick("出库仓库", "warehouse");
  await pick("入库仓库", "三号店");
  await scan("P3");
  await told("串码【P3】已在入库仓库【三号店】");
  await scan("P1");
  await line("收银机").getByText("sn").waitFor();
  await pick("入库仓库", "四号店");
  await line("收银机").getByText("×1").waitFor();
  await tap("出库仓库");
  await answer("确定");
  await top().locator(".record", { hasText: "三号店" }).tap();
  await line("收银机").getByText("×0").waitFor();
  await tap("确认结算");
  await told("[ 收银机 ] 数量异常，请检查");
  await tap("出库仓库");
  await answer("确定");
  await top().locator(".record", { hasText: "warehouse" }).first().tap();
  await scan("P2");
  await line("收银机").getByText("×1").waitFor();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(JSON.parse(sent("/allocation/save").at(-1)!.tab!)).toMatchObject([{ serial: "P2", nums: 1 }]);
  expect(shop.db.all("SELECT warehouse, amount FROM stock WHERE goods = ? ORDER BY warehouse", goods)).toEqual([
    { warehouse: trade.warehouse, amount: "1" },
    { warehouse: there, amount: "1" },
    { warehouse: elsewhere, amount: "1" },
  ]);
});

test("goods of one colour are one line, chosen or scanned, and a cost that does not end is seen in cents", async () => {
  const code = "6901234567892"; // that of the picture
  shop.db.run("UPDATE goods SET code = '' WHERE code = ?", code);
  const cup = trade.goods({ name: "红瓷杯", code, buy: 1 });
  const box = trade.goods({ name: "杯礼盒", buy: 1 });
  shop.db.insert("goods_item", { goods: cup, item: "77", name: "红色", place: 0 });
  await trade.post("purchase", [{ goods: cup, attr: "77", nums: 3, price: 10 / 3, total: 10 }]);
  await shop.signIn(page, "demo");
  await open("/pagesOther/packdis/packdis");
  await pick("仓库", "warehouse");
  await pick("仓库", "warehouse", 1);
  await choose("选择原商品", { 红瓷杯: 2 });
  await top().getByText("扫码添加", { exact: true }).first().waitFor();
  await photograph("扫码添加", ean, 0);
  await line("红瓷杯").getByText("×3").waitFor();
  await choose("选择新商品", { 杯礼盒: 3 });
  await tap("一键获取成本");
  const prices = () => top().locator(".cart-price .money").allTextContents();
  await expect.poll(prices).toEqual(["￥3.33", "￥3.33"]);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(stock(box)).toEqual([{ amount: "3", cost: "10" }]);

  // The books keep four places of it.
  await tap("查看单据详情");
  await expect.poll(prices).toEqual(["￥3.33", "￥3.33"]);
  await line("杯礼盒").locator(".cart-text").tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  const amounts = top().locator("[style*='--at-rest']");
  const atRest = () => amounts.evaluateAll((all) => all.map((one) => one.getAttribute("style")!.split('"')[1]));
  await expect.poll(atRest).toEqual(["3.33", "3.33", "10.00"]);
});

test("a refused number leads to its line among the new goods", async () => {
  saveSettings(shop.db, { enable_serial: "1", auto_auditing: "0" });
  const part = trade.goods({ name: "主板" });
  const whole = trade.goods({ name: "整机" });
  const { warehouse, unit } = trade;
  const made = { goods: whole, attr: -1, unit, warehouse, nums: 1, price: 9, discount: 100, total: 9, serial: "N1" };
  const more = { towarehouse: warehouse, tab1: JSON.stringify([made]) };
  const { id } = await trade.post("packdis", [{ goods: part, nums: 1, price: 9 }], more);
  saveSettings(shop.db, { auto_auditing: "1" });
  await trade.post("purchase", [{ goods: whole, nums: 1, price: 9, serial: "N1" }]);
  await shop.signIn(page, "demo");
  await open(`/pagesOther/packdis/packdis?id=${id}`);
  await line("整机").waitFor();
  await tap("保存并审核");
  await answer("确定");
  await page.getByText("第2行串码【N1】状态不正确").waitFor();
  await answer("确定");
  await expect.poll(address).toBe("/pagesMain/goods/snCfg");
  await page.goBack(); // its numbers lie above the line
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await top().getByText("整机").waitFor();
  await shot("serial-refused");
});

test("with one warehouse nobody is asked for it, and what is chosen after a reload belongs to its cart", async () => {
  const all = shop.db.all<{ id: number }>("SELECT id FROM warehouse WHERE is_stop = 0 AND id <> ?", trade.warehouse);
  shop.db.run("UPDATE warehouse SET is_stop = 1 WHERE id <> ?", trade.warehouse);
  trade.goods({ name: "拆开的杯", buy: 3 });
  await shop.signIn(page, "demo");
  await open("/pagesOther/packdis/packdis");
  await tap("选择新商品");
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await page.reload();
  await top().locator(".load-row", { hasText: "拆开的杯" }).locator("button").last().tap();
  await tap("下一步");
  await expect.poll(address).toBe("/pagesOther/packdis/packdis");
  await top().locator(".sheet", { hasText: "选择新商品" }).locator(".cart-line", { hasText: "拆开的杯" }).waitFor();
  expect(await top().getByText("仓库", { exact: true }).count()).toBe(0);
  await shot("assembly-one");
  for (const { id } of all) shop.db.update("warehouse", id, { is_stop: 0 });
});

test("of the last pieces each goes one way, however often it is tapped and whatever reply is lost", async () => {
  saveSettings(shop.db, { not_zero_sale: "1" });
  const code = "6900000000333";
  const goods = trade.goods({ name: "紫砂壶", code });
  await trade.post("purchase", [{ goods, nums: 3, price: 50 }]);
  const there = trade.add("warehouse", { name: "五号店" });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await slow(300);
  await open("/pagesOther/allocation/allocation");
  await pick("出库仓库", "warehouse");
  await pick("入库仓库", "五号店");
  for (const nums of [1, 2, 3]) {
    await scan(code);
    await top().getByText(`商品数量(${nums})`).waitFor();
  }
  await trade.post("sale", [{ goods, nums: 1, price: 80 }]);
  await tap("确认结算");
  await told("[ 紫砂壶 ]库存不足");
  await line("紫砂壶").locator(".cart-nums").tap();
  await line("紫砂壶").getByLabel("减少").tap();

  const loseFirst = await holdBack("allocation/save", "lose");
  const button = top().getByText("确认结算", { exact: true });
  await button.dispatchEvent("click");
  await button.dispatchEvent("click");
  await page.goBack();
  loseFirst();
  await told("您的网络开小差了");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(stock(goods)).toEqual([{ amount: "2", cost: "100" }]);

  await trade.post("sale", [{ goods, nums: 1, price: 80, warehouse: there }]);
  await tap("查看单据详情");
  await tap("反审核");
  await answer("确定");
  await told("[ 紫砂壶 ]库存不足");
  await top().getByText("已审核").waitFor();
});

test("who has no right to move goods is told so", async () => {
  await shop.signIn(page, "clerk");
  for (const kind of ["allocation", "packdis"]) {
    await open(`/pagesOther/${kind}/lists`);
    await tap("新增");
    await told("抱歉您没有此权限");
    await shot(`${kind}-refused`);
  }
});
