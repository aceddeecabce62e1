/*
 * Drives the sale screen in a browser on a handheld-sized stage and compares what it shows with
 * what is sent and stored. A test first puts goods, orders or earlier bills into the shop through
 * `trade`, then signs in, opens the screen by its route and taps through it. Results are read in
 * three places: the page, the save requests that `saves` lists, and the rows of `shop.db`. Most
 * amounts are small sums that can be redone by hand, so a changed expectation should be
 * recalculated from the goods' price and count.
 */
import { fileURLToPath } from "node:url";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { enter } from "../server/books/books";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, line, more, pick, scan, turnOnScanner, type } from "./billWords";
import { checkBooks } from "./invariants";
import {
  address,
  answer,
  ask,
  holdBack,
  open,
  page,
  quiet,
  sent,
  shop,
  store,
  tap,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";

/**
 * Lives in the page, not in the test process, so it can be read only inside a function given to
 * `page.evaluate`.
 */
declare const toasts: string[];

const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));

usePhone({
  browser: handheld,
  // The books are checked as well as the screen, so whatever bills a test leaves behind must still
  // agree with each other.
  after: () => checkBooks(shop.db, ask),
});

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
beforeEach(() => {
  // Tests switch settings on, such as `tax_open` or `enable_serial`, and these would change the
  // amounts and questions of the tests that follow. Only the row `auto_auditing` is kept.
  shop.db.run("DELETE FROM setting WHERE name <> 'auto_auditing'");
  // The clerk's test stops every warehouse but one, while the test about changing warehouses needs
  // a second one to choose.
  shop.db.run("UPDATE warehouse SET is_stop = 0");
});

/**
 * Form fields arrive as strings, so expected amounts are written "40" and not 40. Goods lines
 * travel as JSON in `tab` and have to be parsed first.
 */
const saves = () => sent("/sale/save");

/**
 * The route sits in the hash, so its query does too and `searchParams` of the whole address would
 * miss it: "#/pagesCfg/common/suc?number=A1" gives number=A1. A route without "?" gives an empty
 * set.
 */
const query = () => new URLSearchParams(new URL(page.url()).hash.split("?")[1]);
/**
 * Gives an empty array once the bill is deleted, and two rows if a number were ever used twice.
 */
const bills = (number: string) =>
  shop.db.all<{ id: number; approved: number }>("SELECT id, approved FROM bill WHERE number = ?", number);
/**
 * Takes whole rows, so comparing two snapshots notices a change in any column of the bill or its
 * lines.
 */
const stored = (id: number) => [
  shop.db.get("SELECT * FROM bill WHERE id = ?", id),
  shop.db.all("SELECT * FROM bill_line WHERE bill = ?", id),
];

test("a scanner that types presses nothing that was tapped before it, only who moves about by key does", async () => {
  const goods = trade.goods({ name: "碧螺春" });
  const { id } = await trade.post("sale", [{ goods, nums: 1, price: 10 }]);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
  // The code contains a space and ends with Enter, the two keys with which a browser presses a
  // focused button. If the tapped button reacted to them, the count would rise with each code.
  const typeCode = async () => {
    await page.keyboard.type("6901 2345");
    await page.keyboard.press("Enter");
  };
  const nums = () => line("碧螺春").locator(".number-box input").inputValue();
  await more("碧螺春");
  await typeCode();
  await typeCode();
  expect(await nums()).toBe("2");
  // Away and back again by key: the same button is focused as before, but now Enter and Space have
  // to press it, taking the count from 2 to 3 and then to 4.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect.poll(nums).toBe("3");
  await page.keyboard.press("Space");
  await expect.poll(nums).toBe("4");
  // Even after moving about by key, a code that is typed in adds nothing.
  await typeCode();
  expect(await nums()).toBe("4");
});

