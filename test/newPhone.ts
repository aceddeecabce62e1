import type { Browser, BrowserContext, BrowserContextOptions, Page, Request } from "playwright-core";
import { phone } from "./browser";
import { noteToasts } from "./toasts";

/**
 * A test taps faster than any person. The page is told that half a second has passed between two taps; only the second
 * half of a `doubleTap` follows at once.
 */
const tapLikeAPerson = (context: BrowserContext) =>
  context.addInitScript(() => {
    const pause = 500;
    let ahead = 0;
    let before = -Infinity;
    const hearTap = (click: PointerEvent) => {
      const isFinger = click.pointerType === "touch";
      const isMouse = click.pointerType === "mouse"; // as `doubleTap` taps; what a script clicks has no type
      const isNewTap = isFinger || (isMouse && click.detail === 1);
      if (isNewTap) ahead = Math.max(ahead, before + pause - click.timeStamp);
      const time = click.timeStamp + ahead;
      before = time;
      Object.defineProperty(click, "timeStamp", { value: time });
      if (isFinger) Object.defineProperty(click, "detail", { value: 1 });
    };
    addEventListener("click", hearTap, { capture: true });
  });

/** A phone that remembers nothing, and a test that has time for it while the machine is busy. */
export async function newPhone(browser: Browser, options?: BrowserContextOptions) {
  const context = await browser.newContext({ ...phone, ...options });
  context.setDefaultTimeout(60_000);
  await tapLikeAPerson(context);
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
