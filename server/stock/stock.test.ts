/*
 * Checks the stock lists, totals, details, movements, warnings, expiry and serial numbers by
 * asking a running server, as the owner or as a hired user with fewer rights. One server and one
 * database serve all tests, and what a test posts stays there for the next. Most tests therefore
 * make goods of their own and find them again by name or id. The books are checked after each test
 * as well.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
// The order matters: the settings need the database of the started server, and the trader needs
// the owner's login.
beforeAll(async () => {
  server = await startServer();
  saveSettings(server.db, { enable_batch: "1", enable_quality: "1", enable_serial: "1", auto_auditing: "1" });
  owner = await server.login();
  shop = trader(server.db, owner);
});
// This looks at the whole database, so a test can fail here though its own expectations held.
afterEach(() => checkBooks(server.db, owner));
// The server is undefined if its start failed; the question mark keeps a second error from
// covering the first.
afterAll(() => server?.close());

type Row = Record<string, unknown>;
/**
 * Gives only the info of a reply and casts it unchecked. Tests that expect a refusal call the
 * client directly instead, to see the state.
 */
const rows = async (path: string, fields: Record<string, string | number>, ask = owner) =>
  (await ask(path, fields)).info as Row[];
const nameOf = (goods: number) => server.db.get<{ name: string }>("SELECT name FROM goods WHERE id = ?", goods)!.name;

test("one stock in every split: a batch costs what the goods cost there, and the batches add up to it", async () => {
  const goods = shop.goods({ sell: "9" });
  const other = shop.add("warehouse");
  const lines = [
    { goods, nums: 10, price: 5, batch: "A" },
    { goods, nums: 3, price: 8.01, batch: "B" },
    { goods, nums: 2, price: 7, warehouse: other },
  ];
  await shop.post("purchase", lines);
  // The six pieces leave at the average of the warehouse, 74.03 × 6 / 13 = 34.17, and not at the 5
  // that batch A was bought for, which would make 30.00.
  await shop.post("sale", [{ goods, nums: 6, price: 9, batch: "A" }]);
  const name = nameOf(goods);
  // That warehouse keeps 74.03 - 34.17 = 39.86 and the other one 2 × 7 = 14.00, together 53.86;
  // divided by 9 pieces this is 5.98.
  const [whole] = await rows("/room/lists", { name });
  // 74.03 for 13 pieces; six of them are sold for 34.17.
  expect(whole).toMatchObject({ id: goods, stock: "9.00", stockMoney: "53.86", stockBuy: "5.98", sell: "9.00" });
  // The 39.86 are shared by pieces: A gets 39.86 × 4 / 7 = 22.78, and B what is missing up to the
  // whole, 17.08, so no cent is lost in rounding. Rows come by item, then warehouse, then batch.
  const parts = await rows("/room/lists", { name, isBatch: 1, openAttr: 1 });
  expect(parts.map((row) => [row.warehouse, row.batch, row.stock, row.stockMoney])).toEqual([
    [shop.warehouse, "A", "4.00", "22.78"],
    [shop.warehouse, "B", "3.00", "17.08"],
    [other, "", "2.00", "14.00"],
  ]);
  const there = { name, warehouse: other };
  expect(await rows("/room/lists", there)).toMatchObject([{ stock: "2.00", stockMoney: "14.00" }]);
  expect((await owner("/room/getTotal", there)).info).toMatchObject({ stock: "2.00", stockMoney: "14.00" });
  // Totals have no split, yet a filter by batch has to share out the cost too; the booked cost of
  // the row would not be 17.08.
  expect((await owner("/room/getTotal", { name, batch: "B" })).info).toMatchObject({ stockMoney: "17.08" });
  const detail = (await owner("/room/detail", { goodsId: goods, warehouseId: "" })).info;
  expect(detail).toMatchObject({
    totalInfo: { stock: "9.00", stockMoney: "53.86" },
    wareList: [
      { id: shop.warehouse, stock: "7.00" },
      { id: other, stock: "2.00" },
    ],
  });
});

