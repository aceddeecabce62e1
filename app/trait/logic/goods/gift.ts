import type { BillLine } from "@contract/bills";
import { markPreset } from "../form/preset";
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

/** A price that nobody typed. A gift stays one: the price counts once it is none any more. */
export function takePreset(figures: LineFigures, line: BillLine, start: StartPrice, deal: string) {
  const paid = isGift(line) ? { ...line, zp: false } : line;
  figures.setPreset(paid, start);
  paid.whole = undefined;
  markPreset(paid, deal);
  if (paid !== line) line.beforeGift = costOf(paid);
}
