/*
 * Runs whole chains of bills against a live server and checks what they leave behind: stock with
 * its cost, debts of customers and to suppliers, account money, and the figures sent to the
 * screens. One server and one logged-in owner serve the whole run, so each test calls `start` for
 * its own trader, then posts bills, saves them again, reverses them with "f" or approves them with
 * "z". Results come partly from the server's replies and partly straight from the database. Where
 * nothing may have moved, two results of `pictureOf` are compared. Settings outlive a test, so one
 * that turns tax on has to turn it off again.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { BillLine } from "../../contract/bills";
import { calcTaxByNums, taxSettings } from "../../contract/tax";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterEach(() => checkBooks(server.db, owner));
// When starting the server failed, `server` is still undefined; the optional call keeps a second
// error from covering the first.
afterAll(() => server?.close());

const start = () => trader(server.db, owner);
const done = { state: "success" };
/**
 * Adds up the stock rows of the goods whatever their warehouse or batch, counted in the base unit:
 * 2 boxes of 6 read as "12". A move between warehouses leaves this sum as it is.
 */
const stockOf = (goods: number) =>
  server.db.get<{ amount: string; cost: string }>(
    "SELECT decimal(sum(amount)) AS amount, decimal(sum(cost)) AS cost FROM stock WHERE goods = ?",
    goods,
  );
/**
 * Goods that go out stand in book_stock with a negative cost, so the sign is turned: 4 pieces
 * bought at 5 are stored as -20 and read as "20".
 */
const costOf = (bill: number) =>
  server.db.get<{ cost: string }>("SELECT decimal(-sum(cost)) AS cost FROM book_stock WHERE bill = ?", bill)?.cost;
const owes = (customer: number) => balance(server.db, "customer", customer);

test("bought at 5, sold at 8, one taken back", async () => {
  const { post, goods: make, customer } = start();
  const goods = make();
  // 10 at 5 put 50 into stock. The sale of 4 at 8 comes to 32, of which 12 is paid at once, so 20
  // stays owed; its cost is also 20, from 4 × 5.
  await post("purchase", [{ goods, nums: 10, price: 5 }]);
  const sale = await post("sale", [{ goods, nums: 4, price: 8 }], { money: 12 });
  expect([owes(customer), costOf(sale.id)]).toEqual(["20", "20"]);
  // Before the return the whole sale can still be taken back: 4 pieces for 32. The empty id marks
  // a bill that is yet to be saved.
  const { info } = await owner("/re_sale/getInfoBySale", { method: "edit", id: sale.id });
  expect(info).toMatchObject({ class: { id: "", actual: "32" }, chooseList: [{ nums: "4", discount: "100" }] });
  // `sale_id` ties the return to its sale, which is what lowers the quantity still returnable from
  // 4 to 3. The piece comes back at its cost of 5, not at the 8 it sold for: stock goes from 30 to
  // 35, while the debt falls from 20 to 12.
  const back = await post("reSale", [{ goods, nums: 1, price: 8 }], { sale_id: sale.id, actual: 8 });
  expect(back.reply).toMatchObject(done);
  expect(stockOf(goods)).toEqual({ amount: "7", cost: "35" });
  expect(owes(customer)).toBe("12");
  expect((await owner("/re_sale/getInfoBySale", { id: sale.id })).info).toMatchObject({ chooseList: [{ nums: "3" }] });
  // Even with `forceAud` set, a sale that has a return cannot be reversed; the return would be
  // left without the sale it refers to.
  const audit = await owner("/sale/auditing", { idStr: sale.id, direction: "f", forceAud: 1 });
  expect(audit).toMatchObject({ state: "error", info: "已有退货记录" });
});

