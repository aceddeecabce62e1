import type { Decimal } from "../../contract/decimal";
import type { RightCode } from "../../contract/rights";
import type { Call } from "./call";
import { writers } from "./texts";
import type { User } from "./users";

/**
 * What a figure tells its reader: what goods cost, what they are sold for, or both, as a profit does. "free": neither;
 * the right of its path is enough.
 */
export type Tells = "cost" | "sale" | "profit" | "free";

const hiding: Record<Tells, readonly RightCode[]> = {
  cost: ["purchase_price"],
  sale: ["sale_price"],
  profit: ["purchase_price", "sale_price"],
  free: [],
};

export const hides = ({ isOwner, codes }: User, tells: Tells) =>
  !isOwner && hiding[tells].some((code) => codes.has(code));

export const HIDDEN = "0.00";

/** Writes the figures of lists, reports and counts. Each states what it tells; who may not see that reads 0.00. */
export function tellers({ db, user }: Pick<Call, "db" | "user">) {
  const { money, priceOf, percent, quantity } = writers(db);
  return {
    quantity,
    money: (amount: string | number, tells: Tells) => (hides(user, tells) ? HIDDEN : money(amount)),
    priceOf: (amount: Decimal, nums: Decimal, tells: Tells) => (hides(user, tells) ? HIDDEN : priceOf(amount, nums)),
    percent: (part: Decimal, whole: Decimal, tells: Tells) => (hides(user, tells) ? HIDDEN : percent(part, whole)),
  };
}
export type Tellers = ReturnType<typeof tellers>;
