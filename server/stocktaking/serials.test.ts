/*
 * Counts goods by serial number through a running server and compares the numbers and the stock
 * that are left. What a phone has read is kept and posted later, so sales and other counts can
 * come in between; the mark in seen is what tells them apart. All tests share one server and its
 * settings, each with goods of its own, and the books are checked after each of them. The last
 * test changes a setting and leaves it so.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { StocktakeLine } from "../../contract/stocktake";
import { chooser, trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { postedCount } from "../../test/count";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  saveSettings(server.db, { enable_batch: "1", enable_serial: "1", auto_auditing: "1", not_zero_sale: "1" });
  owner = await server.login();
  shop = trader(server.db, owner);
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

const done = { state: "success" };
const linesOf = async (goods: number) =>
  (await owner("/goods/pdLists", { goodsId: goods, warehouse: shop.warehouse, getType: "choose" }))
    .info as StocktakeLine[];

/** What a phone knows that has opened the list of serial numbers. */
async function open(goods: number) {
  const [line] = await linesOf(goods);
  const { info } = await owner("/serial/pdLists", { goods, warehouse: shop.warehouse, attr: "" });
  const { arr, seen } = info as { arr: string[]; seen: string };
  return { line: line!, codes: arr, seen };
}
type Opened = Awaited<ReturnType<typeof open>>;

/**
 * Posts the codes as found, with the mark the list had when it was opened. Without any codes the
 * sn_cfg entry is still sent, so it means that nothing is there, not that nobody looked.
 */
async function save({ line, seen }: Opened, codes: string[]) {
  const fields = await postedCount(owner, [line], shop.warehouse, shop.unit);
  const [row] = JSON.parse(String(fields.tab)) as object[];
  const tab = [{ ...row, isSerial: 1, serial: codes.join(","), nums: codes.length, pl_nums: 0 }];
  const sn_cfg = [{ mid: line.mid, seen, checkedList: codes }];
  const reply = await owner("/room_check/save", {
    ...fields,
    tab: JSON.stringify(tab),
    sn_cfg: JSON.stringify(sn_cfg),
  });
  expect(reply).toMatchObject(done);
  return server.db.get<{ id: number }>("SELECT max(id) AS id FROM bill WHERE kind = 'roomCheck'")!.id;
}
const remove = async (id: number) => expect(await owner("/room_check/del", { idStr: id })).toMatchObject(done);

const stockOf = (goods: number) =>
  server.db.all("SELECT batch, amount FROM stock WHERE goods = ? AND amount <> 0 ORDER BY batch", goods);
/**
 * The sum is in ten-thousandths: three pieces are 30000 and come out as 3.
 */
const piecesOf = (goods: number) =>
  server.db.get<{ pieces: number }>(
    "SELECT ifnull(sum(amount), 0) / 10000.0 AS pieces FROM stock WHERE goods = ?",
    goods,
  )!.pieces;

const named = (...codes: string[]) => ({ nums: codes.length, price: 5, serial: codes.join(",") });
const plain = (nums: number) => ({ nums, price: 5 });

// In the first case three numbers and two pieces make minus one piece without a number. A2 is
// missing, which is minus one as well, so the number goes and the stock stays at 2. In the third
// case three pieces have no number and no code is missing, so all three leave B1.
test.each([
  {
    what: "one was sold by its barcode",
    bought: [{ ...named("A1", "A2", "A3"), batch: "B1" }],
    sold: 1,
    counted: ["A1", "A3"],
    left: [{ batch: "B1", amount: "2" }],
  },
  {
    what: "some had no number until now",
    bought: [{ ...plain(3), batch: "B1" }, named("C1", "C2")],
    sold: 0,
    counted: ["C1", "C2", "C3", "C4", "C5"],
    left: [
      { batch: "", amount: "2" },
      { batch: "B1", amount: "3" },
    ],
  },
  {
    what: "those without a number are not there",
    bought: [{ ...plain(3), batch: "B1" }, named("D1", "D2")],
    sold: 0,
    counted: ["D1", "D2"],
    left: [{ batch: "", amount: "2" }],
  },
  {
    what: "all were sold by their barcode",
    bought: [{ ...named("E1", "E2"), batch: "B1" }],
    sold: 2,
    counted: [],
    left: [],
  },
])("nothing lies there without a number: $what", async ({ bought, sold, counted, left }) => {
  const goods = shop.goods();
  await shop.post(
    "purchase",
    bought.map((line) => ({ goods, ...line })),
  );
  if (sold) expect((await shop.post("sale", [{ goods, ...plain(sold) }])).reply).toMatchObject(done);
  const before = await pictureOf(server.db, owner);
  const first = await open(goods);
  const second = await open(goods);
  const id = await save(first, counted);
  expect(stockOf(goods)).toEqual(left);
  // Another has counted the same shelf at the same time, and finds the same.
  const other = await save(second, counted);
  expect(stockOf(goods)).toEqual(left);
  await remove(id);
  expect(stockOf(goods), "the other count stands for it").toEqual(left);
  expect((await open(goods)).codes).toEqual(counted);
  await remove(other);
  expect(await pictureOf(server.db, owner)).toEqual(before);
});

