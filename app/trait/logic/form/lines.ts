import type { BillLine } from "@contract/bills";
import { billModule } from "@contract/codes";
import { exact, isGiven } from "@contract/decimal";
import { nanoid } from "nanoid";
import { calcTax, calcTaxByNums, decimalNo, decimalPrice, isCanTaxFunc } from "../global";

type Id = string | number;

export const newUuid = () => nanoid(10);

export const isSnCfg = ({ serial }: BillLine) => !!serial && serial !== "&nbsp;";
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

/** The amount by which a line counts in the bill's total. */
const amountOf = (line: BillLine, hasTax: boolean) =>
  hasTax && isGiven(line.tax_total) ? line.tax_total! : line.total;

export interface Sums {
  totalNums: number;
  totalPrice: number;
}

/** Exact sums; what is shown is cut. */
export function sumLines(code: string, lines: readonly BillLine[]): Sums {
  const hasTax = isCanTaxFunc(code);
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

/** Tax of a line after its quantity or amount has changed. */
export function refreshTax(code: string, line: BillLine) {
  const tax = calcTaxByNums(code, line);
  if (tax !== true) Object.assign(line, tax);
}

/**
 * The one rule for another warehouse: what was picked from the old one's stock does not lie in this one, and its
 * quantity goes with it. Goods that arrive, or were not picked, only change their place.
 */
export function moveLines(code: string, lines: readonly BillLine[], { id, name }: { id: Id; name: string }) {
  for (const line of lines) {
    const isKept = billModule(code)?.arrives || name === line.warehouseDis;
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

/** Lines of a loaded bill as the screen holds them. */
export const takeLoaded = (lines: readonly BillLine[] | undefined): BillLine[] =>
  (lines ?? []).map((line) => ({
    ...line,
    uuid: line.uuid || newUuid(),
    ...("zp" in line ? { zp: Number(line.zp) === 1 } : {}),
  }));