test("a saved sale is taken back, changed, approved again and copied; the copy is deleted and the sale stays", async () => {
  const goods = trade.goods({ name: "龙井茶" });
  // Three pieces at 10 make 30, and 27 was agreed, so a recalculated amount can be told from the
  // stored one.
  const retail = { discount: 27, actual: 27, priceType: 2 };
  const { id, fields } = await trade.post("sale", [{ goods, nums: 3, price: 10 }], retail);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}`);
  await top().getByText("已审核").waitFor();
  // Toasts are held until `passToasts` is called, which leaves time to go to another screen while
  // the success message is still pending.
  const passToasts = await holdToasts(page);
  await tap("反审核");
  await answer("确定");
  await told("反审核成功");
  await tap("客户"); // before the bill is loaded again
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  await passToasts();
  // The sale screen was left before it had loaded again, and must nevertheless show the new state
  // on return.
  await page.goBack();
  await top().getByText("未审核").waitFor();
  expect(await field("折后金额").inputValue()).toBe("27"); // nobody has changed the lines
  await more("龙井茶");
  // One more piece makes 4 × 10 = 40. A change to the lines replaces the agreed 27 by the
  // recalculated sum.
  await expect.poll(() => field("折后金额").inputValue()).toBe("40");
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(Object.fromEntries(query())).toMatchObject({ number: fields.number, isEdit: "1", totalPrice: "40" });
  // The same id shows that the bill was changed in place and not saved as a second one.
  expect(bills(String(fields.number))).toEqual([{ id, approved: 1 }]);

  await tap("查看单据详情");
  await top().getByText("已审核").waitFor();
  // Taken after the last change to the original, so that at the end neither copying nor deleting
  // the copy may have touched it.
  const before = stored(id);
  await tap("更多");
  await page.locator(".van-action-sheet").getByText("复制新增").tap();
  await top().getByText("复制销售单").waitFor();
  await line("龙井茶").waitFor();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const copy = query().get("number")!;
  // The last save is the copy; the one before it was the edit. An empty id makes it a new bill,
  // while the price type 2 comes over from the original.
  expect(saves().at(-1)).toMatchObject({ id: "", method: "direct", number: copy, total: "40", priceType: "2" });
  expect([copy === fields.number, bills(copy).length]).toEqual([false, 1]);

  await tap("返回列表");
  await top().locator(".bill-row", { hasText: copy }).getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("删除").tap();
  await answer("确定");
  await top().locator(".bill-row", { hasText: copy }).waitFor({ state: "detached" });
  expect(bills(copy)).toEqual([]);
  expect(stored(id)).toEqual(before);
});

// The empty object leaves the bill as it is; the other case removes its account. The questions
// must be the same in both.
test.each<Record<string, null>>([{}, { account: null }])(
  "whoever approves a changed sale that holds %j hears what is not saved",
  async (own) => {
    const { id } = await trade.post("sale", [{ goods: trade.goods({ name: "毛尖" }), nums: 3, price: 10 }]);
    // A posted sale is already approved, so its approval has to be withdrawn before the screen
    // offers 审核.
    await ask("/sale/auditing", { idStr: id, direction: "f", forceAud: 0 });
    shop.db.update("bill", id, own); // without its account it could not be saved
    await shop.signIn(page, "demo");
    await open(`/pagesSale/sale/sale?id=${id}`);
    const question = page.locator(".van-dialog__message");
    await tap("审核");
    expect(await question.textContent()).toBe("确定进行审核操作吗?");
    await answer("取消");
    await more("毛尖");
    await tap("审核");
    // Approval works on the stored bill, so after a change on the screen the question has to say
    // that this change will be lost.
    await expect.poll(() => question.textContent()).toBe("未保存的修改会丢失，确定进行审核操作吗?");
    await answer("取消");
    // Declining keeps the change: 4 × 10 = 40, where the stored bill has 30.
    expect(await field("折后金额").inputValue()).toBe("40");
  },
);

test("a sale that receipts have settled is saved beside them, and taken back only with those that the question names", async () => {
  const goods = trade.goods({ name: "碧螺春" });
  const { id, fields } = await trade.post("sale", [{ goods, nums: 5, price: 10 }]);
  const receipts: string[] = [];
  // Runs with 0, 10, 20, 30 and 40 paid, so five receipts of 10 settle the whole 50.
  for (let paid = 0; paid < 50; paid += 10) {
    receipts.push(String((await trade.receive(10, { saleId: id })).fields.number));
  }
  // Counts the receipts that still exist, since a deleted number contributes no row.
  const left = () => receipts.flatMap(bills).length;
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?number=${fields.number}`);
  await tap("反审核");
  await answer("确定");
  const question = page.getByText("此单据已关联收款单，确定先删除收款单吗？");
  await question.waitFor();
  const lines = receipts.map((number) => `【${number}】￥10.00`);
  // The first line is the question itself; after it comes one line for each receipt, in the order
  // in which they were made.
  const asked = (await question.innerText()).replaceAll("\u200b", ""); // there a line may end
  expect(asked.split("\n").slice(1)).toEqual(lines);
  await answer("取消");
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // Saving goes through at the first attempt, without force, and leaves all five receipts
  // standing.
  expect([saves().map(({ forceAud }) => forceAud), left()]).toEqual([["0"], 5]);

  await open(`/pagesSale/sale/sale?number=${fields.number}`);
  await tap("反审核");
  await answer("确定");
  await question.waitFor();
  // The second 确定 agrees to losing the receipts. The sale itself stays under its id, no longer
  // approved.
  await answer("确定");
  await told("反审核成功");
  expect([bills(String(fields.number)), left()]).toEqual([[{ id, approved: 0 }], 0]);
});