// F2 was taken off by a count, not by a sale, so it is not held to have moved since the second
// reading and is entered again. The sale at the end shows that it can be sold.
test("a piece that one count missed is there again when the next has found it", async () => {
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, ...named("F1", "F2") }]);
  const first = await open(goods);
  const second = await open(goods);
  await save(first, ["F1"]);
  await save(second, ["F1", "F2"]);
  expect(piecesOf(goods)).toBe(2);
  expect((await shop.post("sale", [{ goods, ...named("F2") }])).reply).toMatchObject(done);
});

// Whether a line goes by numbers or by batches is told for each attr, not for the goods as a
// whole.
test("blue pieces that never had a number are counted like other goods", async () => {
  const goods = shop.goods();
  for (const name of ["红", "蓝"]) server.db.insert("goods_item", { goods, item: name, name, place: 0 });
  await shop.post("purchase", [
    { goods, attr: "红", ...named("G1") },
    { goods, attr: "蓝", ...plain(4), batch: "B1" },
  ]);
  const kinds = (await linesOf(goods)).map(({ a_nod, isSerial, isBatch }) => [a_nod, isSerial, isBatch]);
  expect(kinds).toEqual([
    ["红", 1, 0],
    ["蓝", 0, 1],
  ]);
});

// Random steps run against a small model of the shelf: unnamed and moved follow the bills, and
// after each step the stock must agree with them. The seed stands in each code, as in 2-7, so that
// the stories share a server without sharing numbers.
test.each([1, 2, 3, 4])("phones count while goods come and go, and counts are deleted: story %i", async (seed) => {
  const { below, of } = chooser(seed);
  const goods = shop.goods();
  const told: string[] = [];
  /** How many pieces came without a number, less those that left so. */
  let unnamed = 0;
  /** Numbers in the order in which bills have moved them. */
  const moved: string[] = [];
  // What a phone has read, with the state of the model at that moment, as its count is judged by
  // what changed since.
  const opened: { phone: Opened; unnamed: number; moved: number }[] = [];
  const counts: { id: number; unnamed: number }[] = [];
  let codes = 0;
  const batch = () => of(["", "B1", "B2"]);

  const buy = async () => {
    const nums = 1 + below(3);
    const code = `${seed}-${++codes}`;
    await shop.post("purchase", [
      { goods, ...plain(nums), batch: batch() },
      { goods, ...named(code), batch: batch() },
    ]);
    unnamed += nums;
    moved.push(code);
  };
  const sell = async () => {
    const { reply } = await shop.post("sale", [{ goods, ...plain(1) }]);
    if (reply.state === "success") unnamed--;
  };
  const sellNamed = async () => {
    const { codes: here } = await open(goods);
    if (!here.length) return;
    const code = of(here);
    const { reply } = await shop.post("sale", [{ goods, ...named(code) }]);
    if (reply.state === "success") moved.push(code);
  };
  const look = async () => void opened.push({ phone: await open(goods), unnamed, moved: moved.length });
  const count = async () => {
    if (!opened.length) return look();
    // Any open reading may be saved next, also one older than the last count, and each is saved
    // once.
    const [reading] = opened.splice(below(opened.length), 1);
    const { phone } = reading!;
    const found = phone.codes.filter(() => below(4) > 0);
    if (below(2)) found.push(`${seed}-${++codes}`);
    const since = new Set(moved.slice(reading!.moved));
    // Read before the save, so that the expectation does not rest on its result.
    const stay = (await open(goods)).codes.filter((code) => since.has(code));
    counts.push({ id: await save(phone, found), unnamed: reading!.unnamed });
    // If A and B were read, then A was sold and C bought, a phone that found both must end with B
    // and C. Sorted, as the list comes in the order of the codes.
    const expected = [...found.filter((code) => !since.has(code)), ...stay].toSorted();
    expect((await open(goods)).codes, told.join("\n")).toEqual(expected);
  };
  const forget = async () => {
    const at = below(counts.length || 1);
    // With no count yet, below gets 1 instead of 0 and there is no entry to delete, so nothing is
    // posted.
    const { state } = counts[at] ? await owner("/room_check/del", { idStr: counts[at].id }) : { state: "" };
    if (state === "success") counts.splice(at, 1);
  };

  saveSettings(server.db, { not_zero_sale: "0" });
  await buy();
  for (let step = 0; step < 40; step++) {
    const action = of([buy, sell, sell, sellNamed, look, look, count, count, forget]);
    // Arrow functions bear the name of their const, so told reads as the list of steps when an
    // expectation fails.
    told.push(action.name);
    await action();
    // The last count found none without a number; since its reading some came and left.
    const rest = unnamed - (counts.at(-1)?.unnamed ?? 0);
    // If 6 were without a number at the reading and 4 are now, rest is -2: two pieces fewer than
    // numbers.
    expect(piecesOf(goods), told.join("\n")).toBe((await open(goods)).codes.length + rest);
  }
});
