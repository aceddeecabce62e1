import type { BillPrefix, Rights } from "./rights";

/**
 * The kinds of bill. One kind has three spellings (reSale, re_sale, resale): none is ever made from another.
 * The key is the name of its screens.
 */
export interface BillKind {
  /** Segment of the server's paths. */
  serverModule: string;
  /** Begins the codes of its rights. Ask `billRight` for them: two kinds go by the rights of others. */
  rightsPrefix?: BillPrefix;
  /** Word of its number, "XSD". */
  numberPrefix: string;
  /** Code that its lines go by; retail sales use "ls". */
  billModuleCode?: string;
  pkg: "pagesSale" | "pagesRoom" | "pagesOther" | "pagesFinance";
  /** Name of one such bill. */
  title: string;
  /** Where companies say that goods go out and come in. */
  titleLy?: string;
  /** With whom it is made. */
  partner?: "customer" | "supplier";
  /** Its lines are posted with a discount of 0.9, not 90. */
  hasFraction?: true;
  /** Its goods go from one warehouse into another. */
  isTransfer?: true;
  /** What such a bill is for: an ordinary one, or a difference that was counted. */
  pagetypes?: readonly [ordinary: string, counted: string];
  /** Companies that allow it enter goods given back as a negative quantity. */
  takesBack?: true;
}

export const billKinds = {
  sale: {
    serverModule: "sale",
    rightsPrefix: "sale",
    numberPrefix: "XSD",
    billModuleCode: "xs",
    pkg: "pagesSale",
    title: "销售单",
    titleLy: "出库单",
    partner: "customer",
    hasFraction: true,
    takesBack: true,
  },
  reSale: {
    serverModule: "re_sale",
    rightsPrefix: "resale",
    numberPrefix: "XSTHD",
    billModuleCode: "xsth",
    pkg: "pagesSale",
    title: "销售退货单",
    titleLy: "出库退货单",
    partner: "customer",
  },
  sor: {
    serverModule: "sor",
    rightsPrefix: "sor",
    numberPrefix: "XSYD",
    billModuleCode: "xsyd",
    pkg: "pagesOther",
    title: "销售预订单",
    titleLy: "出库预定单",
    partner: "customer",
    hasFraction: true,
  },
  purchase: {
    serverModule: "purchase",
    rightsPrefix: "purchase",
    numberPrefix: "JHD",
    billModuleCode: "jh",
    pkg: "pagesRoom",
    title: "进货单",
    titleLy: "入库单",
    partner: "supplier",
  },
  rePurchase: {
    serverModule: "re_purchase",
    rightsPrefix: "repurchase",
    numberPrefix: "JHTHD",
    billModuleCode: "jhth",
    pkg: "pagesRoom",
    title: "进货退货单",
    titleLy: "入库退货单",
    partner: "supplier",
  },
  bor: {
    serverModule: "bor",
    rightsPrefix: "bor",
    numberPrefix: "JHYD",
    billModuleCode: "jhyd",
    pkg: "pagesOther",
    title: "进货预订单",
    titleLy: "入库预定单",
    partner: "supplier",
  },
  otSale: {
    serverModule: "ot_sale",
    rightsPrefix: "otsale",
    numberPrefix: "QTCKD",
    billModuleCode: "qtck",
    pkg: "pagesRoom",
    title: "其他出库单",
    pagetypes: ["其他出库单", "盘亏单"],
  },
  otPurchase: {
    serverModule: "ot_purchase",
    rightsPrefix: "otpurchase",
    numberPrefix: "QTRKD",
    billModuleCode: "qtrk",
    pkg: "pagesRoom",
    title: "其他入库单",
    pagetypes: ["其他入库单", "盘盈单"],
  },
  allocation: {
    serverModule: "allocation",
    rightsPrefix: "allocation",
    numberPrefix: "DBD",
    billModuleCode: "db",
    pkg: "pagesOther",
    title: "调拨单",
    isTransfer: true,
  },
  packdis: {
    serverModule: "packdis",
    rightsPrefix: "packdis",
    numberPrefix: "ZZCX",
    billModuleCode: "xs",
    pkg: "pagesOther",
    title: "组装拆卸单",
  },
  roomCheck: {
    serverModule: "room_check",
    numberPrefix: "PDD",
    pkg: "pagesOther",
    title: "盘点单",
  },
  gather: {
    serverModule: "gather",
    rightsPrefix: "gather",
    numberPrefix: "SKD",
    pkg: "pagesFinance",
    title: "收款单",
    partner: "customer",
  },
  payment: {
    serverModule: "payment",
    rightsPrefix: "payment",
    numberPrefix: "FKD",
    pkg: "pagesFinance",
    title: "付款单",
    partner: "supplier",
  },
  writeoff: {
    serverModule: "writeoff",
    rightsPrefix: "writeoff",
    numberPrefix: "HXD",
    pkg: "pagesFinance",
    title: "核销单",
  },
  store: {
    serverModule: "store",
    rightsPrefix: "gather",
    numberPrefix: "CZD",
    pkg: "pagesSale",
    title: "储值单",
    partner: "customer",
  },
  otGather: {
    serverModule: "ot_gather",
    rightsPrefix: "otgather",
    numberPrefix: "QTSRD",
    pkg: "pagesOther",
    title: "其他收入单",
  },
  otPayment: {
    serverModule: "ot_payment",
    rightsPrefix: "otpayment",
    numberPrefix: "QTZCD",
    pkg: "pagesOther",
    title: "其他支出单",
  },
} as const satisfies Record<string, BillKind>;

