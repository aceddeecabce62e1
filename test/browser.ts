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

/** Taps in one place at these times (seconds, as their own stamps say), however long the machine takes over them. */
export async function tapAt(target: Locator, ...times: readonly number[]) {
  await target.click({ trial: true });
  const { x, y, width, height } = (await target.boundingBox())!;
  const finger = await target.page().context().newCDPSession(target.page());
  const place = { x: x + width / 2, y: y + height / 2, button: "left" } as const;
  const steps = times.flatMap((time, index) =>
    (["mousePressed", "mouseReleased"] as const).map((type, half) =>
      finger.send("Input.dispatchMouseEvent", {
        type,
        ...place,
        clickCount: index + 1,
        timestamp: time + 0.02 * half,
      }),
    ),
  );
  await Promise.all(steps);
  await finger.detach();
}

/** Two taps 60 ms apart. Gives the time of the first. */
export async function doubleTap(target: Locator) {
  const start = Date.now() / 1000;
  await tapAt(target, start, start + 0.06);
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
