import { billKinds, type BillLine, type GoodsBillKind } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { cut, exact, mul, round } from "../../contract/decimal";
import type { PriceName } from "../../contract/prices";
import type { GoodsBill } from "../../contract/replies/loadedBills";
import { isOn, placesOf, type SysCfg } from "../../contract/sysCfg";
import { calcTax, calcTaxByNums, taxSettings, type TaxLine } from "../../contract/tax";
import { serialsOf } from "../books/serials";
import type { Call, Fields } from "../calls/call";
import { idOf } from "../calls/fields";
import { sysCfg } from "../company";
import type { Db } from "../db/database";
import { pricesOf, unitIn } from "../goods/prices";
import { findGoods } from "../goods/store";
import { unitsOf } from "../goods/units";
import { Refusal } from "../refusal";
import { findBill, linesOf, type BillRow, type LineRow } from "./bill";
import { amountOf, sumOf, totalOf } from "./figures";
import { keptFields } from "./head";
import { goodsBillFacts, type GoodsBillFacts } from "./kinds";
import { addedTo, approval, originOf, showCommon, showHead, showLine, showLines } from "./load";
import { isOrder, leftOf, offerOf } from "./orders";
import { pointsFor } from "./points";
import { addingUp } from "./taken";

type Taxes = Pick<LineRow, "tax_price" | "tax_rate" | "tax" | "tax_total" | "tax_discountprice">;
const noTaxes: Taxes = { tax_price: null, tax_rate: null, tax: null, tax_total: null, tax_discountprice: null };

/** What every step goes by. */
interface Making {
  db: Db;
  cfg: SysCfg;
  /** Decimal places of prices and amounts. */
  places: number;
  source: BillRow;
  /** What the new bill is. */
  kind: GoodsBillKind;
  facts: GoodsBillFacts;
  /** The prices of goods that it takes in place of the source's. */
  column?: PriceName;
  /** Where it delivers or returns the goods of the source: what others have left. Other bills only look like it. */
  offer?: ReturnType<typeof offerOf>;
}

/** A line of the source, as far as it goes on: `done` has gone elsewhere, `left` are the amounts of the rest. */
interface Open {
  line: LineRow;
  done: string;
  serial: string;
  left: Pick<LineRow, "total" | "tax" | "tax_total">;
}

/** The tax fields that lines of the new bill have; figures that still fit stay as they were. */
function taxed({ cfg, kind, column }: Making, line: LineRow): LineRow {
  const settings = taxSettings(billKinds[kind].billModuleCode, cfg);
  if (!settings) return { ...line, ...noTaxes };
  if (line.tax_total !== null) return line;
  const known = Object.fromEntries(Object.entries(line).filter(([, value]) => value !== null)) as TaxLine;
  // The company may keep the prices of its goods with tax.
  const taxes = column ? calcTax(settings, known, line.discountprice) : calcTaxByNums(settings, known);
  return { ...line, ...Object.fromEntries(Object.entries(taxes).map(([name, value]) => [name, String(value)])) };
}

/** Its unit still holds as much as it did then. */
const keepsRatio = (db: Db, { goods, unit, nums, base }: LineRow) =>
  !unit || unitsOf(db, goods).some(({ id, ratio }) => id === unit && exact(nums).times(ratio).eq(base));

/** What is left of a line. A quantity that its unit cannot hold is told in base units, beside prices that are cut. */
function rest({ db, cfg, places }: Making, { line, done, serial, left }: Open): LineRow {
  const open = { ...line, ...left, serial };
  const isKept = keepsRatio(db, line);
  if (isKept && exact(done).eq(0)) return open;
  const base = exact(line.base).minus(done);
  const nums = base.times(line.nums).div(line.base);
  const fits = isKept && exact(cut(nums, serial ? 0 : placesOf(cfg.num_decimal_digits))).eq(nums);
  if (fits) return { ...open, nums: nums.toFixed(), base: base.toFixed(), nums1: "0" };
  const ofOne = (price: string) => String(cut(exact(price).times(line.nums).div(line.base), places));
  return {
    ...open,
    unit: findGoods(db, line.goods).goods.unit,
    nums: base.toFixed(),
    base: base.toFixed(),
    price: ofOne(line.price),
    discountprice: ofOne(line.discountprice),
    tax_price: line.tax_price && ofOne(line.tax_price),
    tax_discountprice: line.tax_discountprice && ofOne(line.tax_discountprice),
    nums1: exact(done).eq(0) ? line.nums1 : "0",
  };
}

