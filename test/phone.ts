import type { Browser, BrowserContextOptions, Page, Route } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect } from "vitest";
import { launchBrowser } from "./browser";
import type { Ask } from "./client";
import { followCalls, newPhone } from "./newPhone";
import { startShop, type Shop } from "./shop";
import { toldOn } from "./toasts";

/** One shop serves all tests of a file; each test has a phone of its own. */
export let shop: Shop;
/** Speaks to the server as the shop's owner. */
export let ask: Ask;
export let page: Page;
let browser: Browser;
/** What the application has posted in this test. */
export let posted: { path: string; form: Record<string, string> }[];
/** Waits until the page has all its answers and asks for nothing more, however slow the machine is. */
export let quiet: () => Promise<void>;
/** What the page wanted and its policy forbids. */
let forbidden: string[] = [];

/** Puts a phone that remembers nothing in place of the one before. */
export async function takePhone(user?: string, options?: BrowserContextOptions) {
  await page?.context().close();
  page = await newPhone(browser, options);
  posted = [];
  quiet = followCalls(page);
  page.on("console", (message) => {
    if (message.text().includes("Content Security Policy")) forbidden.push(message.text());
  });
  page.on("request", (request) => {
    if (request.method() !== "POST") return;
    const form = Object.fromEntries(new URLSearchParams(request.postData() ?? ""));
    posted.push({ path: new URL(request.url()).pathname.replace("/api", ""), form });
  });
  if (user) await shop.signIn(page, user);
}

interface PhoneOptions {
  /** Who is signed in when a test begins. */
  user?: string;
  browser?: BrowserContextOptions;
  /** Once the phone of a test is put away. */
  after?: () => Promise<void>;
}

export function usePhone({ user, browser: options, after }: PhoneOptions = {}) {
  beforeAll(async () => {
    [browser, shop] = await Promise.all([launchBrowser(), startShop()]);
    ask = await shop.login();
  });
  afterAll(async () => {
    await browser?.close();
    await shop?.close();
  });
  beforeEach(async () => {
    forbidden = [];
    await takePhone(user, options);
    return async () => {
      await page.context().close();
      expect(forbidden).toEqual([]);
      await after?.();
    };
  });
}

/** The screen that is seen. */
export const top = () => page.locator(".layer:not(.below)");
export const address = () => top().getAttribute("data-address");
export const tap = (text: string) => top().getByText(text, { exact: true }).first().tap();
export const answer = (name: string) => page.locator(".van-dialog").getByText(name, { exact: true }).tap();
export const told = (text: string) => toldOn(page, text);

/** To a screen that may lead on to another one at once. */
export const go = (link: string) =>
  page.evaluate((to) => {
    location.hash = to;
  }, link);
export async function open(link: string) {
  await go(link);
  await expect.poll(address).toBe(link.split("?")[0]);
}

/**
 * Deals with the next calls of this path. The route stays afterwards: taking one away while other requests are under
 * way can leave one of those without an answer.
 */
export async function meet(path: string, deal: (route: Route) => Promise<unknown>, times = 1) {
  let left = times;
  await page.route(`**/api/${path}`, (route) => (left-- > 0 ? deal(route) : route.fallback()));
}
/** The server has it, the phone never hears so. */
export async function loseReply(route: Route) {
  await route.fetch();
  await route.abort();
}
const ends = {
  continue: (route: Route) => route.continue(),
  abort: (route: Route) => route.abort(),
  lose: loseReply,
  refuse: (route: Route) => route.fulfill({ json: { state: "error", info: "资料有误" } }),
};
/**
 * The next call of this path arrives, fails, loses its reply or is refused ("资料有误") when the function that this gives
 * is called.
 */
export async function holdBack(path: string, end: keyof typeof ends = "continue") {
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  await meet(path, async (route) => {
    await isFree;
    await ends[end](route).catch(() => {});
  });
  return letGo;
}

/** The forms that went to one path of the server. */
export const sent = (path: string) => posted.filter((post) => post.path === path).map(({ form }) => form);

export const stored = (key: string) => page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? "null"), key);
export const store = (entries: Record<string, unknown>) =>
  page.evaluate((all) => {
    for (const [key, entry] of Object.entries(all)) localStorage.setItem(key, JSON.stringify(entry));
  }, entries);
/** What one screen has left for another. */
export const handed = (key: string) =>
  page.evaluate((name) => JSON.parse(sessionStorage.getItem(`handed:${name}`) ?? "{}").value ?? null, key);
/** Leaves it for whichever screen asks first, or for the `owner`, by the ids of two screens. */
export const hand = (entries: Record<string, unknown>, owner?: { asker: number; giver: number }) =>
  page.evaluate(
    ([all, of]) => {
      for (const [key, value] of Object.entries(all))
        sessionStorage.setItem(`handed:${key}`, JSON.stringify({ value, owner: of }));
    },
    [entries, owner] as const,
  );
/** Changes the settings that the phone knows of its company, once the server has said what they are. */
export async function knowSettings(changes: Record<string, string>) {
  await quiet();
  await store({ sysCfg: { ...((await stored("sysCfg")) as object), ...changes } });
}
