import { billKinds, type BillKind, type GoodsBillKind, type ServerModule } from "@contract/bills";
import type { Replies } from "@contract/replies";
import type { ConversionPath } from "@contract/replies/loadedBills";
import type { Params } from "../../request";

/** Only bills with goods are made from others. */
type PathTo<Kind extends BillKind> = Kind extends GoodsBillKind ? ConversionPath : never;

/** A way to make a new bill from another one. */
export interface Conversion<Kind extends BillKind = BillKind> {
  /** Stands in the address, beside the other bill's `id`. */
  flag: string;
  /** Without one it is titled like any new bill. */
  title?: string;
  path: PathTo<Kind>;
  /** Field that names the other bill in the call. */
  asked?: string;
  /** Field that names it in the new bill. */
  saved?: string;
  /** It delivers an order of this kind. */
  order?: "sor" | "bor";
  /** The other bill knows neither wholesale nor retail: the call tells which prices are wanted. */
  asksSaleType?: true;
  /** It takes the prices of the goods, not those of the other bill. */
  hasOwnPrices?: true;
  /** Brings goods of the other bill back. */
  isReturn?: true;
}

/** The first whose flag stands in the address wins. */
const conversions: { [Kind in BillKind]?: readonly Conversion<Kind>[] } = {
  sale: [
    { flag: "bySor", title: "预定转销售", path: "/sale/getInfoBySor", asked: "sorId", saved: "source", order: "sor" },
    { flag: "bySale", title: "复制销售单", path: "/sale/getInfoBySale" },
    { flag: "byPurchase", title: "进货转销售单", path: "/purchase/toSale", asksSaleType: true, hasOwnPrices: true },
  ],
  reSale: [{ flag: "bySale", path: "/re_sale/getInfoBySale", saved: "sale_id", isReturn: true }],
  purchase: [
    {
      flag: "byBor",
      title: "预定转进货",
      path: "/purchase/getInfoByBor",
      asked: "borId",
      saved: "source",
      order: "bor",
    },
    { flag: "byPurchase", title: "复制进货单", path: "/purchase/getInfoByPurchase" },
    { flag: "bySale", title: "销售转进货单", path: "/sale/toPurchase", hasOwnPrices: true },
  ],
  rePurchase: [{ flag: "byPurchase", path: "/re_purchase/getInfoByPurchase", saved: "purchase_id", isReturn: true }],
};

/** What a bill screen was opened for: nothing, a saved bill, or another bill to make a new one from. */
export interface BillSource<Kind extends BillKind = BillKind> {
  id: string;
  number: string;
  /** How a new bill is made of the one with that id. */
  made?: Conversion<Kind>;
}

export function readSource<Kind extends BillKind>(
  kind: Kind,
  query: Record<string, string | undefined>,
): BillSource<Kind> {
  const { id = "", number = "" } = query;
  return { id, number, made: conversions[kind]?.find(({ flag }) => query[flag] !== undefined) };
}

export const isStored = ({ id, number, made }: BillSource) => !made && !!(id || number);

type LoadPath<Kind extends BillKind> = `/${ServerModule<Kind>}/getInfo` | PathTo<Kind>;
/** What the screen of such a bill loads. */
export type LoadedBill<Kind extends BillKind> = Replies[`/${ServerModule<Kind>}/getInfo`] | Replies[PathTo<Kind>];

/** The call that loads the bill; `id` is known once a bill that was opened by its number has come. */
export function loadCall<Kind extends BillKind>(
  kind: Kind,
  { number, made, ...source }: BillSource<Kind>,
  id: string,
): { path: LoadPath<Kind>; params: Params } {
  if (!made) {
    const { serverModule } = billKinds[kind];
    const given = { ...(id && { id }), ...(number && { number }) };
    return { path: `/${serverModule}/getInfo`, params: { method: "edit", ...given } };
  }
  const method = made.isReturn ? "edit" : "add";
  return { path: made.path, params: { method, [made.asked ?? "id"]: source.id } };
}
