import { exact, round } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { ratioOf } from "../goods/units";

interface Asked {
  side: "sale" | "purchase";
  /** Customer or supplier. */
  party: number;
  goods: number;
  attr: string;
  unit: number | string | null | undefined;
}

/**
 * One unit's price after discount in the partner's last approved bill, converted when it was in another unit.
 * What cost nothing tells no price.
 */
export function lastPrice(
  db: Db,
  { side, party, goods, attr, unit }: Asked,
): { price: string; day: string } | undefined {
  const settings = readSettings(db);
  if (settings.open_price_mem !== "1") return undefined;
  const isWithTax = settings[side === "sale" ? "tax_price_open" : "purchase_tax_price_open"] === "1";
  const found = db.get<{ unit: number | null; price: string; nums: string; base: string; time: string }>(
    `SELECT line.unit, decimal(${isWithTax ? "coalesce(tax_discountprice, discountprice)" : "discountprice"}) AS price,
       nums, base, bill.time
     FROM bill_line line JOIN bill ON bill.id = line.bill
     WHERE line.goods = ? AND line.party = ? AND line.attr = ? AND kind = ? AND approved = 1 AND zp = 0 AND nums <> 0 AND discountprice <> 0
     ORDER BY line.unit IS ? DESC, bill.time DESC, bill.id DESC LIMIT 1`,
    goods,
    party,
    attr,
    side,
    Number(unit) || null,
  );
  if (!found) return undefined;
  const day = found.time.slice(0, 10);
  if (found.unit === (Number(unit) || null)) return { price: found.price, day };
  const inBase = exact(found.price).times(found.nums).div(found.base);
  const converted = round(inBase.times(ratioOf(db, goods, unit)), placesOf(settings.price_decimal_digits));
  return converted ? { price: String(converted), day } : undefined;
}
