import type { BillLine, LineCost } from "@contract/bills";
import { isGiven } from "@contract/decimal";
import { accAdd, accDiv, accMul, accSub, getDigit, isZero } from "../../accCalc";
import { codesOf, refreshTax, takeShare, takeTax, wholeOf } from "../form/lines";
import { hasPresetPrice, markTyped, priceTold } from "../form/preset";
import {
  calcDiscount,
  calcDiscountPrice,
  calcTax,
  calcTaxContain,
  calcTaxOfAmount,
  decimalPrice,
  getTaxRate,
  hasTaxedPrices,
  isAgreedWithTax,
} from "../global";
import { countPieces } from "./pieces";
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
  /** A new quantity works out the tax from the price, for one piece at least; else it multiplies what the line has. */
  taxesAnew?: true;
}

/** Where figures of a line are changed, and how these places differ. */
const places = {
  cart: {},
  attrDrawer: { amountOfOne: true, taxesAnew: true },
  drawer: { amountOfOne: true, turnsNums: true, taxesAnew: true },
  editor: { cutsAmount: true, turnsNums: true, keepsAmount: true },
} as const satisfies Record<string, Place>;

/** A value that is typed once more must not round what was agreed. */
const isSame = (value: Amount, typed: Amount) => value !== "" && typed !== "" && accSub(value, typed) === 0;

