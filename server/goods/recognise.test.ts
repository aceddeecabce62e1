/*
 * Sends order texts as people type them to a running server and checks which goods, items, units
 * and prices come back, and what is left over as not understood. It also covers creating a goods
 * from an unknown name, completing it, and swapping a row for something alike. The tests share one
 * server and database and must run in order: goods stocked in one are named again in the next, and
 * a setting that is switched off has to be switched on again.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { rememberRecord } from "../records/search";
import { goodsKind } from "./save";

/**
 * A row that only proposes a goods has "" as its goodsId, in spite of the number declared here.
 */
interface Row {
  flag: string;
  name: string;
  nums: string;
  unitName: string;
  unknownUnit: string;
  goodsId: number;
  goodsName: string;
  goodsInfo: { unitName: string; sell: string; retail: string; number: string; attr_name: string; attr_nod: string };
}

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// The server is undefined if its start failed; the optional call keeps that first error from being
// followed by another.
afterAll(() => server?.close());

/**
 * Asks as the owner unless another caller is given. `more` is spread last, so it can override the
 * defaults.
 */
const read = async (keywords: string, ask = owner, more = {}) =>
  (await ask("/goods/ai", { getType: "choose", chooseType: 4, saleType: "xs", keywords, ...more })).info as {
    list: Row[];
    left: string[];
  };
const count = () => server.db.get<{ count: number }>("SELECT count(*) AS count FROM goods")!.count;

/**
 * One line a row, such as "new 洗衣粉 3(捆?) 0", where the brackets hold a unit that was not
 * recognised. Goods without items leave a double space, which is collapsed.
 */
const brief = ({ flag, nums, unitName, unknownUnit, goodsName, goodsInfo }: Row) =>
  [flag, goodsName, goodsInfo.attr_name, nums + unitName + (unknownUnit && `(${unknownUnit}?)`), goodsInfo.sell]
    .join(" ")
    .replaceAll(/ +/g, " ");

test("goods are found in the unit, the item and the price that the text means", async () => {
  const { list, left } = await read(`老板早上好，麻烦发货
1. 云柔原木抽纸 两箱
2、云柔抽纸3提
3) 蓝色棉语纯棉毛巾 ５条
棉语纯棉毛巾粉色2箱
云柔原木抽纸 x 4
下午三点前送到`);
  const mine = list.map(brief);
  // The price follows the unit: 131.2 for a 箱 is four times the 32.8 of a 提. A shortened name is
  // found as "like" instead of "ok", a full-width ５ counts as 5, and "x 4" without a unit is taken
  // in 提.
  expect(mine).toMatchInlineSnapshot(`
    [
      "ok 云柔原木抽纸 2箱 131.2",
      "like 云柔原木抽纸 3提 32.8",
      "ok 棉语纯棉毛巾 蓝色 5条 11.5",
      "like 棉语纯棉毛巾 粉色 2条 11.5",
      "ok 云柔原木抽纸 4提 32.8",
    ]
  `);
  expect(left).toEqual(["老板早上好", "麻烦发货", "下午三点前送到"]);
});

/** A goods in bottles, and cartons of twelve; "红色/L" is an item of two attributes. */
function stock(name: string, items: string[] = [], unitName = "瓶") {
  const { db } = server;
  // The unit must exist already, or reading its id throws.
  const unit = (own: string) => db.get<{ id: number }>("SELECT id FROM unit WHERE name = ?", own)!.id;
  const goods = db.insert("goods", { name, unit: unit(unitName), open_multi_unit: 1, sell: "8" });
  // No price is stored for the carton, so it costs the base price times the ratio: 8 × 12 = 96.
  db.insert("goods_unit", { goods, slot: 1, unit: unit("箱"), ratio: "12" });
  items.forEach((item, place) => {
    db.insert("goods_item", { goods, item: String(900 + place), name: item, place });
    for (const value of item.split("/")) {
      // Attribute values are shared between goods, so a known one is reused. Within one goods 白色
      // can occur in several items, hence the OR IGNORE below.
      const known = db.get<{ id: number }>("SELECT id FROM attr WHERE name = ?", value);
      const id = known?.id ?? db.insert("attr", { pid: 1, name: value });
      db.run("INSERT OR IGNORE INTO goods_value (goods, value) VALUES (?, ?)", goods, id);
    }
  });
  // Comes last, when the name, units and items are all stored.
  rememberRecord(db, goodsKind, goods);
}

