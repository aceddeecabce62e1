import type { BillLine, LineWhole } from "@contract/bills";
import { billModule } from "@contract/codes";
import { exact, isGiven } from "@contract/decimal";
import { nanoid } from "nanoid";
import { accDiv, accMul, accSub, isZero } from "../../accCalc";
import { calcTax, calcTaxByNums, decimalNo, decimalPrice, isOpenSn } from "../global";

type Id = string | number;
type Amount = string | number;

export const newUuid = () => nanoid(10);

/** Once the company numbers no pieces any more, old numbers hold no quantity fast. */
export const isSnCfg = ({ serial }: BillLine) => isOpenSn() && !!serial && serial !== "&nbsp;";
/** Serial numbers of a line, one for each of its pieces. */
export const codesOf = (line: BillLine): string[] => (isSnCfg(line) ? line.serial!.split(",") : []);
const hasProductTime = ({ product_time_str: date }: BillLine) => !!date && date !== "0000-00-00";

/** Gives their tax figures to lines that come without. */
export const fillTax = (code: string, lines: readonly BillLine[]): BillLine[] =>
  lines.map((line) => {
    if (isGiven(line.tax_price)) return line;
    // A gift costs 0 after its discount, and is taxed on that.
    const tax = calcTax(code, line, isGiven(line.discountprice) ? line.discountprice : line.price);
    return tax === true ? line : { ...line, ...tax };
  });

/** The amount by which a line counts in the bill's total: with its tax, also after the company gave up taxes. */
const amountOf = ({ total, tax_total }: BillLine, hasTax: boolean) =>
  hasTax && isGiven(tax_total) ? tax_total! : total;

export interface Sums {
  totalNums: number;
  totalPrice: number;
}

/** Exact sums; what is shown is cut. Without a kind of bill they know no tax. */
export function sumLines(code: string, lines: readonly BillLine[]): Sums {
  const hasTax = !!billModule(code);
  let nums = exact(0);
  let price = exact(0);
  for (const line of lines) {
    nums = nums.plus(exact(line.nums));
    price = price.plus(exact(amountOf(line, hasTax)));
  }
  return { totalNums: nums.toNumber(), totalPrice: price.toNumber() };
}
export const cutSums = ({ totalNums, totalPrice }: Sums): Sums => ({
  totalNums: decimalNo(totalNums),
  totalPrice: decimalPrice(totalPrice),
});

const taxFields = ["tax", "tax_total", "tax_price", "tax_discountprice", "tax_rate", "tax_given"] as const;

/** A line that changes after the company gave up taxes loses its own; until then it costs what it did. */
export function takeTax(line: BillLine, tax: true | Partial<BillLine>) {
  if (tax !== true) Object.assign(line, tax);
  else for (const field of taxFields) delete line[field];
}

/** Tax of a line after its quantity or amount has changed. */
export const refreshTax = (code: string, line: BillLine) => takeTax(line, calcTaxByNums(code, line));

/**
 * What a part of a line from another bill costs: its share, even where the price beside it was cut to nothing. The whole
 * quantity costs the whole amount again. false for any other line, and once it has a price of its own.
 */
export function takeShare(line: BillLine): boolean {
  const { whole, nums } = line;
  const told = ({ unit, zp, discountprice, tax_discountprice }: BillLine | LineWhole) =>
    [unit, zp, discountprice, tax_discountprice].map((value) => value ?? "").join("/");
  if (!whole || told(whole) !== told(line)) return false;
  const isWhole = accSub(nums, whole.nums) === 0;
  const share = (amount: Amount) => (isWhole ? amount : decimalPrice(accDiv(accMul(amount, nums), whole.nums)));
  line.total = share(whole.total);
  if (!isGiven(whole.tax_total)) return true;
  line.tax_total = share(whole.tax_total!);
  line.tax = isWhole ? whole.tax : accSub(line.tax_total, line.total);
  return true;
}

/** What a line costs in its new quantity. */
export function followNums(code: string, line: BillLine) {
  if (takeShare(line)) return;
  line.total = decimalPrice(accMul(line.nums, line.discountprice));
  refreshTax(code, line);
}

/**
 * The one rule for another warehouse: what was picked from the old one's stock does not lie in this one, and its
 * quantity goes with it. Goods that arrive or come back, or were not picked, only change their place.
 */
export function moveLines(code: string, lines: readonly BillLine[], { id, name }: { id: Id; name: string }) {
  const module = billModule(code);
  for (const line of lines) {
    const isKept = module?.arrives || module?.comesBack || name === line.warehouseDis;
    line.warehouse = id;
    line.warehouseDis = name;
    if (isKept || !(line.batch || isSnCfg(line) || hasProductTime(line))) continue;
    Object.assign(line, { nums: 0, total: 0, batch: "", serial: "", product_time_str: "" });
    refreshTax(code, line);
  }
}

const positionOf = (lines: readonly BillLine[], uuid: unknown) => lines.findIndex((line) => line.uuid === uuid);

export function replaceLine(lines: readonly BillLine[], edited: BillLine): BillLine[] {
  const at = positionOf(lines, edited.uuid);
  return at < 0 ? [...lines] : lines.with(at, edited);
}

export const removeLine = (lines: readonly BillLine[], { uuid }: BillLine) =>
  lines.filter((line) => line.uuid !== uuid);

/** A copy stands behind the line it was made from; without that line it is dropped. */
export function insertCopy(lines: readonly BillLine[], { uuidOld, ...copy }: BillLine): BillLine[] {
  const at = positionOf(lines, uuidOld);
  return at < 0 ? [...lines] : lines.toSpliced(at + 1, 0, copy as BillLine);
}

export function wholeOf(line: BillLine): LineWhole {
  const { unit, zp, nums, discountprice, tax_discountprice, total, tax, tax_total } = line;
  return { unit, zp, nums, discountprice, tax_discountprice, total, tax, tax_total };
}

/** What goods cost that were added to those of the bill that this one was made from. */
export const sumAdded = (code: string, lines: readonly BillLine[]) =>
  sumLines(
    code,
    lines.filter(({ origin }) => !origin),
  ).totalPrice;

/** Lines of a loaded bill as the screen holds them. */
export const takeLoaded = (lines: readonly BillLine[] | undefined): BillLine[] =>
  (lines ?? []).map((loaded) => {
    const line = {
      ...loaded,
      uuid: loaded.uuid || newUuid(),
      ...("zp" in loaded ? { zp: Number(loaded.zp) === 1 } : {}),
    };
    return line.origin && !isZero(line.nums) ? { ...line, whole: wholeOf(line) } : line;
  });
