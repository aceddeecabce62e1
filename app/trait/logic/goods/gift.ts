import type { BillLine } from "@contract/bills";
import { accSub } from "../../accCalc";
import { hasPresetDiscount, markPreset, markTyped } from "../form/preset";
import { costOf, isGift } from "./cost";
import type { LineFigures } from "./figures";
import type { StartPrice } from "./prices";

/** A line that came as a gift has no price to go back to: it stays free until it gets one. */
export function setGift(figures: LineFigures, line: BillLine, isOn: boolean, free: StartPrice = { price: 0 }) {
  const before = line.beforeGift;
  line.beforeGift = isOn ? costOf(line) : undefined;
  line.zp = isOn;
  if (isOn) figures.setStart(line, free);
  else if (before) figures.setCost(line, before);
}

/** Changes what a line costs. A gift stays one: its price counts once it is none any more. */
function changeCost(line: BillLine, change: (paid: BillLine) => void) {
  if (!isGift(line)) return change(line);
  const paid = { ...line, ...line.beforeGift, nums: line.nums, zp: false };
  change(paid);
  line.beforeGift = costOf(paid);
}

/** A price that nobody typed. A discount that somebody has typed stays. */
export function takePreset(figures: LineFigures, line: BillLine, start: StartPrice, deal: string) {
  changeCost(line, (paid) => {
    const given = start.discount ?? 100;
    // What was agreed on a stored line gives way to a discount that comes with the price.
    const isAgreed = start.discount === undefined && accSub(paid.discount, 100) !== 0;
    const isTyped = paid.preset ? !hasPresetDiscount(paid) : isAgreed;
    figures.setPresetAtRate(paid, { ...start, discount: isTyped ? paid.discount : given });
    paid.whole = undefined;
    markPreset(paid, deal);
    if (isTyped) markTyped(paid, "discount");
  });
}
