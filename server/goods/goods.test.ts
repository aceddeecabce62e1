/*
 * Starts one server for the whole run, logs its owner in and sends goods through the same calls
 * that the editor, the chooser and the scanner use, then compares replies, reloaded goods and
 * stored rows. The tests run in order on one database, so goods, barcodes and bills of an earlier
 * test are still there for a later one. Names and barcodes therefore have to differ between tests,
 * and a test that switches a setting puts it back by hand. Most tests go through save, which posts
 * and finds the id, and then ask again with load, scan, rows or plain SQL. After each test the
 * books are checked as a whole.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";
import { enterOpeningStock } from "../books/stock";
import { saveLineSettings } from "./lineSettings";

/**
 * Both are set in beforeAll, so the helpers below may use them inside a test but not while the
 * file is being read, as in the tables of test.each.
 */
let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// Runs after every test on the shared database, so a test that leaves the books uneven is itself
// reported.
afterEach(() => checkBooks(server.db, owner));
// The question mark matters when startServer fails: server is then still undefined, and closing it
// would hide the first error behind a second one.
afterAll(() => server?.close());

type Row = Record<string, string | number>;
/**
 * The table name goes into the SQL as it is, so it has to be a fixed word of the test; the name is
 * bound. A name that no row has throws here, and of several rows with one name it is not said
 * which is taken.
 */
