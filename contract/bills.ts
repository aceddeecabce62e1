import { codeTells, type BillModuleCode, type PriceSide } from "./codes";
import type { BillPrefix } from "./rights";

/**
 * Prices are hidden by what they tell, and shown whole to whoever enters such bills. Bills with lines of goods go by the
 * code of their lines; all others say it themselves.
 */
type PriceFacts =
  | {
      /**
       * How its lines look up goods. Kinds that do it alike share a code; one of its own is for other prices, another
       * partner or another way of the goods. Retail sales use "ls".
       */
      billModuleCode: BillModuleCode;
      /** Only where the code is that of another kind, whose prices tell something else. */
      priceSide?: PriceSide;
    }
  | { billModuleCode?: undefined; priceSide: PriceSide };

/**
 * The kinds of bill; what is the same for all follows from here. One kind has three spellings (reSale, re_sale, resale):
 * none is ever made from another. The key is the name of its screens.
 */
export type BillFacts = PriceFacts & CommonFacts;

interface CommonFacts {
  /** Segment of the server's paths. */
  serverModule: string;
  /** Begins the codes of its rights. Ask `billRight` for them: two kinds go by the rights of others. */
  rightsPrefix?: BillPrefix;
  /** Begins the codes for changing and approving, where these are given apart from the others. */
  approvalPrefix?: "store";
  /** Word of its number, "XSD". */
  numberPrefix: string;
  pkg: "pagesSale" | "pagesRoom" | "pagesOther" | "pagesFinance";
  /** Name of one such bill. */
  title: string;
  /** What menus, rights, ledgers and number rules call it, where they use another word. */
  listedTitle?: string;
  /** Where companies say that goods go out and come in. */
  titleLy?: string;
  /** With whom it is made. */
  partner?: Partner;
  /** Money is due for its goods, or goes back: it names an account, and may stay open. */
  isPayable?: true;
  /** Its lines are posted with a discount of 0.9, not 90. */
  hasFraction?: true;
  /** Its goods go from one warehouse into another. */
  isTransfer?: true;
  /** What such a bill is for: an ordinary one, or a difference that was counted. */
  pagetypes?: readonly [ordinary: string, counted: string];
  /** Companies that allow it enter goods given back as a negative quantity. */
  takesBack?: true;
  /** Its list offers no new one while it is empty. */
  hasPlainEmptyList?: true;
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
    isPayable: true,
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
    isPayable: true,
  },
  sor: {
    serverModule: "sor",
    rightsPrefix: "sor",
    numberPrefix: "XSYD",
    billModuleCode: "xsyd",
    pkg: "pagesOther",
    title: "销售预订单",
    listedTitle: "销售预定单",
    titleLy: "出库预定单",
    partner: "customer",
    isPayable: true,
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
    isPayable: true,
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
    isPayable: true,
  },
  bor: {
    serverModule: "bor",
    rightsPrefix: "bor",
    numberPrefix: "JHYD",
    billModuleCode: "jhyd",
    pkg: "pagesOther",
    title: "进货预订单",
    listedTitle: "进货预定单",
    titleLy: "入库预定单",
    partner: "supplier",
    isPayable: true,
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
    priceSide: "cost",
    pkg: "pagesOther",
    title: "组装拆卸单",
    hasPlainEmptyList: true,
  },
  roomCheck: {
    serverModule: "room_check",
    numberPrefix: "PDD",
    priceSide: "cost",
    pkg: "pagesOther",
    title: "盘点单",
  },
  gather: {
    serverModule: "gather",
    rightsPrefix: "gather",
    numberPrefix: "SKD",
    priceSide: "sale",
    pkg: "pagesFinance",
    title: "收款单",
    partner: "customer",
    hasPlainEmptyList: true,
  },
  payment: {
    serverModule: "payment",
    rightsPrefix: "payment",
    numberPrefix: "FKD",
    priceSide: "cost",
    pkg: "pagesFinance",
    title: "付款单",
    partner: "supplier",
    hasPlainEmptyList: true,
  },
  writeoff: {
    serverModule: "writeoff",
    rightsPrefix: "writeoff",
    numberPrefix: "HXD",
    priceSide: "cost",
    pkg: "pagesFinance",
    title: "核销单",
    hasPlainEmptyList: true,
  },
  store: {
    serverModule: "store",
    rightsPrefix: "gather",
    approvalPrefix: "store",
    numberPrefix: "CZD",
    priceSide: "sale",
    pkg: "pagesSale",
    title: "储值单",
    partner: "customer",
  },
  otGather: {
    serverModule: "ot_gather",
    rightsPrefix: "otgather",
    numberPrefix: "QTSRD",
    priceSide: "cost",
    pkg: "pagesOther",
    title: "其他收入单",
    hasPlainEmptyList: true,
  },
  otPayment: {
    serverModule: "ot_payment",
    rightsPrefix: "otpayment",
    numberPrefix: "QTZCD",
    priceSide: "cost",
    pkg: "pagesOther",
    title: "其他支出单",
    hasPlainEmptyList: true,
  },
} as const satisfies Record<string, BillFacts>;

