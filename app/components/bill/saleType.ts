/*
 * Names the types of a sale and describes the habit that stores the choice.
 */
import type { Habit } from "./habits";

export type SaleType = "xs" | "ls";
export const saleTypes: Record<SaleType, string> = { xs: "批发", ls: "零售" };

export const saleTypeHabit: Habit<SaleType> = {
  key: "saleTypeCfg",
  field: "saleType",
  caption: "销售类型",
  first: "xs",
};
