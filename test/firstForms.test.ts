/*
 * Checks that a phone draws its screens in their final places before the server replies. The tests
 * hold the replies back with holdAnswers, open a screen, wait for something that is drawn without
 * them, and then compare the screen before and after the release, mostly through standsStill. A
 * hold catches only requests made after it is set, so it has to be in place before the screen
 * opens.
 */
import { beforeAll, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { ask, open, page, quiet, shop, top, usePhone } from "./phone";
import { notePlaces } from "./whatIsSeen";

usePhone();
beforeAll(async () => {
  const cfg = JSON.stringify([{ field: "salesman", label: "业务员", show: 0 }]);
  expect(await ask("/fields_m/setCfg", { module: "sale", cfg })).toMatchObject({ state: "success" });
});

/** Every answer, or those of some paths, waits until the function that this gives is called. */
async function holdAnswers(paths = "**") {
  // A Promise runs its executor at once, so letGo is already the resolver when it is returned.
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  await page.route(`**/api/${paths}`, async (route) => {
    // One promise serves all requests of the pattern: early ones wait here, and those made after
    // the release pass without delay.
    await isFree;
    // The request goes on to handlers registered earlier. This fails if the page has gone
    // meanwhile, which must not fail the test.
    await route.fallback().catch(() => {});
  });
  return letGo;
}

/** What stands there while the answers are held back stands there afterwards, too. */
async function standsStill(answer: () => void) {
  const moved = await notePlaces(page);
  answer();
  await quiet();
  expect(await moved()).toEqual([]);
}

const forms = [
  "/pagesSale/sale/sale",
  "/pagesSale/reSale/reSale",
  "/pagesRoom/purchase/purchase",
  "/pagesRoom/rePurchase/rePurchase",
  "/pagesOther/sor/sor",
  "/pagesOther/bor/bor",
  "/pagesRoom/otPurchase/otPurchase",
  "/pagesRoom/otSale/otSale",
  "/pagesOther/allocation/allocation",
  "/pagesOther/packdis/packdis",
  "/pagesOther/roomCheck/roomCheck",
  "/pagesMain/goods/goods",
];

test.each([...forms.map((form) => [form, "several warehouses"]), ["/pagesSale/sale/sale", "one warehouse"]])(
  "late answers move nothing on the first %s of a phone whose company has %s",
  async (form, warehouses) => {
    shop.db.run("UPDATE warehouse SET is_stop = ? WHERE is_def = 0", warehouses === "one warehouse" ? 1 : 0);
    await shop.signIn(page, "demo");
    await quiet();
    const answer = await holdAnswers();
    await open(form);
    await top().locator(".van-cell").first().waitFor();
    await standsStill(answer);
  },
);

test("the first home page has its tutorials, and 财务 its 资金流水, before anything is answered", async () => {
  // Limited to index/ so that whatever else the sign-in asks for is still answered.
  const answerHome = await holdAnswers("index/*");
  await shop.signIn(page, "demo");
  await top().getByText("新手教程").waitFor();
  await standsStill(answerHome);
  const answer = await holdAnswers();
  await page.locator(".tab-bar").getByText("财务", { exact: true }).tap();
  await top().getByText("资金流水").waitFor();
  await standsStill(answer);
});

test("the sums of the stock have all their columns before anything is answered", async () => {
  saveSettings(shop.db, { enable_nums1: "1" });
  await shop.signIn(page, "demo");
  await quiet();
  const answer = await holdAnswers();
  await open("/pagesRoom/room/lists");
  const captions = () => top().locator(".stock-totals .note").allTextContents();
  const early = await captions();
  answer();
  await quiet();
  // Comparing the first caption with a literal keeps two equal but empty lists from passing.
  expect([early[0], await captions()]).toEqual(["可用副库存", early]);
});

test("the opening stock of a goods stays in sight while what stands above it comes", async () => {
  await shop.signIn(page, "demo");
  await quiet();
  const hidden = ["number", "spec", "class", "brand"].map((field) => ({ field, show: 0 }));
  const setFields = (show: number) =>
    ask("/fields_m/setCfg", { module: "goods", cfg: JSON.stringify(hidden.map((entry) => ({ ...entry, show }))) });
  await setFields(0);
  await open("/pagesMain/goods/goods"); // the phone now remembers a shorter form
  await quiet();
  // The server shows the four fields again while the phone remembers them as hidden, so their rows
  // come with the held answer.
  await setFields(1);
  const answer = await holdAnswers("fields_m/getCfg");
  await open("/pagesMain/goods/goods?id=1&toStartStock=1");
  await top().locator(".screen-foot").waitFor(); // the goods are there
  await top().getByText("期初库存").waitFor();
  await standsStill(answer);
  // Without this the test would pass even if the rows never came.
  await top().getByText("规格型号").first().waitFor({ state: "attached" });
});