test("what is received stays within the due, and Back asks before unsaved goods are lost", async () => {
  const goods = trade.goods({ name: "毛尖" });
  const { id } = await trade.post("sale", [{ goods, nums: 5, price: 10 }]);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
  await line("毛尖").waitFor();
  // The due is 5 × 10 = 50, so 500 is cut down to 50 and the limit is told.
  await type("本次收款", "500");
  await told("本次付款不可超过:50");
  expect(await field("本次收款").inputValue()).toBe("50");
  // 50 − 60 leaves −10 to be received, and a negative due must stop the bill before anything is
  // sent.
  await type("其他费用", "-60");
  await tap("确认结算");
  await told("本单应收不正确");
  // The due is now 55, but the received amount is only limited by it and not raised to it.
  await type("其他费用", "5");
  expect(await field("本次收款").inputValue()).toBe("50");
  await page.goBack();
  await answer("取消");
  // Declining the question keeps the screen open, and the refused bill above has sent no request.
  expect([await address(), saves()]).toEqual(["/pagesSale/sale/sale", []]);
  await page.goBack();
  await answer("确定");
  await expect.poll(address).toBe("/pages/index/index");
});

test("a refused sale is mended and saved with the same number", async () => {
  saveSettings(shop.db, { not_zero_sale: "1" });
  const goods = trade.goods({ name: "铁观音" });
  // Three are bought and two sold, so one is left. The new bill, filled from that sale, asks for
  // two and is refused until one is taken off.
  await trade.post("purchase", [{ goods, nums: 3, price: 5 }]);
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 10 }]);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
  await line("铁观音").waitFor();
  await tap("确认结算");
  await told("库存不足");
  expect(await address()).toBe("/pagesSale/sale/sale");
  // Tapping the count brings up the number box, whose first button takes one off.
  await line("铁观音").locator(".cart-nums").tap();
  await line("铁观音").locator(".number-box button").first().tap();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // Both attempts carry the number and token of the first one, so a retry cannot become a second
  // bill. The comparison also demands exactly two requests.
  expect(saves().map(({ number, new_token }) => [number, new_token])).toEqual(
    Array(2).fill([saves()[0]!.number, saves()[0]!.new_token]),
  );
  expect(bills(saves()[0]!.number!)).toHaveLength(1);
});

test("a clerk sells from the only warehouse at retail prices, with a handheld scanner", async () => {
  const code = "6900000000017";
  trade.goods({ name: "白瓷杯", code, sell: 8, retail: 12.5 });
  // With one warehouse left there is nothing to choose: the field is not shown, yet the save still
  // names that warehouse.
  shop.db.run("UPDATE warehouse SET is_stop = 1 WHERE id <> ?", trade.warehouse);
  await shop.signIn(page, "clerk");
  await turnOnScanner();
  const asked: string[] = [];
  page.on("request", (request) => {
    if (request.url().endsWith("/goods/getByCode")) asked.push(request.postData()!);
  });
  await open("/pagesSale/sale/sale");
  await tap("销售类型");
  await page.locator(".van-action-sheet").getByText("零售").tap();
  for (const nums of [1, 2, 3]) {
    await scan(code);
    await top().getByText(`商品数量(${nums})`).waitFor();
  }
  // Only the first scan asks the server. The second and third raise the count of goods already on
  // the bill.
  expect(asked).toHaveLength(1);
  expect(new URLSearchParams(asked[0]).get("type")).toBe("6");
  expect(await top().getByText("出库仓库").count()).toBe(0);
  await pick("客户", "customer");
  await pick("结算账户", "account");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // 3 × 12.5 = 37.5 at the retail price; the ordinary price of 8 would give 24.
  expect(saves()[0]).toMatchObject({ priceType: "2", total: "37.5", warehouse: String(trade.warehouse) });
});

