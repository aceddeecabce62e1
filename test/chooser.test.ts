/*
 * Drives the goods chooser through a Playwright page, opened as a sale bill would open it, and
 * checks the lines that it hands back. A test opens it with choose, picks goods by their rows or
 * in the drawer, and as a rule ends with next and handedBack. Several tests hold a price request
 * back with hold, which fixes whether the answer comes before or after a tap instead of leaving it
 * to the speed of the machine. The expected prices come from the shop's own demo goods unless a
 * test adds its own.
 */
import { expect, test } from "vitest";
import type { BillLine } from "../contract/bills";
import { trader } from "./bills";
import {
  address,
  answer,
  ask,
  handed,
  knowSettings,
  open,
  page,
  quiet,
  sent,
  shop,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });

/**
 * An empty name sets no filter and matches every row, which choose uses to wait for the first one.
 */
const row = (name: string) => top().locator(".goods-row", { hasText: name });
const drawer = () => top().locator(".line-drawer");
const next = () => top().getByRole("button", { name: "下一步" }).tap();
/**
 * Undefined as long as no search has been sent.
 */
const lastSearch = () => sent("/goods/lists").at(-1);

/**
 * Opens the bill page first, so that the chooser has it to return to; handedBack waits for that
 * address. An entry in query replaces the opening one of the same name, as saleType does for the
 * retail customer.
 */
async function choose(query: Record<string, string> = {}) {
  const { id, name } = shop.db.get<{ id: number; name: string }>("SELECT id, name FROM warehouse ORDER BY id LIMIT 1")!;
  await open("/pages/nav/sale");
  const opening = { pageType: "choose", chooseModule: "xs", warehouse: String(id), warehouseDis: name, saleType: "xs" };
  await open(`/pagesMain/goods/lists?${new URLSearchParams({ ...opening, needChooseWare: "1", ...query })}`);
  await row("").first().waitFor();
}
/**
 * The wait ends at a row that contains the text, so the text must be part of what the wanted row
 * shows.
 */
async function search(text: string) {
  await top().getByPlaceholder("名称、简拼、条形码、编号、规格、备注").fill(text);
  await page.keyboard.press("Enter");
  await row(text).first().waitFor();
}
async function type(place: string, text: string) {
  // Without exact, 单价 would also match the placeholder 请输入折后单价, and Playwright refuses to tap when
  // two fields fit.
  await drawer().getByPlaceholder(place, { exact: true }).tap();
  await page.keyboard.type(text);
}
/** Holds the answers back until the returned function is called. */
async function hold(path: string) {
  let release!: () => void;
  // A promise runs its function at once, so release is already set when it is returned.
  const released = new Promise<void>((done) => (release = done));
  // All matching requests wait for the same promise: one release lets them go, and those that come
  // later pass without delay. It must be awaited before the tap that sends the request, or that
  // request slips through.
  await page.route(`**/api${path}`, async (route) => {
    await released;
    await route.continue();
  });
  return release;
}
async function handedBack() {
  // The change of address shows that the chooser has left; only then is there a result to read.
  await expect.poll(address).toBe("/pages/nav/sale");
  return (await handed("goodsChooseRet")) as BillLine[];
}

test("one tap adds; what was picked outlives a search, and no line leaves before its price has come", async () => {
  await choose();
  await search("棉语儿童方巾");
  await row("棉语儿童方巾").getByLabel("添加").tap();
  await row("棉语儿童方巾").getByLabel("增加").tap();
  await top().getByText("1种2件").waitFor();
  await row("棉语儿童方巾").getByLabel("数量").tap();
  await page.keyboard.type("12"); // over the 2, not behind it
  await top().getByText("1种12件").waitFor();
  // The first goods has been picked before this, so the hold is there for the second one, whose
  // price 下一步 then has to wait for.
  const release = await hold("/goods/getReference");
  await search("清风软抽面巾纸");
  await row("清风软抽面巾纸").getByLabel("添加").tap();
  await next();
  await top().locator(".van-button--loading", { hasText: "下一步" }).waitFor();
  // A second tap during the wait must change nothing: the cart still counts 12 + 1 = 13 pieces of
  // two kinds.
  await next();
  await top().getByText("2种13件").waitFor();
  release();
  // 12 pieces at 9.2 make 110.4. A price that came from the server is handed over as text, the
  // total as a number.
  expect(await handedBack()).toMatchObject([
    { name: "棉语儿童方巾", attr: -1, nums: 12, price: "9.2", total: 110.4, unitName: "包" },
    { name: "清风软抽面巾纸", nums: 1, price: "19.9", total: 19.9 },
  ]);
});

