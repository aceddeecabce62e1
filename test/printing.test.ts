/*
 * Follows a bill from the screen to the paper, with printers that `wearPrinters` puts into the
 * page in place of real ones. A test sells something through `trade`, signs in, stores what the
 * phone knows of printers, opens a print screen and reads with `readOff` what was printed. The
 * page's `belt` and `browserList` let it delay connections and count requests for a printer. The
 * phone is new for each test, but print settings live in the shop that all tests share, so tests
 * that change them end with `/prints/resetSet`.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { now } from "../server/calls/fields";
import { trader } from "./bills";
import { slow } from "./billWords";
import { fast, fault, isIdle, readOff, takeOff, wearPrinters } from "./belt";
import {
  address,
  answer,
  ask,
  go,
  hand,
  holdBack,
  open,
  page,
  quiet,
  sent,
  shop,
  store,
  stored,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone();

let trade: ReturnType<typeof trader>;
let goods: number;
beforeAll(() => {
  trade = trader(shop.db, ask);
  goods = trade.goods({ name: "苹果汁", code: "6901234567892", spec: "500ml" });
});

const sell = async (more = {}) => {
  const { id, fields } = await trade.post("sale", [{ goods, nums: 2, price: 3.5 }], more);
  return { id, number: String(fields.number) };
};

beforeEach(async () => {
  // This hook needs the page that the one of `usePhone` makes. An init script reaches documents
  // that are loaded after it is added; with a user given, `usePhone` would sign in before the
  // printers are there.
  await page.addInitScript(wearPrinters);
});

test("a clerk chooses her printer once; after that a tap is a receipt, and after a reload one tap more", async () => {
  const { number } = await sell();
  await shop.signIn(page, "clerk");
  await store(fast);
  await open(`/pagesCfg/common/suc?module=sale&pages=pagesSale&title=销售单&number=${number}`);
  await expect.poll(() => sent("/sale/getInfo").length).toBe(1);
  await quiet();
  await tap("打印小票");
  await page.getByText("打印完成").waitFor(); // the browser's list was the only thing to touch
  const receipt = await readOff();
  expect(receipt).toContain(`单号: ${number}`);
  expect(receipt).toContain("[6901234567892]苹果汁/500ml");
  expect(await stored("print_device_name_sale")).toBe("Belt-80");
  await answer("立即返回");
  await expect.poll(address).toBe("/pagesCfg/common/suc");

  await tap("打印小票");
  await page.getByText("打印完成").waitFor();
  // Two receipts of one bill differ in the time of printing, so that part is cut off before they
  // are compared.
  expect((await readOff()).split("打印时间")[0]).toBe(receipt.split("打印时间")[0]);
  expect(await page.evaluate(() => browserList.asked.length)).toBe(1);

  await answer("留在此页");
  await page.reload();
  await isIdle();
  expect(await page.evaluate(() => browserList.asked)).toEqual([]); // a browser shows its list only after a tap
  await tap("直接打印");
  await page.getByText("打印完成").waitFor();
  // The reload has started a new list, so this is the one request since then. It names the stored
  // printer and so offers no other.
  expect(await page.evaluate(() => browserList.asked)).toMatchObject([{ filters: [{ name: "Belt-80" }] }]);
});

test("when no paper comes she knows why, and no button stays busy", async () => {
  const { id } = await sell();
  await shop.signIn(page, "clerk");
  // With a printer remembered, the screen tries to print as soon as it is opened, so the first
  // fault has to be set before that.
  await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80", print_service_id_sale: "" });
  await open("/pagesSale/sale/lists");
  await fault("off");
  await open(`/pagesBase/print/new?module=sale&id=${id}`);
  await page.getByText("未找到蓝牙设备, 请打开蓝牙后重试。").waitFor();
  await answer("确定");
  // The fault "off" is met on opening and ends in a dialog. These three are met by a tap and end
  // in a passing message, after which the screen must come to rest before the next tap.
  for (const [name, words] of [
    ["closed", "未选择打印机"],
    ["gone", "打印机自动连接失败，请重新选择打印机"],
    ["write", "打印失败请稍后重试"],
  ] as const) {
    await fault(name);
    await tap("直接打印");
    await told(words);
    await isIdle();
    expect(await page.getByText("打印完成").count()).toBe(0);
  }
  await fault("");
  await takeOff();
  await top()
    .getByRole("button", { name: "直接打印" })
    .evaluate((button: HTMLElement) => {
      // Both clicks happen in one task of the page, before it can redraw the button as busy, which
      // two taps from the test could not ensure.
      button.click();
      button.click();
    });
  await page.getByText("打印完成").waitFor();
  // Two parts mean that 单号 stands there once, so the double click gave one receipt.
  expect((await readOff()).split("单号: ")).toHaveLength(2);
});

test.each(["/pagesBase/print/new", "/pagesBase/print/connect"])(
  "%s: bills that are opened while another one is printed come after it, once, also for who leaves",
  async (screen) => {
    const bills = [await sell(), await sell(), await sell(), await sell()];
    await shop.signIn(page, "clerk");
    await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80" });
    await open("/pagesBase/print/connect");
    await answer("确定"); // 当前未连接蓝牙打印机 是否立即连接
    await top().getByText("已连接", { exact: true }).waitFor();
    await open("/pagesSale/sale/lists");
    await page.evaluate(() => {
      belt.isHeld = true;
    });
    const last = bills.at(-1)!;
    // The first bill is opened twice, so the screens ask for 1, 1, 2, 3, 4 and the paper must
    // carry 1, 2, 3, 4. The belt is held throughout, so the first is still being printed when the
    // last is opened.
    for (const bill of [bills[0]!, ...bills]) {
      await open(`${screen}?module=sale&id=${bill.id}`);
      await top().getByText("打印中").waitFor();
      if (bill === last) break;
      await page.goBack();
      await expect.poll(address).toBe("/pagesSale/sale/lists");
    }
    await page.evaluate(() => {
      belt.isHeld = false;
    });
    await answer("留在此页");
    const numbers = [...(await readOff()).matchAll(/单号: (\S+)/g)].map(([, number]) => number);
    expect(numbers).toEqual(bills.map(({ number }) => number));
  },
);

test("Back while the printer is being connected leaves one screen, and the printer is remembered", async () => {
  const { number } = await sell({ time: now() });
  await shop.signIn(page, "clerk");
  await store(fast);
  await open("/pagesSale/sale/lists");
  await page.evaluate(() => {
    // Slows the connecting down so that Back is pressed while it is under way.
    belt.sleep = 2500;
  });
  await top().locator(".bill-row", { hasText: number }).getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("打印").tap();
  await expect.poll(() => page.evaluate(() => browserList.asked.length)).toBe(1);
  await page.goBack();
  await expect.poll(() => stored("print_device_name_sale")).toBe("Belt-80");
  // Read once the printer's name is stored, when the connecting has succeeded: had that led back
  // one more screen, the address would no longer be this one.
  expect(await address()).toBe("/pagesBase/print/machine");
  await page.goBack();
  await answer("立即返回");
  await expect.poll(address).toBe("/pagesSale/sale/lists");
});

test("so does Back while one with classic Bluetooth is paired, and the receipt comes", async () => {
  const { id, number } = await sell();
  await shop.signIn(page, "clerk");
  await store({ printJd: "true" });
  await open("/pagesSale/sale/lists");
  await page.evaluate(() => {
    belt.isShy = true;
  });
  // `go` and not `open`, which would wait for an address that the screen may already have left for
  // the pairing.
  await go(`/pagesBase/print/new?module=sale&id=${id}`);
  await expect.poll(() => page.evaluate(() => belt.isConnected)).toBe(true);
  await page.goBack();
  await expect.poll(address).toBe("/pagesBase/print/new");
  await page.evaluate(() => {
    belt.isShy = false;
  });
  await told("链接成功");
  await page.getByText("链接成功").waitFor({ state: "hidden" }); // who is still there is led back then
  await quiet();
  await answer("留在此页");
  expect(await readOff()).toContain(`单号: ${number}`);
  expect(await address()).toBe("/pagesBase/print/new");
});

test("a printer that is chosen after a reload is there for the receipt", async () => {
  const { id } = await sell();
  await shop.signIn(page, "clerk");
  await store({ ...fast, playedPrinters: true });
  await open("/pagesSale/sale/lists");
  // Without a printer it leads on at once.
  await page.evaluate((to) => {
    location.hash = to;
  }, `/pagesBase/print/new?module=sale&id=${id}`);
  await expect.poll(address).toBe("/pagesBase/print/find");
  // The reload wipes what the application held in memory, so the bill that waits for a printer has
  // to be found again without it.
  await page.reload();
  await tap("演示打印机 80毫米");
  await page.getByText("打印完成").waitFor();
  await answer("立即返回");
  await expect.poll(address).toBe("/pagesSale/sale/lists");
});

test("quick changes of one row all count, and pictures outlive a look at the other tab", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesBase/print/saleSet");
  // Answers to this path are delayed, so the text is changed while the change of the tick is still
  // on its way.
  await slow(700, "prints/upSet");
  await top().getByLabel("显示条形码").tap();
  await top().getByLabel("编辑条形码").tap();
  await top().locator(".set-popup input").fill("条码");
  await top().getByRole("button", { name: "确认" }).tap();
  await top().getByLabel("编辑条形码").getByText("条码", { exact: true }).waitFor();
  // One entry holds both changes: `ifshow` is 2 for unticked and 1 for ticked, and the new text
  // has not undone it.
  expect((await ask("/prints/getSet")).info).toMatchObject({ cfg: [{ fieldid: "code", text: "条码", ifshow: 2 }] });
  await quiet();

  // The waiting begins before the tap, as the file chooser might otherwise open with nobody
  // listening. Awaiting it here would block the tap.
  const pick = page.waitForEvent("filechooser");
  await top().getByLabel("添加图片").tap();
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 40, height: 40 } });
  await (await pick).setFiles({ name: "a.png", mimeType: "image/png", buffer: picture });
  await expect.poll(() => sent("/prints/upSet").at(-1)?.fieldId).toBe("img");
  await tap("远程打印设置");
  await tap("小票打印设置");
  expect(await top().getByLabel("删除图片").count()).toBe(1);
  await ask("/prints/resetSet");
});

test("nothing can be ticked before the settings are there; a tick keeps what the company has named", async () => {
  // The company's own word for 编号, still unticked. The tick below has to keep 货号, which it can do
  // once the screen has the settings.
  await ask("/prints/upSet", { fieldId: "gnumber", text: "货号", ifShow: 2, fieldname: "编号" });
  await shop.signIn(page, "demo");
  const letGo = await holdBack("prints/getSet");
  await open("/pagesBase/print/saleSet");
  await top().getByText("加载中").waitFor();
  expect(await top().getByRole("checkbox").or(top().getByLabel("添加图片")).count()).toBe(0);
  letGo();
  await top().getByLabel("显示编号").tap();
  await told("设置成功");
  expect((await ask("/prints/getSet")).info).toMatchObject({ cfg: [{ fieldid: "gnumber", text: "货号", ifshow: 1 }] });
  await top().getByLabel("添加图片").waitFor();
  await ask("/prints/resetSet");
});

test("what is unticked is gone from the next receipt, on a sale only", async () => {
  const { id } = await sell();
  await shop.signIn(page, "demo");
  await store({ ...fast, print_device_id_sale: "belt", print_device_name_sale: "Belt-80" });
  await open("/pagesBase/print/saleSet");
  await top().getByLabel("显示条形码").tap();
  await told("设置成功");
  // Here 2 is text because a posted form carries nothing but text, whereas the server's answer has
  // it as a number.
  expect(sent("/prints/upSet")[0]).toMatchObject({ fieldId: "code", text: "条形码", ifShow: "2", fieldname: "条形码" });
  await top().getByLabel("编辑单号").tap();
  await top().locator(".set-popup input").fill("编码");
  await top().getByRole("button", { name: "确认" }).tap();
  await top().getByLabel("编辑单号").getByText("编码").waitFor();
  await tap("纸张大小");
  await page.locator(".van-action-sheet").getByText("58mm").tap();
  await top().getByText("58mm").waitFor();
  await open(`/pagesBase/print/new?module=sale&id=${id}`);
  await page.getByText("打印完成").waitFor();
  const receipt = await readOff();
  expect(receipt).toContain("编码: ");
  // On 58mm paper a dividing line is 32 characters long.
  expect(receipt).toContain(`\n${"-".repeat(32)}\n`);
  expect(receipt).not.toContain("[690");
  expect((await ask("/prints_re_sale/getSet")).info).toMatchObject({ cfg: [] });
  await ask("/prints/resetSet");
});

test("the pencil shows what receipts say of the store: its own words while it has them, else the shop's", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesBase/print/saleSet");
  const name = top().getByRole("button", { name: "编辑店铺名称", exact: true });
  // Leaving `words` out keeps the content field as it is; an empty string clears it, which brings
  // the shop's own name back.
  const change = async (caption: string, words?: string) => {
    await name.tap();
    await top().getByLabel("显示文字").fill(caption);
    if (words !== undefined) await top().getByLabel("打印内容").fill(words);
    await top().getByRole("button", { name: "确认" }).tap();
    await top().locator(".set-popup").waitFor({ state: "hidden" });
  };
  await change("店名");
  await name.getByText("店名:恒兴日用百货").waitFor();
  const { info } = await ask("/merchant/getInfo", { id: 1 });
  await ask("/merchant/save", { ...(info as Record<string, string>), name: "新风小店" });
  // Setting the hash that the page already has changes nothing, so another screen comes between
  // and the settings are opened afresh.
  await open("/pagesBase/merchant/lists");
  await open("/pagesBase/print/saleSet");
  await name.getByText("店名:新风小店").waitFor();
  await change("店名", "小票店");
  await name.getByText("店名:小票店").waitFor();
  await change("店名", "");
  await name.getByText("店名:新风小店").waitFor();
  await ask("/prints/resetSet");
});

test("the compatible screen prints a waiting bill once, also on the screen's own printer", async () => {
  const { id } = await sell();
  await shop.signIn(page, "demo");
  await store({ ...fast, printMode: "jr", playedPrinters: true });
  await open(`/pagesBase/print/connect?module=sale&id=${id}`);
  await answer("确定");
  await tap("演示打印机 80毫米");
  await page.getByText("打印完成").waitFor();
  await answer("留在此页");
  await top().locator(".paper", { hasText: "苹果汁" }).waitFor();
  await tap("断开连接");
  await tap("重新扫描");
  await tap("演示打印机 58毫米");
  await top().getByText("演示打印机 58毫米 (已连接)").waitFor();
  // Nothing can be waited for where nothing should come, so a second print of the bill gets a
  // moment to show itself.
  await page.waitForTimeout(300);
  expect(await top().locator(".paper").count()).toBe(0);

  await tap("测试打印");
  await top().locator(".paper").waitFor();
  await quiet();
  await hand({ label_print_list: "[{}]" });
  await open("/pagesBase/goods/print");
  await top().getByText("请先选择打印模板").waitFor();
  // Without a template, the labels handed over must not be printed.
  expect(await top().locator(".paper").count()).toBe(0);
});

test("classic Bluetooth gets the same bytes through a port that the phone has paired", async () => {
  const { id, number } = await sell({ time: now() });
  await shop.signIn(page, "clerk");
  await store({ printJd: "true" });
  await open("/pagesSale/sale/lists");
  await top().locator(".bill-row", { hasText: number }).getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("打印").tap();
  await page.getByText("打印完成").waitFor();
  expect(await readOff()).toContain(`单号: ${number}`);
  expect(await stored("print_device_name_sale")).toBe("未知设备");
  expect(sent("/prints/getData").at(-1)).toMatchObject({ id: String(id) });
});

test("print settings are not shown by half: a lost answer about the company reads like 服装批发 switched off", async () => {
  shop.saveSettings({ is_pf: "1" });
  await shop.signIn(page, "demo");
  await quiet();
  let isLost = true;
  // The handler reads `isLost` at every call, so clearing the flag lets the next one through and
  // the route can stay in place.
  await page.route("**/api/sys_cfg/get", (route) => (isLost ? route.abort() : route.fallback()));
  await open("/pagesBase/print/saleSet");
  await top().getByText("重新加载").waitFor();
  expect(await top().getByRole("switch").count()).toBe(0);
  isLost = false;
  await tap("重新加载");
  await expect.poll(() => top().getByRole("switch", { name: "服装批发" }).getAttribute("aria-checked")).toBe("true");
  // The shop outlives the test, so the switch is put back.
  shop.saveSettings({ is_pf: "0" });
});
