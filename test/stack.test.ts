/*
 * Runs the screen stack of a small test application in a real browser and compares the stack, the
 * address hash and the browser's history after pushes, Backs, reloads and failed fetches. One
 * browser and one server of pages last for all tests, while page is replaced before each.
 * Functions passed to page.evaluate run in the browser, where stack, log and network are globals
 * of the page; values from here must be handed over as arguments.
 */
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Address } from "../app/config/pages";
import type { stack as Stack } from "../app/platform/screens";
import { doubleTap, launchBrowser } from "./browser";
import { newPhone } from "./newPhone";
import { serveParts, type Pages } from "./pages";
import { pullDown } from "./pullDown";

declare const stack: typeof Stack;
declare const log: string[];
interface Network {
  delay?: number;
  isHeld?: boolean;
  lost?: boolean;
}
declare const network: Network;
/**
 * Put on globalThis by the test of a held fetch, so that a later evaluate can wait for the same
 * push.
 */
declare const fetched: Promise<unknown>;

const a: Address = "/pagesSale/customer/lists";
const b: Address = "/pagesSale/customer/customer";
const home: Address = "/pages/index/index";
const sale: Address = "/pages/nav/sale";
const sales: Address = "/pagesSale/sale/lists";

let browser: Browser;
let pages: Pages;
let page: Page;

beforeAll(async () => {
  pages = await serveParts("stack-app");
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  await pages?.close();
});

beforeEach(async () => {
  page = await newPhone(browser);
  const faults: string[] = [];
  page.on("pageerror", (error) => faults.push(error.message));
  await page.goto(pages.address);
  await ready();
  // Vitest calls the returned function after the test. The faults are compared there, so an
  // uncaught error in the page fails the test even when its own expectations held.
  return async () => {
    await page.context().close();
    expect(faults).toEqual([]);
  };
});

const ready = () => expect.poll(() => page.title()).toBe("ready");
const screens = () =>
  page.evaluate(() => stack.view.screens.map(({ address, query }) => (query.id ? `${address}?${query.id}` : address)));
const hash = () => new URL(page.url()).hash.slice(1);
const top = (selector: string) => page.locator(`.layer:not(.below) ${selector}`);
/**
 * splice empties the log as it reads it, so a call gives only the events since the one before.
 */
const heard = () => page.evaluate(() => log.splice(0));

/** Also for the page that a reload brings. */
const setNetwork = (now: Network) =>
  page.evaluate((given) => sessionStorage.setItem("network", JSON.stringify(Object.assign(network, given))), now);

test("push, back, replace: history, state and scroll position follow the stack", async () => {
  await top(".screen-body").evaluate((body) => {
    body.scrollTop = 900;
  });
  await page.evaluate((to) => stack.push(to, { id: "1", name: "A&B=C+D" }), a);
  // The signs &, = and + inside a value are escaped, or they would be read as parts of the query;
  // the next line checks that they come back whole.
  expect(hash()).toBe(`${a}?id=1&name=A%26B%3DC%2BD`);
  expect(await page.evaluate(() => stack.top()!.query.name)).toBe("A&B=C+D");
  await top("input").fill("first");
  await page.evaluate((to) => stack.push(to, { id: "1" }), a);
  expect(await top("input").inputValue()).toBe("");

  await page.goBack();
  await expect.poll(screens).toEqual([home, `${a}?1`]);
  expect(await top("input").inputValue()).toBe("first");
  await page.goForward();
  await expect.poll(screens).toEqual([home, `${a}?1`, `${a}?1`]);
  await page.evaluate((to) => stack.replace(to, { id: 2 }), b);
  expect(await screens()).toEqual([home, `${a}?1`, `${b}?2`]);
  expect(hash()).toBe(`${b}?id=2`);

  await page.evaluate(() => stack.back(2));
  expect(await screens()).toEqual([home]);
  expect(await top(".screen-body").evaluate((body) => body.scrollTop)).toBe(900);
  expect(hash()).toBe(home);
});

test("what is asked at once happens in order; a double tap opens one screen", async () => {
  // The four calls are made without waiting for one another. The second push of a is dropped as
  // the other half of a double tap, back takes away the first, and b lands on home; had both
  // pushes counted, a would still lie under b.
  await page.evaluate(
    ({ to, next }) => Promise.all([stack.push(to), stack.push(to), stack.back(), stack.push(next, { id: 3 })]),
    { to: a, next: b },
  );
  expect(await screens()).toEqual([home, `${b}?3`]);
  expect(hash()).toBe(`${b}?id=3`);
});