// Four pieces of A at 5 and four of B at 8 come in, and each entry of sold takes four out again.
// Selling A twice leaves -4 and 4, which is nothing together. The column left is what the lists
// show when zeros are hidden, all what they show otherwise.
test.each([
  { what: "sold out", sold: ["A", "B"], left: [], all: ["0.00", "0.00"] },
  { what: "sold from the wrong one", sold: ["A", "A"], left: ["-4.00", "4.00"], all: ["-4.00", "4.00"] },
])("batches of a place that holds nothing are worth nothing: $what", async ({ sold, left, all }) => {
  const goods = shop.goods({ quality_day: 30 });
  const made = "2026-01-01";
  const milk = (batch: string, price: number) => ({ goods, nums: 4, price, batch, product_time_str: made });
  await shop.post("purchase", [milk("A", 5), milk("B", 8)]);
  // The sales go one after another. Selling from A a second time takes the batch below zero, which
  // must be accepted for the second case to arise.
  for (const batch of sold)
    expect((await shop.post("sale", [milk(batch, 9)])).reply).toMatchObject({ state: "success" });
  const told = async (disZero: number) => {
    const fields = { name: nameOf(goods), disZero };
    const batches = await rows("/room/lists", { ...fields, isBatch: 1, openAttr: 1 });
    // For an empty list this holds by itself; there the comparison of the quantities does the
    // checking.
    expect(batches.every(({ stockMoney }) => stockMoney === "0.00")).toBe(true);
    const expiring = await rows("/room_expire/lists", fields);
    return [batches.map(({ stock }) => stock), expiring.map(({ nums }) => nums)];
  };
  expect(await told(1)).toEqual([left, left]);
  expect(await told(0)).toEqual([all, all]);
});

test("goods without stock are told until they are left out, and stopped ones while some are there", async () => {
  const none = shop.goods();
  const stopped = shop.goods({ productstate: 1 });
  const found = async (goods: number, fields = {}) =>
    (await rows("/room/lists", { name: nameOf(goods), ...fields })).map((row) => row.stock);
  // Never bought, the goods has no row in stock at all; the outer join still gives it one with
  // zero.
  expect(await found(none)).toEqual(["0.00"]);
  expect(await found(none, { disZero: 1 })).toEqual([]);
  // A stopped goods needs stock or value to be listed, so it is missing now and appears with the
  // first piece.
  expect(await found(stopped)).toEqual([]);
  const { id } = await shop.post("purchase", [{ goods: stopped, nums: 1, price: 5 }]);
  expect(await found(stopped)).toEqual(["1.00"]);
  // After this audit call the detail names no warehouse for the goods any more.
  await shop.audit("purchase", id, "f");
  expect((await owner("/room/detail", { goodsId: stopped })).info).toMatchObject({ wareList: [] });
});

test("what one warehouse lacks and another has is still told with its value", async () => {
  const goods = shop.goods({ buy: "5" });
  const other = shop.add("warehouse");
  // Two pieces worth 16.00 lie in the other warehouse, while the usual one gets 1 and sells 3,
  // which leaves -2. The amounts cancel out, the values do not.
  await shop.post("purchase", [{ goods, nums: 2, price: 8, warehouse: other }]);
  await shop.post("purchase", [{ goods, nums: 1, price: 5 }]);
  await shop.post("sale", [{ goods, nums: 3, price: 9 }]);
  const [whole] = await rows("/room/lists", { name: nameOf(goods) });
  expect(whole).toMatchObject({ stock: "0.00" });
  expect(whole!.stockMoney).not.toBe("0.00");
  // Hiding zeros must not drop this row: the query keeps whatever has an amount or a value, as
  // long as the caller may see costs.
  expect(await rows("/room/lists", { name: nameOf(goods), disZero: 1 })).toEqual([whole]);
});

