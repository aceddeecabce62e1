import type { SoldTo } from "@contract/replies/reports";
import type { Cell, Summary } from "@/components/report/cells";
import { orNone, unitOf, type ReportedGoods } from "@/components/report/goods";

type Named = { name: string } | null;

/** Figures of sales, as every report on them names them. */
interface Sold {
  totalGoods: string;
  avg: string;
  sales: string;
  cashier: string;
  totalVolume: string;
  cost: string;
  grossProfit: string;
  grossProfitRate: string;
  tax_avg: string;
  tax: string;
  tax_total: string;
  otherCost: string;
}
export interface SoldGoods extends Sold {
  goodsinfo: ReportedGoods;
  attr: Named;
  warehouseinfo: Named;
  totalGoods1: string;
}
export interface SoldThere extends Sold {
  name: string;
  totalBillNotMinus: number;
  isEnableNums1: number;
  allGoods1: string;
}

const amounts: readonly Cell<Sold>[] = [
  { label: "均价", value: "avg", tells: "sales" },
  { label: "销售金额", value: "sales", tells: "sales" },
  { label: "零售金额", value: "cashier", tells: "sales" },
  { label: "总销售额", value: "totalVolume", tells: "sales" },
  { label: "成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "grossProfit", tells: "profit", strong: true },
  { label: "毛利率", value: "grossProfitRate", tells: "profit", strong: true },
  { label: "含税均价", value: "tax_avg", of: "tax", tells: "sales" },
  { label: "税额", value: "tax", of: "tax", tells: "sales" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sales", alone: true },
];
const share: Cell<Sold> = { label: "分摊成本", value: "otherCost", of: "expenses" };

export const goodsCells: readonly Cell<SoldGoods>[] = [
  { label: "规格型号", value: ({ goodsinfo }) => orNone(goodsinfo.spec) },
  { label: "仓库", value: ({ warehouseinfo }) => warehouseinfo?.name ?? "所有仓库" },
  { label: "商品数", value: ({ totalGoods, goodsinfo }) => totalGoods + unitOf(goodsinfo) },
  ...amounts,
  { label: "副数量", value: "totalGoods1", ifSet: true },
  share,
];

export const warehouseCells = (goods: ReportedGoods): readonly Cell<SoldThere>[] => [
  { label: "商品数", value: ({ totalGoods }) => totalGoods + unitOf(goods) },
  ...amounts,
  { label: "副数量", value: ({ isEnableNums1, allGoods1 }) => (Number(isEnableNums1) ? allGoods1 : ""), ifSet: true },
  share,
];

export interface SoldBill extends Sold {
  number: string;
  time: string;
  customerinfo: Named;
  type: { nod: number; name: string } | null;
  totalGoods1: string;
  netProfit: string;
  netProfitRate: string;
  actual: string;
  money: string;
  discount: string;
  saleCost: string;
}
export const billCells: readonly Cell<SoldBill>[] = [
  { label: "客户", value: ({ customerinfo }) => orNone(customerinfo?.name), wide: true },
  { label: "类型", value: ({ type }) => orNone(type?.name) },
  { label: "商品数", value: "totalGoods" },
  { label: "均价", value: "avg", tells: "sales" },
  { label: "总销售额", value: "totalVolume", tells: "sales" },
  { label: "成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "grossProfit", tells: "profit", strong: true },
  { label: "毛利率", value: "grossProfitRate", tells: "profit", strong: true },
  { label: "净利润", value: "netProfit", of: "noTax", tells: "profit" },
  { label: "净利润率", value: "netProfitRate", of: "noTax", tells: "profit" },
  { label: "实际金额", value: "actual", tells: "sales" },
  { label: "实收金额", value: "money", tells: "sales" },
  { label: "优惠金额", value: "discount", tells: "sales" },
  { label: "其他费用", value: "saleCost", tells: "sales" },
  { label: "副数量", value: "totalGoods1", ifSet: true },
  { label: "税额", value: "tax", of: "tax", tells: "sales" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sales" },
  { label: "单据支出", value: "otherCost", of: "expenses" },
];

export interface SoldLine extends Sold {
  goodsinfo: ReportedGoods;
  attr: Named;
  is_package: number;
  price: string;
  nums: string;
  isEnableNums1: number;
  nums1: string;
}
export const lineCells: readonly Cell<SoldLine>[] = [
  { label: "成\u00a0\u00a0\u00a0本", value: "cost", tells: "cost" },
  { label: "毛利", value: "grossProfit", tells: "profit" },
  { label: "毛利率", value: "grossProfitRate", tells: "profit" },
  { label: "副数量", value: ({ isEnableNums1, nums1 }) => (Number(isEnableNums1) ? nums1 : ""), ifSet: true },
  { label: "单据支出", value: "otherCost", of: "expenses" },
  { label: "税额", value: "tax", of: "tax", tells: "sales" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sales" },
];

export const customerCells: readonly Cell<SoldTo>[] = [
  { label: "销售额", value: "total", tells: "sales" },
  { label: "销售笔数", value: ({ bill }) => String(bill) },
  { label: "销售毛利", value: "gross", tells: "profit", strong: true },
  { label: "退货额", value: "reTotal", tells: "sales" },
];
export const customerDetailCells: readonly Cell<SoldTo>[] = [
  { label: "销售数量", value: "nums" },
  { label: "销售笔数", value: ({ bill }) => String(bill) },
  { label: "销售金额", value: "total", tells: "sales" },
  { label: "销售成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "gross", tells: "profit", strong: true },
  { label: "销售毛利率", value: "grossRate", tells: "profit", strong: true },
  { label: "退货数量", value: "reNums" },
  { label: "退货笔数", value: ({ reBill }) => String(reBill) },
  { label: "退货额", value: "reTotal", tells: "sales" },
  { label: "退货率", value: "reRate" },
  { label: "应收欠款", value: ({ customerinfo }) => customerinfo.arrears, alone: true },
  { label: "税额", value: "tax", of: "tax", tells: "sales" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sales" },
  { label: "退货税额", value: "re_tax", of: "tax", tells: "sales" },
  { label: "退货价税合计", value: "re_tax_total", of: "tax", tells: "sales" },
  { label: "销售副数量", value: ({ jc_nums1, nums1 }) => (Number(jc_nums1) ? nums1 : ""), ifSet: true },
  { label: "退货副数量", value: ({ jc_nums1, reNums1 }) => (Number(jc_nums1) ? reNums1 : ""), ifSet: true },
  { label: "单据支出", value: "otherCost", of: "expenses" },
];

const before = { cost: "costBef", gross: "grossProfitBef", rate: "grossProfitRateBef", net: "netProfitBef" };

/** The reports name the same sums; only the words of the breakdown differ. */
const profits = (
  words: { cost: string; gross: string; rate: string; net: string },
  gross = "grossProfit",
  rate = "grossProfitRate",
) => {
  const cost: Summary = {
    label: "成本",
    field: "cost",
    isMoney: true,
    isCost: true,
    parts: [{ text: words.cost, field: before.cost }],
  };
  const profit: Summary = {
    label: "销售毛利",
    field: gross,
    isMoney: true,
    isCost: true,
    parts: [{ text: words.gross, field: before.gross }],
  };
  const share: Summary = {
    label: "毛利率",
    field: rate,
    isCost: true,
    parts: [{ text: words.rate, field: before.rate, isRate: true }],
  };
  const net: Summary = {
    label: "纯利润",
    field: "netProfit",
    isMoney: true,
    isCost: true,
    parts: [{ text: words.net, field: before.net }],
  };
  return { cost, profit, share, net };
};
const volume: Summary = { label: "总销售额", field: "sales", isMoney: true };
const besides: readonly Summary[] = [
  { label: "其他收入", field: "otG", isMoney: true },
  { label: "其他支出", field: "otP", isMoney: true },
];

const shared = profits({ cost: "分摊前成本：", gross: "分摊前毛利：", rate: "分摊前毛利率：", net: "分摊前纯利：" });
const withoutExpenses = {
  cost: "成本(不含支出)：",
  gross: "毛利(不含支出)：",
  rate: "毛利率(不含支出)：",
  net: "纯利(不含支出)：",
};
const ofBills = profits(withoutExpenses);
const ofCustomers = profits(withoutExpenses, "gross", "grossRate");

export const goodsSummary: readonly Summary[] = [
  { label: "销售商品数", field: "totalGoods" },
  volume,
  ...[shared.cost, shared.profit, shared.share],
  ...besides,
  shared.net,
  { label: "销售副数量", field: "totalGoods1", ifSet: true },
];
export const billSummary: readonly Summary[] = [
  { label: "销售笔数", field: "totalBill" },
  volume,
  ...[ofBills.cost, ofBills.profit, ofBills.share],
  ...besides,
  ofBills.net,
  { label: "其他费用", field: "saleCost", isMoney: true },
];
export const customerSummary: readonly Summary[] = [
  { label: "销售笔数", field: "bill" },
  { ...volume, field: "total" },
  ...[ofCustomers.cost, ofCustomers.profit, ofCustomers.share],
];
