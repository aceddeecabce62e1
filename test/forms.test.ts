/*
 * Drives the forms of ./forms through one course in play: fill in, reload, have a save refused,
 * lose the reply to the next save, and save again or be told that it is stored. The screen is
 * compared as text by seen, the database by row counts, and the phone by the localStorage keys
 * that are left. play reads trade and withItems, which beforeAll fills after it has posted two
 * bills. The tests after it follow single drafts through a list, a photo and a change of date.
 */
import { fileURLToPath } from "node:url";
import { beforeAll, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import type { Address } from "../app/config/pages";
import { trader } from "./bills";
import { field, type } from "./billWords";
import { forms, type TriedForm } from "./forms";
import {
  address,
  answer,
  ask,
  holdBack,
  loseReply,
  meet,
  open,
  page,
  quiet,
  shop,
  hand,
  takePhone,
  tap,
  top,
  told,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });
const photo = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
let trade: ReturnType<typeof trader>;
let withItems: number;
beforeAll(async () => {
  trade = trader(shop.db, ask);
  shop.db.run("DELETE FROM setting");
  // The two bills are posted with auto_auditing on; it is off again before the forms are played.
  saveSettings(shop.db, { auto_auditing: "1" });
  const lines = [{ goods: trade.goods(), nums: 10, price: 10 }];
  for (const kind of ["purchase", "sale"] as const) await trade.post(kind, lines); // something is owed
  saveSettings(shop.db, { auto_auditing: "0" });
  // A goods with items, for the screens that open above the goods editor. An empty goods_item
  // would stop the run here.
  withItems = shop.db.get<{ goods: number }>("SELECT goods FROM goods_item LIMIT 1")!.goods;
});

/** Types into all fields and flips the first switch, as one touch: fifty forms take their time. */
async function enter({ fields = "input, textarea", taps = "[role=switch], [role=checkbox]" }: TriedForm) {
  // A real key press, unlike the click and the input events below, which a script makes and the
  // browser does not count as a person's doing.
  await page.keyboard.press("Shift");
  // An empty selector taps nothing, and a selector without a match is passed over.
  await top().evaluate((screen, tapped) => tapped && screen.querySelector<HTMLElement>(tapped)?.click(), taps);
  await top().evaluate((screen, typed) => {
    const found = [...(typed ? screen.querySelectorAll<HTMLInputElement>(typed) : [])];
    for (const [at, field] of found.entries()) {
      if (field.readOnly || field.disabled || !["text", "textarea"].includes(field.type)) continue;
      // The position counts skipped fields, too: the third field gets "4" if it has an input mode,
      // else "文字2".
      field.value = field.inputMode ? String(at + 2) : `文字${at}`;
      // Setting a value by script fires no event, so without this the form would not hear of the
      // text.
      field.dispatchEvent(new Event("input", { bubbles: true }));
    }
  }, fields);
  await quiet();
}
/** Everything on the screen that a person could have entered. A time that nobody has set goes on with the clock. */
async function seen() {
  // innerText holds neither what stands in fields nor the state of switches, so both are added.
  // Passwords are left out.
  const texts = await top().evaluate((screen) => [
    (screen as HTMLElement).innerText,
    ...[...screen.querySelectorAll<HTMLInputElement>("input:not([type=password]), textarea")].map(({ value }) => value),
    ...[...screen.querySelectorAll("[aria-checked]")].map((each) => each.getAttribute("aria-checked")),
  ]);
  // "2026-01-02 10:15" becomes "2026-01-02", so a minute that passes between two looks makes no
  // difference.
  return texts.map((text) => text?.replaceAll(/(\d{4}-\d\d-\d\d) \d\d:\d\d/g, "$1"));
}
async function reload() {
  const entered = await seen();
  await page.reload();
  await expect.poll(seen).toEqual(entered);
}
/** Back comes before the refusal: the form is still there, with all that was entered. */
async function refuseAfterBack(post: string, save: () => Promise<void>) {
  const entered = await seen();
  const refuse = await holdBack(post, "refuse");
  // Waiting starts before the save, else a quick request could slip by unnoticed. Once it is seen,
  // the save is under way and Back can overtake its answer.
  const saving = page.waitForRequest(`**/api/${post}`);
  await save();
  await saving;
  await page.goBack();
  refuse();
  await told("资料有误");
  await expect.poll(seen).toEqual(entered);
}
const kept = (link: string) =>
  page.evaluate((of) => Object.keys(localStorage).filter((key) => key.includes(`:${of}`)), link);
/** How many rows each table has. Whoever saves the same again is noted again, and a saved bill has its public page. */
const rows = () =>
  shop.db
    .all<{ name: string }>(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN ('log', 'share', 'sqlite_stat1')",
    )
    .map(({ name }) => [name, shop.db.get<{ nums: number }>(`SELECT count(*) AS nums FROM "${name}"`)!.nums]);

/**
 * A form without post ends after the reload. The others are saved until one save counts, and must
 * then leave neither a second row nor a draft.
 */
