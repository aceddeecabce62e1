import type { LineCost } from "@contract/bills";
import { isRetail } from "@contract/codes";
import { isGiven } from "@contract/decimal";
import { accSub, getDigit } from "../../accCalc";
import { getChooseInfo } from "../global";

type Value = string | number;

/** For whom prices hold, and for which type of sale. */
export function dealOf(code: string, saleType: string, person: Value): string {
  const { chooseType } = getChooseInfo(code);
  return `${person}/${isRetail({ chooseType, saleType }) ? "ls" : "xs"}`;
}

/** What was agreed for one piece: with tax or without. */
export function priceTold({ tax_given, tax_price, price }: LineCost): string {
  const isWithTax = Number(tax_given) === 1 && isGiven(tax_price);
  return `${isWithTax}/${getDigit(isWithTax ? tax_price : price)}`;
}

/** The line has the price that the application gives in this deal, or works out from another unit's. */
export function markPreset(line: LineCost, deal?: string, discount = line.discount) {
  line.preset = { deal, price: priceTold(line), discount };
}

/** Nobody has typed another price since. */
export const hasPresetPrice = (cost: LineCost) => cost.preset?.price === priceTold(cost);
/** Nobody has typed another discount since. */
export const hasPresetDiscount = ({ preset, discount }: LineCost) =>
  !!preset && accSub(preset.discount, discount) === 0;
export const isFilledIn = (cost: LineCost) => hasPresetPrice(cost) && hasPresetDiscount(cost);
/** It has the price of a deal, and no amount was agreed either. */
export const isPreset = (line: LineCost) => !line.whole && line.preset?.deal !== undefined && isFilledIn(line);

/** The price, or a discount, is that of a deal other than this one. */
export function isOfOtherDeal(cost: LineCost, deal: string): boolean {
  const { preset, whole } = cost;
  if (whole || preset?.deal === undefined || preset.deal === deal) return false;
  return hasPresetPrice(cost) || (hasPresetDiscount(cost) && accSub(preset.discount, 100) !== 0);
}
