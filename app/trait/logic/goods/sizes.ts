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
    return own === undefined || own === "" ? defaultSize(cfg, name) : own;
  };
  const [length, width, height, weight] = ["length", "width", "height", "weight"].map(sizeOf);
  const result = evaluateFormula(formula, { length, width, height, weight });
  if (result === undefined) return undefined;
  return lenW_to === "num" ? { nums: decimalNo(result, true, true) } : { price: decimalPrice(result, true, true) };
}

/** Pieces of all garment sizes together. */
export function numsOfGarments(line: BillLine): number {
  const sizes = Array.from({ length: 10 }, (_, index) => line[`size${index + 1}`] as Value);
  return decimalNo(sizes.reduce<number>((sum, nums) => accAdd(sum, nums), 0));
}
