/*
 * Drives orders through a started server, from posting over partial deliveries to reversal, and
 * compares what the list, the lines, the log and the balances tell. Most cases run for sales and
 * purchases alike, from the table `sides` or a loop over both kinds. With auto_auditing at "1" a
 * saved bill is in force at once; tests about drafts set it to "0" after the order is made. One
 * server and one owner serve the whole run, so the tests make their own trader and filter lists by
 * its partner.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";
import { firstCodes } from "../calls/rights";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
// The setting lives in the shared database, so it is put back before the next test posts an order.
// The books are checked after every test, whatever it was about.
afterEach(async () => {
  saveSettings(server.db, { auto_auditing: "1" });
  await checkBooks(server.db, owner);
});
// The server is undefined if starting it failed; the optional call keeps that first error in view.
afterAll(() => server?.close());

const done = { state: "success" };
const refused = (info: string) => ({ state: "error", info });

/**
 * The index signature takes in the list of deliveries, whose key differs by side: saleClassList or
 * purchaseClassList.
 */
interface Log {
  class: Record<string, string>;
  infoList: Record<string, string>[];
  [bills: string]: unknown;
}

/**
 * `sign` is the direction of money in the account: a deposit comes in from a customer and goes out
 * to a supplier.
 */
const sides = [
  {
    order: "sor",
    bill: "sale",
    convert: "/sale/getInfoBySor",
    idKey: "sorId",
    log: "saleClassList",
    partner: "customer",
    sign: 1,
    partly: "部分出库",
    whole: "已出库",
    other: "客户与预订单不一致",
  },
  {
    order: "bor",
    bill: "purchase",
    convert: "/purchase/getInfoByBor",
    idKey: "borId",
    log: "purchaseClassList",
    partner: "supplier",
    sign: -1,
    partly: "部分入库",
    whole: "已入库",
    other: "供应商与预订单不一致",
  },
] as const;

test.each(sides)("a $order is delivered in two parts; list, lines, log, bills and account agree", async (side) => {
  const { order, bill, convert, idKey, log, partner, sign } = side;
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  // The sign makes both sides read as positive. Adding 0 turns the -0 of a purchase side without
  // money into 0, which toEqual tells apart.
  const paid = () => Number(balance(server.db, "account", shop.account)) * sign + 0;
  const owed = () => balance(server.db, partner, shop[partner]);
  const before = await pictureOf(server.db, owner);
  // Ten at 12 are 120, agreed at 110; with costs of 6 that makes 116. The deposit reaches the
  // account at once, while the partner's arrears stay at 0.
  const made = await shop.post(order, [{ goods, nums: 10, price: 12 }], { discount: 110, cost: 6, deposit: 50 });
  expect([paid(), owed()]).toEqual([50, "0"]);

  // Asks three calls about the same order and demands that they agree, then returns the state, the
  // open quantity, the deposit left and the number of deliveries.
  const told = async () => {
    const filter = { [partner]: shop[partner] };
    const { info } = await owner(`/${order}/changeLog`, { id: made.id });
    const { class: head, infoList, ...more } = info as Log;
    const [row] = (await owner(`/${order}/lists`, filter)).info as Record<string, unknown>[];
    const [line] = (await owner(`/${order}/infoLists`, filter)).info as Record<string, unknown>[];
    expect((row!.status as { name: string }).name).toBe(head.state);
    expect([line!.nums_already1, line!.nums_not1]).toEqual([infoList[0]!.nums_already, infoList[0]!.nums_not]);
    expect(row!.nums_not).toBe(line!.nums_not1);
    return [head.state, row!.nums_not, head.deposit_surplus, (more[log] as object[]).length];
  };
  const next = async () => (await owner(convert, { method: "add", [idKey]: made.id })).info;
  const source = { source: made.id };

  expect(await next()).toMatchObject({ class: { discount: "110", cost: "6", actual: "116", deposit: "50" } });
  // Four at 12 are 48, plus costs of 6, less the deposit of 50: 4 stay owed. The account still
  // holds 50, since the deposit was paid with the order.
  const first = await shop.post(bill, [{ goods, nums: 4, price: 12 }], { ...source, cost: 6, deposit: 50 });
  expect([owed(), paid(), ...(await told())]).toEqual(["4", 50, side.partly, "6.00", "0.00", 1]);
  // What it took itself it may take again.
  expect((await owner(`/${bill}/getInfo`, { id: first.id })).info).toMatchObject({ class: { depositSup: "50" } });
  // The rest is offered by quantity: 6 of 10 from 110 is 66, not the 62 that 110 less 48 would
  // leave. Costs and deposit went with the first delivery.
  expect(await next()).toMatchObject({
    class: { discount: "66", cost: "0", actual: "66", deposit: "0" },
    chooseList: [{ nums: "6" }],
  });
  const second = await shop.post(bill, [{ goods, nums: 6, price: 12 }], { ...source, discount: 66 });
  expect(await told()).toEqual([side.whole, "0.00", "0.00", 2]);
  expect(await next()).toBe("没有可转的商品");

  // The deliveries go first, because an order that has been converted refuses to be deleted.
  for (const { id } of [second, first]) expect(await owner(`/${bill}/del`, { idStr: id })).toMatchObject(done);
  expect(await owner(`/${order}/del`, { idStr: made.id })).toMatchObject(done);
  expect([paid(), owed()]).toEqual([0, "0"]);
  // Only the stock is compared with the picture from the start; account and arrears were checked
  // against 0 just above.
  expect((await pictureOf(server.db, owner)).stock).toEqual(before.stock);
});

