import type { GoodsBill } from "@contract/replies/loadedBills";
import { accAdd, accDiv, accMul, accSub, isZero } from "../../accCalc";
import { decimalPrice } from "../global";
import { sumAdded } from "./lines";

type Amount = string | number;

interface LineSum {
  /** Exact sum of the lines. */
  total: Amount;
  /** The part of it for goods that the bill that this one was made from does not have, or not so many of. */
  added: Amount;
}

/** What was agreed for goods of another bill that would cost `total`. */
export interface Agreed {
  total: Amount;
  discount: Amount;
}

/** A discount on the sum of a bill's lines: entered as a rate, as an amount, or by the total that it leaves. */
export interface Discounted extends LineSum {
  /** Whether the screen shows the rate or the amount. */
  discountType: "rate" | "val";
  /** The total after the discount. */
  discount: Amount;
  /** What somebody has agreed for these goods, in the field in which he typed it. */
  typed: { field: DiscountField; value: Amount } | null;
  /** The field that the user went into last; late events of another do not overrule it. */
  discountChangeFlag: "" | "rate" | "val" | "discount";
  /** null for a bill that was made from no other: there a changed line ends the discount. */
  agreed: Agreed | null;
}
export type DiscountField = "discount_rate" | "discount_val" | "discount";

export const noDiscount = (): Discounted => ({
  total: "",
  added: 0,
  discountType: "rate",
  discount: "",
  typed: null,
  discountChangeFlag: "",
  agreed: null,
});

/** What is taken off the lines, however that was entered. */
export const discountOf = ({ total, discount }: Pick<Discounted, "total" | "discount">) =>
  decimalPrice(accSub(total, discount));

/** The discount in all the ways in which it can be entered. */
export function discountFields(m: Discounted) {
  const { total, discount, typed } = m;
  const percent = isZero(total) ? 100 : decimalPrice(accMul(accDiv(discount, total), 100));
  const fields: Record<DiscountField, Amount> = { discount, discount_rate: percent, discount_val: discountOf(m) };
  if (typed) fields[typed.field] = typed.value;
  return fields;
}

/** An amount for the whole bill settles what its agreed goods cost: all others keep their own price. */
function agreeOn({ total, added }: LineSum, amount: Amount): Agreed {
  // Where the others alone cost more than that, the agreed ones cost nothing, but never less.
  const least = Math.min(0, Number(amount));
  return { total: accSub(total, added), discount: Math.max(least, accSub(amount, added)) };
}

/** What a loaded bill keeps to, with `amount` for all of it; `isMade` while it is only made from another one. */
export function loadAgreed(reply: GoodsBill, amount: Amount, isMade: boolean): LineSum & { agreed: Agreed | null } {
  const sum = { total: reply.class.total, added: sumAdded(reply.chooseList) };
  const hasSource = isMade || !!reply.class.agreed;
  return { ...sum, agreed: hasSource ? agreeOn(sum, amount) : null };
}

/** A typed amount takes the place of the agreed one. An emptied field, or one for other goods alone, agrees nothing. */
export function agreeAnew(agreed: Agreed | null, sum: LineSum, typed: Amount): Agreed | null {
  if (!agreed || typed === "") return agreed;
  const anew = agreeOn(sum, typed);
  return isZero(anew.total) ? agreed : anew;
}

/** More or less of the agreed goods costs more or less in proportion, and what was added its own price. */
export function costOf(sum: LineSum, agreed: Agreed | null): Amount {
  if (!agreed || isZero(agreed.total)) return sum.total;
  const part = accSub(sum.total, sum.added);
  const isAll = accSub(decimalPrice(part), agreed.total) === 0;
  const cost = isAll ? agreed.discount : decimalPrice(accDiv(accMul(part, agreed.discount), agreed.total), true);
  return isZero(sum.added) ? cost : decimalPrice(accAdd(cost, sum.added));
}

/** The discounted total is `amount` now, whatever rate or amount was typed before. */
export function discountTo(m: Discounted, amount: Amount) {
  m.discount = amount;
  m.typed = null;
}

/** New lines count in full, or as agreed, and the discount says so. */
export function followTotal(m: Discounted, total: number, added = 0) {
  m.total = total;
  m.added = added;
  discountTo(m, costOf(m, m.agreed));
}

function discountedBy({ total }: Discounted, field: DiscountField, typed: Amount): Amount {
  if (field === "discount") return typed;
  return decimalPrice(field === "discount_rate" ? accDiv(accMul(total, typed), 100) : accSub(total, typed));
}

function agree(m: Discounted, typed: NonNullable<Discounted["typed"]>) {
  const { field, value } = typed;
  m.discount = discountedBy(m, field, value);
  m.typed = typed;
  m.agreed = agreeAnew(m.agreed, m, value === "" ? "" : m.discount);
}

/** The goods are the same, at other prices: what was typed for all of them stays, and the other fields follow. */
export function followPrices(m: Discounted, total: number, added = 0) {
  const { typed } = m;
  followTotal(m, total, added);
  if (typed && typed.value !== "") agree(m, typed);
}

/** What is typed once more must not round an agreed amount. */
const isSame = (a: Amount, b: Amount) => a !== "" && b !== "" && accSub(a, b) === 0;

/** The two other fields follow the typed one; true when the discounted total is another now. */
export function typeDiscount(m: Discounted, field: DiscountField, typed: Amount): boolean {
  const isLate = m.discountChangeFlag === "discount" && field !== "discount";
  if (isLate) return false;
  const value = { field, value: typed };
  if (isSame(typed, discountFields(m)[field])) {
    m.typed = value;
    return false;
  }
  const isEmptied = m.typed?.value === "";
  agree(m, value);
  // Emptied and left, a field takes back what nobody has typed.
  if (isEmptied && isSame(m.discount, costOf(m, m.agreed))) m.typed = null;
  return true;
}
