import type { Numeric } from "@contract/decimal";
import { isOn, placesOf, type SysCfg } from "@contract/sysCfg";
import { shallowRef } from "vue";
import { calcSamePc, decimal } from "../../accCalc";
import { getStorageSync, setStorageSync } from "../../storage";

export type { SysCfg };

/** Read anew on each call, so that a fetched configuration counts at once. */
export function storedSysCfg(): SysCfg | undefined {
  const stored = getStorageSync<SysCfg>("sysCfg");
  return stored && typeof stored === "object" && !Array.isArray(stored) ? stored : undefined;
}

/** false when nothing is stored under the key; a stored 0 or "" comes as it is. */
export function getSysField(key: keyof SysCfg): unknown {
  const record = storedSysCfg();
  return record && Object.hasOwn(record, key) ? record[key] : false;
}

const reads = (key: keyof SysCfg) => () => isOn(getSysField(key));

export const isHasTax = reads("isCanTax");
export const isCanSaleTax = reads("isCanSaleTax");
export const isCanPurchaseTax = reads("isCanPurchaseTax");
export const isCanCalcTaxNew = reads("isCanCalcTaxNew");
export const isCanCalcTaxOr = reads("isCanCalcTaxOr");
export const isOpenBatch = reads("enable_batch");
export const isOpenSn = reads("enable_serial");
export const isOpenQuality = reads("enable_quality");
export const isCanQualityType = reads("isCanQt");
export const ifCanPrintsLabelNew = reads("isCanPrintsLabelNew");
export const isAdmin = reads("isAdmin");
export const isCanAi = reads("isCanAi");
export const isCanCusAddMore = reads("isCanCusAddMore");
export const isCanNewViewPro = reads("isCanNewViewPro");
export const isCanDecimalNew = reads("isCanDecimalNew");
export const isCanZps = reads("isCanZp");
export const isCanZpRet = reads("isCanZpRet");
export const isCanNewYdForm = reads("isCanNewYdForm");
export const isCanDzNew = reads("isCanDzNew");
export const isCanNumsF = reads("isCanNumsF");
export const isCanPurchasePrint = reads("isCanPurchasePrint");
export const isCanMdb = reads("isCanMdb");
export const isCanMSearchQ = reads("isCanMSearchQ");
export const isCanMIndexDz = reads("isCanMIndexDz");
export const isDisablePriceEdit = reads("isDisablePriceEdit");
export const isCanCz = reads("isCanCz");
export const isCanLy = reads("isCanLy");
export const isCanUnsub = reads("isCanUnsub");
export const isCanOtherCost = reads("isCanOtherCost");
export const isProtectTime = reads("protectTime");

const isAttrNew = reads("isAttrNew");
export const isAttrOld = () => !isAttrNew();

const symbol = shallowRef<unknown>();
/** Whatever shows it is drawn again once the company has another one, also on screens that stay open. */
export function getSym(): string {
  void symbol.value;
  return String(getSysField("sym") || "￥");
}

export function storeSysCfg(sysCfg: SysCfg) {
  setStorageSync("sysCfg", sysCfg);
  symbol.value = sysCfg.sym;
}

/** The stored value, the default without a configuration, and undefined when the configuration lacks the key. */
const readsOr =
  <T>(key: keyof SysCfg, otherwise: T) =>
  (): T | undefined => {
    const record = storedSysCfg();
    return record ? (record[key] as T | undefined) : otherwise;
  };

export const getSaleTaxRate = readsOr<Numeric>("saleTaxRate", 0);
export const getPurchaseTaxRate = readsOr<Numeric>("purchaseTaxRate", 0);
export const getSaleTaxPriceMode = readsOr<string>("saleTaxPriceMode", "price");
export const getPurchaseTaxPriceMode = readsOr<string>("purchaseTaxPriceMode", "price");

/** What the picture control of bills may take. */
export const getUpMoreInfo = () =>
  isOn(getSysField("isCanUpMoreImg"))
    ? { isCanUpMoreImg: true, imgUpMult: true, imgUpLimit: getSysField("upMoreImgLimit") as number | string }
    : { isCanUpMoreImg: false, imgUpMult: false, imgUpLimit: 1 };

interface ToPlaces {
  /** Cut, or rounded; NaN for what is not a number. */
  (value: Numeric, rounding?: boolean, samePlaces?: false): number;
  /** Rounded, as a text with all its places. */
  (value: Numeric, rounding: boolean, samePlaces: true): string;
}
const toPlacesOf = (key: keyof SysCfg) =>
  ((value: Numeric, rounding = false, samePlaces = false) => {
    const places = placesOf(getSysField(key));
    return samePlaces ? calcSamePc(value, places) : decimal(value, places, rounding);
  }) as ToPlaces;

/** For prices, amounts and every other value of money. */
export const decimalPrice = toPlacesOf("price_decimal_digits");
/** For quantities and discounts in percent. */
export const decimalNo = toPlacesOf("num_decimal_digits");

/** What a screen of goods must know about the company's stock. */
export const isOpenBSnByCache = () => ({
  isBatch: isOpenBatch(),
  isSn: isOpenSn(),
  isQuality: isOpenQuality(),
  isCanPrintsLabelNew: ifCanPrintsLabelNew(),
});
