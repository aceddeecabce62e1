import { accAdd, accDiv, accMul, accSub, decimalPrice, isZero } from "@/trait";

type Amount = string | number;

/** The money of a sale: from the sum of its lines to what is received now. */
export interface SaleMoney {
  /** Exact sum of the lines. */
  total: Amount;
  discountType: "rate" | "val";
  discount_rate: Amount;
  discount_val: Amount;
  /** The total after the discount. */
  discount: Amount;
  /** The discount field that the user went into last; late events of another do not overrule it. */
  discountChangeFlag: "" | "rate" | "val" | "discount";
  cost: Amount;
  /** Due: `discount` + `cost`. */
  actual: Amount;
  deposit: Amount;
  /** What the order's deposit still covers. */
  depositSup: Amount;
  /** Due after the deposit. */
  totalSum: Amount;
  /** The company keeps stored value for its customers. */
  isCz: boolean;
  /** Stored value is taken for this bill. */
  autoBalance: boolean;
  balanceOr: Amount;
  dk: Amount;
  balance: Amount;
  /** Whether the stored value taken follows the due; a saved bill's does once its customer is known. */
  isDkFree: boolean;
  money: Amount;
  /** All that is due counts as received. */
  isAutoComplete: boolean;
  /** Points for each unit of money; 0 for none. */
  integral: Amount;
  integral_val: Amount;
}

export const startMoney = (): SaleMoney => ({
  total: "",
  discountType: "rate",
  discount_rate: "100",
  discount_val: "0",
  discount: "",
  discountChangeFlag: "",
  cost: "",
  actual: "",
  deposit: "",
  depositSup: 0,
  totalSum: 0,
  isCz: false,
  autoBalance: false,
  balanceOr: 0,
  dk: 0,
  balance: 0,
  isDkFree: true,
  money: "0",
  isAutoComplete: false,
  integral: 0,
  integral_val: "",
});

/** What a change has to tell the user, if anything. */
type Told = string | undefined;

const isMore = (a: Amount, b: Amount) => accSub(a, b) > 0;

const afterDeposit = (m: SaleMoney) => accSub(m.actual, m.deposit);
/** What is left to pay now. */
export const leftToPay = (m: SaleMoney) => accSub(afterDeposit(m), m.isCz && m.autoBalance ? m.dk : 0);

/** Typed amounts stay while they fit; what became too much is cut. */
export function limitMoney(m: SaleMoney): Told {
  const left = leftToPay(m);
  if (!isMore(m.money, left)) return undefined;
  m.money = decimalPrice(left);
  return `本次付款不可超过:${left}`;
}

function settle(m: SaleMoney): Told {
  m.totalSum = decimalPrice(afterDeposit(m));
  if (!m.isAutoComplete) return limitMoney(m);
  m.money = decimalPrice(leftToPay(m));
  return undefined;
}

function takeDk(m: SaleMoney) {
  if (!m.isCz || !m.isDkFree) return;
  const most = Math.max(0, afterDeposit(m));
  m.dk = isMore(most, m.balanceOr) ? m.balanceOr : most;
  m.balance = accSub(m.balanceOr, m.dk);
}

const takePoints = (m: SaleMoney) => void (isZero(m.integral) || (m.integral_val = accMul(m.actual, m.integral)));

function limitDeposit(m: SaleMoney): Told {
  const told = isMore(m.deposit, m.actual)
    ? "扣除定金不可超过本单应收"
    : isMore(m.deposit, m.depositSup)
      ? `扣除定金不可超过:${m.depositSup}`
      : undefined;
  if (told) m.deposit = isMore(m.actual, m.depositSup) ? m.depositSup : m.actual;
  return told;
}

/** The due follows the discounted total and the other costs; everything behind it follows the due. */
function followDue(m: SaleMoney): Told {
  m.actual = decimalPrice(accAdd(m.discount, m.cost));
  const told = isZero(m.deposit) ? undefined : limitDeposit(m);
  takeDk(m);
  takePoints(m);
  return settle(m) ?? told;
}

export function setSums(m: SaleMoney, total: number): Told {
  m.total = total;
  m.discount = total;
  return followDue(m);
}

export function setCost(m: SaleMoney, cost: Amount): Told {
  m.cost = cost;
  return followDue(m);
}

/** How many percent of the lines' total an amount is. */
const share = (m: SaleMoney, amount: Amount) =>
  isZero(m.total) ? 100 : decimalPrice(accMul(accDiv(amount, m.total), 100));

/** Rate and amount of the discount, from the discounted total. */
export function handleDiscountRate(m: SaleMoney) {
  m.discount_val = decimalPrice(accSub(m.total, m.discount));
  m.discount_rate = share(m, m.discount);
}

export function setDiscount(m: SaleMoney, discount: Amount): Told {
  m.discount = discount;
  handleDiscountRate(m);
  return followDue(m);
}

export function setDiscountRate(m: SaleMoney, rate: Amount): Told {
  const discount = decimalPrice(accDiv(accMul(m.total, rate), 100));
  m.discount_rate = rate;
  m.discount_val = decimalPrice(accSub(m.total, discount));
  if (m.discountChangeFlag === "discount") return undefined;
  m.discount = discount;
  return followDue(m);
}

export function setDiscountVal(m: SaleMoney, val: Amount): Told {
  const discount = decimalPrice(accSub(m.total, val));
  m.discount_val = val;
  m.discount_rate = share(m, discount);
  if (m.discountChangeFlag === "discount") return undefined;
  m.discount = discount;
  return followDue(m);
}

export function setDeposit(m: SaleMoney, deposit: Amount): Told {
  m.deposit = deposit;
  const told = limitDeposit(m);
  return settle(m) ?? told;
}

export function setMoney(m: SaleMoney, money: Amount): Told {
  m.money = money;
  return limitMoney(m);
}

/** 未收 while everything counts as received by itself, else 全收. */
export function notRec(m: SaleMoney) {
  m.money = m.isAutoComplete ? 0 : decimalPrice(leftToPay(m));
}

export function setAutoBalance(m: SaleMoney, on: boolean): Told {
  m.autoBalance = on;
  return settle(m);
}

/** A typed deduction; refused when it is too much. */
export function setDk(m: SaleMoney, dk: Amount): Told {
  if (isMore(dk, m.balanceOr)) return "抵扣金额不能超过客户余额";
  if (isMore(dk, afterDeposit(m))) return "抵扣金额不能超过本单应收";
  m.dk = Number(dk);
  m.balance = accSub(m.balanceOr, m.dk);
  return settle(m);
}

/** The customer's stored value is known; what was taken from another's stays within it. */
export function setBalance(m: SaleMoney, balance: Amount, { ownDk = 0 as Amount } = {}): Told {
  m.balanceOr = accAdd(balance, ownDk);
  if (m.isDkFree) takeDk(m);
  else {
    m.dk = isMore(m.dk, m.balanceOr) ? m.balanceOr : m.dk;
    m.balance = accSub(m.balanceOr, m.autoBalance ? m.dk : 0);
    m.isDkFree = true;
  }
  return settle(m);
}

/** The company's settings may answer after the first lines. */
export function setRules(m: SaleMoney, rules: Pick<SaleMoney, "isAutoComplete" | "integral">, isNew: boolean) {
  Object.assign(m, rules);
  if (!isNew) return;
  takePoints(m);
  settle(m);
}