test("quantities in the units of the goods, and what orders still ask for", async () => {
  const goods = shop.goods({ open_multi_unit: 1 });
  const box = server.db.insert("unit", { name: "箱" });
  // A box holds 12 base units, so the 3 boxes bought below are 36 pieces, and the 5 ordered leave
  // 31.
  server.db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "12" });
  await shop.post("purchase", [{ goods, unit: box, nums: 3, price: 60 }]);
  await shop.post("sor", [{ goods, nums: 5, price: 9 }], { deposit: 0 });
  const name = nameOf(goods);
  expect(await rows("/room/lists", { name })).toMatchObject([
    { stock: "36.00", stockF: "3 箱", canNums: "31.00", sorNums: "5.00", borNums: "0.00" },
  ]);
  expect((await owner("/room/getTotal", { name })).info).toMatchObject({ stock: "36.00", canNums: "31.00" });
  // The order stands in another warehouse than 99 and must not count here; otherwise this would be
  // 0 - 5 = -5.
  expect((await owner("/room/getTotal", { name, warehouse: 99 })).info).toMatchObject({ canNums: "0.00" });
  // With isAssist the words take the place of the number. They name their units themselves, so the
  // text beside it is empty and the unit is null.
  expect(await rows("/room/lists", { name, isAssist: 1 })).toMatchObject([
    { stock: "3 箱", stockF: "", unitinfo: null },
  ]);
  // Told in boxes, 36 / 12 = 3 pieces of 60 each still make the same 180.
  expect((await owner("/room/detail", { goodsId: goods, unitId: box })).info).toMatchObject({
    totalInfo: { stock: "3.00", stockBuy: "60.00", stockMoney: "180.00" },
  });
  expect((await owner("/room/getNumsInfo", { goods })).info).toMatchObject({ id: goods, stock: "36.00" });
});

test("the log tells each movement with its bill, and knows no batch from any batch", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [
    { goods, nums: 4, price: 5, batch: "A" },
    { goods, nums: 2, price: 5 },
  ]);
  const { id, fields } = await shop.post("sale", [{ goods, nums: 3, price: 9, batch: "A" }]);
  const log = async (more = {}) => rows("/room/flowing", { goods, ...more });
  const all = await log();
  expect(all).toHaveLength(3);
  // The newest movement comes first. A sale is valued by its total, 3 × 9 = 27, and not by its
  // cost of 15.
  expect(all[0]).toMatchObject({
    type: { nod: 4, name: "销售" },
    direction: "减少",
    totalNums: "3.00",
    price: "9.00",
    totalMoney: "27.00",
    number: fields.number,
    module: "sale",
    root: 1,
    typedata: { id, goods },
  });
  expect(await log({ batch: "A" })).toHaveLength(2);
  // A batch field that is sent empty asks for pieces without a batch, whereas leaving it out asks
  // for all three movements.
  expect(await log({ batch: "" })).toMatchObject([{ totalNums: "2.00" }]);
  // Costs are hidden from this seller, so purchases read 0.00, while the sale keeps its price
  // because it is no cost. The last column tells which kinds of bill he may open.
  const seller = await server.hire(["room_add", "sale_form", "purchase_price"]);
  const seen = await rows("/room/flowing", { goods }, seller.call);
  expect(seen.map((row) => [row.module, row.price, row.root])).toEqual([
    ["sale", "9.00", 1],
    ["purchase", "0.00", 0],
    ["purchase", "0.00", 0],
  ]);
});

test("weighed goods show the price that they were bought and sold at, though their amounts were cut", async () => {
  const goods = shop.goods();
  // 7.3 × 5.35 is 39.055, booked as 39.05; divided by 7.3 again that gives 5.349, which must round
  // back to 5.35.
  await shop.post("purchase", [{ goods, nums: 7.3, price: 5.35, total: 39.05 }]);
  const price = { stockBuy: "5.35", stockMoney: "39.05" };
  expect(await rows("/room/lists", { name: nameOf(goods) })).toMatchObject([price]);
  expect((await owner("/room/detail", { goodsId: goods })).info).toMatchObject({ totalInfo: price, wareList: [price] });
  // Likewise 4.7 × 8.15 = 38.305 is booked as 38.30, and 38.30 / 4.7 = 8.149 has to read 8.15.
  await shop.post("sale", [{ goods, nums: 4.7, price: 8.15, total: 38.3 }]);
  expect(await rows("/room/flowing", { goods })).toMatchObject([
    { price: "8.15", totalMoney: "38.30" },
    { price: "5.35", totalMoney: "39.05" },
  ]);
  expect(await rows("/sale/infoLists", { name: nameOf(goods) })).toMatchObject([{ cost: "5.35" }]);
});

