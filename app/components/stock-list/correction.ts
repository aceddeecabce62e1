import type { QueryValues } from "@/platform/screens";
import { checkRoot } from "@/trait/auth";
import { jump } from "@/trait/navigation";

export const canCorrect = () => checkRoot("otpurchase_add") && checkRoot("otsale_add");

/** Under this key the stocktaking tells that one goods was corrected. */
export const CORRECTED = "quickPdSaveBack";

interface Place {
  warehouse: string | number;
  warehouseDis: string;
  goodsId: string | number;
  attr?: string;
}
/** Counts one goods, or one of its items, in one warehouse. */
export function correct({ attr, ...place }: Place) {
  const query: QueryValues = { ...place, isQuick: 1, ...(attr && { attr }) };
  jump("nt", "/pagesOther/roomCheck/roomCheck", query);
}
