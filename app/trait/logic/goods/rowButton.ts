import type { GoodsRow } from "@contract/replies/goods";
import { billModule, listedColumn } from "@contract/codes";
import { isZero } from "../../accCalc";
import { isOne } from "./row";
import { isSameJh } from "./rules";

export type RowButton = "chooseAttr" | "chooseUnit" | "choose" | "direct";

interface ChooserState {
  /** Code of the bill. */
  code: string;
  hasWarehouse: boolean;
  /** Lines have fields of their own that must be seen: tax, sizes, the company's. */
  hasExtra: boolean;
  /** What the company keeps track of. */
  isBatch: boolean;
  isSn: boolean;
  isQuality: boolean;
}

const isMarked = (flag: unknown) => !isZero(flag as string | number | null | undefined);

/** What a row of the chooser offers: one tap is enough where nothing but a quantity has to be said. */
export function getBtnType(row: GoodsRow, { code, hasWarehouse, hasExtra, ...company }: ChooserState): RowButton {
  if (isOne(row.isAttrChoose)) return "chooseAttr";
  const isTracked = isSameJh(code)
    ? company.isBatch || company.isSn || company.isQuality
    : [row.isSnHas, row.isBatchHas, row.isPtHas, row.quality_day].some(isMarked) || !hasWarehouse;
  if (!isTracked && !isMarked(row.open_multi_unit) && !hasExtra) return "direct";
  return isOne(row.open_multi_unit) ? "chooseUnit" : "choose";
}

/** The price that a row of the chooser shows; `isFrom` where items may differ in theirs. */
export function rowPrice(row: GoodsRow, button: RowButton, { code, saleType }: { code: string; saleType: string }) {
  const { chooseType = 0, hasNoPrices } = billModule(code) ?? {};
  if (hasNoPrices) return undefined;
  if (isMarked(row.theLastPrice) && (saleType !== "ls" || code === "xsth")) return { price: row.theLastPrice! };
  const isFrom = button === "chooseAttr";
  if (isMarked(row.gradePrice) && !isFrom) return { price: row.gradePrice! };
  return { price: row[listedColumn(chooseType, saleType)], isFrom };
}