test("a retail customer with a grade sees the price that his bill takes", async () => {
  const trade = trader(shop.db, ask);
  // The two prices differ to show which one is taken: with saleType ls it is the retail 30, not
  // the 20.
  trade.goods({ name: "零售砂锅", sell: 20, retail: 30 });
  const { id: grade } = shop.db.get<{ id: number }>("SELECT id FROM customer_grade WHERE name = '会员九五折'")!;
  // The grade must be stored before choose, which opens the chooser for this customer.
  shop.db.update("customer", trade.customer, { grade });
  await choose({ saleType: "ls", person: String(trade.customer) });
  expect(await row("零售砂锅").locator(".goods-price").innerText()).toContain("28.5");
  await row("零售砂锅").getByLabel("添加").tap();
  await next();
  // The price stays at 30, before the grade; 30 × 0.95 = 28.5 goes into discountprice, and the
  // total follows that.
  expect(await handedBack()).toMatchObject([{ price: "30", discountprice: 28.5, total: 28.5 }]);
});

test("no goods is sold for nothing because its price could not be asked for", async () => {
  await choose({ keyword: "棉语儿童方巾" });
  // An aborted request fails in the page as if the network were gone, without an answer from the
  // server.
  const noNetwork = (path: string) => page.route(`**/api/goods/${path}`, (route) => route.abort());
  await noNetwork("getReference");
  await row("棉语儿童方巾").getByLabel("添加").tap();
  await next();
  // Adding the goods asked once, and each 下一步 asks again while the price is lacking: two requests
  // here, three after the next tap. Waiting for the count keeps the taps apart.
  await expect.poll(() => sent("/goods/getReference").length).toBe(2);
  await next();
  await expect.poll(() => sent("/goods/getReference").length).toBe(3);
  expect(await address()).toBe("/pagesMain/goods/lists");
  await quiet();
  // From here the requests reach the server again, so one more 下一步 gets the price and takes the
  // line along.
  await page.unroute("**/api/goods/getReference");
  await next();
  expect(await handedBack()).toMatchObject([{ nums: 1, price: "9.2", total: 9.2 }]);
});

test("a drawer sets up a line: its unit has its own price, and what is typed is not overwritten by a late one", async () => {
  await choose({ keyword: "云柔原木抽纸" });
  expect(lastSearch()).toMatchObject({ keyword: "云柔原木抽纸", getType: "choose", chooseType: "4" });
  await row("云柔原木抽纸").getByText("选单位").tap();
  const price = () => drawer().getByPlaceholder("单价", { exact: true }).inputValue();
  await expect.poll(price).toBe("32.8");
  // The quantity is still zero, so the drawer refuses to close and says why.
  await drawer().getByText("完成").tap();
  await told("请先设置数量");
  await drawer().getByLabel("增加").first().tap();

  // Choosing the box asks for its price. Held back here, the answer is sure to come after the 120
  // has been typed.
  const release = await hold("/goods/getAllReference");
  await drawer().getByPlaceholder("请选择单位").tap();
  await page.locator(".van-action-sheet__item", { hasText: "箱" }).tap();
  await type("单价", "120");
  // The wait starts before the release, because an answer that came in between would be missed.
  const answered = page.waitForResponse("**/api/goods/getAllReference");
  release();
  await answered;
  await type("请输入折扣率", "90");
  await drawer().getByPlaceholder("请输入折后单价").tap(); // left empty, it keeps its value
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  await row("云柔原木抽纸").getByText("选单位").tap();
  // The late answer is not thrown away: it shows as the reference price of the box, while the
  // typed 120 stays the price of the line.
  await drawer().getByText("参考销售价：131.20 / 箱").waitFor();
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  await next();
  // 120 at 90 percent gives 108 for the one box.
  expect(await handedBack()).toMatchObject([
    { unitName: "箱", nums: 1, price: 120, discount: 90, discountprice: 108, total: 108 },
  ]);
});

test("a discount that is typed before the price has come is taken off it", async () => {
  // Set up before the page opens, so that no price can arrive before the discount is typed.
  const release = await hold("/goods/getAllReference");
  await choose({ keyword: "棉语儿童方巾" });
  await row("棉语儿童方巾").locator("h3").tap();
  await drawer().getByLabel("增加").first().tap();
  await type("请输入折扣率", "50");
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  // The drawer has closed with a discount but no price. Once 9.2 arrives, 50 percent of it makes
  // 4.6, in the line as in its total.
  release();
  await next();
  expect(await handedBack()).toMatchObject([{ discount: 50, discountprice: 4.6, total: 4.6 }]);
});

