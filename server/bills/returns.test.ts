/*
 * Drives a running server through the owner's calls and checks what returns of sales and purchases
 * do to quantities, batches, serial numbers, partners, cost, debt and points. The tests share one
 * server and one database, so goods made by one test stay there for the next, and each test makes
 * its own. Bills are posted through the helpers of `start`, and the answers, the lists offered to
 * an editor and sometimes the stock tables are compared. Company settings are shared as well: a
 * test switches on what it needs before it posts, and the switches must be back before the next
 * test begins.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { billKinds } from "../../contract/bills";
import { chooser, trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
// The books are checked while the test's own settings still hold, and only then are the three
// switches turned off. `auto_auditing` and `integral_open` are not reset here, so a test that
// changes them puts them back itself.
afterEach(async () => {
  await checkBooks(server.db, owner);
  saveSettings(server.db, { enable_batch: "0", enable_quality: "0", enable_serial: "0" });
});
// `server` is still undefined when the start failed; the optional call keeps this hook from adding
// a second error to that one.
afterAll(() => server?.close());

/**
 * A function, because `server` and `owner` are only assigned in `beforeAll`, after the module's
 * top level has run.
 */
const start = () => trader(server.db, owner);
const done = { state: "success" };
const tooMuch = { state: "error", info: "[ 茶 ]退货数量超过可退数量" };
/**
 * An answer whose `info` is only a text has no `chooseList` and gives an empty array too, so an
 * empty result alone does not tell a refusal from a bill with nothing left.
 */
const linesOf = async (path: string, id: number) =>
  ((await owner(path, { method: "edit", id })).info as { chooseList?: Record<string, unknown>[] }).chooseList ?? [];
/**
 * Rows that were emptied are left out, and the order by batch lets the tests compare with
 * `toEqual`.
 */
const batchesOf = (goods: number) =>
  server.db.all("SELECT batch, product_time, amount FROM stock WHERE goods = ? AND amount <> 0 ORDER BY batch", goods);

// Each row holds the kind of the bill, the kind of its return and the field by which the return
// names the bill.
test.each([
  ["sale", "reSale", "sale_id"],
  ["purchase", "rePurchase", "purchase_id"],
] as const)("what a %s held comes back once, however many return it at once", async (kind, back, field) => {
  const { post, goods: make, saveAgain, audit } = start();
  const tea = make({ name: "茶" });
  const cup = make({ name: "杯" });
  const { id } = await post(kind, [
    { goods: tea, nums: 3, price: 8 },
    { goods: cup, nums: 1, price: 2 },
  ]);
  const give = (nums: number, ...more: { goods: number; nums: number; price: number }[]) =>
    post(back, [{ goods: tea, nums, price: 8 }, ...more], { [field]: id, actual: -5 });
  // The bill holds 3 of the tea, so 50 is refused with nothing booked; the following steps still
  // start from 3.
  expect((await give(50)).reply).toMatchObject(tooMuch);
  // Both are sent before either has answered. Each would fit alone, but 2 + 2 is more than 3, so
  // exactly one may pass. Which one is not fixed, hence the sorting of the answers below. One tea
  // is left afterwards.
  const replies = await Promise.all([give(2), give(2)]);
  expect(replies.map(({ reply }) => reply.info).sort()).toEqual([tooMuch.info, "保存成功"]);
  // What the bill never held was added by hand.
  expect((await give(1, { goods: make(), nums: 9, price: 1 })).reply).toMatchObject(done);
  // The mixed return above took the last tea: 2 + 1 = 3. Its 9 pieces of other goods were not
  // measured against the bill.
  expect((await give(1)).reply).toMatchObject(tooMuch);
  // Saving the bill again with the same lines must pass although everything returnable has come
  // back.
  expect(await saveAgain(kind, id, { data: "备注" })).toMatchObject(done);
  // The bill is cut to 2 teas while 3 have been returned, so this save must fail. The cup is
  // dropped as well, but none of it came back, and the refusal names the tea.
  const less = JSON.stringify([{ goods: tea, attr: -1, warehouse: start().warehouse, nums: 2, price: 8, total: 16 }]);
  expect(await saveAgain(kind, id, { tab: less })).toMatchObject(tooMuch);
  // "f" takes a bill out of force, which booked returns prevent.
  expect(await audit(kind, id, "f")).toMatchObject({ info: "已有退货记录" });
});

