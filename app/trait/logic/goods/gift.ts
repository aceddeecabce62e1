import type { BillLine } from "@contract/bills";
import { markPreset } from "../form/preset";
import { unitFigures, type LineFigures, type UnitFigures } from "./figures";
import type { StartPrice } from "./prices";

/** A line that may be given away. */
export interface Giveable {
  line: BillLine;
  /** What it costs again when it is no gift any more. */
  beforeGift?: UnitFigures;
}

export const isGift = ({ zp }: BillLine) => zp === true || Number(zp) === 1;

/** A line that came as a gift has no price to go back to: it stays free until it gets one. */
export function setGift(figures: LineFigures, of: Giveable, isOn: boolean, free: StartPrice = { price: 0 }) {
  const { line } = of;
  if (isOn) {
    of.beforeGift = unitFigures(line);
    figures.setStart(line, free);
  } else if (of.beforeGift) {
    figures.setUnitFigures(line, of.beforeGift);
  }
  line.zp = isOn;
}

/** A price that nobody typed. A gift stays one: the price counts once it is none any more. */
export function takePreset(figures: LineFigures, of: Giveable, start: StartPrice, deal: string) {
  const paid = isGift(of.line) ? { ...of.line } : of.line;
  figures.setPreset(paid, start);
  markPreset(of.line, deal, paid);
  if (paid !== of.line) of.beforeGift = unitFigures(paid);
}