test("a prepaid order becomes a sale: a tap back and forth costs nothing, and what is scanned beside its gift is paid", async () => {
  const code = "6900000000031";
  const goods = trade.goods({ name: "金骏眉", code, sell: 12 });
  // The gift and the paid line hold the same goods. The bill comes to 120, is reduced to 116, and
  // the deposit covers all of that.
  const lines = [
    { goods, nums: 1, price: 0, zp: 1 },
    { goods, nums: 10, price: 12 },
  ];
  const { id } = await trade.post("sor", lines, { discount: 116, deposit: 116 });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open(`/pagesSale/sale/sale?id=${id}&bySor=1`);
  // Both lines bear the same name, so the paid one is found by its place after the gift.
  const paid = line("金骏眉").last();
  await paid.locator(".cart-nums").tap();
  const less = paid.locator(".number-box button").first();
  const other = paid.locator(".number-box button").last();
  const due = () => Promise.all(["折后金额", "扣除定金"].map((name) => field(name).inputValue()));
  await less.tap();
  // Nine pieces cost 108, and the reduction is kept in proportion: 108 × 116 / 120 = 104.4. The
  // deposit taken off may not exceed that amount, so it falls with it.
  await expect.poll(due).toEqual(["104.4", "104.4"]);
  await other.tap();
  // Going back to ten has to give exactly 116 again, for both the amount and the deposit.
  await expect.poll(due).toEqual(["116", "116"]);
  await less.tap();
  // The scanned piece must join the paid line and not the gift, which brings the count from 9 back
  // to 10.
  await scan(code);
  await expect.poll(due).toEqual(["116", "116"]);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()[0]).toMatchObject({ total: "120", discount: "116", deposit: "116", total_sum: "0" });
  expect(JSON.parse(saves()[0]!.tab!)).toMatchObject([{ zp: "1", nums: "1" }, { nums: 10 }]);
});

test("opened with a scanned code, a taxed sale takes its goods along to another warehouse", async () => {
  saveSettings(shop.db, { tax_open: "1" });
  const code = "6900000000024";
  trade.goods({ name: "紫砂壶", code, sell: 100 });
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?isScan=1&scanResult=${code}`);
  await line("紫砂壶").getByText("主仓库").waitFor();
  await tap("出库仓库");
  await page.getByText("切换仓库将更新所有已选择商品对应仓库，确定切换吗？").waitFor();
  await answer("确定");
  await top().locator(".record", { hasText: "二号仓库" }).tap();
  await line("紫砂壶").getByText("二号仓库").waitFor();
  await pick("客户", "customer");
  await pick("结算账户", "account");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The id is looked up by name, because the test chose the warehouse by the name on the screen.
  const second = shop.db.get<{ id: number }>("SELECT id FROM warehouse WHERE name = '二号仓库'")!.id;
  // The bill's total includes the tax, 100 + 13 = 113, while the line keeps 100 as `total` and 113
  // as `tax_total`.
  expect(saves()[0]).toMatchObject({ total: "113", actual: "113", warehouse: String(second) });
  expect(JSON.parse(saves()[0]!.tab!)).toMatchObject([{ warehouse: second, tax: 13, tax_total: 113, total: 100 }]);
});

test("an order becomes a sale that its deposit, stored value and the customer's money pay together", async () => {
  saveSettings(shop.db, { auto_complete_sale: "1", integral_open: "1", integral_proportion: "2" });
  const { customer } = trade;
  enter(shop.db, "stored", { party: customer, amount: 50, time: "2026-03-01 10:00:00", type: 0 });
  const goods = trade.goods({ name: "普洱茶饼" });
  const order = await trade.post("sor", [{ goods, nums: 2, price: 100 }], { deposit: 30 });
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${order.id}&bySor=1`);
  await top().getByText("预定转销售").waitFor();
  await line("普洱茶饼").waitFor();
  expect(await field("扣除定金").inputValue()).toBe("30");
  await pick("客户", "customer");
  await top().locator(".balance .van-checkbox").tap();
  await type("折后金额", "180");
  // Stored value is spent while the bill is open: 50 − 10 leaves 40. After the reload the bill
  // must still hold the typed 180 but reckon with the new balance.
  enter(shop.db, "stored", { party: customer, amount: -10, time: "2026-03-02 10:00:00", type: 0 });
  await page.reload();
  // 180 less the deposit of 30 and the stored 40 leaves 110. The old balance of 50 would have
  // given 100.
  await expect.poll(() => field("本次收款").inputValue()).toBe("110");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // Points are counted on the 180 after reduction, at two for each unit of money, which gives 360.
  expect(saves()[0]).toMatchObject({
    id: "",
    source: String(order.id),
    total: "200",
    discount: "180",
    deposit: "30",
    total_sum: "150",
    balance: "40",
    money: "110",
    integral_val: "360",
  });
  const { info } = await ask("/customer/getInfo", { id: customer });
  // These are exact totals of the shared customer, so no other test may leave stored value or
  // points with them.
  expect(info).toMatchObject({ balance: "0", integral: "360" });
});

