import type { BillLine } from "@contract/bills";
import { EMPTY_BATCH } from "@contract/bills";
import { exact, round, type Numeric } from "@contract/decimal";
import type { CostRow, Costs } from "@contract/replies/loadedBills";
import { spread, sumOf } from "@contract/spread";
import { placesOf } from "@contract/sysCfg";
import { accDiv, accMul, calcTax, getSysField, isZero } from "@/trait";

const keyOf = ({ warehouse, goods, attr, batch, unit }: Omit<CostRow, "isGetCost" | "cost">) =>
  [warehouse, goods, attr, batch, unit].join();
const keyOfLine = ({ attr, batch, ...line }: BillLine) =>
  keyOf({
    ...line,
    attr: Number(attr) === -1 ? "" : String(attr ?? ""),
    batch: batch === EMPTY_BATCH ? "" : (batch ?? ""),
  });

function setCost(code: string, line: BillLine, price: Numeric, total: Numeric) {
  Object.assign(line, { price, discountprice: price, discount: 100, total });
  const tax = calcTax(code, line, price, true);
  if (tax !== true) Object.assign(line, tax);
}

/** A price that does not end must not leave a line a hair under its whole cents. */
const HAIR = 8;

/**
 * The used goods cost what they did in stock, as far as that is known. The new ones share all of it by their amounts:
 * making goods of others makes no value.
 */
export function takeCosts(used: readonly BillLine[], made: readonly BillLine[], { tab, total }: Costs) {
  for (const line of used) {
    const row = tab.find((each) => keyOf(each) === keyOfLine(line));
    if (row?.isGetCost) setCost("xs", line, Number(row.cost), round(accMul(row.cost, line.nums), HAIR));
  }
  const by = (name: "total" | "nums") => made.map((line) => line[name]);
  const shares = spread(total, by("total"), placesOf(getSysField("price_decimal_digits")), by("nums"));
  for (const [at, line] of made.entries()) setCost("jh", line, accDiv(shares[at], line.nums), Number(shares[at]));
}

export const hasNoPrice = ({ price }: BillLine) => isZero(price);

/** New goods that have a price keep it; those without one share what is left of the cost. */
export function fillCosts(used: readonly BillLine[], made: readonly BillLine[], { tab, total }: Costs) {
  const priced = made.filter((line) => !hasNoPrice(line));
  const left = exact(total).minus(sumOf(priced.map((line) => line.total)));
  takeCosts(used, made.filter(hasNoPrice), { tab, total: left.gt(0) ? left.toFixed() : "0" });
}
