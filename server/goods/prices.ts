import type { GradePrice } from "../../contract/replies/goods";
import { chooseTypes, isRetail, listedColumn, sideOf } from "../../contract/codes";
import { cut, exact, round } from "../../contract/decimal";
import { spot } from "../../contract/items";
import { priceNames, type PriceName } from "../../contract/prices";
import { each } from "../../contract/each";
import { placesOf } from "../../contract/sysCfg";
import { lastPrice } from "../books/prices";
import type { PriceShower } from "../calls/hiddenPrices";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { buyingCost } from "./buying";
import type { Prices, StoredGoods } from "./store";
import type { GoodsUnit } from "./units";

const noUnit: GoodsUnit = { id: 0, name: "", slot: 0, ratio: "1" };

/** The asked unit; an empty one is the base unit. */
export function unitIn({ units }: StoredGoods, unit: string | number | null | undefined): GoodsUnit {
  const found = Number(unit) ? units.find(({ id }) => id === Number(unit)) : (units[0] ?? noUnit);
  if (!found) throw new Refusal("商品没有此单位，请重新选择");
  return found;
}

function priceOf({ goods, items, prices }: StoredGoods, name: PriceName, unit: GoodsUnit, item: string): string {
  const at = (slot: number, key: string) => (slot || key ? prices.get(spot(slot, key))?.[name] : goods[name]) ?? "0";
  const priced = (key: string) => {
    const own = at(unit.slot, key);
    return unit.slot && own === "0" ? exact(at(0, key)).times(unit.ratio).toFixed() : own;
  };
  if (!goods.def_price || !items.length) return priced("");
  if (item) return priced(item);
  const set = items.map(({ nod }) => priced(nod)).filter((price) => price !== "0");
  return set.length ? set.reduce((least, price) => (exact(price).lt(least) ? price : least)) : "0";
}

/** What one `unit` costs. Of goods whose items have their own prices, without an item, the lowest. */
export const pricesOf = (stored: StoredGoods, unit: GoodsUnit, item = "") =>
  each(priceNames, (name) => priceOf(stored, name, unit, item));

/** `pricesOf` for lines of such a bill. Other goods that come in have no tax on their lines, so none in their price. */
export function dealPrices(db: Db, stored: StoredGoods, { chooseType }: Deal, unit: GoodsUnit, item: string): Prices {
  const prices = pricesOf(stored, unit, item);
  if (chooseType !== chooseTypes.otPurchase) return prices;
  const settings = readSettings(db);
  const buy = round(buyingCost(settings, prices.buy), placesOf(settings.price_decimal_digits));
  return { ...prices, buy: String(buy) };
}

export interface PartnerPrices {
  last?: { price: string; day: string };
  grade?: GradePrice;
}

/** What the bill is about, as the look-ups of goods tell it. */
export interface Deal {
  chooseType: number;
  saleType: string;
  person: number | null;
}

export const showGrade = (show: PriceShower, grade?: GradePrice): Partial<GradePrice> => ({
  ...grade,
  ...(grade && { gradePrice: show(grade.gradePrice, "sale") }),
  ...(grade?.gradePriceOr && { gradePriceOr: show(grade.gradePriceOr, "sale") }),
});

function gradePrice(db: Db, deal: Deal, prices: Prices): GradePrice | undefined {
  const grade = db.get<{ level: PriceName | null; percent: string | null }>(
    "SELECT level, percent FROM customer_grade WHERE id = (SELECT grade FROM customer WHERE id = ?)",
    deal.person,
  );
  if (grade?.level) return prices[grade.level] === "0" ? undefined : { gradePrice: prices[grade.level] };
  if (!grade?.percent) return undefined;
  const full = columnPrice(deal, prices);
  const places = placesOf(readSettings(db).price_decimal_digits);
  const part = cut(exact(full).times(grade.percent).div(100), places);
  return { gradePrice: String(part), gradePriceFill: "discount", gradePriceOr: full, gradeDiscount: grade.percent };
}

/**
 * The units whose list prices stand in the ratio of their quantities to that of `unit`: a carton that is cheaper than its
 * bottles tells no price of one. The larger one must cost as much as the smaller ones that it holds, rounded.
 */
function comparableUnits(db: Db, stored: StoredGoods, deal: Deal, unit: GoodsUnit, item: string): GoodsUnit[] {
  const column = listedColumn(deal.chooseType, deal.saleType);
  const places = placesOf(readSettings(db).price_decimal_digits);
  const priceIn = (one: GoodsUnit) => priceOf(stored, column, one, item);
  const others = stored.units.filter((other) => {
    if (other.id === unit.id) return false;
    const isOtherLarger = exact(other.ratio).gt(unit.ratio);
    const smaller = isOtherLarger ? unit : other;
    const larger = isOtherLarger ? other : unit;
    const converted = exact(priceIn(smaller)).times(larger.ratio).div(smaller.ratio);
    return round(converted, places) === round(priceIn(larger), places);
  });
  return [unit, ...others];
}

/** Prices that hold for one customer or supplier only. `item` "" is the only item where there is just one. */
export function partnerPrices(
  db: Db,
  stored: StoredGoods,
  deal: Deal,
  asked: { unit: GoodsUnit; item: string; prices: Prices },
): PartnerPrices {
  const { goods, items, units } = stored;
  const { unit, prices } = asked;
  const side = sideOf(deal.chooseType);
  if (!side || !deal.person) return {};
  const grade = side === "sale" ? gradePrice(db, deal, prices) : undefined;
  // Retail prices are the same for everybody; what comes back was paid for, and at retail it was a retail price.
  if (isRetail(deal) && deal.chooseType !== chooseTypes.reSale) return { grade };
  if (readSettings(db).open_price_mem !== "1") return { grade };
  const attr = asked.item || (items.length === 1 ? items[0]!.nod : "");
  const last = lastPrice(db, {
    side,
    priceType: isRetail(deal) ? 2 : 1,
    party: deal.person,
    goods: goods.id,
    attr,
    unit,
    comparable: comparableUnits(db, stored, deal, unit, attr),
    baseUnit: units[0]?.id ?? noUnit.id,
  });
  return { last, grade };
}

/** What a new line starts from, where its partner has no price of his own. */
export const columnPrice = ({ chooseType, saleType }: Deal, prices: Prices): string =>
  prices[listedColumn(chooseType, saleType)];
