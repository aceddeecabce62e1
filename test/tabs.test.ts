/*
 * Checks the tab screens: their figures and menus, the layout of the bar, the drawer, the update
 * notice and the mode of the home page. Replies for the figures are fixed in the browser, while
 * signing in and changing rights go through the shop. Several tests leave a tab and come back,
 * because a tab that was shown before must still pick up what changed in between.
 */
import { beforeEach, expect, test } from "vitest";
import type { RightCode } from "../contract/rights";
import { address, ask, page, sent, shop, stored, told, top, usePhone, knowSettings } from "./phone";

usePhone();

const replies = {
  "/profit_by_goods/count": { grossProfit: "94526.30", sales: "486230.50" },
  "/receivable_arrears/count": { totalCustomer: 17, totalArrears: "64280.00" },
  "/pay_arrears/count": { totalSupplier: 4, totalArrears: "28150.00" },
};

beforeEach(async () => {
  // The helper is declared further down, which works because this hook runs only after the whole
  // module was read.
  for (const [path, info] of Object.entries(replies)) await reply(path, info);
});

const reply = (path: string, info: object) =>
  page.route(`**/api${path}`, (route) => route.fulfill({ json: { state: "success", info } }));
const tabs = {
  首页: "/pages/index/index",
  销售: "/pages/nav/sale",
  库存: "/pages/nav/room",
  财务: "/pages/nav/finance",
  我的: "/pages/nav/my",
};
/**
 * Matches the caption exactly and waits for the address, so later lookups meet the new tab.
 */
async function openTab(name: keyof typeof tabs) {
  await page.locator(".tab-bar").getByText(name, { exact: true }).tap();
  await expect.poll(address).toBe(tabs[name]);
}
const figures = () => top().locator(".figure").allTextContents();

test("figures of the month are fresh at every show, and gates follow the rights at every show", async () => {
  await shop.signIn(page, "demo");
  await openTab("销售");
  await expect.poll(figures).toEqual(["本月毛利￥94526.30", "本月销售额￥486230.50"]);
  const [form] = sent("/profit_by_goods/count");
  // The period runs from midnight on the first of a month to the last second of its closing day.
  expect(form!.start_time).toMatch(/^\d{4}-\d\d-01 00:00:00$/);
  expect(form!.end_time).toMatch(/ 23:59:59$/);

  await openTab("首页");
  // Changes the rights on the phone while the sales tab is out of sight; the next show has to read
  // them again.
  await page.evaluate(() => {
    localStorage.setItem("userType", "2");
    localStorage.setItem("rootList", JSON.stringify([{ name: "data_form" }, { name: "purchase_price" }]));
  });
  await openTab("销售");
  // The reply still carries the profit, yet without the right to it the screen shows 0.00. The
  // sales figure stays.
  await expect.poll(figures).toEqual(["本月毛利￥0.00", "本月销售额￥486230.50"]);
  expect(await top().locator(".menu-open").count()).toBe(0);
  // Two shows make two requests, so the figures are not reused from the first.
  await expect.poll(() => sent("/profit_by_goods/count").length).toBe(2);
});

test("what the boss gives and takes shows in menus that stand open, once the phone is opened or taken up again", async () => {
  const { id, user } = await shop.hire(["sale_form", "sale_add", "resale_form"]);
  // Each call hands over the full set of codes; those left out are taken away, as the menus below
  // show.
  const decide = (...codes: RightCode[]) =>
    ask("/root/set_root", { id, arr: JSON.stringify(codes.map((name) => ({ name, info: "1" }))) });
  const rows = () => top().locator(".menu-caption").allTextContents();
  await shop.signIn(page, user);
  await openTab("销售");
  await expect.poll(rows).toEqual(["销售", "销售退货"]);

  await decide("sale_form", "customer_form");
  // A reload stands for opening the phone again. Sales remain in the menu, but without sale_add
  // the button for a new one is gone.
  await page.reload();
  await expect.poll(rows).toEqual(["销售", "客户列表"]);
  expect(await top().getByLabel("新增销售").count()).toBe(0);

  await decide("resale_form");
  // Losing and regaining the network stands for taking the phone up again, with no reload; the
  // menus change and the tab stays the same.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await expect.poll(rows).toEqual(["销售退货"]);
  expect(await address()).toBe(tabs.销售);
});

