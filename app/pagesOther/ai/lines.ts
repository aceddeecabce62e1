import type { MeantGoods, ReadLine } from "@contract/replies/orderText";
import type { BillLine } from "@contract/bills";
import { getPriceByChooseType, isRetail } from "@contract/codes";
import { isGiven } from "@contract/decimal";
import { nanoid } from "nanoid";
import { accMul, dealOf, decimalPrice, isZero, markPreset } from "@/trait";
import { brandNameOf, isTold } from "@/trait/logic/goods";

/** A line of the text, while it is looked through. */
export type TextLine = ReadLine & { id: number };

/** What the bill told about itself. */
interface Opening {
  code: string;
  person: string;
  chooseType: number;
  saleType: string;
  warehouse: string;
  warehouseDis: string;
}

export function startPrice(goods: MeantGoods, { chooseType, saleType }: Pick<Opening, "chooseType" | "saleType">) {
  const full = (price: string | number) => ({ price, discount: 100, discountprice: price });
  const isForRetail = isRetail({ chooseType, saleType });
  const { theLastPrice, gradePrice, gradePriceFill, gradePriceOr, gradeDiscount } = goods;
  if (!isForRetail && isGiven(theLastPrice) && !isZero(theLastPrice)) return full(theLastPrice!);
  if (isGiven(gradePrice)) {
    if (gradePriceFill !== "discount") return full(gradePrice!);
    return { price: gradePriceOr ?? 0, discount: gradeDiscount ?? 100, discountprice: gradePrice! };
  }
  return full(isForRetail ? goods.retail : getPriceByChooseType(chooseType, saleType || "xs", goods));
}

export function toLine({ goodsInfo: goods, nums }: TextLine, opening: Opening): BillLine {
  const start = startPrice(goods, opening);
  const item = goods.attr_name ?? "";
  const line: BillLine = {
    uuid: nanoid(10),
    goods: goods.id,
    attr: goods.attr_nod ?? -1,
    attrStr: item,
    subName: item,
    name: goods.name,
    img: goods.img,
    imgBig: goods.imgBig || goods.img,
    spec: goods.spec,
    number: isTold(goods.number) ? goods.number : "",
    location: goods.location,
    brandName: brandNameOf(goods),
    unit: goods.unitinfo?.id ?? 0,
    unitName: goods.unitinfo?.name ?? "",
    unitinfo: goods.unitinfo,
    open_multi_unit: goods.open_multi_unit,
    multi_unit_info: goods.multi_unit_info,
    quality_day: goods.quality_day,
    batch: "",
    product_time_str: "",
    serial: "",
    data: "",
    is_package: 0,
    ...start,
    nums,
    total: decimalPrice(accMul(nums, start.discountprice)),
    warehouse: opening.warehouse,
    warehouseDis: opening.warehouseDis,
  };
  markPreset(line, dealOf(opening.code, opening.saleType, opening.person));
  return line;
}