test("the caller's warehouses limit what he sees, and hidden prices stay hidden", async () => {
  const goods = shop.goods();
  const other = shop.add("warehouse");
  await shop.post("purchase", [
    { goods, nums: 4, price: 5 },
    { goods, nums: 2, price: 5, warehouse: other },
  ]);
  // In this hire purchase_price and sale_price go with hidden prices, not with shown ones: both
  // kinds read 0.00 below.
  const counter = await server.hire(["room_add", "purchase_price", "sale_price"]);
  // Only the second warehouse is granted, so 2 of the 6 pieces are left to see, and one movement
  // of the two.
  server.db.insert("user_grant", { user: counter.id, kind: "db_warehouse", record: other });
  const name = nameOf(goods);
  const blank = { stockBuy: "0.00", stockMoney: "0.00", sell: "0.00" };
  expect(await rows("/room/lists", { name }, counter.call)).toMatchObject([{ stock: "2.00", ...blank }]);
  expect((await counter.call("/room/getTotal", { name })).info).toMatchObject({ stock: "2.00", stockMoney: "0.00" });
  expect((await counter.call("/room/detail", { goodsId: goods })).info).toMatchObject({
    wareList: [{ id: other, stock: "2.00", stockBuy: "0.00" }],
  });
  expect(await rows("/room/flowing", { goods }, counter.call)).toHaveLength(1);
  const stranger = await server.hire(["sale_form"]);
  expect(await stranger.call("/room/lists")).toMatchObject({ state: "error" });
  // Where the list is refused with an error, the totals still answer, with zeros.
  expect((await stranger.call("/room/getTotal")).info).toMatchObject({ stock: "0.00", stockMoney: "0.00" });
});

test("the warehouse of a correction is chosen where the caller sees the goods lying, else it is the usual one", async () => {
  const goods = shop.goods();
  const usual = server.db.get<{ id: number }>("SELECT id FROM warehouse WHERE is_def = 1")!.id;
  const open = [shop.add("warehouse"), shop.add("warehouse")];
  await shop.post("purchase", [{ goods, nums: 4, price: 5 }]);
  const asked = async (ask: Ask, attr = {}) =>
    ((await ask("/room/getPdQInfo", { goodsId: goods, ...attr })).info as { warehouse: number }).warehouse;
  // The owner sees the goods lying in a warehouse, and the answer leaves the field empty.
  expect(await asked(owner)).toBe("");
  expect(await asked(owner, { attr: "7_8" }), "an item that never came").toBe(usual);
  // A warehouse asked for by its id is told with zero even if the goods never lay there.
  const detail = await owner("/room/detail", { goodsId: goods, warehouseId: open[1]! });
  expect(detail.info, "also where it never lay").toMatchObject({ wareList: [{ id: open[1], stock: "0.00" }] });
  const keeper = await server.hire(["room_add"]);
  // With only these two granted, the keeper sees neither the stock nor the usual warehouse, and
  // the first of his own is taken.
  for (const record of open) {
    server.db.insert("user_grant", { user: keeper.id, kind: "db_warehouse", record });
  }
  expect(await asked(keeper.call)).toBe(open[0]);
});

test("what runs low by all its warehouses together, also when nothing is left at all", async () => {
  // The number is the stock below which a goods is warned of: 4 pieces are too few for 5 but
  // enough for 3, and the last goods is never bought.
  const [low, enough, gone] = ["5", "3", "1"].map((stocktip) => shop.goods({ stocktip })) as [number, number, number];
  const other = shop.add("warehouse");
  const stocked = [low, enough].flatMap((goods) => [
    { goods, nums: 2, price: 5 },
    { goods, nums: 2, price: 5, warehouse: other },
  ]);
  await shop.post("purchase", stocked);
  const warned = async (goods: number, fields = {}) =>
    (await rows("/room_warning/lists", { name: nameOf(goods), ...fields })).map((row) => row.nums);
  expect(await warned(low)).toEqual(["4.00"]);
  expect(await warned(low, { openWarehouse: 1 })).toEqual(["2.00", "2.00"]);
  // Each warehouse alone holds 2, less than 3, so comparing place by place would list this goods
  // wrongly.
  expect(await warned(enough)).toEqual([]);
  // Nothing lies anywhere, yet one row with zero must come, even when parted by warehouse and
  // batch.
  expect(await warned(gone, { openWarehouse: 1, openBatch: 1 })).toEqual(["0.00"]);
});

