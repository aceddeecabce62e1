import type { Coded } from "../named";

/** Sums over everything that a report on sales selects; `…Bef` are without the bills' expenses. */
type Sums<Gross extends string, Rate extends string> = Record<
  "cost" | Gross | Rate | "costBef" | "grossProfitBef" | "grossProfitRateBef",
  string
>;
interface Profit extends Sums<"grossProfit", "grossProfitRate"> {
  totalBill: number;
  totalGoods: string;
  totalGoods1: string;
  sales: string;
  netProfit: string;
  netProfitBef: string;
  /** Other income and expense of the period. */
  otG: string;
  otP: string;
}

interface Titled {
  name: string;
}
/** What reports tell of a goods beside its figures. */
export interface ReportedGoods {
  id: number;
  name: string;
  number: string;
  spec: string;
  location: string;
  img: string;
  imgBig: string;
  brandinfo: Titled | null;
  unitinfo: Titled | null;
}

/** Figures of what was sold, or of what was bought, as the reports by goods and by bill name them. */
type Traded = Record<"totalGoods" | "totalGoods1" | "avg" | "tax" | "tax_avg" | "tax_total" | "otherCost", string>;
export type Sold = Traded &
  Record<"sales" | "cashier" | "totalVolume" | "cost" | "grossProfit" | "grossProfitRate", string>;
type Bought = Traded & Record<"purchases" | "totalNoCost", string>;
/** Beside what was bought: what went back. */
export type Kept = Bought & Record<"backGoods" | "backGoods1" | "backPurchases" | "backRate", string>;

/** Of a goods, or of one of its items. */
type OfGoods<Figures> = Figures & {
  goodsinfo: ReportedGoods;
  attr: Titled | null;
  /** null stands for all of them. */
  warehouseinfo: Titled | null;
};
type InWarehouse<Figures> = Figures & {
  name: string;
  totalBillNotMinus: number;
  isEnableNums1: number;
  allGoods1: string;
};
/** One goods with its figures in each warehouse. */
export interface Split<Row> {
  goodsInfo: ReportedGoods;
  wareInfo: Titled;
  wareDisplay: number;
  wareList: Row[];
}
type OfBill<Figures> = Figures & { number: string; time: string; type: Coded };
/** A line of a bill. */
export interface ReportedLine extends Record<"price" | "nums" | "nums1" | "totalVolume", string> {
  goodsinfo: ReportedGoods;
  attr: Titled | null;
  is_package: number;
  isEnableNums1: number;
}

export type BoughtSums = Pick<Bought, "totalGoods" | "totalGoods1" | "purchases" | "totalNoCost" | "otherCost"> & {
  totalBill: number;
};

export type SoldGoods = OfGoods<Sold>;
export type SoldThere = InWarehouse<Sold>;
export type SoldBill = OfBill<Sold> &
  Record<"netProfit" | "netProfitRate" | "actual" | "money" | "discount" | "saleCost", string> & {
    customerinfo: Titled | null;
  };
export type SoldLine = ReportedLine & Sold;

export type BoughtGoods = OfGoods<Kept>;
export type BoughtThere = InWarehouse<Kept>;
export type BoughtBill = OfBill<Bought> & { supplierinfo: Titled | null; purchaseCost: string };
export type BoughtLine = ReportedLine & Bought;

/** What one customer bought, and what he brought back. */
export interface SoldTo {
  customerinfo: { name: string; arrears: string };
  total: string;
  bill: number;
  nums: string;
  cost: string;
  gross: string;
  grossRate: string;
  otherCost: string;
  tax: string;
  tax_total: string;
  reTotal: string;
  reNums: string;
  reBill: number;
  reRate: string;
  re_tax: string;
  re_tax_total: string;
  /** 1 where goods have a second quantity. */
  jc_nums1: number;
  nums1: string;
  reNums1: string;
}

/** What one person sold. */
export interface Seller {
  id: number;
  name: string;
  allnums: string;
  total_bill: number;
  total_sale: string;
  total_discount: string;
  total_cost: string;
  total_actual: string;
  total_money: string;
  selling_cost: string;
  total_gross: string;
  total_gross_percent: string;
  isEnableNums1: number;
  allnums1: string;
}

/** A goods, or one of its items, in the order in which they sell. */
export interface Ranked {
  img: string;
  imgBig: string;
  name: string;
  attr: string;
  number: string;
  spec: string;
  location: string;
  brand: string;
  class: string;
  code: string;
  data: string;
  totalNums: string;
  isEnableNums1: number;
  nums1: string;
}

export interface ReportReplies {
  "/profit_by_goods/count": Profit;
  /** With what the bills added to their lines. */
  "/profit_by_bill/count": Profit & { saleCost: string };
  "/profit_by_cus/count": Sums<"gross", "grossRate"> & { bill: number; total: string };
  "/purchase_by_goods/count": BoughtSums;
  "/purchase_by_bill/count": BoughtSums;
  "/profit_by_goods/detail": Split<SoldThere>;
  "/purchase_by_goods/detail": Split<BoughtThere>;
  "/profit_by_bill/detail": { list: SoldLine[] };
  "/purchase_by_bill/detail": { list: BoughtLine[] };
}
export interface ReportRows {
  "/profit_by_goods/lists": SoldGoods;
  "/profit_by_bill/lists": SoldBill;
  "/purchase_by_goods/lists": BoughtGoods;
  "/purchase_by_bill/lists": BoughtBill;
  "/profit_by_cus/lists": SoldTo;
  "/commission/countFormList": Seller;
  "/rank/goodsFormList": Ranked;
}
