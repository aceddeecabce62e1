import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { pages, type Address } from "../../app/config/pages";
import { launchBrowser } from "../browser";
import { newPhone } from "../newPhone";
import { startShop, type Shop } from "../shop";
import { wayTo } from "../ways";
import { iPhone, signIn, startWebKit, type WebKit } from "./browser";
import { measure, show, watch, type Measured } from "./measures";

/** Left edges and widths may differ by this much, heights by a line of text. */
const tolerated = { left: 4, width: 4, height: 24 };
const leastType = 16;
/** In milliseconds, for a screen that goes on looking different. */
const patience = 15_000;

let shop: Shop;
let chromium: Browser;
let webkit: WebKit;
beforeAll(async () => {
  [shop, chromium, webkit] = await Promise.all([startShop(), launchBrowser(), startWebKit(iPhone)]);
});
afterAll(async () => {
  await Promise.all([webkit?.close(), chromium?.close()]);
  await shop?.close();
});

/** The same functions, run in one browser or the other. */
interface Screens {
  watch: () => Promise<void>;
  show: (links: string[]) => Promise<void>;
  measure: () => Promise<Measured>;
}

function differences(here: Measured, there: Measured) {
  const small = here.parts.filter(({ type = leastType }) => type < leastType);
  const faults = small.map(({ name, type }) => `${name}: letters of ${type}px`);
  for (const [place, part] of here.parts.entries()) {
    const other = there.parts[place];
    // From here on the two screens hold different things: there is nothing to compare.
    if (part.name !== other?.name) return [...faults, `${part.name} stands where Chromium has ${other?.name}`];
    for (const side of ["left", "width", "height"] as const) {
      if (Math.abs(part[side] - other[side]) <= tolerated[side]) continue;
      faults.push(`${part.name}: ${side} ${Math.round(part[side])}, in Chromium ${Math.round(other[side])}`);
    }
  }
  return faults;
}

/** Waits until a screen looks alike in both: what one of them still draws is no fault. Gives what stays, and what failed. */
async function compare(inWebKit: Screens, inChromium: Screens) {
  const failures: string[] = [];
  const start = Date.now();
  for (;;) {
    const [here, there] = await Promise.all([inWebKit.measure(), inChromium.measure()]);
    failures.push(...here.failures);
    const different = differences(here, there);
    if (!different.length || Date.now() - start > patience) return [...failures, ...different];
  }
}

test("every screen opens without a fault, and looks as in Chromium", async () => {
  const page = await newPhone(chromium, { userAgent: iPhone });
  // No iPhone has what leads to printers here: both browsers show the printers of the demonstration.
  await page.addInitScript(() => {
    for (const name of ["serial", "bluetooth"]) Object.defineProperty(navigator, name, { value: undefined });
  });
  await Promise.all([shop.signIn(page, "demo"), signIn(webkit, shop.address)]);
  const inWebKit: Screens = {
    watch: () => webkit.evaluate(watch),
    show: (links) => webkit.evaluate(show, links),
    measure: () => webkit.evaluate(measure),
  };
  const inChromium: Screens = {
    watch: () => page.evaluate(watch),
    show: (links) => page.evaluate(show, links),
    measure: () => page.evaluate(measure),
  };
  await Promise.all([inWebKit.watch(), inChromium.watch()]);
  const faults: string[] = [];
  for (const address of Object.keys(pages) as Address[]) {
    const links = wayTo(shop, address);
    await Promise.all([inWebKit.show(links), inChromium.show(links)]);
    for (const fault of await compare(inWebKit, inChromium)) faults.push(`${address}: ${fault}`);
  }
  expect(faults).toEqual([]);
}, 900_000);
