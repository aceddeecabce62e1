import type { ServerModule } from "../bills";

type Amount = string;
type Quantity = string;
interface Partner {
  name: string;
  arrears: Amount;
}
type Name = { name: string } | null;

export interface SharedLine {
  goodsinfo: Record<"name" | "img" | "imgBig" | "number" | "spec" | "location", string> &
    Record<"brandinfo" | "unitinfo", Name>;
  attrStr: string;
  is_package: number;
  /** What one piece came to; the kind has one of both names. */
  price?: Amount;
  discountprice?: Amount;
  nums: Quantity;
  total: Amount;
}

/** What a customer or supplier sees of his bill, without a login. */
export interface SharedBill {
  class: Record<"number" | "time", string> &
    Record<"total_sum" | "deposit" | "discount" | "cost" | "actual" | "money" | "debt", Amount> & {
      customerinfo?: Partner;
      supplierinfo?: Partner;
    };
  infoList: SharedLine[];
  totalNums: Quantity;
  totalPrice: Amount;
}

type SharedKind = "sale" | "reSale" | "purchase" | "rePurchase";
export type SharedBills = Record<`/${ServerModule<SharedKind>}/shareDetail`, SharedBill>;
