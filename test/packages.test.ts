/*
 * Catches the requests for the files of a screen package and checks how the phone copes when they
 * do not arrive. A broken connection counts as a matter of the network and is made good by a later
 * try, while a 404 means that the server has moved on and leads to the word about an update. The
 * last test lets everything load first and then cuts off all files.
 */
import { expect, test } from "vitest";
import { address, answer, open, page, quiet, shop, takePhone, told, usePhone } from "./phone";

usePhone();

const customers = "/pagesSale/customer/lists";
/**
 * Sets the hash directly, since these tests expect the screen not to open.
 */
const tryCustomers = () =>
  page.evaluate((to) => {
    location.hash = to;
  }, customers);

test("a screen whose package did not come opens with the next tap, and nobody speaks of an update", async () => {
  let isDown = true;
  // The handler reads isDown at each request, so setting it to false later lets the same files
  // through.
  await page.route("**/assets/pagesSale*", (route) => (isDown ? route.abort() : route.continue()));
  await shop.signIn(page, "demo");
  await tryCustomers();
  await told("网络");
  expect(await page.getByText("应用已更新").count()).toBe(0);
  expect(await address()).toBe("/pages/index/index");
  isDown = false;
  await open(customers);
});

test("a start whose package did not come is made up for: a tap asks for it, and then for a new start", async () => {
  await takePhone("demo");
  await open(customers);
  const files = "**/assets/pagesSale*";
  await page.route(files, (route) => route.abort());
  // Waits only until the new document begins to arrive, as the start itself is meant to run into
  // trouble.
  await page.reload({ waitUntil: "commit" });
  await told("网络");
  await quiet();
  await page.unroute(files);
  await page.touchscreen.tap(200, 700);
  await answer("确定");
  await expect.poll(address).toBe(customers);
  await page.goBack();
  await expect.poll(address).toBe("/pages/index/index");
});

test("a package that the server no longer has tells of the update", async () => {
  await page.route("**/assets/pagesSale*", (route) => route.fulfill({ status: 404 }));
  await shop.signIn(page, "demo");
  await tryCustomers();
  await page.getByText("应用已更新").waitFor();
  await answer("取消");
  expect(await address()).toBe("/pages/index/index");
});

test("after the sign-in every package comes by itself: then screens open without a network", async () => {
  await takePhone("demo");
  await page.waitForFunction(() => {
    const files = performance.getEntriesByType("resource").map(({ name }) => new URL(name).pathname);
    // Ready once each file listed in PACKAGES is among the resources already loaded. From then on
    // a request for an asset would be aborted, so the screen can only come from what is there.
    return Object.values(window.PACKAGES!).every((part) => part.every((file) => files.includes(file)));
  });
  await page.route("**/assets/**", (route) => route.abort());
  await open(customers);
});
