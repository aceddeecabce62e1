import { exact, type Decimal } from "./decimal";

export const sumOf = (values: Decimal[]) =>
  values.reduce<ReturnType<typeof exact>>((sum, v) => sum.plus(exact(v)), exact(0));

/**
 * Divides a whole by weights into parts of so many places. They add up to it, the last one takes the rest.
 * All weights 0: the second ones count.
 */
export function spread(whole: Decimal, weights: Decimal[], places: number, otherwise: Decimal[] = []): string[] {
  if (weights.length === 1) return [exact(whole).toFixed()];
  const all = sumOf(weights);
  if (all.eq(0))
    return otherwise.length
      ? spread(whole, otherwise, places)
      : weights.map((_, index) => (index ? "0" : exact(whole).toFixed()));
  let reached = exact(0);
  let given = exact(0);
  return weights.map((weight) => {
    reached = reached.plus(exact(weight));
    const share = reached.eq(all) ? exact(whole) : exact(whole).times(reached).div(all).round(places);
    const part = share.minus(given);
    given = share;
    return part.toFixed();
  });
}