test("a sale comes back without a word, and is saved only with amounts that were seen", async () => {
  const customer = trade.add("customer", { name: "青石超市" });
  enter(shop.db, "stored", { party: customer, amount: 20, time: "2026-03-01 10:00:00", type: 0 });
  const code = "6900000000048";
  trade.goods({ name: "寿眉", code, sell: 30 });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await store({ autoBalance: "1" });
  await open("/pagesSale/sale/sale");
  await scan(code);
  await line("寿眉").waitFor();
  await pick("结算账户", "account");
  // More than the 30 that the goods cost, so an amount recalculated on return would be noticed.
  await type("折后金额", "50");
  await tap("全收");
  await page.reload();
  await line("寿眉").waitFor();
  await quiet();
  expect(await field("本次收款").inputValue()).toBe("50");
  // Putting the unfinished bill back together must not set off any of the messages that typing the
  // same values could.
  expect(await page.evaluate(() => toasts)).toEqual([]);

  // Delays the customer's data, so that 确认结算 is tapped before the screen knows of the stored 20.
  const letGo = await holdBack("customer/getInfo");
  await pick("客户", "青石超市");
  await tap("确认结算");
  letGo();
  await told("金额有变动，请核对后再保存");
  // The stored 20 lowers the money from 50 to 30 after the tap. Nothing is sent, because the
  // person has not yet seen that amount; the next tap saves it.
  expect([await field("本次收款").inputValue(), saves()]).toEqual(["30", []]);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(saves()).toMatchObject([{ actual: "50", balance: "20", money: "30" }]);
});

test("a numbered piece that was sold meanwhile is found again on its line", async () => {
  saveSettings(shop.db, { enable_serial: "1" });
  const goods = trade.goods({ name: "收银机", sell: 900 });
  await trade.post("purchase", [{ goods, nums: 2, price: 600, serial: "P1,P2" }]);
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesSale/sale/sale");
  await pick("客户", "customer");
  for (const [nums, code] of ["P1", "P2"].entries()) {
    await scan(code);
    await top()
      .getByText(`商品数量(${nums + 1})`)
      .waitFor();
  }
  // A number that is already on the bill is refused and does not raise the count.
  await scan("P2");
  await told("序列号已存在请勿重复添加");
  await pick("结算账户", "account");
  // Another sale takes P1 after it was scanned here and before this bill is saved, which is what
  // makes the save fail.
  await trade.post("sale", [{ goods, nums: 1, price: 900, serial: "P1" }]);
  await tap("确认结算");
  await page.getByText("第1行串码【P1】状态不正确").waitFor();
  await answer("确定");
  await expect.poll(address).toBe("/pagesMain/goods/snChoose");
  // P1 is already chosen, so this tap takes it off and leaves P2.
  await top().locator(".serial-row", { hasText: "P1" }).tap();
  await tap("确定");
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await top().locator(".screen-foot .van-button--primary").tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The count follows the remaining numbers, down from 2 to 1.
  expect(JSON.parse(saves().at(-1)!.tab!)).toMatchObject([{ serial: "P2", nums: 1 }]);
});

test("the camera opens again after each code until it is closed", async () => {
  // This is the code that the picture `ean` shows.
  trade.goods({ name: "方便面", code: "6901234567892", sell: 3 });
  await shop.signIn(page, "demo");
  await store({ scanOneByOne: "true" });
  await open("/pagesSale/sale/sale?isScan=1");
  const camera = page.getByRole("dialog", { name: "扫码" });
  for (const nums of [1, 2]) {
    await answer("确定"); // the phone has not been asked for its camera yet
    // Waiting starts before the tap, since the chooser's event could otherwise pass unnoticed.
    const choice = page.waitForEvent("filechooser");
    await camera.getByText("拍照").tap();
    await (await choice).setFiles(ean);
    await top().getByText(`商品数量(${nums})`).waitFor();
  }
  await answer("确定");
  await camera.waitFor();
  await page.goBack();
  await told("未识别到条码信息");
  // There is no event to wait for when nothing should happen, so the camera gets a moment in which
  // it could wrongly open again.
  await page.waitForTimeout(700);
  // Both photos count on a single line of goods.
  expect([await page.locator(".van-dialog").isVisible(), await line("方便面").count()]).toEqual([false, 1]);
});
