/*
 * Drives the printing screens against two scripted printers in the page, belt and spare, and
 * checks which of them a paper comes out of. One sale, posted once, supplies the receipt for all
 * tests. The modes hold the steps that differ between the ways of printing, and the moments hold
 * the states in which a job can be caught, so one scenario runs over every pairing. A test tells
 * the browser's list what will be taken before it opens that list, then reads the paper and checks
 * that the other printer stayed silent.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { PATIENCE } from "../app/platform/printers/printer";
import { fast, readOff, takeOff, wearPrinters } from "./belt";
import { trader } from "./bills";
import {
  address,
  answer,
  ask,
  go,
  hand,
  holdBack,
  open,
  page,
  sent,
  shop,
  store,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });

declare const toasts: string[];

let bill: { id: number; number: string };
let goods: number;
beforeAll(async () => {
  const trade = trader(shop.db, ask);
  goods = trade.goods();
  const { id, fields } = await trade.post("sale", [{ goods, nums: 2, price: 3.5 }]);
  bill = { id, number: String(fields.number) };
});
beforeEach(async () => {
  // An init script runs only in documents loaded after it was added, so the reload has to follow.
  await page.addInitScript(wearPrinters);
  await page.reload();
  await page.locator("body").tap({ position: { x: 1, y: 1 } }); // a browser shows its list only after a tap
});

type Name = "belt" | "spare";
const other = (name: Name) => (name === "belt" ? "spare" : "belt");
/** What the person takes in the browser's own list from now on; with "" it stays open. */
const take = (name: Name | "") =>
  page.evaluate((taken) => {
    browserList.taken = taken;
  }, name);
/**
 * The changes are merged into the living printer object, so what they do not name stays as it was.
 * `void` keeps the printer itself from being sent back as the result.
 */
const change = (name: Name, changes: Partial<typeof belt>) =>
  page.evaluate(([one, all]) => void Object.assign(globalThis[one], all), [name, changes] as const);
/**
 * Gives an unfinished assertion: the caller must add the expected value and await it, or nothing
 * is checked.
 */
const isConnected = (name: Name) => expect.poll(() => page.evaluate((one) => globalThis[one].isConnected, name));

/** One whole receipt, from this printer alone, which stays connected. */
async function comesOutOf(name: Name) {
  const dialog = page.locator(".van-dialog", { hasText: "打印完成" });
  await dialog.waitFor();
  const receipt = await readOff(name);
  // Splitting at the bill's number gives two pieces when it stands there once. A receipt printed
  // twice would give three, and one of another bill a single piece.
  expect(receipt.split(`单号: ${bill.number}`)).toHaveLength(2);
  expect(receipt).toContain("页脚");
  expect(await takeOff(other(name))).toEqual([]);
  await isConnected(name).toBe(true);
  await answer("留在此页");
  // The next call waits for the same dialog, and would take this one for its own if it were still
  // on the screen.
  await dialog.waitFor({ state: "hidden" });
}

interface Mode {
  name: string;
  settings: object;
  /** It is printed at once where a printer is known, or else as soon as one is taken. */
  openBill: () => Promise<unknown>;
  /** Away from the printer that was chosen. */
  leave: () => Promise<unknown>;
  openList?: () => Promise<unknown>;
  /** When labels came out of another printer since. */
  openAfterLabels: () => Promise<unknown>;
}
const openQuick = () => go(`/pagesBase/print/new?module=sale&id=${bill.id}`);
const quick = {
  openBill: openQuick,
  openAfterLabels: openQuick,
  async leave() {
    await tap("设置打印机");
    await expect.poll(address).toMatch(/find|machineJd/);
  },
};
const modes: Mode[] = [
  { name: "Bluetooth LE", settings: {}, ...quick },
  { name: "classic Bluetooth", settings: { printJd: "true" }, ...quick },
  {
    name: "the compatible mode",
    settings: { printMode: "jr" },
    async openBill() {
      await open(`/pagesBase/print/connect?module=sale&id=${bill.id}`);
      await answer("确定"); // 当前未连接蓝牙打印机 是否立即连接
    },
    async leave() {
      // `isVisible` answers at once instead of waiting, so where no printer is linked the step is
      // skipped and does not run into a timeout.
      const isLinked = await top().getByText("断开连接").isVisible();
      if (isLinked) await tap("断开连接");
    },
    openList: () => tap("重新扫描"),
    openAfterLabels: () => open(`/pagesBase/print/connect?module=sale&id=${bill.id}`),
  },
];

test.each(modes)(
  "$name: receipts and labels come out of printers of their own",
  async ({ settings, openBill, openAfterLabels }) => {
    await store({ ...fast, ...settings, label_print_tpl_id: "1", label_print_tpl_name: "标准标签" });
    await hand({ label_print_list: JSON.stringify([{ id: goods, aid: 0, nums: 1 }]) });
    const printLabels = async () => {
      await top().getByRole("button", { name: "打印标签" }).tap();
      await answer("确定");
    };
    await openBill();
    await comesOutOf("belt");

    // From here the list gives the spare one, so that labels and receipts get different printers.
    await take("spare");
    await open("/pagesBase/goods/print?type=list");
    await printLabels();
    // The first attempt has no printer for labels: it says so and leads to the choice. Once the
    // spare one is connected and the label screen is back, the same steps are repeated and print.
    await told("请先连接打印机");
    await isConnected("spare").toBe(true);
    await expect.poll(address).toBe("/pagesBase/goods/print");
    await printLabels();
    await told("打印完成");
    expect(new TextDecoder("gb18030").decode(Uint8Array.from(await takeOff("spare")))).toContain("SIZE ");

    // Nothing can be picked from the list any more, so the second receipt comes out only if the
    // belt is still known as the printer for receipts.
    await take("");
    await openAfterLabels();
    await comesOutOf("belt");
  },
);

