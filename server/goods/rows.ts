/*
 * Builds the row in which a goods is shown in lists, choosers and recognised orders, with helpers
 * for units and pictures that scanning uses too. `goodsRow` settles the unit first, then the
 * prices in it, then adds up the stock that the caller may know of. Stock is summed in pieces of
 * the base unit and divided by the unit's ratio for display only. Quantities travel as text and
 * are reckoned with `exact`, to keep them free of floating point errors.
 */
import { lineTells, sideOf } from "../../contract/codes";
import type { GoodsRow, UnitEntry } from "../../contract/replies/goods";
import { thumbOf } from "../../contract/picture";
import { cut, exact } from "../../contract/decimal";
import { isOn, placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { joined, type Condition } from "../calls/lists";
import { stockSeen } from "../calls/grants";
import type { PriceShower } from "../calls/hiddenPrices";
import { readSettings, type Settings } from "../company";
import type { Db } from "../db/database";
import { named } from "../records/names";
import { itemChoice } from "./attributes";
import { dealPrices, partnerPrices, showGrade, unitIn, type Deal } from "./prices";
import { codeShown, findGoods, type StoredGoods } from "./store";
import type { GoodsUnit } from "./units";

/** Shortened like every quantity, but without filling zeros. */
export const quantityOf = (settings: Settings, value: string, ratio = "1") =>
  String(cut(exact(value).div(ratio), placesOf(settings.num_decimal_digits)));

export function picturesOf(imgs: string) {
  // Splitting empty text gives one empty entry, which the filter takes out, so a goods without
  // pictures has an empty list. The first picture is the one shown alone.
  const imgArr = imgs.split(",").filter(Boolean);
  return { img: thumbOf(imgArr[0] ?? ""), imgBig: imgArr[0] ?? "", imgArr };
}

/**
 * Sorts a copy. The stored order has to stay, because `units[0]` is read as the base unit
 * elsewhere.
 */
export const bySize = (units: GoodsUnit[]) => units.toSorted((a, b) => exact(a.ratio).cmp(b.ratio));

/** The units as they are offered, the largest last; none while the goods has only one. */
export function unitChoice({ goods, units }: StoredGoods): UnitEntry[] {
  const base = units[0]?.name ?? "";
  if (!goods.open_multi_unit) return [];
  // `index` follows the size, not the stored order. A 箱 of 12 over the base 瓶 reads "箱(1箱 = 12瓶)",
  // while a unit with slot 0 keeps its bare name; `nameOr` is bare in both cases.
  return bySize(units).map(({ id, name, slot, ratio }, index) => ({
    id,
    name: slot ? `${name}(1${name} = ${ratio}${base})` : name,
    nameOr: name,
    nums: ratio,
    index,
    is_new: 0,
  }));
}

/** "2 箱 / 3 瓶" */
export function inWords(units: GoodsUnit[], pieces: string): string {
  // Works without the sign, which is put back at the end, so that rounding down means the same for
  // stock below zero.
  let rest = exact(pieces).abs();
  const parts = bySize(units)
    .toReversed()
    .flatMap(({ name, ratio }) => {
      // Takes as many whole units as fit, from the largest down. With 27 pieces and a 箱 of 12, 27
      // / 12 gives 2, the rest is 27 - 24 = 3, and the 瓶 of 1 takes those 3. What is less than the
      // smallest unit is not told.
      const count = rest.div(ratio).round(0, 0);
      rest = rest.minus(count.times(ratio));
      return count.gt(0) ? [`${count.toFixed()} ${name}`] : [];
    });
  // One sign stands before the whole: -27 becomes "-2 箱 / 3 瓶". Without parts there is no sign
  // either, so zero gives empty text.
  return (pieces.startsWith("-") && parts.length ? "-" : "") + parts.join(" / ");
}

/** What the company has switched on, and the goods has had. */
export function trackingOf(db: Db, settings: Settings, goods: number) {
  // `from` becomes part of the SQL, so pass it fixed text with exactly one placeholder, which
  // takes the goods. Where a setting is off, the query is not run at all.
  const has = (from: string) => Number(!!db.get(`SELECT 1 FROM ${from} LIMIT 1`, goods));
  return {
    isBatchHas: isOn(settings.enable_batch) ? has("stock WHERE goods = ? AND batch <> ''") : 0,
    isSnHas: isOn(settings.enable_serial) ? has("book_serial WHERE goods = ?") : 0,
    isPtHas: isOn(settings.enable_quality) ? has("stock WHERE goods = ? AND product_time <> ''") : 0,
  };
}

function startsLargest(settings: Settings, chooseType: number) {
  // Sales and purchases have a setting each. Other kinds of deal do not start with the largest
  // unit.
  const side = sideOf(chooseType);
  if (side === "sale") return isOn(settings.unit_max);
  return side === "purchase" && isOn(settings.unit_max_p);
}

/** The unit that lists and scanned codes start with. */
export function firstUnit(settings: Settings, stored: StoredGoods, chooseType: number): GoodsUnit {
  const isLargest = startsLargest(settings, chooseType) && stored.goods.open_multi_unit;
  // With ratios 1, 12 and 6 the last after sorting is 12. If the setting is off or the goods has a
  // single unit, the left side is falsy and `unitIn` decides.
  return (isLargest && bySize(stored.units).at(-1)) || unitIn(stored, "");
}

/** Which stock a row tells. */
export const stockAsked = ({ db, user, fields }: Call) => ({
  warehouse: idOf(fields, "warehouse"),
  seen: stockSeen(db, user),
});

interface RowAsked extends Deal {
  /** null: all together. */
  warehouse: number | null;
  /** Hides prices from who may not see them. */
  show: PriceShower;
  /** Leaves out stock that the caller may not know of. */
  seen: Condition;
  /** In place of the unit that lists start with. */
  unit?: number;
  /** One item alone, with its own prices and stock. */
  item?: string;
}

/** A goods as its list and the chooser show it. */
export function goodsRow(db: Db, id: number, asked: RowAsked, settings = readSettings(db)): GoodsRow {
  const stored = findGoods(db, id);
  const { goods, units, items } = stored;
  const { item = "", show } = asked;
  // An id of 0 counts as not asked for, just like a missing one.
  const unit = asked.unit ? unitIn(stored, asked.unit) : firstUnit(settings, stored, asked.chooseType);
  // The prices are worked out for this unit and item and then handed to `partnerPrices`, so unit,
  // prices and partner have to stay in this order.
  const prices = dealPrices(db, stored, asked, unit, item);
  const { last, grade } = partnerPrices(db, stored, asked, { unit, item, prices });
  // Conditions that are null, false or empty fall away: without a warehouse the stock of all those
  // the caller may know of is added up, and without an item that of all items.
  const { where, values } = joined([
    ["goods = ?", id],
    asked.warehouse !== null && ["warehouse = ?", asked.warehouse],
    item && ["attr = ?", item],
    asked.seen,
  ]);
  // A sum without GROUP BY gives one row even if no stock matches, which is why the result can be
  // taken as present. The sum itself is null then, and `ifnull` makes it 0.
  const { stock, stock1 } = db.get<{ stock: string; stock1: string }>(
    `SELECT decimal(ifnull(sum(amount), 0)) AS stock, decimal(ifnull(sum(nums1), 0)) AS stock1 FROM stock ${where}`,
    ...values,
  )!;
  const brand = named(db, "brand", goods.brand);
  const unitinfo = unit.id ? { id: unit.id, name: unit.name } : null;
  // `stock` is told in the chosen unit, `nums_lg` from the undivided sum: 30 pieces with a 箱 of 12
  // are 2.5 in the one, if the settings keep a decimal, and "2 箱 / 6 瓶" in the other.
  // `isLastPrice` tells that there is an earlier price even where `show` hides it.
  return {
    id,
    name: goods.name,
    spec: goods.spec,
    location: goods.location,
    data: goods.data,
    number: goods.number || "暂无",
    code: codeShown(stored, item || null),
    ...picturesOf(goods.imgs),
    is_package: goods.is_package,
    brandinfo: brand,
    brandName: brand?.name ?? "",
    brand_string: brand?.name ?? "",
    unit: unit.id || "",
    unitName: unit.name,
    unitinfo,
    unitinfoBase: units[0] ? { id: units[0].id, name: units[0].name } : null,
    open_multi_unit: goods.open_multi_unit,
    multi_unit_info: unitChoice(stored),
    buy: show(prices.buy, "cost"),
    sell: show(prices.sell, "sale"),
    retail: show(prices.retail, "sale"),
    theLastPrice: last ? show(last.price, lineTells(asked.chooseType)) : "",
    isLastPrice: last ? 1 : 0,
    lastPriceDay: last?.day ?? "",
    ...showGrade(show, grade),
    stock: quantityOf(settings, stock, unit.ratio),
    nums_lg: goods.open_multi_unit ? inWords(units, stock) : "",
    isLg: 0,
    isShowLg: goods.open_multi_unit,
    stock1: quantityOf(settings, stock1),
    isEnableNums1: Number(isOn(settings.enable_nums1)),
    ...itemChoice(db, id, items),
    ...trackingOf(db, settings, id),
    quality_day: goods.quality_day,
    productstate: goods.productstate,
  };
}
