import type { GoodsRow } from "@contract/replies/goods";
import type { BillLine } from "@contract/bills";

export const isOne = (flag: unknown) => Number(flag) === 1;

/** "暂无" is the server's word for none. */
export const isTold = (text: string | null | undefined) => !!text && text !== "暂无";

export const unitNameOf = ({ unitName, unitinfo }: GoodsRow) => unitName || unitinfo?.name || "";
export const brandNameOf = ({
  brand_string,
  brandName,
  brandinfo,
}: Partial<Pick<GoodsRow, "brand_string" | "brandName" | "brandinfo">>) =>
  brand_string || brandName || brandinfo?.name || "";

function itemsOf({ attr_nums, attr_string }: GoodsRow) {
  if (Number(attr_nums) > 1) return `含${attr_nums}种属性`;
  return isOne(attr_nums) ? attr_string : "";
}

/** What tells a goods apart from others of its name. */
export function detailsOf(row: GoodsRow): string[] {
  const { number, code, spec, location } = row;
  const say = (caption: string, value: string) => value && `${caption}：${value}`;
  return [
    itemsOf(row),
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
export function getSigAttr({ attr, attrinfo }: GoodsRow) {
  if (!attrinfo?.length) return attr ?? "";
  return attrinfo.length === 1 ? attrinfo[0]!.nod : "";
}

/** Key by which look-ups of prices and stock know the item of a line. */
export const attrKeyOf = ({ attr, attrId = attr }: BillLine) => (Number(attrId) === -1 ? "" : attrId);
