/*
 * Keeps the settlement accounts and reports the money that moved through them. The record
 * description drives the usual verbs, while the list and the figures are read from the book
 * entries. All totals go through one sum that ignores who made a bill, so two users see the same
 * balance. Opening entries are told apart by their type, since they are money that was there and
 * not money that came in.
 */
import { listedTitle } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { accountCodes, accountKinds } from "../../contract/ledgers";
import type { Answers, Call, Fields } from "../calls/call";
import { list, type Condition } from "../calls/lists";
import { holds } from "../calls/rights";
import { hides, tellers } from "../calls/tells";
import type { User } from "../calls/users";
import { balance, balanceOf } from "../books/books";
import { among } from "../books/codes";
import { fundSum, funds, type Fund } from "../books/funds";
import { makerOf, mayOpen } from "../books/ledger";
import { accountOpenings, openAccount } from "../books/openings";
import { basicsRights } from "../records/dictionary";
import { date, own, remark, text, type RecordKind } from "../records/kind";
import { stopVerbs } from "../records/state";
import { loadedWith, recordVerbs } from "../records/verbs";

/** Who only chooses an account for his bill does not learn what is in it. */
const seesBalance = (user: User) => holds(user, "basics_form + eft_form");

export const account: RecordKind<"account"> = {
  table: "account",
  title: "结算账户",
  rights: basicsRights,
  fields: { name: text, number: text, createtime: date, data: remark },
  search: ["number", "data"],
  row: { ...own("id", "name", "number", "is_def", "is_stop"), balance: balanceOf("account", "account.id") },
  // A hidden balance is sent as zero, so that the row keeps its shape for every user.
  show: (row, { money }, user) => ({ ...row, balance: money(seesBalance(user) ? row.balance : "0", "free") }),
  stopped: "is_stop",
  hasDefault: true,
  grant: "account",
  // The opening is booked only if it was posted, so saving without that field leaves it alone. It
  // needs the id and therefore runs after the save.
  afterSave({ db, fields, user }, id) {
    if (fields.initial !== undefined) openAccount(db, user, id, fields.initial);
  },
  opening: "account",
};

/** What was paid tells what was bought for. */
const purchases = [accountCodes.purchase, accountCodes.rePurchase, accountCodes.purchaseExpense];

/** An account has one balance, whoever asks and whichever bills he may see. */
const sum = (call: Call, more?: Condition[]) => fundSum(call, funds(call, "pid", more, []));

/**
 * Names the same types by which getInfo reads the opening, so both agree on what an opening is.
 */
const notOpening: Condition = [`NOT ${among("book.type", accountOpenings)}`];

/** What came into the accounts, and what is there now. */
export const moneyIn = (call: Call) => sum(call, [notOpening, ["book.amount > 0"]]);
/**
 * The fields are emptied so that no period or account from the request narrows the total.
 */
export const moneyThere = (call: Call) => sum({ ...call, fields: {} });

export default {
  ...recordVerbs(account),
  ...stopVerbs(account),
  getInfo: loadedWith(account, ({ db, user }, { id }) => {
    // The editor posts it back.
    const isShown = seesBalance(user) || holds(user, "basics_add / basics_edit");
    // Whoever may add or edit sees the true opening even without the right to balances. Otherwise
    // his save would post back 0.00 as the new one.
    return { initial: isShown ? balance(db, "account", id, accountOpenings) : "0.00" };
  }),
  infoLists: {
    right: "eft_form",
    read(call) {
      const { money } = tellers(call);
      // The amounts of purchases would give away the cost, so those entries are left out for users
      // from whom it is hidden.
      const notBought: Condition = hides(call.user, "cost") && [`NOT ${among("book.type", purchases)}`];
      // The sign is told by set and taken off the amount: "-12.5" becomes a decrease of 12.5. An
      // entry of no known kind is named by its own text.
      return list(call, funds(call, "pid", [notBought]), (row: Fund) => {
        const kind = accountKinds[row.type];
        return {
          customerName: row.customerName,
          supplierName: row.supplierName,
          type: { nod: row.type, name: kind ? listedTitle(kind) : row.text },
          set: row.amount.startsWith("-") ? { nod: "1", name: "资金减少" } : { nod: "2", name: "资金增加" },
          money: money(row.amount.replace("-", ""), "free"),
          typedata: { id: row.bill ?? "", number: row.number, data1: row.remark },
          data1: row.remark,
          data: "",
          time: row.time,
          userinfo: makerOf(row),
          root: mayOpen(call.user, row.module),
        };
      });
    },
  },
  count: {
    right: "eft_form",
    read(call) {
      const { pid, start_time, end_time } = call.fields;
      // Keeps the account and replaces all other fields, so that each figure sets its own limits
      // of time.
      const during = (fields: Fields, more?: Condition[]) => sum({ ...call, fields: { pid, ...fields } }, more);
      // Everything up to the end of the period, openings included. With an opening of 100, then 50
      // in and 20 out, now is 130. The movements make 30, so begin is 100, even if the opening was
      // entered within the period.
      const now = during({ end_time });
      // Openings count as there from the start, so that the four figures add up for every period.
      const begin = exact(now).minus(during({ start_time, end_time }, [notOpening]));
      const { money } = tellers(call);
      return {
        info: {
          now: money(now, "free"),
          begin: money(begin.toFixed(), "free"),
          increase: money(moneyIn(call), "free"),
          out: money(sum(call, [notOpening, ["book.amount < 0"]]).replace("-", ""), "free"),
        },
      };
    },
  },
} satisfies Answers<"account">;
