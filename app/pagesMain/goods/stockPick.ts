import type { SortOption } from "@/components/list-screen/list";

/** Stock of one goods in one warehouse, by its batch or by the day it was made. */
export interface StockRow {
  id?: number;
  batch?: string;
  product_time_str?: string;
  nums?: string | number;
  quality_day?: string | number;
  expire_time?: string;
  sup_day?: string | number;
  /** Of the lines about dates: how urgent they are. */
  color?: string;
}

export interface StockPick {
  title: string;
  url: string;
  keywordPlace: string;
  sortOptions: readonly SortOption[];
  /** Under which the opener finds the picked row. */
  returnKey: "batchCfgRet" | "productTimeCfgRet";
  isBatch: boolean;
}