test("screens are told when they are shown, hidden and left", async () => {
  await heard();
  await page.evaluate((to) => stack.push(to, { id: 1 }), a);
  await page.evaluate((to) => stack.push(to, { id: 2 }), b);
  await page.evaluate(() => stack.back());
  await page.evaluate((to) => stack.replace(to, { id: 3 }), b);
  // Home has no id, so its entry ends in a space. A screen that is left gives unload without hide,
  // and the old one is told before the new: back from 2 gives unload 2, show 1, and replace gives
  // unload 1, show 3.
  expect(await heard()).toEqual(["hide ", "show 1", "hide 1", "show 2", "unload 2", "show 1", "unload 1", "show 3"]);
});

test("a screen with a fault in its code is left as any other", async () => {
  await page.evaluate((to) => stack.push(to), a);
  // The screen throws in its onShow. The push must still end with the address in place, and the
  // error must not surface as a pageerror, which would fail the test when the page is closed.
  await page.evaluate((to) => stack.push(to, { id: "faulty" }), b);
  expect(hash()).toBe(`${b}?id=faulty`);
  await page.evaluate(() => stack.back());
  expect([await screens(), hash()]).toEqual([[home, a], a]);
});

test("Back while a screen is being fetched stays on the one below it", async () => {
  await page.evaluate((to) => stack.push(to), a);
  await page.evaluate((to) => {
    network.isHeld = true;
    // The promise is stored and not returned: evaluate waits for a returned promise, and this one
    // cannot end while the network is held.
    Object.assign(globalThis, { fetched: stack.push(to) });
  }, b);
  await page.goBack();
  await page.evaluate(() => {
    network.isHeld = false;
    return fetched;
  });
  expect([await screens(), hash()]).toEqual([[home, a], a]);
  await page.evaluate((to) => stack.push(to), b);
  await page.goBack();
  await expect.poll(screens).toEqual([home, a]);
  await page.goBack();
  await expect.poll(screens).toEqual([home]);
});

test("a screen that cannot be fetched leaves all as it is, however it was asked for", async () => {
  await page.evaluate((to) => stack.push(to), a);
  await page.evaluate(() => {
    network.lost = true;
  });
  // These three calls fail inside the stack; the typed hash below has already changed the address,
  // so there the stack must put the old one back.
  await page.evaluate((to) => Promise.all([stack.push(to), stack.replace(to), stack.relaunch(to)]), b);
  await page.evaluate((to) => {
    location.hash = to;
  }, b);
  await expect.poll(hash).toBe(a);
  expect(await screens()).toEqual([home, a]);
  await page.goBack();
  await expect.poll(screens).toEqual([home]);
});

test("a double tap on the arrow leaves one screen", async () => {
  await page.evaluate((to) => stack.push(to), a);
  await page.evaluate((to) => stack.push(to), b);
  await page.evaluate(() => Promise.all([stack.back(), stack.back()]));
  expect(await screens()).toEqual([home, a]);
  await page.evaluate(() => stack.back());
  expect(await screens()).toEqual([home]);
});

test("a double tap does not reach the screen that its first half has brought up", async () => {
  await page.evaluate((to) => stack.push(to), a);
  // The first tap goes back, so the second would fall on home's button. If it counted, that button
  // would read open.
  await top("button").evaluate((button) => button.addEventListener("click", () => void stack.back()));
  await doubleTap(top("button"));
  await expect.poll(screens).toEqual([home]);
  expect(await top("button").textContent()).toBe("closed");
  await top("button").click();
  expect(await top("button").textContent()).toBe("open");
});

test("Back closes what is open before it leaves the screen", async () => {
  await page.evaluate((to) => stack.push(to), a);
  await top("button").tap();
  await page.goBack();
  await expect.poll(() => top("button").textContent()).toBe("closed");
  expect(await screens()).toEqual([home, a]);
  expect(hash()).toBe(a);
  await page.goBack();
  await expect.poll(screens).toEqual([home]);
});

test("Back closes what is open on the first screen, too, and then leaves the application", async () => {
  await top("button").tap();
  await page.goBack();
  await expect.poll(() => top("button").textContent()).toBe("closed");
  expect(hash()).toBe(home);
  await page.goBack();
  await expect.poll(() => page.url()).toBe("about:blank");
});

test("tabs keep their state; relaunch drops everything", async () => {
  await top("input").fill("kept");
  await page.evaluate((to) => stack.switchTab(to), sale);
  await page.evaluate((to) => stack.push(to), a);
  // This drops a, which lay on the sale tab, but home's own screen was kept with its input.
  await page.evaluate((to) => stack.switchTab(to), home);
  expect(await screens()).toEqual([home]);
  expect(await top("input").inputValue()).toBe("kept");
  await page.evaluate((to) => stack.relaunch(to), b);
  expect(await page.locator(".layer").count()).toBe(1);
  // relaunch has left b alone, with nothing under it, so back has to build home anew; hence the
  // empty input.
  await page.evaluate(() => stack.back());
  expect(await screens()).toEqual([home]);
  expect(await top("input").inputValue()).toBe("");
});

