/*
 * Sums up the open items of one customer or supplier, and builds the file with a partner's
 * statement. Both look verbs run through openOf and differ in the partner kind and in the name
 * under which the party is returned. The two export verbs come from one factory and differ only in
 * hasBalance.
 */
import { billKinds, type Partner } from "../../contract/bills";
import { notAdvance, openItems } from "../books/openItems";
import { findBill } from "../bills/bill";
import { sumOf } from "../bills/figures";
import type { Answers, Call, Verb } from "../calls/call";
import { idOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { statementFile } from "../debts/excel";
import { named } from "../records/names";
import { Refusal } from "../refusal";

/**
 * The kind of bill that findBill has to search for each partner, since a bill id is looked up
 * within its kind.
 */
const sides = { customer: "sale", supplier: "purchase" } as const satisfies Record<Partner, keyof typeof billKinds>;

/** What is open now: of one bill, or of all bills of a partner. */
function openOf(call: Call, partner: Partner) {
  const { db, user, fields } = call;
  const id = idOf(fields);
  // With a bill id the party is read from the bill, and a party sent along is ignored. Without one
  // the party has to be named in the fields, or the call is refused.
  const party = id ? findBill(call, sides[partner], { id })[partner] : idOf(fields, partner);
  if (!party) throw new Refusal("记录不存在");
  // This has to wait until the party is known, so that the grant is also checked for a party
  // reached through a bill.
  demandGrant(db, user, partner, party);
  // Settled items drop out through the condition on open, and the last condition narrows the list
  // to the one bill when an id was given.
  const items = openItems(db, partner, [["party = ?", party], ["open <> 0"], notAdvance, !!id && ["id = ?", id]]);
  // Items open at 100 and -30 count as 2 and sum to 70.
  const sum = { nums: items.length, money: sumOf(items.map(({ open }) => open)).toFixed() };
  return { sum, party: named(db, partner, party) };
}

/** Whoever holds a shared code gets its partner and period, whatever is asked. */
const exported = (hasBalance: boolean) =>
  ({
    right: ({ fields }) => (fields.module === "2" ? "payment_form" : "gather_form"),
    link: true,
    forViewers: true,
    read(call) {
      const { db, user, fields, shared } = call;
      // The partner and period come from the shared code here, so the fields of the request are
      // not read for them and no grant is demanded.
      if (shared) return statementFile(call, { ...shared, period: shared, hasBalance });
      const partner: Partner = fields.module === "2" ? "supplier" : "customer";
      const party = idOf(fields) ?? 0;
      demandGrant(db, user, partner, party);
      // A missing bound becomes an empty text, so the period has both ends as strings.
      const period = { start: fields.start_time ?? "", end: fields.end_time ?? "" };
      return statementFile(call, { partner, party, period, orderAsc: fields.orderAsc, hasBalance });
    },
  }) satisfies Verb;

export default {
  getCusInfo: {
    right: "gather_add",
    look(call) {
      const { sum, party: cusInfo } = openOf(call, "customer");
      return { info: { ...sum, cusInfo } };
    },
  },
  getSupInfo: {
    right: "payment_add",
    look(call) {
      const { sum, party: supInfo } = openOf(call, "supplier");
      return { info: { ...sum, supInfo } };
    },
  },
  exportFlowEnt: exported(false),
  exportFlowEntNew: exported(true),
} satisfies Answers<"arrears">;
