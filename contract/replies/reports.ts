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
}
export interface ReportRows {
  "/profit_by_cus/lists": SoldTo;
  "/commission/countFormList": Seller;
  "/rank/goodsFormList": Ranked;
}
