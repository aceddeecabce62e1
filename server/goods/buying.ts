import { withoutTax } from "../../contract/tax";
import type { Numeric } from "../../contract/decimal";
import type { Settings } from "../../contract/settings";
import { nextPlace } from "../books/places";
import type { Db } from "../db/database";

/** The tax that the company's buying prices include, in percent. */
export const taxInBuying = ({ purchase_tax_open, purchase_tax_price_open, purchase_tax_rate }: Settings) =>
  purchase_tax_open === "1" && purchase_tax_price_open === "1" ? purchase_tax_rate : "0";

/** What goods cost at such a price: tax is no cost. */
export const buyingCost = (settings: Settings, buy: Numeric) => withoutTax(buy, taxInBuying(settings));

/** What has been sold before it came stays valued with the tax of its day. */
export function keepFormerTax(db: Db, before: Settings, now: Settings) {
  const rate = taxInBuying(before);
  if (rate === taxInBuying(now)) return;
  db.run("INSERT OR IGNORE INTO former_buying_tax (until, rate) VALUES (?, ?)", nextPlace(db) - 1, rate);
}