test("a sale stays while a draft brings its goods back; a purchase made from it tells nothing of its customer", async () => {
  const { post, goods: make, audit } = start();
  const lines = [{ goods: make(), nums: 2, price: 10 }];
  const address = { deliveryname: "王芳", deliverymobile: "13800000000", deliveryaddress: "人民路1号", saleopen: 1 };
  const sale = await post("sale", lines, address);
  // With automatic approval off, the return is saved as a draft. The setting goes back on right
  // after, since later tests expect their bills to be booked on saving.
  saveSettings(server.db, { auto_auditing: "0" });
  const back = await post("reSale", lines, { sale_id: sale.id });
  saveSettings(server.db, { auto_auditing: "1" });
  const held = { state: "error", info: "已有退货记录" };
  expect(await owner("/sale/del", { idStr: sale.id })).toMatchObject(held);
  // A draft return blocks deleting its sale but not taking the sale out of force. The draft then
  // cannot be approved, because the sale it refers to is no longer approved.
  expect(await audit("sale", sale.id, "f")).toMatchObject(done);
  expect(await audit("reSale", back.id, "z")).toMatchObject({ info: "原单据未审核" });
  const copied = async (path: string) => ((await owner(path, { id: sale.id })).info as { class: object }).class;
  expect(await copied("/sale/getInfoBySale")).toMatchObject({ deliveryname: "王芳", deliveryaddress: "人民路1号" });
  // The whole head is searched as text, so a field name left behind fails the test just as a value
  // would.
  expect(JSON.stringify(await copied("/sale/toPurchase"))).not.toMatch(/deliver|saleopen|customer|王芳|人民路/);
  // The order matters: the sale can be deleted only once the draft that refers to it is gone.
  expect(await owner("/re_sale/del", { idStr: back.id })).toMatchObject(done);
  expect(await owner("/sale/del", { idStr: sale.id })).toMatchObject(done);
});

test("milk sold without naming its batch comes back into it, with its date", async () => {
  saveSettings(server.db, { enable_batch: "1", enable_quality: "1" });
  const { post, goods: make } = start();
  const goods = make({ name: "奶" });
  const milk = (nums: number, batch?: string, product_time_str?: string) => ({
    goods,
    nums,
    price: 5,
    batch,
    product_time_str,
  });
  await post("purchase", [milk(3, "B1", "2026-01-01"), milk(5, "B2", "2026-02-01")]);
  const sale = await post("sale", [milk(4)]);
  // The sale of 4 named no batch and took all 3 of B1 and 1 of B2, which leaves 5 - 1 = 4 in B2.
  expect(batchesOf(goods)).toEqual([{ batch: "B2", product_time: "2026-02-01", amount: "4" }]);
  const [line] = await linesOf("/re_sale/getInfoBySale", sale.id);
  expect(line).toMatchObject({ nums: "4", batch: "" });
  // Two returns of 2 name neither batch nor date. Together they must refill B1 with 3 and B2 with
  // 1, so the second has to take account of what the first put back.
  await post("reSale", [milk(2)], { sale_id: sale.id });
  await post("reSale", [milk(2)], { sale_id: sale.id });
  expect(batchesOf(goods)).toEqual([
    { batch: "B1", product_time: "2026-01-01", amount: "3" },
    { batch: "B2", product_time: "2026-02-01", amount: "5" },
  ]);
});

