/*
 * Builds the calls that the money bills share: opening one bill, printing it and listing many.
 * moneyBills turns the fields of a call into a query, and the `lists` verb runs it and shapes each
 * row for the reply. moneyBillVerbs lays these over the general billVerbs, so a verb of the same
 * name here replaces the general one. What differs between kinds comes from moneyBillFacts.
 */
import type { MoneyBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import type { ListedBill } from "../../contract/replies/listedBills";
import type { Call, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { list, type ListQuery } from "../calls/lists";
import { tellers } from "../calls/tells";
import type { Db } from "../db/database";
import { nameOrder } from "../db/search";
import { contains } from "../records/kind";
import { billFile } from "../papers/files";
import { findBill, visible, type BillRow } from "./bill";
import { moneyBillFacts } from "./kinds";
import { approvalFilter, coded } from "./list";
import { approval } from "./load";
import { categoryOf, loadMoneyBill, showPartners } from "./loadMoney";
import { showOther } from "./otherHead";
import { billVerbs } from "./verbs";

/** The bills of a kind that the call's filters select. */
export function moneyBills(call: Call, kind: MoneyBillKind): ListQuery {
  // `org` is an id of a customer unless `orgtype` is "2", which makes it a supplier's; an empty
  // `org` filters nothing. Only the two fixed column names reach the SQL text, and the id itself
  // is bound.
  const { type, orgtype, org } = call.fields;
  return {
    columns: "bill.*",
    from: "bill",
    where: [
      ["bill.kind = ?", kind],
      coded(approvalFilter, type),
      org && [`bill.${orgtype === "2" ? "supplier" : "customer"} = ?`, org],
      ...visible(call),
    ],
    filters: {
      number: contains("bill.number"),
      data: contains("bill.data"),
      user: "bill.user = ?",
      customer: "bill.customer = ?",
      supplier: "bill.supplier = ?",
      incomeandpaytype: "bill.gp_type = ?",
      account: "? IN (SELECT account FROM bill_account WHERE bill = bill.id)",
      keyword: contains("bill.number || char(10) || bill.data"),
    },
    time: "bill.time",
    sort: {
      free: {
        time: "bill.time",
        number: "bill.number",
        total: "bill.total",
        customer: nameOrder("customer", "bill.customer"),
        supplier: nameOrder("supplier", "bill.supplier"),
      },
    },
    order: "bill.time DESC, bill.id DESC",
  };
}

/** Loads a stored bill, with what `show` tells of it. */
export const loadingBill = <Head>(kind: MoneyBillKind, show: (db: Db, bill: BillRow) => Head) => ({
  right: billRight(kind, "open"),
  look(call: Call) {
    // The bill may be asked for by id or by number; findBill gets both, along with the call and
    // the kind.
    const { id, number } = call.fields;
    return { info: { class: show(call.db, findBill(call, kind, { id: idOf({ id }), number })), shareStr: "" } };
  },
});

/** The paths of the bills of money alone. */
export function moneyBillVerbs(kind: MoneyBillKind) {
  // `settles` decides between category and total in the list, `isFor` which other party a row
  // names.
  const { settles, isFor } = moneyBillFacts(kind);
  return {
    ...billVerbs(kind),
    getInfo: loadingBill(kind, (db, bill) => loadMoneyBill(db, kind, bill)),
    getPdf: billFile(kind),
    lists: {
      right: billRight(kind, "form"),
      read(call) {
        const { db } = call;
        const { money } = tellers(call);
        // A write-off shows its category and leaves the total undefined, since its total is 0 but
        // for what it let off. Other kinds do the reverse.
        return list(call, moneyBills(call, kind), (bill: BillRow): ListedBill => ({
          id: bill.id,
          number: bill.number,
          time: bill.time,
          data: bill.data,
          type: approval(bill.approved),
          ...(isFor ? showOther(db, bill) : showPartners(db, bill)),
          cate: settles === "both" ? categoryOf(bill) : undefined,
          total: settles === "both" ? undefined : money(bill.total, "free"),
        }));
      },
    },
  } satisfies Module;
}
