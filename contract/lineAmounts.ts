import { cut, exact, isGiven, type Numeric } from "./decimal";

export interface LineAmounts {
  total?: Numeric;
  tax?: Numeric;
  tax_total?: Numeric;
}

const seen = (amount: Numeric, places: number) => cut(exact(amount), places);

/**
 * What a line costs, at the company's places; its record may hold more. Whoever shows, adds up, stores or prints a line
 * takes this amount, so that lines come to the sum below them. With its tax where it has one.
 */
export const lineAmount = ({ total, tax_total }: LineAmounts, places: number, hasTax = true): number =>
  seen(hasTax && isGiven(tax_total) ? tax_total : total, places);

/** The same with its parts, as a line is stored. */
export const lineAmounts = ({ total, tax, tax_total }: LineAmounts, places: number) => ({
  total: seen(total, places),
  tax: isGiven(tax) ? seen(tax, places) : undefined,
  tax_total: isGiven(tax_total) ? seen(tax_total, places) : undefined,
});