const idOf = (table: string, name: string) =>
  server.db.get<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`, name)!.id;
const rows = async (fields: Row) => (await owner("/goods/lists", fields)).info as Row[];
/**
 * Takes the first hit of the chooser's list; the result is undefined when nothing matches, in
 * spite of the exclamation mark.
 */
const demo = async (name: string) => (await rows({ name, getType: "choose" }))[0]!;

/**
 * Numbers the default names, so that goods saved without a name do not meet the rule against equal
 * names and specifications.
 */
let count = 0;
/** Posts like the goods editor; what holds lists or records goes as JSON. */
async function save(fields: Record<string, unknown>) {
  // The fields come last and replace the defaults: an id turns the posting into a change of that
  // goods, and a given name takes the place of the numbered one, though the counter still moves
  // on.
  const sent = { id: "", name: `商品${++count}`, attr: [], ...fields };
  // Arrays and objects become JSON, the rest plain text: nums 12 is sent as "12", an empty attr as
  // "[]".
  const posted = Object.entries(sent).map(([name, value]) => [
    name,
    typeof value === "object" ? JSON.stringify(value) : String(value),
  ]);
  const reply = await owner("/goods/save", Object.fromEntries(posted));
  // An empty or absent id is falsy as a number, so the new goods is looked up by its name. A
  // refused posting of a new name thus throws here instead of returning its reply, while a refused
  // change of known goods returns normally.
  return { reply, id: Number(fields.id) || idOf("goods", sent.name), name: sent.name };
}
interface Setting {
  id: string;
  val: string;
}
/**
 * Describes just the part of the reply that these tests read. The optional lists are absent, not
 * empty, when the goods has no barcodes by item or no items at all.
 */
interface Loaded {
  version: number;
  imgs: string[];
  multiAll: { id: number; nums: string }[];
  multiPriceBaseList: Record<string, Row[]>;
  storage: {
    attributeChooseRet: Record<"moreArr" | "sigArr", { id: string; name: string }[]>;
    codeCfgRet?: Setting[];
    defCodeSwitch: number;
    stockCfgRet: { id: number; nums: string; price: string }[];
    stockNumsCfgRet?: Record<number, Setting[]>;
    stockPriceCfgRet?: Record<number, Setting[]>;
  };
}
const load = async (id: number) => (await owner("/goods/getInfo", { id })).info as Loaded;
/**
 * The type is 4, a sale, unless the fields name another, since they are spread last.
 */
const scan = async (code: string, fields: Row = {}) =>
  (await owner("/goods/getByCode", { type: 4, code, ...fields })).info;

/**
 * An item of a single attribute: its key is the id of that one value as text. Items of several
 * attributes join such ids with an underscore.
 */
const item = (value: string, code: string, sell: number) => ({
  nod: String(idOf("attr", value)),
  name: value,
  code,
  sell,
});

test.each([
  { defPrice: 0, defCode: 0, white: "10", box: "120", codes: ["B", "BOX"] },
  { defPrice: 0, defCode: 1, white: "10", box: "120", codes: ["W", "G", "BOX-W", "BOX-G"] },
  { defPrice: 1, defCode: 0, white: "11", box: "125", codes: ["B", "BOX"] },
  { defPrice: 1, defCode: 1, white: "11", box: "125", codes: ["W", "G", "BOX-W", "BOX-G"] },
])(
  "items and units keep their prices and barcodes: $defPrice $defCode",
  async ({ defPrice, defCode, white, box, codes }) => {
    // The four runs share one database, so each marks its barcodes with its two switches, such as
    // W01 for defPrice 0 and defCode 1; without that the second run would be refused for used
    // barcodes.
    const run = `${defPrice}${defCode}`;
    const piece = idOf("unit", "个");
    const carton = idOf("unit", "箱");
    const items = [item("白色", `W${run}`, 11), item("灰色", `G${run}`, 12)];
    // The carton's entries by item, at 125 each. Their code stays empty unless barcodes are kept
    // by item, because it would otherwise contradict the one code of the whole carton.
    const perItem = items.map(({ nod, name, code }) => ({
      index: "2",
      unit: carton,
      nod,
      name,
      sell: 125,
      code: defCode ? `BOX-${code}` : "",
    }));
    // The carton as a whole costs 120, unlike the 125 by item, so the price that comes back tells
    // which of the two was stored.
    const whole = { index: 2, unit: carton, sell: 120, code: `BOX${run}` };
    const ownCodes = defCode ? perItem : [{ index: 2, code: `BOX${run}` }];
    // When both switches agree, the price entries already carry the right barcodes and code_info
    // stays empty. When they differ, prices and barcodes are of different grain, so the barcodes
    // travel apart: with 0 and 1 the carton has one price but the codes BOX-W01 and BOX-G01. The
    // code BOX01 in the price entry must then not be stored.
    const { id, reply } = await save({
      code: `B${run}`,
      sell: 10,
      unit: piece,
      open_multi_unit: 1,
      defPrice,
      defCode,
      attr: items,
      multi_unit_info: [{ id: carton, nums: "12" }],
      multi_price_info: defPrice ? [perItem] : [whole],
      code_info: defPrice === defCode ? [] : ownCodes,
    });
    expect(reply).toMatchObject({ state: "success", info: "保存成功" });

    // Asks what a sale would charge for one item in one unit. The white piece gives 10 or 11 and
    // the white carton 120 or 125, depending on defPrice alone.
    const price = async (unit: number, attr: string) =>
      ((await owner("/goods/getReference", { id, type: 4, unit, attr })).info as { simple: Row }).simple.sell;
    expect([await price(piece, items[0]!.nod), await price(carton, items[0]!.nod)]).toEqual([white, box]);

    // Both sides are sorted and the run's mark is cut off, so this compares which barcodes exist,
    // not their order. B or BOX turning up beside the codes by item would fail as well.
    const used = server.db.all<{ code: string }>("SELECT code FROM barcode WHERE goods = ? ORDER BY slot, item", id);
    expect(used.map(({ code }) => code.replace(run, "")).sort()).toEqual(codes.sort());
    // A barcode by item settles unit and colour at once, so the line can be added straight away.
    if (defCode) {
      expect(await scan(`BOX-G${run}`)).toMatchObject({
        method: "add",
        unit: carton,
        attr: items[1]!.nod,
        attrStr: "灰色",
      });
    } else expect(await scan(`B${run}`)).toEqual({ method: "toChoose" }); // it does not tell the colour

    // The carton comes back under index 2, as it was posted, though it is the only unit beside the
    // base; closing that gap would part it from its prices. Two items fill the list for several,
    // so sigArr is empty.
    expect(await load(id)).toMatchObject({
      multiAll: [{ id: carton, index: 2, nums: "12", name_or: "箱" }],
      storage: { defCodeSwitch: defCode, attributeChooseRet: { totalStr: "白色|灰色", goodsNums: 2, sigArr: [] } },
    });
  },
);

test("goods that are opened and saved unchanged keep everything, batches and serial numbers of their opening too", async () => {
  for (const name of ["净衣洗衣液", "净衣护手霜", "星桥移动电源", "棉语居家防滑凉拖", "白瓷坊釉下彩饭碗"]) {
    const id = Number((await demo(name)).id);
    const before = await load(id);
    // Whole rows of these tables are compared, so a save that rewrites the opening with a lost
    // batch or another value in any column shows up.
    const tables = ["book_stock", "book_serial", "goods_price", "goods_unit", "goods_item"];
    const stored = () => tables.map((table) => server.db.all(`SELECT * FROM ${table} WHERE goods = ?`, id));
    const was = stored();
    // These parts have another shape when posted and are rebuilt below; the remaining fields, the
    // version among them, go back just as they were loaded.
    const { storage, multiAll, multiPriceBaseList, imgs: _, ...record } = before;
    // A lone item is found in sigArr and several in moreArr; without items both are empty and the
    // goods is posted as a plain one.
    const { moreArr, sigArr } = storage.attributeChooseRet;
    const items = moreArr.length ? moreArr : sigArr;
    // The editor's lists pair an item's key with a value. A missing list or key counts as an empty
    // field, as it would on the screen.
    const valueOf = (list: Setting[] | undefined, key: string) => list?.find((entry) => entry.id === key)?.val ?? "";
    // Turns the loaded shape into the posted one: the unit prices are keyed by index and sent as a
    // flat list, and the opening becomes one entry for each warehouse and item, or a single entry
    // with attr -1 for goods without items.
    const { reply } = await save({
      ...record,
      attr: items.map((one) => ({ nod: one.id, name: one.name, code: valueOf(storage.codeCfgRet, one.id) })),
      defCode: storage.defCodeSwitch,
      multi_unit_info: multiAll.map(({ id: unit, nums }) => ({ id: unit, nums })),
      multi_price_info: Object.entries(multiPriceBaseList).map(([index, [entry]]) => ({
        ...entry,
        index: Number(index),
      })),
      start_stock: storage.stockCfgRet.flatMap(({ id: warehouse, nums, price }): object[] =>
        items.length
          ? items.map((one) => ({
              warehouse,
              attr: one.id,
              nums: valueOf(storage.stockNumsCfgRet?.[warehouse], one.id),
              price: valueOf(storage.stockPriceCfgRet?.[warehouse], one.id),
            }))
          : [{ warehouse, attr: -1, nums, price }],
      ),
    });
    expect(reply).toMatchObject({ info: "保存成功", newInfo: { id, name } });
    expect(stored()).toEqual(was);
    // The version is the one thing that may move, by exactly 1, even though nothing else was
    // changed.
    expect(await load(id)).toEqual({ ...before, version: before.version + 1 });
  }
});

test("another cost alone leaves an opening its batches, dates and serial numbers", async () => {
  for (const name of ["净衣护手霜", "星桥移动电源"]) {
    const id = Number((await demo(name)).id);
    // Cost is left out on purpose, as it is meant to change; place 0 and the missing bill pick the
    // rows of the opening, not those of later bills.
    const kept = () => [
      server.db.all(
        "SELECT warehouse, batch, product_time, amount FROM book_stock WHERE goods = ? AND place = 0 ORDER BY line",
        id,
      ),
      server.db.all("SELECT code, warehouse FROM book_serial WHERE goods = ? AND bill IS NULL ORDER BY code", id),
    ];
    const was = kept();
    // Quantities go back as loaded and the cost alone is new. No batch, date or serial number is
    // posted, so what is there afterwards must have been carried over by the server.
    const start_stock = (await load(id)).storage.stockCfgRet.map(({ id: warehouse, nums }) => ({
      warehouse,
      attr: -1,
      nums,
      price: "6.66",
    }));
    expect((await save({ id, name, start_stock })).reply).toMatchObject({ state: "success" });
    expect(kept()).toEqual(was);
    // Warehouses without an opening show an empty quantity and are skipped. Comparing sets demands
    // that at least one warehouse is filled and that none of the filled ones shows another cost.
    const prices = (await load(id)).storage.stockCfgRet.flatMap(({ nums, price }) => (nums ? [price] : []));
    expect(new Set(prices)).toEqual(new Set(["6.66"]));
  }
});

test("prices and openings below 0 are refused, unless they were stored so before", async () => {
  const { id, name } = await save({ sell: 4 });
  const warehouse = idOf("warehouse", "主仓库");
  const opening = (nums: number, price: number) => ({ start_stock: [{ warehouse, attr: -1, nums, price }] });
  // Takes the sign through each way in: the goods' own price, a grade's price, the price of an
  // item, and quantity and cost of an opening. The message has to name the field concerned.
  for (const [fields, info] of [
    [{ sell: -5 }, "批发价格式有误"],
    [{ p3: -5 }, "等级价格式有误"],
    [{ attr: [{ ...item("白色", "", -5) }], defPrice: 1 }, "批发价格式有误"],
    [opening(-10, 2), "期初库存格式有误"],
    [opening(10, -2), "期初成本价格式有误"],
  ] as const) {
    expect((await save({ id, name, ...fields })).reply).toMatchObject({ info });
  }
  // Plain SQL gets past the refusal and writes the stored form, in ten-thousandths: -50000 is the
  // -5 posted next. As the price is then unchanged, another field can be saved beside it.
  server.db.run("UPDATE goods SET sell = -50000 WHERE id = ?", id);
  expect((await save({ id, name, sell: -5, data: "旧数据" })).reply).toMatchObject({ state: "success" });
});

test("what was doubled while that was allowed can still be saved; a new double is refused", async () => {
  // Switches both rules together, the one on barcodes and the one on names.
  const dup = (open: "0" | "1") => saveSettings(server.db, { open_goods_code_dup: open, open_goods_name_dup: open });
  await save({ name: "方糖", spec: "一级", code: "6901" });
  await save({ name: "冰糖", code: "6902" });
  dup("1");
  // Two goods now bear this name, so the id found by it may be that of either. Both hold the same
  // name, specification and barcode, and the checks below suit one as well as the other.
  const { id } = await save({ name: "方糖", spec: "一级", code: "6901" });
  dup("0");
  const change = async (fields: object) =>
    (await save({ id, name: "方糖", spec: "一级", code: "6901", ...fields })).reply;
  // Name and barcode still clash with the twin, but this posting did not bring the clash about, so
  // a new price goes through.
  expect(await change({ sell: 7 })).toMatchObject({ state: "success" });
  expect(await change({ code: "6902" })).toMatchObject({ info: "条形码【6902】已被使用" });
  // The other 冰糖 was saved without a specification, so an empty one completes the clash; the name
  // alone would not be enough.
  expect(await change({ name: "冰糖", spec: "" })).toMatchObject({ info: "相同名称和规格的商品已存在" });
});

test("a unit without a price of its own costs what its pieces cost: its editor tells no 0", async () => {
  const unit = idOf("unit", "个");
  const box = idOf("unit", "箱");
  const boxes = { open_multi_unit: 1, unit, multi_unit_info: [{ id: box, nums: "12" }] };
  // The box gets a retail price and a barcode but no selling price, which is the gap that the next
  // two checks look at.
  const { id } = await save({
    ...boxes,
    sell: 4,
    multi_price_info: [{ index: 1, unit: box, retail: 50, code: "BOX12" }],
  });
  // 12 pieces at 4 make 48. A stored 0 taken at its word would sell the box for nothing.
  expect(await scan("BOX12")).toMatchObject({ price: "48" });
  // The editor must show an empty field: a 0 would be posted back as if somebody had set it.
  expect((await load(id)).multiPriceBaseList[1]).toMatchObject([{ sell: "", retail: "50" }]);
});

test("a changed opening replaces that place only", async () => {
  const { id } = await demo("净衣护手霜");
  const main = idOf("warehouse", "主仓库");
  const second = idOf("warehouse", "二号仓库");
  // Entries of both warehouses are posted together, as the editor does, but without any word about
  // batches.
  await save({
    id,
    name: "净衣护手霜",
    start_stock: [
      { warehouse: main, attr: -1, nums: "210", price: "4.9" },
      { warehouse: second, attr: -1, nums: "10", price: "5" },
    ],
  });
  const { info } = await owner("/batch/lists", { goods: id!, warehouse: main, attr: "" });
  // One entry was posted for this warehouse, so two batches can only be those it had before.
  expect(info).toHaveLength(2);
  expect((await owner("/batch/lists", { goods: id!, warehouse: second })).info).toMatchObject([
    { batch: "空批次", nums: "10", expire_time: "" },
  ]);
});

// Each row gives a label, the fields that are wrong and the exact message. The fields are laid
// over an otherwise valid posting, so one fault at a time is tried. The ratio 0.00125, for
// instance, has five decimals where four are allowed, and "8 ~ 12" is text such as a range of
// costs shows, not a number.
test.each([
  ["no name", { name: "" }, "请输入名称"],
  ["a barcode that another goods' unit has", { code: "TAKEN" }, "条形码【TAKEN】已被使用"],
  [
    "name and specification of another goods",
    { name: "云柔原木抽纸", spec: "3层120抽×24包" },
    "相同名称和规格的商品已存在",
  ],
  [
    "a unit that holds nothing",
    { open_multi_unit: 1, unit: 1, multi_unit_info: [{ id: 2, nums: "0" }] },
    "换算倍数必须大于0",
  ],
  ["the base unit twice", { open_multi_unit: 1, unit: 1, multi_unit_info: [{ id: 1, nums: "2" }] }, "单位不可重复"],
  ["a range as cost", { start_stock: [{ warehouse: 1, attr: -1, nums: "8", price: "8 ~ 12" }] }, "数字格式不正确"],
  [
    "a ratio that stock cannot count",
    { open_multi_unit: 1, unit: 1, multi_unit_info: [{ id: 2, nums: "0.00125" }] },
    "换算倍数最多4位小数",
  ],
  [
    "a unit that is none",
    { open_multi_unit: 1, unit: 1, multi_unit_info: [{ id: "x", nums: "2" }] },
    "所选属性或单位已不存在，请重新选择",
  ],
  [
    "an opening in no warehouse",
    { start_stock: [{ warehouse: "x", attr: -1, nums: 1, price: 1 }] },
    "期初库存的仓库或单品不存在，请重新设置",
  ],
  [
    "an opening of an item that it has not",
    { start_stock: [{ warehouse: 1, attr: "1", nums: 1, price: 1 }] },
    "期初库存的仓库或单品不存在，请重新设置",
  ],
  ["an item twice", { attr: ["", ""].map(() => ({ nod: "1", name: "" })) }, "单品不可重复"],
  ["a deleted attribute value", { attr: [{ nod: "9999", name: "无" }] }, "所选属性或单位已不存在，请重新选择"],
])("refused, and nothing kept: %s", async (_what, fields, info) => {
  const unit = idOf("unit", "个");
  const other = idOf("unit", "箱");
  const taken = { open_multi_unit: 1, unit, multi_unit_info: [{ id: other, nums: "6" }] };
  // Only one case needs other goods first. Its barcode sits on a unit and not on the goods itself,
  // so the search for used barcodes has to reach that far. It is saved before the count is taken.
  if (info.includes("TAKEN")) await save({ ...taken, multi_price_info: [{ index: 1, unit: other, code: "TAKEN" }] });
  const before = server.db.get("SELECT count(*) AS goods FROM goods");
  // Posts without the save helper, which would look for the refused goods by name and throw.
  const sent = Object.entries({ id: "", name: "不该留下", attr: [], ...fields }).map(([name, value]) => [
    name,
    typeof value === "object" ? JSON.stringify(value) : value,
  ]);
  expect(await owner("/goods/save", Object.fromEntries(sent))).toEqual({ state: "error", info });
  // An equal count shows that the refusal left no goods behind, also where the fault lies in a
  // part such as units or opening.
  expect(server.db.get("SELECT count(*) AS goods FROM goods")).toEqual(before);
});

test("an item can go once its pieces are gone; a plain goods with pieces takes no items", async () => {
  const white = item("白色", "", 1);
  const grey = item("灰色", "", 1);
  const warehouse = idOf("warehouse", "主仓库");
  // Builds opening entries for one warehouse from pairs of item key and quantity; the key -1
  // stands for goods without items.
  const opening = (...places: [string | number, number][]) =>
    places.map(([attr, nums]) => ({ warehouse, attr, nums, price: 2 }));
  const { id } = await save({ attr: [white, grey], start_stock: opening([white.nod, 5], [grey.nod, 3]) });
  const keep = (fields: object) => save({ id, name: "只剩白色", ...fields });
  // No opening is posted, so the 3 grey pieces would stay behind without an item to belong to.
  expect((await keep({ attr: [white] })).reply).toMatchObject({ info: "单品【灰色】还有库存，不能去掉" });
  // This opening names white alone, which takes the grey pieces away in the same save; grey can
  // then go.
  expect((await keep({ attr: [white], start_stock: opening([white.nod, 5]) })).reply.state).toBe("success");

  const plain = await save({ start_stock: opening([-1, 4]) });
  const withItems = { id: plain.id, attr: [white, grey] };
  // The 4 pieces belong to no item, and nothing posted says which colour they are.
  expect((await save(withItems)).reply).toMatchObject({ info: "商品还有库存，不能设置辅助属性" });
  // Here the same 4 pieces are posted as white, so none is left without an item.
  expect((await save({ ...withItems, start_stock: opening([white.nod, 4]) })).reply.state).toBe("success");
});

test("what the base unit cannot count is not sold: it would never leave the stock", async () => {
  const { post, unit } = trader(server.db, owner);
  const gram = idOf("unit", "盒");
  // One of the smaller unit is 0.001 of the base unit, which leaves room for tenths of it within
  // four decimals.
  const { id, name } = await save({ unit, open_multi_unit: 1, multi_unit_info: [{ id: gram, nums: "0.001" }] });
  // Stock for both sales, so that a refusal cannot come from a lack of pieces.
  await post("purchase", [{ goods: id, nums: 5, price: 4, unit }]);
  const sell = async (nums: number) => (await post("sale", [{ goods: id, nums, price: 8, unit: gram }])).reply;
  // 0.05 × 0.001 is 0.00005 of the base unit, which rounds away at four decimals; 0.5 gives 0.0005
  // and can be counted.
  expect(await sell(0.05)).toMatchObject({ state: "error", info: `[ ${name} ] 数量异常，请检查` });
  expect(await sell(0.5)).toMatchObject({ state: "success" });
});

test("a dearer opening raises the cost of what was sold since, a smaller one than that is refused", async () => {
  const { post, unit } = trader(server.db, owner);
  const warehouse = idOf("warehouse", "主仓库");
  const opening = (nums: number, price: number) => ({ start_stock: [{ warehouse, attr: -1, nums, price }] });
  // 10 pieces at 2 are the whole stock, so the 4 sold below can take their cost from nowhere else.
  const { id, name } = await save({ unit, ...opening(10, 2) });
  const sale = await post("sale", [{ goods: id, nums: 4, price: 9, unit, warehouse }]);
  const cost = () => server.db.get("SELECT cost FROM book_stock WHERE bill = ?", sale.id);
  // Cost leaves the stock with a minus: 4 pieces at 2 are -8. Once the opening costs 3, the stored
  // row of the same sale has to read -12.
  expect(cost()).toEqual({ cost: "-8" });
  await save({ id, name, ...opening(10, 3) });
  expect(cost()).toEqual({ cost: "-12" });
  // From here on stock may not fall below 0. An opening of 3 cannot cover the 4 already sold, so
  // the change of the opening is refused although the sale came later.
  saveSettings(server.db, { not_zero_sale: "1" });
  expect((await save({ id, name, ...opening(3, 3) })).reply).toMatchObject({ info: `[ ${name} ]库存不足` });
  saveSettings(server.db, { not_zero_sale: "0" });
});

test("a number for barcodes is given once, and to no goods", async () => {
  // Asks for one fresh number, as the editor does for a goods that has no barcode yet.
  const take = async () => ((await owner("/goods/createCode", { isOr: 1 })).info as { code: string }).code;
  const codes = [await take(), await take()];
  const { id } = await save({});
  // Three different values: the two numbers handed out and the id of goods saved after them, so a
  // number given as a barcode does not come back as an id.
  expect(new Set([...codes, String(id)]).size).toBe(3);
  // Occupies the barcode that would come from padding the first goods' id to eight digits, which
  // makes the filling below look for another.
  const other = await save({ code: String(id).padStart(8, "0") });
  expect(await owner("/goods/batchCode", { len: 8, isKeep: 1 })).toMatchObject({ state: "success" });
  const codeOf = (goods: number) => server.db.get<{ code: string }>("SELECT code FROM goods WHERE id = ?", goods)?.code;
  // The barcode filled in may be neither id in padded form: one is already in use, and the other
  // would also name a goods.
  expect([String(id), String(other.id)].map((own) => own.padStart(8, "0"))).not.toContain(codeOf(id));
});

test("a thousand items in four units are saved at once; new goods warn at the company's quantity", async () => {
  saveSettings(server.db, { room_threshold: "12" });
  // 40 sizes and 25 colours, created straight in the table, give 1000 items once they are crossed.
  const values = ["鞋码", "鞋面颜色"].map((name) =>
    Array.from({ length: name === "鞋码" ? 40 : 25 }, (_, at) =>
      server.db.insert("attr", { pid: idOf("attribute", name), name: `${name}${at}` }),
    ),
  );
  // The thirteen price columns: buying, selling, retail and the ten grades.
  const priced = Object.fromEntries(
    ["buy", "sell", "retail", ...Array.from({ length: 10 }, (_, at) => `p${at + 1}`)].map((name) => [name, "1234.56"]),
  );
  const attr = values[0]!.flatMap((a) =>
    values[1]!.map((b) => ({ nod: `${a}_${b}`, name: `鞋码${a}|鞋面颜色${b}`, ...priced, code: "", enable: 1 })),
  );
  const units = ["箱", "袋", "盒"].map((name) => idOf("unit", name));
  // Three units beside the base, with ratios 2, 3 and 4 at indexes 1, 2 and 3, and a full set of
  // item prices for each.
  const { reply, id } = await save({
    attr,
    defPrice: 1,
    open_multi_unit: 1,
    unit: idOf("unit", "双"),
    multi_unit_info: units.map((unit, at) => ({ id: unit, nums: at + 2 })),
    multi_price_info: units.map((unit, at) => attr.map((entry) => ({ ...entry, index: String(at + 1), unit }))),
  });
  expect(reply).toMatchObject({ state: "success" });
  // 1000 items × 4 units, the base unit included, make 4000 rows; a lost or doubled row shows
  // here.
  expect(server.db.get("SELECT count(*) AS rows FROM goods_price WHERE goods = ?", id)).toEqual({ rows: 4000 });
  // No stocktip was posted, so the goods takes the company's threshold set at the start.
  expect(server.db.get("SELECT stocktip FROM goods WHERE id = ?", id)).toEqual({ stocktip: "12" });
  saveSettings(server.db, { room_threshold: "0" });
});

test("the last price comes before the grade's, the grade's before the column", async () => {
  const { post, add, customer, supplier, unit: base } = trader(server.db, owner);
  const carton = idOf("unit", "箱");
  // Three prices that differ by column, 10 for sale, 13 at retail and 9 for the first grade, so
  // that a result tells where it came from. The carton has a barcode but no price.
  const { id } = await save({
    buy: 5,
    sell: 10,
    retail: 13,
    p1: 9,
    code: "PRICED",
    unit: base,
    open_multi_unit: 1,
    multi_unit_info: [{ id: carton, nums: "12" }],
    multi_price_info: [{ index: 1, unit: carton, code: "PRICED12" }],
  });
  const asked = { person: customer };
  const sold = (code: string, fields: Row = asked) => scan(code, fields);
  expect(await sold("PRICED")).toMatchObject({ price: "10" });
  // This grade is a discount: the price stays at 10 and 95 per cent of it, 9.5, comes beside it.
  server.db.update("customer", customer, { grade: idOf("customer_grade", "会员九五折") });
  expect(await sold("PRICED")).toMatchObject({ price: "10", discount: "95", discountPrice: "9.5" });
  // This grade has a price column instead, so p1 replaces the price itself; the carton follows
  // with 12 × 9 = 108.
  server.db.update("customer", customer, { grade: idOf("customer_grade", "一级批发") });
  expect(await sold("PRICED")).toMatchObject({ price: "9" });
  expect(await sold("PRICED12")).toMatchObject({ price: "108", unit: carton, unitName: "箱" });

  await post("purchase", [{ goods: id, nums: 50, price: 4, unit: base }]);
  await post("sale", [{ goods: id, nums: 2, price: 8.5, unit: base }]);
  // A line given away, with discountprice 0. It is the latest sale, yet the last price must remain
  // the 8.5 of the sale before.
  await post("sale", [{ goods: id, nums: 1, price: 8, discountprice: 0, unit: base }]);
  expect(await sold("PRICED")).toMatchObject({ price: "8.5" });
  // The remembered price of a piece carries over to the carton: 12 × 8.5 = 102.
  expect(await sold("PRICED12")).toMatchObject({ price: "102" });
  // A purchase asks the supplier's side, where the last price is the 4 paid above, not the 5 of
  // the column.
  expect(await sold("PRICED", { type: 1, person: supplier })).toMatchObject({ price: "4" });
  const [row] = await rows({ getType: "choose", keyword: "PRICED", chooseType: 4, person: customer });
  expect(row).toMatchObject({ theLastPrice: "8.5", isLastPrice: 1, lastPriceDay: "2026-03-05", gradePrice: "9" });
  const other = add("customer");
  // Another customer buys by the carton only, so the price of a piece has to be worked out: 100 /
  // 12 is 8.33 after rounding. It also shows that last prices are kept by customer.
  await post("sale", [{ goods: id, nums: 1, price: 100, unit: carton }], { customer: other });
  expect(await sold("PRICED", { person: other })).toMatchObject({ price: "8.33" });
  // Retail knows no last price.
  server.db.update("customer", customer, { grade: null });
  // Retail is recognised in two ways, by type 6 and by the sale type ls, and both have to lead to
  // the column's 13 despite the sales at 8.5.
  expect(await sold("PRICED", { type: 6, person: customer })).toMatchObject({ price: "13" });
  expect(await sold("PRICED", { type: 4, saleType: "ls", person: customer })).toMatchObject({ price: "13" });

  saveSettings(server.db, { open_price_mem: "0", unit_max: "1" });
  // With remembered prices off and the largest unit preferred, the barcode of the piece opens the
  // carton at 12 × 10 = 120. The grade was taken away above, so the plain selling price counts.
  expect(await sold("PRICED")).toMatchObject({ price: "120", unit: carton });
  saveSettings(server.db, { open_price_mem: "1", unit_max: "0" });
});

type InUnit = "bottle" | "carton";
/**
 * One earlier bill line: what was done, in which unit and at which price. Without a priceType it
 * counts as 1, wholesale; 2 is retail.
 */
type Dealt = [kind: "sale" | "purchase", unit: InUnit, price: number, priceType?: 1 | 2];
const sold = (unit: InUnit, price: number): Dealt => ["sale", unit, price];
const soldAtRetail = (unit: InUnit, price: number): Dealt => ["sale", unit, price, 2];
const bought = (unit: InUnit, price: number): Dealt => ["purchase", unit, price];
/**
 * How each kind of bill introduces itself. The two returns share type 5 and differ in the sale
 * type alone.
 */
const asksFor = {
  sale: { type: 4, saleType: "xs" },
  purchase: { type: 1, saleType: "" },
  wholesaleReturn: { type: 5, saleType: "xs" },
  retailReturn: { type: 5, saleType: "ls" },
};
/** Bottles are listed at 2.00 and at retail at 3.00, cartons of 24 at a price of their own, or at none. */
test.each<[what: string, carton: string, Dealt[], keyof typeof asksFor, InUnit, last: string]>([
  ["bottles tell no price of a cheaper carton", "40", [sold("bottle", 1.9)], "sale", "carton", ""],
  ["a cheaper carton tells no price of its bottles", "40", [sold("carton", 34)], "sale", "bottle", ""],
  ["nor does it when they are bought", "40", [bought("carton", 34)], "purchase", "bottle", ""],
  ["the carton's own last price stays", "40", [sold("carton", 34), sold("bottle", 1.9)], "sale", "carton", "34"],
  [
    "the bottle's is found behind the carton's",
    "40",
    [sold("bottle", 1.9), sold("carton", 34)],
    "sale",
    "bottle",
    "1.9",
  ],
  ["a carton at the price of its bottles", "48", [sold("bottle", 1.9)], "sale", "carton", "45.6"],
  ["a carton without a price of its own", "0", [sold("carton", 36)], "sale", "bottle", "1.5"],
  ["retail makes no last price", "0", [sold("bottle", 1.9), soldAtRetail("bottle", 2.8)], "sale", "bottle", "1.9"],
  ["a wholesale return knows no retail price", "0", [soldAtRetail("bottle", 2.8)], "wholesaleReturn", "bottle", ""],
  [
    "a retail return gives back what was paid at retail",
    "0",
    [soldAtRetail("bottle", 2.8), sold("bottle", 1.9)],
    "retailReturn",
    "bottle",
    "2.8",
  ],
])("the last price of another unit, or of retail: %s", async (_, price, deals, asked, unit, last) => {
  const { post, goods: make, add, customer, supplier, unit: bottle } = trader(server.db, owner);
  // 24 bottles at 2 come to 48, which is the figure that the carton's price in the table is
  // measured against. At 48, or without a price, the units follow each other: 24 × 1.9 = 45.6 and
  // 36 / 24 = 1.5. At 40 the carton is priced on its own, and neither unit may tell a last price
  // of the other.
  const goods = make({ buy: "2", sell: "2", retail: "3", open_multi_unit: 1 });
  const units = { bottle, carton: add("unit") };
  server.db.insert("goods_unit", { goods, slot: 1, unit: units.carton, ratio: "24" });
  // The same figure serves as buying and selling price, so one table covers sales and purchases.
  server.db.insert("goods_price", { goods, slot: 1, item: "", buy: price, sell: price });
  // Posted one after another in the order of the table, so the last entry is the latest deal.
  for (const [kind, dealt, paid, priceType = 1] of deals) {
    await post(kind, [{ goods, nums: 1, price: paid, unit: units[dealt] }], { priceType });
  }
  // Last prices belong to a partner: purchases are asked for the supplier, sales and returns for
  // the customer.
  const person = asked === "purchase" ? supplier : customer;
  const query = { goodsId: goods, unit: units[unit], person, ...asksFor[asked] };
  const { info } = await owner("/goods/getAllReference", query);
  // An empty expectation means that no last price is found, and the flag has to say so too.
  expect(info).toMatchObject({ isLastPrice: last ? 1 : 0, choosePrice: last });
});

test("goods that come in on a bill without taxes cost their buying price without", async () => {
  // Prices include a tax of 13 per cent, so a buying price of 11.3 holds 10 without it.
  const taxes = { purchase_tax_open: "1", purchase_tax_price_open: "1", purchase_tax_rate: "13" };
  saveSettings(server.db, taxes);
  const { id } = await save({ buy: 11.3, sell: 20, retail: 30, code: "TAXED" });
  // Collects the buying price from four places, the scanner, the short and the full reference and
  // the chooser, which must agree for one type of bill.
  const buyFor = async (type: number) => {
    const { simple } = (await owner("/goods/getReference", { type, id })).info as { simple: Row };
    const all = (await owner("/goods/getAllReference", { type, goodsId: id })).info as Row;
    const [row] = await rows({ getType: "choose", chooseType: type, keyword: "TAXED" });
    return [((await scan("TAXED", { type })) as Row).price, simple.buy, all.buy, row!.buy];
  };
  const found = [await buyFor(10), await buyFor(1)];
  // Switched back before the comparison, so that a failure there does not leave taxes on for the
  // tests that follow.
  saveSettings(server.db, { purchase_tax_open: "0", purchase_tax_price_open: "0" });
  // Type 10 asks without taxes, 11.3 / 1.13 = 10, and type 1 gets the stored 11.3.
  expect(found).toEqual([Array(4).fill("10"), Array(4).fill("11.3")]);
});

test("a serial number is found where it lies, and after its sale by a return only", async () => {
  const { post, goods: make, warehouse, unit } = trader(server.db, owner);
  const goods = make();
  // Entered below the level of the calls, because this is where serial numbers can be given along
  // with an opening.
  enterOpeningStock(server.db, goods, [{ warehouse, nums: 2, price: 5, serials: ["SN-1", "SN-2"] }]);
  expect(await scan("SN-1")).toMatchObject({ method: "toSetSerial", code: "SN-1", wareInfo: { id: warehouse } });
  // Serial numbers are asked for by the full place: goods, warehouse, item and batch, the last two
  // empty for plain goods.
  const line = { goods, warehouse, attr: "", batch: "" };
  const codes = async (fields: Row) =>
    ((await owner("/serial/lists", { ...line, ...fields })).info as Row[]).map(({ code }) => code);
  expect(await codes({ type: 0 })).toEqual(["SN-1", "SN-2"]);

  const sale = await post("sale", [{ goods, nums: 1, price: 9, unit, serial: "SN-1" }]);
  expect(sale.reply).toMatchObject({ state: "success" });
  expect(await codes({ type: 0 })).toEqual(["SN-2"]);
  // A bill opened again names the number it already holds, which must stay on offer to it although
  // it is no longer in stock.
  expect(await codes({ type: 0, serial: "SN-1" })).toEqual(["SN-1", "SN-2"]);
  expect(await codes({ type: 1 })).toEqual(["SN-1"]);
  // The number has left the stock, so a second sale may not find it, while type 5, a return, has
  // to.
  expect(await owner("/goods/getByCode", { type: 4, code: "SN-1" })).toMatchObject({ state: "error" });
  expect(await scan("SN-1", { type: 5 })).toMatchObject({ method: "toSetSerial" });
  // Asks for the one number as something lying in stock, type 0, and as something sold, type 1;
  // after the sale only the second may succeed.
  const check = (type: number) => owner("/serial/getInfo", { ...line, type, code: "SN-1" });
  expect([(await check(0)).state, (await check(1)).state]).toEqual(["error", "success"]);
  expect((await owner("/serial/lists", { getType: "lists", type: 2, code: "SN-" })).info).toMatchObject([
    { code: "SN-1", status: "已销售", warehouseInfo: { name: expect.any(String) } },
  ]);
});

test("a serial number that two goods have is said to be theirs, on every bill that takes it and in a count", async () => {
  // The same serial number for two goods is allowed when it comes in, so the doubt has to be
  // raised at the scan.
  const { post, goods: make, warehouse } = trader(server.db, owner);
  const both = [make(), make()];
  const twice = (nums: number) => both.map((goods) => ({ goods, nums, price: 5, serial: "TWIN" }));
  const told = async (type: number) => (await owner("/goods/getByCode", { type, code: "TWIN" })).info;
  await post("purchase", twice(1));
  // These have to be asked while both pieces still lie in stock, hence before the sale; the return
  // is asked after it.
  const lying = await Promise.all([3, 4, 6, 11].map(told));
  const counted = (await owner("/goods/pdByCode", { warehouse, code: "TWIN" })).info;
  await post("sale", twice(1));
  const sold = await told(5);
  // Four types of bill, the count and the return give six times the same message, none of them
  // silently picking one goods.
  expect([...lying, counted, sold]).toEqual(Array(6).fill("该串码对应多个商品，请从选择商品进入"));
});

test("a keyword finds goods by initials, specification and every barcode, stopped ones apart", async () => {
  const found = async (keyword: string, fields: Row = {}) =>
    (await rows({ keyword, ...fields })).map(({ name }) => name);
  const bowl = await demo("白瓷坊釉下彩饭碗");
  // The barcode of the unit in slot 2, which the goods' own record does not hold, so the search
  // has to look through the barcodes too.
  const carton = server.db.get<{ code: string }>("SELECT code FROM barcode WHERE goods = ? AND slot = 2", bowl.id!)!;
  for (const keyword of ["bcfyxc", "4.5英寸", carton.code, String(bowl.number)]) {
    expect(await found(keyword)).toContain(bowl.name);
  }
  // State 1 stops the goods. Its barcode then finds nothing in the usual list and turns up when
  // stopped goods are asked for.
  await owner("/goods/changeState", { id: bowl.id!, state: 1 });
  expect(await found(carton.code)).toEqual([]);
  expect(await found(carton.code, { productstate: 1 })).toEqual([bowl.name]);
  // The goods belongs to the shared demo data and has to be active again for later tests.
  await owner("/goods/changeState", { id: bowl.id!, state: 0 });
  expect(await found("", { class: idOf("goods_class", "水具杯壶"), unit: idOf("unit", "箱") })).toHaveLength(2);
});

test("prices are hidden in the list of goods, not where somebody makes lines of them", async () => {
  // Somebody who may make purchases and sales: the prices are needed on the lines of these bills,
  // which is why the chooser tells them while the list puts 0.00 in their place.
  const { call } = await server.hire(["purchase_price", "sale_price", "purchase_add", "sale_add"]);
  const row = async (getType: string) =>
    ((await call("/goods/lists", { name: "云柔原木抽纸", getType })).info as Row[])[0];
  expect(await row("lists")).toMatchObject({ buy: "0.00", sell: "0.00", retail: "0.00" });
  expect(await row("choose")).toMatchObject({ buy: "26.5", sell: "32.8", retail: "39.9" });
});

test("missing numbers are given out, others are kept", async () => {
  const { id } = await save({ number: "" });
  const kept = await demo("云柔原木抽纸");
  // Keeping is asked for, so the empty number is filled with six digits and the demo goods retains
  // its own.
  expect(await owner("/goods/batchNumber", { len: 6, isKeep: 1 })).toMatchObject({ state: "success" });
  expect(await load(id)).toMatchObject({ number: expect.stringMatching(/^\d{6}$/) });
  expect((await demo("云柔原木抽纸")).number).toBe(kept.number);
  // One digit is too short, and without keeping the call would have replaced the barcodes; the
  // check after it shows that the refusal came before anything was written.
  expect(await owner("/goods/batchCode", { len: 1, isKeep: 0 })).toMatchObject({ state: "error" });
  expect((await demo("云柔原木抽纸")).code).toBe(kept.code);
});

test("a company's own line fields come with what the saved line holds", async () => {
  const { post, goods, unit } = trader(server.db, owner);
  // The field is defined for sales alone, which is what makes the purchase below answer with an
  // empty list.
  saveLineSettings(server.db, { custom: { sale: [{ name: "engraving", label: "刻字" }] } });
  const item = goods();
  await post("purchase", [{ goods: item, nums: 5, price: 4, unit }]);
  const { id } = await post("sale", [{ goods: item, nums: 1, price: 8, unit, engraving: "囍" }]);
  const { id: infoId } = server.db.get<{ id: number }>("SELECT id FROM bill_line WHERE bill = ?", id)!;
  const status = async (module: string, line: Row) => (await owner(`/${module}/getDataStatus`, line)).info;
  const field = { name: "engraving", label: "刻字" };
  expect(await status("sale", { classId: id, infoId })).toEqual({ has: 1, list: [{ ...field, val: "囍" }] });
  // A new line has no ids yet: the field still comes, so that it can be filled in, with an empty
  // value.
  expect(await status("sale", { classId: "", infoId: "" })).toEqual({ has: 1, list: [{ ...field, val: "" }] });
  expect(await status("purchase", {})).toEqual({ has: 0, list: [] });
});

test("the chooser builds the keys of items from their attributes, also after these were sorted anew", async () => {
  const [colour, size, scent] = ["颜色", "尺寸", "香型"].map((name) => idOf("attribute", name));
  // Two colours × two sizes × one scent give four items, with keys in the order colour, size,
  // scent.
  const keys = ["白色", "灰色"].flatMap((name) => ["小号", "大号"].map((other) => [name, other, "无香"]));
  const attr = keys.map((names) => ({ nod: names.map((name) => idOf("attr", name)).join("_"), name: names.join("|") }));
  const { name } = await save({ attr });
  // Turns the order of the attributes round after the keys were stored, so keys built in the new
  // order would match no item.
  await owner("/attribute/sort", { idStr: [scent, size, colour].join(",") });
  const row = await demo(name);
  // Scent has the same value in all four items, so it is not offered for choice but told apart,
  // which leaves two attributes to choose from.
  expect(row).toMatchObject({ isAttrChoose: 1, attrChooseType: "double", attrSameNameStr: "无香", attr_nums: 4 });
  const [first, second] = (row as unknown as { attrChoose: { options: { id: number }[] }[] }).attrChoose;
  // Joins keys as the chooser does: one option of each varying attribute, then the shared value.
  // The result has to be exactly the four stored keys.
  const built = first!.options.flatMap((a) => second!.options.map((b) => `${a.id}_${b.id}_${row.attrSameIdStr}`));
  expect(built.sort()).toEqual(attr.map(({ nod }) => nod).sort());
});
