import { isPurchaseModule, isSaleModule } from "./codes";
import { cut, exact, isGiven, round, sub, type Decimal, type Numeric } from "./decimal";
import { isOn, placesOf, type SysCfg } from "./sysCfg";

/** Whether prices are entered without tax ("price") or with it. */
type TaxPriceMode = "price" | "tax_price";

export interface TaxSettings {
  /** Percent, for lines without a rate of their own. */
  rate: Numeric;
  priceMode: TaxPriceMode;
  /** The new method takes the tax out of the amount with tax; the old one adds it to the amount without. */
  isNew: boolean;
  /** The new method works with the unit price with tax as it is, not rounded. */
  keepsUnitPrice: boolean;
  /** Decimal places of prices and amounts. */
  places: number;
}

export interface TaxLine {
  nums?: Numeric;
  price?: Numeric;
  discount?: Numeric;
  discountprice?: Numeric;
  total?: Numeric;
  tax_rate?: Numeric;
  tax_price?: Numeric;
  tax_discountprice?: Numeric;
  /** Which price was agreed, and stays in any quantity: 1 the one with tax, 0 the one without. */
  tax_given?: Numeric;
}

interface TaxFields {
  tax: number;
  tax_price: number;
  tax_discountprice: number;
  tax_total: number;
  tax_rate: number;
}
interface NetFields {
  price: number;
  discountprice: number;
  total: number;
}
type Worked = NetFields & Omit<TaxFields, "tax_rate">;

/** undefined when lines of this kind of bill carry no tax. */
export function taxSettings(code: string, sysCfg: SysCfg): TaxSettings | undefined {
  const isSale = isSaleModule(code);
  if (!isOn(sysCfg.isCanTax) || !(isSale || isPurchaseModule(code))) return undefined;
  if (!isOn(isSale ? sysCfg.isCanSaleTax : sysCfg.isCanPurchaseTax)) return undefined;
  const priceMode = isSale ? sysCfg.saleTaxPriceMode : sysCfg.purchaseTaxPriceMode;
  return {
    rate: (isSale ? sysCfg.saleTaxRate : sysCfg.purchaseTaxRate) as Numeric,
    priceMode: priceMode === "tax_price" ? "tax_price" : "price",
    isNew: isOn(sysCfg.isCanCalcTaxNew),
    keepsUnitPrice: isOn(sysCfg.isCanCalcTaxOr),
    places: placesOf(sysCfg.price_decimal_digits),
  };
}

/** An emptied rate is a rate: none. */
const rateOf = (line: TaxLine, settings: TaxSettings) =>
  exact(line.tax_rate === undefined ? settings.rate : line.tax_rate).toNumber();

/** What 100 become with tax. Only a rate of -100, which no bill has, would leave nothing to divide by. */
function hundredWithTax(rate: Numeric) {
  const sum = exact(rate).plus(100);
  return sum.eq(0) ? exact(100) : sum;
}

export const withoutTax = (price: Decimal, rate: Numeric) => exact(price).times(100).div(hundredWithTax(rate));
export const plusTax = (price: Decimal, rate: Numeric) => exact(price).times(hundredWithTax(rate)).div(100);

/** The new method from a unit price with tax. */
export function calcHsTaxVal(
  { places, keepsUnitPrice }: Pick<TaxSettings, "places" | "keepsUnitPrice">,
  nums: Numeric,
  taxPrice: Decimal,
  rate: Numeric,
): Worked {
  const unit = keepsUnitPrice ? exact(taxPrice) : exact(round(exact(taxPrice), places));
  const count = exact(nums);
  const withTax = hundredWithTax(rate);

  const tax = round(unit.times(exact(rate)).times(count).div(withTax), places);
  const tax_total = round(unit.times(count), places);
  const total = sub(tax_total, tax);
  // Nothing to divide by: the price of one.
  const price = round(count.eq(0) ? unit.times(100).div(withTax) : exact(total).div(count), places);
  const tax_price = round(unit, places);
  return { price, discountprice: price, total, tax, tax_price, tax_discountprice: tax_price, tax_total };
}

/** The new method from a unit price without tax. */
export function calcNHsTaxVal(
  settings: Pick<TaxSettings, "places" | "keepsUnitPrice">,
  nums: Numeric,
  price: Numeric,
  rate: Numeric,
): Worked {
  const net = exact(price);
  const worked = calcHsTaxVal(settings, nums, net.plus(net.times(exact(rate)).div(100)), rate);
  const unit = net.toNumber();
  return { ...worked, price: unit, discountprice: unit, total: round(net.times(exact(nums)), settings.places) };
}