// Both cases run the same path and differ in when the price is let through: while the editor is
// open, or once 完成 has led back to the list.
test.each(["while", "after"])("a price that comes %s the line is open is not lost", async (when) => {
  const release = await hold("/goods/getReference");
  await choose({ keyword: "棉语儿童方巾" });
  await row("棉语儿童方巾").getByLabel("添加").tap();
  await top().getByText("合计：").tap();
  await top().locator(".chosen .cart-text").tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  if (when === "while") {
    const answered = page.waitForResponse("**/api/goods/getReference");
    release();
    await answered;
    await quiet();
  }
  await top().getByText("完成", { exact: true }).last().tap();
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  // In the first case this changes nothing, since a promise that is already resolved stays as it
  // is.
  release();
  await page.goBack(); // closes the list of what is chosen
  await top().locator(".chosen").waitFor({ state: "hidden" });
  await next();
  expect(await handedBack()).toMatchObject([{ nums: 1, price: "9.2", total: 9.2 }]);
});

test("a gift whose price comes late has it once it is none; an amount below zero turns the quantity round", async () => {
  await knowSettings({ isCanNumsF: "1" });
  await choose({ keyword: "棉语儿童方巾" });
  const release = await hold("/goods/getAllReference");
  await row("棉语儿童方巾").locator("h3").tap();
  await drawer().getByLabel("增加").first().tap();
  const gift = drawer().getByRole("switch");
  // Turned on while the price is held back, so the answer meets a line that is a gift; turning it
  // off again must bring up the 9.2.
  await gift.tap();
  const answered = page.waitForResponse("**/api/goods/getAllReference");
  release();
  await answered;
  await gift.tap();
  const price = drawer().getByPlaceholder("单价", { exact: true });
  await expect.poll(() => price.inputValue()).toBe("9.2");
  // The quantity was 1. An amount of -12.5 makes it -1 and the price 12.5, in place of 9.2, so the
  // price itself never falls below zero.
  await type("请输入金额", "-12.5");
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  await next();
  expect(await handedBack()).toMatchObject([{ nums: -1, price: 12.5, total: -12.5, zp: false }]);
});

test("清空条件 lets the class go and keeps what the bill asked for", async () => {
  await choose();
  await top().locator(".class-column").getByText("家纺毛巾").tap();
  await top().locator(".class-levels").getByText("床上用品").tap();
  // Two rows left show that the class has taken effect, so there is something to clear.
  await expect.poll(() => row("").count()).toBe(2);
  await top().getByText("筛选").tap();
  await top().getByText("清空条件").tap();
  // Only the class is emptied; chooseType and getType are still sent as the bill set them.
  await expect.poll(lastSearch).toMatchObject({ class: "", chooseType: "4", getType: "choose" });
  await expect.poll(() => top().locator(".class-column .on, .class-levels").count()).toBe(0);
  // The first tap must send a class with the search, the second one must send none.
  for (const chosen of [true, false]) {
    await top().locator(".class-column").getByText("家纺毛巾").tap(); // the second tap leaves the class
    await expect.poll(() => !!lastSearch()?.class).toBe(chosen);
  }
});

test("the list of chosen goods changes the choice itself; leaving asks while there is one", async () => {
  await choose({ keyword: "棉语儿童方巾" });
  await row("棉语儿童方巾").getByLabel("添加").tap();
  await top().getByText("合计：").tap();
  const chosen = top().locator(".chosen");
  await chosen.getByText("×1").tap();
  await chosen.getByLabel("增加").tap();
  // Asks only that the text is in the page, not that it can be seen, for the list of chosen goods
  // is still open.
  await top().getByText("1种2件").waitFor({ state: "attached" });
  await page.goBack();
  await chosen.waitFor({ state: "hidden" });
  // The first step back only closed the list. This one would leave the chooser, which asks because
  // a line is chosen; 取消 stays and keeps it.
  await page.goBack();
  await answer("取消");
  await top().getByText("合计：").tap();
  await chosen.getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("删除").tap();
  await answer("确定");
  await chosen.getByText("暂未选择任何商品").waitFor();
  await page.goBack();
  // The list must be gone before the row behind it can be tapped.
  await chosen.waitFor({ state: "hidden" });
  await row("棉语儿童方巾").getByLabel("增加").tap(); // counted anew, with its price
  await top().getByText("9.2").first().waitFor();
  await next();
  expect(await handedBack()).toMatchObject([{ nums: 1, price: "9.2" }]);
});

