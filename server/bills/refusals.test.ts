/*
 * Sends a running server bills that it must refuse, beside close neighbours that it must take, and
 * checks the message, the balances and the stock that is left. The tests share one server and
 * database; start gives each a trader that makes goods and posts bills as the owner. Many turn on
 * a setting before they post, and afterEach checks the books and then puts five of these switches
 * back. Where a refusal must leave no trace, a picture of the books from before is compared with
 * one from after.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { goodsEditor, tick } from "../../test/goodsOnPhone";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance, enter } from "../books/books";
import { saveCompany, saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// The books are checked first, still under the settings that the test booked with. Then the
// switches go back, so that serial numbers or batches asked for in one test are not demanded in
// the next.
afterEach(async () => {
  await checkBooks(server.db, owner);
  const usual = { not_zero_sale: "0", open_chkprice: "0", enable_serial: "0", enable_batch: "0" };
  saveSettings(server.db, { ...usual, auto_auditing: "1" });
});
afterAll(() => server?.close());

const start = () => trader(server.db, owner);
const done = { state: "success" };
const refused = (info: string) => ({ state: "error", info });

test("a refused sale is mended and saved with the same number, and never twice", async () => {
  const { post, goods: make, account } = start();
  const goods = make();
  const before = await pictureOf(server.db, owner);
  // Pays 40 for goods worth 30. The number and token of this attempt come back in `fields`, to be
  // sent again below.
  const { reply, fields } = await post("sale", [{ goods, nums: 1, price: 30 }], { money: 40 });
  expect(reply).toMatchObject(refused("本次付款不可超过:30"));
  // The refusal comes before anything is kept: no bill, no stock movement and no used number stay
  // behind.
  expect(await pictureOf(server.db, owner)).toEqual(before);
  expect(await owner("/sale/save", { ...fields, money: 30 })).toMatchObject(done);
  // Two guards in turn: the token of the saved form is spent, so sending it again is a repeat.
  // With the token emptied, the number itself is found to be taken.
  expect(await owner("/sale/save", { ...fields, money: 30 })).toMatchObject(refused("请勿重复提交"));
  expect(await owner("/sale/save", { ...fields, money: 30, new_token: "" })).toMatchObject(refused("单号已存在"));
  // 30 and not 60 or 90: neither repeat was booked.
  expect(balance(server.db, "account", account)).toBe("30");
});

test("two who sell the last piece at once: one of them has it", async () => {
  saveSettings(server.db, { not_zero_sale: "1" });
  const { goods: make, add, unit, ...shop } = start();
  const goods = make({ name: "最后一件" });
  const bought = await shop.post("purchase", [{ goods, nums: 1, price: 5 }]);
  const clerk = trader(server.db, await server.login("clerk"));
  // Unit and warehouse are written out, so that both sellers reach for the same piece rather than
  // for what their own traders would fill in.
  const line = { goods, unit, warehouse: shop.warehouse, nums: 1, price: 8 };
  const replies = await Promise.all([shop.post("sale", [line]), clerk.post("sale", [line])]);
  // Which of the two wins is open, so the replies are sorted; "[" sorts before the Chinese
  // characters.
  expect(replies.map(({ reply }) => reply.info).sort()).toEqual(["[ 最后一件 ]库存不足", "保存成功"]);
  // One was bought and one sold, so taking the purchase back would leave -1 in stock. A new remark
  // on it changes no quantity and passes, though nothing is left.
  expect(await shop.audit("purchase", bought.id, "f")).toMatchObject(refused("[ 最后一件 ]库存不足"));
  expect(await shop.saveAgain("purchase", bought.id, { data: "新备注" })).toMatchObject(done);
});

test("what a draft says moves nothing until it is approved", async () => {
  saveSettings(server.db, { auto_auditing: "0" });
  const { post, goods: make, audit, customer, receive } = start();
  // Taken before the draft is posted, to compare the costs once the sale has come and gone.
  const before = await pictureOf(server.db, owner);
  const { id, fields } = await post("sale", [{ goods: make(), nums: 1, price: 30 }]);
  expect((await owner("/sale/lists", { customer, flag: "dsh" })).info).toMatchObject([
    { type: { nod: 0, name: "未审核" }, billtype: { nod: 0 } },
  ]);
  expect(balance(server.db, "customer", customer)).toBe("0");
  // Tries to settle 10 of a bill that is not in force: as the draft has made no debt, there is
  // nothing to receive for.
  const receipt = await receive(10, { hxMethod: "not", billList: JSON.stringify([{ id, hx_cur: 10 }]) });
  expect(receipt.reply).toMatchObject({ state: "error" });
  const changed = { ...fields, id, method: "btn", money: 5 };
  expect(await owner("/sale/save", changed)).toMatchObject(done);
  expect(await audit("sale", id, "z")).toMatchObject(done);
  // The payment added to the draft counts from approval on: 30 less 5 is still owed.
  expect(balance(server.db, "customer", customer)).toBe("25");
  expect(await owner("/sale/save", changed)).toMatchObject(refused("单据已审核，不能修改"));
  // An approved sale can no longer be changed this way, but it can be deleted, which takes its
  // bookings back with it.
  expect(await owner("/sale/del", { idStr: id })).toMatchObject(done);
  const { shown, ...books } = await pictureOf(server.db, owner);
  // `shown` is split off; what is compared is the cost of goods, which must be as it was before
  // the sale.
  expect(books.costs).toEqual(before.costs);
  saveSettings(server.db, { auto_auditing: "1" });
});

test("of two who change the same bill the second is told", async () => {
  const { post, goods: make, saveAgain, audit } = start();
  const { id } = await post("sale", [{ goods: make(), nums: 1, price: 30 }]);
  // Read before the first change, so it is out of date by the time the second one sends it.
  const { version } = ((await owner("/sale/getInfo", { id })).info as { class: { version: number } }).class;
  expect(await saveAgain("sale", id, { data: "一" })).toMatchObject(done);
  expect(await saveAgain("sale", id, { data: "二", version })).toMatchObject(refused("资料已被他人修改，请重新打开"));
  await audit("sale", id, "f");
  // Without the old version the change passes, and a withdrawn approval does not stand in its way.
  expect(await saveAgain("sale", id, { data: "三" })).toMatchObject(done);
});

test("goods come back from a sale in force only", async () => {
  const { post, goods: make, audit } = start();
  const lines = [{ goods: make(), nums: 1, price: 30 }];
  const sale = await post("sale", lines);
  const back = await post("reSale", lines, { sale_id: sale.id });
  // The return goes first, because a sale with a return in force cannot be withdrawn.
  for (const [kind, id] of [
    ["reSale", back.id],
    ["sale", sale.id],
  ] as const) {
    expect(await audit(kind, id, "f")).toMatchObject(done);
  }
  // The sale is a draft again by now, so there is nothing in force that the goods could come back
  // from.
  expect(await audit("reSale", back.id, "z")).toMatchObject(refused("原单据未审核"));
});

test("stored value pays as far as it goes, and points follow the sale", async () => {
  const { post, goods: make, customer, audit } = start();
  // Gives the customer 20 of stored value straight in the books, without a bill.
  enter(server.db, "stored", { party: customer, amount: "20", time: "2026-03-01 10:00:00", type: 24 });
  const lines = [{ goods: make(), nums: 1, price: 50 }];
  saveSettings(server.db, { integral_open: "1" });
  // 20 from stored value and 30 in money make up the 50 of the sale. The posted 9999 points are a
  // false claim: the books must show the 50 that the server works out itself.
  const paid = { balance: 20, money: 30, integral_val: 9999 };
  const { id } = await post("sale", lines, paid);
  const books = () => (["stored", "points", "customer"] as const).map((book) => balance(server.db, book, customer));
  expect(books()).toEqual(["0", "50", "0"]);
  // The first sale has used up the 20, so the same payment fails now.
  expect((await post("sale", lines, paid)).reply).toMatchObject(refused("客户余额不足"));
  await post("reSale", lines, { actual: 50, money: 50, integral_val: 0, sale_id: id });
  // The return is paid in money, so stored value stays at 0, while the 50 points are taken back
  // although the form says 0.
  expect(books()).toEqual(["0", "0", "0"]);
  expect((await owner("/sale/getInfoBySale", { method: "add", id })).info).toMatchObject({ class: { balance: "0" } });
  expect(await audit("sale", id, "f")).toMatchObject(refused("已有退货记录"));
});

test("a serial number is sold once and comes back once", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make, audit } = start();
  const goods = make();
  // The quantity is counted from the serial numbers, so the two agree unless a test wants
  // otherwise.
  const line = (serial: string) => ({ goods, nums: serial.split(",").length, price: 5, serial });
  const bought = await post("purchase", [line("A1,A2,A3")]);
  // A3 lies in stock already and cannot be bought a second time.
  expect((await post("purchase", [line("A3")])).reply).toMatchObject({ state: "error" });
  const sale = await post("sale", [line("A1,A2")]);
  const other = await post("sale", [{ goods: make(), nums: 1, price: 1 }, line("A1,A2,A3")]);
  // Rows are counted from 1, and the message names A1 and A2, which are sold, but not A3, which
  // could still be had.
  expect(other.reply).toMatchObject(refused("第2行串码【A1,A2】状态不正确"));
  // A3 was never sold, so it has nowhere to come back from.
  expect((await post("reSale", [line("A3")])).reply).toMatchObject(refused("第1行串码【A3】状态不正确"));
  expect((await post("reSale", [line("A1")], { sale_id: sale.id })).reply).toMatchObject(done);
  const { info } = await owner("/re_sale/getInfoBySale", { method: "edit", id: sale.id });
  // A1 has come back, so the sale offers just A2 for a further return.
  expect(info).toMatchObject({ chooseList: [{ serial: "A2", nums: "1" }] });
  // A2 is still with the customer, so the purchase that brought it cannot be undone.
  expect(await audit("purchase", bought.id, "f")).toMatchObject({ state: "error" });
  // A1 can be sold again after its return, together with A3, which never left.
  expect((await post("sale", [line("A1,A3")])).reply).toMatchObject(done);
});

// Two serial numbers fail on either side: for fewer pieces than numbers, and for more.
test.each([
  ["purchase", 1],
  ["sale", 10],
] as const)("a %s of %i pieces with two serial numbers is refused", async (kind, nums) => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make } = start();
  const line = { goods: make({ name: "台灯" }), nums, price: 5, serial: "C1,C2" };
  expect((await post(kind, [line])).reply).toMatchObject(refused("[ 台灯 ]串码数量与商品数量不一致"));
});

test("without a batch the goods without one leave first, then the oldest", async () => {
  saveSettings(server.db, { enable_batch: "1", not_zero_sale: "1" });
  const { post, goods: make } = start();
  const goods = make({ name: "批次茶" });
  // Two pieces each, with B2 ahead of B1, so that the order of buying and the order of batches
  // differ.
  const lines = ["B2", "B1", ""].map((batch) => ({ goods, nums: 2, price: 5, batch }));
  await post("purchase", lines);
  await post("sale", [{ goods, nums: 3, price: 8 }]);
  const left = () => server.db.all("SELECT batch, amount FROM stock WHERE goods = ? AND amount <> 0", goods);
  // Of the 3 sold, 2 come from the goods without a batch and 1 from B1. B2 stays whole although
  // its line came first.
  expect(left()).toEqual([
    { batch: "B1", amount: "1" },
    { batch: "B2", amount: "2" },
  ]);
  // empty_batch asks for goods without a batch and nothing else: 3 pieces are left in B1 and B2,
  // yet the sale is short of stock.
  const empty = { goods, nums: 1, price: 8, batch: "", empty_batch: 1 };
  expect((await post("sale", [empty])).reply).toMatchObject(refused("[ 批次茶 ]库存不足"));
  saveSettings(server.db, { not_zero_sale: "0" });
  // Selling below zero is allowed again, so the line passes. It carries extra fields to see which
  // of them come back: the discount of 0.95 returns as "95".
  const gift = { ...empty, discount: 0.95, zp: "1", size1: "3", nums_f: 2, uuid: "x" };
  const sale = await post("sale", [{ goods, nums: 2, price: 8, batch: "B2" }, gift]);
  const { chooseList } = (await owner("/sale/getInfo", { id: sale.id })).info as { chooseList: object[] };
  expect(chooseList).toMatchObject([
    { batch: "B2", discount: "100", zp: "0" },
    { batch: "空批次", discount: "95", zp: "1", size1: "3", nums_f: 2, attr: -1 },
  ]);
  // Shows that uuid is not given back: if it were, this pattern would match.
  expect(chooseList).not.toMatchObject([{}, { uuid: "x" }]);
});

test("a new remark, or a second approval, leaves a sale in the batches that it took", async () => {
  saveSettings(server.db, { enable_batch: "1" });
  const { post, goods: make, audit } = start();
  const goods = make();
  await post("purchase", [{ goods, nums: 2, price: 5, batch: "B2" }]);
  const { id, fields } = await post("sale", [{ goods, nums: 1, price: 8 }]);
  // B1 arrives after the sale took its piece from B2. Choosing afresh would now prefer B1, so any
  // new choice would show in the stock.
  await post("purchase", [{ goods, nums: 2, price: 5, batch: "B1" }]);
  const left = () => server.db.all("SELECT batch, amount FROM stock WHERE goods = ? ORDER BY batch", goods);
  const before = left();
  // Sorted by batch: both pieces of B1 and the one that is left of B2.
  expect(before).toMatchObject([{ amount: "2" }, { amount: "1" }]);
  await audit("sale", id, "f");
  await audit("sale", id, "z");
  expect(left()).toEqual(before);
  const { chooseList } = (await owner("/sale/getInfo", { id })).info as { chooseList: object[] };
  // Sends back the lines as the server showed them, the way a phone saves a bill that it has
  // opened.
  const again = { ...fields, id, method: "exa", data: "新备注", tab: JSON.stringify(chooseList) };
  expect(await owner("/sale/save", again)).toMatchObject({ state: "success" });
  expect(left()).toEqual(before);
});

test("the only item of a goods is taken from the line's other key", async () => {
  const { post, goods: make } = start();
  const one = make({ name: "单规格" });
  const two = make({ name: "多规格" });
  // The first goods have a single item, the second have two to choose from.
  for (const [goods, item] of [
    [one, "9"],
    [two, "3"],
    [two, "4"],
  ] as const) {
    server.db.insert("goods_item", { goods, item, name: `款${item}`, place: 0 });
  }
  // The item comes under attrId while the line names no attr; the stock must be booked under "9"
  // and not under goods without an item.
  const { id } = await post("sale", [{ goods: one, nums: 1, price: 8, attrId: "9" }]);
  expect(server.db.all("SELECT attr FROM book_stock WHERE bill = ?", id)).toEqual([{ attr: "9" }]);
  // With two items and none named there is no telling which one leaves, so the sale is refused
  // rather than guessed.
  expect((await post("sale", [{ goods: two, nums: 1, price: 8 }])).reply).toMatchObject(
    refused("[ 多规格 ]请选择属性"),
  );
});

// The colour sold is the first of each list. Taking it off leaves none, one or two others: with
// none the goods might pass as plain, with one the remaining colour might be taken instead.
test.each([
  ["the only colour", ["蓝"]],
  ["one of two colours", ["蓝", "白"]],
  ["one of three colours", ["蓝", "白", "红"]],
])("%s that is taken off while it lies in a cart is not sold as anything else", async (_, names) => {
  const { post, add, unit } = start();
  const colour = add("attribute");
  const colours = names.map((name) => server.db.insert("attr", { pid: colour, name }));
  const { make, edit } = goodsEditor(owner);
  // The id of the colour makes the name unique, as the goods are looked up by name and the three
  // cases share a database.
  const name = `茶杯${colour}`;
  await make({ name, unit }, (draft) => tick(draft, colours));
  const { id: goods } = server.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!;
  const blue = { goods, attr: colours[0], attrId: colours[0], nums: 1, price: 8 };
  await edit(goods, (draft) => tick(draft, colours.slice(1)));
  const before = await pictureOf(server.db, owner);
  expect((await post("sale", [blue])).reply).toMatchObject(refused(`[ ${name} ]没有此属性，请重新选择`));
  expect(await pictureOf(server.db, owner)).toEqual(before);

  // With the colour ticked again the very same line is sold, so it was the missing colour that
  // stopped it.
  await edit(goods, (draft) => tick(draft, colours));
  const { id, reply } = await post("sale", [blue]);
  expect(reply).toMatchObject(done);
  await edit(goods, (draft) => tick(draft, colours.slice(1)));
  // A sale that already holds the colour can still be changed after it was taken off, and keeps
  // it: the quantity goes from 1 to 2 while attr stays.
  expect(await start().saveAgain("sale", id, {}, { nums: 2, total: 16 })).toMatchObject(done);
  expect(server.db.all("SELECT attr, nums FROM bill_line WHERE bill = ?", id)).toEqual([
    { attr: String(colours[0]), nums: "2" },
  ]);
});

test("opening arrears are not set below what a receipt has settled of them", async () => {
  const { customer, receive } = start();
  const open = (begin_arrears: string) => owner("/customer/save", { id: customer, begin_arrears });
  await open("100");
  await receive(60);
  // 60 of the 100 are settled, so 50 would fall below that. Exactly 60 is the lowest that passes,
  // and leaves a balance of 0.
  expect(await open("50")).toMatchObject({ state: "error" });
  expect(await open("60")).toMatchObject(done);
  expect(balance(server.db, "customer", customer)).toBe("0");
});

// Each row gives the fields to spoil in the bill, then those in its line, then the message. The
// rest is a sale of one piece at 8 that cost 5.
test.each([
  ["no customer", { customer: "" }, {}, "请选择客户"],
  ["no account", { account: "" }, {}, "请选择结算账户"],
  ["no goods", { tab: "[]" }, {}, "请选择商品"],
  ["no warehouse", {}, { warehouse: "" }, "[ 茶 ]未设置仓库，请检查"],
  ["no quantity", {}, { nums: 0 }, "[ 茶 ] 数量异常，请检查"],
  ["goods given back", {}, { nums: -1 }, "[ 茶 ] 数量异常，请检查"],
  ["a text as quantity", {}, { nums: "abc" }, "数字格式不正确"],
  ["a barcode as quantity", {}, { nums: "690123456789" }, "数字过大"],
  ["a text as discount", { discount: "9折" }, {}, "数字格式不正确"],
  ["a hole in its lines", { tab: "[null]" }, {}, "提交的数据格式不正确"],
  ["a day that does not exist", { time: "2026-02-31 10:00" }, {}, "单据日期不正确"],
  ["an unknown customer", { customer: 999_999 }, {}, "所选资料不存在，请重新选择"],
  ["an expense without type", { other_cost: '[{"type":"","account":1,"money":5}]' }, {}, "单据支出填写不完整"],
  ["an expense of purchases", { other_cost: '[{"type":3,"account":1,"money":5}]' }, {}, "单据支出类型不正确"],
  ["a price below cost", {}, { price: 4, total: 4 }, "[ 茶 ]售价低于进价"],
])("a sale with %s is refused", async (_what, fields, line, message) => {
  // Bills are saved as drafts here, so these refusals come on saving and do not wait for approval.
  // The price check is on for the last row: 4 is less than the 5 paid.
  saveSettings(server.db, { open_chkprice: "1", auto_auditing: "0" });
  const { post, goods: make } = start();
  const goods = make({ name: "茶", buy: "5" });
  const { reply } = await post("sale", [{ goods, nums: 1, price: 8, ...(line as object) }], fields);
  expect(reply).toMatchObject(refused(message));
});

const withTax = (tax_discountprice: number, discountprice: number) => ({
  tax_discountprice,
  discountprice,
  tax_rate: 13,
});
// The buying price of 11.3 includes 13% tax, so it is 10 without. Prices with tax are compared
// with 11.3: 11.3 passes even beside an untaxed 9.97, and 11.29 fails. The last row has no tax and
// is compared with 10, so 10.5 passes.
test.each([
  ["above what was paid, both with tax", withTax(12, 10.62), done],
  ["for just as much", withTax(11.3, 10), done],
  ["for as much, beside a price that a small quantity has cut", withTax(11.3, 9.97), done],
  ["for a cent less", withTax(11.29, 9.99), refused("[ 茶 ]售价低于进价")],
  ["without tax, above what it cost without", { price: 10.5 }, done],
])("where buying prices include tax, goods are sold %s", async (_, price, answer) => {
  const taxes = { purchase_tax_open: "1", purchase_tax_price_open: "1", purchase_tax_rate: "13" };
  saveSettings(server.db, { ...taxes, open_chkprice: "1", auto_auditing: "0" });
  const { post, goods: make } = start();
  const { reply } = await post("sale", [{ goods: make({ name: "茶", buy: "11.3" }), nums: 1, price: 12, ...price }]);
  // afterEach does not touch the tax switches. They go back before the answer is checked, so that
  // a failure here does not carry over into the tests that follow.
  saveSettings(server.db, { purchase_tax_open: "0", purchase_tax_price_open: "0" });
  expect(reply).toMatchObject(answer);
});

test("where the company allows it, a sale takes goods back as a negative quantity", async () => {
  saveCompany(server.db, { isCanNumsF: "1" } as object);
  const { post, goods: make } = start();
  const goods = make();
  const other = make();
  await post("purchase", [{ goods, nums: 4, price: 5 }]);
  // Two pieces come back for 16 while another goods sells for 20, so the sale as a whole still
  // comes to 4.
  const lines = [
    { goods, nums: -2, price: 8 },
    { goods: other, nums: 1, price: 20 },
  ];
  expect((await post("sale", lines)).reply).toMatchObject(done);
  // The two pieces return at their cost of 5 and not at the selling price of 8: 20 and 10 make 30.
  expect(server.db.get("SELECT amount, cost FROM stock WHERE goods = ?", goods)).toEqual({ amount: "6", cost: "30" });
  saveCompany(server.db, { isCanNumsF: "0" } as object);
});

test("each right opens its own way, and hidden prices stay off the list", async () => {
  const { post, goods: make, customer } = start();
  const { id, fields } = await post("sale", [{ goods: make(), nums: 1, price: 30 }], { money: 5 });
  const seller = await server.hire(["sale_form", "sale_price"]);
  // The seller may see the sale but not edit it, and reads a discount of 0.00; with the right to
  // edit added, the same bill shows 30.
  expect((await seller.call("/sale/lists", { customer })).info).toMatchObject([{ discount: "0.00" }]);
  expect((await seller.call("/sale/getInfo", { id })).info).toMatchObject({ class: { discount: "0.00" } });
  const changer = await server.hire(["sale_form", "sale_edit", "sale_price"]);
  expect((await changer.call("/sale/getInfo", { id })).info).toMatchObject({ class: { discount: "30" } });
  const no = refused("抱歉您没有此权限");
  expect(await seller.call("/sale/save", fields)).toMatchObject(no);
  expect(await seller.call("/sale/del", { idStr: id })).toMatchObject(no);
  expect(await seller.call("/sale/auditing", { idStr: id, direction: "f" })).toMatchObject(no);
  const analyst = await server.hire(["sale_form", "data_form", "purchase_price"]);
  // A profit of 0.00 beside a total of 30.00 is a hidden figure: worked out from the cost shown,
  // it would be 30.
  expect((await analyst.call("/sale/infoLists", { customer })).info).toMatchObject([
    { cls_id: id, total: "30.00", total_cost: "0.00", profit: "0.00" },
  ]);
  const adder = await server.hire(["sale_add", "eft_form"]);
  // The id makes this a change of a stored bill, for which the right to add is not enough.
  expect(await adder.call("/sale/save", { ...fields, id, method: "other" })).toMatchObject(no);
  const ledger = () => adder.call("/account/infoLists", { pid: fields.account! });
  expect(await ledger()).toMatchObject({ count: 1 });
  // The first grant for a customer narrows the user to those granted. This one names a different
  // customer, so the entry of the sale drops out of the ledger.
  server.db.insert("user_grant", { user: adder.id, kind: "customer", record: customer + 1 });
  expect(await ledger()).toMatchObject({ count: 0 });
  const editor = await server.hire(["sale_edit", "sale_form"]);
  // The method "exa" asks for more than the right to edit.
  expect(await editor.call("/sale/save", { ...fields, id, method: "exa" })).toMatchObject(no);
  server.db.insert("user_grant", { user: editor.id, kind: "customer", record: customer + 1 });
  // A bill of a customer outside the grants is answered as if it did not exist, not as a missing
  // right.
  expect(await editor.call("/sale/getInfo", { id })).toMatchObject(refused("单据不存在"));
});
