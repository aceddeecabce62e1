import { billModule, isPurchaseModule, isSaleModule, lineTells } from "@contract/codes";
import type { Numeric } from "@contract/decimal";
import * as tax from "@contract/tax";
import { accDiv, accMul, isZero } from "../../accCalc";
import { isHidePrice, isHideSalePrice } from "../../auth";
import {
  decimalNo,
  decimalPrice,
  getPurchaseTaxPriceMode,
  getPurchaseTaxRate,
  getSaleTaxPriceMode,
  getSaleTaxRate,
  isHasTax,
  storedSysCfg,
} from "./sysCfg";

export { getPriceByChooseType, isPurchaseModule, isSaleModule, type BillModuleCode } from "@contract/codes";

export function getChooseInfo(code: string) {
  const { chooseType = 0, warehouseTips = "" } = billModule(code) ?? {};
  return { chooseType, warehouseTips };
}

/** Whether this user may not see the prices on lines of this kind of bill. */
export function isHideLinePrice(code: string): boolean {
  const module = billModule(code);
  if (!module) return false;
  if (module.hasNoPrices) return true;
  return lineTells(module.chooseType) === "cost" ? isHidePrice() : isHideSalePrice();
}

/** What is paid for a bill is hidden with its prices; only the deposit of a purchase order is not. */
export const isHidePaid = (code: string) => code !== "jhyd" && isHideLinePrice(code);

/** Whether the company has taxes at all; whether they apply to this side of its business, `isCanTaxFunc` tells. */
export const isCanTax = (code: string) => isHasTax() && (isSaleModule(code) || isPurchaseModule(code));

const settingsOf = (code: string) => tax.taxSettings(code, storedSysCfg() ?? {});

export const isCanTaxFunc = (code: string) => settingsOf(code) !== undefined;

/** false for bills that know no tax. */
export function getTaxRate(code: string): Numeric | false {
  if (!isHasTax()) return 0;
  if (isSaleModule(code)) return getSaleTaxRate();
  return isPurchaseModule(code) && getPurchaseTaxRate();
}

/** false for bills that know no tax. */
export function getTaxPriceMode(code: string): string | false | undefined {
  if (!isHasTax()) return "price";
  if (isSaleModule(code)) return getSaleTaxPriceMode();
  return isPurchaseModule(code) && getPurchaseTaxPriceMode();
}

/** Whether the prices of goods, grades and earlier deals are with tax. */
export const hasTaxedPrices = (code: string) => settingsOf(code)?.priceMode === "tax_price";

/** true when lines of this kind carry no tax: there is nothing to copy then. */
export function calcTax(code: string, line: tax.TaxLine, price: Numeric, mode: boolean | "tax_price" = false) {
  const settings = settingsOf(code);
  return !settings || tax.calcTax(settings, line, price, mode);
}

/** true when lines of this kind carry no tax. */
export function calcTaxContain(code: string, line: tax.TaxLine) {
  const settings = settingsOf(code);
  return !settings || tax.calcTaxContain(settings, line);
}

/** true when lines of this kind carry no tax. */
export function calcTaxByNums(code: string, line: tax.TaxLine) {
  const settings = settingsOf(code);
  return !settings || tax.calcTaxByNums(settings, line);
}

/** true when lines of this kind carry no tax. */
export function calcTaxOfAmount(code: string, line: tax.TaxLine) {
  const settings = settingsOf(code);
  return !settings || tax.calcTaxOfAmount(settings, line);
}

export function isAgreedWithTax(code: string, line: tax.TaxLine): boolean {
  const settings = settingsOf(code);
  return !!settings && tax.isAgreedWithTax(settings, line);
}

export const calcDiscountPrice = (price: Numeric, discount: Numeric) =>
  decimalPrice(accDiv(accMul(price, discount), 100));

export const calcDiscount = (price: Numeric, discountprice: Numeric) =>
  isZero(price) ? 100 : decimalNo(accDiv(accMul(discountprice, 100), price));