test("numbered pieces count themselves, and belong to the warehouse they were picked in", async () => {
  await choose({ keyword: "护眼台灯" });
  await row("护眼台灯").getByText("选择", { exact: true }).tap();
  await drawer().getByText("选择序列号").tap();
  // The pieces are tapped one after the other, and the two of them give the quantity of 2 that is
  // expected below.
  for (const at of [0, 1]) await top().locator(".serial-row").nth(at).tap();
  await top().getByText("确定", { exact: true }).tap();
  const nums = () => drawer().getByLabel("数量").first().inputValue();
  await expect.poll(nums).toBe("2");
  // With pieces picked, the quantity follows their number, so the button is refused and the 2
  // stays.
  await drawer().getByLabel("增加").first().tap();
  await told("已设置串码无法进行此操作");
  expect(await nums()).toBe("2");

  await drawer().getByPlaceholder("请选择出库仓库").tap();
  await answer("确定");
  await expect.poll(address).toBe("/pagesSale/warehouse/lists");
  // Choose opened with the first warehouse; the second by id is certain to be another one, so the
  // picked pieces no longer fit and the quantity falls to 0.
  const { name } = shop.db.get<{ name: string }>("SELECT name FROM warehouse ORDER BY id LIMIT 1 OFFSET 1")!;
  await top().locator(".record", { hasText: name }).tap();
  await expect.poll(nums).toBe("0");
  expect(await drawer().getByPlaceholder("请选择出库仓库").inputValue()).toBe(name);
});

test("a picked batch brings its date and its stock", async () => {
  await choose({ keyword: "酒精消毒湿巾" });
  await row("酒精消毒湿巾").getByText("选择", { exact: true }).tap();
  await drawer().getByLabel("增加").first().tap();
  await drawer().getByPlaceholder("请选择批次").tap();
  await answer("确定");
  const batch = top().locator(".record").first();
  // Stock and code are read before the tap, while the record is still on the screen.
  const stock = (await batch.getByText("数量：").textContent())!.replace("数量：", "");
  const code = (await batch.locator("h2").textContent())!;
  await batch.tap();
  await drawer().getByText(`库存：${stock}包`).waitFor();
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  await next();
  // The expected date is taken from the batch code itself: 20260131 would become 2026-01-31.
  const date = code.replace(/(\d{4})(\d\d)(\d\d)/, "$1-$2-$3");
  expect(await handedBack()).toMatchObject([{ nums: 1, batch: code, product_time_str: date }]);
});

test("a chosen line comes back from its editor with everything that was changed, or not at all", async () => {
  await choose({ keyword: "云柔原木抽纸" });
  await row("云柔原木抽纸").getByText("选单位").tap();
  await drawer().getByLabel("增加").first().tap();
  await drawer().getByText("完成").tap();
  await drawer().waitFor({ state: "hidden" });
  await top().getByText("合计：").first().tap();
  // A locator looks its element up anew at each use, so this one also serves after the chooser is
  // opened a second time below.
  const line = top().locator(".chosen .cart-text");
  await line.tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await top().getByText("单位", { exact: true }).tap();
  await page.locator(".van-action-sheet__item", { hasText: "箱" }).tap();
  const price = () => top().locator(".van-field", { hasText: "单价" }).first().locator("input").inputValue();
  // Waits until the price of the single piece has gone, then reads that of the box from the screen
  // to compare it with what is handed back.
  await expect.poll(price).not.toBe("32.8");
  const boxPrice = Number(await price());
  await top().getByText("完成").tap();
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await top().locator(".chosen").getByText("箱").first().waitFor();
  await top().locator(".chosen .van-popup__close-icon").tap();
  await top().locator(".chosen").waitFor({ state: "hidden" });
  await next();
  // The edited line must replace the old one; a leftover in others would mean that it had been
  // added beside it.
  const [back, ...others] = await handedBack();
  expect([back!.unitName, Number(back!.price), others]).toEqual(["箱", boxPrice, []]);

  // Second half: a line deleted in the editor must be gone from the list too.
  await choose({ keyword: "棉语儿童方巾" });
  await row("棉语儿童方巾").getByLabel("添加").tap();
  await top().getByText("合计：").first().tap();
  await line.tap();
  await top().getByText("删除").tap();
  await answer("确定");
  await top().locator(".chosen").getByText("暂未选择任何商品").waitFor();
});
