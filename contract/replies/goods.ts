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

export interface GoodsReplies {
  "/goods/getInfo": GoodsInfo;
}
