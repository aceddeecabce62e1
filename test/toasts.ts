import type { Page } from "playwright-core";
import { expect } from "vitest";
import { cfgUiFeedback } from "../app/config/feedback";

declare const toasts: string[];
declare const passToasts: () => void;

/** A message passes in a second, which a busy machine may miss: the page writes down what it has told. */
export const noteToasts = (page: Page) =>
  page.addInitScript(() => {
    const toasts: string[] = [];
    Object.assign(globalThis, { toasts });
    const noted = new WeakMap<Element, string>();
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll(".toast")) {
        const text = toast.textContent;
        if (text && text !== noted.get(toast)) toasts.push(text);
        noted.set(toast, text);
      }
    }).observe(document, { childList: true, characterData: true, subtree: true });
  });

/** Waits for a message, and forgets those before it. */
export async function toldOn(page: Page, text: string) {
  await expect.poll(() => page.evaluate(() => toasts)).toContainEqual(expect.stringContaining(text));
  await page.evaluate((words) => toasts.splice(0, toasts.findIndex((one) => one.includes(words)) + 1), text);
}

/** From now on messages stand, and what follows them waits, until the function that this gives is called. */
export async function holdToasts(page: Page) {
  await page.evaluate((time) => {
    const later = globalThis.setTimeout;
    const held: (() => void)[] = [];
    globalThis.setTimeout = ((step: () => void, delay?: number) =>
      delay === time ? -held.push(step) : later(step, delay)) as typeof setTimeout;
    const passToasts = () => {
      globalThis.setTimeout = later;
      for (const step of held) step();
    };
    Object.assign(globalThis, { passToasts });
  }, cfgUiFeedback.toastTime);
  return () => page.evaluate(() => passToasts());
}
