import type { Page } from "playwright-core";

/** A finger that goes down from the top of a screen to `end`, in px. */
export async function pullDown(page: Page, end = 500) {
  const finger = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", y?: number) =>
    finger.send("Input.dispatchTouchEvent", { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] });
  await touch("touchStart", 300);
  for (let y = 310; y <= end; y += 10) await touch("touchMove", y);
  await touch("touchEnd");
  await finger.detach();
}
