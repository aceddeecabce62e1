/*
 * Shows the movements of money over all accounts, as a list and as two totals. Both verbs build
 * their query in logOf, so the totals follow the same filters as the rows. Amounts are signed in
 * the books, below 0 for money that went out; callers get them without the sign, next to a
 * direction.
 */
import type { PaidThrough } from "../../contract/replies/ledgers";
import { fundSum, funds, type Fund } from "../books/funds";
import { mayOpen } from "../books/ledger";
import type { Answers, Call } from "../calls/call";
import { list, type Condition } from "../calls/lists";
import { hides, tellers } from "../calls/tells";
import { Refusal } from "../refusal";

/** What was paid tells what was bought for. */
function right({ user }: Call) {
  // Throws instead of returning a right, so holding eft_form does not help someone from whom costs
  // are hidden.
  if (hides(user, "cost")) throw new Refusal("抱歉您没有此权限");
  return "eft_form" as const;
}

const came: Condition = ["book.amount > 0"];
const went: Condition = ["book.amount < 0"];

function logOf(call: Call, more: Condition[] = []) {
  const { theType } = call.fields;
  // The conditions add up: with theType "in_money", the sum over what went out finds no rows, as
  // no amount is above and below 0 at once.
  const rows = funds(call, "account", [theType === "in_money" && came, theType === "out_money" && went, ...more]);
  return { ...rows, sort: { free: { ...rows.sort?.free, number: "number", money: "abs(book.amount)" } } };
}

/** Every movement of money, whatever account it went through. */
export default {
  lists: {
    right,
    read(call) {
      const { money } = tellers(call);
      return list(call, logOf(call), (row: Fund): PaidThrough => {
        // The amount is text: "-70.00" is told as out with 70.00. The sign has to be read before
        // it is taken off.
        const isOut = row.amount.startsWith("-");
        return {
          cus: row.customerName,
          sup: row.supplierName,
          desc: row.text,
          set: isOut ? "支出" : "收入",
          dir: isOut ? "out" : "in",
          money: money(row.amount.replace("-", ""), "free"),
          number: row.number,
          time: row.time,
          user: row.userName,
          data: row.remark,
          type: row.module,
          bill_id: row.bill ?? "",
          root: mayOpen(call.user, row.module),
        };
      });
    },
  },
  count: {
    right,
    read(call) {
      const { money } = tellers(call);
      // The minus is taken off the total, so out_money is told as a positive amount like in_money.
      const sum = (direction: Condition) => money(fundSum(call, logOf(call, [direction])).replace("-", ""), "free");
      return { info: { in_money: sum(came), out_money: sum(went) } };
    },
  },
} satisfies Answers<"log_finance">;
