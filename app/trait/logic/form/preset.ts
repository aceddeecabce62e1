import type { LineCost } from "@contract/bills";
import { isRetail } from "@contract/codes";
import { isGiven } from "@contract/decimal";
import { getDigit } from "../../accCalc";
import { getChooseInfo } from "../global";

type Value = string | number;

/** For whom prices hold, and for which type of sale. */
export function dealOf(code: string, saleType: string, person: Value): string {
  const { chooseType } = getChooseInfo(code);
  return `${person}/${isRetail({ chooseType, saleType }) ? "ls" : "xs"}`;
}

/** What was agreed for one piece: with tax or without. */
function priceTold(line: LineCost): string {
  const isWithTax = Number(line.tax_given) === 1 && isGiven(line.tax_price);
  const told = isWithTax
    ? [line.tax_price, line.discount, line.tax_discountprice]
    : [line.price, line.discount, line.discountprice];
  return [isWithTax, ...told.map((value) => getDigit(value))].join("/");
}

/** The line has the price that the application gives in this deal, or works out from another unit's. */
export function markPreset(line: LineCost, deal?: string) {
  line.preset = { deal, price: priceTold(line) };
}

/** Nobody has typed or agreed another price or discount since. */
export const isFilledIn = (cost: LineCost) => cost.preset?.price === priceTold(cost);
/** It has the price of a deal, and no amount was agreed either. */
export const isPreset = (line: LineCost) => !line.whole && line.preset?.deal !== undefined && isFilledIn(line);
