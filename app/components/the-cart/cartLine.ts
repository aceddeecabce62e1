import { EMPTY_BATCH, type BillLine } from "@contract/bills";
import { followNums, isSnCfg, newUuid } from "@/trait/logic/form/lines";
import { isCanNumsF, isDisablePriceEdit, isSaleModule } from "@/trait/logic/global";

/** `nums` is the new quantity, 0 after any other change. */
export interface CartChange {
  type: "changeNums" | "changePrice" | "del";
  item: BillLine;
  nums: number;
}

/** One of the goods that a package is made of. */
export const marksOf = (line: BillLine) => [
  ...(isSnCfg(line) ? ["sn"] : []),
  ...(line.batch && line.batch !== EMPTY_BATCH ? ["bn"] : []),
  ...(Number(line.zp) === 1 ? ["赠"] : []),
];

export const lineDetails = ({ number, spec, brandName, location, warehouseDis }: BillLine) =>
  Object.entries({
    编号: number === "暂无" ? "" : number,
    规格: spec,
    品牌: brandName,
    货位: location,
    仓库: warehouseDis,
  })
    .filter(([, value]) => value)
    .map(([caption, value]) => `${caption}：${value}`);

export const takesNegative = (code: string) => (code === "xs" || code === "ls") && isCanNumsF();

/** Why prices cannot be changed in this cart; "" when they can. */
export function priceLock(code: string, isPackdisSource: string) {
  if (isSaleModule(code) && isDisablePriceEdit()) return "抱歉您无法修改价格";
  return isPackdisSource === "1" ? "组装原商品无法修改价格" : "";
}

/** One more of the same goods; serial numbers belong to one line only. */
export function copyOf(code: string, line: BillLine): BillLine {
  const nums = isSnCfg(line) ? 0 : 1;
  const copy = { ...line, uuid: newUuid(), uuidOld: line.uuid, nums, data: "", serial: "" };
  followNums(code, copy);
  return copy;
}
