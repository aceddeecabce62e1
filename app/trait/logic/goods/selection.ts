import type { GoodsRow } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";
import { add } from "@contract/decimal";
import { getDigit } from "../../accCalc";
import { newUuid, sumLines } from "../form/lines";
import { awaitPrice } from "../form/preset";
import { getTaxRate, isAttrOld } from "../global";
import { newLineFields, type LineFieldsCfg } from "./lineFields";
import type { StartPrice } from "./prices";
import { brandNameOf, getSigAttr, getSubName, unitNameOf } from "./row";

type Id = string | number;

/** undefined when the question failed. */
export type FindPrice = () => Promise<StartPrice | undefined>;

/** One line that was touched: the bill gets the very same record, so nothing has to be copied back and forth. */
export interface Choice {
  /** Ids of the chosen attribute values joined by "_", "" for goods that are not chosen by items. */
  id: string;
  line: BillLine;
  /** Day of the earlier deal that the price comes from. */
  lastPriceDay: string;
  /** What was typed is not overwritten by a price that arrives late. */
  isPriceTyped: boolean;
  /** The price that came last. */
  start?: StartPrice;
  /** Asks for the price, as long as no answer has come: such a line is not sold yet. */
  findPrice?: FindPrice;
}
interface ChosenGoods {
  goods: GoodsRow;
  choices: Choice[];
}
/** In the order in which goods were first touched. */
export type Selection = ChosenGoods[];

interface NewLine {
  /** Code of the bill. */
  code: string;
  warehouse: Id;
  warehouseDis: string;
  fields: LineFieldsCfg;
}
/** One of several forms of a goods, made up of the chosen attribute values. */
export interface GoodsItem {
  id: string;
  /** Names of the values, joined by a vertical bar. */
  attrStr: string;
}

/** The server's item whose key holds all parts of the id, in whatever order. */
function itemOf({ attrinfo }: GoodsRow, id: string) {
  if (isAttrOld()) return undefined;
  return attrinfo?.find(({ nod }) => {
    const parts = String(nod).split("_");
    return id.split("_").every((part) => parts.includes(part));
  });
}

/** The key by which the server knows an item. */
export const handleAttrPos = (goods: GoodsRow, id: string) =>
  itemOf(goods, id)?.nod ?? (goods.attrSameIdStr ? `${id}_${goods.attrSameIdStr}` : id);

function subNameOf(goods: GoodsRow, item?: GoodsItem) {
  const own = goods.attr_string || goods.subName || getSubName(goods);
  if (!item) return own;
  return itemOf(goods, item.id)?.name ?? [item.attrStr, own].filter(Boolean).join("|");
}

/** Quantity and price are still to come: such a line counts nowhere. */
export function newLine(
  goods: GoodsRow,
  { code, warehouse, warehouseDis, fields }: NewLine,
  item?: GoodsItem,
): BillLine {
  const line: BillLine = {
    uuid: newUuid(),
    goods: goods.id,
    attr: item ? handleAttrPos(goods, item.id) : -1,
    attrStr: item?.attrStr ?? "",
    ...(item ? {} : { attrId: getSigAttr(goods) }),
    name: goods.name,
    subName: subNameOf(goods, item),
    brandName: brandNameOf(goods),
    img: goods.img,
    imgBig: goods.imgBig || goods.img,
    number: goods.number,
    spec: goods.spec,
    location: goods.location,
    unit: goods.unit,
    unitName: unitNameOf(goods),
    unitinfo: goods.unitinfo,
    open_multi_unit: goods.open_multi_unit ?? 0,
    multi_unit_info: goods.multi_unit_info,
    quality_day: goods.quality_day ?? "",
    warehouse,
    warehouseDis,
    batch: "",
    product_time_str: "",
    serial: "",
    price: 0,
    discount: 100,
    discountprice: 0,
    nums: 0,
    total: 0,
    nums1: 0,
    tax_price: "",
    tax_rate: getTaxRate(code) || "",
    tax: "",
    tax_total: "",
    tax_discountprice: "",
    data: item ? "" : goods.data,
    is_package: item ? 0 : (goods.is_package ?? 0),
    ...newLineFields(fields),
  };
  awaitPrice(line);
  return line;
}

const isSame = (a: unknown, b: unknown) => String(a) === String(b);

export const findChoice = (selection: Selection, goods: Id, id = "") =>
  selection.find((chosen) => isSame(chosen.goods.id, goods))?.choices.find((choice) => choice.id === id);

export function addChoice(selection: Selection, goods: GoodsRow, choice: Choice) {
  const chosen = selection.find((entry) => isSame(entry.goods.id, goods.id));
  if (chosen) chosen.choices.push(choice);
  else selection.push({ goods, choices: [choice] });
}

export function removeChoice(selection: Selection, uuid: string) {
  for (const [index, { choices }] of selection.entries()) {
    const at = choices.findIndex(({ line }) => line.uuid === uuid);
    if (at < 0) continue;
    choices.splice(at, 1);
    if (!choices.length) selection.splice(index, 1);
    return;
  }
}

/** The lines that go to the bill: those without quantity, and below zero where that is not allowed, stay behind. */
export const getRet = (selection: Selection, isCanF: boolean): BillLine[] =>
  selection
    .flatMap(({ choices }) => choices.map(({ line }) => line))
    .filter(({ nums }) => (isCanF ? getDigit(nums) !== 0 : getDigit(nums) > 0));

/** Lines that would leave without an answer to what they cost. */
export const unpricedOf = (selection: Selection, isCanF: boolean): Choice[] => {
  const leaving = new Set(getRet(selection, isCanF));
  return selection
    .flatMap(({ choices }) => choices)
    .filter(({ line, findPrice, isPriceTyped }) => findPrice && !isPriceTyped && leaving.has(line));
};

/** What the foot of the chooser says. */
export const totalsOf = (code: string, lines: readonly BillLine[]) => ({
  totalType: lines.length,
  ...sumLines(code, lines),
});

/** How many of each goods are chosen, by its id as text. */
export const chosenNums = (selection: Selection) =>
  new Map(
    selection.map(({ goods, choices }) => [
      String(goods.id),
      choices.reduce((sum, { line }) => add(sum, line.nums), 0),
    ]),
  );
