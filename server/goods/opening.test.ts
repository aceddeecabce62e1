/*
 * Checks what becomes of opening stock when its goods is edited. makeGoods creates a goods through
 * the editor, enterOpeningStock writes the opening straight into the books, and an edit then
 * changes quantities or colours. lyingIn reads the books before and after, so that whatever the
 * edit should not touch can be compared whole. The tests share one server and its owner, but each
 * has a goods and shop of its own.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import { goodsEditor, tick } from "../../test/goodsOnPhone";
import { startServer } from "../../test/server";
import { enterOpeningStock } from "../books/stock";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Awaited<ReturnType<typeof server.login>>;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server?.close());

/** A goods in these colours, of which nothing is there yet. */
async function makeGoods(colours: string[]) {
  const { db } = server;
  const shop = trader(db, owner);
  const attribute = shop.add("attribute");
  // Both colours are created even when the goods starts with fewer, so that a test can tick them
  // later.
  const values = new Map(["白", "蓝"].map((name) => [name, db.insert("attr", { pid: attribute, name })]));
  const idsOf = (names: string[]) => names.map((name) => values.get(name)!);
  const name = `货${attribute}`;
  await goodsEditor(owner).make({ name, unit: shop.unit, buy: 2 }, (draft) => tick(draft, idsOf(colours)));
  const goods = db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!.id;
  // An item of a single value is the id of that value as text, which is how `attr` holds it in the
  // books; the plain goods is ''.
  return { shop, goods, idsOf, items: colours.length ? idsOf(colours).map(String) : [""] };
}

/**
 * Reads the books and not a reply, so a warehouse that is hidden from the user can be compared
 * too. The fixed order lets two readings be set against each other row by row.
 */
const lyingIn = (goods: number, warehouse: number) => ({
  stock: server.db.all(
    `SELECT attr, batch, product_time, amount, value FROM book_stock WHERE goods = ? AND warehouse = ? AND amount <> 0
     ORDER BY attr, batch`,
    goods,
    warehouse,
  ),
  serials: server.db.all(
    "SELECT attr, code FROM book_serial WHERE goods = ? AND warehouse = ? ORDER BY code",
    goods,
    warehouse,
  ),
});

test.each([
  { what: "a plain goods, which would get colours", first: [], later: ["白", "蓝"], refusal: "商品还有库存" },
  { what: "two colours, which would both go", first: ["白", "蓝"], later: [], refusal: "还有库存，不能去掉" },
  { what: "two colours, of which one would go", first: ["白", "蓝"], later: ["白"], refusal: "还有库存，不能去掉" },
])("$what: an opening where the user may not look is not told, and stays whatever he posts", async (form) => {
  const { shop, goods, idsOf, items } = await makeGoods(form.first);
  const closed = shop.add("warehouse");
  const nums = 2;
  // The price is unusual on purpose: if its digits turn up anywhere in the reply, the closed
  // warehouse has been given away.
  const price = 4321.25;
  enterOpeningStock(
    server.db,
    goods,
    items.flatMap((attr) => [
      { warehouse: shop.warehouse, attr, nums: 5, price: 2 },
      {
        warehouse: closed,
        attr,
        nums,
        price,
        batch: "B1",
        product_time: "2026-01-02",
        serials: [`${attr}a`, `${attr}b`],
      },
      { warehouse: closed, attr, nums: 1, price, batch: "B2" },
    ]),
  );
  const { id: user, call } = await server.hire(["basics_form", "basics_add", "basics_edit"]);
  // Both grants name the first warehouse alone; `closed` has none, which is what hides it from
  // this user.
  server.db.insert("user_grant", { user, kind: "warehouse", record: shop.warehouse });
  server.db.insert("user_grant", { user, kind: "db_warehouse", record: shop.warehouse });
  const before = lyingIn(goods, closed);

  const told = (await call("/goods/getInfo", { id: goods })).info as { storage: { stockCfgRet: { id: number }[] } };
  expect(told.storage.stockCfgRet.map(({ id }) => id)).toEqual([shop.warehouse]);
  expect(JSON.stringify(told)).not.toContain(String(price));

  const { edit } = goodsEditor(call);
  const place = (warehouse: number, each: number) => ({
    id: warehouse,
    name: "",
    nums: each,
    price: 3,
    money: each * 3,
  });
  const enter = (warehouse: number, each: number) =>
    edit(goods, (draft) => {
      draft.stock = [place(shop.warehouse, 7), place(warehouse, each)];
      // Figures by item go in beside those of the whole goods, so one edit serves both forms. For
      // the plain goods the item is '' and the key ends in a space.
      for (const attr of items) {
        draft.itemStock[`${shop.warehouse} ${attr}`] = { nums: 7, price: 3 };
        draft.itemStock[`${warehouse} ${attr}`] = { nums: each, price: 3 };
      }
    });
  // Taken at its word, 0 would empty the closed warehouse and 99 would fill it. The edit succeeds
  // and stores the 7 for the open one, while the figure for the closed one is passed over without
  // a word.
  for (const each of [0, 99]) {
    expect(await enter(closed, each)).toMatchObject({ state: "success" });
    expect(lyingIn(goods, closed)).toEqual(before);
    expect(lyingIn(goods, shop.warehouse).stock).toMatchObject(items.map((attr) => ({ attr, amount: "7" })));
  }
  // The owner may turn two colours with opening stock into a plain goods, as the next test shows.
  // Here some of it lies where the user may not look, so the change is refused and nothing moves.
  const reply = await edit(goods, (draft) => tick(draft, idsOf(form.later)));
  expect(reply).toMatchObject({ state: "error", info: expect.stringContaining(form.refusal) });
  expect(lyingIn(goods, closed)).toEqual(before);
});

