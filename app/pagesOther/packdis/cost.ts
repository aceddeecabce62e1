import type { BillLine } from "@contract/bills";
import { EMPTY_BATCH } from "@contract/bills";
import { exact, round, type Numeric } from "@contract/decimal";
import type { CostRow, Costs } from "@contract/replies/loadedBills";
import { spread, sumOf } from "@contract/spread";
import { placesOf } from "@contract/sysCfg";
import {
  accDiv,
  accMul,
  accSub,
  calcTax,
  getSysField,
  isFilledIn,
  isPreset,
  isZero,
  markPreset,
  sumLines,
} from "@/trait";

const keyOf = ({ warehouse, goods, attr, batch, unit }: Omit<CostRow, "isGetCost" | "cost">) =>
  [warehouse, goods, attr, batch, unit].join();
const keyOfLine = ({ attr, batch, ...line }: BillLine) =>
  keyOf({
    ...line,
    attr: Number(attr) === -1 ? "" : String(attr ?? ""),
    batch: batch === EMPTY_BATCH ? "" : (batch ?? ""),
  });

function setCost(code: string, line: BillLine, price: Numeric, total: Numeric) {
  Object.assign(line, { price, discountprice: price, discount: 100, total, whole: undefined });
  const tax = calcTax(code, line, price, true);
  if (tax !== true) Object.assign(line, tax);
}

/** The line has a share in a cost, and nobody has typed another price since. It may be one that no price makes up. */
export const hasShare = (line: BillLine) => line.preset?.worth !== undefined && isFilledIn(line);

function markShare(line: BillLine, worth: string | number) {
  markPreset(line, "");
  line.preset!.worth = worth;
}

function setShare(line: BillLine, share: string) {
  // Shares are cut to cents: to share by them once more would lose what goods are worth beside each other.
  const worth = hasShare(line) ? line.preset!.worth! : line.discountprice;
  setCost("jh", line, accDiv(share, line.nums), Number(share));
  markShare(line, worth);
}

/**
 * Stored goods that are worth just what was used for them share its cost; else somebody has typed a price. Each used line
 * was cut to its places when it was stored.
 */
export function findShares(used: readonly BillLine[], made: readonly BillLine[]) {
  const worth = sumLines("", made).totalPrice;
  const rest = accSub(worth, sumLines("", used).totalPrice);
  const cut = used.length * 10 ** -placesOf(getSysField("price_decimal_digits"));
  if (!worth || rest < 0 || (rest > 0 && rest >= cut)) return;
  for (const line of made) markShare(line, accDiv(line.total, line.nums));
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
  const worths = made.map((line) => (hasShare(line) ? accMul(line.preset!.worth, line.nums) : line.total));
  const nums = made.map((line) => line.nums);
  const shares = spread(total, worths, placesOf(getSysField("price_decimal_digits")), nums);
  for (const [at, line] of made.entries()) setShare(line, shares[at]!);
}

const hasNoPrice = ({ price }: BillLine) => isZero(price);

/** A share in a cost may come to nothing, unless all do. */
export function lacksCost(made: readonly BillLine[]): boolean {
  const isWorthNothing = isZero(sumLines("", made).totalPrice);
  return made.some((line) => hasNoPrice(line) && (isWorthNothing || !hasShare(line)));
}

/** These new goods share what the others leave of the cost. */
function takeRest(used: readonly BillLine[], made: readonly BillLine[], sharing: BillLine[], { tab, total }: Costs) {
  const others = made.filter((line) => !sharing.includes(line));
  const left = exact(total).minus(sumOf(others.map((line) => line.total)));
  takeCosts(used, sharing, { tab, total: left.gt(0) ? left.toFixed() : "0" });
}

/** New goods that have a price keep it, also when the cost changes later. */
export const fillCosts: typeof takeCosts = (used, made, costs) => {
  const sharing = made.filter(hasNoPrice);
  for (const line of made) if (!sharing.includes(line) && !hasShare(line)) line.preset = undefined;
  takeRest(used, made, sharing, costs);
};

/** The cost was shared before, and is another now: only a price that somebody has typed stays. */
export const followCosts: typeof takeCosts = (used, made, costs) => {
  const sharing = made.filter((line) => hasNoPrice(line) || isPreset(line) || hasShare(line));
  takeRest(used, made, sharing, costs);
};
