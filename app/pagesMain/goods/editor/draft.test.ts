import { beforeEach, expect, test } from "vitest";
import { recount, spot } from "@contract/items";
import { takeAttributes, toggle, toggleAll } from "./attributes";
import { itemCodesText, makeCodes, numberItems } from "./codes";
import { noParts, setAt, valueAt, type Draft, type OpeningRow } from "./draft";
import { packGoods } from "./pack";
import {
  itemPricesText,
  setBasePrice,
  setItemPrice,
  setUnitPrice,
  takeItemPrices,
  takeLevels,
  type Values,
} from "./prices";
import { fillCost, followBuy, openingTotal, sumRow, takeItemStock, typeCost } from "./stock";
import { closedSlot, setupOf, takeUnits, unitFault, type UnitSlot } from "./units";

const box = { slot: 1, id: 2, name: "箱", nums: "12" };
const pallet = { slot: 2, id: 3, name: "板", nums: "480" };
const red = { id: "11", name: "红" };
const blue = { id: "12", name: "蓝" };
let draft: Draft;
beforeEach(() => {
  draft = {
    ...noParts(),
    openMultiUnit: true,
    units: [box],
    form: { unit: 1 },
    shown: { unit: "瓶" },
    levels: [{ pName: "p1", p_name: "一级", percent: "90" }],
  };
});
const sent = () => {
  const { attr, start_stock, multi_unit_info, multi_price_info, code_info } = packGoods(draft) as Record<
    string,
    unknown
  >;
  return Object.fromEntries(
    Object.entries({ attr, start_stock, multi_unit_info, multi_price_info, code_info }).map(([name, list]) => [
      name,
      JSON.parse(String(list)) as Record<string, unknown>[],
    ]),
  ) as Record<"attr" | "start_stock" | "multi_unit_info" | "multi_price_info" | "code_info", Record<string, unknown>[]>;
};

test("a price flows into units and levels; telling it again keeps what was typed there", () => {
  setBasePrice(draft, "buy", "2.5");
  setBasePrice(draft, "sell", "10");
  const all = () => [draft.form.p1, valueAt(draft, "buy", 1), valueAt(draft, "sell", 1), valueAt(draft, "p1", 1)];
  expect(all()).toEqual([9, 30, 120, 108]);
  draft.cells[spot(1)]!.p1 = "100";
  setBasePrice(draft, "sell", "10");
  expect(all()).toEqual([9, 30, 120, "100"]);
  setBasePrice(draft, "sell", "");
  expect(all()).toEqual([0, 30, 0, 0]);
  draft.units = [{ ...box, nums: "3" }];
  setBasePrice(draft, "retail", "3.3");
  expect(valueAt(draft, "retail", 1)).toBe(9.9);
});

test("the levels of a box follow its own wholesale price; one that is typed afterwards stays", () => {
  setBasePrice(draft, "sell", "10");
  setUnitPrice(draft, "sell", "115", 1);
  expect([draft.form.p1, valueAt(draft, "p1", 1)]).toEqual([9, 103.5]);
  setUnitPrice(draft, "p1", "100", 1);
  setUnitPrice(draft, "sell", "115", 1); // only touched
  setUnitPrice(draft, "retail", "150", 1);
  expect(valueAt(draft, "p1", 1)).toBe("100");
});

test("levels that arrive late follow the prices that were typed meanwhile", () => {
  const { levels } = draft;
  draft.levels = [];
  setBasePrice(draft, "sell", "10");
  setUnitPrice(draft, "sell", "115", 1);
  takeLevels(draft, levels);
  expect([draft.form.p1, valueAt(draft, "p1", 1)]).toEqual([9, 103.5]);
  draft.form.p1 = "8";
  takeLevels(draft, levels);
  expect(draft.form.p1).toBe("8");
});

test("prices and barcodes go with their unit, whatever slot it comes to", () => {
  draft.units = [box, pallet];
  draft.cells = { [spot(1)]: { sell: 120, code: "BOX" }, [spot(2)]: { sell: 4800, code: "PALLET" } };
  const setup = setupOf(draft);
  setup.slots[0] = closedSlot();
  takeUnits(draft, setup);
  expect(sent().multi_price_info).toMatchObject([{ index: 2, unit: 3, sell: 4800, code: "PALLET" }]);
  takeUnits(draft, setupOf(draft));
  expect(sent().multi_price_info).toMatchObject([{ index: 1, unit: 3, sell: 4800, code: "PALLET" }]);
  expect(sent().multi_unit_info).toEqual([{ id: 3, nums: "480" }]);
});

