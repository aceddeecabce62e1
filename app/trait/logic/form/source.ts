import { billKinds, type PageModule } from "@contract/bills";
import { getStorageSync } from "../../storage";

/** What a bill screen was opened for: nothing, a saved bill, or another bill to make a new one from. */
export interface BillSource {
  id?: string;
  number?: string;
  sorId?: string;
  saleId?: string;
  borId?: string;
  purchaseId?: string;
  /** A sale that becomes a purchase, and the reverse. */
  toPSaleId?: string;
  toSPurchaseId?: string;
  /** A return of the sale or purchase whose id is `id`. */
  bySaleFlag?: boolean;
  byPurchaseFlag?: boolean;
}

const conversions = ["sorId", "saleId", "borId", "purchaseId", "toPSaleId", "toSPurchaseId"] as const;

export const isConversion = (source: BillSource) => conversions.some((field) => !!source[field]);
export const isReturnOf = ({ bySaleFlag, byPurchaseFlag }: BillSource) => !!bySaleFlag || !!byPurchaseFlag;
export const isBlank = (source: BillSource) => !source.id && !source.number && !isConversion(source);

/** The call that loads the bill; the first rule that applies wins. */
export function loadCall(kind: PageModule, source: BillSource) {
  const { serverModule } = billKinds[kind];
  const { id, number, sorId, saleId, borId, purchaseId, toPSaleId, toSPurchaseId } = source;
  const given = { ...(id ? { id } : {}), ...(number ? { number } : {}) };
  const add = (path: string, fields: Record<string, string>) => ({
    path,
    params: { method: "add", ...fields, ...given },
  });
  if (sorId) return add(`/${serverModule}/getInfoBySor`, { sorId });
  if (saleId) return add(`/${serverModule}/getInfoBySale`, { id: saleId });
  if (borId) return add(`/${serverModule}/getInfoByBor`, { borId });
  if (purchaseId) return add(`/${serverModule}/getInfoByPurchase`, { id: purchaseId });
  if (toPSaleId) return add("/sale/toPurchase", { id: toPSaleId });
  if (toSPurchaseId) {
    return add("/purchase/toSale", { id: toSPurchaseId, saleType: String(getStorageSync("saleTypeCfg") || "xs") });
  }
  const path = source.bySaleFlag
    ? "/re_sale/getInfoBySale"
    : source.byPurchaseFlag
      ? "/re_purchase/getInfoByPurchase"
      : `/${serverModule}/getInfo`;
  return { path, params: { method: "edit", ...given } };
}
