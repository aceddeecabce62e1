import type { AttributeNode, Item } from "../items";
import type { Named } from "../named";
import type { PriceName } from "../prices";
import type { Records } from "./records";

/** By item. */
type OfItems = { id: string; val: string | number }[];
type PricesOfUnit = Record<PriceName | "code", string> & { nod?: string };

/** A goods with all that its editor posts back. */
export interface GoodsInfo extends Named, Omit<Records["goods"], "imgs"> {
  version: number;
  classinfo: Named | null;
  brandinfo: Named | null;
  unitinfo: Named | null;
  stock: string;
  /** Its first picture, small; `imgs` are all the small ones. */
  img: string;
  imgs: string[];
  imgsBig: string[];
  attrList: { id: string; name: string; stock: string }[];
  /** 1: items have prices of their own. */
  defPrice: number;
  open_multi_unit: number;
  /** Its further units. */
  multiAll: { id: number; index: number; nums: string; name_or: string }[];
  /** By the `index` of the unit; of a goods with items, theirs. */
  multiPriceList: Record<string, PricesOfUnit[]>;
  multiPriceBaseList: Record<string, PricesOfUnit[]>;
  storage: Partial<Record<`${PriceName}_priceCfgRet`, OfItems>> & {
    attributeChooseRet: { or: AttributeNode[]; moreArr: Item[]; sigArr: Item[]; totalStr: string };
    /** 1: items have barcodes of their own. */
    defCodeSwitch: number;
    codeCfgRet?: OfItems;
    stockCfgRet: OpeningStock[];
    stockCfgDis: string;
    /** By warehouse. */
    stockNumsCfgRet?: Record<string, OfItems>;
    stockPriceCfgRet?: Record<string, OfItems>;
  };
}

/** The opening stock of one warehouse; of a goods with items, the sums of theirs. */
export interface OpeningStock extends Named {
  nums: string;
  /** "8 ~ 12" where the items differ. */
  price: string;
  money: string;
  /** "1": the user may not see this warehouse. What lies there stays as it is. */
  isHide?: string;
}

type Price = string;
/** What one unit costs by the list; "0.00" what the caller may not see. */
type ListPrices = Record<"buy" | "sell" | "retail", Price>;

/** The price of a customer's grade. */
export interface GradePrice {
  gradePrice: Price;
  /** "discount": a part of `gradePriceOr`, in percent `gradeDiscount`. */
  gradePriceFill?: "discount";
  gradePriceOr?: Price;
  gradeDiscount?: string;
}

/** Prices that a line can go by, each with its name; the one that it starts from follows from `simple`. */
export interface Reference {
  list: { name: string; val: Price }[];
  /** `last`: what this partner paid last, "" where nothing was. */
  simple: ListPrices & Partial<GradePrice> & { last: Price };
}

/** One of a goods' units as it is offered. */
export interface UnitEntry {
  id: number;
  /** As choice lists show it; `nameOr` is the bare name. */
  name: string;
  nameOr: string;
  /** How many base units one of it holds. */
  nums: string;
  index: number;
  /** 1: shown by its own name, never converted. */
  is_new: number;
}

/** What a code stands for: a goods in one of its units, one of its items, or a single piece. */
export interface ScannedGoods {
  method: "add" | "toSetSerial";
  goods: Named & {
    img: string;
    imgBig: string;
    number: string;
    spec: string;
    location: string;
    brandinfo: { name: string } | null;
    is_package: number;
    quality_day: number;
    open_multi_unit: number;
    multi_unit_info: UnitEntry[];
  };
  attr: string;
  attrStr: string;
  unit: number | "";
  unitName: string;
  price: Price;
  discount?: string;
  discountPrice?: Price;
  /** The serial number, where the code was one, and where that lies. */
  code?: string;
  roomInfo?: { batch: string };
  wareInfo?: Named;
}

export interface GoodsReplies {
  "/goods/getInfo": GoodsInfo;
  "/goods/getReference": Reference;
  /** "toChoose": several goods, or items of one, have the code. */
  "/goods/getByCode": ScannedGoods | { method: "toChoose" };
  /** What is known in public about a barcode; `none` 1: nothing. */
  "/goods/codeSearch": { name: string; type: string; none: number };
}