test.each(sides)(
  "two people deliver a $order before anybody approves: each is offered what the other left",
  async (side) => {
    const { order, bill, convert, idKey, partner } = side;
    const shop = trader(server.db, owner);
    const goods = shop.goods();
    const agreed = { discount: 110, cost: 6, deposit: 80 };
    const { id: source } = await shop.post(order, [{ goods, nums: 10, price: 12 }], agreed);
    // The order was posted while saving still approved it. From here on a delivery waits as a
    // draft.
    saveSettings(server.db, { auto_auditing: "0" });
    const colleague = await server.hire(firstCodes("admin"));
    const next = async () => (await colleague.call(convert, { method: "add", [idKey]: source })).info;
    const deliver = (nums: number, more: object) => shop.post(bill, [{ goods, nums, price: 12 }], { source, ...more });
    const ordered = async () => (await owner(`/${order}/lists`, { [partner]: shop[partner] })).info;

    const first = await deliver(4, { discount: 44, cost: 6, deposit: 50 });
    // The draft counts before it is approved: 6 pieces are left, 66 of the 110, and 30 of the
    // deposit of 80. depositSup stays at 80.
    expect(await next()).toMatchObject({
      class: { total: "72", discount: "66", cost: "0", actual: "66", deposit: "30", depositSup: "80" },
      chooseList: [{ nums: "6" }],
      othersWait: false,
    });
    // Nothing has moved yet.
    expect(await ordered()).toMatchObject([{ state: 0, nums_not: "10.00" }]);
    const second = await deliver(6, { discount: 66, deposit: 30 });
    // Now the drafts cover all 10 pieces, so the whole order is offered again, and othersWait
    // tells that drafts stand in the way.
    expect(await next()).toMatchObject({
      class: { discount: "110", cost: "6", deposit: "80" },
      chooseList: [{ nums: "10" }],
      othersWait: true,
    });

    expect(await shop.audit(bill, first.id, "z")).toMatchObject(done);
    // The approved 4 pieces are gone for good. The other draft covers the remaining 6, so these
    // are offered again with the 30 left of the deposit.
    expect(await next()).toMatchObject({ class: { deposit: "30" }, chooseList: [{ nums: "6" }], othersWait: true });
    expect(await shop.audit(bill, second.id, "z")).toMatchObject(done);
    expect(await ordered()).toMatchObject([{ state: 2, nums_not: "0.00" }]);
    expect(await next()).toBe("没有可转的商品");
  },
);

