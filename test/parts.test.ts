/*
 * Tries out single parts of the user interface, such as pictures, pickers, dialogs and dragging,
 * on the small parts application in a real browser. One server, one page host and one browser
 * serve all tests, while each test gets a new phone that is signed in before the page loads. The
 * parts report their results through heard() in the page, and the tests compare that list with
 * what was done by tap, key or mouse.
 */
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { thumbOf } from "../contract/picture";
import { launchBrowser } from "./browser";
import { newPhone } from "./newPhone";
import { serveParts, type Pages } from "./pages";
import { startServer } from "./server";
import { toldOn } from "./toasts";

/**
 * Lives in the page, so it can be called only inside page.evaluate.
 */
declare const heard: () => string[];

let browser: Browser;
let pages: Pages;
let server: Awaited<ReturnType<typeof startServer>>;
let token: string;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  const { info } = await server.call("/login/does", { username: "demo", password: "test-password" });
  ({ token } = info as { token: string });
  // Needs the server's address and so comes after it. Through the proxy the page reaches calls and
  // files under its own address.
  pages = await serveParts("parts-app", { "/api": server.address, "/files": server.address });
  browser = await launchBrowser();
});
afterAll(async () => {
  // The question marks matter when beforeAll failed halfway and some of these were never set.
  await browser?.close();
  await pages?.close();
  await server?.close();
});

beforeEach(async () => {
  page = await newPhone(browser);
  const faults: string[] = [];
  page.on("pageerror", (error) => faults.push(error.message));
  // Keys and token have to be in place before the application starts, so they go into an init
  // script ahead of goto.
  await page.addInitScript(
    ([keys, login]) => {
      Object.assign(window, { SERVER_CONFIG: keys });
      localStorage.setItem("token", JSON.stringify(login));
    },
    [server.keys, token] as const,
  );
  await page.goto(`${pages.address}#/pagesSale/customer/customer`);
  await expect.poll(() => page.title()).toBe("ready");
  // Vitest runs the returned function after the test. An uncaught error in the page thus fails a
  // test whose own checks all passed.
  return async () => {
    await page.context().close();
    expect(faults).toEqual([]);
  };
});

const told = () => page.evaluate(() => heard());

/** A picture as a camera takes it. */
const photo = async (width: number, height: number) => {
  // Drawn in the browser, which has the canvas. What follows the comma of the data link is the
  // JPEG in base64.
  const link = await page.evaluate(
    ([w, h]) => {
      const canvas = Object.assign(document.createElement("canvas"), { width: w, height: h });
      canvas.getContext("2d")!.fillRect(0, 0, w, h / 2);
      return canvas.toDataURL("image/jpeg");
    },
    [width, height] as const,
  );
  return { name: "photo.jpg", mimeType: "image/jpeg", buffer: Buffer.from(link.split(",")[1]!, "base64") };
};

const sizeOf = (address: string) =>
  page.evaluate(async (src) => {
    const picture = Object.assign(new Image(), { src });
    await picture.decode();
    return [picture.naturalWidth, picture.naturalHeight];
  }, address);

test("photos are made smaller, stored with a small version, shown in full size, and Back closes that", async () => {
  const chooser = page.waitForEvent("filechooser");
  await page.getByLabel("添加图片").tap();
  // Named and typed as a JPEG but holding text, so it can be turned away only by its content. Two
  // of the three files remain.
  const fake = { name: "page.jpg", mimeType: "image/jpeg", buffer: Buffer.from("<html>") };
  await (await chooser).setFiles([await photo(2000, 1000), fake, await photo(100, 50)]);
  await toldOn(page, "只能上传图片");
  let addresses: string[] = [];
  // The first thing told is a list of addresses joined by commas. Until it arrives the fallback is
  // an empty list, and polling goes on.
  await expect.poll(async () => (addresses = (await told())[0]?.split(",") ?? []).length).toBe(2);
  const [large = "", small = ""] = addresses;
  // The longer side is brought down to 1600, so 2000 × 1000 becomes 1600 × 800, and the small
  // version has 240 × 120. The 100 × 50 picture is not blown up.
  expect(await sizeOf(large)).toEqual([1600, 800]);
  expect(await sizeOf(thumbOf(large))).toEqual([240, 120]);
  expect(await sizeOf(thumbOf(small))).toEqual([100, 50]);

  await page.getByLabel("查看图片").first().tap();
  await page.locator(`.van-image-preview img[src="${large}"]`).waitFor();
  await page.goBack();
  await page.locator(".van-image-preview").waitFor({ state: "hidden" });
  // Back closed the picture only; the screen underneath is still the same.
  expect(new URL(page.url()).hash).toBe("#/pagesSale/customer/customer");
});

