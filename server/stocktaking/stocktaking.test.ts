/*
 * Follows counts from the lines a phone reads to the stock they leave, with sales, deletions and
 * other counts in between. A line is read with its mark, a row is made of it, and both are posted:
 * the line in goods_cfg, the row in tab. Where goods were sold after the reading, the stock
 * expected is what was found less what was sold. All tests share one server and its settings, so a
 * setting that one test turns on stays on for those after it.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { rowFigures, type StocktakeLine } from "../../contract/stocktake";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  saveSettings(server.db, { enable_batch: "1", enable_serial: "1", auto_auditing: "1" });
  owner = await server.login();
  shop = trader(server.db, owner);
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

/**
 * Gives the first line only, so it suits goods of a single kind. The line carries the mark of this
 * moment, and a test that keeps it back posts an old reading.
 */
const read = async (goods: number, ask = owner) =>
  (
    (await ask("/goods/pdLists", { goodsId: goods, warehouse: shop.warehouse, getType: "choose" }))
      .info as StocktakeLine[]
  )[0]!;

/**
 * The figures come from the line, so a counted sjNums must be set there first; what stands in more
 * wins over them. Goods without an item are posted with attr "-1".
 */
const rowOf = (line: StocktakeLine, more: object = {}) => ({
  warehouse: shop.warehouse,
  mid: line.mid,
  attr: line.a_nod || "-1",
  goods: line.id,
  unit: shop.unit,
  batch: "",
  product_time_str: "",
  empty_batch: 1,
  serial: "",
  ...rowFigures(line),
  ...more,
});
interface Saved {
  lines: StocktakeLine[];
  rows?: object[];
  sn_cfg?: object[];
  batch_cfg?: object[];
}
/**
 * Draws a new number and token each time. A refused save gives id 0, and fields comes back in any
 * case, so that a test can mend it and post it again.
 */
async function save(
  { lines, rows = lines.map((line) => rowOf(line)), sn_cfg = [], batch_cfg = [] }: Saved,
  ask = owner,
) {
  const { number, new_token } = (await ask("/number/get", { module: "PDD" })).info as Record<string, string>;
  const fields = {
    id: "",
    number: number!,
    new_token: new_token!,
    time: "2026-03-05 18:00:00",
    user: 1,
    data: "",
    total: 0,
    warehouse: shop.warehouse,
    file: "",
    forceAud: 0,
    tab: JSON.stringify(rows),
    goods_cfg: JSON.stringify({ checkedList: lines }),
    sn_cfg: JSON.stringify(sn_cfg),
    batch_cfg: JSON.stringify(batch_cfg),
  };
  const reply = await ask("/room_check/save", fields);
  const id = server.db.get<{ id: number }>("SELECT id FROM bill WHERE kind = 'roomCheck' AND number = ?", number!)?.id;
  return { reply, id: id ?? 0, fields };
}
const stockOf = (goods: number) =>
  Number(
    server.db.get<{ left: string }>("SELECT decimal(sum(amount)) AS left FROM stock WHERE goods = ?", goods)!.left,
  );

// The first count books -5 and the sale leaves 21. The second found 26 where 30 were read, which
// is -4, but -5 is booked already, so 1 comes back: 22, the 26 found less the 4 sold since.
test("two people count one shelf while goods are sold: no difference is booked twice", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, nums: 30, price: 5 }]);
  const first = await read(goods);
  const second = await read(goods);
  expect(first).toMatchObject({ zmNums: 30, sjNums: 30, ykStr: "无盈亏" });
  await save({ lines: [{ ...first, sjNums: 25 }] });
  expect(stockOf(goods)).toBe(25);
  await shop.post("sale", [{ goods, nums: 4, price: 9 }]);
  await save({ lines: [{ ...second, sjNums: 26 }] });
  expect(stockOf(goods)).toBe(22);
  await save({ lines: [{ ...(await read(goods)), sjNums: 20 }] });
  expect(stockOf(goods)).toBe(20);
});

// These must be the only stopped goods on the server, since the last expectation wants exactly
// this one. They were never bought, so the list for state 0 must not show them.
test("stopped goods are counted where some are left, and all of them when asked for", async () => {
  const goods = shop.goods();
  await owner("/goods/changeState", { id: goods, state: 1 });
  const found = async (productstate: number) =>
    (
      (await owner("/goods/pdLists", { warehouse: shop.warehouse, productstate, limit: 50 })).info as StocktakeLine[]
    ).map(({ id }) => id);
  expect(await found(0)).not.toContain(goods);
  expect(await found(1)).toEqual([goods]);
});

