import type { BillLine, LineCost } from "@contract/bills";

export const isGift = ({ zp }: BillLine) => zp === true || Number(zp) === 1;

/** All that tells what a line costs, to be put back to the cent. */
export function costOf(line: BillLine): LineCost {
  const { unit, unitName, nums, price, discount, discountprice, total, whole, preset } = line;
  const { tax_price, tax_discountprice, tax_given, tax_rate, tax, tax_total } = line;
  const taxes = { tax_price, tax_discountprice, tax_given, tax_rate, tax, tax_total };
  return { unit, unitName, nums, price, discount, discountprice, total, whole, preset, ...taxes };
}

/** What it costs, or would if it were no gift. One that came as a gift has no such price. */
export const paidCost = (line: BillLine): LineCost => (isGift(line) && line.beforeGift) || line;

/** The line leaves its unit: what it costs there is known when it comes back. */
export function rememberUnit(line: BillLine) {
  const cost = isGift(line) ? line.beforeGift : costOf(line);
  if (cost) line.inOtherUnits = { ...line.inOtherUnits, [line.unit]: cost };
}
