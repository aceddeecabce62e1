/*
 * Plays two stories on the phone's screens against running programs. The first starts a program in
 * an empty folder, names the shop, enters goods, packs some of them into gift boxes, sells one,
 * and then holds papers, stock, funds and profit against each other. Its helpers build on what the
 * earlier ones stored, so their order is fixed: cups before boxes, boxes before the sale. The
 * second clears the demonstration data, deletes what is left through calls and counts the money.
 * Both end with checkBooks over the database and the calls.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import type { Named } from "../contract/named";
import { Db } from "../server/db/database";
import { fast, readOff, wearPrinters } from "./belt";
import { field, pick } from "./billWords";
import { connect } from "./client";
import { checkBooks } from "./invariants";
import { checkBill, readPdf, readPicture } from "./pencil";
import { address, answer, ask, open, page, quiet, shop, store, tap, told, top, usePhone } from "./phone";
import { startProgram } from "./program";
import { signInAt } from "./shop";

usePhone();

/**
 * The large limit is there to get a whole list in one answer. Fields of the caller are spread last
 * and would replace it.
 */
const rowsOf = async (module: string, fields = {}) =>
  (await ask(`/${module}/lists`, { limit: 1000, ...fields })).info as Named[];

/** Classes go after those below them. Gives why somebody stays. */
async function deleteAll(module: string, pid?: Named["id"]): Promise<string[]> {
  // Refusals are gathered instead of thrown, so one run names everybody who stays, not just the
  // first.
  const refusals: string[] = [];
  // Without a pid the second argument is undefined and the default {} of rowsOf applies, so the
  // field is not sent at all.
  for (const { id, name } of await rowsOf(module, pid && { pid })) {
    // For a class with nothing below it the inner call finds no rows and gives an empty list,
    // which ends the descent.
    if (module.endsWith("_class")) refusals.push(...(await deleteAll(module, id)));
    const { state, info } = await ask(`/${module}/del`, { id });
    if (state !== "success") refusals.push(`${name}: ${String(info)}`);
  }
  return refusals;
}

/** What 资金流水 says on top. */
const fundsShown = async () =>
  (await top().locator(".figure").allInnerTexts()).map((text) => text.replaceAll(/\s/g, ""));

/**
 * Polled, because a tap returns before the next screen has taken over the address.
 */
const at = (screen: string) => expect.poll(address).toBe(screen);
const button = (name: string) => top().getByRole("button", { name, exact: true });
/**
 * Playwright refuses to tap when several elements match, hence first().
 */
const place = (text: string) => top().getByPlaceholder(text, { exact: true }).first();
const footer = (name: string) => top().locator(".screen-foot").getByText(name, { exact: true });
const confirm = () => button("确定").tap();

/**
 * The figures at the end rest on there being two colours: 2 × 5 cups at first, 2 × 2 packed into
 * boxes, 6 left.
 */
const colours = ["天青", "月白"];

/** Starts in an empty folder, which is gone afterwards, and signs the phone in as the start says. */
async function startOwnShop() {
  const folder = mkdtempSync(join(tmpdir(), "own-"));
  const program = startProgram(join(folder, "data"), { DEMO: "0" });
  // Registered before the first await, so a start that fails is tidied up as well. The program has
  // to be dead before its folder goes, since it keeps its data there.
  onTestFinished(async () => {
    await program.kill();
    rmSync(folder, { recursive: true, force: true });
  });
  const { address: link, user, password } = await program.opened;
  // An init script reaches only documents that are loaded after it was added, so it has to come
  // before the sign-in.
  await page.addInitScript(wearPrinters);
  await signInAt(link, page, user, password);
  const db = new Db(join(folder, "data", "data.sqlite"));
  // Vitest runs these hooks in reverse order: the database is closed first, then the program is
  // killed and the folder removed.
  onTestFinished(() => db.close());
  return { db, own: await (await connect(link)).login(user, password) };
}

/**
 * Changes the merchant that the start has made. The tap on 编辑 needs exactly one match, so a second
 * merchant in the list would make it fail.
 */
