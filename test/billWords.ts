import { expect } from "vitest";
import { address, page, store, tap, top } from "./phone";

/** What a person does on the screen of any bill. */

export const line = (name: string) => top().locator(".cart-line", { hasText: name });
export const field = (caption: string) =>
  top().locator(".van-field, label", { hasText: caption }).locator("input, textarea").first();

/** Types over what stands in the field, and leaves it. */
export async function type(caption: string, text: string) {
  await field(caption).tap();
  await page.keyboard.type(text);
  await field(caption).blur();
}

export const wheels = () => top().getByRole("dialog", { name: "选择时间" });
/** "20261222" for 22 December. */
export async function readWheels() {
  const turned = wheels().locator(".van-picker-column__item--selected");
  await turned.first().waitFor();
  return (await turned.allTextContents()).join("");
}

/** Picks a record from the list that the row opens. */
export async function pick(caption: string, name: string) {
  const here = await address();
  await tap(caption);
  await top().locator(".record", { hasText: name }).first().tap();
  await expect.poll(address).toBe(here);
}

/** One more of a line that shows its quantity. */
export async function more(name: string) {
  await line(name).locator(".cart-nums").tap();
  await line(name).locator(".number-box button").last().tap();
}

/** A phone that calls itself this has a scanner on its back. */
export const handheld = { userAgent: "Mozilla/5.0 (Linux; Android 14; handheld) Chrome/147" };
export const turnOnScanner = () => store({ pdaOpen: "true", pdaAction: "scan", pdaLabel: "code" });
export const scan = (code: string) =>
  page.evaluate((found) => {
    dispatchEvent(new CustomEvent("broadcast", { detail: { action: "scan", extras: { code: found } } }));
  }, code);

/** Every reply of the server comes this much later. */
export const slow = (delay: number, path = "") =>
  page.route(`**/api/${path}**`, async (route) => {
    await new Promise((done) => setTimeout(done, delay));
    await route.continue().catch(() => {});
  });
