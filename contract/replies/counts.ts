import type { BatchRow, StocktakeLine } from "../stocktake";

/** Stock of one goods in one warehouse, by its batch or by the day it was made. */
export interface StockedBatch {
  /** Without it rows are told by their day alone. */
  batch?: string;
  nums: string;
  nums1: string;
  product_time_str: string;
  quality_day: number;
  expire_time: string;
  sup_day: number | "";
  /** Of the lines about dates: how urgent they are. */
  color: string;
}
/** The same where it is counted, in the unit that was asked for. */
export interface CountableBatch extends Omit<StockedBatch, "batch" | "nums">, BatchRow {
  product_time_str: string;
  nums1: string;
  /** When the books were read. */
  seen: string;
}

/** What a scanned code adds to a count. */
export interface CountedCode {
  data: StocktakeLine;
  by: "code" | "serial";
  /** Which of the line's units the code stands for. */
  mIndex: number;
  /** 1: it is counted by its batches or serial numbers. */
  toEdit: number;
}

interface ListedSerial {
  id: number;
  code: string;
}
/** The same where it is tracked: what became of it. */
export interface TrackedSerial extends ListedSerial {
  status: string;
  goodsInfo: { name: string; spec: string };
  attrInfo: { name: string } | null;
  /** Where it lies, or lay last. */
  warehouseInfo: { name: string };
}
/** What moved it. */
export interface SerialMovement {
  id: number;
  type: { name: string };
  module: string;
  typedata: { id: number | ""; goods: number; number: string; time: string };
}

export interface CountReplies {
  /** Whether the goods is kept by dates stands beside it. */
  "/batch/getStatus": "";
  "/goods/pdByCode": CountedCode;
  /** Rows and codes that say nothing, and the lines of all others. */
  "/goods/pdQuickLists": { notMatchIndexArr: number[]; notMatchCodeArr: string[]; list: StocktakeLine[] };
  /** All serial numbers that lie there, and when the books were read. */
  "/serial/pdLists": { arr: string[]; seen: string };
}
export interface CountLists {
  "/goods/pdLists": StocktakeLine;
  "/batch/lists": StockedBatch | CountableBatch;
  "/product_time/lists": StockedBatch;
  "/serial/lists": ListedSerial | TrackedSerial;
  "/serial/trackDetail": SerialMovement;
}
