import type { GoodsRow } from "./goods";

/** A goods as a text can mean it: in one unit, and one item of it where it has several. */
export interface MeantGoods
  extends
    Pick<GoodsRow, "name" | "number" | "spec" | "location" | "data" | "img" | "imgBig" | "imgArr" | "brandinfo">,
    Pick<
      GoodsRow,
      "unit" | "unitName" | "unitinfo" | "unitinfoBase" | "open_multi_unit" | "multi_unit_info" | "quality_day"
    >,
    Pick<GoodsRow, "buy" | "sell" | "retail">,
    Partial<Pick<GoodsRow, "theLastPrice" | "gradePrice" | "gradePriceFill" | "gradePriceOr" | "gradeDiscount">> {
  /** "": it is made when the bill takes it. */
  id: number | "";
  attr_nod: string | null;
  attr_name: string;
}

/** One line of the text, with the goods that it stands for. */
export interface ReadLine {
  /** "new": nothing was found, "ok": found, "like": the nearest. */
  flag: "new" | "ok" | "like";
  /** The words of the text. */
  name: string;
  nums: string;
  unitName: string;
  unitId: number | "";
  /** What the text counts in, where the company has no such unit. */
  unknownUnit: string;
  goodsId: number | "";
  goodsName: string;
  goodsInfo: MeantGoods;
  /** A new goods in place of the found one. */
  blank?: MeantGoods;
}

export interface OrderTextReplies {
  /** `left`: what the text says besides. */
  "/goods/ai": { list: ReadLine[]; left: string[] };
  "/goods/aiNew": { info: MeantGoods };
}
export interface OrderTextLists {
  /** With `isChange` 1: what a line could stand for as well. */
  "/goods/ai": MeantGoods;
}