test("a reload rebuilds the top screen; Back then opens the lower addresses afresh", async () => {
  await page.evaluate((to) => stack.push(to, { id: 1 }), a);
  await page.evaluate((to) => stack.push(to, { id: 2 }), b);
  await page.reload();
  await ready();
  expect(await screens()).toEqual([`${b}?2`]);
  await top("button").tap(); // what is open holds up a person's Back, not the screen's own
  await page.evaluate(() => stack.back());
  await expect.poll(screens).toEqual([`${a}?1`]);
  await page.goBack();
  await expect.poll(screens).toEqual([home]);
});

test("a screen goes back past others that a reload has closed", async () => {
  for (const id of [1, 2, 3]) await page.evaluate(([to, id]) => stack.push(to, { id }), [a, id] as const);
  await page.reload();
  await ready();
  await page.evaluate((to) => stack.push(to, { id: 4 }), b);
  // The history holds home, 1, 2, 3 and 4, but after the reload only 3 and 4 have screens. Two
  // steps back from 4 therefore reach an address whose screen has to be built.
  await page.evaluate(() => stack.back(2));
  await expect.poll(screens).toEqual([`${a}?2`]);
  await page.evaluate(() => stack.back(2));
  await expect.poll(screens).toEqual([home]);
});

/** What a person does on [home, a, b] while screens are held up, and where that leads. */
const hurries: [string, () => Promise<unknown>, Address[]][] = [
  ["Back during a reload", () => page.goBack(), [home, a]],
  ["Back twice during a reload", () => page.goBack().then(() => page.goBack()), [home]],
  ["Back and Forward during a reload", () => page.goBack().then(() => page.goForward()), [home, a, b]],
  ["Back while another takes its place", () => swap("replace"), [home, a, sales]],
  ["Back while all are closed", () => swap("relaunch"), [sales]],
  ["Back while one is opened, and again", () => swap("push").then(backAgain), [home, a]],
];
async function swap(how: "push" | "replace" | "relaunch") {
  // void keeps evaluate from waiting for the change, which cannot end while screens are held up;
  // Back has to come in the middle of it.
  await page.evaluate(([how, to]) => void stack[how](to), [how, sales] as const);
  await page.goBack();
}
async function backAgain() {
  await expect.poll(hash).toBe(b);
  await page.goBack();
}

test.each(hurries)("%s: every address stays with its screen", async (name, hurry, trail) => {
  for (const to of [a, b]) await page.evaluate((to) => stack.push(to), to);
  await setNetwork({ isHeld: true });
  if (name.endsWith("reload")) await page.reload();
  await hurry();
  await setNetwork({ isHeld: false });
  const seen = async () => [await page.evaluate(() => [stack.trail(), stack.top()?.address]), hash()];
  // Walks down what is left: after [home, a] is confirmed, one Back must lead to [home]. A history
  // entry too many or too few would show in one of these steps.
  for (let left = trail; left.length; left = left.slice(0, -1)) {
    await expect.poll(seen).toEqual([[left, left.at(-1)], left.at(-1)]);
    if (left.length > 1) await page.goBack();
  }
});

test("a first screen that could not be fetched is asked for again by a tap", async () => {
  await page.evaluate((to) => stack.push(to), a);
  await setNetwork({ lost: true });
  await page.reload();
  await ready();
  expect(await screens()).toEqual([]);
  await setNetwork({ lost: false });
  await page.touchscreen.tap(200, 400);
  await expect.poll(screens).toEqual([a]);
  await page.goBack();
  await expect.poll(screens).toEqual([home]);
});

test("a typed address opens its screen, one that names none the home page", async () => {
  await page.evaluate((to) => {
    // A lone % is no valid escape and makes decodeURIComponent throw; the value must still come
    // through as typed.
    location.hash = `${to}?id=7&code=100%`;
  }, a);
  await expect.poll(screens).toEqual([home, `${a}?7`]);
  expect(await page.evaluate(() => stack.top()!.query.code)).toBe("100%");
  await page.evaluate(() => {
    location.hash = "/nowhere";
  });
  await expect.poll(screens).toEqual([home]);
});

test("the end of a screen and a pull at its top are told once", async () => {
  await page.evaluate((to) => stack.push(to, { id: 1 }), a);
  await heard();
  await top(".screen-body").evaluate(async (body) => {
    for (const place of [body.scrollHeight, 1000, body.scrollHeight]) {
      // Each scroll event is awaited before the next jump; otherwise the browser could merge the
      // jumps and the second arrival at the end would be lost. The end is reached twice, so two
      // entries are due.
      const heard = new Promise((done) => body.addEventListener("scroll", done, { once: true }));
      body.scrollTop = place;
      await heard;
    }
    body.scrollTop = 0;
  });
  expect(await heard()).toEqual(["bottom 1", "bottom 1"]);

  await pullDown(page, 330);
  await pullDown(page, 500);
  expect(await heard()).toEqual(["pull 1"]);
});