async function play(link: Address, form: TriedForm) {
  const { above, given, query = "", post } = form;
  await hand(given?.(trade) ?? {});
  if (above) {
    await open(`${above}?id=${withItems}`);
    await quiet();
  }
  await open(query ? `${link}?${query}` : link);
  await quiet();
  await enter(form);
  await reload();
  if (!post) return;
  /** At the foot, else beside the title. */
  const save = () => top().locator(".screen-foot .van-button--primary, .nav-word").last().tap();
  await refuseAfterBack(post, save);
  await meet(post, loseReply);
  await save();
  await told("您的网络开小差了");
  // Counted after the save whose reply was lost, so a repeat that books again shows as one row too
  // many.
  const stored = rows();
  if (form.asks) {
    await page.reload();
    await page.getByText("上次的内容已保存", { exact: true }).waitFor();
    await answer("确定");
    await quiet();
  } else {
    // The repeat comes from a freshly loaded page, so what marks it as the same save has to
    // outlive the reload.
    await reload();
    await save();
    if (form.stays) await told("成功");
    else await expect.poll(address).not.toBe(link);
  }
  expect(rows()).toEqual(stored);
  expect(await kept(link)).toEqual([]);
}

/** On one phone, for speed; after a fault the next form gets a fresh one. */
test("what is entered in any form outlives a reload and a refusal after Back, and is stored once although the reply was lost", async () => {
  // Faults are gathered instead of thrown, so one run names each form that fails.
  const faults: string[] = [];
  for (const [link, form] of Object.entries(forms) as [Address, TriedForm][]) {
    try {
      await play(link, form);
    } catch (error) {
      faults.push(`${link}: ${String(error)}`);
      await takePhone("demo");
    }
  }
  expect(faults).toEqual([]);
}, 900_000);

test("a list that a form has opened is loaded anew, and the pick comes to all that was typed", async () => {
  const level = trade.add("customer_class");
  const { name } = shop.db.get<{ name: string }>("SELECT name FROM customer_class WHERE id = ?", level)!;
  await open("/pagesSale/customer/customer");
  await type("名称", "青石超市");
  await field("分类").tap();
  await expect.poll(address).toBe("/pagesBase/customerClass/lists");
  // The reload also drops the form that waits below the list, so the typed name can come back only
  // from what the phone has kept.
  await page.reload();
  await top().locator(".record", { hasText: name }).first().tap();
  await expect.poll(address).toBe("/pagesSale/customer/customer");
  await expect
    .poll(() => Promise.all(["名称", "分类"].map((of) => field(of).inputValue())))
    .toEqual(["青石超市", name]);
});

test("a goods that was loaded anew keeps its photos when one is added", async () => {
  const { id, imgs } = shop.db.get<{ id: number; imgs: string }>(
    "SELECT id, imgs FROM goods WHERE imgs <> '' LIMIT 1",
  )!;
  await open(`/pagesMain/goods/goods?id=${id}`);
  await type("备注", "新包装");
  await page.reload();
  // The old photos must be back before one is added, since the save is to hold them all.
  await expect.poll(() => top().locator(".picture-look img").count()).toBe(imgs.split(",").length);
  const choice = page.waitForEvent("filechooser");
  await top().getByLabel("添加图片").tap();
  await (await choice).setFiles(photo);
  await tap("保存");
  await expect.poll(address).not.toBe("/pagesMain/goods/goods");
  const now = shop.db.get<{ imgs: string }>("SELECT imgs FROM goods WHERE id = ?", id)!.imgs.split(",");
  // Two photos before make three now. The next check asks for the old ones in any order.
  expect(now).toHaveLength(imgs.split(",").length + 1);
  expect(now).toEqual(expect.arrayContaining(imgs.split(",")));
});

// The first pattern changes each "time" in the draft, so the date still looks like the phone's own
// and gives way to today. The second spares the one right after "begun":{, so the two differ and
// the date counts as entered by hand.
test.each([
  { dated: "by the phone", pattern: '("time":")[\\d-]{10}', is: "today" },
  // What the phone had given it is kept beside, and stays.
  { dated: "by hand", pattern: '((?<!"begun":\\{)"time":")[\\d-]{10}', is: "2026-01-02" },
])("a new bill that was begun earlier and dated $dated is one of $is", async ({ pattern, is }) => {
  await open("/pagesSale/sale/sale");
  await quiet();
  const today = (await field("单据日期").inputValue()).slice(0, 10);
  await top().locator(".fold").first().tap();
  await type("单号", "送到后门");
  // An init script runs before the page's own scripts on the next load, so the draft is already
  // altered when the app reads it.
  await page.addInitScript((of) => {
    for (const [key, kept] of Object.entries(localStorage)) {
      // The pattern has a single group, so "$12026-01-02" means $1 followed by 2026-01-02, not
      // group 12.
      if (key.startsWith("draft:")) localStorage.setItem(key, kept.replace(new RegExp(of, "g"), "$12026-01-02"));
    }
  }, pattern);
  await page.reload();
  // The date is read only after the remark is back, since before that the form may still show a
  // fresh bill.
  await expect
    .poll(() =>
      top()
        .locator("textarea, input")
        .evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value).join()),
    )
    .toContain("送到后门");
  expect((await field("单据日期").inputValue()).slice(0, 10)).toBe(is === "today" ? today : is);
});