test("a sale saved again keeps its cost, whatever was bought since", async () => {
  const { post, goods: make, saveAgain, audit } = start();
  const goods = make();
  const first = await post("purchase", [{ goods, nums: 10, price: 5 }]);
  const sale = await post("sale", [{ goods, nums: 4, price: 8 }]);
  // This purchase raises the average cost. Had saving again priced the sale anew over both
  // purchases, 130 / 20 × 4 would give 26 instead of 20.
  await post("purchase", [{ goods, nums: 10, price: 8 }]);
  const before = await pictureOf(server.db, owner);
  expect(await saveAgain("sale", sale.id)).toMatchObject(done);
  expect(await pictureOf(server.db, owner)).toEqual(before);
  // 16 pieces remain of the 20 bought, worth 130 - 20 = 110.
  expect([costOf(sale.id), stockOf(goods)]).toEqual(["20", { amount: "16", cost: "110" }]);

  // With both bills reversed, just the 10 pieces bought at 8 are in stock. The sale is then
  // approved before the first purchase is back, so its cost has to differ from 20 for the time
  // being.
  for (const [kind, id] of [
    ["sale", sale.id],
    ["purchase", first.id],
  ] as const) {
    expect(await audit(kind, id, "f")).toMatchObject(done);
  }
  expect(await audit("sale", sale.id, "z")).toMatchObject(done);
  expect(costOf(sale.id)).not.toBe("20");
  expect(await audit("purchase", first.id, "z")).toMatchObject(done);
  // Approving the first purchase again brings the sale's cost back to 20 as well, so the order in
  // which bills are approved leaves no trace in the result.
  expect(await pictureOf(server.db, owner)).toEqual(before);
  expect(await audit("sale", sale.id, "z")).toMatchObject({ info: "单据已审核" });
});

test("a bill keeps its quantities when a unit of its goods is changed", async () => {
  const { post, goods: make, add, saveAgain } = start();
  const goods = make();
  const box = add("unit");
  // The row is written straight to the table, so that the ratio can be altered behind the bill's
  // back further down.
  server.db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "6" });
  const { id } = await post("purchase", [{ goods, nums: 2, unit: box, price: 30 }]);
  // The bill has to hold on to the ratio it was posted with: 2 boxes of 6 stay 12 pieces worth 60,
  // first with a far larger ratio and then with no row for the unit. The update comes first
  // because it needs a row to change.
  for (const change of [
    "UPDATE goods_unit SET ratio = 240000 WHERE goods = ?",
    "DELETE FROM goods_unit WHERE goods = ?",
  ]) {
    server.db.run(change, goods);
    expect(await saveAgain("purchase", id, { data: "新备注" })).toMatchObject(done);
    expect(stockOf(goods)).toEqual({ amount: "12", cost: "60" });
  }
});