test("how long goods keep: by days, by state, and their row leads to its own movements", async () => {
  const goods = shop.goods({ quality_day: 30, quality_tips_day: 10 });
  // The Swedish locale writes dates as year-month-day in local time; toISOString would use UTC and
  // could be a day off.
  const day = (ago: number) => new Date(Date.now() - ago * 86_400_000).toLocaleDateString("sv");
  // Made 40, 25 and 5 days ago and good for 30, they have -10, 5 and 25 days left; the amounts 1,
  // 2 and 3 tell them apart.
  const lines = [40, 25, 5].map((ago, index) => ({ goods, nums: index + 1, price: 5, product_time_str: day(ago) }));
  await shop.post("purchase", lines);
  const expiring = (fields = {}) => rows("/room_expire/lists", { name: nameOf(goods), ...fields });
  const days = async (fields = {}) => (await expiring(fields)).map((row) => row.sup_day);
  expect(await days()).toEqual([-10, 5, 25]);
  // Status 1 is what keeps longer than the 10 days of warning, 2 what falls within them, 3 what
  // has expired, and 0 all of it.
  expect(await Promise.all([1, 2, 3, 0].map((status) => days({ status })))).toEqual([[25], [5], [-10], [-10, 5, 25]]);
  expect(await days({ sup_day_start: "0", sup_day_end: "20" })).toEqual([5]);
  const [, soon] = await expiring();
  expect(soon).toMatchObject({ nums: "2.00", color: "orange", product_time_str: day(25) });
  // The id of the row stands for goods, item, warehouse, batch and production date together, so
  // only the purchase of these 2 pieces is found and not the other two.
  expect(await rows("/room/flowing", { goods, tid: soon!.id as number })).toMatchObject([{ totalNums: "2.00" }]);
});

test("a serial number tells the bills that moved it, and a transfer both its ways", async () => {
  const goods = shop.goods();
  const towarehouse = shop.add("warehouse");
  await shop.post("purchase", [{ goods, nums: 1, price: 5, serial: "S-1" }]);
  await shop.post("allocation", [{ goods, nums: 1, price: 0, serial: "S-1" }], { towarehouse });
  // After the transfer the piece lies in the new warehouse, so the sale has to name it.
  const sold = { goods, nums: 1, price: 9, serial: "S-1", warehouse: towarehouse };
  const { id, reply } = await shop.post("sale", [sold]);
  expect(reply).toMatchObject({ state: "success" });
  const [serial] = await rows("/serial/lists", { getType: "lists", code: "S-1", name: nameOf(goods) });
  expect(serial).toMatchObject({ status: "已销售" });
  // Three bills make four movements, newest first; the transfer's way in was booked after its way
  // out and therefore stands above it.
  expect(await rows("/serial/trackDetail", { id: serial!.id as number })).toMatchObject([
    { type: { name: "销售" }, module: "sale", typedata: { id } },
    { type: { name: "调入" }, module: "allocation" },
    { type: { name: "调出" }, module: "allocation" },
    { type: { name: "进货" }, module: "purchase" },
  ]);
});

test("the sums are those of the rows, for one item of many, too", async () => {
  // No goods is made here, so the database must already hold some with this item. The high limit
  // brings all rows in one page; the sum of a single page would fall short of the total.
  const asked = { openAttr: 1, attrStr: "雾霾蓝", limit: 1000 };
  const found = await rows("/room/lists", asked);
  const stock = found.reduce((sum, row) => sum + Number(row.stock), 0);
  // Without this, an empty list and a total of zero would agree and prove nothing.
  expect(stock).toBeGreaterThan(0);
  expect((await owner("/room/getTotal", asked)).info).toMatchObject({ stock: stock.toFixed(2) });
  // Without the split by item the filter picks goods that have such an item and counts all their
  // pieces, so the sum must be larger.
  expect(Number(((await owner("/room/getTotal", { ...asked, openAttr: 0 })).info as Row).stock)).toBeGreaterThan(stock);
});
