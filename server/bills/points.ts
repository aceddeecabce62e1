import { exact, type Decimal } from "../../contract/decimal";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import type { BillRow } from "./bill";
import { pointsField, pointsOf, sumOf } from "./figures";
import type { GoodsBillFacts } from "./kinds";
import { sourceOf } from "./orders";

/** What a customer gets for a bill. Returns of one sale together take back what its goods have given. */
export function pointsFor(db: Db, facts: GoodsBillFacts, bill: Pick<BillRow, "source" | "total" | "actual">): string {
  if (!facts.points) return "0";
  const settings = readSettings(db);
  const sale = facts.due === "typed" && sourceOf(db, bill);
  if (!sale || exact(sale.total).eq(0)) return pointsOf(settings, bill[pointsField(facts)]);
  const returned = db.all<BillRow>("SELECT total FROM bill WHERE source = ? AND approved = 1", sale.id);
  const before = sumOf(returned.map(({ total }) => total));
  const until = (total: Decimal) => pointsOf(settings, exact(total).times(sale.discount).div(sale.total));
  return exact(until(before.plus(bill.total)))
    .minus(until(before))
    .toFixed();
}