test("prices that were worked out from a wrong ratio follow the right one; a typed one stays", () => {
  Object.assign(draft, { units: [{ ...box, nums: "10" }, pallet], items: [red, blue] });
  setBasePrice(draft, "buy", "2.5");
  setBasePrice(draft, "sell", "10");
  draft.cells[spot(1)]!.sell = "95";
  const values: Values = {};
  for (const { id } of draft.items) setItemPrice(values, draft.units, id, "4");
  values[spot(1, blue.id)] = "38";
  takeItemPrices(draft, "retail", values);

  const setup = setupOf(draft);
  setup.slots[0]!.nums = "12";
  takeUnits(draft, setup);
  const inBoxes = (key: "buy" | "sell" | "p1" | "retail", item = "") => valueAt(draft, key, 1, item);
  expect([inBoxes("buy"), inBoxes("sell"), inBoxes("p1")]).toEqual([30, "95", 108]);
  expect([inBoxes("retail", red.id), inBoxes("retail", blue.id), inBoxes("retail")]).toEqual([48, "38", ""]);
  expect(valueAt(draft, "sell", 2)).toBe(4800);
});

const open = (id: string | number, nums = "12"): UnitSlot => ({ isOpen: true, id, name: "", nums });
test.each([
  ["", [], "请选择基本单位"],
  [1, [open("")], "请选择副单位1"],
  [1, [open(2, "")], "请输入副单位1与基本单位换算倍数"],
  [1, [open(1)], "副单位1与基本单位不可相同"],
  [1, [open(2), open(2)], "副单位2与副单位1不可相同"],
  [1, [open(2), open(3), open("3")], "副单位3与副单位2不可相同"],
  [1, [closedSlot(), open(2, "0")], undefined],
] as [string | number, UnitSlot[], string | undefined][])("units %# are answered with %s", (id, slots, fault) =>
  expect(unitFault({ isOn: true, base: { id, name: "" }, slots })).toBe(fault),
);

test("two attributes take several values, every other one", () => {
  const node = (id: number) =>
    recount({
      id,
      name: "",
      isChild: 1,
      isChildChecked: 0,
      childCheckedNums: 0,
      child: [1, 2].map((at) => ({ id: id * 10 + at, name: `${id}${at}`, checked: 0 })),
    });
  const tree = [node(1), node(2), node(3)];
  const refusal = "最多允许2个属性多选，其余属性仅可单选";
  expect([toggleAll(tree, tree[0]!), toggleAll(tree, tree[1]!), toggleAll(tree, tree[2]!)]).toEqual([
    undefined,
    undefined,
    refusal,
  ]);
  expect(tree.map(({ childCheckedNums }) => childCheckedNums)).toEqual([2, 2, 1]);
  toggle(tree, tree[0]!, tree[0]!.child[0]!);
  expect(toggle(tree, tree[2]!, tree[2]!.child[1]!)).toBeUndefined();
  takeAttributes(draft, tree, true);
  expect(draft.items).toHaveLength(4);
  Object.assign(draft, { defPrice: true, defCode: true });
  takeAttributes(draft, [], true);
  expect([draft.defPrice, draft.defCode]).toEqual([false, false]);
});

test("barcodes are made of the goods' number, and of the unit's or the item's behind it", () => {
  draft.units = [box, pallet];
  makeCodes(draft, 0, { code: 57 });
  expect([0, 1, 2].map((slot) => valueAt(draft, "code", slot))).toEqual(["00000057", "000057001", "000057002"]);
  makeCodes(draft, 2, { code: "7", codeLen: 13 });
  expect([0, 1, 2].map((slot) => valueAt(draft, "code", slot))).toEqual(["00000057", "000057001", "00000000007002"]);
  const values: Values = {};
  numberItems(values, "61", [red, blue], [pallet]);
  expect(values).toEqual({ "0 11": "61001", "0 12": "61002", "2 11": "61005", "2 12": "61006" });
});

test("items have their own prices; the levels follow the wholesale price", () => {
  Object.assign(draft, { items: [red, blue], defPrice: true });
  const values: Values = {};
  setItemPrice(values, draft.units, red.id, "8");
  setItemPrice(values, draft.units, blue.id, "12.5");
  values[spot(1, red.id)] = "90";
  takeItemPrices(draft, "sell", values);
  expect([itemPricesText(draft, "sell"), itemPricesText(draft, "p1"), itemPricesText(draft, "buy")]).toEqual([
    "8 ~ 12.5",
    "7.2 ~ 11.25",
    "",
  ]);
  expect(sent().attr).toMatchObject([
    { nod: "11", name: "红", buy: 0, sell: 8, p1: 7.2, code: "", enable: 1 },
    { nod: "12", sell: 12.5 },
  ]);
  expect(sent().multi_price_info).toMatchObject([
    [
      { index: "1", nod: "11", unit: 2, sell: "90", p1: 81, buy: "" },
      { index: "1", nod: "12", unit: 2, sell: 150, p1: 135 },
    ],
  ]);
});

