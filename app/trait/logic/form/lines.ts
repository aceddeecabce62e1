import type { BillLine, LineWhole } from "@contract/bills";
import { addedAmount } from "@contract/addedAmount";
import { billModule } from "@contract/codes";
import { exact, isGiven } from "@contract/decimal";
import { lineAmount, lineAmounts } from "@contract/lineAmounts";
import { placesOf } from "@contract/sysCfg";
import { nanoid } from "nanoid";
import { accAdd, accDiv, accMul, accSub, isZero } from "../../accCalc";
import { isPreset, markPreset } from "./preset";
import { calcTax, calcTaxByNums, decimalNo, decimalPrice, getSysField, isOpenSn } from "../global";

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
    if (tax === true) return line;
    const taxed = { ...line, ...tax };
    if (isPreset(line)) markPreset(taxed, line.preset!.deal);
    return taxed;
  });

const pricePlaces = () => placesOf(getSysField("price_decimal_digits"));
/** What a line costs, as everybody sees it: with its tax, also after the company gave up taxes. */
export const amountOf = (line: BillLine, hasTax = true) => lineAmount(line, pricePlaces(), hasTax);
/** The same with its parts, as a line is saved. */
export const amountsOf = (line: BillLine) => lineAmounts(line, pricePlaces());

export interface Sums {
  totalNums: number;
  totalPrice: number;
}

/** What the lines of a bill come to. Without a kind of bill they know no tax. */
export function sumLines(code: string, lines: readonly BillLine[]): Sums {
  const hasTax = !!billModule(code);
  const places = pricePlaces();
  let nums = exact(0);
  let price = exact(0);
  for (const line of lines) {
    nums = nums.plus(exact(line.nums));
    price = price.plus(lineAmount(line, places, hasTax));
  }
  return { totalNums: decimalNo(nums.toNumber()), totalPrice: price.toNumber() };
}

const taxFields = ["tax", "tax_total", "tax_price", "tax_discountprice", "tax_rate", "tax_given"] as const;

/** A line that changes after the company gave up taxes loses its own; until then it costs what it did. */
export function takeTax(line: BillLine, tax: true | Partial<BillLine>) {
  if (tax !== true) Object.assign(line, tax);
  else for (const field of taxFields) delete line[field];
}

/** Tax of a line after its quantity or amount has changed. */
export const refreshTax = (code: string, line: BillLine) => takeTax(line, calcTaxByNums(code, line));

/** What so many cost by their price. */
function takePrice(code: string, line: BillLine): BillLine {
  line.total = decimalPrice(accMul(line.nums, line.discountprice));
  refreshTax(code, line);
  return line;
}

/** The whole costs what was agreed for it, and what is added to it its own price. */
function takeMore(code: string, line: BillLine, whole: LineWhole) {
  const ofWhole = takePrice(code, { ...line, nums: whole.nums });
  const ofAll = takePrice(code, { ...line });
  line.total = accAdd(whole.total, accSub(ofAll.total, ofWhole.total));
  if (!isGiven(whole.tax_total)) return;
  line.tax = accAdd(whole.tax, accSub(ofAll.tax, ofWhole.tax));
  line.tax_total = accAdd(whole.tax_total, accSub(amountOf(ofAll), amountOf(ofWhole)));
}

/** A part costs its share, the whole quantity the whole amount again. */
function takePart(line: BillLine, whole: LineWhole) {
  const isWhole = accSub(line.nums, whole.nums) === 0;
  const share = (amount: Amount) =>
    isWhole ? amount : decimalPrice(accDiv(accMul(amount, line.nums), whole.nums), true);
  line.total = share(whole.total);
  if (!isGiven(whole.tax_total)) return;
  line.tax_total = share(whole.tax_total!);
  line.tax = isWhole ? whole.tax : accSub(line.tax_total, line.total);
}

/**
 * What a line from another bill, or with an amount of its own, costs in its new quantity. false for any other line, and
 * once it has another price.
 */
export function takeShare(code: string, line: BillLine): boolean {
  const { whole, nums } = line;
  const told = ({ unit, zp, discountprice, tax_discountprice }: BillLine | LineWhole) =>
    [unit, zp, discountprice, tax_discountprice].map((value) => value ?? "").join("/");
  if (!whole || told(whole) !== told(line)) return false;
  // Small parts cost less than a price can tell: only the whole knows how much.
  const hasPrice = !isZero(whole.discountprice) || isZero(whole.total);
  const share = accDiv(nums, whole.nums);
  if (hasPrice && share < 0) return false;
  if (hasPrice && share > 1) takeMore(code, line, whole);
  else takePart(line, whole);
  return true;
}

/** What a line costs in its new quantity. */
export function followNums(code: string, line: BillLine) {
  if (!takeShare(code, line)) takePrice(code, line);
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
export const sumAdded = (lines: readonly BillLine[]) => addedAmount(lines, pricePlaces());

/** The amount itself was agreed, not a price without tax that makes it up. */
const hasOwnAmount = ({ tax_given, total, nums, discountprice }: BillLine) =>
  Number(tax_given) !== 1 && decimalPrice(total) !== decimalPrice(accMul(nums, discountprice));

/** Lines of a loaded bill as the screen holds them. */
export const takeLoaded = (lines: readonly BillLine[] | undefined): BillLine[] =>
  (lines ?? []).map((loaded) => {
    const line = {
      ...loaded,
      uuid: loaded.uuid || newUuid(),
      ...("zp" in loaded ? { zp: Number(loaded.zp) === 1 } : {}),
    };
    return (line.origin || hasOwnAmount(line)) && !isZero(line.nums) ? { ...line, whole: wholeOf(line) } : line;
  });
