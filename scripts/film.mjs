// node scripts/film.mjs ADDRESS PASSWORD films the tutorials on a running server, for app/public/static/video. Needs ffmpeg.
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import chromium from "@sparticuz/chromium";
import { chromium as browsers } from "playwright-core";

const [address, password] = process.argv.slice(2);
/**
 * Milliseconds from one picture to the next. ffmpeg shows four a second, so at full pace five
 * pictures, one second of use, last 1.25 seconds in the film.
 */
const FRAME = 200;
const target = "app/public/static/video";

const browser = await browsers.launch({ executablePath: process.env.CHROMIUM ?? (await chromium.executablePath()) });
const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, locale: "zh-CN" };
const page = await (await browser.newContext(phone)).newPage();
page.setDefaultTimeout(5000);
await page.goto(address);
await page.getByPlaceholder("请输入用户名").fill("demo");
await page.getByPlaceholder("请输入密码").fill(password);
await page.getByRole("button", { name: "立即登录" }).click();
await page.locator('.layer[data-address="/pages/index/index"]').waitFor();
await page.waitForTimeout(2500);

/**
 * Looks for things only in layers not marked `below`, so a word that also stands on a covered
 * screen is not tapped there.
 */
const top = () => page.locator(".layer:not(.below)");
/** A ring shows where the finger is. */
async function tap(found) {
  const spot = found.first();
  // Scrolling comes before measuring: the box counts from the edge of the window, as the fixed
  // ring does.
  await spot.scrollIntoViewIfNeeded();
  const { x, y, width, height } = await spot.boundingBox();
  await page.evaluate(
    ([left, up]) => {
      const ring = document.body.appendChild(document.createElement("i"));
      // Half of 44 is taken off to centre the ring: a button at 100 and 50 wide has its middle at
      // 125, so the ring starts at 103. Without `pointer-events:none` it would catch the tap
      // itself.
      ring.style = `position:fixed;left:${left - 22}px;top:${up - 22}px;width:44px;height:44px;border-radius:50%;background:#2e8fff55;z-index:9999;pointer-events:none`;
      setTimeout(() => ring.remove(), 700);
    },
    [x + width / 2, y + height / 2],
  );
  // Shorter than the ring's 700 ms, so that it is still there when the tap comes.
  await page.waitForTimeout(600);
  await spot.tap();
  await page.waitForTimeout(1300);
}
const word = (text) => top().getByText(text, { exact: true });

const films = {
  async sale() {
    await tap(word("销售开单"));
    await tap(top().locator(".van-field", { hasText: "客户" }));
    await tap(top().locator(".load-row article"));
    await tap(word("选择商品"));
    for (const at of [0, 1, 0]) await tap(top().locator(".round-add").nth(at));
    await tap(top().getByRole("button", { name: "下一步" }));
    await tap(top().getByRole("button", { name: "确认结算" }));
  },
  async stock() {
    await tap(word("查库存"));
    await tap(top().locator(".load-row article").first());
    await page.goBack();
    await page.waitForTimeout(1000);
  },
};

for (const [name, play] of Object.entries(films)) {
  // Each film begins at the start page, wherever the one before ended, and the change is over
  // before the first picture.
  await page.evaluate(() => {
    location.hash = "/pages/index/index";
  });
  await page.waitForTimeout(1200);
  const folder = mkdtempSync(join(tmpdir(), "film-"));
  let isOver = false;
  // Not awaited here, as it must run beside `play`. It stops at the first check after `isOver` is
  // set.
  const filming = (async () => {
    for (let frame = 0; !isOver; frame++) {
      // The wait starts before the picture is taken, so a picture that needs 80 ms leaves 120 to
      // wait, not another 200.
      const next = page.waitForTimeout(FRAME);
      await page.screenshot({ path: join(folder, `${String(frame).padStart(4, "0")}.png`) });
      await next;
    }
  })();
  // A step that fails is reported, and what was filmed up to there still becomes a film.
  await play().catch((error) => console.error(name, error.message));
  await page.waitForTimeout(1200);
  isOver = true;
  // The last picture must be written before ffmpeg reads the folder.
  await filming;
  mkdirSync(target, { recursive: true });
  execFileSync("ffmpeg", [
    "-y",
    "-loglevel",
    "error",
    "-framerate",
    "4",
    "-i",
    join(folder, "%04d.png"),
    "-c:v",
    "libx264",
    "-preset",
    "veryslow",
    "-crf",
    "30",
    "-pix_fmt",
    "yuv420p",
    "-movflags",
    "+faststart",
    join(target, `${name}.mp4`),
  ]);
  rmSync(folder, { recursive: true });
}
await browser.close();
