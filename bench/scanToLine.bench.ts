import { expect, test } from "vitest";
import { launchBrowser, phone } from "../test/browser";
import { startShop } from "../test/shop";
import { median, report, RUNS } from "./report";

test("a scanned code", async () => {
  const [browser, shop] = await Promise.all([launchBrowser(), startShop()]);
  const ask = await shop.login("demo");
  const codes: string[] = [];
  for (const { code } of shop.db.all<{ code: string }>("SELECT code FROM barcode WHERE code <> ''")) {
    const { info } = await ask("/goods/getByCode", { type: 4, code, warehouse: 1, person: "", saleType: "" });
    if ((info as { method?: string }).method === "add") codes.push(code);
    if (codes.length > RUNS) break;
  }

  const page = await (await browser.newContext(phone)).newPage();
  await shop.signIn(page, "demo");
  await page.evaluate(() => {
    const scanner = { playedSystem: "Android", pdaOpen: "true", pdaAction: "scan", pdaLabel: "code" };
    for (const [key, value] of Object.entries(scanner)) localStorage.setItem(key, JSON.stringify(value));
    location.hash = "/pagesSale/sale/sale";
  });
  await page.getByText("选择商品").waitFor();
  await page.waitForTimeout(1000);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const times = await page.evaluate(async (all) => {
    const lines = () => document.querySelectorAll(".cart-line").length;
    const found: number[] = [];
    for (const code of all) {
      const [before, start] = [lines(), performance.now()];
      dispatchEvent(new CustomEvent("broadcast", { detail: { action: "scan", extras: { code } } }));
      while (lines() === before) await new Promise(requestAnimationFrame);
      await new Promise((drawn) => setTimeout(drawn));
      found.push(performance.now() - start);
      await new Promise((next) => setTimeout(next, 300));
    }
    return found;
  }, codes);
  await browser.close();
  await shop.close();
  expect(times).toHaveLength(RUNS + 1);
  // The first line brings the money block with it.
  report("a scanned code to its line on the bill", median(times.slice(1)), "ms", 100);
});