test("a receipt settles the oldest debt first, reopens as it was, and is taken back whole", async () => {
  const { post, goods: make, customer, account, receive, audit } = start();
  const goods = make();
  // The early time makes this the older debt; the order of settling rests on it.
  const first = await post("sale", [{ goods, nums: 1, price: 300 }], { time: "2026-03-01 10:00:00" });
  const second = await post("sale", [{ goods, nums: 1, price: 200 }]);
  // The customer is relieved of 350, the 340 paid plus the 10 let off, but just the 340 reaches
  // the account. Of the debt of 500, 150 is left.
  const { id, reply } = await receive(340, { discount: 10 });
  expect(reply).toMatchObject(done);
  expect([owes(customer), balance(server.db, "account", account)]).toEqual(["150", "340"]);
  const load = async () => (await owner("/gather/getInfo", { id })).info as { class: Record<string, unknown> };
  // A reopened receipt shows each sale as it stood without that receipt: `surplus` is the full 300
  // and 200, and `hx_cur` is this receipt's own share. The first sale takes 300 of the 350, the
  // second the remaining 50.
  const rows = [
    { id: first.id, surplus: "300", hx: "0", hx_cur: "300" },
    { id: second.id, surplus: "200", hx: "0", hx_cur: "50" },
  ];
  const head = (await load()).class;
  expect(head).toMatchObject({ total: "350", hjhx: "350", bcys: "0", accountIdStr: String(account), billList: rows });
  expect(head).not.toHaveProperty("cate");
  // The first sale is paid up, so one bill is left open, with 200 - 50 = 150.
  expect((await owner("/arrears/getCusInfo", { id: second.id })).info).toMatchObject({ nums: 1, money: "150" });
  // The newer sale is listed first. It is partly paid and has `nod` 1, while the fully paid older
  // one has 2.
  expect((await owner("/sale/lists", { customer })).info).toMatchObject([
    { number: second.fields.number, billtype: { nod: 1 } },
    { number: first.fields.number, billtype: { nod: 2 } },
  ]);
  expect((await owner("/sale/lists", { customer, billtype: 5 })).count).toBe(1);

  // Sends back the list just as it was loaded. Saving the receipt unchanged must count its own 350
  // as free again; otherwise nothing would be left to settle on the first sale.
  const posted = { id, method: "exa", hxMethod: "not", billList: JSON.stringify(head.billList), discount: 10 };
  const before = await pictureOf(server.db, owner);
  const { number } = head as { number: string };
  expect((await receive(340, { ...posted, number })).reply).toMatchObject(done);
  expect(await pictureOf(server.db, owner)).toEqual(before);
  // 201 is one more than the second sale's 200, even with this receipt's own share given back.
  const greedy = JSON.stringify([{ id: second.id, hx_cur: 201 }]);
  expect((await receive(340, { ...posted, number, billList: greedy })).reply).toMatchObject({ state: "error" });

  // Reversing the receipt opens both sales in full again, the part covered by the discount
  // included: 300 + 200.
  expect(await audit("gather", id, "f")).toMatchObject(done);
  expect(owes(customer)).toBe("500");
});

// Each row gives the money received, what the customer owes afterwards, and the share settled on
// the sale and on the return. The return of 100 is used up in each case and adds to the money: 50
// + 100 settles 150 of the sale. Of 500, only 200 finds a debt, and the other 300 stays as credit,
// hence "-300".
test.each([
  [200, "0", ["300", "-100"]],
  [50, "150", ["150", "-100"]],
  [500, "-300", ["300", "-100"]],
])("a receipt of %d settles a debt along with an open return", async (money, left, settled) => {
  const { post, goods: make, customer, receive } = start();
  const goods = make();
  await post("sale", [{ goods, nums: 1, price: 300 }]);
  // The return is posted without `sale_id`, so it stands open beside the sale and does not lower
  // it.
  await post("reSale", [{ goods, nums: 1, price: 100 }], { actual: 100 });
  const { id } = await receive(money);
  expect(owes(customer)).toBe(left);
  const { class: head } = (await owner("/gather/getInfo", { id })).info as {
    class: { billList: { hx_cur: string }[] };
  };
  expect(head.billList.map((row) => row.hx_cur)).toEqual(settled);
});

test("a settled sale is saved again beside its receipt, and reversed or deleted only together with it", async () => {
  const { post, goods: make, customer, account, receive, audit, saveAgain } = start();
  const sale = await post("sale", [{ goods: make(), nums: 1, price: 300 }]);
  const receipt = await receive(300);
  // The text in `info` carries a marker besides the error state: the action is refused for now
  // because of a linked bill, but can be forced.
  const linked = { state: "error", info: expect.stringContaining("relButCan") };
  expect(await audit("sale", sale.id, "f")).toMatchObject(linked);
  expect(await owner("/sale/del", { idStr: sale.id, forceAud: 0 })).toMatchObject(linked);
  const before = await pictureOf(server.db, owner);
  expect(await saveAgain("sale", sale.id, { data: "周五送" })).toMatchObject(done);
  const after = await pictureOf(server.db, owner);
  // Takes the new note out of the later picture and expects the rest to match to the letter.
  // `replace` with a string removes only the first hit, so the note may appear just once in the
  // picture.
  expect(JSON.stringify(after).replace("周五送", "")).toBe(JSON.stringify(before));
  expect(owes(customer)).toBe("0");
  // The last argument forces the reversal, which takes the receipt along. The sale's 300 and the
  // receipt's 300 both vanish, so customer and account stand at 0, and the receipt can no longer
  // be opened.
  expect(await audit("sale", sale.id, "f", 1)).toMatchObject(done);
  expect(await owner("/gather/getInfo", { id: receipt.id })).toMatchObject({ state: "error" });
  expect([owes(customer), balance(server.db, "account", account)]).toEqual(["0", "0"]);
  // With the receipt gone nothing is linked any more, so deleting works without force.
  expect(await owner("/sale/del", { idStr: sale.id, forceAud: 0 })).toMatchObject(done);
});

