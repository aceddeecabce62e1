/*
 * Checks what screens show before a call is answered, after the answer and after its loss. Two
 * sets of phones share one browser, and open picks the set by the home page that a screen needs.
 * The tests run concurrently, so each opens its own screen and closes it. The longest path is
 * check, which goes on through loss and reload.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { blank, figures, stored, zeros, type AskingScreen } from "./askingScreens";
import { launchBrowser } from "./browser";
import { startPhones, type Phones } from "./unansweredPhones";
import { loadAgain, notePlaces, readScreen, type Shows } from "./whatIsSeen";

let browser: Browser;
let usual: Phones;
let withNewHome: Phones;
beforeAll(async () => {
  browser = await launchBrowser();
  [usual, withNewHome] = await Promise.all([startPhones(browser, {}), startPhones(browser, { isCanNewViewPro: "1" })]);
});
afterAll(async () => {
  // If beforeAll failed halfway, some of these are still undefined.
  await browser?.close();
  await Promise.all([usual?.close(), withNewHome?.close()]);
});
const open = (screen: AskingScreen) => (screen.isNewHome ? withNewHome : usual).open(screen);

async function check(screen: AskingScreen, shows: Shows) {
  const late = await open(screen);
  const before = await readScreen(late.page, shows);
  // Noted while the answer is still to come; any later, a jump that it causes would go unseen.
  const movedSince = await notePlaces(late.page);
  await late.settle("continue");
  const moved = await movedSince();
  const there = await readScreen(late.page, shows);
  await late.close();

  // A fresh opening, as the first one has its answer and can no longer lose it.
  const lost = await open(screen);
  await lost.settle("abort");
  const afterLoss = await readScreen(lost.page, shows);
  await lost.settle("continue");
  await loadAgain(lost.page, () => lost.settle("continue"));
  const again = await readScreen(lost.page, shows);
  await lost.close();

  // One comparison, so that a failure shows all six findings together. Figures need not say that
  // they load, hence their fixed true. A reload may add lines, but must not lack one that the
  // first answer brought.
  expect({
    "shown before the answer": before.untrue,
    "says that it loads": before.isLoading || shows === "figures",
    "moved by the answer": moved,
    "shown after a loss": afterLoss.untrue,
    "says that it was lost": afterLoss.hasFailed,
    "not loaded again": there.lines.filter((line) => !again.lines.includes(line)),
  }).toEqual({
    "shown before the answer": [],
    "says that it loads": true,
    "moved by the answer": [],
    "shown after a loss": [],
    "says that it was lost": true,
    "not loaded again": [],
  });
}

test.concurrent.each(figures)("$name: no figure before the server has told it", (screen) => check(screen, "figures"));

test.concurrent.each(stored)("$name: nothing before all of it is there", (screen) => check(screen, "stored"));

test.concurrent.each(blank)("$name: a late answer moves nothing", async (screen) => {
  const { page, settle, close } = await open(screen);
  const movedSince = await notePlaces(page);
  await settle("continue");
  const moved = await movedSince();
  await close();
  expect(moved).toEqual([]);
});

test.concurrent.each(zeros)("$name: $reads, answered or not", async (screen) => {
  const { page, settle, close } = await open(screen);
  const before = await readScreen(page, "figures");
  await settle("continue");
  const after = await readScreen(page, "figures");
  await close();
  // The zeros have to stand there before the answer, too.
  expect(before.lines.join(" ")).toContain(screen.reads);
  expect(after.lines.join(" ")).toContain(screen.reads);
});
