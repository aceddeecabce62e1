import { exact, round } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import type { GoodsUnit } from "../goods/units";

interface Asked {
  side: "sale" | "purchase";
  /** 1: wholesale, 2: retail. Neither tells a price for the other. */
  priceType: 1 | 2;
  /** Customer or supplier. */
  party: number;
  goods: number;
  attr: string;
  unit: GoodsUnit;
  /** The units whose prices say something about this one, itself among them. */
  comparable: GoodsUnit[];
  /** What is stored without a unit was counted in this one. */
  baseUnit: number;
}

/**
 * One unit's price after discount in the partner's last approved bill, converted when it was in another unit.
 * What cost nothing tells no price.
 */
export function lastPrice(db: Db, asked: Asked): { price: string; day: string } | undefined {
  const { side, priceType, party, goods, attr, unit, comparable, baseUnit } = asked;
  const settings = readSettings(db);
  const isWithTax = settings[side === "sale" ? "tax_price_open" : "purchase_tax_price_open"] === "1";
  const found = db.get<{ dealt: number; price: string; nums: string; base: string; time: string }>(
    `SELECT ifnull(line.unit, ?) AS dealt,
       decimal(${isWithTax ? "coalesce(tax_discountprice, discountprice)" : "discountprice"}) AS price,
       nums, base, bill.time
     FROM bill_line line JOIN bill ON bill.id = line.bill
     WHERE line.goods = ? AND line.party = ? AND line.attr = ? AND kind = ? AND price_type = ? AND approved = 1
       AND zp = 0 AND nums <> 0 AND discountprice <> 0 AND dealt IN (SELECT value FROM json_each(?))
     ORDER BY dealt = ? DESC, bill.time DESC, bill.id DESC LIMIT 1`,
    baseUnit,
    goods,
    party,
    attr,
    side,
    priceType,
    JSON.stringify(comparable.map(({ id }) => id)),
    unit.id,
  );
  if (!found) return undefined;
  const day = found.time.slice(0, 10);
  if (found.dealt === unit.id) return { price: found.price, day };
  const inBase = exact(found.price).times(found.nums).div(found.base);
  const converted = round(inBase.times(unit.ratio), placesOf(settings.price_decimal_digits));
  return converted ? { price: String(converted), day } : undefined;
}
