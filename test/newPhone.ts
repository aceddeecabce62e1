import type { Browser, BrowserContextOptions, Page, Request } from "playwright-core";
import { phone } from "./browser";
import { noteToasts } from "./toasts";

/** A phone that remembers nothing, and a test that has time for it while the machine is busy. */
export async function newPhone(browser: Browser, options?: BrowserContextOptions) {
  const context = await browser.newContext({ ...phone, ...options });
  context.setDefaultTimeout(60_000);
  const page = await context.newPage();
  await noteToasts(page);
  return page;
}

/** Gives what waits until the page has all its answers and asks for nothing more, however slow the machine is. */
export function followCalls(page: Page) {
  const onTheirWay = new Set<Request>();
  page.on("request", (request) => onTheirWay.add(request));
  page.on("requestfinished", (request) => onTheirWay.delete(request));
  page.on("requestfailed", (request) => onTheirWay.delete(request));
  return async () => {
    for (let calm = 0; calm < 3; calm = onTheirWay.size ? 0 : calm + 1) {
      await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 50))));
    }
  };
}