/**
 * The tax fields from a unit price without tax. Where the company enters prices with tax, or "tax_price" asks for it,
 * the line's prices are read as such and its fields without tax come back too; true keeps to prices without tax.
 */
export function calcTax(
  settings: TaxSettings,
  line: TaxLine,
  price: Numeric,
  mode: boolean | "tax_price" = false,
): TaxFields & Partial<NetFields> {
  if ((mode || settings.priceMode) === "tax_price") return calcTaxContain(settings, line);
  const { places, isNew } = settings;
  const rate = rateOf(line, settings);
  const tax_rate = cut(rate, places);
  if (isNew) {
    const { tax, tax_price, tax_discountprice, tax_total } = calcNHsTaxVal(settings, line.nums, price, rate);
    return { tax, tax_price, tax_discountprice, tax_total, tax_rate };
  }
  const unit = exact(price);
  const discounted = isGiven(line.discountprice) ? exact(line.discountprice) : unit;
  const count = exact(line.nums);
  const share = exact(rate).div(100);
  const withTax = share.plus(1);
  return {
    tax: round(discounted.times(count).times(share), places),
    tax_price: round(unit.times(withTax), places),
    tax_discountprice: round(discounted.times(withTax), places),
    tax_total: round(discounted.times(withTax).times(count), places),
    tax_rate,
  };
}

/** The fields without tax, from a line whose price, discounted price and total hold the values with tax. */
export function calcTaxContain(settings: TaxSettings, line: TaxLine): TaxFields & NetFields {
  const { places, isNew } = settings;
  const rate = rateOf(line, settings);
  const withTax = hundredWithTax(rate);
  const discount = exact(isGiven(line.discount) ? line.discount : 100);
  // Multiplied first and divided once, so that a half stays a half.
  const hundredfold = exact(line.price).times(100);
  const discounted = exact(line.price).times(discount);
  if (isNew) {
    const worked = calcHsTaxVal(settings, line.nums, discounted.div(100), rate);
    if (discount.eq(100)) return { ...worked, tax_rate: rate };
    const price = round(hundredfold.div(withTax), places);
    return { ...worked, price, tax_price: round(exact(line.price), places), tax_rate: rate };
  }
  const total = exact(line.total);
  const net = round(total.times(100).div(withTax), places);
  const tax_total = round(total, places);
  return {
    price: round(hundredfold.div(withTax), places),
    discountprice: round(discounted.div(withTax), places),
    total: net,
    tax: sub(tax_total, net),
    tax_price: round(exact(line.price), places),
    tax_discountprice: round(exact(line.discountprice), places),
    tax_total,
    tax_rate: rate,
  };
}

/** Where the line does not tell which price was agreed, the company's habit does. */
export const isAgreedWithTax = ({ priceMode }: TaxSettings, { tax_price, tax_given }: TaxLine) =>
  isGiven(tax_price) && (isGiven(tax_given) ? Number(tax_given) === 1 : priceMode === "tax_price");

/** The tax on an amount that was agreed, whatever price stands beside it. */
export function calcTaxOfAmount(settings: TaxSettings, line: TaxLine): Pick<TaxFields, "tax" | "tax_total"> {
  const total = exact(line.total);
  const tax = round(total.times(rateOf(line, settings)).div(100), settings.places);
  return { tax, tax_total: round(total.plus(tax), settings.places) };
}

/**
 * What a new quantity changes, worked out from the price that was agreed just as that price was. A line saved before
 * the company had taxes gets all its tax fields.
 */
export function calcTaxByNums(
  settings: TaxSettings,
  line: TaxLine,
): Pick<TaxFields, "tax" | "tax_total"> & Partial<TaxFields & NetFields> {
  if (isAgreedWithTax(settings, line)) {
    const unit = exact(isGiven(line.tax_discountprice) ? line.tax_discountprice : line.tax_price);
    const { total, tax, tax_total } = calcHsTaxVal(settings, line.nums, unit, rateOf(line, settings));
    return { total, tax, tax_total };
  }
  const worked = calcTax(settings, line, isGiven(line.discountprice) ? line.discountprice : line.price, true);
  return isGiven(line.tax_price) ? { tax: worked.tax, tax_total: worked.tax_total } : worked;
}
