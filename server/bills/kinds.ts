import {
  billKinds,
  deedOf,
  goodsBillKinds,
  type BillFacts,
  type GoodsBillKind,
  type MoneyBillKind,
  type BillKind,
} from "../../contract/bills";
import {
  accountCodes,
  moveCodes,
  pointCodes,
  type AccountCode,
  type MoveCode,
  type PointCode,
} from "../../contract/ledgers";

interface GoodsMoves {
  /** "made": goods go in, others come out of them. "ordered": nothing moves yet. */
  goods: "out" | "in" | "across" | "made" | "ordered";
  /** What comes in brings its own price; other goods come in at the cost of their time. */
  hasOwnCost?: true;
  /** Code in the books of stock and partners; 0 for orders, which stand in neither. */
  type: MoveCode | 0;
  retailType?: MoveCode;
  /** How the amount due comes about: from discount, cost and deposit, the same for an order, or as it was typed. */
  due?: "worked" | "ordered" | "typed";
  /** 1: the partner's arrears grow by what stays open. */
  owes?: 1 | -1;
  /** What moves on the settlement account, and its code and text there. */
  pays?: { amount: "money" | "deposit"; sign: 1 | -1; type: AccountCode; text: string; retailText?: string };
  /** Code of expense items in the account's ledger. */
  expenses?: AccountCode;
  points?: { sign: 1 | -1; type: PointCode };
  /** The kind that it can be made from, and the field that names that bill at the first save. */
  source?: { kind: BillKind; field: string };
  /** An order's states, as its list shows them. */
  states?: [none: string, partly: string, fully: string];
}

/** What the kinds of goods bill move. Everything else is the same for all. */
const goodsMoves = {
  sale: {
    goods: "out",
    type: moveCodes.sale,
    retailType: moveCodes.retail,
    due: "worked",
    owes: 1,
    pays: { amount: "money", sign: 1, type: accountCodes.sale, text: "销售收入", retailText: "零售收入" },
    expenses: accountCodes.saleExpense,
    points: { sign: 1, type: pointCodes.sale },
    source: { kind: "sor", field: "source" },
  },
  reSale: {
    goods: "in",
    type: moveCodes.reSale,
    retailType: moveCodes.reRetail,
    due: "typed",
    owes: -1,
    pays: { amount: "money", sign: -1, type: accountCodes.reSale, text: "销售退货", retailText: "零售退货" },
    points: { sign: -1, type: pointCodes.reSale },
    source: { kind: "sale", field: "sale_id" },
  },
  sor: {
    goods: "ordered",
    type: 0,
    due: "ordered",
    pays: { amount: "deposit", sign: 1, type: accountCodes.sor, text: `${deedOf("sor")}定金` },
    states: ["未出库", "部分出库", "已出库"],
  },
  purchase: {
    goods: "in",
    hasOwnCost: true,
    type: moveCodes.purchase,
    due: "worked",
    owes: 1,
    pays: { amount: "money", sign: -1, type: accountCodes.purchase, text: "进货支出" },
    expenses: accountCodes.purchaseExpense,
    source: { kind: "bor", field: "source" },
  },
  rePurchase: {
    goods: "out",
    type: moveCodes.rePurchase,
    due: "typed",
    owes: -1,
    pays: { amount: "money", sign: 1, type: accountCodes.rePurchase, text: "进货退货" },
    source: { kind: "purchase", field: "purchase_id" },
  },
  bor: {
    goods: "ordered",
    type: 0,
    due: "ordered",
    pays: { amount: "deposit", sign: -1, type: accountCodes.bor, text: `${deedOf("bor")}定金` },
    states: ["未入库", "部分入库", "已入库"],
  },
  otSale: { goods: "out", type: moveCodes.otSale },
  otPurchase: { goods: "in", hasOwnCost: true, type: moveCodes.otPurchase },
  allocation: { goods: "across", type: moveCodes.allocation },
  packdis: { goods: "made", type: moveCodes.packdis },
} as const satisfies Record<GoodsBillKind, GoodsMoves>;

export type GoodsBillFacts = GoodsMoves & Pick<BillFacts, "partner" | "hasFraction" | "takesBack" | "pagetypes">;

const goodsKinds = new Map<BillKind, GoodsBillFacts>(
  goodsBillKinds.map((kind) => [kind, { ...billKinds[kind], ...goodsMoves[kind] }]),
);
export function goodsBillFacts(kind: GoodsBillKind): GoodsBillFacts;
export function goodsBillFacts(kind: BillKind): GoodsBillFacts | undefined;
export function goodsBillFacts(kind: BillKind) {
  return goodsKinds.get(kind);
}

export interface MoneyBillFacts {
  /** What it moves by its total: arrears fall, stored value grows. */
  moves?: { book: "arrears" } | { book: "stored"; type: AccountCode };
  /** What moves on the accounts, and how a missing one is asked for. */
  account?: { type: AccountCode; sign: 1 | -1; text: string; ask: string };
  /** Open bills up to its total, or as many advances as debts. */
  settles?: "debts" | "both";
  /** It says what it is for: one of the types of income (1) or of expenses (2). Its partner is only a name. */
  isFor?: 1 | 2;
}

/** What the bills of money alone move. */
const moneyKinds = {
  gather: {
    settles: "debts",
    moves: { book: "arrears" },
    account: { type: accountCodes.gather, sign: 1, text: "收款", ask: "请选择收款账户" },
  },
  payment: {
    settles: "debts",
    moves: { book: "arrears" },
    account: { type: accountCodes.payment, sign: -1, text: "付款", ask: "请选择付款账户" },
  },
  store: {
    moves: { book: "stored", type: accountCodes.store },
    account: { type: accountCodes.store, sign: 1, text: "收款", ask: "请选择收款账户" },
  },
  writeoff: { settles: "both" },
  otGather: {
    isFor: 1,
    account: { type: accountCodes.otGather, sign: 1, text: "其他收入", ask: "请选择收入账户" },
  },
  otPayment: {
    isFor: 2,
    account: { type: accountCodes.otPayment, sign: -1, text: "其他支出", ask: "请选择支出账户" },
  },
} as const satisfies Record<MoneyBillKind, MoneyBillFacts>;
export const isMoneyKind = (kind: BillKind): kind is MoneyBillKind => Object.hasOwn(moneyKinds, kind);

export const moneyBillFacts = (kind: MoneyBillKind): MoneyBillFacts => moneyKinds[kind];

/** The warehouses of transfers and assemblies are granted apart from those of other bills. */
export const warehouseGrant = ({ goods }: Pick<GoodsBillFacts, "goods">) =>
  goods === "across" || goods === "made" ? "db_warehouse" : "warehouse";

export const titleOf = (kind: BillKind) => billKinds[kind].title;
