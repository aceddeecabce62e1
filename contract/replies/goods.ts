import type { GoodsPrices } from "../codes";
import type { AttributeNode, Item } from "../items";
import type { LabelGoods, LabelTemplate } from "../labels/job";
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
    /** Of the warehouses that the caller was granted; what lies in others stays as it is when he saves. */
    stockCfgRet: OpeningRow[];
    stockCfgDis: string;
    /** By warehouse. */
    stockNumsCfgRet?: Record<string, OfItems>;
    stockPriceCfgRet?: Record<string, OfItems>;
  };
}

/** The opening stock of one warehouse; of a goods with items, the sums of theirs. */
interface OpeningRow extends Named {
  nums: string;
  /** "8 ~ 12" where the items differ. */
  price: string;
  money: string;
}

type Price = string;
/** What one unit costs by the list; "0.00" what the caller may not see. */
type ListPrices = GoodsPrices<Price>;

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

/** What tells the price of a line, as it is asked for. */
export interface PricedLine {
  goods: number | string;
  attr: number | string;
  unit: number | string;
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

/** What one partner pays for a goods, or one of its items. */
export interface ItemReference extends ListPrices, Partial<GradePrice> {
  /** 1: `choosePrice` is that of an earlier deal with him, made on `lastPriceDay`. */
  isLastPrice: number;
  choosePrice: Price;
  lastPriceDay: string;
}
export interface AllReference extends ItemReference {
  attrList: (ItemReference & { nod: string; id: string })[];
}

/** One of the attributes whose values make up the items of a goods. */
export interface Axis extends Named {
  options: Named[];
}

/** The items of a goods, as they are chosen. */
interface Items {
  /** Key of the only one, and its name. */
  attr: string;
  subName: string;
  attr_nums: number;
  attr_string: string;
  /** What all items have in common. */
  attrSameNameStr: string;
  attrSameIdStr: string;
  attrinfo: { nod: string; name: string }[];
  /** 1: the goods is chosen by its items. */
  isAttrChoose: number;
  attrChooseType: "double" | "single";
  attrChoose: Axis[];
}

/** Goods as their list and their chooser show it, with prices for one customer or supplier. */
export interface GoodsRow extends Named, ListPrices, Partial<GradePrice>, Items {
  /** "暂无": none. */
  number: string;
  code: string;
  spec: string;
  location: string;
  data: string;
  img: string;
  imgBig: string;
  imgArr: string[];
  is_package: number;
  /** 1: stopped. */
  productstate: number;
  brandinfo: Named | null;
  brandName: string;
  brand_string: string;
  /** The unit of the row's prices and stock. */
  unit: number | "";
  unitName: string;
  unitinfo: Named | null;
  unitinfoBase: Named | null;
  open_multi_unit: number;
  multi_unit_info: UnitEntry[];
  /** Of an earlier deal with this partner; "" without one. */
  theLastPrice: Price;
  isLastPrice: number;
  lastPriceDay: string;
  stock: string;
  /** The stock in words. */
  nums_lg: string;
  isLg: number;
  isShowLg: number;
  stock1: string;
  isEnableNums1: number;
  /** 1: it has had serial numbers, batches, dates. */
  isSnHas: number;
  isBatchHas: number;
  isPtHas: number;
  quality_day: number;
}

/** What lies in one warehouse of one item and batch, in base units. */
export interface StockEntry {
  attr: string;
  batch: string;
  nums: string;
}

/** A price that follows the wholesale price. */
export interface PriceLevel {
  pName: PriceName;
  p_name: string;
  percent: string;
}

/** A goods in a package, and how many of it. */
export interface PackagePart {
  img: string;
  name: string;
  price: Price;
  retail_spe: Price;
  nums: string;
  unitName: string;
}

export interface GoodsReplies {
  "/goods/getInfo": GoodsInfo;
  "/goods/getReference": Reference;
  /** One for each `PricedLine` of `tab`. */
  "/goods/getLinePrices": Reference["simple"][];
  /** "toChoose": several goods, or items of one, have the code. */
  "/goods/getByCode": ScannedGoods | { method: "toChoose" };
  /** What is known in public about a barcode; `none` 1: nothing. */
  "/goods/codeSearch": { name: string; type: string; none: number };
  "/goods/getAllReference": AllReference;
  "/goods/getTheStock": StockEntry[];
  "/goods/getTheStockSig": { stock: string };
  "/goods/getMultiInfo": { open_multi_unit: number; multi_unit_info: Named[] };
  "/goods/getGradeInfo": { isGrade: number; gradeList: PriceLevel[]; isCanCodeSearch: number };
  /** `codeLen` goes with a code that further ones are counted from. */
  "/goods/createCode": { code: string; codeLen?: number };
  /** What prints labels of these goods; `cmd` null: there is no such template. */
  "/goods/getPrintInfo": { cmd: LabelTemplate | null; goodsList: LabelGoods[] };
  "/goods_package/getCom": { list: PackagePart[] };
  "/attribute/treeLists": AttributeNode[];
}

export interface GoodsLists {
  "/goods/lists": GoodsRow;
  "/goods/tplLists": { id: string; name: string; is_def: string };
}
