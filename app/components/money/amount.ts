import { cut } from "@contract/decimal";
import { placesOf } from "@contract/sysCfg";
import { getSysField } from "@/trait/logic/global";

/** More places than an amount can be booked with: the goods editor works out a price level, such as 97% of 12.345. */
const isQuotient = (text: string) => /^-?\d+\.\d{5,}$/.test(text);

/**
 * The company's places, so that amounts line up under one another. Further ones that were agreed stay: nothing is
 * rounded. Only a quotient is cut, for its places tell nobody anything.
 */
export function withPlaces(value: string | number): string {
  const places = placesOf(getSysField("price_decimal_digits"));
  const text = isQuotient(String(value)) ? String(cut(value, places)) : String(value);
  const [, whole, rest = ""] = text.match(/^(-?\d+)(?:\.(\d*))?$/) ?? [];
  return whole ? `${whole}.${rest.padEnd(places, "0")}` : text;
}

/** "12846386" → 12 · 846 · 386 */
export const groupsOf = (digits: string): string[] => digits.match(/\d{1,3}(?=(\d{3})*$)/g) ?? [];

/** How many digits would take the room of this text: characters of a unit are wider. */
export const widthInDigits = (text: string): number => text.length + (text.match(/\p{Script=Han}/gu)?.length ?? 0);

const THIN_SPACE = "\u2009";
/** The same as plain text, for places that take no elements. */
export const amountText = (value: string | number) =>
  withPlaces(value).replace(/^(-?)(\d+)/, (_, sign: string, whole: string) => sign + groupsOf(whole).join(THIN_SPACE));