test("colour, size and dozens mean what people mean by them", async () => {
  stock("浴巾", ["白色/大号", "白色/特大号", "米色/大号"]);
  stock("球衣", ["红色/L", "红色/XL", "白色/L"]);
  stock("海风洗洁精");
  const order = `白色浴巾5瓶
浴巾特大号3瓶
米色大号浴巾2箱
球衣 红色XL码1瓶 白色2瓶
球衣1瓶红色
洗洁精 海风1箱2瓶
海风洗洁精两打（柠檬味）
球衣XXL 2瓶
浴巾超大号2瓶
洗衣粉3捆
小李：海风洗洁精1瓶`;
  const { list, left } = await read(order);
  // A second quantity in a line keeps the goods named before it, so "白色2瓶" is still 球衣. Two dozen
  // become 2 × 12 = 24瓶. Sizes that no item has, XXL and 超大号, give a new goods and not the nearest
  // size.
  expect([...list.map(brief), ...left]).toMatchInlineSnapshot(`
    [
      "ok 浴巾 白色/大号 5瓶 8",
      "ok 浴巾 白色/特大号 3瓶 8",
      "ok 浴巾 米色/大号 2箱 96",
      "ok 球衣 红色/XL 1瓶 8",
      "ok 球衣 白色/L 2瓶 8",
      "ok 球衣 红色/L 1瓶 8",
      "like 海风洗洁精 1箱 96",
      "like 海风洗洁精 2瓶 8",
      "ok 海风洗洁精 24瓶 8",
      "new 球衣XXL 2瓶 0",
      "new 浴巾超大号 2瓶 0",
      "new 洗衣粉 3(捆?) 0",
      "ok 海风洗洁精 1瓶 8",
      "柠檬味",
      "小李",
    ]
  `);
});

test("who speaks is told apart, names stand side by side, and a weight is never a number of boxes", async () => {
  // Has to precede the rice, because stock() looks its unit up by name.
  server.db.insert("unit", { name: "公斤" });
  stock("泰香大米", [], "公斤");
  stock("山泉可乐");
  stock("青柠雪碧");
  // 海风洗洁精 and 球衣 were stocked by the test before.
  const { list, left } = await read(`小李：海风洗洁精1瓶
小张:3瓶海风洗洁精
毛巾：蓝色5条
泰香大米10kg
泰香大米10斤
海风洗洁精5斤
山泉可乐青柠雪碧各2箱
小王 13800138000 海风洗洁精1瓶
纯棉毛巾要粉色的2条
XXL 球衣2瓶`);
  // 10斤 are 10 × 0.5 = 5公斤. Detergent is sold by the bottle, so 5斤 of it match no unit and the
  // whole text is left over instead of becoming 5瓶. 各 gives both drinks their 2箱, and the phone
  // number is not read as a quantity.
  expect([...list.map(brief), ...left]).toMatchInlineSnapshot(`
    [
      "ok 海风洗洁精 1瓶 8",
      "ok 海风洗洁精 3瓶 8",
      "like 棉语纯棉毛巾 蓝色 5条 11.5",
      "ok 泰香大米 10公斤 8",
      "ok 泰香大米 5公斤 8",
      "ok 山泉可乐 2箱 96",
      "ok 青柠雪碧 2箱 96",
      "ok 海风洗洁精 1瓶 8",
      "like 棉语纯棉毛巾 粉色 2条 11.5",
      "new XXL 球衣 2瓶 0",
      "13800138000",
      "小李",
      "小张",
      "海风洗洁精5斤",
      "小王",
    ]
  `);
});

