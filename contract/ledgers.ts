import { isBillKind, listedTitle, type GoodsBillKind, type BillKind } from "./bills";

/**
 * Codes of what moves goods and arrears, in their books, in reports and as filters. Retail bills have their own. They are
 * stored: none ever changes, and a new one takes the number after the highest.
 */
export const moveCodes = {
  purchase: 1,
  rePurchase: 3,
  sale: 4,
  reSale: 5,
  retail: 6,
  reRetail: 7,
  otPurchase: 10,
  otSale: 11,
  roomCheck: 12,
  openingStock: 13,
  openingCustomer: 14,
  gather: 15,
  payment: 16,
  openingSupplier: 17,
  allocation: 18,
  packdis: 19,
  revaluation: 20,
} as const satisfies Record<Exclude<GoodsBillKind, "sor" | "bor"> | (string & {}), number>;
export type MoveCode = (typeof moveCodes)[keyof typeof moveCodes];

/** What moves goods without a price of its own: the ledger tells what they cost, to whoever may see that. */
export const movesAtCost: readonly number[] = [
  moveCodes.roomCheck,
  moveCodes.openingStock,
  moveCodes.allocation,
  moveCodes.packdis,
  moveCodes.revaluation,
];

/** Codes of what moves the money of an account: numbers of their own, a sale is 2 here. */
export const accountCodes = {
  purchase: 1,
  sale: 2,
  rePurchase: 3,
  reSale: 4,
  bor: 15,
  sor: 16,
  gather: 5,
  payment: 6,
  otGather: 7,
  otPayment: 8,
  opening: 11,
  openingChanged: 12,
  saleExpense: 22,
  purchaseExpense: 23,
  store: 24,
} as const;
export type AccountCode = (typeof accountCodes)[keyof typeof accountCodes];

/** Codes of what moves a customer's points. */
export const pointCodes = { byHand: 3, exchange: 4, sale: 5, reSale: 6 } as const;
export type PointCode = (typeof pointCodes)[keyof typeof pointCodes];

const kindsBy = (codes: Record<string, number>): Partial<Record<number, BillKind>> =>
  Object.fromEntries(Object.entries(codes).flatMap(([name, code]) => (isBillKind(name) ? [[code, name]] : [])));

/** What the bills behind the codes are called. */
export const moveTitles: Partial<Record<number, string>> = {
  ...Object.fromEntries(Object.entries(kindsBy(moveCodes)).map(([code, kind]) => [code, listedTitle(kind!)])),
  [moveCodes.retail]: "零售单",
  [moveCodes.reRetail]: "零售退货单",
  [moveCodes.openingCustomer]: "期初欠款单",
  [moveCodes.openingSupplier]: "期初欠款单",
};

/** The bills behind what moves on an account. */
export const accountKinds: Partial<Record<number, BillKind>> = {
  ...kindsBy(accountCodes),
  [accountCodes.saleExpense]: "sale",
  [accountCodes.purchaseExpense]: "purchase",
};
