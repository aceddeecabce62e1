import type { BillLine } from "@contract/bills";
import { getPriceByChooseType } from "@contract/codes";
import { isGiven } from "@contract/decimal";
import { nanoid } from "nanoid";
import { accMul, decimalPrice, isZero } from "@/trait";
import { brandNameOf, isTold, type GoodsRow } from "@/trait/logic/goods";

/** A goods in the unit that the bill will take, one item of it where it has several. */
export interface Found extends GoodsRow {
  attr_nod?: string | null;
  attr_name?: string | null;
}

/** One line of the text, with the goods that it stands for. */
export interface Wish {
  id: number;
  /** "new": made for this text, "ok": found, "like": the nearest. */
  flag: string;
  /** The words of the text. */
  name: string;
  nums: string | number;
  unitName: string;
  unitId: string | number;
  /** "" for a goods that is made only when the row goes on the bill. */
  goodsId: string | number;
  goodsName: string;
  goodsInfo: Found;
  /** A new goods in place of the found one. */
  blank?: Found;
}

/** What the bill told about itself. */
interface Opening {
  chooseType: number;
  saleType: string;
  warehouse: string;
  warehouseDis: string;
}

const RETAIL = 6;

export function startPrice(goods: Found, { chooseType, saleType }: Pick<Opening, "chooseType" | "saleType">) {
  const full = (price: string | number) => ({ price, discount: 100, discountprice: price });
  const isRetail = chooseType === RETAIL || saleType === "ls";
  const { theLastPrice, gradePrice, gradePriceFill, gradePriceOr, gradeDiscount } = goods;
  if (!isRetail && isGiven(theLastPrice) && !isZero(theLastPrice)) return full(theLastPrice!);
  if (isGiven(gradePrice)) {
    if (gradePriceFill !== "discount") return full(gradePrice!);
    return { price: gradePriceOr ?? 0, discount: gradeDiscount ?? 100, discountprice: gradePrice! };
  }
  return full(isRetail ? goods.retail : getPriceByChooseType(chooseType, saleType || "xs", goods));
}

export function toLine({ goodsInfo: goods, nums }: Wish, opening: Opening): BillLine {
  const start = startPrice(goods, opening);
  const item = goods.attr_name ?? "";
  return {
    uuid: nanoid(10),
    goods: goods.id,
    attr: goods.attr_nod ?? -1,
    attrStr: item,
    subName: item,
    ...{ name: goods.name, img: goods.img, imgBig: goods.imgBig || goods.img, spec: goods.spec },
    number: isTold(goods.number) ? goods.number : "",
    location: goods.location,
    brandName: brandNameOf(goods),
    unit: (goods.unitinfo as { id?: string | number } | null)?.id ?? 0,
    unitName: goods.unitinfo?.name ?? "",
    unitinfo: goods.unitinfo,
    open_multi_unit: goods.open_multi_unit ?? 0,
    multi_unit_info: goods.multi_unit_info,
    quality_day: goods.quality_day ?? "",
    ...{ batch: "", product_time_str: "", serial: "", data: "", is_package: 0 },
    ...start,
    nums,
    total: decimalPrice(accMul(nums, start.discountprice)),
    warehouse: opening.warehouse,
    warehouseDis: opening.warehouseDis,
  };
}