test("what is not there is proposed to who may make it, while the company wants it, and made only when it is asked for", async () => {
  const before = count();
  const { list } = await read("月球牌胶水3瓶");
  expect(list).toMatchObject([{ flag: "new", name: "月球牌胶水", nums: "3", unitName: "瓶", goodsId: "" }]);
  expect(list[0]!.goodsInfo).toMatchObject({ name: "月球牌胶水", number: "", unitName: "瓶" });
  // Reading the text only proposes the goods; nothing is stored yet.
  expect(count()).toBe(before);

  const { call: seller } = await server.hire(["sale_add"]);
  // With sale_add alone the caller gets no proposal, just the name among what is left.
  expect(await read("月球牌胶水3瓶", seller)).toEqual({ list: [], left: ["月球牌胶水"] });
  await owner("/sys_cfg/save", { open_new_goods_bill: "0" });
  expect((await read("月球牌胶水3瓶")).left).toEqual(["月球牌胶水"]);
  // Later calls on the same server expect proposals again.
  await owner("/sys_cfg/save", { open_new_goods_bill: "1" });

  // The proposal is posted back with what the user filled in.
  const wanted = { ...list[0]!, goodsInfo: "", number: "Y-1", spec: "50ml", chooseType: 4 };
  const make = async () =>
    ((await owner("/goods/aiNew", wanted)).info as { info: Row["goodsInfo"] & { id: number } }).info;
  const made = await make();
  expect(made).toMatchObject({ name: "月球牌胶水", number: "Y-1", spec: "50ml", unitName: "瓶" });
  // Posting the same again returns the goods made before, so the count rises by one only.
  expect((await make()).id).toBe(made.id); // the first reply was lost
  expect(count()).toBe(before + 1);
  expect((await read("月球牌胶水5瓶")).list[0]).toMatchObject({ flag: "ok", goodsId: made.id });
  await owner("/goods/changeState", { id: made.id, state: 1 });
  // In state 1 the goods is no longer found, and its name is not proposed as new either, though
  // the owner may create goods.
  expect(await read("月球牌胶水5瓶")).toEqual({ list: [], left: ["月球牌胶水"] });
});

test("who may only add completes goods that nothing names yet, and no other", async () => {
  const { call } = await server.hire(["basics_add"]);
  const { id: made } = ((await call("/goods/aiNew", { name: "土星牌胶水" })).info as { info: { id: number } }).info;
  const edit = (id: number, val: string) => call("/goods/editPrice", { id, field: "number", val });
  expect(await edit(made, "T-1")).toMatchObject({ state: "success" });
  // 暂无 is accepted as an answer but stored as an empty number.
  expect(await edit(made, "暂无")).toMatchObject({ state: "success" });
  expect(server.db.get("SELECT number FROM goods WHERE id = ?", made)).toEqual({ number: "" });
  // Goods 1 was not made by this caller, and the same edit is refused there.
  expect(await edit(1, "T-2")).toMatchObject({ info: "抱歉您没有此权限" });
});

test("a row can stand for any item of whatever is alike", async () => {
  const asked = { isChange: 1, keywords: "纯棉毛巾", unit: "条", chooseType: 4, limit: 30, page: 1 };
  const { info, count: all } = await owner("/goods/ai", asked);
  const rows = info as { name: string; attr_name: string }[];
  // The four colours come first, but their order among themselves is left open, so they are sorted
  // before comparing.
  expect(
    rows
      .slice(0, 4)
      .map(({ attr_name }) => attr_name)
      .toSorted(),
  ).toEqual(["灰色", "白色", "粉色", "蓝色"]);
  // The count covers all matches, while the rows stop at the limit of 30.
  expect(all).toBeGreaterThanOrEqual(rows.length);

  // Two characters, one, initials and a part of the barcode.
  for (const keywords of ["毛巾", "巾", "mj", "69580005"]) {
    // The keywords are passed to expect as its message, so a failure tells which of them found
    // nothing.
    const found = (await owner("/goods/ai", { ...asked, keywords })).info as { name: string }[];
    expect(found, keywords).not.toEqual([]);
  }
});
