import { cut, exact, round, type Numeric } from "@contract/decimal";

export { add as accAdd, div as accDiv, mul as accMul, sub as accSub } from "@contract/decimal";

/** Cut to the places, or rounded. NaN for what is not a number. */
export const decimal = (value: Numeric, places = 2, rounding = false) =>
  rounding ? round(value, places) : cut(value, places);

/** Rounded with halves toward positive infinity: -2.5 becomes -2. */
export function roundTo(value: Numeric, places: number): number {
  const given = exact(value);
  const near = round(given, places);
  const isHalfBelow =
    given.lt(0) &&
    given
      .minus(exact(near))
      .times(2)
      .eq(exact(`1e-${places}`));
  return isHalfBelow ? round(exact(near).plus(exact(`1e-${places}`)), places) : near;
}

/** The rounded value as a text with exactly that many decimals. */
export function calcSamePc(value: Numeric, places: number): string {
  const shown = Number.isInteger(places) && places >= 1 && places <= 8 ? places : 2;
  return roundTo(value, shown).toFixed(shown);
}

/** Other than in sums, a text counts only as a whole: "12.5kg" is 0. */
export function getDigit(value: Numeric): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

export const isZero = (value: Numeric) => getDigit(value) === 0;