test("the tabs follow the company's layout at the next show of the home page", async () => {
  await shop.signIn(page, "demo");
  await openTab("我的");
  // The new setting arrives while another tab is shown, and the bar is checked only after the home
  // page is opened again.
  await knowSettings({ isCanNewViewPro: "1" });
  await openTab("首页");
  await expect.poll(() => page.locator(".tab-bar button").allInnerTexts()).toEqual(["首页", "财务", "分析", "我的"]);
});

test("arrears open from their figures and rows", async () => {
  await shop.signIn(page, "demo");
  await openTab("财务");
  await top().getByText("应收金额：￥64280.00").waitFor();
  await top().getByText("资金流水").waitFor();
  await top().getByText("欠款客户").tap();
  // The figure is matched exactly, so that no amount that merely contains 17 is tapped.
  await top().getByText("17", { exact: true }).tap();
  await expect.poll(address).toBe("/pagesFinance/receivableArrears/lists");
  await page.goBack();
  await expect.poll(address).toBe("/pages/nav/finance");
  await top().getByText("欠款供应商").tap();
  await expect.poll(address).toBe("/pagesFinance/payArrears/lists");
});

test("Back closes the drawer, and so does leaving the tab", async () => {
  await shop.signIn(page, "demo");
  await openTab("我的");
  const drawer = top().locator(".drawer");
  await top().locator(".top-user").tap();
  await drawer.getByText("修改密码").waitFor();
  await page.goBack();
  await drawer.waitFor({ state: "hidden" });
  // Back was used up by the drawer, so the tab beneath must not have changed.
  expect(await address()).toBe("/pages/nav/my");

  await top().locator(".top-user").tap();
  await drawer.getByText("店铺管理").tap();
  await expect.poll(address).toBe("/pagesBase/store/store");
  // Plants a value that clearing the cache has to remove.
  await page.evaluate(() => localStorage.setItem("funList", "[1]"));
  await top().getByText("清除缓存").tap();
  await told("清除成功");
  expect(await stored("funList")).toBeNull();
  await page.goBack();
  await expect.poll(address).toBe("/pages/nav/my");
  // The drawer was open when the tab was left and must not be standing there on return.
  await drawer.waitFor({ state: "hidden" });
});

test("an offered update is shown on every tab until it is taken, and its note runs nothing", async () => {
  // The bold word must show as text. The picture cannot load, so if its handler were kept it would
  // set the page title to 1, which the last line rules out.
  const note = '<b>更快</b><img src="x" onerror="document.title = 1">';
  await shop.signIn(page, "demo");
  await reply("/App/checkUpdate", { isNeedUpdate: 1, type: "wgt", info: { link: "", note, version: "9.9.9" } });
  for (const tab of ["销售", "库存"] as const) {
    await openTab(tab);
    await top().getByText("发现新热更新版本").waitFor();
    await top().getByText("更快").waitFor();
    // Putting the notice off hides it on this tab only; the next round expects it again on the
    // other.
    await top().getByText("稍后再说").tap();
    await top().getByText("发现新热更新版本").waitFor({ state: "hidden" });
  }
  expect(await page.title()).not.toBe("1");
});

test("the mode of the home page is kept, and its badge goes once 精简 was chosen", async () => {
  await shop.signIn(page, "demo");
  const modes = top().locator(".top-modes");
  await expect.poll(() => modes.locator(".badge").count()).toBe(1);
  await modes.getByText("精简").tap();
  await expect.poll(() => modes.locator(".badge").count()).toBe(0);
  // The reload shows that the chosen mode was stored and not just switched on the page.
  await page.reload();
  await expect.poll(() => modes.locator(".on").textContent()).toContain("精简");
});
