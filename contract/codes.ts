interface BillModule {
  side?: "sale" | "purchase";
  /** Tells the look-ups of goods which prices and stock the bill is about. */
  chooseType: number;
  /** Where scanned codes are looked up in another way: a serial number that leaves is in stock. */
  scanType?: number;
  warehouseTips: string;
  /** Goods come from outside: nothing is picked from the stock, so a scan needs no warehouse and another one is free. */
  arrives?: true;
  /** Goods come back: they were picked from a stock, but not from that of the warehouse which they enter. */
  comesBack?: true;
  /** The right that hides the prices of its lines. */
  pricesHiddenBy: "sale_price" | "purchase_price" | "always";
}

const out = "出库仓库";
const into = "入库仓库";

/** Kinds of bill as their goods lines know them. */
const billModules = {
  xs: { side: "sale", chooseType: 4, warehouseTips: out, pricesHiddenBy: "sale_price" },
  xsyd: { side: "sale", chooseType: 4, warehouseTips: out, pricesHiddenBy: "sale_price" },
  xsth: { side: "sale", chooseType: 5, warehouseTips: into, comesBack: true, pricesHiddenBy: "sale_price" },
  ls: { side: "sale", chooseType: 6, warehouseTips: out, pricesHiddenBy: "sale_price" },
  jh: { side: "purchase", chooseType: 1, warehouseTips: into, arrives: true, pricesHiddenBy: "purchase_price" },
  jhyd: { side: "purchase", chooseType: 1, warehouseTips: into, arrives: true, pricesHiddenBy: "purchase_price" },
  jhth: { side: "purchase", chooseType: 3, warehouseTips: out, pricesHiddenBy: "purchase_price" },
  qtrk: { chooseType: 10, warehouseTips: into, arrives: true, pricesHiddenBy: "purchase_price" },
  qtck: { chooseType: 11, warehouseTips: out, pricesHiddenBy: "sale_price" },
  db: { chooseType: 1, scanType: 11, warehouseTips: out, pricesHiddenBy: "always" },
} as const satisfies Record<string, BillModule>;

export type BillModuleCode = keyof typeof billModules;

export const billModule = (code: string): BillModule | undefined =>
  Object.hasOwn(billModules, code) ? billModules[code as BillModuleCode] : undefined;

export const isSaleModule = (code: string) => billModule(code)?.side === "sale";
export const isPurchaseModule = (code: string) => billModule(code)?.side === "purchase";

export interface GoodsPrices<Price> {
  buy: Price;
  sell: Price;
  retail: Price;
}

type PriceColumn = keyof GoodsPrices<unknown>;

/** The one rule for the price that lines start with, by what their bill is about. */
function priceColumn(chooseType: number, saleType: string): PriceColumn | undefined {
  if ([1, 3, 10].includes(chooseType)) return "buy";
  if ([6, 11].includes(chooseType)) return "sell";
  if (![4, 5].includes(chooseType)) return undefined;
  return saleType === "xs" ? "sell" : saleType === "ls" ? "retail" : undefined;
}

/** The price by which lists and scans know a goods: only there do retail sales have a type of their own. */
export const listedColumn = (chooseType: number, saleType: string): PriceColumn =>
  (chooseType === 6 ? "retail" : priceColumn(chooseType, saleType || "xs")) ?? "sell";

export function getPriceByChooseType<Price>(
  chooseType: number,
  saleType: string,
  prices: GoodsPrices<Price>,
): Price | 0 {
  const column = priceColumn(chooseType, saleType);
  return column ? prices[column] : 0;
}
