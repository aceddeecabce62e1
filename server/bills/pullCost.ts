import type { Big } from "big.js";
import type { TabRow } from "../../contract/bills";
import type { Costs } from "../../contract/replies/loadedBills";
import { exact } from "../../contract/decimal";
import { costsNow, toCoins } from "../books/cost";
import type { Call } from "../calls/call";
import { idOf, jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/grants";
import { readSettings } from "../company";
import { fromUnits, toUnits } from "../db/amount";
import type { Db } from "../db/database";
import { itemOf } from "../goods/references";
import { findBill, linesOf, type LineRow } from "./bill";
import { sumOf } from "./figures";
import { goodsBillFacts, warehouseGrant } from "./kinds";
import { readLines } from "./lines";

/** The lines of the bill that these were loaded from, while it is in force. */
function linesInForce(call: Call, posted: TabRow[]): LineRow[] {
  const id = idOf({ id: String(posted.find(({ classId }) => classId)?.classId ?? "") });
  return id && findBill(call, "packdis", { id }).approved ? linesOf(call.db, id) : [];
}

/** Goods that have left are worth what they were booked at: what lies in stock today tells another cost. */
function bookedCost(db: Db, { bill, place: line }: LineRow, base: string): number {
  const { each } = db.get<{ each: number }>(
    `SELECT sum(cost) * 1.0 / sum(amount) AS each FROM book_stock
     WHERE bill = ? AND module = 'packdis' AND line = ? AND amount < 0`,
    bill,
    line,
  )!;
  return toCoins(readSettings(db))(each * toUnits(base)!);
}

/** What the goods of an assembly cost as they lie in stock: each line by its own unit, and all that passes on. */
export function pullCost(call: Call): { info: Costs } {
  const { db, user, fields } = call;
  const posted = jsonOf<TabRow[]>(fields, "tab", []);
  const facts = goodsBillFacts("packdis");
  const saved = linesInForce(call, posted);
  const lines = readLines(db, facts, posted, { saved });
  for (const { warehouse } of lines) demandGrant(db, user, warehouseGrant(facts), warehouse!);
  const leaving = lines.map(({ base, ...line }) => ({ ...line, warehouse: line.warehouse!, amount: toUnits(base)! }));
  const booked = lines.map(({ goods, attr, warehouse, base }, at) => {
    const line = saved.find(({ id }) => id === Number(posted[at]!.infoId));
    const isSame = line?.goods === goods && line.attr === attr && line.warehouse === warehouse;
    return isSame ? bookedCost(db, line, base) : undefined;
  });
  const now = costsNow(
    db,
    leaving.filter((_, at) => booked[at] === undefined),
  );
  const costs = booked.map((cost) => cost ?? now.shift());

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
