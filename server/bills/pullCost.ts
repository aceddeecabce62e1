import type { Big } from "big.js";
import type { TabRow } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { costsNow } from "../books/cost";
import type { Answer, Call } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/rights";
import { fromUnits, toUnits } from "../db/amount";
import { itemOf } from "../goods/references";
import { sumOf } from "./figures";
import { goodsKind, warehouseGrant } from "./kinds";
import { readLines } from "./lines";

/** What the goods of an assembly cost as they lie in stock: each line by its own unit, and all that passes on. */
export function pullCost({ db, user, fields }: Call): Answer {
  const posted = jsonOf<TabRow[]>(fields, "tab", []);
  const kind = goodsKind("packdis")!;
  const lines = readLines(db, kind, posted);
  for (const { warehouse } of lines) demandGrant(db, user, warehouseGrant(kind), warehouse!);
  const leaving = lines.map(({ base, ...line }) => ({ ...line, warehouse: line.warehouse!, amount: toUnits(base)! }));
  const costs = costsNow(db, leaving);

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
