/*
 * Lays out the profit reports as data: which values a row shows, and which sums stand in the
 * summary. A cell names a field of its row or derives the text with a function, and cells common
 * to several lists are built once and spread in. The sums come from a small factory that takes the
 * field names and wording of a report, and sumsAt receives them together with the address they
 * belong to. Marks such as tells, of and tellsCost travel with the entries; nothing is filtered
 * here.
 */
import type { ReportedGoods, Sold, SoldBill, SoldGoods, SoldLine, SoldThere, SoldTo } from "@contract/replies/reports";
import { sumsAt, type Cell, type Summary } from "@/components/report/cells";
import { orNone, unitOf } from "@/components/report/goods";

/**
 * Typed on Sold, the part that goods rows and warehouse rows have in common, so one list serves
 * both. A cell added here appears in both reports.
 */
const amounts: readonly Cell<Sold>[] = [
  { label: "均价", value: "avg", tells: "sale" },
  { label: "销售金额", value: "sales", tells: "sale" },
  { label: "零售金额", value: "cashier", tells: "sale" },
  { label: "总销售额", value: "totalVolume", tells: "sale" },
  { label: "成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "grossProfit", tells: "profit", strong: true },
  { label: "毛利率", value: "grossProfitRate", tells: "profit", strong: true },
  { label: "含税均价", value: "tax_avg", of: "tax", tells: "sale" },
  { label: "税额", value: "tax", of: "tax", tells: "sale" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sale", alone: true },
];
/**
 * Kept apart from the amounts because the second quantity stands between them and this cell.
 */
const share: Cell<Sold> = { label: "分摊成本", value: "otherCost", of: "expenses" };

/**
 * A row without warehouseinfo is captioned as covering all warehouses. The unit is joined to the
 * count, so that value is text and no longer a number to reckon with.
 */
export const goodsCells: readonly Cell<SoldGoods>[] = [
  { label: "规格型号", value: ({ goodsinfo }) => orNone(goodsinfo.spec), words: true },
  { label: "仓库", value: ({ warehouseinfo }) => warehouseinfo?.name ?? "所有仓库", words: true },
  { label: "商品数", value: ({ totalGoods, goodsinfo }) => totalGoods + unitOf(goodsinfo) },
  ...amounts,
  { label: "副数量", value: "totalGoods1", ifSet: true },
  share,
];

/**
 * A function, because the unit is taken from the goods passed in and not from the row of the
 * warehouse. isEnableNums1 goes through Number since the string "0" would count as true: "0" gives
 * an empty text, "1" gives allGoods1.
 */
export const warehouseCells = (goods: ReportedGoods): readonly Cell<SoldThere>[] => [
  { label: "商品数", value: ({ totalGoods }) => totalGoods + unitOf(goods) },
  ...amounts,
  { label: "副数量", value: ({ isEnableNums1, allGoods1 }) => (Number(isEnableNums1) ? allGoods1 : ""), ifSet: true },
  share,
];

/**
 * Does not spread the common amounts: a bill has net profit, discount and money received, but no
 * retail sum or taxed average. Its count stands without a unit. The net profit cells are marked
 * noTax and the tax cells tax, so the two groups belong to opposite cases.
 */
export const billCells: readonly Cell<SoldBill>[] = [
  { label: "客户", value: ({ customerinfo }) => orNone(customerinfo?.name), words: true, wide: true },
  { label: "类型", value: ({ type }) => orNone(type.name), words: true },
  { label: "商品数", value: "totalGoods" },
  { label: "均价", value: "avg", tells: "sale" },
  { label: "总销售额", value: "totalVolume", tells: "sale" },
  { label: "成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "grossProfit", tells: "profit", strong: true },
  { label: "毛利率", value: "grossProfitRate", tells: "profit", strong: true },
  { label: "净利润", value: "netProfit", of: "noTax", tells: "profit" },
  { label: "净利润率", value: "netProfitRate", of: "noTax", tells: "profit" },
  { label: "实际金额", value: "actual", tells: "sale" },
  { label: "实收金额", value: "money", tells: "sale" },
  { label: "优惠金额", value: "discount", tells: "sale" },
  { label: "其他费用", value: "saleCost", tells: "sale" },
  { label: "副数量", value: "totalGoods1", ifSet: true },
  { label: "税额", value: "tax", of: "tax", tells: "sale" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sale" },
  { label: "单据支出", value: "otherCost", of: "expenses" },
];

/**
 * The non-breaking spaces stretch the two characters to the width of longer labels; ordinary
 * spaces in a row may be collapsed into one when drawn.
 */
export const lineCells: readonly Cell<SoldLine>[] = [
  { label: "成\u00a0\u00a0\u00a0本", value: "cost", tells: "cost" },
  { label: "毛利", value: "grossProfit", tells: "profit" },
  { label: "毛利率", value: "grossProfitRate", tells: "profit" },
  { label: "副数量", value: ({ isEnableNums1, nums1 }) => (Number(isEnableNums1) ? nums1 : ""), ifSet: true },
  { label: "单据支出", value: "otherCost", of: "expenses" },
  { label: "税额", value: "tax", of: "tax", tells: "sale" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sale" },
];

/**
 * The short form for a list of customers. Its four values come back in the detail cells, where
 * total is captioned 销售金额.
 */
export const customerCells: readonly Cell<SoldTo>[] = [
  { label: "销售额", value: "total", tells: "sale" },
  { label: "销售笔数", value: ({ bill }) => String(bill) },
  { label: "销售毛利", value: "gross", tells: "profit", strong: true },
  { label: "退货额", value: "reTotal", tells: "sale" },
];
/**
 * Sales and returns stand side by side, the latter in fields that begin with re. One switch,
 * jc_nums1, decides on both second quantities, and both are empty when it is 0. The arrears come
 * from customerinfo and not from the sums of the report.
 */
export const customerDetailCells: readonly Cell<SoldTo>[] = [
  { label: "销售数量", value: "nums" },
  { label: "销售笔数", value: ({ bill }) => String(bill) },
  { label: "销售金额", value: "total", tells: "sale" },
  { label: "销售成本", value: "cost", tells: "cost" },
  { label: "销售毛利", value: "gross", tells: "profit", strong: true },
  { label: "销售毛利率", value: "grossRate", tells: "profit", strong: true },
  { label: "退货数量", value: "reNums" },
  { label: "退货笔数", value: ({ reBill }) => String(reBill) },
  { label: "退货额", value: "reTotal", tells: "sale" },
  { label: "退货率", value: "reRate", tells: "sale" },
  { label: "应收欠款", value: ({ customerinfo }) => customerinfo.arrears, alone: true },
  { label: "税额", value: "tax", of: "tax", tells: "sale" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "sale" },
  { label: "退货税额", value: "re_tax", of: "tax", tells: "sale" },
  { label: "退货价税合计", value: "re_tax_total", of: "tax", tells: "sale" },
  { label: "销售副数量", value: ({ jc_nums1, nums1 }) => (Number(jc_nums1) ? nums1 : ""), ifSet: true },
  { label: "退货副数量", value: ({ jc_nums1, reNums1 }) => (Number(jc_nums1) ? reNums1 : ""), ifSet: true },
  { label: "单据支出", value: "otherCost", of: "expenses" },
];

/** The reports name the same sums; only the words of the breakdown differ. */
const profits = <Gross extends string, Rate extends string>(
  words: { cost: string; gross: string; rate: string; net: string },
  gross: Gross,
  rate: Rate,
) => {
  // The main sum includes the shared expenses, and the part beneath it, from the field ending in
  // Bef, leaves them out. The other three sums follow the same pattern.
  const cost: Summary<"cost" | "costBef"> = {
    label: "成本",
    field: "cost",
    isMoney: true,
    tellsCost: true,
    parts: [{ text: words.cost, field: "costBef" }],
  };
  // The generic parameter keeps the literal name: "gross" gives Summary<"gross" |
  // "grossProfitBef">, so a misspelt field can still be caught. Profit is marked as telling the
  // cost because it gives it away beside the sales: 100 sold with a profit of 30 means a cost of
  // 70.
  const profit: Summary<Gross | "grossProfitBef"> = {
    label: "销售毛利",
    field: gross,
    isMoney: true,
    tellsCost: true,
    parts: [{ text: words.gross, field: "grossProfitBef" }],
  };
  // A rate, so it has no isMoney, and its part is marked isRate instead.
  const share: Summary<Rate | "grossProfitRateBef"> = {
    label: "毛利率",
    field: rate,
    tellsCost: true,
    parts: [{ text: words.rate, field: "grossProfitRateBef", isRate: true }],
  };
  const net: Summary<"netProfit" | "netProfitBef"> = {
    label: "纯利润",
    field: "netProfit",
    isMoney: true,
    tellsCost: true,
    parts: [{ text: words.net, field: "netProfitBef" }],
  };
  return { cost, profit, share, net };
};
/**
 * Lacks a field on purpose: goods and bills add "sales", customers add "total". The const
 * assertion keeps isMoney as the literal true.
 */
const volume = { label: "总销售额", isMoney: true } as const;
/**
 * Used for goods and bills, in both cases between the margin and the net profit, which is why the
 * sums of the factory are placed one by one.
 */
const besides: readonly Summary<"otG" | "otP">[] = [
  { label: "其他收入", field: "otG", isMoney: true },
  { label: "其他支出", field: "otP", isMoney: true },
];

/**
 * The goods report words its breakdown as before and after sharing out; bills and customers speak
 * of expenses left out. The fields beneath are the same.
 */
const shared = profits(
  { cost: "分摊前成本：", gross: "分摊前毛利：", rate: "分摊前毛利率：", net: "分摊前纯利：" },
  "grossProfit",
  "grossProfitRate",
);
const withoutExpenses = {
  cost: "成本(不含支出)：",
  gross: "毛利(不含支出)：",
  rate: "毛利率(不含支出)：",
  net: "纯利(不含支出)：",
};
const ofBills = profits(withoutExpenses, "grossProfit", "grossProfitRate");
/**
 * Customer sums call profit and rate gross and grossRate, but their breakdown still reads
 * grossProfitBef and grossProfitRateBef.
 */
const ofCustomers = profits(withoutExpenses, "gross", "grossRate");

/**
 * The fields must be those of the answer at this address, and the reports differ in them: a count
 * of bills is totalBill for bills and bill for customers.
 */
export const goodsSummary = sumsAt("/profit_by_goods/count", [
  { label: "销售商品数", field: "totalGoods" },
  { ...volume, field: "sales" },
  shared.cost,
  shared.profit,
  shared.share,
  ...besides,
  shared.net,
  { label: "销售副数量", field: "totalGoods1", ifSet: true },
]);
export const billSummary = sumsAt("/profit_by_bill/count", [
  { label: "销售笔数", field: "totalBill" },
  { ...volume, field: "sales" },
  ofBills.cost,
  ofBills.profit,
  ofBills.share,
  ...besides,
  ofBills.net,
  { label: "其他费用", field: "saleCost", isMoney: true },
]);
/**
 * Ends with the margin: neither other income and expenses nor net profit is listed for customers.
 */
export const customerSummary = sumsAt("/profit_by_cus/count", [
  { label: "销售笔数", field: "bill" },
  { ...volume, field: "total" },
  ofCustomers.cost,
  ofCustomers.profit,
  ofCustomers.share,
]);
