import type { BillLine } from "@contract/bills";
import { isGiven } from "@contract/decimal";
import { accDiv, accMul, getDigit } from "../../accCalc";
import { codesOf } from "../form/lines";
import { decimalPrice, type WithUnits } from "../global";

const unitsOf = (line: BillLine) => (line as WithUnits).multi_unit_info ?? [];
const findUnit = (line: BillLine, unit: BillLine["unit"]) =>
  unitsOf(line).find(({ id }) => String(id) === String(unit));
/** How many pieces one unit of the goods holds. */
const sizeOf = (line: BillLine, unit: BillLine["unit"]) => getDigit(findUnit(line, unit)?.nums) || 1;

/** Ten numbered pieces are a carton of ten, eleven are none. */
export const fillsUnit = (line: BillLine, unit = line.unit) => codesOf(line).length % sizeOf(line, unit) === 0;

const prices = ["price", "discountprice", "tax_price", "tax_discountprice"] as const;

/**
 * Counts a line in another unit, each at its share of the price; what it costs as a whole stays. `free` are the prices
 * of a gift, once it is none any more. false where nobody knows how much one of the units holds.
 */
export function takeUnit(line: BillLine, unit: BillLine["unit"], free?: Partial<BillLine>): boolean {
  const from = findUnit(line, line.unit);
  const to = findUnit(line, unit);
  if (!from || !to) return false;
  function reprice(of: Partial<BillLine>) {
    for (const name of prices) {
      if (isGiven(of[name])) of[name] = decimalPrice(accDiv(accMul(of[name], to!.nums), from!.nums));
    }
  }
  reprice(line);
  if (free) reprice(free);
  const { whole } = line;
  if (whole) {
    line.whole = { ...whole, unit: to.id, nums: accDiv(accMul(whole.nums, from.nums), to.nums) };
    reprice(line.whole);
  }
  Object.assign(line, { unit: to.id, unitName: to.nameOr });
  return true;
}

/** Counts a line by its serial numbers: pieces that do not fill its unit go on singly, each at its share of the price. */
export function countPieces(line: BillLine) {
  const single = fillsUnit(line) ? undefined : unitsOf(line).find(({ nums }) => Number(nums) === 1);
  if (single) takeUnit(line, single.id);
  line.nums = accDiv(codesOf(line).length, sizeOf(line, line.unit));
}
