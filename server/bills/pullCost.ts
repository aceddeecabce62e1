import type { TabRow } from "../../contract/bills";
import { exact } from "../../contract/decimal";
import { costsNow } from "../books/cost";
import type { Answer, Call } from "../calls/call";
import { jsonOf } from "../calls/fields";
import { demandGrant } from "../calls/rights";
import { fromUnits, toUnits } from "../db/amount";
import { itemOf } from "../goods/references";
import { sumOf } from "./figures";
import { goodsKind } from "./kinds";
import { readLines } from "./lines";

/** What the goods of an assembly cost as they lie in stock: each line by its own unit, and all that passes on. */
export function pullCost({ db, user, fields }: Call): Answer {
  const rows = jsonOf<TabRow[]>(fields, "tab", []);
  const lines = readLines(db, goodsKind("packdis")!, rows);
  for (const { warehouse } of lines) demandGrant(db, user, "warehouse", warehouse!);
  const costs = costsNow(
    db,
    lines.map(({ goods, attr, warehouse, base }) => ({ goods, attr, warehouse: warehouse!, amount: toUnits(base)! })),
  ).map((cost) => cost !== undefined && fromUnits(cost)!);
  return {
    info: {
      tab: rows.map(({ warehouse, goods, attr, batch = "", unit }, at) => {
        const cost = costs[at];
        const known = cost ? exact(cost).div(lines[at]!.nums).toFixed() : "0";
        return {
          warehouse,
          goods,
          attr: itemOf(String(attr ?? "")),
          batch,
          unit,
          isGetCost: cost ? 1 : 0,
          cost: known,
        };
      }),
      total: sumOf(costs.map((cost) => cost || "0")).toFixed(),
    },
  };
}
