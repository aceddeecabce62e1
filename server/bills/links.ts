import type { Change } from "../books/change";
import type { Call } from "../calls/call";
import { writeLog } from "../calls/log";
import { holds } from "../calls/rights";
import type { Db } from "../db/database";
import { billKinds } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { freeNumber } from "../numbers";
import { Refusal } from "../refusal";
import { seesBill, type BillRow } from "./bill";
import { unbook } from "./book";
import { titleOf } from "./kinds";
import { isOrder } from "./orders";

type Action = "save" | "reverse" | "delete";

/** Bills made from this one hold it fast. */
function demandUnused(db: Db, bill: BillRow, action: Action) {
  const made = db.get<{ all: number; booked: number }>(
    `SELECT count(*) AS "all", count(*) FILTER (WHERE approved = 1) AS booked FROM bill WHERE source = ?`,
    bill.id,
  )!;
  if (isOrder(bill.kind) && made.all) throw new Refusal("已有转单记录");
  const holding = { save: 0, reverse: made.booked, delete: made.all }[action];
  if (!isOrder(bill.kind) && holding) throw new Refusal("已有退货记录");
}

/** Receipts, payments and write-offs in force that settled the bill or used up its advance. */
const settledBy = (db: Db, bill: BillRow) =>
  db.all<BillRow>(
    `SELECT bill.* FROM bill JOIN settlement ON settlement.bill = bill.id
     WHERE settlement.item = ? AND approved = 1 ORDER BY bill.id`,
    bill.id,
  );

export function remove(db: Db, change: Change, bill: BillRow) {
  if (bill.approved) unbook(db, change, bill);
  db.run("DELETE FROM settlement WHERE item = ?", bill.id);
  db.run("DELETE FROM bill WHERE id = ?", bill.id);
  freeNumber(db, billKinds[bill.kind].numberPrefix, bill.number);
}

function removeSettling(call: Call, change: Change, bill: BillRow) {
  for (let linked = settledBy(call.db, bill)[0]; linked; linked = settledBy(call.db, bill)[0]) {
    removeSettling(call, change, linked);
    remove(call.db, change, linked);
    writeLog(call, `删除${titleOf(linked.kind)}【${linked.number}】`);
  }
}

/** Nobody is asked whether bills may go that he may not delete. */
function demandDeleting(call: Call, bill: BillRow) {
  const sees = seesBill(call);
  for (const linked of settledBy(call.db, bill)) {
    if (!sees(linked.id)) throw new Refusal(`此单据已关联${titleOf(linked.kind)}，您没有删除它的权限`);
    if (!holds(call.user, billRight(linked.kind, "del"))) {
      throw new Refusal(`此单据已关联${titleOf(linked.kind)}【${linked.number}】，您没有删除它的权限`);
    }
    demandDeleting(call, linked);
  }
}

/** Frees a bill for a change: refused while others are made from it, or until its money bills may go with it. */
export function release(call: Call, change: Change, bill: BillRow, action: Action) {
  demandUnused(call.db, bill, action);
  const [linked] = settledBy(call.db, bill);
  if (!linked) return;
  demandDeleting(call, bill);
  // The application knows this refusal by its last word and offers to go on.
  if (call.fields.forceAud !== "1")
    throw new Refusal(`此单据已关联${titleOf(linked.kind)}【${linked.number}】 relButCan`);
  removeSettling(call, change, bill);
}
