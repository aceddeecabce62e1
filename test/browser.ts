import { execFileSync } from "node:child_process";
import { chromium, type Browser, type BrowserContextOptions, type Locator, type Page } from "playwright-core";

/** A browser with nothing to install by hand: a setting, the one inside the npm package, or the system's. */
export async function browserPath(): Promise<string> {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  if (process.platform === "linux" && process.arch === "x64") {
    process.env.AWS_EXECUTION_ENV ??= "AWS_Lambda_nodejs22.x"; // only then it unpacks the system libraries it brings
    return (await import("@sparticuz/chromium")).default.executablePath();
  }
  for (const name of ["chromium", "chromium-browser", "google-chrome", "chrome"]) {
    try {
      return execFileSync("which", [name], { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }).trim();
    } catch {
      // the next one
    }
  }
  throw new Error("No browser found: name one in CHROMIUM");
}

export async function launchBrowser(): Promise<Browser> {
  const options = {
    executablePath: await browserPath(),
    args: ["--disable-background-networking", "--disable-component-update"],
  };
  // About one start in some hundred ends in a crash of the browser itself, before it has opened anything.
  return chromium.launch(options).catch(() => chromium.launch(options));
}

export const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
  locale: "zh-CN",
  serviceWorkers: "block", // a test that holds a request back must see it
};

/** Gives what taps there, whatever has come to lie over it since. */
async function fingerOn(target: Locator) {
  await target.click({ trial: true });
  const { x, y, width, height } = (await target.boundingBox())!;
  const finger = await target.page().context().newCDPSession(target.page());
  const place = { x: x + width / 2, y: y + height / 2, button: "left" } as const;
  /** `time` in seconds, as its own stamp says, however long the machine takes over it. */
  const tap = async (time: number, clickCount = 1) => {
    const common = { ...place, clickCount };
    await Promise.all([
      finger.send("Input.dispatchMouseEvent", { type: "mousePressed", ...common, timestamp: time }),
      finger.send("Input.dispatchMouseEvent", { type: "mouseReleased", ...common, timestamp: time + 0.02 }),
    ]);
  };
  return { tap, lift: () => finger.detach() };
}

export async function tapAt(target: Locator, time: number) {
  const { tap, lift } = await fingerOn(target);
  await tap(time);
  await lift();
}

/** Two taps 60 ms apart; the second one may come when the first has `done` its work. Gives the time of the first. */
export async function doubleTap(target: Locator, done?: () => Promise<unknown>) {
  const { tap, lift } = await fingerOn(target);
  const start = Date.now() / 1000;
  const first = tap(start);
  if (done) await first.then(done);
  await Promise.all([first, tap(start + 0.06, 2)]);
  await lift();
  return start;
}

/**
 * Scans a picture where there is no camera. The choice of one opens by itself soon after the tap; browsers forbid it
 * later, as on a busy machine: then there is a button.
 */
export async function choosePhoto(page: Page, picture: string, start: () => Promise<unknown>) {
  const choice = page.waitForEvent("filechooser");
  await start();
  const button = page.getByRole("dialog", { name: "扫码" }).getByText("拍照");
  const isLate = button.waitFor().then(
    () => new Promise((done) => setTimeout(done, 2000, true)),
    () => false,
  );
  if (await Promise.race([choice.then(() => false), isLate])) await button.tap();
  await (await choice).setFiles(picture);
}
