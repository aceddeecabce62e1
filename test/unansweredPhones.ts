/*
 * Opens screens on phones whose calls to the server hang until the caller lets them through or
 * cuts them off, so that a screen can be seen while it waits. One sign-in is made, and its storage
 * is copied to every phone. Opening a screen resets that storage, makes the fate of calls
 * undecided, and returns once the expected request is out. The caller then settles the fate and
 * closes the screen, which frees the phone for the next one.
 */
import type { Browser, Page } from "playwright-core";
import { billKinds } from "../contract/bills";
import type { AskingScreen } from "./askingScreens";
import { followCalls, newPhone } from "./newPhone";
import { startShop, type Shop } from "./shop";

/** It asks the server for nothing. */
const quietScreen = "/pages/nav/my";
type Fate = "continue" | "abort";

/** "?id={sale}" → "?id=2" */
export const fill = ({ db }: Shop, link: string) =>
  link.replace(/\{(\w+)\}/g, (_, name: string) => {
    // A kind of bill picks the lowest id among the bills of that kind; any other name is read as a
    // table. Where nothing is stored, `min` still gives a row, and the link gets the word "null".
    const [table, where] = name in billKinds ? ["bill", `kind = '${name}'`] : [name, "1"];
    return String(db.get<{ id: number }>(`SELECT min(id) AS id FROM ${table} WHERE ${where}`)!.id);
  });

async function show(page: Page, link: string) {
  await page.evaluate((to) => {
    location.hash = to;
  }, link);
  await page.locator(`.layer:not(.below)[data-address="${link.split("?")[0]}"]`).waitFor();
}

/** Phones of one shop, on which somebody has just signed in. Each is used again once its screen was closed. */
export async function startPhones(browser: Browser, features: Parameters<Shop["saveCompany"]>[0]) {
  const shop = await startShop();
  shop.saveCompany(features);

  // Home, which comes first, gets no figures: the phone would remember them.
  const first = await newPhone(browser);
  const settled = followCalls(first);
  await first.route(/\/api\/index\/(count|capital|chartInOutNew)$/, (route) => route.abort());
  await shop.signIn(first, "demo");
  await settled();
  const storageState = await first.context().storageState();
  await first.context().close();
  const memory = storageState.origins[0]!.localStorage;

  async function take() {
    const page = await newPhone(browser, { storageState, reducedMotion: "reduce" });
    const quiet = followCalls(page);
    const phone = { page, quiet, fate: Promise.resolve<Fate>("continue") };
    // The fate is read anew for each call, so replacing it on the phone governs the calls that
    // come later. Its value is the name of the route's method to run.
    await page.route("**/api/**", async (route) => route[await phone.fate]().catch(() => {}));
    await page.goto(`${shop.address}/#${quietScreen}`);
    await quiet();
    return phone;
  }
  const idle: Awaited<ReturnType<typeof take>>[] = [];

  return {
    close: () => shop.close(),
    /** The calls of the screen wait until `settle` tells what becomes of them, and of those that follow. */
    async open({ link, asks, remembers = {} }: AskingScreen) {
      const phone = idle.pop() ?? (await take());
      const { page, quiet } = phone;
      const remembered = Object.entries(remembers).map(([name, value]) => ({ name, value: JSON.stringify(value) }));
      await page.evaluate(
        (entries) => {
          // A phone used before may have stored things of its last screen. The entries are written
          // in order, so what this screen remembers wins over the sign-in's entry of the same
          // name.
          localStorage.clear();
          for (const { name, value } of entries) localStorage.setItem(name, value);
        },
        [...memory, ...remembered],
      );
      let decide!: (fate: Fate) => void;
      phone.fate = new Promise((done) => (decide = done));
      // Listening starts before the screen is shown; otherwise a quick request could pass
      // unnoticed and the wait would never end.
      const asked = page.waitForRequest(`**/api/${asks}`);
      await show(page, fill(shop, link));
      await asked;
      // The second frame begins after the first has been drawn, so the waiting state is on the
      // screen by then.
      await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
      return {
        page,
        async settle(fate: Fate) {
          decide(fate);
          phone.fate = Promise.resolve(fate);
          await quiet();
        },
        async close() {
          await show(page, quietScreen);
          await quiet();
          // Only now, when its calls are over, may the phone be used again: a late one would fall
          // under the next screen's fate.
          idle.push(phone);
        },
      };
    },
  };
}
export type Phones = Awaited<ReturnType<typeof startPhones>>;