/** The line at the price of its goods, where the new bill has prices of its own. */
function priced({ db, places, column }: Making, line: LineRow): LineRow {
  if (!column) return line;
  const stored = findGoods(db, line.goods);
  const price = pricesOf(stored, unitIn(stored, line.unit), line.attr)[column];
  const total = String(cut(mul(price, line.nums), places));
  // Which price was agreed with the other side says nothing about this one.
  const { tax_given: _, ...posted } = JSON.parse(line.posted) as Fields;
  return {
    ...line,
    ...noTaxes,
    price,
    discount: "100",
    discountprice: price,
    total,
    zp: 0,
    posted: JSON.stringify(posted),
  };
}

interface Conversion {
  from: GoodsBillKind;
  to: GoodsBillKind;
  /** Field that names the source. */
  field: string;
  /** New prices in place of the source's, for a bill of the other side. */
  column?: (call: Call) => PriceName;
}

/** Numbered pieces of a purchase go on as far as they still lie where it brought them. */
function stillThere({ db, places }: Making, open: Open): Open {
  const { line, done, left } = open;
  const codes = serialsOf(open.serial);
  if (!codes.length) return open;
  const there = db.all<{ code: string }>(
    `SELECT code FROM book_serial WHERE goods = ? AND attr = ? AND warehouse = ?
       AND code IN (SELECT value FROM json_each(?)) GROUP BY code HAVING sum(moved) = 1 ORDER BY code`,
    line.goods,
    line.attr,
    line.warehouse,
    JSON.stringify(codes),
  );
  const ofThose = (amount: string) => String(round(exact(amount).times(there.length).div(codes.length), places));
  const gone = exact(codes.length - there.length);
  return {
    line,
    done: gone.times(line.base).div(serialsOf(line.serial).length).plus(done).toFixed(),
    serial: there.map(({ code }) => code).join(","),
    left: addingUp(ofThose(left.total), left.tax_total && ofThose(left.tax_total)),
  };
}

/** The lines that a new bill begins with. Serial numbers go on with their pieces, not to a copy. */
function openLines(making: Making): Open[] {
  const { db, source, facts, offer } = making;
  const isFromStock = goodsBillFacts(source.kind)?.goods === "in" && facts.goods === "out";
  const lines =
    offer?.lines ??
    linesOf(db, source.id).map((line) => {
      const { total, tax, tax_total } = line;
      return { line, done: "0", serial: isFromStock ? line.serial : "", left: { total, tax, tax_total } };
    });
  return isFromStock ? lines.map((line) => stillThere(making, line)) : lines;
}

/**
 * The amount after discount, in the source's proportion. Bills that kept to it may have taken a cent more or less than
 * their share: the last one gets what they left. Goods that were added to them have no part in it.
 */
function proportion({ db, source, places, offer }: Making, total: string): string {
  if (exact(source.total).eq(0)) return total;
  const made = offer?.bills ?? [];
  // Everything is told times the source's total, and divided by it at the end: a quotient would lose a cent.
  const centForEach = exact(source.total)
    .abs()
    .times(made.length)
    .div(10 ** places);
  const gaps = made
    .map((bill) => {
      const added = addedTo(db, bill, places);
      const agreed = exact(bill.discount).minus(added).times(source.total);
      return agreed.minus(exact(bill.total).minus(added).times(source.discount));
    })
    .filter((gap) => gap.abs().lte(centForEach));
  const after = exact(total).times(source.discount).minus(sumOf(gaps)).div(source.total);
  return String(round(after, places));
}

