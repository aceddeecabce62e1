import type { SettingName } from "./settings";

/** Features that no settings screen switches: how a company begins, and what each is about. */
export const features = {
  isCanTax: "1", // taxes of sales and purchases
  isCanCalcTaxNew: "0", // taxes are taken out of the amount that contains them
  isCanCalcTaxOr: "0", // … and unit prices with tax stay unrounded
  isCanDecimalNew: "0", // prices with up to 8 decimal places, not 4
  isCanNums1: "1", // a second stock, counted in pieces
  isCanZp: "1", // gifts
  isCanQt: "1", // shelf lives in months and years, not in days alone
  isAttrNew: "0", // colours and sizes are chosen before the goods is in the cart
  isCanNumsF: "0", // sales of zero and less
  isDisablePriceEdit: "0", // nobody changes a price on a sale
  isCanOtherCost: "1", // expenses of a sale or purchase
  isCanAi: "1", // bills read from a text
  isCanUpMoreImg: "1", // several pictures on a bill
  isCanNewYdForm: "1", // orders can be stopped and resumed
  isCanCz: "1", // customers pay ahead
  isCanCusAddMore: "1", // customers with several addresses
  isCanSalesmanBind: "1", // customers with a salesman of their own
  isCanSalesmanSor: "1", // salesmen on orders of customers
  integral_open_goods: "1", // points that a goods gives
  isCanDzNew: "1", // statements that are sent as a page
  isCanMIndexDz: "1", // … and offered on the home page
  isCanMdb: "1", // the home page tells what is to be done
  isCanNewViewPro: "0", // a home page with functions of the user's own choice
  isCanMSearchQ: "0", // lists with the library's search field
  isCanRfl: "1", // the log of all money
  isCanNumberRule: "1", // rules for the numbers of bills
  isCanPrintsLabelNew: "1", // labels of goods
  isCanPurchasePrint: "1", // receipts of purchases
  isSaleHx: "0", // pictures side by side on receipts of sales
  isReSaleHx: "0", // … of returned sales
  isPurchaseHx: "0", // … of purchases
  protectTime: "1", // prices are changed in the cart, contracts are downloaded
  isCanLy: "0", // sales and purchases are called 出库 and 入库
  isAdmin: "1", // the company can begin anew
  isCanUnsub: "1", // users can delete themselves
};
type Feature = keyof typeof features;

/** Settings that every screen may ask for, under their own names. */
export const sharedSettings = [
  "enable_batch",
  "enable_serial",
  "enable_quality",
  "enable_nums1",
  "auto_complete_sale",
  "auto_complete_purchase",
  "sym",
  "price_decimal_digits",
  "num_decimal_digits",
  "is_pf",
  "integral_open",
  "integral_proportion",
  "sys_name",
  "notice",
  "user_opt",
  "open_name_ajax",
] as const satisfies SettingName[];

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
