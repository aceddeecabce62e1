import type { StoredField } from "../receipt/fields";
import type { ReceiptData, ReceiptSettings } from "../receipt/receipt";

/** What the receipts of one kind of bill are made from. */
export interface ReceiptSet extends ReceiptSettings {
  cfg: StoredField[];
  /** The pictures on it. */
  imgInfo: { imgs: string[]; imgsBig: string[] };
}

type Part = "prints" | "prints_re_sale" | "prints_purchase";
export type ReceiptReplies = Record<`/${Part}/getSet`, ReceiptSet> & Record<`/${Part}/getData`, ReceiptData>;