test("a payment settles a purchase before older debts when it is made for it", async () => {
  const { post, goods: make, supplier, account } = start();
  const goods = make();
  await post("purchase", [{ goods, nums: 1, price: 70 }], { time: "2026-03-01 10:00:00" });
  const later = await post("purchase", [{ goods, nums: 1, price: 50 }]);
  // The payment is saved by a direct request, so its number has to be fetched from the server
  // first.
  const { number } = (await owner("/number/get", { module: "FKD" })).info as { number: string };
  const payment = { number, time: "2026-03-06 10:00:00", user: 1, supplier, account, money: 60, method: "direct" };
  // `purchaseId` puts the purchase of 50 first although it is the newer one. The 10 left of the 60
  // then go to the older purchase, of which 70 - 10 = 60 stays owed.
  expect(await owner("/payment/save", { ...payment, hxMethod: "old", purchaseId: later.id })).toMatchObject(done);
  // `toMatchObject` also compares the length of a list, so this proves too that the purchase
  // settled in full is not listed.
  expect((await owner("/finance_log/lists", { module: "payment", supplier })).info).toMatchObject([
    { increase: "70.00", hx: "10.00", surplus: "60.00", type: { nod: 1 } },
  ]);
  expect((await owner("/arrears/getSupInfo", { supplier })).info).toMatchObject({ nums: 1, money: "60" });
  expect(balance(server.db, "account", account)).toBe("-60");
});

test("an order is sold in parts, with its deposit", async () => {
  const { post, goods: make, customer, account, audit, add, unit, saveAgain } = start();
  const goods = make();
  const box = add("unit");
  server.db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "3" });
  const order = await post("sor", [{ goods, nums: 4, unit: box, price: 30 }], { deposit: 80 });
  // The deposit is in the account as soon as the order is posted, before anything is sold.
  expect(balance(server.db, "account", account)).toBe("80");
  const convert = async () => (await owner("/sale/getInfoBySor", { method: "add", sorId: order.id })).info;
  // As long as nothing is sold, the order is offered in its own unit: 4 boxes at 30. `total_sum`
  // is what the deposit leaves to pay, 120 - 80 = 40.
  expect(await convert()).toMatchObject({
    class: { id: "", isBySor: 1, deposit: "80", total: "120", total_sum: "40", balance: "0" },
    chooseList: [{ nums: "4", unit: box }],
  });
  const source = { source: order.id };
  // Sells 4 loose pieces out of 4 × 3 = 12. Their price of 40 is covered by half of the deposit,
  // so the customer owes nothing.
  const sale = await post("sale", [{ goods, nums: 4, price: 10 }], { ...source, deposit: 40 });
  expect([sale.reply.state, owes(customer)]).toEqual(["success", "0"]);
  // The 8 pieces left do not make whole boxes, so the rest is offered in the base unit, with the
  // price brought down from 30 a box to 10 a piece.
  expect(await convert()).toMatchObject({
    class: { deposit: "40", total: "80" },
    chooseList: [{ nums: "8", unit, price: "10", total: "80" }],
  });
  const state = async () => (await owner("/sor/lists", { customer })).info;
  // `nums_not` counts in the order's unit and is cut off rather than rounded: 8 / 3 gives "2.66",
  // not "2.67".
  expect(await state()).toMatchObject([{ status: { name: "部分出库" }, state: 1, nums_not: "2.66", isSale: 1 }]);
  // Saving the sale again must replace its 4 pieces in the order's count, not add them a second
  // time.
  expect(await saveAgain("sale", sale.id)).toMatchObject(done);
  expect(await state()).toMatchObject([{ state: 1, nums_not: "2.66" }]);
  // Only 40 of the deposit is left, so 50 is refused. The next sale still finds 8 pieces and 40
  // open, so the refused one has used up nothing.
  const greedy = await post("sale", [{ goods, nums: 8, price: 10 }], { ...source, deposit: 50 });
  expect(greedy.reply).toMatchObject({ info: "扣除定金超过剩余定金" });
  await post("sale", [{ goods, nums: 8, price: 10 }], { ...source, deposit: 40 });
  expect(await state()).toMatchObject([{ status: { name: "已出库" }, state: 2 }]);
  // The order cannot be reversed while there are sales made from it.
  expect(await audit("sor", order.id, "f")).toMatchObject({ info: "已有转单记录" });
  // With this sale reversed, 4 of the 12 pieces are open again and the order drops back from state
  // 2 to 1.
  await audit("sale", sale.id, "f");
  expect(await state()).toMatchObject([{ status: { name: "部分出库" }, state: 1 }]);
  // A sale that names no order has no deposit to draw on.
  const free = await post("sale", [{ goods, nums: 1, price: 10 }], { deposit: 5 });
  expect(free.reply).toMatchObject({ state: "error" });
});