export type BillKind = keyof typeof billKinds;
export const billFacts = (kind: BillKind): BillFacts => billKinds[kind];
export const isBillKind = (name: string): name is BillKind => Object.hasOwn(billKinds, name);
/** Segment of the server's paths. */
export type ServerModule<Kind extends BillKind = BillKind> = (typeof billKinds)[Kind]["serverModule"];
export const allBillKinds = Object.keys(billKinds) as BillKind[];

type With<Fact extends keyof BillFacts> = {
  [Kind in BillKind]: (typeof billKinds)[Kind] extends Record<Fact, unknown> ? Kind : never;
}[BillKind];
export type GoodsBillKind = With<"billModuleCode">;
export const goodsBillKinds = allBillKinds.filter((kind): kind is GoodsBillKind => !!billFacts(kind).billModuleCode);
export type MoneyBillKind = Exclude<BillKind, GoodsBillKind | "roomCheck">;
/** The forms whose fields a company may rename and hide. */
export type FieldsModule = "goods" | GoodsBillKind | "roomCheck";

/** What the prices on a bill of this kind tell. */
export function priceSide(kind: BillKind): PriceSide {
  const facts = billFacts(kind);
  return facts.priceSide ?? codeTells(facts.billModuleCode);
}

/** As menus, rights, ledgers and number rules call it. */
export const listedTitle = (kind: BillKind) => billFacts(kind).listedTitle ?? billFacts(kind).title;

/** What is done with such a bill: 进货 by a 进货单. `isLy`: goods go out and come in, they are not sold and bought. */
export const deedOf = (kind: BillKind, isLy = false) =>
  ((isLy && billFacts(kind).titleLy) || listedTitle(kind)).replace(/单$/, "");

export const partnerTitles = { customer: "客户", supplier: "供应商" } as const;
export type Partner = keyof typeof partnerTitles;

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
  /** 1 where the price with tax was agreed, 0 where the one without. */
  tax_given?: Amount;
  /** A gift; "1" and "0" on the way to and from the server. */
  zp?: boolean | "1" | "0" | 1 | 0;
  is_package?: Id;
  data?: string;
  sort?: number;
  /** It came from the bill that this one was made from; without one it was added to it. */
  origin?: LineOrigin;
  /** What all costs that the other bill had left of these goods. */
  originTotal?: Amount;
  /** What it was when it came from another bill, or with an amount of its own; stays on the phone. */
  whole?: LineWhole;
  /**
   * The price that the application has given it, and for whom; nobody where it is the share of another unit's price.
   * Price and discount go once somebody has typed one. Stays on the phone.
   */
  preset?: {
    deal?: string;
    price?: string;
    discount?: Amount;
    /** Of a share in a cost: what one was worth before, by which the cost is shared. */
    worth?: Amount;
  };
  /** What a gift costs once it is none any more; stays on the phone. */
  beforeGift?: LineCost;
  /** What the line has cost in each unit that was left for another one; stays on the phone. */
  inOtherUnits?: Record<string, LineCost>;
  /** Sizes and the company's own fields, by their names. */
  [field: string]: unknown;
}

/** Delivered or returned goods cost what was agreed for them; copied ones cost it until their price is asked for anew. */
export type LineOrigin = "taken" | "copied";

export type LineWhole = Pick<
  BillLine,
  "unit" | "zp" | "nums" | "discountprice" | "tax_discountprice" | "total" | "tax" | "tax_total"
>;

/** All that tells what a line costs, for one quantity in one unit. */
export type LineCost = Pick<
  BillLine,
  | "unit"
  | "unitName"
  | "nums"
  | "price"
  | "discount"
  | "discountprice"
  | "total"
  | "tax_price"
  | "tax_discountprice"
  | "tax_given"
  | "tax_rate"
  | "tax"
  | "tax_total"
  | "whole"
  | "preset"
>;

export const EMPTY_BATCH = "空批次";

type OfScreen = "uuid" | "warehouseDis" | "zp" | "whole" | "preset" | "beforeGift" | "inOtherUnits";
/** Where a type names its fields and allows others, `Omit` would forget the names. */
type Posted = { [Field in keyof BillLine as Exclude<Field, OfScreen>]: BillLine[Field] };
/** A line as it is posted: without what only the screen needs. */
export interface TabRow extends Posted {
  empty_batch: 0 | 1;
  zp?: "1" | "0";
}
