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
export function markPreset(line: LineCost, deal?: string) {
  line.preset = { deal, price: priceTold(line), discount: line.discount };
}

/** Its price is still to come: nobody has typed what stands there. */
export function awaitPrice(line: LineCost) {
  line.preset = { discount: line.discount, ...line.preset, deal: undefined, price: priceTold(line) };
}

/**
 * Somebody has entered it himself: that stays, also where it is what stood there already. A share in a cost is one as long
 * as it is the same: else value would get lost.
 */
export function markTyped(line: LineCost, figure: "price" | "discount") {
  if (line.preset && line.preset.worth === undefined) line.preset = { ...line.preset, [figure]: undefined };
}

/** Nobody has typed a price since. */
export const hasPresetPrice = (cost: LineCost) => cost.preset?.price === priceTold(cost);
/** Nobody has typed a discount since. */
export const hasPresetDiscount = ({ preset, discount }: LineCost) =>
  preset?.discount !== undefined && accSub(preset.discount, discount) === 0;
export const isFilledIn = (cost: LineCost) => hasPresetPrice(cost) && hasPresetDiscount(cost);
/** It has the price of a deal, and no amount was agreed either. */
export const isPreset = (line: LineCost) => !line.whole && line.preset?.deal !== undefined && isFilledIn(line);

/** It has the price of a deal other than this one. A line on which somebody has typed anything has none. */
export const isOfOtherDeal = (cost: LineCost, deal: string) => isPreset(cost) && cost.preset!.deal !== deal;