test("a telephone is bought, sold, taken back, sold again, taken back and sent to the supplier", async () => {
  saveSettings(server.db, { enable_serial: "1", enable_batch: "1" });
  const { post, goods: make } = start();
  const goods = make({ name: "电话" });
  // The quantity is counted from the serial text, so "A1,A2,A3" gives 3 and the two cannot
  // disagree.
  const phones = (serial: string) => ({ goods, nums: serial.split(",").length, price: 900, serial });
  const bought = await post("purchase", [{ ...phones("A1,A2,A3"), batch: "B1" }]);
  const first = await post("sale", [phones("A1,A2")]);
  // A1 and A2 are sold, so a sale made from the purchase is offered only the piece still in stock.
  expect((await linesOf("/purchase/toSale", bought.id))[0]).toMatchObject({ serial: "A3", nums: "1" });
  expect((await post("reSale", [phones("A1")], { sale_id: first.id })).reply).toMatchObject(done);
  expect(await linesOf("/re_sale/getInfoBySale", first.id)).toMatchObject([{ serial: "A2", nums: "1" }]);
  const second = await post("sale", [phones("A1")]);
  expect((await post("reSale", [phones("A1")], { sale_id: second.id })).reply).toMatchObject(done);
  // A3 never left and A1 came back twice, which makes 2. Only the purchase named B1, yet the
  // returned piece is in that batch again.
  expect(batchesOf(goods)).toEqual([{ batch: "B1", product_time: "", amount: "2" }]);
  expect((await post("rePurchase", [phones("A1")], { purchase_id: bought.id })).reply).toMatchObject(done);
  // A2 is still with its buyer.
  const [sentBack] = await linesOf("/re_purchase/getInfoByPurchase", bought.id);
  // Of the three bought, A1 has gone to the supplier and A2 is sold, so one piece at 900 remains
  // to send back.
  expect(sentBack).toMatchObject({ serial: "A3", nums: "1", total: "900" });
  // Read through the bill's own path and not the return's, the bill gives its full quantity
  // whatever came back since, and names no serials.
  expect((await linesOf("/sale/getInfoBySale", first.id))[0]).toMatchObject({ nums: "2", serial: "" });
  expect((await linesOf("/purchase/getInfoByPurchase", bought.id))[0]).toMatchObject({ nums: "3", serial: "" });
});

test("two of three numbered pieces that were bought for 100 go back for 66.67", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make } = start();
  const goods = make();
  // The total is given as 100, although 3 × 33.33 is 99.99. The share of two pieces is therefore
  // 100 × 2 / 3 = 66.67, where the price would give 66.66.
  const bought = await post("purchase", [{ goods, nums: 3, price: 33.33, total: 100, serial: "B1,B2,B3" }]);
  await post("sale", [{ goods, nums: 1, price: 50, serial: "B2" }]);
  const { info } = await owner("/re_purchase/getInfoByPurchase", { id: bought.id });
  expect(info).toMatchObject({ class: { actual: "66.67" }, chooseList: [{ serial: "B1,B3", total: "66.67" }] });
});

