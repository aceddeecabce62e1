/*
 * Turns the posted form of other income or other expenses into a bill head, one account movement
 * and an empty list of settlements, and turns a stored bill back into what the form shows. One
 * entered amount fills every sum of the head. The partner is optional: the posted orgtype picks
 * the customer or supplier column, and loading derives that number again from the column that is
 * filled.
 */
import type { MoneyBillKind, Partner } from "../../contract/bills";
import { sumEntered } from "../../contract/entered";
import type { OtherBillHead } from "../../contract/replies/loadedBills";
import { placesOf } from "../../contract/sysCfg";
import type { Call } from "../calls/call";
import { idOf } from "../calls/fields";
import { readSettings } from "../company";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { named } from "../records/names";
import { Refusal } from "../refusal";
import type { BillRow } from "./bill";
import { grantedId, readCommon } from "./head";
import { moneyBillFacts } from "./kinds";
import { showCommon } from "./load";
import type { Settlement } from "./money";

const partners: Partial<Record<string, Partner>> = { 1: "customer", 2: "supplier" };

/** Other income, or other expenses, as posted. */
export function readOtherBill(call: Call, kind: MoneyBillKind, former?: BillRow) {
  const { db, fields } = call;
  const { account: accountKind, isFor } = moneyBillFacts(kind);
  const common = readCommon(call, kind);
  const partner = partners[fields.orgtype ?? ""];
  const gp_type = idOf(fields, "incomeandpaytype");
  if (!gp_type) throw new Refusal("请选择账目类型");
  // Existing is not enough: a type of expenses is refused on a bill of income, and the other way
  // round.
  if (!db.get("SELECT 1 FROM gp_type WHERE id = ? AND type = ?", gp_type, isFor!)) throw new Refusal("账目类型不正确");
  const account = grantedId(call, "account");
  if (!account) throw new Refusal(accountKind!.ask);
  const places = placesOf(readSettings(db).price_decimal_digits);
  const amount = sumEntered([{ value: fromUnits(toUnits(fields.total ?? "")), saved: former?.total }], places);
  // An empty total ends here just as 0 does.
  if (amount.lte(0)) throw new Refusal("请输入金额");
  const total = amount.toFixed();
  // The two nulls stand first, so that what is spread after them wins and a bill without a partner
  // still names both columns.
  return {
    head: {
      customer: null,
      supplier: null,
      ...common,
      ...(partner && { [partner]: grantedId(call, partner, "org") }),
      account,
      gp_type,
      total,
      actual: total,
      money: total,
    },
    accounts: [{ place: 0, account, money: total }],
    items: [] as Settlement[],
  };
}

/**
 * Relies on a bill having one partner at most: the supplier is shown where no customer is found.
 */
export const showOther = (db: Db, { customer, supplier, gp_type }: BillRow) => ({
  orginfo: named(db, "customer", customer) ?? named(db, "supplier", supplier),
  incomeandpaytypeinfo: named(db, "gp_type", gp_type),
});

function partnerType({ customer, supplier }: BillRow) {
  if (customer) return 1;
  return supplier ? 2 : "";
}

export const loadOtherBill = (db: Db, bill: BillRow): OtherBillHead => ({
  ...showCommon(db, bill),
  ...showOther(db, bill),
  orgtype: partnerType(bill),
  accountinfo: named(db, "account", bill.account),
  total: bill.total,
});