test("a purchase is owed with tax and stocked without, after its discount and with its expenses", async () => {
  const { post, goods: make, supplier, account } = start();
  const goods = make();
  const other = make();
  // 10 pieces at 10 make 100, and 13 % tax makes it 113. The supplier is owed the 113, while the
  // stock takes in the 100.
  const tax = { tax_price: 11.3, tax_rate: 13, tax: 13, tax_total: 113, tax_discountprice: 11.3 };
  await post("purchase", [{ goods, nums: 10, price: 10, ...tax }]);
  expect([balance(server.db, "supplier", supplier), stockOf(goods)]).toEqual(["113", { amount: "10", cost: "100" }]);
  const type = server.db.get<{ id: number }>("SELECT id FROM costtype WHERE type = 2")!.id;
  const other_cost = JSON.stringify([{ type, account, money: 10, data: "" }]);
  // `other` has no earlier stock, so its value comes from this bill alone.
  const lines = [
    { goods: other, nums: 3, price: 10 },
    { goods, nums: 1, price: 10 },
  ];
  // `discount` is the amount left after the discount: 40 becomes 20. The expenses of 10 are added
  // for the stock, and `other` gets 30 of the 40 by value, so 30 × 3/4 = 22.5. The `cost` of 5 is
  // not in that figure.
  await post("purchase", lines, { discount: 20, cost: 5, other_cost });
  expect([stockOf(other), balance(server.db, "account", account)]).toEqual([{ amount: "3", cost: "22.5" }, "-10"]);
  // The supplier's balance grows by 20 + 5, from 113 to 138. The 10 of expenses came out of the
  // account and is not owed to the supplier.
  expect(balance(server.db, "supplier", supplier)).toBe("138");
});

test("goods that move between warehouses keep their value", async () => {
  const { post, goods: make, add, audit, warehouse } = start();
  const goods = make();
  const towarehouse = add("warehouse");
  await post("purchase", [{ goods, nums: 10, price: 5 }]);
  // Here the usual warehouse of the lines is also the destination.
  const same = await post("allocation", [{ goods, nums: 4, price: 0 }], { towarehouse: warehouse });
  expect(same.reply).toMatchObject({ info: "出入库不能相同" });
  // The warehouse named on the line counts too, so a single line can make the move pointless and
  // have the bill refused.
  const there = await post("allocation", [{ goods, nums: 4, price: 0, warehouse: towarehouse }], { towarehouse });
  expect(there.reply).toMatchObject({ info: "出入库不能相同" });
  const { id } = await post("allocation", [{ goods, nums: 4, price: 0 }], { towarehouse });
  const stock = "SELECT warehouse, amount, cost FROM stock WHERE goods = ? ORDER BY warehouse";
  // The line says price 0, yet 4 × 5 = 20 moves along: the value comes from the stock, not from
  // the line. The amounts 6 and 4 also show that the two refused bills moved nothing.
  expect(server.db.all(stock, goods)).toEqual([
    { warehouse, amount: "6", cost: "30" },
    { warehouse: towarehouse, amount: "4", cost: "20" },
  ]);
  await audit("allocation", id, "f");
  expect(stockOf(goods)).toEqual({ amount: "10", cost: "50" });
});