test("of two who bought the same telephone each brings back his own, also once one was sold on", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make, add, audit, saveAgain, warehouse } = start();
  const goods = make({ name: "电话" });
  const phones = (serial: string) => ({ goods, nums: serial.split(",").length, price: 900, serial });
  const wrong = (code: string) => ({ state: "error", info: `第1行串码【${code}】状态不正确` });
  await post("purchase", [phones("A1,A2,A3,A4")]);
  const first = await post("sale", [phones("A1,A2")]);
  const other = { customer: add("customer") };
  const second = await post("sale", [phones("A3")], other);

  const line = { goods, warehouse, attr: "", batch: "", type: 1 };
  const offered = async (more: object) =>
    ((await owner("/serial/lists", { ...line, ...more })).info as { code: string }[]).map(({ code }) => code);
  const ofFirst = { sale_id: first.id };
  // Without a sale, every piece that is sold is offered, whoever has it; A4 is still in stock and
  // does not appear. Naming the sale narrows the list to its own pieces.
  expect(await offered({})).toEqual(["A1", "A2", "A3"]);
  expect(await offered(ofFirst)).toEqual(["A1", "A2"]);
  for (const [code, state] of [
    ["A1", "success"],
    ["A3", "error"],
  ]) {
    // The two lookups must agree with the list: A1 went out with this sale, A3 with the other one.
    expect(await owner("/serial/getInfo", { ...line, ...ofFirst, code: code! })).toMatchObject({ state });
    expect(await owner("/goods/getByCode", { type: 5, ...ofFirst, code: code! })).toMatchObject({ state });
  }
  // Saving makes the same check, so a code typed past the lookups is refused too.
  expect((await post("reSale", [phones("A3")], ofFirst)).reply).toMatchObject(wrong("A3"));

  const back = await post("reSale", [phones("A2")], ofFirst);
  expect(back.reply).toMatchObject(done);
  expect(await owner("/goods/getByCode", { type: 5, ...ofFirst, code: "A2" })).toMatchObject({
    info: "串码【A2】不是原销售单售出的，或已退回",
  });
  const opened = (await owner("/re_sale/getInfo", { id: back.id })).info;
  expect(opened).toMatchObject({ class: ofFirst, chooseList: [{ serial: "A2" }] });
  // A2 has been returned and would no longer be offered. Passing the serials that the opened
  // return already holds brings them back into the choice, so the return can be edited.
  expect(await offered({ ...ofFirst, serial: "A2" })).toEqual(["A1", "A2"]);
  expect(await saveAgain("reSale", back.id, {}, { serial: "A3" })).toMatchObject(wrong("A3"));
  // The sale would give up A2 for A4, but A2 has already come back against this sale and must stay
  // on it.
  expect(await saveAgain("sale", first.id, {}, { serial: "A1,A4" })).toMatchObject(wrong("A2"));

  // Brought back without its bill, and sold to the other one.
  expect((await post("reSale", [phones("A1")])).reply).toMatchObject(done);
  expect((await post("sale", [phones("A1")], other)).reply).toMatchObject(done);
  // Nothing is left for the first sale: A2 came back against it, and A1 is now out with another
  // sale. Being sold is not enough; the piece must be out with the very sale that the return
  // names.
  expect(await offered(ofFirst)).toEqual([]);
  expect((await post("reSale", [phones("A1")], ofFirst)).reply).toMatchObject(wrong("A1"));
  // Both bills are first taken out of force and then both approved again, so the return is
  // approved while the second sale is still out of force.
  for (const direction of ["f", "z"] as const) {
    expect(await audit("reSale", back.id, direction)).toMatchObject(done);
    expect(await audit("sale", second.id, direction)).toMatchObject(done);
  }
});

test("a telephone that a sale was given in exchange comes back, though it was bought after that sale", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make, saveAgain, warehouse } = start();
  const goods = make();
  const phone = (serial: string) => [{ goods, nums: 1, price: 900, serial }];
  await post("purchase", phone("A1"));
  const sale = await post("sale", phone("A1"));
  await post("purchase", phone("A2"));
  // The sale now holds A2, which was bought after the sale was made. Matching pieces to sales by
  // the order of the bills would therefore go wrong here.
  expect(await saveAgain("sale", sale.id, {}, { serial: "A2" })).toMatchObject(done);
  const line = { goods, warehouse, attr: "", batch: "", type: 1, sale_id: sale.id };
  // Arrays must match in length as well, so this also shows that A1, given up in the exchange, is
  // not offered.
  expect((await owner("/serial/lists", line)).info).toMatchObject([{ code: "A2" }]);
  expect((await post("reSale", phone("A2"), { sale_id: sale.id })).reply).toMatchObject(done);
  expect((await owner("/serial/lists", line)).info).toEqual([]);
});