export type PageModule = keyof typeof billKinds;
export const billKind = (kind: PageModule): BillKind => billKinds[kind];

/** "form": its list, "open": one bill, "lines": the list of its lines; "exa" saves and approves in one. */
export type BillAction = "form" | "open" | "lines" | "add" | "edit" | "del" | "auditing" | "exa";

/** The right that an action on a kind of bill needs, for screens, paths and ledgers alike. */
export function billRight(kind: PageModule, action: BillAction): Rights {
  const { rightsPrefix: own } = billKind(kind);
  if (!own) return "room_add"; // whoever sees the stock also counts it
  const approves = kind === "store" ? "store" : own;
  switch (action) {
    case "open":
      return `${own}_form / ${own}_add`; // who may only add re-opens the bill just saved
    case "lines":
      return `${own}_form + data_form`;
    case "auditing":
      return `${approves}_auditing`;
    case "exa":
      return `${approves}_edit + ${approves}_auditing`;
    default:
      return `${own}_${action}`;
  }
}

export const partnerTitles = { customer: "客户", supplier: "供应商" } as const;

type Id = string | number;
type Amount = string | number;

/** One line of goods on a bill, as screens hold it and as a loaded bill brings it. */
export interface BillLine {
  /** Tells lines apart on the phone. */
  uuid: string;
  goods: Id;
  /** Attribute item, −1 for none. */
  attr: Id;
  /** Key of the goods' only item, when it has just one. */
  attrId?: Id;
  attrStr?: string;
  name: string;
  subName?: string;
  img?: string;
  imgBig?: string;
  number?: string;
  spec?: string;
  location?: string;
  brandName?: string;
  unit: Id;
  unitName: string;
  unitinfo?: unknown;
  open_multi_unit?: Id;
  multi_unit_info?: unknown;
  warehouse: Id;
  warehouseDis: string;
  /** "空批次" is the chosen batch without a name. */
  batch?: string;
  product_time_str?: string;
  quality_day?: Id;
  /** Codes joined by ",". */
  serial?: string;
  price: Amount;
  /** Percent; 100 is none. */
  discount: Amount;
  discountprice: Amount;
  nums: Amount;
  nums1?: Amount;
  nums_f?: Amount;
  total: Amount;
  tax_price?: Amount;
  tax_rate?: Amount;
  tax?: Amount;
  tax_total?: Amount;
  tax_discountprice?: Amount;
  /** A gift; "1" and "0" on the way to and from the server. */
  zp?: boolean | "1" | "0" | 1 | 0;
  is_package?: Id;
  data?: string;
  sort?: number;
  /** What it was when it came from another bill; stays on the phone. */
  whole?: LineWhole;
  /** Sizes and the company's own fields, by their names. */
  [field: string]: unknown;
}

export type LineWhole = Pick<
  BillLine,
  "unit" | "zp" | "nums" | "discountprice" | "tax_discountprice" | "total" | "tax" | "tax_total"
>;

export const EMPTY_BATCH = "空批次";

/** A line as it is posted: without what only the screen needs. */
export interface TabRow extends Omit<BillLine, "uuid" | "warehouseDis" | "zp" | "whole"> {
  empty_batch: 0 | 1;
  zp?: "1" | "0";
}