test("assembled goods come in at their own price", async () => {
  const { post, goods: make, warehouse, unit } = start();
  const part = make();
  const whole = make();
  await post("purchase", [{ goods: part, nums: 10, price: 5 }]);
  // What is made travels in `tab1`, apart from the parts, which are the ordinary lines of the
  // bill.
  const made = { goods: whole, attr: -1, unit, warehouse, nums: 2, price: 12, discount: 100, total: 24 };
  await post("packdis", [{ goods: part, nums: 4, price: 6 }], { towarehouse: warehouse, tab1: JSON.stringify([made]) });
  expect((await owner("/packdis/lists", { limit: 1 })).info).toMatchObject([{ shorttitle_to: expect.any(String) }]);
  // The parts leave at their stock cost, 4 × 5 = 20, and not at the line's price of 6. The
  // assembled goods enter at 2 × 12 = 24, so the two sides need not be equal.
  expect([stockOf(part), stockOf(whole)]).toEqual([
    { amount: "6", cost: "30" },
    { amount: "2", cost: "24" },
  ]);
});

test("what is assembled takes over exactly what its parts cost, tax or not", async () => {
  const { post, goods: make, add, unit, warehouse } = start();
  const cup = make();
  const tin = make();
  const ribbon = make();
  const box = make();
  const towarehouse = add("warehouse");
  const carton = add("unit");
  server.db.insert("goods_unit", { goods: tin, unit: carton, slot: 1, ratio: 12 });
  await post("purchase", [
    { goods: cup, nums: 3, price: 8 },
    { goods: tin, nums: 24, price: 2.5 },
  ]);
  // The prices differ from the costs on purpose, 20 against 8 and 50 against 30, so that mixing
  // them up would show. The ribbon was not bought, so it has no cost to find.
  const used = [
    { goods: cup, nums: 3, price: 20, tax: 7.8, tax_total: 67.8 },
    { goods: tin, nums: 1, price: 50, unit: carton },
    { goods: ribbon, nums: 1, price: 1 },
  ];
  // The line is spread last, so that the carton of the tins wins over the default unit.
  const tab = JSON.stringify(used.map((line) => ({ attr: -1, unit, warehouse, ...line })));
  const { info } = await owner("/packdis/pullCost", { tab });
  // `cost` is given for the unit of the line: a carton of 12 tins at 2.5 costs 30. The total is 3
  // × 8 + 30 = 54; the ribbon, with `isGetCost` 0, adds nothing.
  expect(info).toMatchObject({
    tab: [
      { goods: cup, attr: "", batch: "", isGetCost: 1, cost: "8" },
      { goods: tin, unit: carton, isGetCost: 1, cost: "30" },
      { goods: ribbon, isGetCost: 0 },
    ],
    total: "54",
  });
  // 6 boxes at 9 take up exactly the 54 the parts cost. The 61.02 with tax must not reach the
  // stock.
  const made = { goods: box, attr: -1, unit, warehouse: towarehouse, nums: 6, price: 9, discount: 100, total: 54 };
  const { id } = await post("packdis", used, { towarehouse, tab1: JSON.stringify([{ ...made, tax_total: 61.02 }]) });
  expect([cup, tin, box].map(stockOf)).toEqual([
    { amount: "0", cost: "0" },
    { amount: "12", cost: "30" },
    { amount: "6", cost: "54" },
  ]);
  // Cups have become dearer: those that went into the boxes have not.
  await post("purchase", [{ goods: cup, nums: 5, price: 11 }]);
  const { chooseList } = (await owner("/packdis/getInfo", { id })).info as { chooseList: object[] };
  // With the bill's `id`, the cups cost what they did when this bill used them, 8, although those
  // now in stock were bought at 11.
  const again = await owner("/packdis/pullCost", { id, tab: JSON.stringify(chooseList) });
  expect(again.info).toMatchObject({ tab: [{ cost: "8" }, { cost: "30" }, {}], total: "54" });
  // `totalPrice` adds up the prices of the parts without tax, 60 + 50 + 1 = 111; `totalPrice1` is
  // the value of what was made.
  expect((await owner("/packdis/getInfo", { id })).info).toMatchObject({
    class: { total: "111" },
    totalPrice: "111",
    totalPrice1: "54",
    warehouseInfo: { info: { id: warehouse }, toInfo: { id: towarehouse } },
  });
});

