import { accDiv, accMul, accSub, isZero } from "../../accCalc";
import { decimalPrice } from "../global";

type Amount = string | number;

/** A discount on the sum of a bill's lines: entered as a rate, as an amount, or by the total that it leaves. */
export interface Discounted {
  /** Exact sum of the lines. */
  total: Amount;
  discountType: "rate" | "val";
  discount_rate: Amount;
  discount_val: Amount;
  /** The total after the discount. */
  discount: Amount;
  /** The field that the user went into last; late events of another do not overrule it. */
  discountChangeFlag: "" | "rate" | "val" | "discount";
  /** Agreed on the bill that this one is made from; holds until somebody types an amount. */
  agreed: Agreed | null;
}

/** What was agreed for goods that would cost `total`. */
export interface Agreed {
  total: Amount;
  discount: Amount;
}
export type DiscountField = "discount_rate" | "discount_val" | "discount";

export const noDiscount = (): Discounted => ({
  total: "",
  discountType: "rate",
  discount_rate: "100",
  discount_val: "0",
  discount: "",
  discountChangeFlag: "",
  agreed: null,
});

/** How many percent of the lines' total an amount is. */
const share = (m: Discounted, amount: Amount) =>
  isZero(m.total) ? 100 : decimalPrice(accMul(accDiv(amount, m.total), 100));

/** Rate and amount of the discount, from the discounted total. */
export function handleDiscountRate(m: Discounted) {
  m.discount_val = decimalPrice(accSub(m.total, m.discount));
  m.discount_rate = share(m, m.discount);
}

/** More or less of the goods costs more or less in proportion, all of them what was agreed. */
export function inProportion(agreed: Agreed | null, total: number): Amount {
  if (!agreed || isZero(agreed.total)) return total;
  const isAll = accSub(decimalPrice(total), agreed.total) === 0;
  return isAll ? agreed.discount : decimalPrice(accDiv(accMul(total, agreed.discount), agreed.total));
}

/** New lines count in full, or as agreed, and the discount says so. */
export function followTotal(m: Discounted, total: number) {
  m.total = total;
  m.discount = inProportion(m.agreed, total);
  handleDiscountRate(m);
}

/** A field that is only touched reports its old value: that must not round an agreed amount. */
const isSame = (a: Amount, b: Amount) => a !== "" && b !== "" && accSub(a, b) === 0;

/** The two other fields follow the typed one; true when the discounted total is another now. */
export function typeDiscount(m: Discounted, field: DiscountField, typed: Amount): boolean {
  if (isSame(typed, m[field])) return false;
  m[field] = typed;
  m.agreed = null;
  if (field === "discount") {
    handleDiscountRate(m);
    return true;
  }
  const isRate = field === "discount_rate";
  const discount = decimalPrice(isRate ? accDiv(accMul(m.total, typed), 100) : accSub(m.total, typed));
  if (isRate) m.discount_val = decimalPrice(accSub(m.total, discount));
  else m.discount_rate = share(m, discount);
  if (m.discountChangeFlag === "discount") return false;
  m.discount = discount;
  return true;
}
