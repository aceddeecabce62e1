import type { Change } from "../books/change";
import type { Call } from "../calls/call";
import { writeLog } from "../calls/log";
import { holds } from "../calls/rights";
import { tellers } from "../calls/tells";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import { billFacts, billKinds, partnerTitles } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { exact } from "../../contract/decimal";
import { freeNumber } from "../numbers";
import { Refusal } from "../refusal";
import { seesBill, type BillRow } from "./bill";
import { unbook } from "./booking";
import { sumOf } from "./figures";
import { isMoneyKind, moneyBillFacts, titleOf } from "./kinds";
import { advanceOf, fitsIn, partnerOf, storedRows } from "./money";
import { isOrder } from "./orders";

type Action = "save" | "reverse" | "delete";

/** Bills made from this one hold it fast. */
export function demandUnused(db: Db, bill: BillRow, action: Action) {
  const made = db.get<{ all: number; booked: number }>(
    `SELECT count(*) AS "all", count(*) FILTER (WHERE approved = 1) AS booked FROM bill WHERE source = ?`,
    bill.id,
  )!;
  if (isOrder(bill.kind) && made.all) throw new Refusal("已有转单记录");
  const holding = { save: 0, reverse: made.booked, delete: made.all }[action];
  if (!isOrder(bill.kind) && holding) throw new Refusal("已有退货记录");
}

/**
 * What a bill owes and what its returns give back are one partner's. Those that wait for approval would be booked for
 * the former one, too.
 */
export function demandPartnerOfReturns(call: Call, former: BillRow, bill: BillRow) {
  const { partner } = billFacts(bill.kind);
  if (!partner || bill[partner] === former[partner]) return;
  const returns = call.db.all<BillRow>(
    `SELECT * FROM bill WHERE source = ? AND ${partner} IS NOT ? ORDER BY id`,
    bill.id,
    bill[partner],
  );
  if (!returns.length) return;
  const sees = seesBill(call);
  const named = returns.map(({ id, kind, number }) => titleOf(kind) + (sees(id) ? `【${number}】` : ""));
  throw new Refusal(`已有${[...new Set(named)].join("、")}，不能更换${partnerTitles[partner]}`);
}

/** With what it settled of the bill that was asked about. */
type SettlingBill = BillRow & { settled: string };

/** Receipts, payments and write-offs in force that settled the bill or used up its advance, the earliest first. */
const settledBy = (db: Db, bill: BillRow) =>
  db.all<SettlingBill>(
    `SELECT bill.*, settlement.amount AS settled FROM bill JOIN settlement ON settlement.bill = bill.id
     WHERE settlement.item = ? AND approved = 1 ORDER BY bill.id`,
    bill.id,
  );

export function remove(db: Db, change: Change, bill: BillRow) {
  if (bill.approved) unbook(db, change, bill);
  db.run("DELETE FROM settlement WHERE item = ?", bill.id);
  db.run("DELETE FROM bill WHERE id = ?", bill.id);
  freeNumber(db, billKinds[bill.kind].numberPrefix, bill.number);
}

/** Money bills that are to go, by their ids: one may have settled several of the bills that are changed. */
type Leaving = Map<number, BillRow>;

/** What used up the advance of a bill goes with it. */
function addLeaving(db: Db, leaving: Leaving, bill: BillRow) {
  leaving.set(bill.id, bill);
  for (const linked of settledBy(db, bill)) addLeaving(db, leaving, linked);
}

/** Nobody is asked whether bills may go that he may not delete. */
function demandDeleting(call: Call, leaving: Leaving) {
  const sees = seesBill(call);
  for (const { id, kind, number } of leaving.values()) {
    if (!sees(id)) throw new Refusal(`此单据已关联${titleOf(kind)}，您没有删除它的权限`);
    if (!holds(call.user, billRight(kind, "del"))) {
      throw new Refusal(`此单据已关联${titleOf(kind)}【${number}】，您没有删除它的权限`);
    }
  }
}

/** A write-off moves no money: its amount is what it settled on either side. */
function amountOf(db: Db, bill: BillRow) {
  const isWriteOff = isMoneyKind(bill.kind) && moneyBillFacts(bill.kind).settles === "both";
  if (!isWriteOff) return bill.total;
  const amounts = storedRows(db, bill.id).map(({ amount }) => amount);
  return sumOf(amounts.filter((amount) => exact(amount).gt(0))).toFixed();
}

/** Deletes money bills once the user has agreed to it. */
function letGo(call: Call, change: Change, leaving: Leaving) {
  if (!leaving.size) return;
  demandDeleting(call, leaving);
  const { forceAud, agreed } = call.fields;
  const { money } = tellers(call);
  const { sym } = readSettings(call.db);
  const named = [...leaving.values()].map(
    (bill) => `${titleOf(bill.kind)}【${bill.number}】${sym}${money(amountOf(call.db, bill), "free")}`,
  );
  // The application knows this refusal by its last word, shows the bills, one a line, and offers to go on.
  const refusal = `此单据已关联${named.join("\n")} relButCan`;
  // Somebody may have paid while the question was open: nobody has agreed to lose that.
  const isAgreed = forceAud === "1" && (!agreed || agreed === refusal);
  if (!isAgreed) throw new Refusal(refusal);
  for (const bill of leaving.values()) {
    remove(call.db, change, bill);
    writeLog(call, `删除${titleOf(bill.kind)}【${bill.number}】`);
  }
}

/** Frees bills that are to be reversed or deleted: no others may be made from them, and their money bills go. */
export function release(call: Call, change: Change, bills: BillRow[], action: "reverse" | "delete") {
  const leaving: Leaving = new Map();
  for (const bill of bills) {
    demandUnused(call.db, bill, action);
    for (const linked of settledBy(call.db, bill)) addLeaving(call.db, leaving, linked);
  }
  letGo(call, change, leaving);
}

/** After a bill was written anew: money bills stay as long as it is still their partner's, and worth what they settled. */
export function releaseUnfit(call: Call, change: Change, bill: BillRow) {
  const { db } = call;
  const leaving: Leaving = new Map();
  let open = exact(isMoneyKind(bill.kind) ? advanceOf(db, bill) : bill.debt);
  for (const linked of settledBy(db, bill)) {
    if (leaving.has(linked.id)) continue;
    const partner = partnerOf(linked);
    if (linked[partner] === bill[partner] && fitsIn(open, linked.settled)) open = open.minus(linked.settled);
    else addLeaving(db, leaving, linked);
  }
  letGo(call, change, leaving);
}
