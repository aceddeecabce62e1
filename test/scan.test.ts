/*
 * Tests scanning by camera, photo and handheld scanner in a browser whose camera, sound and
 * permissions are played by a script. `open` installs that script and the scanner's settings
 * before the page loads, then waits for the title "ready". From there a test acts by taps or
 * through `stack` and `emitBroadcast`, and reads the results from `log`, `sounds` and `tracks` in
 * the page. `log` keeps its entries in the order of arrival, so one list shows who got a code and
 * how often.
 */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { emitBroadcast as Emit } from "../app/platform/broadcast";
import type { stack as Stack } from "../app/platform/screens";
import { choosePhoto, launchBrowser } from "./browser";
import { newPhone } from "./newPhone";
import { serveParts, type Pages } from "./pages";
import { toldOn } from "./toasts";

/**
 * These five exist only in the page and can be used only inside functions given to
 * `page.evaluate`.
 */
declare const stack: typeof Stack;
declare const emitBroadcast: typeof Emit;
declare const log: string[];
declare const sounds: string[];
declare const tracks: MediaStreamTrack[];

const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
const qr = fileURLToPath(new URL("./pictures/qr.png", import.meta.url));
const noCode = fileURLToPath(new URL("../app/public/static/images/logo.png", import.meta.url));
const qrText = "登录码 https://example.com/a?b=c+d";

let browser: Browser;
let pages: Pages;
let page: Page;

beforeAll(async () => {
  pages = await serveParts("scan-app");
  browser = await launchBrowser();
});
afterAll(async () => {
  // If starting up failed, one of these was never set, and closing must not hide the first error.
  await browser?.close();
  await pages?.close();
});
// Every test gets a new context, so stored settings and played devices do not pass from one to the
// next.
afterEach(() => page?.context().close());

interface Phone {
  /** What the camera looks at; without it there is no camera. */
  picture?: string;
  permission?: PermissionState;
}