test("goods sold before they came cost what is known, and leave no value behind", async () => {
  const { post, goods: make } = start();
  // With nothing in stock there is no average to go by, so the sale takes the goods' own buying
  // price: 4 × 5 = 20.
  const goods = make({ buy: "5" });
  const early = await post("sale", [{ goods, nums: 4, price: 8 }]);
  expect(costOf(early.id)).toBe("20");
  await post("purchase", [{ goods, nums: 10, price: 8 }]);
  // Plain adding would leave 80 - 20 = 60 for 6 pieces. The purchase first makes up for the 4 sold
  // early, and the 6 left keep their true 8 each.
  expect(stockOf(goods)).toEqual({ amount: "6", cost: "48" });
  const last = await post("sale", [{ goods, nums: 6, price: 8 }]);
  expect([costOf(last.id), stockOf(goods)]).toEqual(["48", { amount: "0", cost: "0" }]);
});

test("the cost of goods beyond the stock stays when an earlier bill is reversed and approved again", async () => {
  const { post, goods: make, add, audit } = start();
  const goods = make({ buy: "3" });
  const towarehouse = add("warehouse");
  const bought = await post("purchase", [{ goods, nums: 5, price: 5 }]);
  // Sells from the second warehouse, where nothing lies at first, so its stock goes to -1. The
  // move brings it back to 0, and the second sale goes below zero again.
  const sell = () => post("sale", [{ goods, nums: 1, price: 8, warehouse: towarehouse }]);
  await sell();
  await post("allocation", [{ goods, nums: 1, price: 0 }], { towarehouse });
  const { id } = await sell();
  // The cost is the 5 paid in the purchase, not the buying price of 3 set on the goods. Reversing
  // the purchase takes that source away for a while; once approved again, it must lead to the same
  // 5.
  expect(costOf(id)).toBe("5");
  await audit("purchase", bought.id, "f");
  await audit("purchase", bought.id, "z");
  expect(costOf(id)).toBe("5");
});

