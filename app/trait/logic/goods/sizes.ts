/*
 * Turns the sizes typed into a bill line into its quantity or price. An entry is first written to
 * the line, then the figure is worked out from the line as a whole and handed to the caller's
 * setNums or setPrice, which do the rest.
 */
import type { BillLine } from "@contract/bills";
import { accAdd } from "../../accCalc";
import { decimalNo, decimalPrice } from "../global";
import { evaluateFormula } from "./formula";
import { defaultSize, type LineFieldsCfg } from "./lineFields";

type Value = string | number | undefined;

/** The quantity or the price that the company's formula makes of a line's sizes. */
export function figureOfSizes(cfg: LineFieldsCfg, line: BillLine): { nums: string } | { price: string } | undefined {
  const { formula = "", lenW_to = "num" } = cfg;
  const sizeOf = (name: string) => {
    const own = line[name] as Value;
    // Only a missing or blank size falls back to the default; a typed 0 counts as 0.
    return own === undefined || own === "" ? defaultSize(cfg, name) : own;
  };
  const result = evaluateFormula(formula, {
    length: sizeOf("length"),
    width: sizeOf("width"),
    height: sizeOf("height"),
    weight: sizeOf("weight"),
  });
  if (result === undefined) return undefined;
  return lenW_to === "num" ? { nums: decimalNo(result, true, true) } : { price: decimalPrice(result, true, true) };
}

/** Pieces of all garment sizes together. */
export function numsOfGarments(line: BillLine): number {
  const sizes = Array.from({ length: 10 }, (_, index) => line[`size${index + 1}`] as Value);
  // Rounded once, after adding, so that rounding errors of single sizes cannot pile up.
  return decimalNo(sizes.reduce<number>((sum, nums) => accAdd(sum, nums), 0));
}

interface Follow {
  setNums: (line: BillLine, nums: string | number) => void;
  setPrice: (line: BillLine, price: string) => void;
}

/** Takes sizes as they are typed; the quantity or the price of the line follows them. */
export const sizeEntry = (cfg: () => LineFieldsCfg, { setNums, setPrice }: Follow) => ({
  // The value must be on the line before the formula runs, since the formula reads it from there.
  // cfg is called on each entry, so a changed configuration takes effect at once.
  setSize(line: BillLine, name: string, value: number | "") {
    line[name] = value;
    const figure = figureOfSizes(cfg(), line);
    // Without a result the line keeps the quantity or price it had.
    if (!figure) return;
    if ("nums" in figure) setNums(line, figure.nums);
    else setPrice(line, figure.price);
  },
  setGarmentSize(line: BillLine, name: string, value: number | "") {
    line[name] = value;
    setNums(line, numsOfGarments(line));
  },
});
export type SizeEntry = ReturnType<typeof sizeEntry>;
