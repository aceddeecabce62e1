import type { BillModuleCode } from "@contract/codes";
import { isCanTax } from "../global";

/** Details of stock are picked from what lies in the warehouse, or typed in when goods arrive. */
type Entry = "picked" | "typed";

interface LineRules {
  batch?: Entry;
  date?: Entry;
  serial?: Entry;
  /** Without one, lines of this kind know no discount. */
  discount?: "always" | "withTax";
  /** Lines may be gifts, where the company has them. */
  gift?: true;
  /** The server's module that knows the company's own fields of such lines. */
  ownFields?: "sale" | "sor" | "purchase" | "bor";
}

const picked = { batch: "picked", date: "picked", serial: "picked" } as const;
const typed = { batch: "typed", date: "typed", serial: "typed" } as const;

const lineRules: Record<BillModuleCode, LineRules> = {
  xs: { ...picked, discount: "always", gift: true, ownFields: "sale" },
  ls: { ...picked, discount: "always" },
  xsyd: { batch: "picked", discount: "always", gift: true, ownFields: "sor" },
  xsth: { ...picked, discount: "withTax", gift: true },
  jh: { ...typed, discount: "withTax", gift: true, ownFields: "purchase" },
  jhyd: { discount: "withTax", gift: true, ownFields: "bor" },
  jhth: { ...picked, discount: "withTax", gift: true },
  qtrk: { ...typed },
  qtck: { ...picked },
  db: { ...picked },
};

/** How goods lines of a kind of bill are entered. */
export const getLineRules = (code: string): LineRules =>
  Object.hasOwn(lineRules, code) ? lineRules[code as BillModuleCode] : {};

/** Goods arrive: their batches, dates and serial numbers are new, and no stock has to be looked up. */
export const isSameJh = (code: string) => getLineRules(code).batch === "typed";

export function hasDiscount(code: string): boolean {
  const { discount } = getLineRules(code);
  return discount === "always" || (discount === "withTax" && isCanTax(code));
}
