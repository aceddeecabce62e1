import { placesOf } from "@contract/sysCfg";
import { getSysField } from "@/trait/logic/global";

/** The company's places, so that amounts line up under one another. Further ones stay: nothing is rounded. */
export function withPlaces(value: string | number): string {
  const text = String(value);
  const [, whole, rest = ""] = text.match(/^(-?\d+)(?:\.(\d*))?$/) ?? [];
  return whole ? `${whole}.${rest.padEnd(placesOf(getSysField("price_decimal_digits")), "0")}` : text;
}

/** "12846386" → 12 · 846 · 386 */
export const groupsOf = (digits: string): string[] => digits.match(/\d{1,3}(?=(\d{3})*$)/g) ?? [];

const THIN_SPACE = "\u2009";
/** The same as plain text, for places that take no elements. */
export const amountText = (value: string | number) =>
  withPlaces(value).replace(/^(-?)(\d+)/, (_, sign: string, whole: string) => sign + groupsOf(whole).join(THIN_SPACE));
