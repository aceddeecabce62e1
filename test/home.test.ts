/*
 * Plays through the home page and the ways into the application: hidden figures, failed loads,
 * tabs, chosen functions, the login of a PC, shortcuts and a start without a network. Tests begin
 * on the home page of the user demo and change what the phone stores, what the network answers or
 * which phone is used. A reload or a new phone then shows what was really kept, and where. Answers
 * are polled for, or `quiet` is awaited where nothing is supposed to happen.
 */
import { expect, test } from "vitest";
import {
  address,
  ask,
  holdBack,
  open,
  page,
  quiet,
  sent,
  shop,
  store,
  stored,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });

/**
 * The locator is looked up anew at each call, so this can be polled across reloads and changes of
 * the page.
 */
const sales = () => top().locator(".today .figure", { hasText: "销售额" }).locator(".money").innerText();

test("a closed eye asks for nothing, and a late answer does not open it", async () => {
  // A digit other than 0 shows that real figures have arrived; without this wait the zeros of the
  // closed eye would prove nothing.
  await expect.poll(sales).toMatch(/[1-9]/);
  const letGo = await holdBack("index/count");
  const eye = top().locator(".today").locator("xpath=..").locator(".eye");
  await eye.tap();
  await expect.poll(sales).toBe("0.00元");
  await eye.tap(); // open: asked for
  await eye.tap(); // closed again before the answer
  // Counted while the answer is still held: once let go, it may neither fill in the figures nor
  // lead to another request.
  const asked = sent("/index/count").length;
  letGo();
  await quiet();
  expect([await sales(), sent("/index/count").length]).toEqual(["0.00元", asked]);
  await eye.tap();
  await expect.poll(sales).toMatch(/[1-9]/);
});

test("without an answer home shows the last figures and says so, and a new phone no zeros", async () => {
  await expect.poll(sales).toMatch(/[1-9]/);
  const known = await sales();
  const again = top().getByRole("status").getByText("重新加载");
  // Every request below index fails from here on, so the reload has to live on what the phone has
  // kept.
  await page.route("**/api/index/**", (route) => route.abort());
  await page.reload();
  await again.waitFor();
  expect(await sales()).toBe(known);

  // Without the entries under known: the phone has no last figures, like one that was never used.
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith("known:")) localStorage.removeItem(key);
  });
  await page.reload();
  await again.waitFor();
  // One figure for sales and six in the list of things to do make seven dashes; a 0 would pass for
  // a real figure.
  expect([await sales(), ...(await top().locator(".todo b").allInnerTexts())]).toEqual(Array(7).fill("–"));
  await page.unroute("**/api/index/**");
  await again.tap();
  await expect.poll(sales).toBe(known);
  await again.waitFor({ state: "detached" });
});

test("with the new home page, sales and stock are no tabs, whichever tab comes first", async () => {
  const tabs = () => page.locator(".tab-bar button").allInnerTexts();
  await page.locator(".tab-bar").getByText("分析").tap();
  await expect.poll(address).toBe("/pages/nav/analysis");
  expect((await tabs()).length).toBe(6);
  // The other settings are spread in first, so that the new home page is the one thing that
  // changes.
  await store({ sysCfg: { ...(await stored("sysCfg")), isCanNewViewPro: "1" } });
  await page.reload();
  await expect.poll(tabs).toEqual(["首页", "财务", "分析", "我的"]);
});

test("functions chosen on one phone stand on a new one, in their order", async () => {
  await open("/pagesCfg/index/cfg");
  await tap("编辑常用功能");
  for (const name of ["销售", "进货", "商品", "销售退货", "客户", "库存查询", "客户欠款", "供应商"]) {
    // The match is exact because 移除销售 is also the beginning of 移除销售退货, as 移除客户 is of 移除客户欠款.
    await top().getByLabel(`移除${name}`, { exact: true }).tap();
  }
  await tap("保存");
  await told("请先选择功能");
  await top().getByLabel("添加盘点").tap();
  await top().getByLabel("添加收款").tap();
  await tap("保存");
  await told("设置成功");
  await expect.poll(address).not.toBe("/pagesCfg/index/cfg");
  // The new phone has none of the old one's storage, so the list it shows must have come from the
  // server.
  await takePhone("demo");
  expect((await stored("funList")).map(({ name }: { name: string }) => name)).toEqual(["盘点", "收款"]);
});

test("a PC shows a code, a phone confirms it, and the PC works as that user", async () => {
  const phone = page;
  // A context of its own gives the PC separate storage, so it cannot borrow the phone's login.
  const pc = await (await phone.context().browser()!.newContext({ serviceWorkers: "block" })).newPage();
  // The wait starts before the page is opened, or the answer with the code could pass unnoticed.
  const shown = pc.waitForResponse((reply) => reply.url().endsWith("/login/pcCode"));
  await pc.goto(`${shop.address}/pc`);
  const { code } = ((await (await shown).json()) as { info: { code: string } }).info;
  // Large enough for a camera, whatever it is written in.
  await expect.poll(async () => (await pc.locator(".pc-code path").boundingBox())?.width).toBeGreaterThan(120);
  // Tells the server of the scan directly, in place of a camera.
  expect(await ask("/login/scan", { code, op: "scan" })).toMatchObject({ state: "success" });
  await open(`/pagesBase/login/confirmPc?code=${encodeURIComponent(code)}`);
  await tap("确认登录电脑端");
  await expect.poll(address).not.toBe("/pagesBase/login/confirmPc");
  // Nothing is tapped on the PC: it has to find out by itself that the phone has confirmed.
  await pc.locator('.layer[data-address="/pages/index/index"]').waitFor();
  expect(await pc.evaluate(() => JSON.parse(localStorage.getItem("userName")!))).toBe("陈老板");
  await pc.context().close();
});

test("a shortcut opens its screen once, not again after a reload, and nothing for who may not", async () => {
  await page.goto(`${shop.address}/?shortcut=sale`);
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  // The word must leave the address, for a reload would otherwise open the screen again.
  expect(page.url()).not.toContain("shortcut");
  await page.goBack();
  await expect.poll(address).toBe("/pages/index/index");
  await page.reload();
  await quiet();
  expect(await address()).toBe("/pages/index/index");
  await store({ userType: 0, rootList: [] });
  await page.goto(`${shop.address}/?shortcut=purchase`);
  await quiet();
  expect(await address()).toBe("/pages/index/index");
});

test("the application opens without a network once it was there, and a film comes in parts", async () => {
  await takePhone("demo", { serviceWorkers: "allow" });
  // The page was loaded before the worker was active, so one reload with a network comes before
  // the one without.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.reload();
  await page.locator('.layer[data-address="/pages/index/index"]').waitFor();
  await page.context().setOffline(true);
  await page.reload();
  await page.locator('.layer[data-address="/pages/index/index"]').waitFor();
  await open("/pagesAnalysis/profit/goodsLists");
  await top().getByText("销售利润（按商品）").waitFor();
  await page.context().setOffline(false);

  // Both ends of a range count, so 0-1 asks for two bytes, and 206 marks the answer as a part.
  const film = await fetch(`${shop.address}/static/video/sale.mp4`, { headers: { Range: "bytes=0-1" } });
  expect([film.status, (await film.arrayBuffer()).byteLength]).toEqual([206, 2]);
});
