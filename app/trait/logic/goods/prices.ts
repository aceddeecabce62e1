import type { AllReference, GradePrice, ItemReference, Reference } from "@contract/replies/goods";
import { listedColumn } from "@contract/codes";
import type { BillLine } from "@contract/bills";
import { isGiven } from "@contract/decimal";
import { isZero } from "../../accCalc";
import { attrKeyOf } from "./row";

type Value = string | number;

/** The price that a new line starts with. */
export interface StartPrice {
  price: Value;
  /** Without one the line keeps its own. */
  discount?: Value;
  /** Only where it was set by hand, and need not follow from the two. */
  discountprice?: Value;
  /** Set when the price is that of an earlier deal. */
  lastPriceDay?: string;
}

/** Which column counts: `chooseType` is that of the bill. */
interface PriceColumn {
  chooseType: number;
  saleType: string;
}

/** Prices of a goods or an item as they come, from its row or from a look-up. */
type Source = Partial<ItemReference>;

function gradeOf({
  gradePrice,
  gradePriceFill,
  gradePriceOr,
  gradeDiscount,
}: Partial<GradePrice>): StartPrice | undefined {
  if (!isGiven(gradePrice)) return undefined;
  if (gradePriceFill !== "discount") return { price: gradePrice!, discount: 100 };
  return { price: gradePriceOr ?? 0, discount: gradeDiscount ?? 100 };
}

const columnOf = ({ chooseType, saleType }: PriceColumn, source: Source): StartPrice => ({
  price: source[listedColumn(chooseType, saleType)] || 0,
});

/** Retail bills know the price from the list; all others ask for it. */
export const priceOfRow = (row: Source): StartPrice => gradeOf(row) ?? { price: row.retail ?? 0 };

/** What the partner paid last, else what his grade pays, else what the list says. */
const priceOfSimple = (column: PriceColumn, simple: Simple): StartPrice =>
  isZero(simple.last) ? (gradeOf(simple) ?? columnOf(column, simple)) : { price: simple.last, discount: 100 };
type Simple = Reference["simple"];

/** For a goods that is added with one tap. */
export function priceOfReference(column: PriceColumn, { list, simple }: Reference, row: Source): StartPrice {
  if (!list.length) return columnOf(column, row);
  const start = priceOfSimple(column, simple);
  return isZero(simple.last) ? start : { ...start, lastPriceDay: row.lastPriceDay };
}

const priceOfSource = (column: PriceColumn, source: ItemReference): StartPrice =>
  source.isLastPrice === 1
    ? { price: source.choosePrice, discount: 100, lastPriceDay: source.lastPriceDay }
    : (gradeOf(source) ?? columnOf(column, source));

/** For a goods that is opened in its drawer, and for each unit that is chosen there. */
export const priceOfAllReference = (column: PriceColumn, reply: AllReference) =>
  priceOfSource(column, reply.attrList.length === 1 ? reply.attrList[0]! : reply);

/** For one of several items; undefined when the answer does not know it. */
export function priceOfItem(
  column: PriceColumn,
  { attrList }: Pick<AllReference, "attrList">,
  key: Value,
): StartPrice | undefined {
  const own = attrList.find(({ nod }) => nod === String(key));
  return own && priceOfSource(column, own);
}

/** For a line whose unit is changed. */
export const priceOfUnit = ({ chooseType, saleType }: PriceColumn, simple: Simple) =>
  priceOfSimple({ chooseType, saleType: saleType || "xs" }, simple);

/** When the partner last dealt in the goods of a line; "" when he never did. */
export function lastPriceDayOf(reply: AllReference, line: BillLine): string {
  const items = reply.attrList;
  const own = items.find(({ nod }) => nod === String(attrKeyOf(line)));
  const source = line.subName && items.length ? (own ?? (items.length === 1 ? items[0] : undefined)) : reply;
  return source?.isLastPrice === 1 ? source.lastPriceDay : "";
}
