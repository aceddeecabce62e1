import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Db } from "./db/database";

/** What the settings screen changes, with the values of a company that has changed nothing. */
export const settingDefaults = {
  sys_name: "进销存",
  company_name: "",
  company_tel: "",
  company_add: "",
  company_zy: "",
  user_opt: "0",
  auto_auditing: "0",
  enable_batch: "0",
  enable_quality: "0",
  enable_serial: "0",
  enable_nums1: "0",
  auto_complete_sale: "0",
  auto_complete_purchase: "0",
  not_zero_sale: "0",
  not_zero_batch: "0",
  open_price_mem: "1",
  open_salesman: "1",
  open_chkprice: "0",
  tax_open: "0",
  tax_price_open: "0",
  tax_rate: "13",
  purchase_tax_open: "0",
  purchase_tax_price_open: "0",
  purchase_tax_rate: "13",
  price_decimal_digits: "2",
  num_decimal_digits: "2",
  room_threshold: "0",
  open_name_ajax: "0",
  open_goods_code_dup: "0",
  open_goods_name_dup: "0",
  open_new_goods_bill: "0",
  unit_max: "0",
  unit_max_p: "0",
  isCanZp: "1",
  sym: "￥",
  print_paper: "1",
  is_pf: "0",
  integral_open: "0",
  integral_proportion: "1",
  form_day: "7",
  notice: "",
};
export type Settings = typeof settingDefaults;

const switchedOn = [
  ...["isCanTax", "isCanNums1", "isCanZp", "isCanQt", "isCanPrintsLabelNew", "isCanPurchasePrint", "isCanOtherCost"],
  ...["isCanCz", "isCanAi", "isCanCusAddMore", "isCanNewYdForm", "isCanDzNew", "isCanRfl", "isCanMdb", "isCanMIndexDz"],
  ...["isCanSalesmanSor", "isCanSalesmanBind", "isCanNumberRule", "isAdmin", "isCanUnsub", "protectTime"],
  ...["integral_open_goods", "isCanUpMoreImg"],
];
const switchedOff = [
  ...["isCanNewViewPro", "isAttrNew", "isCanLy", "isCanNumsF", "isDisablePriceEdit", "isCanDecimalNew"],
  ...["isCanCalcTaxNew", "isCanCalcTaxOr", "isCanMSearchQ", "isSaleHx", "isReSaleHx", "isPurchaseHx"],
];

/** What belongs to the company but to no settings screen. */
const companyDefaults = {
  ...(Object.fromEntries([
    ...switchedOn.map((name) => [name, "1"]),
    ...switchedOff.map((name) => [name, "0"]),
  ]) as Record<string, string>),
  upMoreImgLimit: "9",
  intName: "积分",
  merchant_name: "",
  merchant_tel: "",
  merchant_add: "",
  m_remote_tpl: "{}",
  /** When the company began here. */
  made: "",
};

function read<T extends Record<string, string>>(db: Db, table: "setting" | "company", defaults: T): T {
  const stored = db.all<{ name: string; info: string }>(`SELECT name, info FROM ${table}`);
  return { ...defaults, ...Object.fromEntries(stored.map(({ name, info }) => [name, info])) };
}

export const readSettings = (db: Db) => read(db, "setting", settingDefaults);
/** Features that no screen switches are switched in a file beside the company's data. */
function featuresIn(folder: string): Partial<typeof companyDefaults> {
  const file = join(folder, "features.json");
  const given = existsSync(file) ? Object.entries(JSON.parse(readFileSync(file, "utf8")) as object) : [];
  const known = given.filter(([name]) => Object.hasOwn(companyDefaults, name));
  return Object.fromEntries(known.map(([name, value]) => [name, String(value)]));
}
export const readCompany = (db: Db) => ({ ...read(db, "company", companyDefaults), ...featuresIn(db.folder) });

function write(db: Db, table: "setting" | "company", values: Partial<Record<string, string>>) {
  for (const [name, info] of Object.entries(values)) {
    if (info !== undefined) db.run(`INSERT OR REPLACE INTO ${table} (name, info) VALUES (?, ?)`, name, info);
  }
}

export const saveSettings = (db: Db, values: Partial<Settings>) => write(db, "setting", values);
export const saveCompany = (db: Db, values: Partial<typeof companyDefaults>) => write(db, "company", values);

/** The record that every screen of the application reads its switches from. */
export function sysCfg(db: Db) {
  const settings = readSettings(db);
  const { merchant_name, merchant_tel, merchant_add, m_remote_tpl, made: _, ...features } = readCompany(db);
  const { enable_batch, enable_serial, enable_quality, auto_complete_sale, auto_complete_purchase } = settings;
  const { sym, price_decimal_digits, num_decimal_digits, is_pf, integral_open, integral_proportion } = settings;
  return {
    ...features,
    ...{ enable_batch, enable_serial, enable_quality, auto_complete_sale, auto_complete_purchase },
    ...{ sym, price_decimal_digits, num_decimal_digits, is_pf, integral_open, integral_proportion },
    isCanSalesman: settings.open_salesman,
    isCanSaleTax: settings.tax_open,
    isCanPurchaseTax: settings.purchase_tax_open,
    saleTaxRate: settings.tax_rate,
    purchaseTaxRate: settings.purchase_tax_rate,
    saleTaxPriceMode: settings.tax_price_open === "1" ? "tax_price" : "price",
    purchaseTaxPriceMode: settings.purchase_tax_price_open === "1" ? "tax_price" : "price",
    isCanZpRet: settings.isCanZp,
    merchantInfo: { name: merchant_name, tel: merchant_tel, add: merchant_add },
    m_remote_tpl: JSON.parse(m_remote_tpl) as Record<string, { id: string; name: string }>,
  };
}