test.each([
  { kind: "sale", back: "reSale", field: "sale_id", partner: "customer", title: "客户" },
  { kind: "purchase", back: "rePurchase", field: "purchase_id", partner: "supplier", title: "供应商" },
] as const)("a $kind keeps its $partner while its returns are his", async ({ kind, back, field, partner, title }) => {
  const { post, goods: make, add, saveAgain } = start();
  const line = { goods: make(), nums: 1, price: 10 };
  const bill = await post(kind, [{ ...line, nums: 3 }]);
  const other = { [partner]: add(partner) };
  const booked = await post(back, [line], { [field]: bill.id, actual: 10 });
  saveSettings(server.db, { auto_auditing: "0" });
  const draft = await post(back, [line], { [field]: bill.id, actual: 10 });
  saveSettings(server.db, { auto_auditing: "1" });

  // Builds the expected refusal, which lists the returns by title and number in the order given,
  // here the order in which they were saved.
  const named = (...returns: (typeof draft)[]) =>
    `已有${returns.map(({ fields }) => `${billKinds[back].title}【${fields.number}】`).join("、")}，不能更换${title}`;
  expect(await saveAgain(kind, bill.id, { data: "备注" })).toMatchObject(done);
  // The draft counts like the booked return: both hold the partner fixed.
  expect(await saveAgain(kind, bill.id, other)).toMatchObject({ state: "error", info: named(booked, draft) });
  // The bill was the other one's all along: its returns are put right first.
  expect(await saveAgain(back, booked.id, other)).toMatchObject(done);
  // The booked return could move to the other partner ahead of its bill, and from then on only the
  // draft stands in the way.
  expect(await saveAgain(kind, bill.id, other)).toMatchObject({ state: "error", info: named(draft) });
  expect(await saveAgain(back, draft.id, other)).toMatchObject(done);
  expect(await saveAgain(kind, bill.id, other)).toMatchObject(done);
});

test("two customers buy and bring back telephones as they like, and each only what he has", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { below, of } = chooser(7);
  const { post, goods: make, customer, add, saveAgain } = start();
  const goods = make();
  const customers = [customer, add("customer")];
  const codes = ["A", "B", "C", "D"];
  const phones = (some: string[]) => [{ goods, nums: some.length, price: 9, serial: some.join() }];
  await post("purchase", phones(codes));

  /** Which sale each telephone went out with; those in the shop have none. */
  const out = new Map<string, number>();
  // Together with `out` this is the test's own model of the shop. It changes only where the server
  // is expected to accept, and each answer is compared with it.
  const sales = new Map<number, { customer: number; hasReturns: boolean }>();
  const sell = async () => {
    // The choice may be empty, and then the step does nothing.
    const some = codes.filter(() => below(2));
    if (!some.length) return;
    const buyer = of(customers);
    const { id, reply } = await post("sale", phones(some), { customer: buyer });
    // One piece that is already out spoils the whole sale, and the model then stays as it was.
    expect(reply.state).toBe(some.some((code) => out.has(code)) ? "error" : "success");
    if (!id) return;
    sales.set(id, { customer: buyer, hasReturns: false });
    for (const code of some) out.set(code, id);
  };
  const bringBack = async () => {
    const code = of(codes);
    // 0 stands for a return that names no sale.
    const sale = of([0, ...sales.keys()]);
    const { reply } = await post("reSale", phones([code]), {
      sale_id: sale,
      customer: sales.get(sale)?.customer ?? customer,
    });
    // With a sale named, the piece must be out with exactly that one; without, it is enough that
    // it is out at all.
    const has = sale ? out.get(code) === sale : out.has(code);
    expect(reply.state, `${code} of ${sale}`).toBe(has ? "success" : "error");
    if (!has) return;
    out.delete(code);
    if (sale) sales.get(sale)!.hasReturns = true;
  };
  const change = async () => {
    if (!sales.size) return;
    // `sale` is the object kept in the map, so the assignment below updates the model itself.
    const [id, sale] = of([...sales]);
    const buyer = of(customers);
    // Saving with the same customer passes even when there are returns; only a real change is
    // refused.
    const isRefused = sale.hasReturns && buyer !== sale.customer;
    expect(await saveAgain("sale", id, { customer: buyer })).toMatchObject({ state: isRefused ? "error" : "success" });
    if (!isRefused) sale.customer = buyer;
  };
  // The steps run one after another, because the model must be up to date before the next answer
  // is predicted. Returns take two of the four places, so that pieces keep coming back to be sold
  // again.
  for (let step = 0; step < 120; step++) await of([sell, bringBack, bringBack, change])();
  // Keeps the test from passing on a run in which hardly any sale had a return.
  expect([...sales.values()].filter(({ hasReturns }) => hasReturns).length).toBeGreaterThan(2);
});

