import type { ServerModule } from "../bills";

type Value = string | number;

export interface LineField {
  name: string;
  label: string;
  /** What a saved line holds in it, and what a new one starts with. */
  val?: Value;
}

/** What a company adds to the goods lines of its bills. Lines of a transfer have the first two alone. */
export interface LineFields {
  /** Captions of the usual fields. */
  fieldCfg: LineField[];
  /** The second quantity. */
  enable_nums1: number;
  /** Sizes, from which a formula makes the quantity or the price. */
  lenWHas?: number;
  is_lenW?: number;
  lenWList?: LineField[];
  formula?: string;
  lenW_to?: "num" | "price";
  length_def?: Value;
  width_def?: Value;
  height_def?: Value;
  weight_def?: Value;
  /** Quantities of each garment size, which make up the line's quantity. */
  khHas?: number;
  is_fz?: number;
  khList?: LineField[];
}

export type LineFieldReplies = {
  "/len_w/getStatus": LineFields;
  "/sale/isMainFieldOpen": { flag: number };
} & Record<`/${ServerModule<"sale" | "purchase" | "sor" | "bor">}/getDataStatus`, { has: number; list: LineField[] }>;
