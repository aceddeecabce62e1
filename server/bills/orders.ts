import { billFacts, partnerTitles, type BillKind } from "../../contract/bills";
import { cut, exact } from "../../contract/decimal";
import type { State } from "../../contract/replies/listedBills";
import { placesOf } from "../../contract/sysCfg";
import { goodsTitle } from "../books/change";
import { readSettings } from "../company";
import { toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { Refusal } from "../refusal";
import { linesOf, seeLines, type BillRow, type LineRow } from "./bill";
import { sumOf } from "./figures";
import { goodsBillFacts } from "./kinds";
import { divideTaken, itemKey } from "./taken";

export const isOrder = (kind: BillKind) => goodsBillFacts(kind)?.goods === "ordered";

/** Which bills count that were made from another one. */
interface Made {
  /** Those that wait for approval, too. */
  withDrafts: boolean;
  /** Only those that were there before this bill. */
  before: number;
}
const inForce: Made = { withDrafts: false, before: Infinity };

const isMade = "source = ? AND approved >= ? AND bill.id < ?";
const madeFrom = (source: number, { withDrafts, before }: Made) => [source, withDrafts ? 0 : 1, before] as const;

/** The lines of bills that were made from this one; what has gone comes first. */
const linesTaken = (db: Db, source: number, made: Made) =>
  seeLines(
    db,
    db.all<LineRow>(
      `SELECT line.* FROM bill JOIN bill_line line ON line.bill = bill.id WHERE ${isMade}
       ORDER BY approved DESC, bill.place, bill.id, line.place`,
      ...madeFrom(source, made),
    ),
  );

/** What a line still awaits, in its own unit. What was taken is the rest, so that both add up to its quantity. */
export function progressOf({ nums, base, done }: Pick<LineRow, "nums" | "base" | "done">, places: number) {
  const open = exact(cut(exact(base).minus(done).times(nums).div(base), places));
  return { open: open.toFixed(), taken: exact(nums).minus(open).toFixed() };
}

/** The same for all lines of a bill together, where there is no time to fetch them. */
export function openSql(places: number) {
  const unit = toUnits(1)! / 10 ** places;
  // Most lines are in the base unit; the product of two large quantities would lose places.
  const open = "iif(base = nums, base - done, (base - done) * nums / base)";
  return `(SELECT decimal(sum(${open} / ${unit} * ${unit})) FROM bill_line WHERE bill = bill.id)`;
}

const tones = ["error", "warning", "success"] as const;

type Progress = Pick<BillRow, "kind" | "approved" | "is_stop" | "state">;
export function statusOf({ kind, approved, is_stop, state }: Progress): State {
  if (!approved) return { name: "未审核", class: "info" };
  if (is_stop) return { name: "已终止", class: "info" };
  return { name: goodsBillFacts(kind)?.states?.[state] ?? "", class: tones[state] };
}

/** What bills made from this one have taken of its lines, and what is left. */
const takenOf = (db: Db, { id }: Pick<BillRow, "id">, made = inForce) =>
  divideTaken(linesOf(db, id), linesTaken(db, id, made), placesOf(readSettings(db).price_decimal_digits));

const isFull = (lines: ReturnType<typeof takenOf>) => lines.every(({ line, done }) => exact(done).gte(line.base));

/**
 * What a new bill made from this one begins with: what others have left, and which these are. Those that wait for
 * approval count, else two people would take the same. Where these leave nothing, they do not, and `othersWait` tells of
 * them. `before` names a stored bill: the same as it was for that one.
 */
export function offerOf(db: Db, source: Pick<BillRow, "id">, before = Infinity) {
  const find = (withDrafts: boolean) => {
    const made = { withDrafts, before };
    return {
      lines: takenOf(db, source, made),
      bills: db.all<BillRow>(`SELECT * FROM bill WHERE ${isMade}`, ...madeFrom(source.id, made)),
    };
  };
  const all = find(true);
  if (!isFull(all.lines)) return { ...all, othersWait: false };
  const booked = find(false);
  return { ...booked, othersWait: !isFull(booked.lines) };
}

function stateOf(order: BillRow, lines: ReturnType<typeof takenOf>) {
  if (order.is_stop || isFull(lines)) return 2;
  return lines.some(({ done }) => exact(done).gt(0)) ? 1 : 0;
}

/** Works out anew how far an order has come. */
export function refreshOrder(db: Db, order: BillRow) {
  const lines = takenOf(db, order);
  for (const { line, done } of lines) if (line.done !== done) db.update("bill_line", line.id, { done });
  db.update("bill", order.id, { state: stateOf(order, lines) });
}

export function depositLeft(db: Db, order: BillRow): string {
  const taken = db.all<{ deposit: string }>("SELECT deposit FROM bill WHERE source = ? AND approved = 1", order.id);
  return exact(order.deposit)
    .minus(sumOf(taken.map(({ deposit }) => deposit)))
    .toFixed();
}

export const sourceOf = (db: Db, bill: Pick<BillRow, "source">) =>
  bill.source ? db.get<BillRow>("SELECT * FROM bill WHERE id = ?", bill.source) : undefined;

/** The order that a bill delivers, or delivers a part of. */
export function orderOf(db: Db, bill: Pick<BillRow, "source">) {
  const source = sourceOf(db, bill);
  return source && isOrder(source.kind) ? source : undefined;
}

/** The most that a bill may take of its order's deposit: what others have left. */
export function depositOpen(db: Db, bill: BillRow): string {
  const order = orderOf(db, bill);
  if (!order) return "0";
  const left = depositLeft(db, order);
  return bill.approved ? exact(left).plus(bill.deposit).toFixed() : left;
}

/** What bills made from an order have left of its deposit, or of its further costs. */
export function leftOf(order: BillRow, name: "deposit" | "cost", bills: readonly BillRow[]): string {
  const left = exact(order[name]).minus(sumOf(bills.map((bill) => bill[name])));
  return left.gt(0) ? left.toFixed() : "0";
}

/** What it takes of the open deposit by itself: no more than those before it have left, drafts too. */
export function depositFree(db: Db, bill: BillRow): string {
  const order = orderOf(db, bill);
  if (!order) return "0";
  const left = leftOf(order, "deposit", offerOf(db, order, bill.id || Infinity).bills);
  const open = depositOpen(db, bill);
  return exact(left).lt(open) ? left : open;
}

/** More than was ordered may go in one bill, but nothing once all has gone: two phones would deliver it twice. */
export function demandOpen(db: Db, bill: BillRow) {
  const order = orderOf(db, bill);
  if (order && isFull(takenOf(db, order))) throw new Refusal("预订单已全部转单");
}

/** One partner's deposit never pays for another, and goods count as delivered only to who has ordered them. */
export function demandPartner(db: Db, bill: BillRow) {
  const order = orderOf(db, bill);
  if (!order) return;
  const { partner } = billFacts(bill.kind);
  if (partner && bill[partner] !== order[partner]) throw new Refusal(`${partnerTitles[partner]}与预订单不一致`);
}

/** Once a bill is in force: it and the others took no more of a deposit than their order has. */
export function demandDeposit(db: Db, bill: BillRow) {
  // An order's own deposit is what it received.
  const takesDeposit = !isOrder(bill.kind) && exact(bill.deposit).gt(0);
  if (!takesDeposit) return;
  const order = orderOf(db, bill);
  if (!order || depositLeft(db, order).startsWith("-")) throw new Refusal("扣除定金超过剩余定金");
}

/** Quantity of each item in base units. */
function heldBy(lines: readonly LineRow[]) {
  const held = new Map<string, ReturnType<typeof exact>>();
  for (const line of lines) held.set(itemKey(line), exact(line.base).plus(held.get(itemKey(line)) ?? 0));
  return held;
}

/**
 * Nothing comes back twice: of what a bill held, its returns bring back at most that much. Goods added to a return by
 * hand pass. `before` are the bill's lines before it was changed: only what it lost is then asked for.
 */
export function demandReturnable(db: Db, source: BillRow, before?: readonly LineRow[]) {
  const held = heldBy(linesOf(db, source.id));
  const former = before && heldBy(before);
  const returned = linesTaken(db, source.id, inForce);
  const back = heldBy(returned);
  for (const { goods, attr } of returned) {
    const item = itemKey({ goods, attr });
    const now = held.get(item);
    const isAsked = former ? former.get(item)?.gt(now ?? 0) : now;
    if (isAsked && back.get(item)!.gt(now ?? 0)) {
      throw new Refusal(`[ ${goodsTitle(db, goods, attr)} ]退货数量超过可退数量`);
    }
  }
}