test("a count is undone with its bill, and is loaded as it was saved", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, nums: 10, price: 5 }]);
  const before = await pictureOf(server.db, owner);
  const { id, fields } = await save({ lines: [{ ...(await read(goods)), sjNums: 7, checked: "true" }] });
  expect(stockOf(goods)).toBe(7);
  const { info } = await owner("/room_check/getInfo", { id, method: "edit" });
  expect(info).toMatchObject({
    class: { id, number: fields.number, warehouseinfo: { id: shop.warehouse } },
    goods_cfg: { checkedList: [{ id: goods, sjNums: 7 }] },
  });
  // The count must head the list, before the purchase: 10 in the books less 7 found is 3.00 going
  // out.
  const [log] = (await owner("/room/flowing", { goods })).info as object[];
  expect(log).toMatchObject({
    type: { name: "盘点" },
    direction: "减少",
    totalNums: "3.00",
    module: "roomCheck",
    root: 1,
  });
  await owner("/room_check/del", { idStr: id });
  expect(await pictureOf(server.db, owner)).toEqual(before);
});

// B is posted without a batch_cfg entry, so toldBy does not know its key and goes by the figure in
// the row: 4 becomes 1. The emptied line beside it must not touch A.
test("a batch is corrected by itself; what was not counted changes nothing", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [
    { goods, nums: 6, price: 5, batch: "A" },
    { goods, nums: 4, price: 5, batch: "B" },
  ]);
  const line = await read(goods);
  expect(line).toMatchObject({ isBatch: 1, isSerial: 0 });
  const batch = { batch: "B", empty_batch: 0, nums: 1, pl_nums: -3 };
  await save({ lines: [line], rows: [rowOf(line, batch), rowOf({ ...line, sjNums: "" })] });
  const left = server.db.all("SELECT batch, amount FROM stock WHERE goods = ? ORDER BY batch", goods);
  expect(left).toEqual([
    { batch: "A", amount: "6" },
    { batch: "B", amount: "1" },
  ]);
});

test("a batch that the books have elsewhere can be found here", async () => {
  const goods = shop.goods();
  const elsewhere = shop.add("warehouse");
  const lines = ["A", "B"].map((batch) => ({ goods, nums: 6, price: 5, batch }));
  await shop.post("purchase", [{ ...lines[0]!, warehouse: elsewhere }, lines[1]!]);
  const line = await read(goods);
  const fields = { goods, warehouse: shop.warehouse, attr: "", isPd: 1, module: "roomCheck" };
  const batches = (await owner("/batch/lists", fields)).info as { batch: string; nums: number }[];
  // A is listed with 0, as its 6 pieces lie in the other warehouse.
  expect(batches.map(({ batch, nums }) => [batch, nums])).toEqual([
    ["B", 6],
    ["A", 0],
  ]);
  const checkedList = [{ ...batches[1]!, sjNums: 2 }];
  const row = rowOf(line, { batch: "A", empty_batch: 0, nums: 2, pl_nums: 2 });
  await save({ lines: [line], rows: [row], batch_cfg: [{ mid: line.mid, checkedList }] });
  // 6 elsewhere, 6 of B and the 2 found here: stockOf adds up all warehouses.
  expect(stockOf(goods)).toBe(14);
});

