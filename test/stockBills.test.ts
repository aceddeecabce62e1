/*
 * Enters purchases, returns and other stock bills on the phone and compares the forms the screens
 * sent with the expected sums and, in places, with the bills in the database. trade posts the
 * goods and earlier bills that a test starts from; it is made in beforeAll because it needs
 * shop.db, and checkBooks runs through the after hook. The database outlives a single test, so a
 * test that changes settings puts them back at its end.
 */
import { beforeAll, expect, test } from "vitest";
import { billKinds } from "../contract/bills";
import { firstCodes } from "../server/calls/rights";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, line, more, pick, scan, slow, turnOnScanner } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, holdBack, open, page, sent, shop, store, tap, told, top, usePhone } from "./phone";

usePhone({ browser: handheld, after: () => checkBooks(shop.db, ask) });
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});

const screenOf = (kind: keyof typeof billKinds) => `/${billKinds[kind].pkg}/${kind}/${kind}`;

test.each([
  ["purchase", "供应商", "supplier"],
  ["rePurchase", "供应商", "supplier"],
  ["reSale", "客户", "customer"],
  ["otPurchase"],
  ["otSale"],
] as const)("one %s for a lost reply, a double tap and Back during its save", async (kind, partner?, name?) => {
  // The place of the kind in billKinds makes the code its own; the goods of these runs share one
  // name, so a shared code could bring in another run's goods.
  const code = `69100000${Object.keys(billKinds).indexOf(kind)}`;
  trade.goods({ name: "龙井茶", code, buy: 8, sell: 12, retail: 15 });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await store({ saleTypeCfg: "ls" }); // counts for sales only
  await open(screenOf(kind));
  await scan(code);
  await line("龙井茶").waitFor();
  await scan(code);
  await top().getByText("商品数量(2)").waitFor();
  if (partner) {
    await pick(partner, name!);
    await pick("结算账户", "account");
  }
  const path = `/${billKinds[kind].serverModule}/save`;
  // The first save is held, and its reply will be lost. Meanwhile come a second click and Back;
  // neither may send another save or leave the bill. dispatchEvent clicks at once, without waiting
  // for the button to be ready for a tap.
  const loseFirst = await holdBack(path.slice(1), "lose");
  const button = top().getByText("确认结算", { exact: true });
  await button.dispatchEvent("click");
  await button.dispatchEvent("click");
  await page.goBack();
  loseFirst();
  await told("您的网络开小差了");
  expect(await address()).toBe(screenOf(kind));
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const [first, again] = sent(path);
  // The retry repeats number and new_token of the first save. Two requests went out, yet one bill
  // may stand in the table.
  expect(again).toEqual(expect.objectContaining({ number: first!.number, new_token: first!.new_token }));
  expect(sent(path)).toHaveLength(2);
  const { count } = shop.db.get<{ count: number }>(
    "SELECT count(*) AS count FROM bill WHERE kind = ? AND number = ?",
    kind,
    first!.number!,
  )!;
  expect(count).toBe(1);
  // Two scans make 2 pieces: at buy 8 that is 16, at sell 12 it is 24. The retail price would give
  // 30, so the stored sale type must not touch a return.
  const price = { purchase: "16", rePurchase: "16", reSale: "24", otPurchase: "16", otSale: "24" }[kind];
  expect(first).toMatchObject({ id: "", method: "direct", total: price });
});

test.each([
  ["reSale", "销售类型", "零售"],
  ["otSale", "单据类型", "盘亏单"],
] as const)("the type of a new %s outlives a reload", async (kind, caption, name) => {
  const code = `69200000${Object.keys(billKinds).indexOf(kind)}`;
  trade.goods({ name: "普洱茶", code });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open(screenOf(kind));
  await tap(caption);
  await page.locator(".van-action-sheet").getByText(name).tap();
  await scan(code);
  await line("普洱茶").waitFor();
  await page.reload();
  await line("普洱茶").waitFor();
  await expect.poll(() => field(caption).inputValue()).toBe(name);
});

