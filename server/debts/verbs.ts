/*
 * Answers the debt routes of customers and suppliers with one set of verbs, where debtTerms
 * supplies the right and the field names of each side. Logged-in callers name a partner, and
 * partyOf checks the grant before his book is read. When detail is asked for an order, it stores
 * the statement and hands out a code. The two NoAuth verbs take partner, period and order from
 * what that code stands for, not from the fields of the call.
 */
import type { Partner } from "../../contract/bills";
import { under } from "../../contract/debts";
import type { Answers, Call, Fields } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { demandGrant, granted, grantKinds } from "../calls/grants";
import { hides } from "../calls/tells";
import { billsCode, openShare, shareCode, type SharedStatement } from "../shares";
import { Refusal } from "../refusal";
import { entriesOf, entryWriter, type DebtRow } from "./ledger";
import { countDebts, listDebts } from "./partners";
import { periodOf } from "./period";
import { debtTerms } from "./terms";
import { headOf } from "./statement";

const isAscending = (fields: Fields) => (fields.orderAsc === "1" ? "1" : "0");

/** The partner that the call names, if the caller may see him; then he sees him whole. */
function partyOf({ db, user, fields }: Call, partner: Partner, field: string): number {
  // Without an id the party is 0, which has no rows, so a flow comes back empty.
  const party = idOf(fields, field) ?? 0;
  if (party) demandGrant(db, user, partner, party);
  return party;
}

function rowsOf<Row>(call: Call, partner: Partner, party: number, show: (entry: DebtRow) => Row) {
  // A named cycleId wins over the two dates, which then go unread.
  const { cycleId, start_time, end_time } = call.fields;
  const period = periodOf(cycleId, start_time, end_time);
  return list<DebtRow, Row>(call, entriesOf(partner, party, period, isAscending(call.fields)), show);
}

function sharedWith({ db, fields }: Call, partner: Partner): SharedStatement {
  const shared = openShare(db, fields.encodeStr);
  // A code shared for a customer does not open the supplier routes, nor the other way round.
  if (shared.partner !== partner) throw new Refusal("分享码不正确或已失效");
  return shared;
}

/** Whether the caller may see whatever the bills of a partner tell, later ones too: who opens them sees it. */
const seesBills = ({ db, user }: Call, partner: Partner) =>
  !hides(user, partner === "customer" ? "sale" : "cost") &&
  !grantKinds.some((kind) => kind !== "customer" && kind !== "supplier" && granted(db, user, kind, "NULL"));

/** Who owes whom, bill by bill: for customers, and the same for suppliers. */
export function debtVerbs(partner: Partner) {
  const { right, settled, left } = debtTerms[partner];
  return {
    lists: { right, read: (call) => listDebts(call, partner) },
    count: { right: "quiet", read: (call) => countDebts(call, partner) },
    detail: {
      right,
      run(call) {
        const { cycleId = "", startTime, endTime, orderAsc } = call.fields;
        const period = periodOf(cycleId, startTime, endTime);
        const head = headOf(call, partner, partyOf(call, partner, "id"), period);
        const answer = { ...head, ...(cycleId && { cycleId }) };
        // Only a statement says in which order it goes out.
        if (orderAsc === undefined) return { info: { ...answer, shareStr: "", shareItemStr: "" } };
        // The dates are stored as worked out today: "month" shared on April 20 keeps April 1 to 30
        // when it is opened in May. isClosed is set only if the sharer may not see all that the
        // bills tell.
        const statement: SharedStatement = {
          partner,
          party: head.id,
          cycleId,
          ...period,
          orderAsc: isAscending(call.fields),
          ...(!seesBills(call, partner) && { isClosed: true }),
        };
        // A second code, for the bills behind the rows; a closed statement has none.
        const shareItemStr = statement.isClosed ? "" : shareCode(call.db, { billsOf: statement });
        return { info: { ...answer, shareStr: shareCode(call.db, statement), shareItemStr } };
      },
    },
    flow: {
      right,
      read(call) {
        const { plain, root } = entryWriter(call);
        const party = partyOf(call, partner, partner);
        return rowsOf(call, partner, party, (entry) => ({ ...plain(entry), root: root(entry) }));
      },
    },
    flowNew: {
      right,
      read(call) {
        const { common, running, root } = entryWriter(call);
        return rowsOf(call, partner, partyOf(call, partner, partner), (entry) => {
          // Renamed because settled and left already hold the field names of this side; for
          // customers the values go out as sk and ysqk.
          const { settled: paid, left: owed, ...row } = running(entry);
          return { ...common(entry), ...row, ...under(settled, paid), ...under(left, owed), root: root(entry) };
        });
      },
    },
    detailNoAuth: {
      right: "open",
      read(call) {
        const { encodeStr: shareStr = "" } = call.fields;
        const statement = sharedWith(call, partner);
        const { party, cycleId, orderAsc } = statement;
        // The arrears of today are left out, as they tell of bills after the period: 50.32 where
        // the statement ends at 43.32.
        const { arrearsNow: _, ...head } = headOf(call, partner, party, statement);
        const shareItemStr = billsCode(call.db, statement, shareStr);
        return { info: { ...head, cycleId, orderAsc, shareStr, shareItemStr } };
      },
    },
    flowNoAuth: {
      right: "open",
      read(call) {
        // The stored start and end are used as they are, without periodOf, so the rows match the
        // head whenever they are opened.
        const { party, orderAsc, ...period } = sharedWith(call, partner);
        const { page, limit, type } = call.fields;
        const { plain } = entryWriter(call);
        // Only paging and type are passed on; a number or keyword in the call has no effect here.
        // Rows go out without root, which depends on a user's rights.
        return list({ ...call, fields: { page, limit, type } }, entriesOf(partner, party, period, orderAsc), plain);
      },
    },
  } satisfies Answers<"receivable_arrears" | "pay_arrears">;
}