test("bought 20 at 6.00 and 20 at 9.00, 5 sent back for 30.00", async () => {
  const { post, goods: make, supplier } = start();
  const goods = make();
  await post("purchase", [{ goods, nums: 20, price: 6 }]);
  const second = await post("purchase", [{ goods, nums: 20, price: 9 }]);
  await post("rePurchase", [{ goods, nums: 5, price: 9 }], { purchase_id: second.id, actual: 30 });
  // Stock cost is 20 × 6 + 20 × 9 = 300, or 7.50 a piece over 40. Five pieces leave at that
  // average, 37.50, so 262.50 remains; neither the line price of 9 nor the agreed 30 counts here.
  const cost = server.db.get("SELECT decimal(sum(cost)) AS cost FROM stock WHERE goods = ?", goods);
  // The debt follows the agreed amount instead: 120 + 180 - 30 = 270.
  const debt = server.db.get("SELECT decimal(sum(amount)) AS debt FROM book_supplier WHERE party = ?", supplier);
  expect([cost, debt]).toEqual([{ cost: "262.5" }, { debt: "270" }]);
});

test("a return of a discounted sale takes the points that it shows", async () => {
  saveSettings(server.db, { integral_open: "1", integral_proportion: "2" });
  const { post, goods: make } = start();
  const lines = [{ goods: make(), nums: 3, price: 10 }];
  const sale = await post("sale", lines, { discount: 27 });
  const { info: offered } = await owner("/re_sale/getInfoBySale", { method: "edit", id: sale.id });
  const back = await post("reSale", lines, { sale_id: sale.id, actual: 27 });
  const { info: stored } = await owner("/re_sale/getInfo", { id: back.id });
  const pointsIn = (info: unknown) => Number((info as { class: { integral_val: string } }).class.integral_val);
  // 27 at 2 points each gives 54, where the undiscounted 30 would give 60. The figure offered
  // before saving and the one stored must be the same.
  expect([pointsIn(offered), pointsIn(stored)]).toEqual([54, 54]);
  saveSettings(server.db, { integral_open: "0" });
});

test("surplus and loss are found by their type; purchase returns are sorted by supplier", async () => {
  const { post, goods: make, add } = start();
  const line = { goods: make({ name: "盘点货" }), nums: 1, price: 1 };
  await post("otPurchase", [line]);
  const found = await post("otPurchase", [line], { pagetype: 1 });
  // The name of the goods is sent with each query, which keeps bills of other tests out of the
  // lists.
  const list = async (path: string, fields: object) =>
    (await owner(path, { name: "盘点货", ...fields })).info as { id: number }[];
  // The filter counts differently from the stored type: asking for 2 finds the bill that was saved
  // with 1.
  expect((await list("/ot_purchase/lists", { pagetype: 2 })).map(({ id }) => id)).toEqual([found.id]);
  expect((await owner("/ot_purchase/getInfo", { id: found.id })).info).toMatchObject({
    class: { pagetype: { nod: 1, name: "盘盈单" } },
  });
  const ids = [];
  // The suppliers are made in the order b, a, so sorting by name must reverse the ids; a list in
  // order of creation would fail.
  for (const name of ["b", "a"]) {
    ids.push((await post("rePurchase", [line], { supplier: add("supplier", { name }) })).id);
  }
  // The sort field is called `customer` here too, although the partner of these bills is a
  // supplier.
  const sorted = await list("/re_purchase/lists", { sortField: "customer", sortType: "asc" });
  expect(sorted.map(({ id }) => id)).toEqual(ids.reverse());
});
