import { billKinds, type PageModule } from "../../contract/bills";
import type { Partner } from "../books/openItems";

export interface GoodsKind {
  partner?: Partner;
  /** "made": goods go in, others come out of them. "ordered": nothing moves yet. */
  goods: "out" | "in" | "across" | "made" | "ordered";
  /** What comes in brings its own price; other goods come in at the cost of their time. */
  hasOwnCost?: true;
  /** Code in the books of stock and partners. Retail bills have their own in the stock book. */
  type: number;
  retailType?: number;
  /** How the amount due comes about: from discount, cost and deposit, the same for an order, or as it was typed. */
  due?: "worked" | "ordered" | "typed";
  /** 1: the partner's arrears grow by what stays open. */
  owes?: 1 | -1;
  /** What moves on the settlement account, and its code and text there. */
  pays?: { amount: "money" | "deposit"; sign: 1 | -1; type: number; text: string; retailText?: string };
  /** Code of expense items in the account's ledger. */
  expenses?: number;
  points?: { sign: 1 | -1; type: number };
  /** The kind that it can be made from, and the field that names that bill at the first save. */
  source?: { kind: PageModule; field: string };
  /** The lines' discount is posted as 0.9, not 90. */
  hasFraction?: true;
  /** Companies that allow it enter goods given back as a negative quantity. */
  takesBack?: true;
  /** An order's states, as its list shows them. */
  states?: [none: string, partly: string, fully: string];
}

/** What the kinds of goods bill move. Everything else is the same for all. */
const goodsKinds = {
  sale: {
    ...{ partner: "customer", goods: "out", type: 4, retailType: 6, due: "worked", owes: 1, expenses: 22 },
    pays: { amount: "money", sign: 1, type: 2, text: "销售收入", retailText: "零售收入" },
    points: { sign: 1, type: 5 },
    source: { kind: "sor", field: "source" },
    ...{ hasFraction: true, takesBack: true },
  },
  reSale: {
    ...{ partner: "customer", goods: "in", type: 5, retailType: 7, due: "typed", owes: -1 },
    pays: { amount: "money", sign: -1, type: 4, text: "销售退货", retailText: "零售退货" },
    points: { sign: -1, type: 6 },
    source: { kind: "sale", field: "sale_id" },
  },
  sor: {
    ...{ partner: "customer", goods: "ordered", type: 0, due: "ordered", hasFraction: true },
    pays: { amount: "deposit", sign: 1, type: 16, text: "销售预定定金" },
    states: ["未出库", "部分出库", "已出库"],
  },
  purchase: {
    ...{ partner: "supplier", goods: "in", hasOwnCost: true, type: 1, due: "worked", owes: 1, expenses: 23 },
    pays: { amount: "money", sign: -1, type: 1, text: "进货支出" },
    source: { kind: "bor", field: "source" },
  },
  rePurchase: {
    ...{ partner: "supplier", goods: "out", type: 3, due: "typed", owes: -1 },
    pays: { amount: "money", sign: 1, type: 3, text: "进货退货" },
    source: { kind: "purchase", field: "purchase_id" },
  },
  bor: {
    ...{ partner: "supplier", goods: "ordered", type: 0, due: "ordered" },
    pays: { amount: "deposit", sign: -1, type: 15, text: "进货预定定金" },
    states: ["未入库", "部分入库", "已入库"],
  },
  otSale: { goods: "out", type: 11 },
  otPurchase: { goods: "in", hasOwnCost: true, type: 10 },
  allocation: { goods: "across", type: 18 },
  packdis: { goods: "made", type: 19 },
} as const satisfies Partial<Record<PageModule, GoodsKind>>;

export type GoodsBillKind = keyof typeof goodsKinds;

export const goodsKind = (kind: PageModule): GoodsKind | undefined =>
  Object.hasOwn(goodsKinds, kind) ? goodsKinds[kind as GoodsBillKind] : undefined;

/** Receipts and payments, with their codes in the books of partners and accounts. */
export const moneyKinds = {
  gather: { partner: "customer", type: 15, account: { type: 5, sign: 1, text: "收款" }, askAccount: "请选择收款账户" },
  payment: {
    partner: "supplier",
    type: 16,
    account: { type: 6, sign: -1, text: "付款" },
    askAccount: "请选择付款账户",
  },
} as const;
export type MoneyBillKind = keyof typeof moneyKinds;
export const isMoneyKind = (kind: PageModule): kind is MoneyBillKind => Object.hasOwn(moneyKinds, kind);

export const titleOf = (kind: PageModule) => billKinds[kind].title;