/** Runs in the page. The picture lies a little askew, as in a hand. */
function playPhone({ picture, permission }: Phone) {
  const sounds: string[] = [];
  const tracks: MediaStreamTrack[] = [];
  Object.assign(globalThis, { sounds, tracks });
  globalThis.Audio = class {
    constructor(private file: string) {}
    /**
     * Keeps the file's name without its path: "a/b/scanSuc.mp3" is noted as "scanSuc.mp3".
     */
    play = async () => void sounds.push(this.file.replace(/.*\//, ""));
  } as unknown as typeof Audio;
  navigator.permissions.query = async () => ({ state: permission }) as PermissionStatus;

  async function getUserMedia() {
    // The error that browsers give when no camera is found.
    if (!picture) throw new DOMException("", "NotFoundError");
    const image = Object.assign(new Image(), { src: picture });
    await image.decode();
    const canvas = Object.assign(document.createElement("canvas"), { width: 720, height: 1280 });
    const pen = canvas.getContext("2d")!;
    // A canvas stream gives a new frame only when the canvas is painted, so the still picture is
    // drawn again every 50 ms.
    setInterval(() => {
      // Without this the shift and the turn would add up with each frame, and the picture would
      // wander out of view.
      pen.resetTransform();
      pen.fillStyle = "#bbb";
      pen.fillRect(0, 0, 720, 1280);
      pen.translate(360, 560);
      pen.rotate(0.1);
      pen.drawImage(image, -image.width / 2, -image.height / 2);
    }, 50);
    const stream = canvas.captureStream();
    // Kept so that a test can see afterwards whether the camera was let go.
    tracks.push(...stream.getTracks());
    return stream;
  }
  // `mediaDevices` has no setter, so a plain assignment would not replace it.
  Object.defineProperty(navigator, "mediaDevices", { value: { getUserMedia } });
}

async function open({ picture, permission = "granted" }: Phone = {}, system = "Android 14; K") {
  page = await newPhone(browser, { userAgent: `Mozilla/5.0 (Linux; ${system}) Chrome/147.0 Mobile` });
  // The picture goes along as data, because the page cannot read the test's files, and loading it
  // needs no network.
  const link = picture && `data:image/png;base64,${readFileSync(picture, "base64")}`;
  // The function is sent to the page as text, so it can use only its argument and what the page
  // itself offers.
  await page.addInitScript(playPhone, { picture: link, permission });
  await page.addInitScript(() => {
    const scanner = { pdaOpen: "true", pdaAction: "scan.result", pdaLabel: "code" };
    // Stored as JSON, so the text true is kept with its quotation marks.
    for (const [key, value] of Object.entries(scanner)) localStorage.setItem(key, JSON.stringify(value));
  });
  await page.goto(pages.address);
  await expect.poll(() => page.title()).toBe("ready");
}

/**
 * Screens further down the stack keep their buttons, so the search is limited to the layer on top.
 */
const scan = () => page.locator(".layer:not(.below)").getByText("scan").tap();
const view = () => page.getByRole("dialog", { name: "扫码" });
const scanned = () => page.evaluate(() => log);
const heard = () => page.evaluate(() => sounds);
const failed = () => toldOn(page, "未识别到条码信息");

test.each([
  [ean, "6901234567892"],
  [qr, qrText],
])("reads %s before the camera, offline, and lets the camera go", async (picture, text) => {
  await open({ picture });
  const own = pages.address;
  const foreign: string[] = [];
  page.on("request", (request) => {
    const link = request.url();
    if (link.startsWith("http") && !link.startsWith(own)) foreign.push(link);
  });
  await scan();
  await expect.poll(scanned).toEqual([text]);
  expect(await heard()).toEqual(["scanSuc.mp3"]);
  expect(await view().count()).toBe(0);
  // There is exactly one track, and it has been stopped.
  expect(await page.evaluate(() => tracks.map(({ readyState }) => readyState))).toEqual(["ended"]);
  expect(foreign).toEqual([]);
});

test("without a camera a photo is read, and one that shows no code is told", async () => {
  await open();
  for (const picture of [qr, noCode]) {
    await choosePhoto(page, picture, scan);
    await view().waitFor({ state: "detached" });
  }
  await failed();
  // A scan without a result gives undefined, which the screen logs as text.
  expect(await scanned()).toEqual([qrText, "undefined"]);
  expect(await heard()).toEqual(["scanSuc.mp3", "scanErr.mp3"]);
});

test("Back closes the scanner and not the screen; the camera goes with it", async () => {
  // The picture holds no code, so the scanner stays open until Back is pressed.
  await open({ picture: noCode });
  await page.evaluate(() => stack.push("/pagesSale/customer/lists", { id: "second" }));
  await scan();
  // Back has to come after the camera has started, or there would be no track whose end could be
  // checked.
  await expect.poll(() => page.evaluate(() => tracks.length)).toBe(1);
  await page.goBack();
  await failed();
  expect(await scanned()).toEqual(["undefined"]);
  // Two screens remain, the first and the second, so Back was used up by the scanner.
  await expect
    .poll(() => page.evaluate(() => [stack.view.screens.length, tracks[0]!.readyState]))
    .toEqual([2, "ended"]);
});

test("Android explains the camera before the phone asks; a refusal ends without a sound", async () => {
  await open({ picture: ean, permission: "prompt" });
  await scan();
  await page.getByText("请问您确认进行授权吗？").waitFor();
  await page.getByRole("button", { name: "取消" }).tap();
  await expect.poll(scanned).toEqual(["undefined"]);
  // No track means that the camera was not even asked for after the refusal.
  expect([await heard(), await page.evaluate(() => tracks.length)]).toEqual([[], 0]);
  await scan();
  await page.getByRole("button", { name: "确定" }).tap();
  await expect.poll(scanned).toEqual(["undefined", "6901234567892"]);
});

test("a code of the handheld scanner reaches the screen on top only, once", async () => {
  await open();
  const send = (code: string, action = "scan.result") =>
    page.evaluate(([to, text]) => emitBroadcast(to!, { code: text }), [action, code]);
  await send("1");
  await page.evaluate(() => stack.push("/pagesSale/customer/lists", { id: "second" }));
  await send("2");
  await send("other", "another.action");
  await page.evaluate(() => stack.back());
  await send("3");
  await page.evaluate(() => stack.replace("/pagesSale/customer/lists", { id: "third" }));
  await send("4");
  // A screen that is covered hears nothing, and hears again once it is back on top, as with "first
  // 3". A replaced screen is gone for good, and a broadcast with another action reaches nobody.
  expect(await scanned()).toEqual(["first 1", "second 2", "first 3", "third 4"]);
});

test("only Android has handheld scanners", async () => {
  await open({}, "Windows NT 10.0");
  // The settings and the broadcast are the same as above; only the system in the user agent
  // differs.
  await page.evaluate(() => emitBroadcast("scan.result", { code: "1" }));
  expect(await scanned()).toEqual([]);
});

test("the handheld scanner is described, tried out, and switched off without losing its description", async () => {
  await open({}, "Windows NT 10.0");
  const stored = () =>
    page.evaluate(() => ["pdaOpen", "pdaAction", "pdaLabel"].map((key) => JSON.parse(localStorage.getItem(key)!)));
  await page.evaluate(() => stack.push("/pagesOther/pda/cfg"));
  // An empty action is refused, and the earlier description stays until a full one is saved.
  await page.getByPlaceholder("请输入广播动作").fill("");
  await page.getByText("保存").tap();
  await toldOn(page, "请输入广播动作");
  await page.getByPlaceholder("请输入广播动作").fill("new.action");
  await page.getByText("保存").tap();
  await toldOn(page, "保存成功");
  expect(await stored()).toEqual(["true", "new.action", "code"]);

  await page.evaluate(() => stack.push("/pagesOther/pda/pda"));
  await page.getByText("码获取中...").waitFor();
  // On this system broadcasts are not listened to, so the screen has to play an Android device
  // before the code that is sent can arrive.
  await page.getByLabel("模拟安卓设备").tap();
  await page.getByPlaceholder("请输入条码").fill("123");
  await page.getByText("发送").tap();
  await page.locator(".pda-code", { hasText: "123" }).waitFor();

  await page.evaluate(() => stack.back());
  await page.getByLabel("是否开启").tap();
  await page.getByText("保存").tap();
  // Only the switch changes; action and label stay for the next time it is turned on.
  await expect.poll(stored).toEqual(["false", "new.action", "code"]);
});
