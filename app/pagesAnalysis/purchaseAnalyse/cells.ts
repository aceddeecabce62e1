/*
 * Describes the purchase reports as lists of cells: a label plus either a field name or a function
 * that works the text out from the row. Functions stand where a unit, a fallback or a switch has
 * its say. The goods and warehouse lists share the columns made by amounts, and the two summaries
 * share goodsBought, so an edit to either shows in two places.
 */
import type {
  BoughtBill,
  BoughtGoods,
  BoughtLine,
  BoughtSums,
  BoughtThere,
  Kept,
  ReportedGoods,
} from "@contract/replies/reports";
import { sumsAt, type Cell, type Summary } from "@/components/report/cells";
import { orNone, unitOf } from "@/components/report/goods";

/**
 * The unit comes in as a callback because goods rows carry it themselves while warehouse rows take
 * it from outside. Typing the row as never lets any callback through, so the compiler does not
 * check that it fits the rows its list is for.
 */
const amounts = (unit: (row: never) => string): readonly Cell<Kept>[] => [
  { label: "进货数量", value: (row) => row.totalGoods + unit(row as never) },
  { label: "进货额", value: "purchases", tells: "cost", strong: true },
  { label: "退货数量", value: (row) => row.backGoods + unit(row as never) },
  { label: "退货额", value: "backPurchases", tells: "cost" },
  { label: "退货率", value: "backRate" },
  { label: "均价", value: "avg", tells: "cost" },
  { label: "含税均价", value: "tax_avg", of: "tax", tells: "cost" },
  { label: "税额", value: "tax", of: "tax", tells: "cost" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "cost", alone: true },
];
const expenses: Cell<Kept> = { label: "单据支出", value: "otherCost", of: "expenses", tells: "cost" };

/**
 * 退货副数量 hangs on totalGoods1, not on backGoods1: without a purchased secondary quantity the cell
 * is "".
 */
export const goodsCells: readonly Cell<BoughtGoods>[] = [
  { label: "规格型号", value: ({ goodsinfo }) => orNone(goodsinfo.spec), words: true },
  { label: "仓库", value: ({ warehouseinfo }) => warehouseinfo?.name ?? "所有仓库", words: true },
  ...amounts(({ goodsinfo }: BoughtGoods) => unitOf(goodsinfo)),
  { label: "进货副数量", value: "totalGoods1", ifSet: true },
  { label: "退货副数量", value: ({ totalGoods1, backGoods1 }) => (totalGoods1 ? backGoods1 : ""), ifSet: true },
  expenses,
];

/**
 * Built anew for one goods, whose unit then stands behind the quantities of all its warehouse
 * rows.
 */
export const warehouseCells = (goods: ReportedGoods): readonly Cell<BoughtThere>[] => [
  ...amounts(() => unitOf(goods)),
  {
    label: "进货副数量",
    // Number() makes "0" count as off just like 0; tested bare, the string "0" would be truthy and
    // show the quantity.
    value: ({ isEnableNums1, allGoods1 }) => (Number(isEnableNums1) ? allGoods1 : ""),
    ifSet: true,
  },
  {
    label: "退货副数量",
    value: ({ isEnableNums1, backGoods1 }) => (Number(isEnableNums1) ? backGoods1 : ""),
    ifSet: true,
  },
  expenses,
];

export const billCells: readonly Cell<BoughtBill>[] = [
  { label: "供应商", value: ({ supplierinfo }) => orNone(supplierinfo?.name), words: true, wide: true },
  { label: "类型", value: ({ type }) => orNone(type.name), words: true },
  { label: "进货数量", value: "totalGoods" },
  { label: "进货额", value: "purchases", tells: "cost", strong: true },
  { label: "其他费用", value: "purchaseCost", tells: "cost" },
  { label: "均价", value: "avg", tells: "cost" },
  { label: "进货副数量", value: "totalGoods1", ifSet: true, alone: true },
  { label: "税额", value: "tax", of: "tax", tells: "cost" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "cost" },
  { label: "单据支出", value: "otherCost", of: "expenses", tells: "cost" },
];

export const lineCells: readonly Cell<BoughtLine>[] = [
  { label: "副数量", value: ({ isEnableNums1, nums1 }) => (Number(isEnableNums1) ? nums1 : ""), ifSet: true },
  { label: "单据支出", value: "otherCost", of: "expenses", tells: "cost" },
  { label: "税额", value: "tax", of: "tax", tells: "cost" },
  { label: "价税合计", value: "tax_total", of: "tax", tells: "cost" },
];

/**
 * Spread into billSummary as well, where 进货笔数 goes in front of these.
 */
const goodsBought: readonly Summary<keyof BoughtSums>[] = [
  { label: "进货商品数", field: "totalGoods" },
  { label: "进货副数量", field: "totalGoods1", ifSet: true },
  {
    label: "总进货额",
    field: "purchases",
    isMoney: true,
    tellsCost: true,
    parts: [
      { text: "进货总额（不含支出）:", field: "totalNoCost" },
      { text: "支付费用:", field: "otherCost" },
    ],
  },
];
export const goodsSummary = sumsAt("/purchase_by_goods/count", goodsBought);
export const billSummary = sumsAt("/purchase_by_bill/count", [
  { label: "进货笔数", field: "totalBill" },
  ...goodsBought,
]);
export const breakdownTitle = "金额组成";