test("turning the month keeps the day, as far as the month has it", async () => {
  const field = page.locator(".van-field", { hasText: "日期" });
  await field.tap();
  // The second column is the month. The date starts at 2026-01-31, and as February 2026 has 28
  // days, the day moves to 28 while the time stays.
  await page.locator(".van-picker-column").nth(1).getByText("02").tap();
  await page.getByRole("button", { name: "确定" }).tap();
  await expect.poll(() => field.locator("input").inputValue()).toBe("2026-02-28 09:15");
});

/** A scanner that types like a keyboard. */
async function scan() {
  // The code contains a space and ends with Enter, the two keys that press a focused button, so a
  // scan could answer a question by accident.
  await page.keyboard.type("6901 2345");
  await page.keyboard.press("Enter");
}
// says is what must be told after the answer; tapped and entry are used only by the questions that
// have such fields.
test.each([
  { opener: "提问", answer: "确定", says: "true" },
  { opener: "提问", answer: "取消", says: "false" },
  { opener: "通知", answer: "确定", says: "true" },
  { opener: "选项", answer: "复制", says: "1" },
  { opener: "日期", answer: "确定", says: "2026-01-31 09:15" },
  { opener: "价格", tapped: "请输入价格", answer: "确定", says: "5" },
  { opener: "加积分", tapped: "请输入备注", entry: "请输入积分", answer: "确定", says: "3 " },
])("no scan answers $opener, only $answer does, by key too", async ({ opener, tapped, entry, answer, says }) => {
  await page.getByText(opener, { exact: true }).tap();
  const question = page.locator("[role=dialog]:visible, .van-action-sheet:visible");
  if (entry) await question.getByPlaceholder(entry).fill("3");
  if (tapped) await question.getByText(tapped, { exact: true }).tap();
  await scan();
  await scan();
  expect(await told()).toEqual([]);
  expect(await question.count()).toBe(1);
  const isReached = () => page.evaluate((wanted) => document.activeElement!.textContent!.trim() === wanted, answer);
  // Tab moves on until the wanted button has the focus, nine times at most, so a button out of
  // reach ends in a failed comparison and not in an endless loop.
  for (let keys = 0; keys < 9 && !(await isReached()); keys++) await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect.poll(told).toEqual([says]);
});

test("who opens a question by key does not answer it with the same key", async () => {
  const opener = page.getByRole("button", { name: "提问" });
  await opener.focus();
  // Leaving the button and coming back by key gives it the focus the way a keyboard user would.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.locator(".van-dialog").waitFor();
  await page.keyboard.press("Enter");
  expect(await told()).toEqual([]);
  await page.locator(".van-dialog").getByText("取消", { exact: true }).tap();
  await expect.poll(told).toEqual(["false"]);
});

test("what is typed into a prompt's own field counts with 确定, not with the Enter of a scanner", async () => {
  await page.locator(".van-field", { hasText: "价格" }).tap();
  // Typed without tapping the field inside the dialog, so it must have the focus already. The
  // price of 5 is replaced, as 12.5 comes out and not 512.5.
  await page.keyboard.type("12.5");
  await page.keyboard.press("Enter");
  expect(await told()).toEqual([]);
  await page.locator(".van-dialog").getByText("确定", { exact: true }).tap();
  await expect.poll(told).toEqual(["12.5"]);
});

test("a row is dragged by its handle, and the new order is told and stays", async () => {
  const rows = page.locator("#dragCon > *");
  const from = (await rows.nth(0).locator(".dragable").boundingBox())!;
  const to = (await rows.nth(2).boundingBox())!;
  await page.mouse.move(from.x + 5, from.y + 5);
  await page.mouse.down();
  // A short move first lets the drag begin; the second goes on to the lower edge of the third row,
  // which puts row 1 last.
  await page.mouse.move(from.x + 5, from.y + 30, { steps: 5 });
  await page.mouse.move(from.x + 5, to.y + to.height - 4, { steps: 10 });
  await page.mouse.up();
  await expect.poll(told).toEqual(["order 2,3,1"]);
  // Reads the rows from the page again, since telling the right order does not prove that the rows
  // stayed in it.
  expect(await rows.evaluateAll((all) => all.map((row) => (row as HTMLElement).dataset.id))).toEqual(["2", "3", "1"]);
});
