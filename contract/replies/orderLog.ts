import type { ServerModule } from "../bills";
import type { Coded, Named } from "../named";
import type { ListedBill } from "./listedBills";

type Amount = string;
type Quantity = string;

/** Ordered goods, and how much of them has been delivered. */
export interface LoggedLine {
  img: string;
  name: string;
  attr: string;
  number: string;
  spec: string;
  brand: string;
  location: string;
  warehouse: string;
  batch: string;
  is_package: number;
  unitName: string;
  discountprice: Amount;
  total: Amount;
  nums: Quantity;
  nums_already: Quantity;
  nums_not: Quantity;
}

/** An order with how much of each line is delivered, and the bills made from it. */
export interface OrderLog {
  class: {
    number: string;
    time: string;
    data: string;
    type: Coded;
    /** How far it is delivered. */
    state: string;
    userinfo: Named | null;
    accountinfo: Named | null;
    customerinfo?: Named | null;
    supplierinfo?: Named | null;
    total: Amount;
    cost: Amount;
    actual: Amount;
    deposit: Amount;
    deposit_surplus: Amount;
  };
  infoList: LoggedLine[];
  saleClassList?: ListedBill[];
  purchaseClassList?: ListedBill[];
}

export type OrderLogs = Record<`/${ServerModule<"sor" | "bor">}/changeLog`, OrderLog>;
