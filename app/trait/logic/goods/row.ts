import type { BillLine } from "@contract/bills";
import type { GoodsPrices } from "@contract/codes";
import type { UnitEntry } from "../global";

type Id = string | number;
type Flag = string | number | null;
interface Titled {
  name: string;
}

/** The price of a customer's grade; "discount" says that it is a discounted one. */
export interface GradePrice {
  gradePrice?: Id | null;
  gradePriceFill?: string;
  gradePriceOr?: Id;
  gradeDiscount?: Id;
}

/** One of the attributes whose values make up the items of a goods. */
export interface Axis {
  id: Id;
  name: string;
  options: { id: Id; name: string }[];
}

/** Goods as their list brings them, with prices for one customer or supplier. */
export interface GoodsRow extends GoodsPrices<Id>, GradePrice {
  id: Id;
  name: string;
  number: string;
  code: string;
  spec: string;
  location: string;
  data: string;
  img: string;
  imgBig: string;
  imgArr: string[];
  is_package: Flag;
  /** 1: stopped. */
  productstate?: Flag;
  brandinfo: Titled | null;
  brandName?: string;
  brand_string?: string;
  unit: Id;
  unitName?: string;
  /** The unit of the row's prices and stock. */
  unitinfo: Titled | null;
  unitinfoBase?: Titled | null;
  open_multi_unit: Flag;
  multi_unit_info: UnitEntry[] | null;
  theLastPrice?: Id | null;
  lastPriceDay?: string;
  stock: Id;
  nums_lg?: string;
  isLg?: Flag;
  isShowLg?: Flag;
  stock1?: Id;
  isEnableNums1?: Flag;
  /** Key of the only attribute item. */
  attr?: Id;
  subName?: string;
  attr_nums: Id;
  attr_string: string;
  /** What all items have in common. */
  attrSameNameStr: string;
  attrSameIdStr: string;
  attrinfo: { nod: string; name: string }[] | null;
  /** 1: the goods is chosen by its items. */
  isAttrChoose: Flag;
  attrChoose?: Axis[];
  isSnHas?: Flag;
  isBatchHas?: Flag;
  isPtHas?: Flag;
  quality_day?: Flag;
}

export const isOne = (flag: unknown) => Number(flag) === 1;

/** "暂无" is the server's word for none. */
export const isTold = (text: string | null | undefined) => !!text && text !== "暂无";

export const unitNameOf = ({ unitName, unitinfo }: GoodsRow) => unitName || unitinfo?.name || "";
export const brandNameOf = ({ brand_string, brandName, brandinfo }: GoodsRow) =>
  brand_string || brandName || brandinfo?.name || "";

/** What tells a goods apart from others of its name. */
export function detailsOf(row: GoodsRow): string[] {
  const { attr_nums, attr_string, number, code, spec, location } = row;
  const items = Number(attr_nums) > 1 ? `含${attr_nums}种属性` : isOne(attr_nums) ? attr_string : "";
  const say = (caption: string, value: string) => value && `${caption}：${value}`;
  return [
    items,
    isTold(number) && say("编号", number),
    say("规格", spec),
    isTold(code) && say("条码", code),
    say("品牌", brandNameOf(row)),
    say("货位", location),
  ].filter((text) => !!text) as string[];
}

/** What the list says beside the name of goods that come in one form only. */
export const getSubName = ({
  attrSameNameStr,
  attr_nums,
  attr_string,
}: Pick<GoodsRow, "attrSameNameStr" | "attr_nums" | "attr_string">) =>
  attrSameNameStr || (isOne(attr_nums) ? attr_string : "");

/** Key of the only item of goods that have just one. */
export const getSigAttr = ({ attr, attrinfo }: GoodsRow) =>
  attrinfo?.length === 1 ? attrinfo[0]!.nod : attrinfo?.length ? "" : (attr ?? "");

/** Key by which look-ups of prices and stock know the item of a line. */
export const attrKeyOf = ({ attr, attrId = attr }: BillLine) => (Number(attrId) === -1 ? "" : attrId);
