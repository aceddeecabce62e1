import Big from "big.js";
import { placesOf } from "../../contract/sysCfg";
import { readSettings } from "../company";
import type { Db } from "../db/database";

/** Further places are cut, missing ones filled: 2 places make "127.00" of 127. */
export const withPlaces = (value: string | number, places: number) =>
  new Big(value || 0).round(places, Big.roundDown).toFixed(places);

/** How lists, reports and papers write amounts and quantities. */
export function writers(db: Db) {
  const { price_decimal_digits, num_decimal_digits } = readSettings(db);
  return {
    money: (value: string | number) => withPlaces(value, placesOf(price_decimal_digits)),
    quantity: (value: string | number) => withPlaces(value, placesOf(num_decimal_digits)),
  };
}
export type Writers = ReturnType<typeof writers>;
