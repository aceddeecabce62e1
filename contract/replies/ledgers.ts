import type { Coded } from "../named";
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

/** What a movement in a book says of the bill behind it. */
interface BookEntry {
  type: Coded;
  time: string;
  userinfo: { name: string } | null;
  /** 0: the caller may not open the bill. */
  root: number;
}

/** Points that a customer was given, or gave back: `set.nod` is "0" then. */
export interface PointEntry extends BookEntry {
  set: { nod: string };
  integral: Amount;
  typedata: { id: number | ""; number: string };
  data: string;
}

/** Money that came into an account, or left it. */
export interface FundEntry extends BookEntry {
  customerName: string;
  supplierName: string;
  set: { nod: string; name: string };
  money: Amount;
  /** `data1`: its remark. */
  typedata: { id: number | ""; number: string; data1: string };
  data1: string;
  data: string;
}

export interface LedgerReplies {
  /** What is there now, what was before the period, and what came and went in it. */
  "/account/count": Record<"now" | "begin" | "increase" | "out", Amount>;
  "/log_finance/count": { in_money: Amount; out_money: Amount };
}
export interface LedgerRows {
  "/customer/flowing": PointEntry;
  "/account/infoLists": FundEntry;
  "/log_finance/lists": PaidThrough;
  "/balance/lists": StoredValue;
  "/log/lists": Deed;
}
