/*
 * Describes the log of an order: a head, its goods lines and the bills listed with it. It holds
 * types and one empty value that has the same shape, so a screen can read the log before the reply
 * is there.
 */
import type { ListedBill } from "@contract/replies/bills";

type Value = string | number;
type Name = { name: string } | null;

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
  is_package: Value;
  discountprice: Value;
  nums: Value;
  unitName: string;
  total: Value;
  nums_already: Value;
  nums_not: Value;
}

/**
 * Every field of the head is optional because the empty log has none; `infoList` is required and
 * can be looped over at once, while the two bill lists may be absent.
 */
export interface OrderLog {
  class: {
    number?: string;
    time?: string;
    userinfo?: Name;
    customerinfo?: Name;
    supplierinfo?: Name;
    accountinfo?: Name;
    type?: Name;
    /** How far it is delivered. */
    state?: string;
    total?: Value;
    cost?: Value;
    actual?: Value;
    deposit?: Value;
    deposit_surplus?: Value;
    data?: string;
  };
  infoList: LoggedLine[];
  saleClassList?: ListedBill[];
  purchaseClassList?: ListedBill[];
}

/** Until the log has arrived. */
export const emptyLog: OrderLog = { class: {}, infoList: [] };
