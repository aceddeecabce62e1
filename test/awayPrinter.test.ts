import { beforeAll, beforeEach, expect, test } from "vitest";
import { fast, fault, isIdle, readOff, takeOff, wearPrinter } from "./belt";
import { trader } from "./bills";
import { answer, ask, open, page, shop, store, tap, told, top, usePhone } from "./phone";

usePhone({ user: "clerk" });

let bill: { id: number; number: string };
beforeAll(async () => {
  const trade = trader(shop.db, ask);
  const { id, fields } = await trade.post("sale", [{ goods: trade.goods(), nums: 2, price: 3.5 }]);
  bill = { id, number: String(fields.number) };
});
beforeEach(() => page.addInitScript(wearPrinter));

/** All of the receipt, and nothing of one that was torn. */
async function comesOut() {
  await page.getByText("打印完成").waitFor();
  const receipt = await readOff();
  expect(receipt).toContain(`单号: ${bill.number}`);
  expect(receipt).toContain("页脚");
  await answer("留在此页");
}
const walk = (reach: number) => page.evaluate((pieces) => void (belt.reach = pieces), reach);

async function breaksOff() {
  await walk(3);
  await tap("直接打印");
  await told("打印失败请稍后重试");
  await isIdle();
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

/** A port as a browser keeps it: a lost one takes no bytes, and is opened again only once it was closed. */
function pairPort() {
  let stream: WritableStream | null = null;
  let isOpen = false;
  const fail = (name: string) => Promise.reject(new DOMException("", name));
  const port = Object.assign(new EventTarget(), {
    async open() {
      if (isOpen) return fail("InvalidStateError");
      isOpen = true;
      stream = new WritableStream({
        async write(bytes: Uint8Array) {
          for (let at = 0; at < bytes.length; at += 100) {
            if (belt.pieces.length >= belt.reach) {
              stream = null;
              return fail("NetworkError");
            }
            belt.pieces.push([...bytes.slice(at, at + 100)]);
          }
        },
      });
    },
    async close() {
      if (!isOpen) return fail("InvalidStateError");
      if (stream?.locked) throw new TypeError("locked");
      [isOpen, stream] = [false, null];
    },
  });
  Object.defineProperty(port, "writable", { get: () => stream });
  belt.lose = () => void (stream = null);
  const serial = { getPorts: async () => [port, new EventTarget()], requestPort: async () => port };
  Object.defineProperty(navigator, "serial", { value: serial });
}

test("classic Bluetooth: a port that was lost, while it printed or between two receipts, is opened anew", async () => {
  await page.addInitScript(pairPort);
  await store({ printJd: "true" });
  await page.reload();
  await open(`/pagesBase/print/new?module=sale&id=${bill.id}`);
  await comesOut();
  await breaksOff();
  await page.evaluate(() => belt.lose());
  await tap("直接打印");
  await comesOut();
});
