import type { Partner } from "../books/openItems";
import type { Call, Fields, Module } from "../calls/call";
import { idOf } from "../calls/fields";
import { list } from "../calls/lists";
import { demandGrant } from "../calls/rights";
import { openShare, shareCode, type SharedStatement } from "../shares";
import { Refusal } from "../refusal";
import { entriesOf, entryWriter, type Entry } from "./ledger";
import { countDebts, listDebts } from "./partners";
import { periodOf } from "./period";
import { sides } from "./sides";
import { headOf } from "./statement";

const isAscending = (fields: Fields) => (fields.orderAsc === "1" ? "1" : "0");

/** The partner that the call names, if the caller may see him; then he sees him whole. */
function partyOf({ db, user, fields }: Call, partner: Partner, field: string): number {
  const party = idOf(fields, field) ?? 0;
  if (party) demandGrant(db, user, partner, party);
  return party;
}

function rowsOf(call: Call, partner: Partner, party: number, show: (entry: Entry) => object) {
  const { cycleId, start_time, end_time } = call.fields;
  const period = periodOf(cycleId, start_time, end_time);
  return list<Entry>(call, entriesOf(partner, party, period, isAscending(call.fields)), show);
}

function sharedWith({ db, fields }: Call, partner: Partner): SharedStatement {
  const shared = openShare(db, fields.encodeStr);
  if (shared.partner !== partner) throw new Refusal("分享码不正确或已失效");
  return shared;
}

/** Who owes whom, bill by bill: for customers, and the same for suppliers. */
export function debtVerbs(partner: Partner) {
  const { right, settled, left } = sides[partner];
  return {
    lists: { right, read: (call) => listDebts(call, partner) },
    count: { right: "quiet", read: (call) => countDebts(call, partner) },
    detail: {
      right,
      run(call) {
        const { cycleId = "", startTime, endTime, orderAsc } = call.fields;
        const period = periodOf(cycleId, startTime, endTime);
        const head = headOf(call, partner, partyOf(call, partner, "id"), period);
        // Only a statement says in which order it goes out. Its code opens the bills that it tells, too.
        const shareStr =
          orderAsc === undefined
            ? ""
            : shareCode(call.db, { partner, party: head.id, cycleId, ...period, orderAsc: isAscending(call.fields) });
        return { info: { ...head, ...(cycleId && { cycleId }), shareStr, shareItemStr: shareStr } };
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
          const { settled: paid, left: owed, ...row } = running(entry);
          return { ...common(entry), ...row, [settled]: paid, [left]: owed, root: root(entry) };
        });
      },
    },
    detailNoAuth: {
      right: "open",
      read(call) {
        const { party, cycleId, orderAsc, ...period } = sharedWith(call, partner);
        const { arrearsNow: _, ...head } = headOf(call, partner, party, period);
        return {
          info: { ...head, cycleId, orderAsc, shareStr: call.fields.encodeStr, shareItemStr: call.fields.encodeStr },
        };
      },
    },
    flowNoAuth: {
      right: "open",
      read(call) {
        const { party, orderAsc, ...period } = sharedWith(call, partner);
        const { page, limit, type } = call.fields;
        const { plain } = entryWriter(call);
        return list<Entry>(
          { ...call, fields: { page, limit, type } },
          entriesOf(partner, party, period, orderAsc),
          plain,
        );
      },
    },
  } satisfies Module;
}
