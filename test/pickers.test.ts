/*
 * Drives the screens that pick serial numbers, batches and production dates, and checks what they
 * leave for the screen that asked. A test puts the starting choice into session storage with
 * `hand`, opens a picker by its link, ticks, types or scans, and reads the result back with
 * `handed`. Waiting for the home address makes sure that the picker has been left. The goods and
 * their four serial numbers are put into the shop once and serve the whole file.
 */
import { fileURLToPath } from "node:url";
import { beforeAll, expect, test } from "vitest";
import { choosePhoto } from "./browser";
import { address, answer, hand, handed, open, page, quiet, sent, shop, store, told, top, usePhone } from "./phone";

const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
const eanCode = "6901234567892";
const home = "/pages/index/index";

// Its hooks have to be registered before the `beforeAll` below, which already needs the running
// shop.
usePhone({ user: "demo" });

let warehouse: number;
let phones: number;

/** Puts a serial number of the goods on the shelf. */
const shelve = (code: string) =>
  shop.db.insert("book_serial", { goods: phones, code, warehouse, moved: 1, time: "2026-01-02 10:00:00", type: 0 });

beforeAll(() => {
  warehouse = shop.db.get<{ id: number }>("SELECT min(id) AS id FROM warehouse")!.id;
  phones = shop.db.insert("goods", { name: "手机", unit: 1 });
  for (const code of ["M1", "M2", "T3", eanCode]) shelve(code);
});

const button = (name: string) => top().getByRole("button", { name, exact: true });
const serial = (code: string) => top().locator(".serial-row", { hasText: code });
const codes = () => top().locator(".serial-row > :first-child").allTextContents();

const openPicker = (more = "") =>
  open(`/pagesMain/goods/snChoose?warehouse=${warehouse}&goods=${phones}&attr=&batch=&type=0${more}`);

const scanView = () => page.getByRole("dialog", { name: "扫码" });
/** The camera that opens by itself has no tap to open the choice of a picture with. */
const nextPhotograph = (picture: string) => choosePhoto(page, picture, () => scanView().getByText("拍照").tap());

test("ticked serial numbers go back in the order of the ticks; leaving hands over nothing", async () => {
  // T3 is ticked from the start, so the tap on it below takes the tick away. Had the screen handed
  // over its ticks on leaving, M2 and M1 would show up in `snCfgRet`.
  await hand({ snCfgRet: ["T3"], serialStatusFail: ["T3"] });
  await openPicker("&serial=T3");
  await serial("T3").getByText("状态不正确").waitFor();
  for (const code of ["M2", "M1", "T3"]) await serial(code).tap();
  await page.goBack();
  await answer("取消");
  await button("返回").tap();
  await answer("确定");
  await expect.poll(address).toBe(home);
  expect(await handed("snCfgRet")).toEqual(["T3"]);

  await openPicker("&serial=T3");
  await serial("M2").tap();
  await serial("M1").tap();
  // The mark on T3 was handed over for one opening: the second finds T3 still chosen but no longer
  // marked.
  expect(await top().getByText("状态不正确").count()).toBe(0);
  await button("确定").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("snCfgRet")).toEqual(["T3", "M2", "M1"]);
});

test("codes of a handheld scanner are ticked and unticked however fast they come", async () => {
  const scanner = { pdaOpen: "true", pdaAction: "scan.result", pdaLabel: "code" };
  await store({ playedSystem: "Android", ...scanner });
  await hand({ snCfgRet: ["T3"] });
  await openPicker();
  await serial("M1").waitFor();
  const scan = (...scanned: string[]) =>
    page.evaluate((all) => {
      // One synchronous loop sends them all, so no answer to an earlier code can be handled before
      // the next one comes. The action and the key in `extras` match what `scanner` has stored.
      for (const code of all) {
        dispatchEvent(new CustomEvent("broadcast", { detail: { action: "scan.result", extras: { code } } }));
      }
    }, scanned);
  await scan("M2", "T3", "M1");
  // T3 came in ticked and is unticked by its scan, while M2 and M1 gain a tick. The list shows
  // just the last code.
  await expect.poll(codes).toEqual(["M1"]);
  await scan("M");
  await told("匹配到多条序列号数据");
  await scan("X");
  await told("未匹配到序列号数据");
  await button("确定").tap();
  await expect.poll(() => handed("snCfgRet")).toEqual(["M2", "M1"]);
});

