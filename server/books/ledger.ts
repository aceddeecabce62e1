import { isBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { visible } from "../bills/bill";
import type { Call } from "../calls/call";
import type { Condition, ListQuery } from "../calls/lists";
import { granted, type GrantKind } from "../calls/grants";
import { holds } from "../calls/rights";
import type { User } from "../calls/users";
import type { Book } from "./books";

export interface Movement {
  amount: string;
  time: string;
  type: number;
  module: string;
  bill: number | null;
  /** Of the bill; "" without one. */
  number: string;
  remark: string;
}

/** What the bill behind a row tells. */
export const billColumns = "ifnull(bill.number, '') AS number, ifnull(bill.data, '') AS remark";

/** Who may open the bill behind a row; a row without one refuses nothing. */
export function mayOpen(user: User, module: string): 0 | 1 {
  return !isBillKind(module) || holds(user, billRight(module, "form")) ? 1 : 0;
}

/** A code that was chosen; 0 stands for all. */
export const chosen = (value: string | undefined) => (value && value !== "0" ? value : undefined);

/** One book's rows, newest first; `party` is the field that names whose. `seen`: of which bills, all for a balance. */
export function ledger(call: Call, book: Book, grant: GrantKind, party = "pid", seen = visible(call)): ListQuery {
  const { db, user, fields } = call;
  const direction: Condition = chosen(fields.set) && [fields.set === "1" ? "book.amount < 0" : "book.amount > 0"];
  return {
    columns: `book.*, ${billColumns}`,
    from: `book_${book} book LEFT JOIN bill ON bill.id = book.bill`,
    where: [granted(db, user, grant, "book.party"), direction, ...seen],
    filters: { [party]: "book.party = ?" },
    time: "book.time",
    sort: { free: { time: "book.time" } },
    order: "book.time DESC, book.id DESC",
  };
}

export const madeBy = "(SELECT name FROM user WHERE id = book.user) AS userName";

export interface Made extends Movement {
  userName: string | null;
}
export const makerOf = ({ userName }: Made) => (userName === null ? null : { name: userName });