test("of two phones that return one sale at once the second is told why, and keeps what it entered", async () => {
  saveSettings(shop.db, { auto_complete_sale: "1", integral_open: "1", integral_proportion: "2" });
  const goods = trade.goods({ name: "普洱茶饼" });
  const sale = await trade.post("sale", [{ goods, nums: 3, price: 10 }], { priceType: 2 });
  await shop.signIn(page, "clerk");
  await open(`/pagesSale/sale/sale?id=${sale.id}`);
  await tap("更多");
  await page.locator(".van-action-sheet").getByText("退货").tap();
  await line("普洱茶饼").waitFor();
  expect(await field("本次退款").inputValue()).toBe("30");
  // This other return takes 1 of the 3 sold, so the open return of 3 is now one too many. The
  // entry stays on the screen and can be lowered to 2, which makes 20.
  await trade.post("reSale", [{ goods, nums: 1, price: 10 }], { sale_id: sale.id });
  await tap("确认结算");
  await told("[ 普洱茶饼 ]退货数量超过可退数量");
  await line("普洱茶饼").locator(".cart-nums").tap();
  await line("普洱茶饼").locator(".number-box button").first().tap();
  await expect.poll(() => field("本次退款").inputValue()).toBe("20");
  await field("本单应退").fill("120.555");
  await expect.poll(() => field("本单应退").inputValue()).toBe("120.55");
  await field("本单应退").fill("-5");
  await field("本单应退").blur();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The typed -5 goes into actual and money and leaves total at 2 × 10 = 20. integral_val follows
  // total, not the typed sum: 20 × 2 = 40.
  expect(sent("/re_sale/save").at(-1)).toMatchObject({
    id: "",
    sale_id: String(sale.id),
    priceType: "2",
    total: "20",
    actual: "-5",
    money: "-5",
    integral_val: "40",
  });
  await open(`${screenOf("reSale")}?id=${sale.id}&bySale=1`);
  await top().getByText("没有可转的商品").waitFor();
  saveSettings(shop.db, { auto_complete_sale: "0", integral_open: "0" });
});

test("goods that leave lose their batch with their warehouse, goods that come in keep it, after the question", async () => {
  saveSettings(shop.db, { enable_batch: "1" });
  const other = "二号仓库";
  const goods = trade.goods({ name: "牛奶" });
  const milk = { goods, nums: 2, price: 5, batch: "B1" };
  await trade.post("purchase", [{ ...milk, nums: 9 }]);
  saveSettings(shop.db, { auto_auditing: "0" });
  // Both are entered with auto_auditing off so that they stay drafts and can be opened for change;
  // the purchase of 9 before them was posted earlier and gives batch B1 its stock.
  const drafts = [await trade.post("otPurchase", [milk]), await trade.post("otSale", [milk])];
  saveSettings(shop.db, { auto_auditing: "1" });
  await shop.signIn(page, "demo");
  for (const [at, kind] of (["otPurchase", "otSale"] as const).entries()) {
    await open(`${screenOf(kind)}?id=${drafts[at]!.id}`);
    await line("牛奶").waitFor();
    // at is 0 for the incoming draft and 1 for the outgoing one, and serves as the switch here and
    // below.
    await tap(at ? "出库仓库" : "入库仓库");
    await answer("确定");
    await top().locator(".record", { hasText: other }).tap();
    await line("牛奶").getByText(other).waitFor();
    await tap("保存");
    // With its batch gone the outgoing line is refused on the screen, and no save is sent; the
    // incoming one was saved with B1 still on it.
    if (at) await told("[ 牛奶 ] 数量异常，请检查");
    else await expect.poll(address).toBe("/pagesCfg/common/suc");
  }
  expect(JSON.parse(sent("/ot_purchase/save")[0]!.tab!)).toMatchObject([{ batch: "B1", nums: "2" }]);
  expect(sent("/ot_sale/save")).toEqual([]);
  saveSettings(shop.db, { enable_batch: "0" });
});