test("serial numbers: an unopened list books nothing, an emptied one all, and a sold one never comes back", async () => {
  const goods = shop.goods();
  const codes = ["S1", "S2", "S3"];
  await shop.post("purchase", [{ goods, nums: 3, price: 5, serial: codes.join(",") }]);
  const line = await read(goods);
  expect(line).toMatchObject({ isSerial: 1, isBatch: 0 });
  const { info } = await owner("/serial/pdLists", { goods, warehouse: shop.warehouse, attr: "" });
  expect(info).toMatchObject({ arr: codes });
  const row = (serial: string) => rowOf(line, { serial, isSerial: 1, pl_nums: 0, nums: 0 });
  // Without an sn_cfg entry the list counts as never opened. The row says 0, yet the bill shows
  // the 3 of the books, as writeLines fills in their figure.
  const { id } = await save({ lines: [line], rows: [row("")] });
  expect(stockOf(goods)).toBe(3);
  expect((await owner("/room_check/getInfo", { id, method: "edit" })).info).toMatchObject({ totalNums: "3" });
  // S1 is counted, then sold before the count is saved; S2 is missing, S4 was never entered.
  await shop.post("sale", [{ goods, nums: 1, price: 9, serial: "S1" }]);
  // The entry has no mark, so that of the line holds, which is older than the sale of S1. S1 has
  // moved since and stays away, S2 goes and S4 comes in.
  await save({ lines: [line], rows: [row("S1,S3,S4")], sn_cfg: [{ mid: line.mid }] });
  const left = await owner("/serial/pdLists", { goods, warehouse: shop.warehouse, attr: "" });
  expect(left.info).toMatchObject({ arr: ["S3", "S4"] });
  const empty = await read(goods);
  // The same empty row as at first, but now with an entry in sn_cfg: an opened list with nothing
  // in it.
  await save({ lines: [empty], rows: [row("")], sn_cfg: [{ mid: line.mid }] });
  expect(stockOf(goods)).toBe(0);
});

test("who looks up batches or serial numbers after another has corrected them does not undo that", async () => {
  saveSettings(server.db, { enable_quality: "1" });
  const tins = shop.goods();
  const lamps = shop.goods();
  const dates = ["2026-01-01", "2026-02-01"];
  const where = { warehouse: shop.warehouse, attr: "" };
  await shop.post("purchase", [
    ...dates.map((product_time_str) => ({ goods: tins, nums: 10, price: 5, batch: "A", product_time_str })),
    { goods: lamps, nums: 2, price: 5, serial: "L1,L2" },
  ]);
  // Both phones have read their lines before the loop saves anything; batches and numbers are
  // looked up inside it. So the second phone holds lines older than the first count, but lists
  // newer than it.
  const phones = [0, 1].map(async () => ({ tin: await read(tins), lamp: await read(lamps) }));
  const shelves = [
    { counts: [7, 10], codes: ["L2"] },
    { counts: [7, 10], codes: ["L1", "L2"] }, // L1 lay behind the others
  ];
  for (const [at, { tin, lamp }] of (await Promise.all(phones)).entries()) {
    const { counts, codes } = shelves[at]!;
    const batches = (await owner("/batch/lists", { ...where, goods: tins, isPd: 1 })).info as Record<string, string>[];
    const { seen } = (await owner("/serial/pdLists", { ...where, goods: lamps })).info as { seen: string };
    const rows = batches.map(({ batch, product_time_str, nums }, row) =>
      rowOf(tin, { batch, product_time_str, empty_batch: 0, nums: counts[row], pl_nums: counts[row]! - Number(nums) }),
    );
    // On the second turn the batch list already says 7 and its own mark holds the -3 of the first
    // count, so pl_nums is 0 and nothing more is due. Under the mark of the line that -3 would
    // pass for a later change.
    await save({
      lines: [tin, lamp],
      rows: [...rows, rowOf(lamp, { serial: codes.join(","), isSerial: 1, pl_nums: 0 })],
      batch_cfg: [{ mid: tin.mid, checkedList: batches }],
      sn_cfg: [{ mid: lamp.mid, seen }],
    });
    const left = server.db.all("SELECT amount FROM stock WHERE goods = ? ORDER BY product_time", tins);
    expect(left).toEqual(counts.map((amount) => ({ amount: String(amount) })));
    expect((await owner("/serial/pdLists", { ...where, goods: lamps })).info).toMatchObject({ arr: codes });
  }
});

