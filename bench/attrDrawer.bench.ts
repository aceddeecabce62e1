/*
 * Measures in a real browser how long a drawer with a hundred items takes to open, and how long a
 * typed digit takes to show in its sum. The goods are written straight into the shop's database,
 * then the page is led to the list that offers them. The timing loops run inside the page, so the
 * traffic between test and browser is not counted. Both are run at full speed and again with a
 * slowed processor.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { goodsKind } from "../server/goods/save";
import { rememberRecord } from "../server/records/search";
import { launchBrowser, phone } from "../test/browser";
import { startShop, type Shop } from "../test/shop";
import { report, RUNS } from "./report";

let browser: Browser;
let shop: Shop;

beforeAll(async () => {
  [browser, shop] = await Promise.all([launchBrowser(), startShop()]);
});
afterAll(async () => {
  // Either is still unset if starting them failed, whatever its type says.
  await browser?.close();
  await shop?.close();
});

/** One attribute with a hundred values: all of them stand in the drawer at once. */
function addColours() {
  const { db } = shop;
  const unit = db.get<{ id: number }>("SELECT min(id) AS id FROM unit")!.id;
  const pid = db.insert("attribute", { name: "色号" });
  const goods = db.insert("goods", { name: "百色线", unit, buy: "1", sell: "2", retail: "3" });
  for (let place = 0; place < 100; place++) {
    const name = String(100 + place);
    const value = db.insert("attr", { name, pid });
    db.insert("goods_item", { goods, item: String(value), name, place });
    db.insert("goods_value", { goods, value });
  }
  // The rows were inserted directly, so the goods must be entered for the search by hand; the list
  // below looks them up by keyword.
  rememberRecord(db, goodsKind, goods);
}

test("a drawer with a hundred items", async () => {
  addColours();
  const page = await browser.newPage(phone);
  await shop.signIn(page, "demo");
  const { id, name } = shop.db.get<{ id: number; name: string }>("SELECT id, name FROM warehouse ORDER BY id LIMIT 1")!;
  const query = new URLSearchParams({ chooseModule: "xs", warehouse: String(id), warehouseDis: name, saleType: "xs" });
  // Changing only the hash moves the router without loading the page again.
  await page.evaluate(
    (to) => void (location.hash = to),
    `/pagesMain/goods/lists?pageType=choose&keyword=百色线&${query}`,
  );
  await page.locator(".goods-row", { hasText: "百色线" }).waitFor();
  const devtools = await page.context().newCDPSession(page);
  for (const rate of [1, 4]) {
    // A rate of 4 makes the processor four times slower; 1 is full speed.
    await devtools.send("Emulation.setCPUThrottlingRate", { rate });
    const { open, digit } = await page.evaluate(async (runs) => {
      // A frame is drawn after its callbacks; the next task comes after the drawing.
      const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      const pause = () => new Promise((done) => setTimeout(done, 400));
      // Of five times this takes the third smallest; of an even number, the upper of the middle
      // two.
      const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!;
      const opened: number[] = [];
      const taken: number[] = [];
      let start: number;
      for (let i = 0; i < runs; i++) {
        start = performance.now();
        document.querySelector<HTMLElement>(".goods-row .van-button")!.click();
        await drawn();
        opened.push(performance.now() - start);
        await pause();
        // The last round leaves the drawer open for the typing that follows.
        if (i < runs - 1) document.querySelector<HTMLElement>(".line-drawer .van-popup__close-icon")!.click();
        await pause();
      }
      const [, box] = document.querySelectorAll<HTMLInputElement>(".item input");
      if (document.querySelectorAll(".item").length !== 100) throw new Error("not all items are there");
      box!.focus();
      // One round more than `runs`: the first is left out of the median below, as a warm-up.
      for (let i = 0; i <= runs; i++) {
        await pause();
        start = performance.now();
        box!.value = String(i + 1);
        // Setting `value` from a script fires no event, so the one that typing would cause is sent
        // by hand.
        box!.dispatchEvent(new Event("input", { bubbles: true }));
        await drawn();
        taken.push(performance.now() - start);
        // Looked up after the time is taken, so it costs nothing in the result. The number differs
        // in each round, so the sum has to change.
        if (!document.querySelector(".line-drawer .sum-bar")!.textContent.includes(`${i + 1}件`)) {
          throw new Error("the new sum is not shown");
        }
      }
      // The next rate begins by opening the drawer again, so it must be closed here.
      document.querySelector<HTMLElement>(".line-drawer .van-popup__close-icon")!.click();
      await pause();
      return { open: median(opened), digit: median(taken.slice(1)) };
    }, RUNS);
    const slow = rate > 1 ? ", slow phone" : "";
    report(`open a drawer with 100 items${slow}`, open, "ms", rate > 1 ? 200 : 50);
    report(`a digit in a drawer with 100 items${slow}`, digit, "ms", rate > 1 ? 50 : 17);
  }
});
