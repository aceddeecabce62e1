import { billRight } from "../../contract/bills";
import type { Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { writers } from "../calls/texts";
import { contains, nameOf } from "../records/kind";
import { named } from "../records/names";
import { billFile } from "../papers/files";
import { findBill, visible, type BillRow } from "./bill";
import { moneyKind, type MoneyBillKind } from "./kinds";
import { approval } from "./load";
import { categoryOf, loadMoneyBill } from "./loadMoney";
import { billVerbs } from "./verbs";

/** The paths of the bills of money alone. */
export function moneyBillVerbs(kind: MoneyBillKind) {
  const isWriteoff = moneyKind(kind).settles === "both";
  return {
    ...billVerbs(kind),
    getInfo: {
      right: billRight(kind, "open"),
      run(call) {
        const { id, number } = call.fields;
        return { info: loadMoneyBill(call.db, kind, findBill(call, kind, { id: idOf({ id }), number })) };
      },
    },
    getPdf: billFile(kind),
    lists: {
      right: billRight(kind, "form"),
      read(call) {
        const { db, fields } = call;
        const { money } = writers(db);
        const isApproved = { 1: 0, 2: 1 }[fields.type ?? ""];
        return list<BillRow>(
          call,
          {
            columns: "bill.*",
            from: "bill",
            where: [
              ["bill.kind = ?", kind],
              isApproved !== undefined && ["approved = ?", isApproved],
              ...visible(call),
            ],
            filters: {
              number: contains("bill.number"),
              data: contains("bill.data"),
              user: "bill.user = ?",
              customer: "bill.customer = ?",
              supplier: "bill.supplier = ?",
              keyword: contains("bill.number || char(10) || bill.data"),
            },
            time: "bill.time",
            sort: {
              time: "bill.time",
              number: "bill.number",
              total: "bill.total",
              customer: nameOf("customer", "bill.customer"),
              supplier: nameOf("supplier", "bill.supplier"),
            },
            order: "bill.time DESC, bill.id DESC",
          },
          (bill) => ({
            id: bill.id,
            number: bill.number,
            time: bill.time,
            data: bill.data,
            type: approval(bill.approved),
            customerinfo: named(db, "customer", bill.customer),
            supplierinfo: named(db, "supplier", bill.supplier),
            ...(isWriteoff ? { cate: categoryOf(bill) } : { total: money(bill.total) }),
          }),
        );
      },
    },
  } satisfies Module;
}
