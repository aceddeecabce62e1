import type { BillLine } from "@contract/bills";
import { EMPTY_BATCH } from "@contract/bills";
import { round, type Numeric } from "@contract/decimal";
import { accDiv, accMul, calcTax } from "@/trait";

type Value = string | number;

/** What a line of the used goods costs, by the piece of its own unit. */
export interface CostRow {
  warehouse: Value;
  goods: Value;
  attr: Value;
  batch: string;
  unit: Value;
  isGetCost: Value;
  cost: Value;
}
export interface Costs {
  tab: CostRow[];
  total: Value;
}

const keyOf = ({ warehouse, goods, attr, batch, unit }: Omit<CostRow, "isGetCost" | "cost">) =>
  [warehouse, goods, attr, batch, unit].join();
const keyOfLine = ({ attr, batch, ...line }: BillLine) =>
  keyOf({ ...line, attr: Number(attr) === -1 ? "" : (attr ?? ""), batch: batch === EMPTY_BATCH ? "" : (batch ?? "") });

function setCost(code: string, line: BillLine, price: Numeric, total: Numeric) {
  Object.assign(line, { price, discountprice: price, discount: 100, total });
  const tax = calcTax(code, line, price, true);
  if (tax !== true) Object.assign(line, tax);
}

/** A price that does not end must not leave a line a hair under its whole cents. */
const HAIR = 8;

/** The used goods cost what they did in stock, as far as that is known; all of it passes to the first of the new ones. */
export function takeCosts(used: readonly BillLine[], [first]: readonly BillLine[], { tab, total }: Costs) {
  for (const line of used) {
    const row = tab.find((each) => keyOf(each) === keyOfLine(line));
    if (Number(row?.isGetCost) === 1) setCost("xs", line, Number(row!.cost), round(accMul(row!.cost, line.nums), HAIR));
  }
  if (first) setCost("jh", first, accDiv(total, first.nums), Number(total));
}
