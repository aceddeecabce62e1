import type { Coded, Named } from "../named";

type Quantity = string;
type Amount = string;

/** What every row of stock tells of its goods. */
export interface StockedGoods {
  /** Of the goods: it may come several times. */
  id: number;
  name: string;
  /** "暂无" without one, as is the code. */
  number: string;
  code: string;
  spec: string;
  location: string;
  img: string;
  imgBig: string;
}
interface Branded extends StockedGoods {
  brandinfo: Named | null;
  /** null where quantities are told in words. */
  unitinfo: Named | null;
}

/** The items that a goods comes in. */
interface Items {
  attr_nums: number;
  /** Name of the only one. */
  attr_string: string;
  /** What all of them have in common. */
  attrSameNameStr: string;
}

/** How much there is, what it is worth, and what orders still take and bring. */
export interface StockFigures {
  stock: Quantity;
  /** The same in words, where it stands beside the number. */
  stockF: string;
  unitinfo: Named | null;
  stockBuy: Amount;
  stockMoney: Amount;
  /** 1 where goods have a second quantity. */
  isStock1: number;
  stock1: Quantity;
  canNums: Quantity;
  sorNums: Quantity;
  borNums: Quantity;
  sell: Amount;
  retail: Amount;
}

interface Stocked extends StockedGoods, StockFigures, Items {
  /** Key of the item, and its name. */
  attr: string;
  attrFull: string | null;
  brand_string: string;
  /** Where rows are told apart by them. */
  warehouse?: number;
  warehouseinfo?: Named | null;
  batch?: string;
}

/** Goods of which there is less than there should be. */
export interface Scarce extends Items {
  goodsinfo: Branded & { sell: Amount; retail: Amount };
  attr: string;
  attrInfo: { name: string } | null;
  batch: string;
  warehouse: number | "";
  warehouseinfo: Named | null;
  nums: Quantity;
}

export interface Expiring {
  /** By which its movements are asked for. */
  id: number | "";
  goodsinfo: Branded;
  attr: { name: string } | null;
  warehouseinfo: Named | null;
  batch: string;
  nums: Quantity;
  product_time_str: string;
  /** "" where it keeps for ever. */
  expire_time_str: string;
  sup_day: number | "";
  /** "red" is over, "orange" is near. */
  color: string;
}

/** What moved a goods, and how much of it. */
export interface StockMovement {
  id: number;
  type: Coded;
  direction: string;
  totalNums: Quantity;
  isNums1: number;
  nums1: Quantity;
  price: Amount;
  totalMoney: Amount;
  number: string;
  time: string;
  personinfo: { name: string } | null;
  userinfo: { name: string } | null;
  /** Of the bill's screen, or "startStock"; "" without one. */
  module: string;
  /** 0: the caller may not open it. */
  root: number;
  typedata: { id: number | ""; goods: number };
}

type Held = Pick<StockFigures, "stock" | "stock1" | "stockBuy" | "stockMoney">;
export interface ItemStock extends Held {
  /** Key of the item. */
  full: string;
  nameArr: string[];
}
export interface WarehouseStock extends Held, Named {
  attrList: ItemStock[];
}
/** One goods with where it lies, counted in one of its units. */
export interface StockDetail {
  goodsInfo: Branded & Pick<Items, "attr_nums" | "attr_string"> & { open_multi_unit: number; multi_unit_info: Named[] };
  totalInfo: Held;
  /** The only one that was asked for. */
  wareInfo: Named | null;
  wareList: WarehouseStock[];
  attributeHeader: Named[];
  attrTotalList: ItemStock[];
  isEnableNums1: number;
}

export interface StockReplies {
  /** `canNums`: what no order waits for. */
  "/room/getTotal": Pick<StockFigures, "stock" | "canNums" | "stock1" | "stockMoney" | "isStock1">;
  "/room/detail": StockDetail;
  "/room/getNumsInfo": Stocked;
  /** Where a goods is corrected; "chooseWare": the user says where. */
  "/room/getPdQInfo": { op: "" | "chooseWare"; warehouse: number | ""; warehouseName: string };
}
export interface StockRows {
  "/room/lists": Stocked;
  "/room/flowing": StockMovement;
  "/room_warning/lists": Scarce;
  "/room_expire/lists": Expiring;
}
