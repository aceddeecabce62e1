type Amount = string;

/** What went through an account of the company. */
export interface PaidThrough {
  /** With whom the bill was made, and what for. */
  cus: string;
  sup: string;
  desc: string;
  set: "收入" | "支出";
  dir: "in" | "out";
  money: Amount;
  number: string;
  time: string;
  user: string | null;
  data: string;
  /** Kind of the bill, and its id; "" without one. */
  type: string;
  bill_id: number | "";
  /** 0: the caller may not open it. */
  root: number;
}

/** What a customer paid in advance, or used of it. */
export interface StoredValue {
  type: string;
  /** Kind of the bill that `type` names. */
  typeOr: string;
  /** "2": it was used. */
  set: "1" | "2";
  /** What a top-up brought in; other bills tell it in `out_money`. */
  inTotal: Amount;
  out_money: Amount;
  number: string;
  /** The bill's id. */
  class: number | "";
  userinfo: { name: string } | null;
  time: string;
  data: string;
  root: number;
}

/** What somebody did. */
interface Deed {
  id: number;
  text: string;
  time: string;
  userinfo: { name: string } | null;
}

export interface LedgerReplies {
  "/log_finance/count": { in_money: Amount; out_money: Amount };
}
export interface LedgerRows {
  "/log_finance/lists": PaidThrough;
  "/balance/lists": StoredValue;
  "/log/lists": Deed;
}
