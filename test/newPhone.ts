import type { Browser, BrowserContextOptions } from "playwright-core";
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
