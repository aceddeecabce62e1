import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { trader } from "../test/bills";
import { launchBrowser, phone } from "../test/browser";
import { startShop, type Shop } from "../test/shop";
import { addCustomers } from "./customers";
import { median, medianOf, report, RUNS } from "./report";

let browser: Browser;
let shop: Shop;

beforeAll(async () => {
  [browser, shop] = await Promise.all([launchBrowser(), startShop()]);
});
afterAll(async () => {
  await browser?.close();
  await shop?.close();
});

const SLOW_LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000 };

/** A fresh profile on a processor four times slower; the slow line has 1.6 Mbit/s and answers after 150 ms. */
async function slowPhone(isLineSlow = false): Promise<Page> {
  const page = await (await browser.newContext(phone)).newPage();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  if (isLineSlow) await devtools.send("Network.emulateNetworkConditions", SLOW_LINE);
  return page;
}

test.each([
  ["", false, 250],
  [" on a slow line", true, 900],
])("login screen%s", async (line, isLineSlow, goal) => {
  let bytes = 0;
  const time = await medianOf(async () => {
    const page = await slowPhone(isLineSlow);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send("Network.enable");
    bytes = 0;
    devtools.on("Network.loadingFinished", ({ encodedDataLength }) => (bytes += encodedDataLength));
    await page.goto(shop.address);
    await page.getByText("账号登录").waitFor();
    // The first paint may be a picture of the start; the screen is there when its mark is.
    const painted = await page.evaluate(async () => {
      while (!performance.getEntriesByName("first-screen").length) await new Promise(requestAnimationFrame);
      return performance.getEntriesByName("first-screen")[0]!.startTime;
    });
    await page.context().close();
    return painted;
  });
  if (!isLineSlow) report("loaded for the login screen", bytes / 1024, "KB", 100);
  report(`login screen${line}`, time, "ms", goal);
});

test("open a screen and go back", async () => {
  const page = await slowPhone();
  await shop.signIn(page, "demo");
  await page.waitForTimeout(3000); // the packages come in idle time
  const times = await page.evaluate(async (runs) => {
    const shown = (address: string) =>
      new Promise<void>((done) => {
        const look = () =>
          document.querySelector(`.layer:not(.below)[data-address="${address}"] .screen-body`)
            ? setTimeout(done)
            : requestAnimationFrame(look);
        look();
      });
    const open: number[] = [];
    const back: number[] = [];
    for (let i = 0; i <= runs; i++) {
      let start = performance.now();
      location.hash = "/pagesSale/customer/lists";
      await shown("/pagesSale/customer/lists");
      open.push(performance.now() - start);
      await new Promise((done) => setTimeout(done, 400));
      start = performance.now();
      history.back();
      await shown("/pages/index/index");
      back.push(performance.now() - start);
      await new Promise((done) => setTimeout(done, 400));
    }
    return { first: open[0]!, again: open.slice(1), back: back.slice(1) };
  }, RUNS);
  report("open a screen the first time", times.first, "ms", 70);
  report("open it again", median(times.again), "ms", 50);
  report("go back", median(times.back), "ms", 30);
  await page.context().close();
});

test("scroll through 1,000 rows", async () => {
  addCustomers(shop.db, 1000);
  const page = await slowPhone();
  await shop.signIn(page, "demo");
  const times = await page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    location.hash = "/pagesSale/customer/lists";
    const find = () => document.querySelector('.layer[data-address="/pagesSale/customer/lists"] .screen-body');
    while (!find()) await frame();
    const body = find()!;
    while (body.querySelectorAll(".load-row").length < 1000) {
      body.scrollTop = body.scrollHeight;
      await frame();
    }
    body.scrollTop = 0;
    await new Promise((done) => setTimeout(done, 500));
    const frames: number[] = [];
    for (let count = 0, last = performance.now(); count < 120; count++) {
      body.scrollTop += 200;
      await frame();
      frames.push(performance.now() - last);
      last = performance.now();
    }
    return frames;
  });
  report("a frame while scrolling through 1,000 rows", median(times), "ms", 20);
  await page.context().close();
});

test.each([
  ["", false],
  [" on a slow line", true],
])("goods to choose from, and a long bill%s", async (line, isLineSlow) => {
  const { goods, post } = trader(shop.db, await shop.login());
  const lines = Array.from({ length: 200 }, () => ({ goods: goods(), nums: 1, price: 10 }));
  const { id } = await post("sale", lines);
  const page = await slowPhone(isLineSlow);
  await shop.signIn(page, "demo");
  await page.waitForTimeout(3000); // the packages come in idle time

  /** From a step to what is then there to be used. */
  async function time(step: () => unknown, seen: string) {
    const start = performance.now();
    await step();
    await page.locator(".layer:not(.below)").locator(seen).first().waitFor();
    return performance.now() - start;
  }
  const go = (to: string) => page.evaluate((hash) => void (location.hash = hash), to);
  await go("/pagesSale/sale/sale");
  await page.getByText("选择商品").first().waitFor();
  await page.waitForTimeout(1000);
  const rows = await time(() => page.getByText("选择商品").first().tap(), ".load-row");
  report(`from 选择商品 to the first goods${line}`, rows, "ms", isLineSlow ? 600 : 250);
  await go("/pages/index/index");
  await page.waitForTimeout(500);
  const opened = await time(() => go(`/pagesSale/sale/sale?id=${id}`), ".cart-line");
  report(`open a bill of 200 lines${line}`, opened, "ms", isLineSlow ? 900 : 500);
  await page.waitForTimeout(1000);
  await page.getByText("保存并审核").first().tap();
  const start = performance.now();
  const sure = page.locator(".van-dialog").getByText("确定", { exact: true });
  await Promise.all([page.waitForResponse(/sale\/save/), sure.tap()]);
  report(`save it${line}`, performance.now() - start, "ms", isLineSlow ? 900 : 500);
  await page.context().close();
});