test("colours that cost differently leave their batches and costs to the goods that loses them", async () => {
  const { shop, goods, items } = await makeGoods(["白", "蓝"]);
  const { warehouse } = shop;
  const [white, blue] = items;
  enterOpeningStock(server.db, goods, [
    { warehouse, attr: white, nums: 1, price: 1, batch: "B1", serials: ["S1"] },
    { warehouse, attr: blue, nums: 2, price: 2, batch: "B2" },
  ]);
  // Only the item may differ afterwards. One piece at 1 and two at 2 must not become three at the
  // average of 5/3, and the serial stays with its batch.
  const asPlain = (rows: object[]) => rows.map((row) => ({ ...row, attr: "" }));
  const { stock, serials } = lyingIn(goods, warehouse);
  expect(await goodsEditor(owner).edit(goods, (draft) => tick(draft, []))).toMatchObject({ state: "success" });
  expect(lyingIn(goods, warehouse)).toEqual({ stock: asPlain(stock), serials: asPlain(serials) });
});

test("what lies elsewhere keeps its cost to the last place, however often a figure beside it is typed", async () => {
  const { shop, goods } = await makeGoods([]);
  const weighed = shop.add("warehouse");
  enterOpeningStock(server.db, goods, [
    { warehouse: shop.warehouse, nums: 1, price: 2 },
    { warehouse: weighed, nums: 5.7313, price: 5.6532, batch: "B1" },
    { warehouse: weighed, nums: 1.2692, price: 7.4592, batch: "B2" },
  ]);
  const before = lyingIn(goods, weighed);
  // 5.7313 × 5.6532 is 32.40018516, so a cost that was rounded on its way through the editor would
  // come back changed. Both rounds are compared with the same first reading, which also shows a
  // loss that only builds up.
  for (const nums of [2, 3]) {
    const reply = await goodsEditor(owner).edit(goods, (draft) => {
      draft.stock!.find(({ id }) => id === shop.warehouse)!.nums = nums;
    });
    expect(reply).toMatchObject({ state: "success" });
    expect(lyingIn(goods, shop.warehouse).stock).toMatchObject([{ amount: String(nums) }]);
    expect(lyingIn(goods, weighed)).toEqual(before);
  }
});

test("a goods that loses a sold colour takes another quantity only after that: nothing is doubled", async () => {
  const { shop, goods, items } = await makeGoods(["白", "蓝"]);
  const { warehouse } = shop;
  const [white, blue] = items;
  enterOpeningStock(server.db, goods, [
    { warehouse, attr: white, nums: 7, price: 2 },
    { warehouse, attr: blue, nums: 5, price: 2 },
  ]);
  await shop.post("sale", [{ goods, attr: white, nums: 7, price: 9 }]);
  const { edit } = goodsEditor(owner);
  const before = lyingIn(goods, warehouse);
  const type = (nums: number, values?: number[]) =>
    edit(goods, (draft) => {
      if (values) tick(draft, values);
      draft.stock!.find(({ id }) => id === warehouse)!.nums = nums;
    });
  // Dropping the colours and typing a quantity in one edit is refused as a whole: neither half of
  // it reaches the books.
  expect(await type(13, [])).toMatchObject({ state: "error", info: expect.stringContaining("请先保存辅助属性") });
  expect(lyingIn(goods, warehouse)).toEqual(before);

  // The sum runs over all items and warehouses of the goods, so pieces left under a colour and
  // counted again under the plain goods would show.
  const there = () => server.db.get("SELECT decimal(sum(amount)) AS pieces FROM stock WHERE goods = ?", goods);
  // White had 7 and sold 7, blue still has its 5, so the plain goods takes over 5.
  expect(await edit(goods, (draft) => tick(draft, []))).toMatchObject({ state: "success" });
  expect(there()).toEqual({ pieces: "5" });
  // The typed 6 replaces the 5 that are there; added to them it would make 11.
  expect(await type(6)).toMatchObject({ state: "success" });
  expect(there()).toEqual({ pieces: "6" });
});
