import { exact, type Decimal } from "./decimal";
import { sumOf } from "./spread";

/** An amount as a form sends it, beside the one that its saved bill has. */
export interface Entered {
  value: Decimal;
  saved?: Decimal;
}

const isKept = ({ value, saved }: Entered) => saved !== undefined && exact(value).eq(exact(saved));

/**
 * The sum at the company's places, further ones dropped. What the saved bill has stays as it is: it may have been made
 * when there were more places.
 */
export function sumEntered(amounts: Entered[], places: number) {
  const kept = sumOf(amounts.filter(isKept).map(({ value }) => value));
  const typed = sumOf(amounts.filter((amount) => !isKept(amount)).map(({ value }) => value));
  return kept.plus(typed.round(places, 0));
}
