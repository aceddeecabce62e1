import type { BillLine } from "@contract/bills";
import { isGiven } from "@contract/decimal";
import { accDiv, getDigit } from "../../accCalc";
import { codesOf } from "../form/lines";
import { decimalPrice, type WithUnits } from "../global";

const unitsOf = (line: BillLine) => (line as WithUnits).multi_unit_info ?? [];
/** How many pieces one unit of the goods holds. */
const sizeOf = (line: BillLine, unit: BillLine["unit"]) =>
  getDigit(unitsOf(line).find(({ id }) => String(id) === String(unit))?.nums) || 1;

/** Ten numbered pieces are a carton of ten, eleven are none. */
export const fillsUnit = (line: BillLine, unit = line.unit) => codesOf(line).length % sizeOf(line, unit) === 0;

const prices = ["price", "discountprice", "tax_price", "tax_discountprice"] as const;

/** Counts a line by its serial numbers: pieces that do not fill its unit go on singly, each at its share of the price. */
export function countPieces(line: BillLine) {
  const size = sizeOf(line, line.unit);
  const single = fillsUnit(line) ? undefined : unitsOf(line).find(({ nums }) => Number(nums) === 1);
  line.nums = accDiv(codesOf(line).length, single ? 1 : size);
  if (!single) return;
  Object.assign(line, { unit: single.id, unitName: single.nameOr });
  for (const name of prices) if (isGiven(line[name])) line[name] = decimalPrice(accDiv(line[name], size));
}
