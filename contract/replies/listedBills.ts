import type { ServerModule } from "../bills";
import type { Coded, Named } from "../named";

type Amount = string;
type Quantity = string;

/** How far something has come. */
export interface State extends Partial<Coded> {
  name: string;
  class?: "error" | "warning" | "success" | "info";
}

/** A bill as the lists of all kinds tell of it; each kind fills what it has. */
export interface ListedBill {
  id: number;
  number: string;
  time: string;
  /** Remark. */
  data: string;
  /** Whether it is approved. */
  type?: Coded;
  shorttitle?: string;
  /** What an assembly used, and what it made. */
  shorttitle_source?: string;
  shorttitle_to?: string;
  customerinfo?: Named | null;
  supplierinfo?: Named | null;
  /** With whom, and for what, money came in or went out beside trade. */
  orginfo?: Named | null;
  incomeandpaytypeinfo?: Named | null;
  /** What a write-off settles with what. */
  cate?: Coded;
  /** How far it is paid. */
  billtype?: State;
  /** How far an order is delivered; `state` is its code. */
  status?: State;
  state?: number;
  /** What of an order is still to come. */
  nums_not?: Quantity;
  /** 1 once a bill was made from an order. */
  isSale?: number;
  /** The one amount that the kind's list shows. */
  discount?: Amount;
  actual?: Amount;
  total?: Amount;
}

/** One goods line of a bill, with what the list tells of that bill; each kind fills what it has. */
export interface ListedLine {
  cls_id: number;
  cls_number: string;
  cls_time: string;
  cls_user: string;
  cls_customer?: string;
  cls_supplier?: string;
  goodsinfo: { name: string; spec: string };
  attrInfo: Pick<Named, "name"> | null;
  warehouseinfo: Pick<Named, "name"> | null;
  salesmaninfo?: Pick<Named, "name"> | null;
  nums: Quantity;
  nums1: Quantity;
  price: Amount;
  total: Amount;
  batch: string;
  serial?: string;
  product_time?: string;
  expire_time?: string;
  /** What a sold line earned. */
  cost?: Amount;
  total_cost?: Amount;
  profit?: Amount;
  profit_rate?: string;
  /** How much of an ordered line bills have taken, and what is still to come. */
  nums_already1?: Quantity;
  nums_not1?: Quantity;
}

export type BillRows = Record<`/${ServerModule}/lists`, ListedBill> &
  Record<`/${ServerModule<"sale" | "purchase" | "sor" | "bor">}/infoLists`, ListedLine>;
