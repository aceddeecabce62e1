import type { BillLine, LineCost } from "@contract/bills";
import { isGiven, round } from "@contract/decimal";
import type { UnitEntry } from "@contract/replies/goods";
import { accDiv, accMul, getDigit, isZero } from "../../accCalc";
import { codesOf } from "../form/lines";
import { isPreset, markPreset } from "../form/preset";
import { decimalPrice, type WithUnits } from "../global";
import { costOf, rememberUnit } from "./cost";

const unitsOf = (line: BillLine) => (line as WithUnits).multi_unit_info ?? [];
const findUnit = (line: BillLine, unit: BillLine["unit"]) =>
  unitsOf(line).find(({ id }) => String(id) === String(unit));
/** How many pieces one unit of the goods holds. */
const sizeOf = (line: BillLine, unit: BillLine["unit"]) => getDigit(findUnit(line, unit)?.nums) || 1;

/** Ten numbered pieces are a carton of ten, eleven are none. */
export const fillsUnit = (line: BillLine, unit = line.unit) => codesOf(line).length % sizeOf(line, unit) === 0;

const prices = ["price", "discountprice", "tax_price", "tax_discountprice"] as const;

/** Seven pieces are 7/12 of a carton, which no number holds exactly, and seven pieces again. */
function convert(nums: BillLine["nums"], from: UnitEntry, to: UnitEntry): number {
  const converted = accDiv(accMul(nums, from.nums), to.nums);
  const near = round(converted, 6);
  return Math.abs(converted - near) < 1e-9 ? near : converted;
}

/**
 * Counts a line in another unit, each at its share of the price; what it costs as a whole stays. false where nobody
 * knows how much one of the units holds.
 */
export function takeUnit(line: BillLine, unit: BillLine["unit"]): boolean {
  const from = findUnit(line, line.unit);
  const to = findUnit(line, unit);
  if (!from || !to) return false;
  function reprice(of: Partial<LineCost>) {
    for (const name of prices) {
      if (isGiven(of[name])) of[name] = decimalPrice(accDiv(accMul(of[name], to!.nums), from!.nums));
    }
  }
  function share(cost: LineCost): LineCost {
    const shared = { ...cost, unit: to!.id, unitName: to!.nameOr, nums: convert(cost.nums, from!, to!) };
    reprice(shared);
    if (cost.whole) {
      shared.whole = { ...cost.whole, unit: to!.id, nums: convert(cost.whole.nums, from!, to!) };
      reprice(shared.whole);
    }
    markPreset(shared, isPreset(cost) ? cost.preset!.deal : undefined);
    return shared;
  }
  const { nums, beforeGift } = line;
  Object.assign(line, share(costOf(line)), { nums });
  if (beforeGift) line.beforeGift = share(beforeGift);
  return true;
}

/** Counts a line by its serial numbers: pieces that do not fill its unit go on singly, each at its share of the price. */
export function countPieces(line: BillLine) {
  const single = fillsUnit(line) ? undefined : unitsOf(line).find(({ nums }) => Number(nums) === 1);
  if (single) {
    if (!isZero(line.price)) rememberUnit(line); // without one it may still be on its way
    takeUnit(line, single.id);
  }
  line.nums = accDiv(codesOf(line).length, sizeOf(line, line.unit));
}
