/*
 * Checks that a double tap on a button that shares or saves hands over once, and that a later tap
 * works again. `watchPhone` swaps the browser's ways out for recorders, `outcome` waits for quiet
 * and empties what they and the toasts have gathered, and `places` pairs each button with the
 * outcome expected. The recorders live in the loaded page, so they are put in after the screen is
 * open, and a reload would lose them.
 */
import { beforeEach, expect, test } from "vitest";
import { trader } from "./bills";
import { doubleTap, tapAt } from "./browser";
import { ask, open, page, quiet, shop, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

/**
 * These names exist in the browser page, not in the test's own process, so they can be used only
 * inside `page.evaluate`.
 */
declare const toasts: string[];
/** What has left the page, as the phone got to know of it. */
declare const handedOver: string[];
declare const closeSheet: () => void;
/** It was closed, and the phone does not tell. */
declare const forgetSheet: () => void;

let customer: number;
let saleId: number | string;
beforeEach(async () => {
  const own = trader(shop.db, ask);
  customer = own.customer;
  saleId = (await own.post("sale", [{ goods: own.goods(), nums: 2, price: 12.5 }])).id;
});

/** A phone with or without a sheet to share with. It has one sheet, and refuses a second while that is open. */
const watchPhone = (hasSheet: boolean) =>
  page.evaluate((withSheet) => {
    const handedOver: string[] = [];
    // Set while a sheet is open. Closing rejects the pending share with `AbortError`, as browsers
    // do when the user dismisses it.
    let cancel: ((reason: DOMException) => void) | undefined;
    const closeSheet = () => {
      cancel?.(new DOMException("", "AbortError"));
      cancel = undefined;
    };
    const forgetSheet = () => {
      // The pending promise stays unsettled: whoever awaits it waits on, while the next sheet may
      // open.
      cancel = undefined;
    };
    Object.assign(globalThis, { handedOver, closeSheet, forgetSheet });
    HTMLAnchorElement.prototype.click = () => handedOver.push("file");
    const clipboard = { writeText: async () => handedOver.push("link") };
    const share = () => {
      // Recorded before the refusal below, so a second attempt with the sheet open shows up too.
      handedOver.push("sheet");
      if (cancel) return Promise.reject(new DOMException("", "InvalidStateError"));
      return new Promise((_, reject) => (cancel = reject));
    };
    // A plain assignment would not replace `clipboard`, which has no setter. Properties defined
    // this way cannot be redefined with another value, so `watchPhone` works once per loaded page.
    Object.defineProperty(navigator, "clipboard", { value: clipboard });
    Object.defineProperty(navigator, "share", { value: withSheet ? share : undefined });
    Object.defineProperty(navigator, "canShare", { value: () => withSheet });
  }, hasSheet);

/** What was handed over and said since the last look. */
async function outcome() {
  await quiet();
  // `splice` empties the arrays in place, because the recorders go on writing to the same ones.
  return page.evaluate(() => {
    const said = toasts.splice(0).filter((text) => !text.endsWith("中")); // "下载中" and the like only tell of a wait
    return [...handedOver.splice(0), ...said];
  });
}
/** Who taps once more on purpose takes longer than a double tap. */
const think = () => page.evaluate(() => new Promise((done) => setTimeout(done, 300)));

const copied = "链接已复制，可粘贴发送";
const openSale = async () => {
  await open(`/pagesSale/sale/sale?id=${saleId}`);
  await expect.poll(() => top().locator(".screen-foot").getByText("打印").count()).toBe(1);
};
const openStatement = () => open(`/pagesFinance/receivableArrears/quick?customerId=${customer}&cycleId=all`);
const openPicture = async () => {
  await open(`/pagesOther/share/img?module=sale&id=${saleId}&isTt=0`);
  await top().locator(".paper-picture img").waitFor();
};
/**
 * `menu` is tapped first where the button lies behind it. `once` follows the order of `outcome`,
 * handovers before toasts, as in "link" and then the copied message.
 */
const places = [
  { button: "小程序分享", show: openSale, menu: "分享", once: ["link", copied], hasSheet: false },
  { button: "小程序分享", show: openSale, menu: "分享", once: ["sheet"], hasSheet: true },
  { button: "立即发送", show: openStatement, once: ["link", copied], hasSheet: false },
  { button: "立即发送", show: openStatement, once: ["sheet"], hasSheet: true },
  { button: "微信好友", show: openPicture, once: ["file"], hasSheet: false },
  { button: "微信好友", show: openPicture, once: ["sheet"], hasSheet: true },
  { button: "保存图片", show: openPicture, once: ["file", "保存成功"], hasSheet: false },
  { button: "下载PDF单据", show: openSale, menu: "打印", once: ["file"], hasSheet: false },
  { button: "下载Excel账单", show: openStatement, once: ["file"], hasSheet: false },
];

test.each(places)(
  "a double tap on $button hands over once (sheet: $hasSheet), and the next tap again",
  async (place) => {
    const { button, show, menu, once, hasSheet } = place;
    const reach = async () => {
      if (menu) await tap(menu);
      return top().getByText(button, { exact: true }).first();
    };
    await show();
    await quiet();
    await watchPhone(hasSheet);
    // Throws away what was said while the screen opened.
    await outcome();

    const start = await doubleTap(await reach());
    await expect.poll(() => page.evaluate(() => handedOver.length)).toBeGreaterThan(0);
    expect(await outcome()).toEqual(once);

    await think();
    if (hasSheet) {
      // Dated 0.3 seconds after the double tap, with the sheet still open: not even an attempt may
      // be recorded.
      await tapAt(await reach(), start + 0.3);
      expect(await outcome()).toEqual([]);
      await think();
      await page.evaluate(() => closeSheet());
    }
    await (await reach()).tap();
    await expect.poll(() => page.evaluate(() => handedOver.length)).toBeGreaterThan(0);
    expect(await outcome()).toEqual(once);

    if (!hasSheet) return;
    await page.evaluate(() => forgetSheet());
    // The share of the forgotten sheet never settles, so waiting for it would block the button for
    // good; a tap dated a minute ahead must open a new sheet.
    await tapAt(await reach(), Date.now() / 1000 + 60);
    await expect.poll(() => page.evaluate(() => handedOver.length)).toBeGreaterThan(0);
    expect(await outcome()).toEqual(once);
  },
);
