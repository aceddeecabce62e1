import type { BillLine } from "@contract/bills";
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
function priceTold(line: BillLine): string {
  const isWithTax = Number(line.tax_given) === 1 && isGiven(line.tax_price);
  const told = isWithTax
    ? [line.tax_price, line.discount, line.tax_discountprice]
    : [line.price, line.discount, line.discountprice];
  return [isWithTax, ...told.map((value) => getDigit(value))].join("/");
}

/** The line has the price that the application gives in this deal. `paid` is what a gift costs once it is none. */
export function markPreset(line: BillLine, deal: string, paid: BillLine = line) {
  line.preset = { deal, price: priceTold(paid) };
}

/** Nobody has typed or agreed another price, discount or amount since. */
export const isPreset = (line: BillLine) => !line.whole && line.preset?.price === priceTold(line);
