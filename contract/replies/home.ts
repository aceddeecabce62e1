type Amount = string;

/** Today, and what waits for somebody. */
export interface Counts extends Record<"sales" | "grosssales" | "money" | "roomNums", Amount> {
  /** Bills of today. */
  numbers: number;
  roomWarningNums: number;
  expWarningNums: number;
  cusNums: number;
  sorFhNums: number;
  borFhNums: number;
  saleShNums: number;
  sorShNums: number;
  purchaseShNums: number;
  borShNums: number;
}

export interface Film {
  id: number;
  title: string;
  desc: string;
  src: string;
  btnType: string;
  /** "inner" ones play in the application. */
  openType: string;
  browserSrc: string;
}

export interface HomeReplies {
  "/index/count": Counts;
  /** What the company owns: the parts that its total is made of. */
  "/index/capital": Record<"totalmoney" | "accountAmt" | "productAmt" | "receiveAmt" | "repayAmt", Amount>;
  /** Sales and purchases of each day. */
  "/index/chartInOutNew": { date: string[]; in: number[]; out: number[]; day: number };
  "/index/getVideo": { isShow: number; list: Film[] };
  "/index/getVideoFull": { list: Film[] };
}