test.each(sides)("bills made from a $order keep its partner and hold it fast, also as drafts", async (side) => {
  const { order, bill, partner, log } = side;
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 3, price: 10 }];
  const made = await shop.post(order, lines, { deposit: 5 });
  const stranger = shop.add(partner);
  const source = made.id;
  // The partner is checked when a delivery is first posted, and again below when a stored draft is
  // changed.
  expect((await shop.post(bill, lines, { source, [partner]: stranger })).reply).toMatchObject(refused(side.other));
  saveSettings(server.db, { auto_auditing: "0" });
  const draft = await shop.post(bill, lines, { source });
  const changed = { ...draft.fields, id: draft.id, method: "btn", [partner]: stranger };
  expect(await owner(`/${bill}/save`, changed)).toMatchObject(refused(side.other));
  // The delivery is only a draft here, yet it is enough to keep the order from being reversed or
  // deleted.
  expect(await shop.audit(order, made.id, "f")).toMatchObject(refused("已有转单记录"));
  expect(await owner(`/${order}/del`, { idStr: made.id })).toMatchObject(refused("已有转单记录"));
  const { info } = await owner(`/${order}/changeLog`, { id: made.id });
  // The log names the draft as well, with 3 times 10 as its amount.
  expect(info).toMatchObject({ [log]: [{ id: draft.id, number: draft.fields.number, discount: "30.00" }] });
});

test("a stopped order is converted no further; what was delivered can still be reversed and approved again", async () => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 1, price: 10 }];
  const { id: source } = await shop.post("sor", [{ ...lines[0]!, nums: 3 }]);
  const sold = await shop.post("sale", lines, { source });
  saveSettings(server.db, { auto_auditing: "0" });
  // Of 3 ordered, 1 is now delivered and 1 waits in this draft, so that the stop meets both cases.
  const draft = await shop.post("sale", lines, { source });
  const clerk = await server.hire(["sor_form", "sor_add"]);
  // Stopping asks for the edit right on the order; the rights to list and add are not enough.
  expect(await clerk.call("/sor/stop", { id: source, op: "sp" })).toMatchObject(refused("抱歉您没有此权限"));
  expect(await owner("/sor/stop", { id: source, op: "sp" })).toMatchObject(done);
  expect((await shop.post("sale", lines, { source })).reply).toMatchObject(refused("原单据已终止"));
  expect(await shop.audit("sale", draft.id, "z")).toMatchObject(refused("原单据已终止"));
  // The order is still stopped here. A delivery that was approved before may be reversed ("f") and
  // approved again ("z").
  for (const direction of ["f", "z"] as const) expect(await shop.audit("sale", sold.id, direction)).toMatchObject(done);
  expect((await owner("/sor/lists", { customer: shop.customer, type: 6 })).count).toBe(1);
  expect(await owner("/sor/stop", { id: source, op: "st" })).toMatchObject(done);
  expect(await shop.audit("sale", draft.id, "z")).toMatchObject(done);
  // Once resumed, the draft goes through, and 3 less 1 less 1 leaves 1 open.
  expect((await owner("/sor/lists", { customer: shop.customer, type: 3 })).info).toMatchObject([{ nums_not: "1.00" }]);
});

// Deposits of 60 and 60 exceed 80, so the second is refused; 40 and 40 just fit, even though 12
// pieces then leave an order of 10. In the last case the first call takes the whole order and
// leaves nothing to convert.
test.each([
  { nums: 6, deposit: 60, second: "扣除定金超过剩余定金" },
  { nums: 6, deposit: 40, second: "保存成功" }, // twelve of ten
  { nums: 10, deposit: 0, second: "预订单已全部转单" },
])("two phones take $nums of 10 at once, with $deposit of the deposit of 80", async ({ nums, deposit, second }) => {
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  for (const [order, bill] of [
    ["sor", "sale"],
    ["bor", "purchase"],
  ] as const) {
    const { id: source } = await shop.post(order, [{ goods, nums: 10, price: 10 }], { deposit: 80 });
    const take = () => shop.post(bill, [{ goods, nums, price: 10 }], { source, deposit });
    const replies = await Promise.all([take(), take()]);
    // Either call may win, so the replies are sorted before they are compared.
    expect(replies.map(({ reply }) => reply.info).sort()).toEqual(["保存成功", second].sort());
  }
});