/** The further costs of the new bill: what its order has left of them, or those of the bill that it copies. */
function costOf({ source, kind, offer }: Making): string {
  if (offer && isOrder(source.kind)) return leftOf(source, "cost", offer.bills);
  return kind === source.kind ? source.cost : "0";
}

function newFigures(making: Making, lines: LineRow[]) {
  const { cfg, places, source, facts, column, offer } = making;
  const total = String(cut(sumOf(lines.map(amountOf)), places));
  const discount = column ? total : proportion(making, total);
  const cost = costOf(making);
  const actual = facts.due === "typed" ? discount : exact(discount).plus(cost).toFixed();
  const left = offer && isOrder(source.kind) ? leftOf(source, "deposit", offer.bills) : "0";
  const deposit = exact(left).gt(actual) ? actual : left;
  const total_sum = exact(actual).minus(deposit).toFixed();
  const isPaid = isOn(facts.partner === "customer" ? cfg.auto_complete_sale : cfg.auto_complete_purchase);
  return { total, discount, cost, actual, deposit, total_sum, balance: "0", money: isPaid ? total_sum : "0" };
}

/** 1: wholesale, 2: retail. */
function priceTypeOf({ source, column }: Making): BillRow["price_type"] {
  if (!column) return source.price_type;
  return column === "retail" ? 2 : 1;
}

/** A new bill made from another one, as if it had been loaded; nothing is saved yet. */
export function convert(call: Call, { from, to, field, column }: Conversion): { info: GoodsBill } {
  const { db } = call;
  const found = findBill(call, from, { id: idOf(call.fields, field) });
  const facts = goodsBillFacts(to);
  const cfg: SysCfg = sysCfg(db);
  const places = placesOf(cfg.price_decimal_digits);
  // As they are seen, though they may have been agreed with more places: nothing rounds up beyond them.
  const discount = String(cut(found.discount, places));
  const source = { ...found, total: totalOf(linesOf(db, found.id)).toFixed(), discount };
  const isTaken = facts.source?.kind === from;
  const offer = isTaken ? offerOf(db, source) : undefined;
  const making: Making = { db, cfg, places, source, kind: to, facts, column: column?.(call), offer };
  if (isTaken && !source.approved) throw new Refusal("单据未审核");
  if (isTaken && source.is_stop) throw new Refusal("单据已终止");
  const lines = openLines(making)
    .filter(({ line, done }) => exact(line.base).gt(done) || (facts.takesBack && exact(line.base).lt(0)))
    .map((open) => {
      const left = rest(making, open);
      if (isTaken) return left; // with tax or without, as it was agreed
      return taxed(making, priced(making, left));
    });
  if (!lines.length) throw new Refusal("没有可转的商品");
  const figures = newFigures(making, lines);
  const bill: BillRow = {
    ...source,
    ...figures,
    id: 0,
    kind: to,
    source: isTaken ? source.id : null,
    files: "",
    approved: 0,
    integral_val: pointsFor(db, facts, { ...figures, source: isTaken ? source.id : null }),
    posted: keptFields(to, JSON.parse(source.posted) as Fields),
    data: isOrder(from) || from === to ? source.data : "",
    price_type: priceTypeOf(making),
  };
  const { number: _, version: __, ...common } = showCommon(db, bill);
  const tellOrigin = originOf(isTaken ? "taken" : "copied", lines);
  const shown = lines.map((line): BillLine => {
    const { classId, infoId, ...unsaved } = showLine(db, line);
    return { ...unsaved, ...tellOrigin(line) };
  });
  return {
    info: {
      class: { ...common, id: "", type: approval(0), ...showHead(db, bill) },
      ...showLines(shown),
      othersWait: offer?.othersWait,
      shareStr: "",
    },
  };
}

/** A path that makes such a bill; who may add the new kind may ask. */
export const conversion = (wanted: Conversion) => ({
  right: billRight(wanted.to, "add"),
  look: (call: Call) => convert(call, wanted),
});