test("the camera goes on after a hit and asks after a miss; an answer after leaving is nobody's", async () => {
  await openPicker();
  await choosePhoto(page, ean, () => button("扫码").tap());
  await nextPhotograph(ean);
  await scanView().waitFor();
  await scanView().getByLabel("关闭").tap();
  // The same picture was read twice: the first hit ticked the number and the second unticked it.
  expect(await serial(eanCode).getAttribute("aria-checked")).toBe("false");

  await page.route("**/api/serial/lists", (route) => route.fulfill({ json: { state: "success", count: 0, info: [] } }));
  await choosePhoto(page, ean, () => button("扫码").tap());
  await page.getByText("未匹配到序列号数据，是否继续扫码？").waitFor();
  await answer("继续");
  await scanView().getByLabel("关闭").tap();
  await button("返回").tap();
  await answer("确定");
  await expect.poll(address).toBe(home);

  let reply = () => {};
  const left = new Promise<void>((done) => (reply = done));
  await openPicker();
  // Playwright asks the newest matching route first, so this one takes over from the empty answer
  // above and holds the search back until `reply` is called.
  await page.route("**/api/serial/lists", async (route) => {
    await left;
    await route.fulfill({ json: { state: "success", count: 0, info: [] } });
  });
  await choosePhoto(page, ean, () => button("扫码").tap());
  await scanView().waitFor({ state: "detached" });
  await button("返回").tap();
  await expect.poll(address).toBe(home);
  reply();
  // The late answer has to be dealt with before a count of 0 proves that no dialog came of it.
  await quiet();
  expect(await page.locator(".van-dialog:visible").count()).toBe(0);
});

test("new serial numbers are typed, counted up and scanned", async () => {
  await hand({ snCfgRet: ["A1", "A2"], serialStatusFail: ["A2"] });
  await open("/pagesMain/goods/snCfg");
  await serial("A2").getByText("状态不正确").waitFor();
  const code = top().getByPlaceholder("请输入序列号");
  // The space at the end is dropped, so this is the A1 that is there already. A duplicate empties
  // the field, whereas a comma leaves the text to be corrected.
  await code.fill("A1 ");
  await button("确认新增").tap();
  await told("序列号已存在请勿重复添加");
  expect(await code.inputValue()).toBe("");
  await code.fill("A3,A4");
  await button("确认新增").tap();
  await told("序列号不能包含逗号");
  expect(await code.inputValue()).toBe("A3,A4");

  await top().getByRole("switch").tap();
  const fill = async (prefix: string, start: string, count: string) => {
    await top().getByPlaceholder("请输入字母或数字").fill(prefix);
    await top().getByPlaceholder("请输入0或正整数").fill(start);
    await top().getByPlaceholder("请输入正整数").fill(count);
    await button("确认新增").tap();
  };
  // Two numbers from 0 are A0 and A1, and A1 is taken. Two from 009 are A9 and A10: the zeros in
  // front are not kept.
  await fill("A", "0", "2");
  await told("序列号重复请检查");
  await fill("A", "009", "2");
  await serial("A10").getByRole("button", { name: "删除" }).tap();
  await answer("确定");

  await choosePhoto(page, ean, () => top().getByText("连续扫码").tap());
  await nextPhotograph(ean);
  await page.locator(".van-dialog", { hasText: "序列号已存在请勿重复添加" }).waitFor();
  await answer("取消");
  await top().getByRole("switch").tap();
  await code.fill("B1");
  await code.press("Enter");
  // No Enter follows for B2; 确定 takes along what still stands in the field.
  await code.fill("B2");
  await button("确定").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("snCfgRet")).toEqual(["A1", "A2", "A9", eanCode, "B1", "B2"]);
});

test("清空 empties the line even when the screen is left without 确定", async () => {
  await hand({ snCfgRet: ["A1"] });
  await open("/pagesMain/goods/snCfg");
  await button("清空").tap();
  await answer("确定");
  await button("返回").tap();
  await answer("确定");
  await expect.poll(address).toBe(home);
  // An empty list and not ["A1"]: the clearing is handed over at once, without waiting for 确定.
  expect(await handed("snCfgRet")).toEqual([]);
});

test("a batch and a production date are picked from the stock of the warehouse", async () => {
  const { id: wipes } = shop.db.get<{ id: number }>("SELECT id FROM goods WHERE name = '洁净酒精消毒湿巾'")!;
  const ask = await shop.login();
  const stock = { warehouse, goods: wipes, attr: "", module: "xs", page: 1, limit: 30 };
  const [row] = (await ask("/batch/lists", stock)).info as Record<string, string>[];
  const { batch, product_time_str, nums } = row!;

  const link = `warehouse=${warehouse}&goods=${wipes}&attr=&module=xs`;
  await open(`/pagesMain/goods/batchChoose?${link}`);
  await top().getByText(`生产日期：${product_time_str}`).waitFor();
  // 确定 without a choice hands over nothing, while a tap on a batch hands it over and leads back by
  // itself.
  await button("确定").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("batchCfgRet")).toBeNull();

  await open(`/pagesMain/goods/batchChoose?${link}`);
  await top().getByRole("heading", { name: batch! }).tap();
  await expect.poll(() => handed("batchCfgRet")).toEqual({ batch, product_time_str, nums });

  await expect.poll(address).toBe(home);
  await open(`/pagesMain/goods/productTimeChoose?${link}&batch=${batch}`);
  await top().getByRole("heading", { name: product_time_str! }).tap();
  await expect.poll(() => handed("productTimeCfgRet")).toEqual({ product_time_str, nums });
  expect(sent("/product_time/lists")[0]).toMatchObject({ batch, module: "xs" });
});
