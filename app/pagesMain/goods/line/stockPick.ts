import type { SortOption } from "@/components/list-screen/list";

export interface StockPick {
  title: string;
  url: "/batch/lists" | "/product_time/lists";
  keywordPlace: string;
  sortOptions: readonly SortOption[];
  /** Under which the opener finds the picked row. */
  returnKey: "batchCfgRet" | "productTimeCfgRet";
  isBatch: boolean;
}