async function nameShop(name: string) {
  await open("/pagesBase/merchant/lists");
  await button("编辑").tap();
  await at("/pagesBase/merchant/merchant");
  await quiet();
  await field("名称").fill(name);
  await footer("保存").tap();
  await at("/pagesBase/merchant/lists");
  await top().getByText(name).waitFor();
}

async function saveGoods(name: string) {
  await footer("保存").tap();
  await at("/pagesMain/goods/lists");
  await top().locator(".load-row", { hasText: name }).waitFor();
}

async function prompt(text: string) {
  // Prompts follow one another here, so only the visible dialog counts; one that stays hidden in
  // the page must not match.
  const dialog = top().locator(".van-dialog:visible");
  await dialog.locator("input").fill(text);
  await dialog.getByText("确定", { exact: true }).tap();
  await told("添加成功");
}

/** Five pieces of each colour are there at first. */
async function enterCups() {
  await open("/pagesMain/goods/lists");
  await button("新增").tap();
  await at("/pagesMain/goods/goods");
  await place("请输入名称").fill("茶杯");
  await place("请选择辅助属性").tap();
  await at("/pagesMain/goods/attributeChoose");
  await button("新增").tap();
  await prompt("釉色");
  for (const colour of colours) {
    await button("新增釉色选项").tap();
    await prompt(colour);
    await button(colour).tap();
  }
  await confirm();
  // Two chosen colours make two items. Waiting for that count shows that the choice has arrived
  // before prices are filled in.
  await top().getByText("2个单品").waitFor();
  // This price carries the later sums: four cups at 10 make the 40 that two boxes cost.
  await field("进货价").fill("10");
  await field("批发价").fill("18");
  await place("启用软件前已有库存").tap();
  await place("请设置期初库存").tap();
  await at("/pagesMain/goods/stockNumsCfg");
  // The two amounts have the same placeholder and are told apart by position only.
  for (const item of [0, 1]) await top().getByPlaceholder("请输入", { exact: true }).nth(item).fill("5");
  await confirm();
  await at("/pagesMain/goods/stockCfg");
  await confirm();
  await at("/pagesMain/goods/goods");
  await saveGoods("茶杯");
}

/**
 * Gets neither a purchase price nor opening stock, so whatever the box costs later can only come
 * from the cups packed into it.
 */
async function enterBox() {
  await open("/pagesMain/goods/lists");
  await button("新增").tap();
  await at("/pagesMain/goods/goods");
  await place("请输入名称").fill("对杯礼盒");
  await field("批发价").fill("50");
  await saveGoods("对杯礼盒");
}

async function makeBoxes() {
  await open("/pagesOther/packdis/packdis");
  await tap("选择原商品");
  await at("/pagesMain/goods/lists");
  await top().locator(".goods-row", { hasText: "茶杯" }).locator(".van-button").tap();
  const drawer = top().locator(".line-drawer:visible");
  // Two of each colour take four cups out of stock.
  for (const colour of colours) await drawer.locator(".item", { hasText: colour }).getByLabel("数量").fill("2");
  await drawer.getByText("完成").tap();
  await tap("下一步");
  await at("/pagesOther/packdis/packdis");
  await tap("选择新商品");
  await at("/pagesMain/goods/lists");
  // Each tap adds one box, so two boxes share the cost of the four cups: 4 × 10 / 2 = 20 each.
  for (const _ of [1, 2]) await top().locator(".load-row", { hasText: "对杯礼盒" }).locator("button").last().tap();
  await tap("下一步");
  await at("/pagesOther/packdis/packdis");
  await tap("确认结算");
  await at("/pagesCfg/common/suc");
}

/** To 散客, who pays at once. */
async function sellBox() {
  await open("/pagesSale/sale/sale");
  await pick("客户", "散客");
  await tap("选择商品");
  await at("/pagesMain/goods/lists");
  await top().locator(".load-row", { hasText: "对杯礼盒" }).locator("button").last().tap();
  await tap("下一步");
  await at("/pagesSale/sale/sale");
  await pick("结算账户", "");
  await tap("全收");
  await tap("确认结算");
  await at("/pagesCfg/common/suc");
}

