/*
 * Follows a bill or a customer's statement out of the application: as a link, a PDF, a picture or
 * a printed page. Each test gets a trader with a customer of its own; sales are posted through it
 * to the server, and then the screen that shares them is opened. The phone starts signed in as
 * `demo`, and a test that needs another reader takes a new phone, by name or with nobody signed
 * in.
 */
import { readFileSync } from "node:fs";
import { beforeEach, expect, test } from "vitest";
import { trader } from "./bills";
import { slow } from "./billWords";
import { doubleTap } from "./browser";
import {
  address,
  ask,
  hand,
  open,
  page,
  quiet,
  sent,
  shop,
  stored,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });

let own: ReturnType<typeof trader>;
beforeEach(() => {
  own = trader(shop.db, ask);
  // An `&` separates parameters in an address and starts an entity in HTML, so a name with one
  // shows whether it is carried through as plain text.
  shop.db.update("customer", own.customer, { name: "甲&乙" });
});

const sell = () => own.post("sale", [{ goods: own.goods(), nums: 2, price: 12.5 }]);
const openSale = async (sale: Awaited<ReturnType<typeof sell>>) => {
  await open(`/pagesSale/sale/sale?id=${sale.id}`);
  await expect.poll(() => top().locator(".screen-foot").getByText("打印").count()).toBe(1);
};
/**
 * Waits for the download before tapping, so a quick one is not missed. `start` is bytes 1 to 3: a
 * PDF begins with `%PDF` and a PNG has one byte before `PNG`, so each gives its own name.
 */
const download = async (tool: string) => {
  const [file] = await Promise.all([page.waitForEvent("download"), tap(tool)]);
  return {
    name: file.suggestedFilename(),
    start: readFileSync(await file.path())
      .subarray(1, 4)
      .toString(),
  };
};

test("a sale is sent as a card, which opens it on a phone without a login; another number opens nothing", async () => {
  const sale = await sell();
  await openSale(sale);
  await tap("分享");
  await tap("小程序分享");
  await told("未能分享，请再点一次"); // the browser lets nobody at its clipboard
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await openSale(sale);
  await tap("分享");
  await tap("小程序分享");
  await told("链接已复制");
  const link = await page.evaluate(() => navigator.clipboard.readText());

  await takePhone();
  await page.goto(link);
  await expect.poll(() => top().getByText("甲&乙").count()).toBe(1);
  // 2 pieces at 12.50 make 25.00, still to be paid in full.
  await expect
    .poll(() => top().locator(".shared-row", { hasText: "待支付" }).locator(".money").textContent())
    .toBe("￥25.00");
  await tap("应付金额");
  expect(await top().getByText("扣除定金：").count()).toBe(0);
  expect(await stored("token")).toBeFalsy();

  await takePhone();
  // Replaces everything from `number=` to the end of the link and leaves what stands before it.
  await page.goto(link.replace(/number=.*/, "number=XSD1"));
  await top().getByText("分享码不正确或已失效").waitFor();
  expect(await top().locator(".money").count()).toBe(0);
  expect(await page.locator(".toast").count()).toBe(0);
});

test("a bill comes as one file and as a photo, however fast it is tapped, also on a slow network", async () => {
  await openSale(await sell());
  await slow(300);
  await top().locator(".screen-foot").getByText("打印").tap();
  await doubleTap(top().getByText("下载PDF单据"));
  const file = await page.waitForEvent("download");
  expect(file.suggestedFilename()).toMatch(/^销售单-.+\.pdf$/);
  expect(sent("/prints_new/isCanDown")).toHaveLength(1);

  await tap("分享");
  await tap("图片分享");
  await expect.poll(address).toBe("/pagesOther/share/img");
  await tap("保存图片");
  await told("请等待图片创建完成");
  await top().locator(".paper-picture img").waitFor();
  expect(await download("保存图片")).toMatchObject({ name: expect.stringMatching(/\.png$/), start: "PNG" });
  const before = await top().locator(".paper-picture img").getAttribute("src");
  await tap("选择模板");
  await tap("简洁模板");
  await expect.poll(() => top().locator(".paper-picture img").getAttribute("src")).not.toBe(before);
  expect(await stored("cfg_print_sale_tpl")).toBe("2");
});

test("who goes back while a picture is made finds the screen below free", async () => {
  const sale = await sell();
  // A handler that neither continues nor aborts leaves the request open, so the wait notice stays
  // up.
  await page.route(/downPdf/, () => {}); // it never comes
  await open(`/pagesOther/share/img?module=sale&id=${sale.id}&isTt=0`);
  // Searched in the whole page, not in `top()`, since the notice must also be gone after the
  // screen has changed.
  const wait = page.locator(".over", { hasText: "加载中" });
  await wait.waitFor();
  await page.goBack();
  await expect.poll(address).toBe("/pages/index/index");
  await expect.poll(() => wait.count()).toBe(0);
});

test("a saved sale is printed through a page of the server, which closes itself", async () => {
  const goods = own.goods();
  // Sixty lines need more than one sheet: two drawings are expected in the frame and a page count
  // of 2 in the PDF.
  const sale = await own.post(
    "sale",
    Array.from({ length: 60 }, (_, line) => ({ goods, nums: 1, price: line + 1 })),
  );
  await open(`/pagesCfg/common/suc?module=sale&pages=pagesSale&title=销售单&number=${sale.fields.number}`);
  await expect.poll(() => sent("/sale/getInfo").length).toBe(1);
  await quiet();
  await tap("远程打印");
  await expect.poll(address).toBe("/pagesCfg/webview/webview");
  const paper = page.frameLocator(".web-page");
  await page.locator(".web-progress").waitFor({ state: "detached" });

  // Some phones print the page around the frame.
  const pdf = await page.pdf({ format: "A4" });
  expect(await paper.locator("svg").count()).toBe(2);
  // Latin-1 maps each byte to one character, so the page count can be searched for in a binary
  // file.
  expect(pdf.toString("latin1")).toContain("/Count 2");
  // In print the page around the frame must show no text of its own. The medium is set back
  // afterwards, because a button still has to be tapped.
  await page.emulateMedia({ media: "print" });
  expect(await page.locator("body").innerText()).toBe("");
  await page.emulateMedia({ media: null });

  await paper.getByText("完成", { exact: true }).tap();
  await expect.poll(address).toBe("/pagesCfg/common/suc");
});

test("a customer's statement asks for the customer, and comes as a file with all filters", async () => {
  await sell();
  await open("/pagesSale/sale/dz");
  await tap("下载PDF单据");
  await told("请先选择客户");
  await top().getByPlaceholder("请选客户").tap();
  await top().locator(".record", { hasText: "甲&乙" }).first().tap();
  await expect.poll(address).toBe("/pagesSale/sale/dz");
  expect(await download("下载PDF单据")).toMatchObject({ name: "对账单.pdf", start: "PDF" });
  await tap("图片分享");
  await top().locator(".paper-picture img").waitFor();
});

test.each([
  ["as a file", "下载PDF单据"],
  ["as a picture", "图片分享"],
])("who may not see a statement is told so %s", async (_, tool) => {
  await takePhone("keeper");
  // Puts the customer in place as if picked from the list, so the refusal is about the right and
  // not about a customer still to be chosen.
  await hand({ customerChooseRet: { id: own.customer, name: "甲&乙" } });
  await open("/pagesSale/sale/dz");
  await tap(tool);
  await told("抱歉您没有此权限");
});
