/*
 * Prints the receipt of one posted sale while the simulated printer drops out, sleeps or holds its
 * bytes, and checks that a later print brings a whole receipt. The tests share that bill and read
 * the paper from the printer's list of pieces, which each reading empties. Settings are stored
 * before the reload, and the reload before the print screen is opened.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { fast, fault, isIdle, readOff, takeOff, wearPrinters } from "./belt";
import { trader } from "./bills";
import { address, answer, ask, open, page, shop, store, tap, told, top, usePhone } from "./phone";

usePhone({ user: "clerk" });

let bill: { id: number; number: string };
beforeAll(async () => {
  const trade = trader(shop.db, ask);
  const { id, fields } = await trade.post("sale", [{ goods: trade.goods(), nums: 2, price: 3.5 }]);
  bill = { id, number: String(fields.number) };
});
// An init script runs at every page load, so the reload inside a test also builds the printers
// anew: no pieces, no fault, endless reach.
beforeEach(() => page.addInitScript(wearPrinters));

/** All of the receipt, and nothing of one that was torn. */
async function comesOut() {
  await page.getByText("打印完成").waitFor();
  const receipt = await readOff();
  expect(receipt).toContain(`单号: ${bill.number}`);
  expect(receipt).toContain("页脚");
  await answer("留在此页");
}
const walk = (reach: number) =>
  page.evaluate((pieces) => {
    belt.reach = pieces;
  }, reach);

async function breaksOff() {
  // The reach is compared with the pieces now on the belt, so this counts on comesOut having
  // emptied it: pieces 1 to 3 arrive, and the fourth calls lose().
  await walk(3);
  await tap("直接打印");
  await told("打印失败请稍后重试");
  await isIdle();
  // Throws away the three torn pieces; otherwise they would stand before the next receipt.
  await takeOff();
  await walk(Infinity);
  await tap("直接打印");
  await comesOut();
}

test("a printer that was carried away in mid-job prints again at the next tap", async () => {
  await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80" });
  await page.reload();
  await open(`/pagesBase/print/new?module=sale&id=${bill.id}`);
  await tap("直接打印");
  await comesOut();
  await breaksOff();
});

test("one that sleeps holds nobody up for long: it prints when it is awake, or another one does", async () => {
  await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80" });
  await page.reload();
  await open(`/pagesBase/print/new?module=sale&id=${bill.id}`);
  await fault("asleep");
  await tap("直接打印");
  await told("打印机自动连接失败，请重新选择打印机");
  await isIdle();
  // Clearing the fault does not end a connect that already waits: later ones wait too until
  // disconnect() is called, so the receipt also shows that the application gave up properly.
  await fault("");
  await tap("直接打印");
  await comesOut();

  await page.evaluate(() => belt.lose());
  await answer("确定"); // 蓝牙连接已断开
  await fault("asleep");
  await tap("直接打印");
  await told("打印机自动连接失败，请重新选择打印机");
  await store({ playedPrinters: true });
  await tap("设置打印机");
  await tap("演示打印机 80毫米");
  await answer("留在此页");
  await top().locator(".paper", { hasText: bill.number }).waitFor();
});

test("classic Bluetooth: a port that was lost, while it printed or between two receipts, is opened anew", async () => {
  await store({ printJd: "true" });
  await page.reload();
  await open(`/pagesBase/print/new?module=sale&id=${bill.id}`);
  await comesOut();
  await breaksOff();
  await page.evaluate(() => belt.lose());
  await tap("直接打印");
  await comesOut();

  await page.reload(); // the browser no longer tells its ports apart
  await told("请先连接打印机");
  await comesOut();
});

test("the compatible screen: a bill that is opened again while it is printed still comes when that breaks off", async () => {
  await store({ ...fast, printMode: "jr" });
  await page.reload();
  const openBill = () => open(`/pagesBase/print/connect?module=sale&id=${bill.id}`);
  await openBill();
  // Held before the connection is made, so that not even the first piece arrives while the bill is
  // left and opened again.
  await page.evaluate(() => {
    belt.isHeld = true;
  });
  await answer("确定"); // 当前未连接蓝牙打印机 是否立即连接
  await top().getByText("打印中").waitFor();
  await page.goBack();
  await expect.poll(address).not.toContain("connect");
  await openBill();
  await walk(3);
  await page.evaluate(() => {
    belt.isHeld = false;
  });
  await told("打印失败请稍后重试");
  await takeOff();
  await walk(Infinity);
  await answer("确定");
  await comesOut();
});
