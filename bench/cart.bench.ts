import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, preview, type PreviewServer } from "vite";
import { afterAll, beforeAll, test } from "vitest";
import { launchBrowser, phone } from "../test/browser";
import { median, report, RUNS } from "./report";

const outDir = mkdtempSync(join(tmpdir(), "cart-"));
const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const settings = { root: at("../test/cart-app"), configFile: at("../vite.config.ts"), logLevel: "error" } as const;
let browser: Awaited<ReturnType<typeof launchBrowser>>;
let server: PreviewServer;

beforeAll(async () => {
  // As delivered: the framework's development build is several times slower.
  await build({ ...settings, mode: "production", publicDir: at("../app/public"), build: { outDir } });
  server = await preview({ ...settings, build: { outDir }, preview: { port: 0, host: "127.0.0.1", proxy: {} } });
  browser = await launchBrowser();
});
afterAll(async () => {
  await browser?.close();
  await server?.close();
  rmSync(outDir, { recursive: true, force: true });
});

test("a quantity on a bill of 500 lines", async () => {
  const page = await browser.newPage(phone);
  await page.addInitScript(() => {
    Object.assign(window, { SERVER_CONFIG: {} });
    const sysCfg = { isCanTax: 1, isCanSaleTax: 1, saleTaxRate: 13, price_decimal_digits: 2, protectTime: 1 };
    localStorage.setItem("sysCfg", JSON.stringify(sysCfg));
    localStorage.setItem("userType", '"1"');
  });
  await page.goto(`${server.resolvedUrls!.local[0]}#/pagesSale/sale/sale?lines=500`);
  await page.locator(".cart-nums").first().tap();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const times = await page.evaluate(async (runs) => {
    const plus = document.querySelector<HTMLElement>(".number-plus")!;
    const shown = document.querySelector<HTMLInputElement>(".number-box input")!;
    const taken: number[] = [];
    for (let i = 0; i <= runs; i++) {
      await new Promise((done) => setTimeout(done, 200));
      const before = Number(shown.value);
      const start = performance.now();
      plus.click();
      // A frame is drawn after its callbacks; the next task comes after the drawing.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      taken.push(performance.now() - start);
      if (Number(shown.value) !== before + 1) throw new Error("the new quantity is not shown");
    }
    return taken.slice(1);
  }, RUNS);
  report("change a quantity on a bill of 500 lines", median(times), "ms", 50);
});
