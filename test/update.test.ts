/*
 * Checks that the app on the phone keeps starting in the version it holds completely until the
 * next one has arrived in full, with and without a network. It needs a finished build in dist/app,
 * which is read as soon as the module loads. A copy of it is served from a temporary folder, and
 * the files are exchanged under the running server, first in part and then as a whole. The name of
 * the entry script tells which version has started.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { page, takePhone, usePhone } from "./phone";
import { startServer } from "./server";
import { password, signInAt } from "./shop";

usePhone();

const built = resolve("dist/app");
const assets = readdirSync(join(built, "assets"));
const entry = assets.find((name) => /^index-.*\.js$/.test(name))!;
const renamed = (name: string) => `next-${name}`;

/** The build as if all its code had changed: every file has another name, and so has the version. */
function buildNext(folder: string) {
  cpSync(built, folder, { recursive: true });
  for (const name of assets) renameSync(join(folder, "assets", name), join(folder, "assets", renamed(name)));
  const texts = readdirSync(folder, { recursive: true, encoding: "utf8" }).filter((name) =>
    /\.(js|css|html)$/.test(name),
  );
  // The files refer to each other by name, so each old name inside them is changed too:
  // "index-a.js" becomes "next-index-a.js".
  for (const name of texts) {
    let text = readFileSync(join(folder, name), "utf8").replace(/"version":"\w+"/, '"version":"next"');
    for (const asset of assets) text = text.replaceAll(asset, renamed(asset));
    writeFileSync(join(folder, name), text);
  }
}

const home = () => page.locator('.layer[data-address="/pages/index/index"]').waitFor();
const started = () => page.locator('script[type="module"]').getAttribute("src");
/**
 * A waiting worker has finished installing but does not yet serve the page. Without a registration
 * the answer is false.
 */
const hasNextVersion = () =>
  page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.waiting));
async function startsAs(name: string) {
  await page.reload();
  await home();
  expect(await started()).toBe(`/assets/${name}`);
}

test("an update starts once all of it is on the phone; until then the version before does, also without a network", async () => {
  const folder = mkdtempSync(join(tmpdir(), "update-"));
  const served = join(folder, "served");
  const next = join(folder, "next");
  cpSync(built, served, { recursive: true });
  buildNext(next);
  const server = await startServer({}, undefined, served);
  onTestFinished(async () => {
    await server.close();
    rmSync(folder, { recursive: true, force: true });
  });
  await takePhone(undefined, { serviceWorkers: "allow" });
  await signInAt(server.address, page, "demo", password);
  // Until a worker is active nothing on the phone could start the app, and the broken update below
  // would prove nothing.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await startsAs(entry);

  // The first page of the update still comes through, and nothing after it.
  rmSync(join(served, "assets"), { recursive: true });
  rmSync(join(served, "sw.js"));
  // The new page names scripts that the server does not have: starting from it would leave the
  // screen empty.
  cpSync(join(next, "index.html"), join(served, "index.html"));
  await startsAs(entry);
  await page.context().setOffline(true);
  await startsAs(entry);
  await page.context().setOffline(false);

  cpSync(next, served, { recursive: true });
  // This load may only discover the update. It still runs the old version, and the new one starts
  // with a reload after its worker is waiting.
  await startsAs(entry);
  await expect.poll(hasNextVersion).toBe(true);
  await startsAs(renamed(entry));
  await page.context().setOffline(true);
  await startsAs(renamed(entry));

  // Where the phone has lost files of both versions, the server's starts.
  await page.context().setOffline(false);
  // The entry scripts of both versions are deleted from every cache, so neither can start from the
  // phone alone.
  await page.evaluate(
    async (lost) => {
      for (const name of await caches.keys()) {
        const cache = await caches.open(name);
        await Promise.all(lost.map((file) => cache.delete(file)));
      }
    },
    [entry, renamed(entry)].map((name) => `/assets/${name}`),
  );
  await startsAs(renamed(entry));
});