test("the month's profit counts discounts, further costs and expenses of a sale, and takes returns off", async () => {
  const { post, goods: make, account, customer } = start();
  const goods = make();
  // The report is asked for without naming goods or customer, so this month has to hold no bills
  // but those of this test.
  const month = { start_time: "2025-06-01 00:00:00", end_time: "2025-06-30 23:59:59" };
  const time = "2025-06-10 10:00:00";
  await post("purchase", [{ goods, nums: 10, price: 5 }], { time });
  const type = server.db.get<{ id: number }>("SELECT id FROM costtype WHERE type = 1")!.id;
  const other_cost = JSON.stringify([{ type, account, money: 3 }]);
  const sale = await post("sale", [{ goods, nums: 4, price: 10 }], { time, discount: 36, cost: 6, other_cost });
  await post("reSale", [{ goods, nums: 1, price: 10 }], { time, actual: 10, sale_id: sale.id });
  // The return is taken off first: sales 40 - 10 = 30 and `costBef` 3 × 5 = 15. Expenses of 3 make
  // the cost 18 and the gross profit 12. The net profit loses the 4 of discount and gains the 6
  // charged on top: 14, or 17 before expenses.
  expect((await owner("/profit_by_goods/count", month)).info).toMatchObject({
    totalBill: 1,
    totalGoods: "3.00",
    sales: "30.00",
    cost: "18.00",
    costBef: "15.00",
    grossProfit: "12.00",
    netProfit: "14.00",
    netProfitBef: "17.00",
  });
  // This view shows the sale alone, without its return. Expenses are spread over the pieces: (20 +
  // 3) / 4 = 5.75. The profit of 17 is 42.5 % of the 40 before discount.
  expect((await owner("/sale/infoLists", { customer })).info).toMatchObject([
    { nums: "4.00", price: "10.00", cost: "5.75", total_cost: "23.00", profit: "17.00", profit_rate: "42.50%" },
  ]);
});

test("a sale becomes a purchase at its buying price, whichever price the customer agreed on", async () => {
  const taxes = { tax_open: "1", tax_rate: "13", purchase_tax_open: "1", purchase_tax_rate: "13" };
  saveSettings(server.db, taxes);
  const { post, goods: make } = start();
  // Here the customer agreed on the price with tax, 22.6, which is 20 plus 13 %.
  const taxed = { tax_price: 22.6, tax_discountprice: 22.6, tax_rate: 13, tax: 2.6, tax_total: 22.6, tax_given: 1 };
  const { id } = await post("sale", [{ goods: make({ buy: "12.35" }), nums: 1, price: 20, ...taxed }]);
  const { chooseList } = (await owner("/sale/toPurchase", { id })).info as { chooseList: BillLine[] };
  // Tax is turned off before the first check, so that a failing one does not leave it on for the
  // tests that follow.
  saveSettings(server.db, { tax_open: "0", purchase_tax_open: "0" });
  expect(chooseList).toMatchObject([{ price: "12.35", tax_total: "13.96" }]);
  // For one piece the tax total is rounded, 12.35 × 1.13 = 13.9555 to 13.96. For 100 it must be
  // worked out from 12.35 again and give 1395.55; a line that held on to 13.96 would give 1396.
  const settings = taxSettings("jh", { isCanTax: 1, isCanPurchaseTax: 1, purchaseTaxRate: 13 })!;
  expect(calcTaxByNums(settings, { ...chooseList[0]!, nums: 100 })).toMatchObject({ tax_total: 1395.55 });
});

test("a purchase becomes a sale at selling prices, which the company keeps with tax", async () => {
  const { post, goods: make } = start();
  const { id } = await post("purchase", [{ goods: make({ sell: "11.3", retail: "22.6" }), nums: 2, price: 5 }]);
  // The sale type picks the price: "xs" takes `sell`, "ls" takes `retail`. What the purchase
  // itself paid, 5, plays no part.
  const convert = async (saleType: string) =>
    (await owner("/purchase/toSale", { method: "add", id, saleType })).info as { chooseList: object[] };
  expect((await convert("xs")).chooseList[0]).toMatchObject({ price: "11.3", total: "22.6" });
  // From here on the stored prices are read as including tax, so 22.6 / 1.13 = 20 becomes the bare
  // price. Two pieces make 40 plus 5.2 tax, and the customer pays the same 45.2.
  saveSettings(server.db, { tax_open: "1", tax_price_open: "1", tax_rate: "13" });
  expect(await convert("ls")).toMatchObject({
    class: { id: "", total: "45.2", actual: "45.2", priceType: 2, customerinfo: null },
    chooseList: [{ price: "20", total: "40", tax: "5.2", tax_price: "22.6", tax_total: "45.2" }],
  });
  saveSettings(server.db, { tax_open: "0", tax_price_open: "0" });
});
