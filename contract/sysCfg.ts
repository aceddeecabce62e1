import type { SettingName } from "./settings";

/** Features that no settings screen switches: a company begins with these … */
export const featuresOn = [
  ...(["isCanTax", "isCanNums1", "isCanZp", "isCanQt", "isCanPrintsLabelNew", "isCanPurchasePrint"] as const),
  ...(["isCanOtherCost", "isCanCz", "isCanAi", "isCanCusAddMore", "isCanNewYdForm", "isCanDzNew", "isCanRfl"] as const),
  ...(["isCanMdb", "isCanMIndexDz", "isCanSalesmanSor", "isCanSalesmanBind", "isCanNumberRule", "isAdmin"] as const),
  ...(["isCanUnsub", "protectTime", "integral_open_goods", "isCanUpMoreImg"] as const),
];
/** … and without these. */
export const featuresOff = [
  ...(["isCanNewViewPro", "isAttrNew", "isCanLy", "isCanNumsF", "isDisablePriceEdit", "isCanDecimalNew"] as const),
  ...(["isCanCalcTaxNew", "isCanCalcTaxOr", "isCanMSearchQ", "isSaleHx", "isReSaleHx", "isPurchaseHx"] as const),
];
type Feature = (typeof featuresOn)[number] | (typeof featuresOff)[number];

/** Settings that every screen may ask for, under their own names. */
export const sharedSettings = [
  ...(["enable_batch", "enable_serial", "enable_quality", "auto_complete_sale", "auto_complete_purchase"] as const),
  ...(["sym", "price_decimal_digits", "num_decimal_digits", "is_pf", "integral_open", "integral_proportion"] as const),
  ...(["sys_name", "notice", "user_opt", "open_name_ajax"] as const),
] satisfies SettingName[];

type Tax = "isCanSaleTax" | "isCanPurchaseTax" | `${"sale" | "purchase"}Tax${"Rate" | "PriceMode"}`;
/** The company's configuration: settings and enabled features. */
export interface CompanyCfg extends Record<Feature | (typeof sharedSettings)[number] | Tax, string> {
  isCanSalesman: string;
  isCanZpRet: string;
  upMoreImgLimit: string;
  /** What the company calls its points. */
  intName: string;
  merchantInfo: Record<"name" | "tel" | "add", string>;
  /** The template that each kind of bill is printed with elsewhere. */
  m_remote_tpl: Partial<Record<string, { id: string; name: string }>>;
}
/** As a phone knows it: stored earlier, or not at all. */
export type SysCfg = Readonly<Partial<Record<keyof CompanyCfg, unknown>>>;

/** Switches are 1 or "1" when on. */
export const isOn = (value: unknown) => Number(value) === 1;

/** Some functions are there unless their switch is 0 or missing. */
export const isNotOff = (value: unknown) => String(value ?? 0) !== "0";

/** Decimal places as stored; 2 while nothing is set. */
export const placesOf = (value: unknown) => Number.parseInt(String(value), 10) || 2;