/** What the customer is given of the sale that has just been saved. */
async function takePapers() {
  await store(fast);
  await quiet();
  await tap("打印小票");
  await page.getByText("打印完成").waitFor();
  const receipt = await readOff();
  await answer("立即返回");
  await at("/pagesCfg/common/suc");
  // The wait starts together with the tap; started afterwards, it could miss a download that comes
  // quickly.
  const [file] = await Promise.all([page.waitForEvent("download"), tap("下载PDF")]);
  const paper = readPdf(readFileSync(await file.path()));
  await tap("分享图片/电子单");
  const [asked] = await Promise.all([page.waitForRequest(/isImg=1/), tap("图片分享")]);
  await top().locator(".paper-picture img").waitFor();
  // The picture is fetched once more from the address the phone asked for, because readPicture
  // works on its text and not on the image shown.
  const picture = readPicture(await (await fetch(asked.url())).text());
  return { receipt, paper, picture };
}

test("from an empty folder to a sale: the shop is named once, and what was made of goods costs what they did", async () => {
  const { own, db } = await startOwnShop();
  const name = "青瓷小铺";
  await nameShop(name);
  await enterCups();
  await enterBox();
  await makeBoxes();
  await sellBox();
  const { receipt, paper, picture } = await takePapers();
  expect(receipt).toContain(`店铺名称:${name}`);
  expect(receipt).toContain("合计实收:50.00");
  for (const sheet of [paper, picture]) {
    expect(sheet[0]).toEqual([name]);
    expect(checkBill(sheet)).toBe(0);
  }

  await open("/pagesRoom/room/lists");
  const inStock = (goods: string) => top().locator(".load-row", { hasText: goods }).innerText();
  // 10 cups less the 4 packed leave 6, still at 10.00.
  await expect.poll(() => inStock("茶杯")).toContain("库存：6.00 × ￥10.00");
  // Two boxes made and one sold leave 1, at the 20.00 worked out from the cups.
  await expect.poll(() => inStock("对杯礼盒")).toContain("库存：1.00 × ￥20.00");
  await open("/pagesFinance/log/lists");
  await expect.poll(fundsShown).toEqual(["收入￥50.00", "支出￥0.00"]);
  // Sold for 50 with a cost of 20 gives 30.00.
  expect((await own("/profit_by_goods/count")).info).toMatchObject({ grossProfit: "30.00" });
  await checkBooks(db, own);
});

test("a demonstration that was cleared leaves nobody who cannot be deleted, and no money that never was", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesAdvanced/sys/reInit");
  await tap("系统初始化【全部】");
  await answer("确定");
  // The second question has to be on screen before the next 确定, or that tap could still meet the
  // first one.
  await page.getByText("请再次确认").waitFor();
  await answer("确定");
  await told("初始化成功");

  await open("/pagesSale/customer/lists");
  const customer = top().locator(".record", { hasText: "杭州丰足商贸有限公司" });
  await customer.getByText("删除", { exact: true }).tap();
  await answer("确定");
  await told("删除成功");
  await customer.waitFor({ state: "detached" });

  const classes = ["customer_class", "supplier_class", "goods_class"];
  const refusals: string[] = [];
  // Classes stand last in the list, so customers and suppliers are gone before the classes they
  // may belong to are asked to go.
  for (const module of ["customer", "supplier", "salesman", "brand", ...classes]) {
    refusals.push(...(await deleteAll(module)));
  }
  // Compared with an empty list rather than by length, so that a failure prints the names and the
  // reasons.
  expect(refusals).toEqual([]);

  const accounts = await rowsOf("account");
  for (const { id } of accounts) {
    expect(await ask("/account/save", { id, initial: 1000 })).toMatchObject({ state: "success" });
  }
  await open("/pagesFinance/log/lists");
  // With 1000 in each account the number of accounts stands in front of 000.00: three accounts
  // would show 收入￥3000.00. Anything left from the demonstration would change the sum.
  await expect.poll(fundsShown).toEqual([`收入￥${accounts.length}000.00`, "支出￥0.00"]);
  await checkBooks(shop.db, ask);
});