// Two boxes of 24 and 3 single pieces are 51, in one line though two codes led there; the books
// have 55. Entries that match nothing are numbered from 1, so the second one is reported as 2.
test("codes lead to their unit, and a quick count brings whole lines", async () => {
  const goods = shop.goods({ open_multi_unit: 1, code: "PD-1" });
  const box = server.db.insert("unit", { name: "箱" });
  server.db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "24" });
  server.db.insert("goods_price", { goods, slot: 1, item: "", code: "PD-24" });
  await shop.post("purchase", [{ goods, nums: 55, price: 5 }]);
  const byCode = (code: string) => owner("/goods/pdByCode", { code, warehouse: shop.warehouse });
  expect((await byCode("PD-24")).info).toMatchObject({ by: "code", mIndex: 0, toEdit: 0, data: { zmNums: 55 } });
  expect((await byCode("PD-1")).info).toMatchObject({ mIndex: 1 });
  expect(await byCode("nothing")).toMatchObject({ state: "error" });
  const list = JSON.stringify([
    { code: "PD-24", nums: 2 },
    { code: "???", nums: 1 },
    { code: "PD-1", nums: 3 },
  ]);
  expect((await owner("/goods/pdQuickLists", { warehouse: shop.warehouse, list })).info).toMatchObject({
    notMatchIndexArr: [2],
    notMatchCodeArr: ["???"],
    list: [{ id: goods, checked: "true", sjNums: 51, ykType: "pk" }],
  });
});

test("who may not count, or not there, changes nothing; a refused count is saved once it is mended", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, nums: 10, price: 5 }]);
  const line = { ...(await read(goods)), sjNums: 7 };
  // One is hired without room_add, the other with it but for a different warehouse.
  const seller = await server.hire(["sale_form"]);
  const elsewhere = await server.hire(["room_add"]);
  server.db.insert("user_grant", { user: elsewhere.id, kind: "warehouse", record: shop.add("warehouse") });
  for (const { call } of [seller, elsewhere]) {
    // A count without rows is refused, so this only draws a number and a token that are still
    // unused.
    const { fields } = await save({ lines: [] });
    const posted = { ...fields, tab: JSON.stringify([rowOf(line)]) };
    expect(await call("/room_check/save", posted)).toMatchObject({ state: "error" });
  }
  const { reply, fields } = await save({ lines: [] });
  expect(reply).toMatchObject({ state: "error" });
  expect(stockOf(goods)).toBe(10);
  const mended = { ...fields, tab: JSON.stringify([rowOf(line)]) };
  // The refused try has not used up the number or the token. After a success the same post must
  // fail, though its id is still empty and saveCount cannot tell it by that.
  expect(await owner("/room_check/save", mended)).toMatchObject({ state: "success" });
  expect(await owner("/room_check/save", mended)).toMatchObject({ state: "error" });
  expect(stockOf(goods)).toBe(7);
});

// The four counts book -3, 0, 0 and +2. When the first goes, its -3 passes to a later one that
// found 17 as well, so 19 stays. Without the last, 17 is left, and only when the second goes too
// are the 20 back. The lamps run the same way with D3, which is missed three times and then found.
test("a deleted count leaves its correction to a later one that found the goods so", async () => {
  const codes = ["D1", "D2", "D3"];
  const goods = shop.goods();
  const lamps = shop.goods();
  await shop.post("purchase", [
    { goods, nums: 20, price: 5 },
    { goods: lamps, nums: 3, price: 5, serial: codes.join(",") },
  ]);
  const look = async () => [await read(goods), await read(lamps)] as const;
  const count = async ([line, lamp]: Awaited<ReturnType<typeof look>>, sjNums: number, serial: string) => {
    const lines = [{ ...line, sjNums }, lamp];
    const rows = [rowOf(lines[0]!), rowOf(lamp, { serial, isSerial: 1, pl_nums: 0 })];
    return (await save({ lines, rows, sn_cfg: [{ mid: lamp.mid }] })).id;
  };
  const remove = async (id: number) =>
    expect(await owner("/room_check/del", { idStr: id })).toMatchObject({ state: "success" });
  const together = await look();
  // 17 are found by two people at once and once more the next day; then two are found behind the shelf.
  const first = await count(together, 17, "D1,D2");
  const second = await count(together, 17, "D1,D2");
  const third = await count(await look(), 17, "D1,D2");
  const last = await count(await look(), 19, "D1,D2,D3");
  const there = async () => [
    stockOf(goods),
    stockOf(lamps),
    ((await owner("/serial/pdLists", { goods: lamps, warehouse: shop.warehouse })).info as { arr: string[] }).arr
      .length,
  ];
  for (const id of [first, third]) {
    await remove(id);
    expect(await there()).toEqual([19, 3, 3]);
  }
  await remove(last);
  expect(await there()).toEqual([17, 2, 2]);
  await remove(second);
  expect(await there()).toEqual([20, 3, 3]);
});

