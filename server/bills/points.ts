import { exact, type Decimal } from "../../contract/decimal";
import { readSettings } from "../company";
import type { Db } from "../db/database";
import type { BillRow } from "./bill";
import { pointsField, pointsOf, sumOf } from "./figures";
import type { GoodsBillFacts } from "./kinds";
import { offerOf, sourceOf } from "./orders";

/** `id` of a stored bill. */
type Counted = Pick<BillRow, "source" | "total" | "actual"> & { id?: number };

/** What a customer gets for a bill. Returns of one sale together take back what its goods have given. */
export function pointsFor(db: Db, facts: GoodsBillFacts, bill: Counted): string {
  if (!facts.points) return "0";
  const settings = readSettings(db);
  const sale = facts.due === "typed" && sourceOf(db, bill);
  if (!sale || exact(sale.total).eq(0)) return pointsOf(settings, bill[pointsField(facts)]);
  const before = sumOf(offerOf(db, sale, bill.id).bills.map(({ total }) => total));
  const until = (total: Decimal) => pointsOf(settings, exact(total).times(sale.discount).div(sale.total));
  return exact(until(before.plus(bill.total)))
    .minus(until(before))
    .toFixed();
}