test("the compatible mode: a receipt that loses its printer to the labels does not vanish unsaid", async () => {
  // Taken by its place in the table: the compatible mode has to remain the third.
  const { openBill } = modes[2]!;
  await store(fast);
  await openBill();
  await comesOutOf("belt");
  await open("/pagesSale/sale/lists");
  // The receipt's data are held back, so its job is still waiting while the labels take the other
  // printer.
  const letGo = await holdBack("prints/getData");
  await open(`/pagesBase/print/connect?module=sale&id=${bill.id}`);
  await take("spare");
  await open("/pagesBase/print/machine?module=label");
  await isConnected("spare").toBe(true);
  await expect.poll(address).toBe("/pagesBase/print/connect");
  letGo();
  await told("请先连接打印机");
  // Neither printer may have got a single byte: the message stands in place of the receipt.
  expect([...(await takeOff("belt")), ...(await takeOff("spare"))]).toEqual([]);
});

interface Moment {
  name: string;
  /** Holds the next job of this printer there. */
  hold: (printer: Name) => Promise<{ isReached: () => Promise<unknown>; letGo: () => unknown }>;
  /** The job goes on only when the other printer has been chosen. */
  isLate?: boolean;
}
/** A printer that does not answer is never given up by itself. */
const waitForEver = () =>
  page.evaluate((patience) => {
    const later = globalThis.setTimeout;
    // Only timers of exactly this length are dropped, and 0 is given as their handle; all others
    // run as usual. It reaches only timers that are set after this call.
    globalThis.setTimeout = ((step: () => void, delay?: number) =>
      delay === patience ? 0 : later(step, delay)) as typeof setTimeout;
  }, PATIENCE);
async function holdData() {
  // Earlier receipts have asked for data too, so the moment is reached when the count is one
  // higher: after 3 calls it waits for the 4th.
  const before = sent("/prints/getData").length;
  const letGo = await holdBack("prints/getData");
  return { isReached: () => expect.poll(() => sent("/prints/getData").length).toBe(before + 1), letGo };
}
const moments: Moment[] = [
  {
    name: "asleep",
    async hold(printer) {
      await change(printer, { fault: "asleep" });
      await waitForEver();
      return {
        isReached: () =>
          top()
            .getByText(/处理中|连接中/)
            .waitFor(),
        // Nothing to let go: the printer sleeps on until the end of the round, when its fault is
        // taken away.
        letGo: () => {},
      };
    },
  },
  {
    name: "just connected",
    async hold(printer) {
      await change(printer, { isShy: true });
      return { isReached: () => isConnected(printer).toBe(true), letGo: () => change(printer, { isShy: false }) };
    },
  },
  { name: "data come while the other one is chosen", hold: holdData },
  { name: "data come after that", hold: holdData, isLate: true },
];

// The printers change places in each round. The belt is held and the spare one chosen, then the
// spare one is held and the belt chosen, and so on through the four moments.
test.each(modes)("$name: a printer that is chosen while a paper waits prints it", async (mode) => {
  await store({ ...fast, ...mode.settings });
  await mode.openBill();
  await comesOutOf("belt");
  let now: Name = "belt";
  for (const moment of moments) {
    await open("/pagesSale/sale/lists");
    await page.evaluate((name) => globalThis[name].lose(), now);
    // The hold must be in place before the bill is opened, since opening it starts the job.
    const { isReached, letGo } = await moment.hold(now);
    await mode.openBill();
    await isReached();
    await take("");
    await mode.leave();
    if (!moment.isLate) await letGo();
    await mode.openList?.();
    now = other(now);
    await take(now);
    await isConnected(now).toBe(true);
    // For moments that are not late this is the second call, so every `letGo` has to bear being
    // called twice.
    await letGo();
    await comesOutOf(now);
    await change(other(now), { fault: "" });
  }
});

test("who leaves the list of printers without a choice has none, also where one was just being connected", async () => {
  await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80" });
  await change("belt", { isShy: true });
  await quick.openBill();
  await isConnected("belt").toBe(true);
  await take("");
  await quick.leave();
  // The connection can now be completed, but the choice was left meanwhile, so it must not last.
  await change("belt", { isShy: false });
  await isConnected("belt").toBe(false);
  await top().getByLabel("返回").tap();
  // Waits for the first message, so that the exact comparison below does not meet a list that is
  // still empty. A second message would fail it.
  await expect.poll(() => page.evaluate(() => toasts.length)).toBeGreaterThan(0);
  await expect.poll(address).toBe("/pagesBase/print/find"); // once more
  expect(await page.evaluate(() => toasts)).toEqual(["请先连接打印机"]);
  expect(await takeOff("belt")).toEqual([]);
});
