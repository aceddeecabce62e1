type Amount = string;

/** What a movement in a book says of the bill behind it. */
interface Entry {
  type: { nod: number; name: string };
  time: string;
  userinfo: { name: string } | null;
  /** 0: the caller may not open the bill. */
  root: number;
}

/** Points that a customer was given, or gave back: `set.nod` is "0" then. */
export interface PointEntry extends Entry {
  set: { nod: string };
  integral: Amount;
  typedata: { id: number | ""; number: string };
  data: string;
}

/** Money that came into an account, or left it. */
export interface FundEntry extends Entry {
  customerName: string;
  supplierName: string;
  set: { nod: string; name: string };
  money: Amount;
  /** `data1`: its remark. */
  typedata: { id: number | ""; number: string; data1: string };
  data1: string;
  data: string;
}

export interface BookReplies {
  /** What is there now, what was before the period, and what came and went in it. */
  "/account/count": Record<"now" | "begin" | "increase" | "out", Amount>;
}
export interface BookRows {
  "/customer/flowing": PointEntry;
  "/account/infoLists": FundEntry;
}
