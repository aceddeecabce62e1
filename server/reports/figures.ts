import { exact } from "../../contract/decimal";
import { moveCodes } from "../../contract/ledgers";
import { among, broughtBackCodes, soldCodes } from "../books/codes";
import type { Tellers } from "../calls/tells";

const { retail, reRetail, purchase, rePurchase } = moveCodes;

/** Sums of what left the stock; what was brought back is taken off. */
export interface SoldFigures {
  /** Sales, without returns. */
  bills: number;
  nums: string;
  nums1: string;
  wholesale: string;
  retail: string;
  tax: string;
  cost: string;
  /** Share of the bills' expenses. */
  expense: string;
  /** Share of what the bills' heads add: further costs, less their discounts. */
  added: string;
}

const sum = (column: string, when = "") =>
  `decimal(ifnull(-sum(${when ? `iif(${when}, moved.${column}, 0)` : `moved.${column}`}), 0))`;
const isRetail = among("moved.type", [retail, reRetail]);

export const soldColumns = `count(DISTINCT iif(${among("moved.type", soldCodes)}, moved.bill, NULL)) AS bills,
  ${sum("amount")} AS nums, ${sum("nums1")} AS nums1, ${sum("total", `NOT ${isRetail}`)} AS wholesale,
  ${sum("total", isRetail)} AS retail, ${sum("tax")} AS tax, ${sum("cost")} AS cost, ${sum("other_cost")} AS expense,
  ${sum("added")} AS added`;

/** Returns alone, as what they are: above zero. */
const isBack = among("moved.type", broughtBackCodes);
const back = (column: string) => `decimal(ifnull(sum(iif(${isBack}, moved.${column}, 0)), 0))`;
export const broughtBackColumns = `count(DISTINCT iif(${isBack}, moved.bill, NULL)) AS reBills,
  ${back("amount")} AS reNums, ${back("nums1")} AS reNums1, ${back("total")} AS reTotal, ${back("tax")} AS reTax`;
export type BroughtBack = Record<"reNums" | "reNums1" | "reTotal" | "reTax", string> & { reBills: number };

/** Everything that the reports on sales say of such sums. */
export function soldTexts({ money, priceOf, quantity, percent }: Tellers, sold: SoldFigures) {
  const volume = exact(sold.wholesale).plus(sold.retail);
  const taxed = volume.plus(sold.tax);
  const cost = exact(sold.cost).plus(sold.expense);
  const gross = volume.minus(cost);
  const grossBef = volume.minus(sold.cost);
  return {
    sales: money(sold.wholesale, "sale"),
    cashier: money(sold.retail, "sale"),
    totalVolume: money(volume.toFixed(), "sale"),
    avg: priceOf(volume, sold.nums, "sale"),
    tax: money(sold.tax, "sale"),
    tax_avg: priceOf(taxed, sold.nums, "sale"),
    tax_total: money(taxed.toFixed(), "sale"),
    cost: money(cost.toFixed(), "cost"),
    otherCost: money(sold.expense, "free"),
    grossProfit: money(gross.toFixed(), "profit"),
    grossProfitRate: percent(gross, volume, "profit"),
    totalGoods: quantity(sold.nums),
    costBef: money(sold.cost, "cost"),
    grossProfitBef: money(grossBef.toFixed(), "profit"),
    grossProfitRateBef: percent(grossBef, volume, "profit"),
  };
}

/** Sums of what was bought, and apart from it of what went back. */
export type BoughtFigures = Record<
  "nums" | "nums1" | "total" | "tax" | "expense" | "backNums" | "backNums1" | "backTotal" | "backTax" | "backExpense",
  string
> & { bills: number };

const bought = (column: string) => `decimal(ifnull(sum(iif(moved.type = ${purchase}, moved.${column}, 0)), 0))`;
const sentBack = (column: string) => sum(column, `moved.type = ${rePurchase}`);
export const boughtColumns = `count(DISTINCT iif(moved.type = ${purchase}, moved.bill, NULL)) AS bills,
  ${bought("amount")} AS nums, ${bought("nums1")} AS nums1, ${bought("total")} AS total, ${bought("tax")} AS tax,
  ${bought("other_cost")} AS expense, ${sentBack("amount")} AS backNums, ${sentBack("nums1")} AS backNums1,
  ${sentBack("total")} AS backTotal, ${sentBack("tax")} AS backTax, ${sentBack("other_cost")} AS backExpense`;

/** What the reports on purchases say of goods bought; a bill's row takes off what went back. */
export function boughtTexts(
  { money, priceOf, quantity }: Tellers,
  sums: Pick<BoughtFigures, "nums" | "total" | "tax" | "expense">,
) {
  const purchases = exact(sums.total).plus(sums.expense);
  const taxed = purchases.plus(sums.tax);
  return {
    totalGoods: quantity(sums.nums),
    purchases: money(purchases.toFixed(), "cost"),
    totalNoCost: money(sums.total, "cost"),
    otherCost: money(sums.expense, "cost"),
    avg: priceOf(purchases, sums.nums, "cost"),
    tax: money(sums.tax, "cost"),
    tax_avg: priceOf(taxed, sums.nums, "cost"),
    tax_total: money(taxed.toFixed(), "cost"),
  };
}
