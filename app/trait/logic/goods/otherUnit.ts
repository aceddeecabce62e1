import type { BillLine } from "@contract/bills";
import { isFilledIn } from "../form/preset";
import { isGift, rememberUnit } from "./cost";
import type { LineFigures } from "./figures";
import { takeUnit } from "./pieces";

type Unit = Pick<BillLine, "unit" | "unitName">;

/** The line is counted in a unit again that it has left, and costs what it did there. */
export function returnToUnit(figures: LineFigures, line: BillLine, to: Unit) {
  const before = line.inOtherUnits?.[to.unit];
  if (before && !isGift(line)) return figures.setCost(line, before);
  Object.assign(line, to, { beforeGift: before });
  figures.setNums(line, line.nums);
}

/**
 * Counts a line in another unit. What was typed or agreed for that unit stands again, and goods from another bill cost
 * their share. false where the price has to be asked for. `isPriced`: the line has the price of the unit that it leaves.
 */
export function changeUnit(figures: LineFigures, line: BillLine, to: Unit, isPriced: boolean): boolean {
  if (isPriced) rememberUnit(line);
  const before = line.inOtherUnits?.[to.unit];
  if (before && !isFilledIn(before)) {
    returnToUnit(figures, line, to);
    return true;
  }
  if (line.origin === "taken" && takeUnit(line, to.unit)) {
    figures.setNums(line, line.nums);
    return true;
  }
  Object.assign(line, to);
  if (line.beforeGift) line.beforeGift = { ...line.beforeGift, ...to };
  return false;
}
