/*
 * Approves bills, takes approvals back and deletes bills, and offers this along with saving as
 * verbs that carry their rights. A call may name several bills: all are found and checked before
 * the first is touched, and then worked through one by one. One Change is handed through all the
 * steps of a call and judged once at the end, so a new step has to come before that.
 */
import type { BillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { Change } from "../books/change";
import type { Answer, Call, Module, Verb } from "../calls/call";
import { idOf } from "../calls/fields";
import { writeLog } from "../calls/log";
import { isNewest } from "../calls/version";
import { Refusal } from "../refusal";
import type { Db } from "../db/database";
import { findBill, type BillRow } from "./bill";
import { book, unbook } from "./booking";
import { titleOf } from "./kinds";
import { release, remove } from "./links";
import { demandOpen } from "./orders";
import { isNew, saveBill, type SavedKind } from "./save";

/** `idStr`: one id, or several joined by ",". */
function idsOf({ fields }: Call): number[] {
  const ids = [...new Set((fields.idStr ?? "").split(","))].map((id) => idOf({ id: id.trim() }));
  // One bad id refuses the whole call, so nothing is done for the good ones beside it.
  if (ids.includes(null)) throw new Refusal("单据不存在");
  return ids as number[];
}

function approve(call: Call, kind: BillKind): Answer {
  const { db, fields } = call;
  const { direction } = fields;
  if (direction !== "z" && direction !== "f") throw new Refusal("操作类型不正确");
  const change = new Change(db);
  const bills = idsOf(call).map((id) => findBill(call, kind, { id }));
  for (const { approved } of bills) {
    // Approving needs 0 here and taking back needs 1. A mixed selection is refused whole, as this
    // loop ends before anything is booked.
    if (approved === (direction === "z" ? 1 : 0)) {
      throw new Refusal(approved ? "单据已审核" : "单据未审核", { code: "doneBefore" });
    }
  }
  // Whoever approves has seen this bill, perhaps before somebody else changed it.
  const isSeen = bills.every(({ version }) => isNewest(fields, version));
  if (direction === "z" && !isSeen) throw new Refusal("资料已被他人修改，请重新打开", { code: "doneBefore" });
  if (direction === "f") release(call, change, bills, "reverse");
  for (const bill of bills) {
    if (direction === "z") {
      // Asked within the loop, right before booking, so a later bill is examined after the earlier
      // ones of the same call were booked.
      demandOpen(db, bill);
      book(db, change, bill);
    } else unbook(db, change, bill);
    writeLog(call, `${direction === "z" ? "审核" : "反审核"}${titleOf(kind)}【${bill.number}】`);
  }
  change.judge();
  return { info: direction === "z" ? "审核成功" : "反审核成功" };
}

/** Reads what it needs of a bill that is about to be removed, and returns what is to be done once it is gone. */
type BeforeRemoval = (db: Db, bill: BillRow) => (change: Change) => void;

function removeBills(call: Call, kind: BillKind, beforeRemoval?: BeforeRemoval): Answer {
  const change = new Change(call.db);
  const bills = idsOf(call).map((id) => {
    // Asked before findBill, so that a bill already gone is refused with the code doneBefore,
    // whatever findBill would answer.
    const isThere = call.db.get("SELECT 1 FROM bill WHERE id = ?", id);
    if (!isThere) throw new Refusal("单据不存在", { code: "doneBefore" });
    return findBill(call, kind, { id });
  });
  release(call, change, bills, "delete");
  for (const bill of bills) {
    // Has to run while the bill is still there; what it returns runs after the removal. Without a
    // hook both steps fall away.
    const afterRemoval = beforeRemoval?.(call.db, bill);
    remove(call.db, change, bill);
    afterRemoval?.(change);
    // The number comes from the row read earlier, so it can still be logged now that the bill is
    // removed.
    writeLog(call, `删除${titleOf(kind)}【${bill.number}】`);
  }
  change.judge();
  return { info: "删除成功" };
}

export const removal = (kind: BillKind, beforeRemoval?: BeforeRemoval) =>
  ({ right: billRight(kind, "del"), run: (call) => removeBills(call, kind, beforeRemoval) }) satisfies Verb;

/** What the kinds of bill answer alike, with their rights. */
export function billVerbs(kind: SavedKind) {
  return {
    save: {
      // The right depends on what is sent: "exa" is decided first, whether the bill is new or not.
      right({ fields }) {
        if (fields.method === "exa") return billRight(kind, "exa");
        return billRight(kind, isNew(fields) ? "add" : "edit");
      },
      run: (call) => saveBill(call, kind),
    },
    auditing: { right: billRight(kind, "auditing"), run: (call) => approve(call, kind) },
    del: removal(kind),
  } satisfies Module;
}