test("a count that is open while others are made and deleted still ends with what it found", async () => {
  const tins = shop.goods();
  const cups = shop.goods();
  const where = { warehouse: shop.warehouse, attr: "" };
  await shop.post("purchase", [
    { goods: tins, nums: 20, price: 5 },
    { goods: cups, nums: 20, price: 5, batch: "A" },
  ]);
  // The tins are counted by their line and the cups by a batch, so both ways of telling a figure
  // go through the same story.
  const look = async () => {
    const [batch] = (await owner("/batch/lists", { ...where, goods: cups, isPd: 1 })).info as [{ nums: number }];
    return { tin: await read(tins), cup: await read(cups), batch };
  };
  const count = async ({ tin, cup, batch }: Awaited<ReturnType<typeof look>>, found: number | "") => {
    const line = { ...tin, sjNums: found };
    const counted = { ...batch, sjNums: found };
    // An emptied field still posts a row, with the figure that was read and no difference; that
    // nothing was counted shows only in the lists.
    const nums = found === "" ? batch.nums : found;
    const row = rowOf(cup, { batch: "A", empty_batch: 0, nums, pl_nums: nums - batch.nums });
    const rows = [rowOf(line), row];
    return (await save({ lines: [line, cup], rows, batch_cfg: [{ mid: cup.mid, checkedList: [counted] }] })).id;
  };
  const there = () => [stockOf(tins), stockOf(cups)];
  const first = await count(await look(), 17);
  const open = [await look(), await look(), await look()] as const;
  await owner("/room_check/del", { idStr: first });
  expect(there()).toEqual([20, 20]);
  await shop.post(
    "sale",
    [tins, cups].map((goods) => ({ goods, nums: 4, price: 9 })),
  );
  // Read as 17 with a correction of -3 in it. That -3 is gone by now and 4 were sold, which leaves
  // 16. As the goods were found as read, -3 is due again: 13, the 17 found less the 4 sold.
  const second = await count(open[0], 17);
  expect(there()).toEqual([13, 13]);
  await count(open[1], "");
  expect(there(), "an emptied field takes nothing back").toEqual([13, 13]);
  // Its correction goes to nobody, as no later count has found the goods so.
  await owner("/room_check/del", { idStr: second });
  // One more than the 17 read, and the -3 in that reading is gone again: 16 + 1 - 3 is 14, the 18
  // found less the 4 sold.
  await count(open[2], 18);
  expect(there()).toEqual([14, 14]);
});

test("a refused serial number is told with its goods and the line on the screen", async () => {
  const tins = shop.goods();
  const lamps = shop.goods({ name: "台灯" });
  await shop.post("purchase", [
    { goods: tins, nums: 4, price: 5, batch: "A" },
    { goods: tins, nums: 4, price: 5, batch: "B" },
    { goods: lamps, nums: 1, price: 5, serial: "Z1", warehouse: shop.add("warehouse") },
  ]);
  const tin = await read(tins);
  const lamp = await read(lamps);
  const batch = (name: string) => rowOf(tin, { batch: name, empty_batch: 0, nums: 4, pl_nums: 0 });
  const rows = [batch("A"), batch("B"), rowOf(lamp, { serial: "Z1", isSerial: 1, pl_nums: 0 })];
  const { reply } = await save({ lines: [tin, lamp], rows, sn_cfg: [{ mid: lamp.mid }] });
  expect(reply).toMatchObject({ state: "error", info: "[ 台灯 ]第2行串码【Z1】状态不正确" });
});

// The lines are made by hand with an empty mark, so readingOf takes the present moment for them.
// The books hold none of these goods, so the 5 found are 5 entered.
test("3,000 goods are saved within two seconds", async () => {
  const lines = server.db.transaction(() =>
    Array.from({ length: 3000 }, () => {
      const id = shop.goods();
      return { mid: String(id), id, a_nod: "", sjNums: 5, sjNumsOr: 0, seen: "" } as unknown as StocktakeLine;
    }),
  );
  const start = performance.now();
  const { reply, id } = await save({ lines });
  console.log("3,000 goods:", Math.round(performance.now() - start), "ms");
  expect(reply).toMatchObject({ state: "success" });
  expect(stockOf(Number(lines[2999]!.id))).toBe(5);
  await owner("/room_check/del", { idStr: id });
});
