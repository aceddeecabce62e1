/*
 * Guards against screens that stay in memory after they are left. Each screen is opened and left
 * several times, and the numbers of DOM nodes and event listeners, read over the browser's
 * debugging protocol, may not grow.
 */
import { beforeEach, expect, test } from "vitest";
import type { CDPSession } from "playwright-core";
import type { Address } from "../app/config/pages";
import { address, open, page, quiet, usePhone } from "./phone";

usePhone({ user: "demo" });

let tools: CDPSession;
beforeEach(async () => {
  tools = await page.context().newCDPSession(page);
  await tools.send("Performance.enable");
});

/** What the page holds in memory, on the screen or not. */
async function held() {
  // Collecting first leaves only what something still refers to, so garbage is not mistaken for a
  // leak.
  await tools.send("HeapProfiler.collectGarbage");
  const { metrics } = await tools.send("Performance.getMetrics");
  const count = (of: string) => metrics.find(({ name }) => name === of)!.value;
  return { nodes: count("Nodes"), listeners: count("JSEventListeners") };
}

async function visit(link: Address, times: number) {
  const from = await address();
  for (let visits = 0; visits < times; visits++) {
    await open(link);
    await quiet();
    await page.goBack();
    await expect.poll(address).toBe(from);
    await quiet();
  }
}

test.each<Address>([
  "/pagesMain/goods/snCfg",
  "/pagesOther/roomCheck/snChoose",
  "/pagesSale/sale/sale",
  "/pagesRoom/purchase/purchase",
  "/pagesMain/goods/goods",
  "/pagesSale/customer/customer",
  "/pagesOther/allocation/allocation",
])("%s leaves no nodes and no listeners behind, however often it is opened", async (link) => {
  await visit(link, 3); // what is made once, and stays
  const { nodes, listeners } = await held();
  // One node kept per visit would make the count 7 higher, so even the smallest steady leak is
  // seen.
  await visit(link, 7);
  // What still moves, or waits for its timer, is let go soon.
  await expect.poll(async () => (await held()).nodes).toBeLessThanOrEqual(nodes);
  await expect.poll(async () => (await held()).listeners).toBeLessThanOrEqual(listeners);
});
