import type { BillKind, BillLine, GoodsBillKind, MoneyBillKind, ServerModule } from "../bills";
import type { Numeric } from "../decimal";
import type { Coded, Named } from "../named";
import type { BatchEntry, SerialEntry, StocktakeLine } from "../stocktake";

type Amount = string;
type Quantity = string;

/** What a loaded bill of any kind tells. One that is only made from another has no number and no version yet. */
export interface BillHead {
  id: number | "";
  number?: string;
  time: string;
  data: string;
  type: Coded;
  userinfo: Named | null;
  version?: number;
  /** Addresses of its pictures: as they are saved, and each for itself. */
  file: string;
  fileThumb: string;
  filesThumbArr: string[];
  filesBigArr: string[];
}

/** Posted with the bill, and handed back as it came. */
export interface KeptFields {
  delivery?: string;
  deliverytime?: string;
  deliveryname?: string;
  deliverymobile?: string;
  deliveryaddress?: string;
  saleopen?: string;
  syncDev?: string;
  invoice_open?: string;
}

export interface GoodsBillHead extends BillHead, KeptFields {
  customerinfo?: Named | null;
  supplierinfo?: Named | null;
  accountinfo?: Named | null;
  salesmaninfo?: Named | null;
  warehouseinfo: Named | null;
  total: Amount;
  discount: Amount;
  cost: Amount;
  actual: Amount;
  deposit: Amount;
  /** The most that it may take of its order's deposit. */
  depositSup?: Amount;
  /** What it takes of that while nobody has typed another amount. */
  depositFree?: Amount;
  total_sum: Amount;
  money: Amount;
  balance: Amount;
  integral_val: string;
  /** Of the bill whose goods it delivers or returns: the sum of its lines, and what was agreed for them. */
  agreed?: { total: Amount; discount: Amount };
  /** The sale that a return was made from: only its serial numbers come back. */
  sale_id?: number;
  /** 2: retail. */
  priceType: 1 | 2;
  /** Its expenses: their sum, and the items as they are posted. */
  other_cost?: Amount;
  other_costJson?: string;
  /** Of the order that it delivers. */
  isBySor?: number;
  sorNumber?: string;
  isByBor?: number;
  borNumber?: string;
  /** How far an order is delivered. */
  state?: 0 | 1 | 2;
  is_stop?: 0 | 1;
  pagetype?: Coded;
}

export interface GoodsBill {
  class: GoodsBillHead;
  chooseList: BillLine[];
  totalNums: Quantity;
  totalPrice: Amount;
  /** What an assembly makes. */
  chooseList1?: BillLine[];
  totalNums1?: Quantity;
  totalPrice1?: Amount;
  /** Between which warehouses goods move. */
  warehouseInfo?: { info: Named | null; toInfo: Named | null };
  /** Of a new bill: others made from the same one wait for approval, and would leave none of these goods. */
  othersWait?: boolean;
  /** Opens its public view; "" for who may not share it. */
  shareStr: string;
}

/** What goes through one account. */
export interface AccountShare {
  account: string | number;
  accountDis: string;
  money: Numeric;
}

/** A bill that is still open, or an advance with something left. It goes back to the server whole. */
export interface OpenBill {
  id: number;
  number: string;
  /** Of its screen; "" without one. */
  module: string;
  type: Coded;
  /** What it left when it was made; of an advance `or`. */
  increase: Amount;
  or: Amount;
  hx: Amount;
  /** What is open now. */
  surplus: Amount;
  /** What the bill in hand settles of it. */
  hx_cur?: Numeric;
}

/** With what the loaded bill has settled of it. */
export type SettledBill = OpenBill & { hx_cur: Amount };

/** Of a receipt, a payment, a write-off, or of value that a customer stores. */
export interface MoneyBillHead extends BillHead {
  customerinfo: Named | null;
  supplierinfo: Named | null;
  money?: Amount;
  discount?: Amount;
  total?: Amount;
  accountIdStr?: string;
  accountNameStr?: string;
  accountList?: AccountShare[];
  /** What it settles, the sum of that, and what stays as an advance. */
  billList?: SettledBill[];
  hjhx?: Amount;
  bcys?: Amount;
  hxMethod?: string;
  /** A write-off lets advances pay what is open. */
  cate?: Coded;
  billOutList?: SettledBill[];
  billInList?: SettledBill[];
}

/** Of other income, or of other expenses. */
export interface OtherBillHead extends BillHead {
  orginfo: Named | null;
  /** 1: a customer, 2: a supplier. */
  orgtype: 1 | 2 | "";
  incomeandpaytypeinfo: Named | null;
  accountinfo: Named | null;
  total: Amount;
}

/** A count of stock, with the records that its screens keep of it. */
export interface CountedBill {
  class: BillHead & { warehouseinfo: Named | null; total: Amount };
  /** Its goods as they are now, where it has no lines of its own. */
  chooseList: StocktakeLine[];
  totalNums: Quantity;
  totalPrice: Amount;
  goods_cfg: { checkedList?: StocktakeLine[] };
  batch_cfg: BatchEntry[];
  sn_cfg: SerialEntry[];
}

/** What a line of an assembly's used goods costs, by the piece of its own unit. */
export interface CostRow {
  warehouse: string | number;
  goods: string | number;
  /** "" without an item. */
  attr: string;
  batch: string;
  unit: string | number;
  /** 0: unknown. */
  isGetCost: 0 | 1;
  cost: Amount;
}
export interface Costs {
  tab: CostRow[];
  total: Amount;
}

/** Where a new bill is made from another one. */
export type ConversionPath =
  | `/sale/${"getInfoBySor" | "getInfoBySale" | "toPurchase"}`
  | `/purchase/${"getInfoByBor" | "getInfoByPurchase" | "toSale"}`
  | "/re_sale/getInfoBySale"
  | "/re_purchase/getInfoByPurchase";

type OtherKind = "otGather" | "otPayment";
type Stored<Kind extends BillKind> = `/${ServerModule<Kind>}/getInfo`;
export type LoadedBills = Record<Stored<GoodsBillKind> | ConversionPath, GoodsBill> &
  Record<Stored<Exclude<MoneyBillKind, OtherKind>>, { class: MoneyBillHead; shareStr: string }> &
  Record<Stored<OtherKind>, { class: OtherBillHead; shareStr: string }> &
  Record<Stored<"roomCheck">, CountedBill> & { "/packdis/pullCost": Costs };
