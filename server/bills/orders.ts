import type { PageModule } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { linesOf, type BillRow } from "./bill";
import { sumOf } from "./figures";
import { goodsKind } from "./kinds";

export const isOrder = (kind: PageModule) => goodsKind(kind)?.goods === "ordered";

/** Works out anew how much of an order later bills in force have taken, line by line. */
export function refreshOrder(db: Db, order: BillRow) {
  const taken = new Map(
    db
      .all<{ item: string; base: string }>(
        `SELECT goods || '/' || attr AS item, decimal(sum(base)) AS base
         FROM bill JOIN bill_line line ON line.bill = bill.id WHERE bill.source = ? AND approved = 1 GROUP BY goods, attr`,
        order.id,
      )
      .map(({ item, base }) => [item, exact(base)]),
  );
  const lines = linesOf(db, order.id).map(({ id, goods, attr, base }) => {
    const left = taken.get(`${goods}/${attr}`) ?? exact(0);
    const done = left.gt(base) ? exact(base) : left;
    taken.set(`${goods}/${attr}`, left.minus(done));
    db.update("bill_line", id, { done: done.toFixed() });
    return { done, isFull: done.gte(base) };
  });
  const isFull = lines.every((line) => line.isFull);
  const state = order.is_stop || isFull ? 2 : lines.some(({ done }) => done.gt(0)) ? 1 : 0;
  db.update("bill", order.id, { state });
}

export function depositLeft(db: Db, order: BillRow): string {
  const taken = db.all<{ deposit: string }>("SELECT deposit FROM bill WHERE source = ? AND approved = 1", order.id);
  return exact(order.deposit)
    .minus(sumOf(taken.map(({ deposit }) => deposit)))
    .toFixed();
}

export const sourceOf = (db: Db, bill: Pick<BillRow, "source">) =>
  bill.source ? db.get<BillRow>("SELECT * FROM bill WHERE id = ?", bill.source) : undefined;

/** After a bill came in force or left it. */
export function followOrder(db: Db, bill: BillRow) {
  const source = sourceOf(db, bill);
  const order = source && isOrder(source.kind) ? source : undefined;
  if (order) refreshOrder(db, order);
  const taken = exact(bill.deposit).gt(0) && !isOrder(bill.kind);
  if (taken && (!order || depositLeft(db, order).startsWith("-"))) throw new Refusal("扣除定金超过剩余定金");
}