test("a draft is not approved once its order went without it; what was delivered may change", async () => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 3, price: 10 }];
  const { id: source } = await shop.post("sor", lines);
  saveSettings(server.db, { auto_auditing: "0" });
  const first = await shop.post("sale", lines, { source });
  // Both drafts take all 3 pieces, which is allowed as long as neither is approved.
  const second = await shop.post("sale", lines, { source });
  expect(await shop.audit("sale", first.id, "z")).toMatchObject(done);
  const full = refused("预订单已全部转单");
  expect(await shop.audit("sale", second.id, "z")).toMatchObject(full);
  // Approving the second draft, saving it again and posting a new delivery meet the same refusal.
  expect(await shop.saveAgain("sale", second.id)).toMatchObject(full);
  expect((await shop.post("sale", lines, { source })).reply).toMatchObject(full);
  // The approved delivery may be saved again although the order is full: its own 3 pieces do not
  // count against it.
  expect(await shop.saveAgain("sale", first.id, { data: "新备注" })).toMatchObject(done);
  for (const direction of ["f", "z"] as const)
    expect(await shop.audit("sale", first.id, direction)).toMatchObject(done);
});

test("open and converted quantities of cartons are cut so that both add up", async () => {
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  const unit = shop.add("unit");
  server.db.insert("goods_unit", { goods, slot: 1, unit, ratio: "12" });
  const { id: source } = await shop.post("sor", [{ goods, unit, nums: 3, price: 60 }]);
  await shop.post("sale", [{ goods, nums: 5, price: 5 }], { source });
  const { info } = await owner("/sor/changeLog", { id: source });
  // Three cartons of 12 are 36 pieces. The 5 sold are 0.4167 of a carton and the 31 left are
  // 2.5833; shown as 0.42 and 2.58 they still make 3.00.
  expect(info).toMatchObject({ infoList: [{ nums: "3.00", nums_already: "0.42", nums_not: "2.58" }] });
  expect((await owner("/sor/lists", { customer: shop.customer })).info).toMatchObject([{ nums_not: "2.58" }]);
});

// The lines come to 30, so a deposit of 31 is one too many, and costs of -31 bring the total to
// -1.
test.each([
  [{ deposit: 31 }, "定金不可超过总计金额"],
  [{ cost: -31 }, "总计金额不正确"],
])("an order with %o is refused in its own words", async (more, message) => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 3, price: 10 }];
  for (const kind of ["sor", "bor"] as const) {
    expect((await shop.post(kind, lines, more)).reply).toMatchObject(refused(message));
  }
});

test("hidden prices stay out of an order's log, but for the deposit that a buyer pays", async () => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 3, price: 10 }];
  const hidden = { total: "0.00", actual: "0.00" };
  // With these codes the sales deposit of 7 reads 0.00, while the purchase deposit stays visible.
  // Quantities are shown in both cases.
  for (const [kind, code, deposit] of [
    ["sor", "sale_price", "0.00"],
    ["bor", "purchase_price", "7.00"],
  ] as const) {
    const { id } = await shop.post(kind, lines, { deposit: 7 });
    const user = await server.hire([`${kind}_form`, code]);
    expect((await user.call(`/${kind}/changeLog`, { id })).info).toMatchObject({
      class: { ...hidden, deposit, deposit_surplus: deposit },
      infoList: [{ discountprice: "0.00", total: "0.00", nums: "3.00" }],
    });
  }
});

test("an order's log names its deliveries to those who may open them", async () => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 3, price: 10 }];
  for (const { order, bill } of sides) {
    const source = (await shop.post(order, lines)).id;
    const { fields } = await shop.post(bill, lines, { source });
    const list = `${bill}ClassList`;
    const [keeper, seller] = await Promise.all([
      server.hire([`${order}_form`]),
      server.hire([`${order}_form`, `${bill}_add`]),
    ]);
    // The right to list orders opens the log, but its list of deliveries stays empty. With the add
    // right for the delivery's kind, the seller sees its number.
    expect((await keeper.call(`/${order}/changeLog`, { id: source })).info).toMatchObject({ [list]: [] });
    expect((await seller.call(`/${order}/changeLog`, { id: source })).info).toMatchObject({
      [list]: [{ number: fields.number }],
    });
  }
});
