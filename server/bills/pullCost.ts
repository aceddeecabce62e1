import type { Big } from "big.js";
import type { TabRow } from "../../contract/bills";
import type { Costs } from "../../contract/replies/loadedBills";
import { exact } from "../../contract/decimal";
import { costsAt } from "../books/cost";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { fromUnits, toUnits } from "../db/amount";
import { itemOf } from "../goods/references";
import { findBill, linesOf } from "./bill";
import { sumOf } from "./figures";
import { goodsBillFacts, warehouseGrant } from "./kinds";
import { readLines } from "./lines";

/**
 * What the goods of an assembly cost as they lie in stock: each line by its own unit, and all that passes on. One that was
 * approved before keeps its place in the books: its goods cost what they did then.
 */
export function pullCost(call: Call): { info: Costs } {
  const { db, user, fields } = call;
  const posted = jsonOf<TabRow[]>(fields, "tab", []);
  const facts = goodsBillFacts("packdis");
  const id = idOf(fields);
  const stored = id ? findBill(call, "packdis", { id }) : undefined;
  const lines = readLines(db, facts, posted, { saved: stored && linesOf(db, stored.id) });
  for (const { warehouse } of lines) demandGrant(db, user, warehouseGrant(facts), warehouse!);
  const leaving = lines.map(({ base, ...line }) => ({ ...line, warehouse: line.warehouse!, amount: toUnits(base)! }));
  const costs = costsAt(db, leaving, stored?.place ?? null);

  const rows = posted.map(({ warehouse, goods, attr, batch = "", unit }) => ({
    warehouse,
    goods,
    attr: itemOf(String(attr ?? "")),
    batch,
    unit,
  }));
  // Lines that read alike share one price, so that they add up to the total however it divides.
  const keys = rows.map((row) => JSON.stringify(row));
  const alike = new Map<string, { cost: Big; nums: Big }>();
  for (const [at, key] of keys.entries()) {
    const { cost, nums } = alike.get(key) ?? { cost: exact(0), nums: exact(0) };
    alike.set(key, { cost: cost.plus(fromUnits(costs[at] ?? 0)!), nums: nums.plus(lines[at]!.nums) });
  }
  return {
    info: {
      tab: rows.map((row, at) => {
        const { cost, nums } = alike.get(keys[at]!)!;
        return { ...row, isGetCost: costs[at] === undefined ? 0 : 1, cost: cost.div(nums).toFixed() };
      }),
      total: sumOf([...alike.values()].map(({ cost }) => cost)).toFixed(),
    },
  };
}
