import Big from "big.js";
import { exact, round, type Decimal } from "../../contract/decimal";
import { placesOf } from "../../contract/sysCfg";
import { readSettings } from "../company";
import type { Db } from "../db/database";

/** Further places are cut, missing ones filled: 2 places make "127.00" of 127. */
const withPlaces = (value: string | number, places: number) =>
  new Big(value || 0).round(places, Big.roundDown).toFixed(places);

/** How lists, reports and papers write amounts and quantities. */
export function writers(db: Db) {
  const { price_decimal_digits, num_decimal_digits } = readSettings(db);
  const places = placesOf(price_decimal_digits);
  const quantity = (value: string | number) => withPlaces(value, placesOf(num_decimal_digits));
  return {
    money: (value: string | number) => withPlaces(value, places),
    /** The price of one, where so many came to an amount. Amounts are cut: only rounded it is the one they were sold at. */
    priceOf(amount: Decimal, nums: Decimal) {
      const price = exact(nums).eq(0) ? 0 : round(exact(amount).div(exact(nums)), places);
      return withPlaces(price, places);
    },
    quantity,
    /** How much a part is of its whole; nothing has no parts. */
    percent(part: Decimal, whole: Decimal) {
      const rate = exact(whole).eq(0) ? exact(0) : exact(part).div(exact(whole)).times(100);
      return `${quantity(rate.toFixed())}%`;
    },
  };
}
export type Writers = ReturnType<typeof writers>;