/** What follows when one figure of a line changes. Lines are changed in place. */
export function lineFigures(code: string, place: keyof typeof places) {
  const rules: Place = places[place];

  function setTotal(line: BillLine) {
    const total = accMul(line.nums, line.discountprice);
    line.total = rules.cutsAmount ? decimalPrice(total) : total;
  }

  const taxedNums = ({ nums }: BillLine) => (rules.taxesAnew && isZero(nums) ? 1 : nums);

  /** From the price without tax. */
  function taxAnew(line: BillLine) {
    const tax = calcTax(code, { ...line, nums: taxedNums(line) }, line.discountprice, true);
    takeTax(line, tax === true || { ...tax, tax_given: 0 });
  }

  /** Numbered pieces count themselves, whatever is typed. */
  function setNums(line: BillLine, nums: Amount) {
    if (codesOf(line).length) countPieces(line);
    else line.nums = nums;
    if (takeShare(code, line)) return;
    setTotal(line);
    if (rules.taxesAnew && !isAgreedWithTax(code, line)) taxAnew(line);
    else refreshTax(code, line);
  }

  /** Without a discount the price holds as it is; one to 0 percent takes all off. */
  const discountOf = ({ discount }: BillLine): Amount => (isGiven(discount) ? discount : 100);

  function startPrice(line: BillLine, price: Amount) {
    Object.assign(line, { price, discountprice: calcDiscountPrice(price, discountOf(line)) });
    setTotal(line);
    taxAnew(line);
  }

  function setPrice(line: BillLine, price: Amount) {
    markTyped(line, "price");
    if (!isSame(line.price, price)) startPrice(line, price);
  }

  function setDiscount(line: BillLine, discount: Amount) {
    markTyped(line, "discount");
    if (isSame(line.discount, discount)) return;
    if (isAgreedWithTax(code, line)) {
      line.discount = discount;
      return startTaxPrice(line, line.tax_price!);
    }
    Object.assign(line, { discount, discountprice: calcDiscountPrice(line.price, discount) });
    setTotal(line);
    taxAnew(line);
  }

  function setDiscountprice(line: BillLine, discountprice: Amount) {
    markTyped(line, "price");
    if (isSame(line.discountprice, discountprice)) return;
    Object.assign(line, { discountprice, discount: calcDiscount(line.price, discountprice), preset: undefined });
    setTotal(line);
    taxAnew(line);
  }

  function setStart(line: BillLine, { price, discount, discountprice }: StartPrice) {
    if (discount !== undefined) line.discount = discount;
    startPrice(line, price);
    if (discountprice === undefined) return;
    line.discountprice = discountprice;
    setTotal(line);
    taxAnew(line);
  }

  /** Price and discount as somebody has typed them. */
  function typeStart(line: BillLine, start: StartPrice) {
    markTyped(line, "price");
    setStart(line, start);
  }

  /** What the line has cost before, to the cent. A quantity or a tax rate that was typed since counts. */
  function setCost(line: BillLine, cost: LineCost) {
    const { nums, tax_rate } = line;
    Object.assign(line, cost);
    if (codesOf(line).length) countPieces(line);
    else line.nums = nums;
    if (accSub(line.nums, cost.nums) !== 0) setNums(line, line.nums);
    if (accSub(line.tax_rate, tax_rate) !== 0) setTaxRate(line, tax_rate!);
  }

  /** A price that nobody typed: that of the goods, of a grade or of an earlier deal. Companies may keep it with tax. */
  function setPreset(line: BillLine, start: StartPrice) {
    if (!hasTaxedPrices(code)) return setStart(line, start);
    if (start.discount !== undefined) line.discount = start.discount;
    startTaxPrice(line, start.price);
  }

  /** The same for a line with a tax rate of its own: as if that had been typed afterwards. */
  function setPresetAtRate(line: BillLine, start: StartPrice) {
    const { tax_rate } = line;
    const usual = getTaxRate(code);
    const hasOwnRate = hasTaxedPrices(code) && isGiven(tax_rate) && accSub(tax_rate, usual || 0) !== 0;
    if (!hasOwnRate) return setPreset(line, start);
    line.tax_rate = usual || 0;
    setPreset(line, start);
    setTaxRate(line, tax_rate!);
  }

  /** The price as the company talks about it: with tax where it keeps prices so. */
  const agreedPrice = (line: BillLine): Amount => (hasTaxedPrices(code) && line.tax_price) || line.price;
  function setAgreedPrice(line: BillLine, price: Amount) {
    if (isSame(agreedPrice(line), price)) markTyped(line, "price");
    else pickPrice(line, price);
  }
  /** One of the prices to go by. */
  function pickPrice(line: BillLine, price: Amount) {
    markTyped(line, "price");
    setPreset(line, { price });
  }

  /** Where no price makes up the amount and it does not stay, it is worked out anew: not to more than was typed. */
  function priceFor(amount: number, nums: number): number {
    const exactPrice = accDiv(amount, nums);
    const price = decimalPrice(exactPrice, true);
    const isMadeUp = decimalPrice(accMul(price, nums)) === amount;
    return rules.keepsAmount || isMadeUp ? price : decimalPrice(exactPrice);
  }

  /** A negative amount may be the beginning of another one: it counts once the field is left. */
  function setAmount(line: BillLine, typed: Amount, isLeft = false) {
    const amount = getDigit(typed);
    let nums = getDigit(line.nums);
    if (amount < 0 && !(isLeft && rules.turnsNums)) return;
    if (!nums && (!amount || !rules.amountOfOne)) return;
    nums ||= 1;
    if (amount * nums < 0) {
      if (codesOf(line).length) return;
      nums = -nums;
    }
    const price = priceFor(amount, nums);
    Object.assign(line, { nums, price, discountprice: price, discount: 100, whole: undefined, preset: undefined });
    setTotal(line);
    taxAnew(line);
    if (rules.keepsAmount) keepAmount(line, amount);
  }

  function keepAmount(line: BillLine, amount: Amount) {
    line.total = amount;
    const tax = calcTaxOfAmount(code, line);
    if (tax !== true) Object.assign(line, tax);
    line.whole = wholeOf(line);
  }

  function setTaxPrice(line: BillLine, taxPrice: Amount) {
    markTyped(line, "price");
    startTaxPrice(line, taxPrice);
  }
  function startTaxPrice(line: BillLine, taxPrice: Amount) {
    const nums = taxedNums(line);
    const discount = discountOf(line);
    const discountprice = calcDiscountPrice(taxPrice, discount);
    const total = decimalPrice(accMul(nums, discountprice));
    const worked = calcTaxContain(code, { ...line, nums, price: taxPrice, discount, discountprice, total });
    if (worked === true) return;
    Object.assign(line, worked, { tax_given: 1 });
    if (isZero(line.nums)) line.total = 0;
  }

  /** The amount itself was agreed, not a price that makes it up. */
  const isAmountAgreed = (line: BillLine) =>
    !isAgreedWithTax(code, line) && decimalPrice(line.total) !== decimalPrice(accMul(line.nums, line.discountprice));

  /** The price without tax stays, and the amount is that of this price. */
  function setTaxRate(line: BillLine, rate: Amount) {
    const agreed = isAmountAgreed(line) ? line.total : undefined;
    const isPreset = hasPresetPrice(line);
    line.tax_rate = rate;
    setTotal(line);
    taxAnew(line);
    if (agreed !== undefined) keepAmount(line, agreed);
    if (isPreset) line.preset = { ...line.preset!, price: priceTold(line) };
  }

  function setTax(line: BillLine, tax: Amount) {
    markTyped(line, "price");
    Object.assign(line, { tax, tax_total: decimalPrice(accAdd(line.total, tax)) });
  }

  return {
    setNums,
    setPrice,
    setDiscount,
    setDiscountprice,
    setStart,
    typeStart,
    setPresetAtRate,
    agreedPrice,
    setAgreedPrice,
    pickPrice,
    setCost,
    setAmount,
    setTaxPrice,
    setTaxRate,
    setTax,
  };
}
export type LineFigures = ReturnType<typeof lineFigures>;