test("a buyer who may not see prices copies a purchase and changes a draft without altering one", async () => {
  const goods = trade.goods({ name: "碧螺春", buy: 7 });
  const { id } = await trade.post("purchase", [{ goods, nums: 3, price: 12.5 }]);
  const { id: user } = await shop.hire(firstCodes("supSeller"));
  await shop.signIn(page, shop.db.get<{ user: string }>("SELECT user FROM user WHERE id = ?", user)!.user);
  await open(`${screenOf("purchase")}?id=${id}&byPurchase=1`);
  await line("碧螺春").waitFor();
  // The line is awaited first, since a count of 0 would also pass on a screen that is still empty.
  expect(await top().getByText("37.5").count()).toBe(0);
  expect(await top().getByText("12.5").count()).toBe(0);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The hidden price still travels: 3 × 12.5 = 37.5. The goods' own buy price of 7 would give 21.
  expect(sent("/purchase/save")[0]).toMatchObject({ id: "", total: "37.5", actual: "37.5" });
  expect(JSON.parse(sent("/purchase/save")[0]!.tab!)).toMatchObject([{ price: "12.5" }]);
  expect(await top().getByText("37.5").count()).toBe(0);

  saveSettings(shop.db, { auto_auditing: "0" });
  const draft = await trade.post("purchase", [{ goods, nums: 2, price: 12.5 }]);
  await open(`${screenOf("purchase")}?id=${draft.id}`);
  await line("碧螺春").waitFor();
  expect(await top().getByText("12.5").count()).toBe(0);
  await more("碧螺春");
  await tap("保存");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const saved = sent("/purchase/save").at(-1)!;
  expect(JSON.parse(saved.tab!)).toMatchObject([{ price: "12.5", nums: 3, total: 37.5 }]);
  saveSettings(shop.db, { auto_auditing: "1" });
});

test("a return made from a sale and changed before the slow network has said all is one bill with its new sum", async () => {
  const goods = trade.goods({ name: "铁观音" });
  const { id } = await trade.post("sale", [{ goods, nums: 3, price: 10 }]);
  await shop.signIn(page, "clerk");
  await slow(3000);
  await open(`${screenOf("reSale")}?id=${id}&bySale=1`);
  await line("铁观音").locator(".cart-nums").tap();
  await line("铁观音").locator(".number-box button").first().tap();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // 3 − 1 = 2 pieces at 10 make 20. The list must equal one entry, so a second save would fail
  // here, as would a sum of 30 from before the change.
  expect(sent("/re_sale/save")).toEqual([expect.objectContaining({ sale_id: String(id), total: "20", actual: "20" })]);
});

test("a return made from a sale offers only the telephones of that sale, however they are picked", async () => {
  saveSettings(shop.db, { enable_serial: "1" });
  const goods = trade.goods({ name: "座机" });
  const phones = (serial: string) => ({ goods, nums: serial.split(",").length, price: 90, serial });
  await trade.post("purchase", [phones("T1,T2,T3")]);
  const sale = await trade.post("sale", [phones("T1,T2")]);
  // T3 is sold as well, but on another bill to another customer, so it is refused for its sale and
  // not for being unsold.
  await trade.post("sale", [phones("T3")], { customer: trade.add("customer") });
  await shop.signIn(page, "demo");
  await turnOnScanner();
  const offered = () => top().locator(".serial-row > :first-child").allTextContents();

  await open(`${screenOf("reSale")}?id=${sale.id}&bySale=1`);
  await line("座机").waitFor();
  await scan("T3");
  await told("串码【T3】不是原销售单售出的，或已退回");
  await tap("选择商品");
  await top().locator(".goods-row", { hasText: "座机" }).getByText("选择", { exact: true }).tap();
  await top().getByRole("dialog").getByText("选择序列号").tap();
  await expect.poll(offered).toEqual(["T1", "T2"]);

  await open(`${screenOf("reSale")}?id=${sale.id}&bySale=1`);
  const editLine = async () => {
    await line("座机").locator("h3").tap();
    await tap("选择序列号");
    await expect.poll(offered).toEqual(["T1", "T2"]);
  };
  await editLine();
  // Both serials start chosen; the tap takes T2 out and leaves T1 with nums 1.
  await top().locator(".serial-row", { hasText: "T2" }).tap();
  await tap("确定");
  await tap("完成");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(JSON.parse(sent("/re_sale/save")[0]!.tab!)).toMatchObject([{ serial: "T1", nums: 1 }]);

  const { id } = shop.db.get<{ id: number }>("SELECT id FROM bill WHERE source = ?", sale.id)!;
  await open(`${screenOf("reSale")}?id=${id}`);
  // The saved return holds T1 itself, yet T1 must be offered beside T2 when that return is opened
  // again.
  await editLine();
  saveSettings(shop.db, { enable_serial: "0" });
});
