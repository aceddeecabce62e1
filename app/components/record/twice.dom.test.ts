/*
 * Enters goods through the form on a started server and compares what is stored. Goods entered
 * without a slip are saved first and serve as the measure. Each test then enters one wrong figure,
 * corrects it before saving, and expects the same rows in all four tables.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import * as hand from "../../../test/hand";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";

// Drops the first argument of `jump` and opens the target through `hand`; the rest of the module
// stays real.
vi.mock("@/trait/navigation", async (original) => ({
  ...(await original<object>()),
  jump: (_: unknown, ...to: Parameters<typeof hand.open>) => hand.open(...to),
}));

let server: Awaited<ReturnType<typeof startServer>>;
/**
 * Rows of the goods entered with the default figures. Set once in `beforeAll`, before the tests
 * compare with it.
 */
let straight: Awaited<ReturnType<typeof save>>;
beforeAll(async () => {
  server = await startServer();
  await signIn(server);
  await enterGoods("花茶");
  straight = await save("花茶");
});
afterEach(hand.leave);
// `server` is still unset if the start failed; `?.` avoids a second error on top of that one.
afterAll(() => server?.close());

async function pickUnit(row: string, unit: string) {
  await hand.press(row);
  await hand.tap(unit);
}
async function fillBox(pieces: string) {
  await hand.tap("多单位");
  await hand.type("1箱=", pieces);
  await hand.tap("确定");
}
async function stock(nums: string) {
  await hand.press("期初库存");
  await hand.type("期初库存", nums);
  await hand.tap("确定");
}

/** Sold by the piece and by the box, with some in stock; what a box and the stock are worth follows. */
async function enterGoods(name: string, { pieces = "12", buy = "2.5", sell = "4", nums = "24" } = {}) {
  hand.open("/pagesMain/goods/goods");
  await hand.type("名称", name);
  await hand.tap("多单位");
  await hand.turn("开启多单位");
  await pickUnit("基本单位", "瓶");
  await hand.tap("添加更多单位");
  await pickUnit("副单位1", "箱");
  await hand.type("1箱=", pieces);
  await hand.tap("确定");
  await hand.type("进货价", buy);
  await hand.type("批发价", sell);
  await stock(nums);
}

/** All that is stored of it, but for what only tells it from others. */
async function save(name: string) {
  await hand.save();
  // Goods are found by name, so each test needs a name of its own.
  const { id } = server.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!;
  // `goods` is looked up by its own id, the other tables by their `goods` column.
  const rowsOf = (table: string, by = "goods") =>
    server.db
      .all(`SELECT * FROM ${table} WHERE ${by} = ?`, id)
      .map((row) => ({ ...row, id: 0, goods: 0, name: "", sound: "", time: "" }));
  return [rowsOf("goods", "id"), rowsOf("goods_unit"), rowsOf("goods_price"), rowsOf("book_stock")];
}

// Each wrong figure replaces one default, and `putRight` types that default again. At 2.5 a piece,
// a box of 10 comes to 25 and one of 12 to 30: a stored row still based on the 10 would differ
// from `straight`.
test.each<[string, Parameters<typeof enterGoods>[1], () => Promise<unknown>]>([
  ["how many a box holds", { pieces: "10" }, () => fillBox("12")],
  ["what is paid for it", { buy: "25" }, () => hand.type("进货价", "2.5")],
  ["what it is sold for", { sell: "40" }, () => hand.type("批发价", "4")],
  ["how much there is", { nums: "240" }, () => stock("24")],
])("new goods: %s, put right, leaves no trace", async (what, wrong, putRight) => {
  await enterGoods(what, wrong);
  await putRight();
  expect(await save(what)).toEqual(straight);
});