test.each([
  [false, false, []],
  [true, true, []],
  [true, false, [{ index: 1, code: "BOX" }]],
  [false, true, [{ index: "1", nod: "11", code: "BOX-RED" }]],
])("barcodes of units travel alone where only prices or codes differ by item: %s %s", (defPrice, defCode, codes) => {
  const cells = { [spot(1)]: { code: "BOX" }, [spot(1, "11")]: { code: "BOX-RED" }, [spot(0, "11")]: { code: "RED" } };
  Object.assign(draft, { items: [red], defPrice, defCode, cells });
  expect(sent().code_info).toEqual(codes);
  expect(itemCodesText(draft)).toBe("RED等");
});

const places = (value: number) => Math.trunc(value * 100) / 100;
const row = (values: Partial<OpeningRow> = {}): OpeningRow => ({
  id: 1,
  name: "总仓",
  nums: "",
  price: "",
  money: "",
  ...values,
});

test("opening stock costs what the goods is bought at, unless told otherwise", () => {
  const filled = row({ nums: "10" });
  fillCost(filled, "2.5");
  sumRow(filled, places);
  expect(filled).toMatchObject({ price: "2.5", money: 25 });
  const cut = row({ nums: "3", price: "0.333" });
  sumRow(cut, places);
  expect(cut.money).toBe(0.99);
  draft.stock = [row({ nums: 5 }), row({ nums: "2.5" })];
  expect(openingTotal(draft, places)).toBe(7.5);
});

test("a cost that filled itself in goes with the purchase price; a typed one stays", () => {
  draft.form.buy = "25";
  draft.stock = [row({ nums: "24" }), row({ id: 2, nums: "1" })];
  for (const each of draft.stock) fillCost(each, "25");
  typeCost(draft.stock[0]!, "25"); // only touched
  typeCost(draft.stock[1]!, "3");
  draft.form.buy = "2.5";
  followBuy(draft, places);
  expect(draft.stock).toMatchObject([{ price: "2.5", money: 60 }, { price: "3" }]);

  Object.assign(draft, { items: [red, blue], stock: [row()] });
  takeItemStock(draft, 1, "nums", { [spot(0, red.id)]: "2", [spot(0, blue.id)]: "2" });
  takeItemStock(draft, 1, "price", { [spot(0, red.id)]: "2.5", [spot(0, blue.id)]: "7" });
  draft.form.buy = "3";
  followBuy(draft, places);
  expect(draft.stock[0]).toMatchObject({ price: "3 ~ 7", money: 20 });
  draft.defPrice = true;
  setAt(draft, "buy", 4, 0, red.id);
  followBuy(draft, places);
  expect(draft.stock[0]).toMatchObject({ price: "4 ~ 7", money: 22 });
});

test("items add up to their warehouse, which keeps the sums when they are gone", () => {
  Object.assign(draft, { items: [red, blue], stock: [row()] });
  draft.form.buy = "6";
  draft.itemStock = { "1 11": { price: "8" } };
  takeItemStock(draft, "1", "nums", { [spot(0, red.id)]: "5", [spot(0, blue.id)]: "3" });
  expect(draft.itemStock["1 12"]).toMatchObject({ nums: "3", price: "6" });
  takeItemStock(draft, "1", "price", { [spot(0, red.id)]: "8", [spot(0, blue.id)]: "12" });
  expect(draft.stock![0]).toMatchObject({ nums: 8, price: "8 ~ 12", money: 76 });
  expect(sent().start_stock).toMatchObject([
    { warehouse: 1, attr: "11", name: "红", nums: "5", price: "8", total: 40 },
    { attr: "12", total: 36 },
  ]);
  draft.items = [];
  sumRow(draft.stock![0]!, places);
  expect(sent().start_stock).toMatchObject([{ attr: -1, nums: 8, price: 9.5, total: 76 }]);
});

test("pieces that were confirmed by item count for a new goods once its stock screen was confirmed, too", () => {
  draft.items = [red];
  takeItemStock(draft, 1, "nums", { [spot(0, red.id)]: "7" });
  expect([openingTotal(draft, places), sent().start_stock]).toEqual(["", []]);
  draft.stock = [row()];
  expect([openingTotal(draft, places), sent().start_stock]).toMatchObject([7, [{ attr: "11", nums: "7" }]]);
});
