export interface GoodsPrices<Price> {
  buy: Price;
  sell: Price;
  retail: Price;
}

type PriceColumn = keyof GoodsPrices<unknown>;

/** What a price tells: what goods cost, or what they are sold for. */
export type PriceSide = "cost" | "sale";

/** What goods are looked up for. These numbers travel between phone and server. */
export const chooseTypes = {
  purchase: 1,
  rePurchase: 3,
  sale: 4,
  reSale: 5,
  retail: 6,
  otPurchase: 10,
  otSale: 11,
} as const;
type ChooseType = (typeof chooseTypes)[keyof typeof chooseTypes];

interface ChooseFacts {
  /** The side of the business whose partners have prices of their own. */
  side?: "sale" | "purchase";
  /**
   * Which of the goods' own prices a new line starts with, where its partner has none of his own; "bySaleType" is
   * wholesale or retail, as the bill says.
   */
  startsWith: PriceColumn | "bySaleType";
  /** The pieces are known already, in stock or sold: a scanned serial number finds its goods. */
  knowsSerials?: true;
}

const chooseFacts: Partial<Record<number, ChooseFacts>> = {
  [chooseTypes.purchase]: { side: "purchase", startsWith: "buy" },
  [chooseTypes.rePurchase]: { side: "purchase", startsWith: "buy", knowsSerials: true },
  [chooseTypes.sale]: { side: "sale", startsWith: "bySaleType", knowsSerials: true },
  [chooseTypes.reSale]: { side: "sale", startsWith: "bySaleType", knowsSerials: true },
  [chooseTypes.retail]: { side: "sale", startsWith: "sell", knowsSerials: true },
  [chooseTypes.otPurchase]: { startsWith: "buy" },
  [chooseTypes.otSale]: { startsWith: "sell", knowsSerials: true },
} satisfies Record<ChooseType, ChooseFacts>;

export const sideOf = (chooseType: number) => chooseFacts[chooseType]?.side;
export const knowsSerials = (chooseType: number) => !!chooseFacts[chooseType]?.knowsSerials;

/** What the price on a line tells. */
export const lineTells = (chooseType: number): PriceSide =>
  chooseFacts[chooseType]?.startsWith === "buy" ? "cost" : "sale";

export const isRetail = ({ chooseType, saleType }: { chooseType: number; saleType: string }) =>
  chooseType === chooseTypes.retail || saleType === "ls";

/** Which of the goods' own prices a bill goes by. What its partner paid last, or what his grade pays, comes first. */
function priceColumn(chooseType: number, saleType: string): PriceColumn | undefined {
  const column = chooseFacts[chooseType]?.startsWith;
  if (column !== "bySaleType") return column;
  if (saleType === "xs") return "sell";
  return saleType === "ls" ? "retail" : undefined;
}

/** The price by which lists and scans know a goods: only there do retail sales have a type of their own. */
export function listedColumn(chooseType: number, saleType: string): PriceColumn {
  if (chooseType === chooseTypes.retail) return "retail";
  return priceColumn(chooseType, saleType || "xs") ?? "sell";
}

export function getPriceByChooseType<Price>(
  chooseType: number,
  saleType: string,
  prices: GoodsPrices<Price>,
): Price | 0 {
  const column = priceColumn(chooseType, saleType);
  return column ? prices[column] : 0;
}

interface BillModule {
  side?: "sale" | "purchase";
  /** Tells the look-ups of goods which prices and stock the bill is about. What its own prices tell follows from it. */
  chooseType: ChooseType;
  /** Where scanned codes are looked up in another way: a serial number that leaves is in stock. */
  scanType?: ChooseType;
  warehouseTips: string;
  /** Goods come from outside: nothing is picked from the stock, so a scan needs no warehouse and another one is free. */
  arrives?: true;
  /** Goods come back: they were picked from a stock, but not from that of the warehouse which they enter. */
  comesBack?: true;
  /** Nobody sees prices on its lines. */
  hasNoPrices?: true;
}

const out = "出库仓库";
const into = "入库仓库";

/** Kinds of bill as their goods lines know them. */
const billModules = {
  xs: { side: "sale", chooseType: chooseTypes.sale, warehouseTips: out },
  xsyd: { side: "sale", chooseType: chooseTypes.sale, warehouseTips: out },
  xsth: { side: "sale", chooseType: chooseTypes.reSale, warehouseTips: into, comesBack: true },
  ls: { side: "sale", chooseType: chooseTypes.retail, warehouseTips: out },
  jh: { side: "purchase", chooseType: chooseTypes.purchase, warehouseTips: into, arrives: true },
  jhyd: { side: "purchase", chooseType: chooseTypes.purchase, warehouseTips: into, arrives: true },
  jhth: { side: "purchase", chooseType: chooseTypes.rePurchase, warehouseTips: out },
  qtrk: { chooseType: chooseTypes.otPurchase, warehouseTips: into, arrives: true },
  qtck: { chooseType: chooseTypes.otSale, warehouseTips: out },
  db: { chooseType: chooseTypes.purchase, scanType: chooseTypes.otSale, warehouseTips: out, hasNoPrices: true },
} as const satisfies Record<string, BillModule>;

export type BillModuleCode = keyof typeof billModules;

export const billModule = (code: string): BillModule | undefined =>
  Object.hasOwn(billModules, code) ? billModules[code as BillModuleCode] : undefined;

export const isSaleModule = (code: string) => billModule(code)?.side === "sale";
export const isPurchaseModule = (code: string) => billModule(code)?.side === "purchase";

/** What the prices on lines with this code tell. */
export const codeTells = (code: BillModuleCode) => lineTells(billModules[code].chooseType);
