import type { Call } from "../calls/call";
import { select, type Condition, type ListQuery } from "../calls/lists";
import { contains, nameOf } from "../records/kind";
import { chosen, ledger, madeBy, billColumns, type Made } from "./ledger";

/** A row of an account's book, with whom its bill was made. */
export interface Fund extends Made {
  text: string;
  customerName: string;
  supplierName: string;
}

/** What moved the money of accounts; `party` is the field that names one. */
export function funds(call: Call, party = "pid", more: Condition[] = [], seen?: Condition[]): ListQuery {
  const { where, filters, ...rows } = ledger(call, "account", "account", party, seen);
  const type = chosen(call.fields.type);
  return {
    ...rows,
    columns: `book.*, ${madeBy}, ${billColumns},
      ${nameOf("customer", "bill.customer")} AS customerName, ${nameOf("supplier", "bill.supplier")} AS supplierName`,
    where: [...(where ?? []), type && ["book.type = ?", type], ...more],
    filters: {
      ...filters,
      user: "book.user = ?",
      customer: "bill.customer = ?",
      supplier: "bill.supplier = ?",
      desc: "book.text = ?",
      data: contains("ifnull(bill.data, '')"),
      keyword: contains("ifnull(bill.data, '')"),
    },
  };
}

/** The sum of the rows that the call's filters select. */
export function fundSum(call: Call, wanted: ListQuery): string {
  const { where, values } = select(call, wanted);
  const found = call.db.get<{ sum: string }>(
    `SELECT decimal(ifnull(sum(amount), 0)) AS sum FROM ${wanted.from} ${where}`,
    ...values,
  );
  return found?.sum ?? "0";
}
