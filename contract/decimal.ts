import Big from "big.js";

export type Numeric = number | string | null | undefined;
export type Decimal = Numeric | Big;

/** An entered 0 is a value; an emptied field is none. */
export const isGiven = (value: unknown) => value !== undefined && value !== null && value !== "";

/** Small quotients, too, keep the full precision of a number. */
const Exact = Big();
Exact.DP = 40;

/** A text counts by its leading number: "12.5kg" is 12.5, "1,200" is 1. undefined where there is none. */
function read(value: Decimal): Big | undefined {
  if (value instanceof Big) return value;
  const number = typeof value === "string" ? Number.parseFloat(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? new Exact(number) : undefined;
}

/** For calculations of several steps; what is not a number counts as 0. */
export const exact = (value: Decimal): Big => read(value) ?? new Exact(0);

export const add = (a: Decimal, b: Decimal) => exact(a).plus(exact(b)).toNumber();
export const sub = (a: Decimal, b: Decimal) => exact(a).minus(exact(b)).toNumber();
export const mul = (a: Decimal, b: Decimal) => exact(a).times(exact(b)).toNumber();

/** Divided by 0 as numbers are: an infinite value, or NaN for 0 / 0. NaN for what is not a number. */
export function div(a: Decimal, b: Decimal): number {
  const dividend = read(a);
  const divisor = read(b);
  if (!dividend || !divisor) return Number.NaN;
  return divisor.eq(0) ? dividend.toNumber() / 0 : dividend.div(divisor).toNumber();
}

function toPlaces(value: Decimal, places: number, mode: Big.RoundingMode): number {
  const whole = Math.min(Math.max(Math.trunc(places) || 0, 0), 20);
  return (read(value)?.round(whole, mode).toNumber() ?? Number.NaN) + 0; // makes -0 a plain 0
}

/** Drops further places, toward zero. NaN for what is not a number. */
export const cut = (value: Decimal, places: number) => toPlaces(value, places, Exact.roundDown);

/** Halves go away from zero. NaN for what is not a number. */
export const round = (value: Decimal, places: number) => toPlaces(value, places, Exact.roundHalfUp);
