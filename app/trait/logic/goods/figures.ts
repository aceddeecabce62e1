import type { BillLine } from "@contract/bills";
import { accAdd, accDiv, accMul, getDigit, isZero } from "../../accCalc";
import { refreshTax } from "../form/lines";
import { calcDiscount, calcDiscountPrice, calcTax, calcTaxContain, decimalPrice, isCanCalcTaxNew } from "../global";
import type { StartPrice } from "./prices";

type Amount = string | number;

interface Place {
  /** The amount is cut to the places of prices, else it stays exact. */
  cutsAmount?: true;
  /** An amount typed for a line without quantity is the price of one. */
  amountOfOne?: true;
  /** An amount of the other sign turns the quantity round. */
  turnsNums?: true;
  /** An amount that was typed, or came out of one with tax, stays even if no price makes it up exactly. */
  keepsAmount?: true;
  /** A discount to 0 percent is one, too; elsewhere 0 stands for none. */
  takesAllOff?: true;
  /** A new quantity works out the tax from the price, for one piece at least; else it multiplies what the line has. */
  taxesAnew?: true;
}

/** Where figures of a line are changed, and how these places differ. */
const places = {
  cart: {},
  attrDrawer: { amountOfOne: true, taxesAnew: true },
  drawer: { amountOfOne: true, turnsNums: true, taxesAnew: true },
  editor: { cutsAmount: true, turnsNums: true, keepsAmount: true, takesAllOff: true },
} as const satisfies Record<string, Place>;

/** What follows when one figure of a line changes. Lines are changed in place. */
export function lineFigures(code: string, place: keyof typeof places) {
  const rules: Place = places[place];

  function setTotal(line: BillLine) {
    const total = accMul(line.nums, line.discountprice);
    line.total = rules.cutsAmount ? decimalPrice(total) : total;
  }

  const taxedNums = ({ nums }: BillLine) => (rules.taxesAnew && isZero(nums) ? 1 : nums);

  function taxAnew(line: BillLine) {
    const tax = calcTax(code, { ...line, nums: taxedNums(line) }, line.discountprice, true);
    if (tax !== true) Object.assign(line, tax);
  }

  function setNums(line: BillLine, nums: Amount) {
    line.nums = nums;
    setTotal(line);
    if (rules.taxesAnew) taxAnew(line);
    else refreshTax(code, line);
  }

  function setPrice(line: BillLine, price: Amount) {
    const isNone = rules.takesAllOff ? line.discount === "" : isZero(line.discount);
    const discount = isNone ? 100 : line.discount;
    Object.assign(line, { price, discountprice: calcDiscountPrice(price, discount) });
    setTotal(line);
    taxAnew(line);
  }

  function setDiscount(line: BillLine, discount: Amount) {
    Object.assign(line, { discount, discountprice: calcDiscountPrice(line.price, discount) });
    setTotal(line);
    taxAnew(line);
  }

  function setDiscountprice(line: BillLine, discountprice: Amount) {
    Object.assign(line, { discountprice, discount: calcDiscount(line.price, discountprice) });
    setTotal(line);
    taxAnew(line);
  }

  function setStart(line: BillLine, { price, discount, discountprice }: StartPrice) {
    if (discount !== undefined) line.discount = discount;
    setPrice(line, price);
    if (discountprice === undefined) return;
    line.discountprice = discountprice;
    setTotal(line);
    taxAnew(line);
  }

  /** A negative amount may be the beginning of another one: it counts once the field is left. */
  function setAmount(line: BillLine, typed: Amount, isLeft = false) {
    const amount = getDigit(typed);
    let nums = getDigit(line.nums);
    if (amount < 0 && !(isLeft && rules.turnsNums)) return;
    if (!nums && (!amount || !rules.amountOfOne)) return;
    nums ||= 1;
    if (amount * nums < 0) nums = -nums;
    const price = decimalPrice(accDiv(amount, nums));
    Object.assign(line, { nums, price, discountprice: price, discount: 100 });
    if (rules.keepsAmount) line.total = amount;
    else setTotal(line);
    taxAnew(line);
  }

  function setTaxPrice(line: BillLine, taxPrice: Amount) {
    const nums = taxedNums(line);
    const discountprice = calcDiscountPrice(taxPrice, line.discount);
    const total = decimalPrice(accMul(nums, discountprice));
    const worked = calcTaxContain(code, { ...line, nums, price: taxPrice, discountprice, total });
    if (worked === true) return;
    // The new method knows no discount.
    Object.assign(line, worked, isCanCalcTaxNew() && { discount: 100 });
    if (!rules.keepsAmount) setTotal(line);
  }

  function setTaxRate(line: BillLine, rate: Amount) {
    line.tax_rate = rate;
    taxAnew(line);
  }

  function setTax(line: BillLine, tax: Amount) {
    Object.assign(line, { tax, tax_total: decimalPrice(accAdd(line.total, tax)) });
  }

  return { setNums, setPrice, setDiscount, setDiscountprice, setStart, setAmount, setTaxPrice, setTaxRate, setTax };
}
export type LineFigures = ReturnType<typeof lineFigures>;
