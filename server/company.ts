/*
 * Keeps the settings and the company's other particulars as pairs of name and text in two tables,
 * and gathers both into the record that screens read. Reading lays the stored texts over the
 * defaults, so a table needs to hold just what was saved. For the company's own values, a file in
 * the data folder is laid over that again. Stored values are not cached here: each read goes to
 * the database, and for the company to the file too.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { settings, type Settings } from "../contract/settings";
import { each } from "../contract/each";
import { features, sharedSettings, type CompanyCfg } from "../contract/sysCfg";
import type { Db } from "./db/database";
import { keepFormerTax } from "./goods/buying";

export type { Settings };

const settingDefaults = Object.fromEntries(settings.map(({ name, start }) => [name, start])) as Settings;

/** What belongs to the company but to no settings screen. */
const companyDefaults = {
  ...features,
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
  // The later spread wins: without a row for intName the result has "积分", with one it has the
  // stored text, even an empty one.
  return { ...defaults, ...Object.fromEntries(stored.map(({ name, info }) => [name, info])) };
}

export const readSettings = (db: Db) => read(db, "setting", settingDefaults);
/** Features that no screen switches are switched in a file beside the company's data. */
function featuresIn(folder: string): Partial<typeof companyDefaults> {
  const file = join(folder, "features.json");
  const given = existsSync(file) ? Object.entries(JSON.parse(readFileSync(file, "utf8")) as object) : [];
  // A name without a default is dropped, so a misspelt one has no effect.
  const known = given.filter(([name]) => Object.hasOwn(companyDefaults, name));
  // Values are texts everywhere else, so 1 and "1" in the file both become "1"; true would become
  // "true".
  return Object.fromEntries(known.map(([name, value]) => [name, String(value)]));
}
/**
 * The file wins over the table: what `saveCompany` stores under a name that stands in the file
 * does not show.
 */
export const readCompany = (db: Db) => ({ ...read(db, "company", companyDefaults), ...featuresIn(db.folder) });

function write(db: Db, table: "setting" | "company", values: Partial<Record<string, string>>) {
  for (const [name, info] of Object.entries(values)) {
    // An undefined value leaves the stored one alone, while an empty text replaces it.
    if (info !== undefined) db.run(`INSERT OR REPLACE INTO ${table} (name, info) VALUES (?, ?)`, name, info);
  }
}

export function saveSettings(db: Db, values: Partial<Settings>) {
  // Must be read before the write, or both sides of the comparison below would hold the new
  // values.
  const before = readSettings(db);
  write(db, "setting", values);
  keepFormerTax(db, before, readSettings(db));
}
export const saveCompany = (db: Db, values: Partial<typeof companyDefaults>) => write(db, "company", values);

/** The record that every screen of the application reads its switches from, but for what its reader's receipts say. */
export function sysCfg(db: Db): Omit<CompanyCfg, "merchantInfo"> {
  const set = readSettings(db);
  const company = readCompany(db);
  return {
    ...each(Object.keys(features) as (keyof typeof features)[], (name) => company[name]),
    upMoreImgLimit: company.upMoreImgLimit,
    intName: company.intName,
    ...each(sharedSettings, (name) => set[name]),
    isCanSalesman: set.open_salesman,
    isCanSaleTax: set.tax_open,
    isCanPurchaseTax: set.purchase_tax_open,
    saleTaxRate: set.tax_rate,
    purchaseTaxRate: set.purchase_tax_rate,
    saleTaxPriceMode: set.tax_price_open === "1" ? "tax_price" : "price",
    purchaseTaxPriceMode: set.purchase_tax_price_open === "1" ? "tax_price" : "price",
    isCanZpRet: set.isCanZp,
    m_remote_tpl: JSON.parse(company.m_remote_tpl) as CompanyCfg["m_remote_tpl"],
  };
}
