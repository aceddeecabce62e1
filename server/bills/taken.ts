import { exact } from "../../contract/decimal";
import { serialsOf } from "../books/serials";
import type { LineRow } from "./bill";
import { sumOf } from "./figures";

type Exact = ReturnType<typeof exact>;

const AMOUNTS = ["total", "tax", "tax_total"] as const;
type Amounts = Pick<LineRow, (typeof AMOUNTS)[number]>;

/** What tells the lines of one goods apart, and what they moved. */
type Line = Amounts &
  Pick<LineRow, "goods" | "attr" | "zp" | "unit" | "warehouse" | "batch" | "product_time"> &
  Pick<LineRow, "serial" | "nums" | "base" | "discountprice">;

/** So much of a line went with so much of a later one. */
interface Meeting<L> {
  line: L;
  part: Line;
  base: Exact;
  /** What other lines had of the part before. */
  from: Exact;
  isNamed: boolean;
}

export const itemKey = ({ goods, attr }: Pick<Line, "goods" | "attr">) => `${goods}/${attr}`;

const least = (...values: Exact[]) => values.reduce((a, b) => (b.lt(a) ? b : a));
const most = (a: Exact, b: Exact) => (b.gt(a) ? b : a);

/** Also where it had to be cut for another unit. */
function isPriceOf(line: Line, part: Line, places: number) {
  const price = exact(line.discountprice).times(line.nums).times(part.base).div(exact(line.base).times(part.nums));
  return price.minus(part.discountprice).abs().lt(exact(10).pow(-places));
}

/** The more, the surer a part belongs to the line; what comes first weighs more than all that follows. */
function likeness(line: Line, part: Line, places: number) {
  let weight = 0;
  if (line.zp === part.zp) weight += 64;
  if (isPriceOf(line, part, places)) weight += 32;
  if (!!line.serial === !!part.serial) weight += 16;
  if (line.unit === part.unit) weight += 8;
  if (line.warehouse === part.warehouse) weight += 4;
  if (line.batch === part.batch) weight += 2;
  if (line.product_time === part.product_time) weight += 1;
  return weight;
}

/** Serial numbers tell their line, then those meet that are most like each other, then all in order. */
function meet<L extends Line>(lines: readonly L[], parts: readonly Line[], places: number): Meeting<L>[] {
  const byItem = new Map<string, Line[]>();
  for (const part of parts) byItem.set(itemKey(part), [...(byItem.get(itemKey(part)) ?? []), part]);
  const open = new Map<Line, Exact>([...lines, ...parts].map((each) => [each, exact(each.base)]));
  const met: Meeting<L>[] = [];
  function take(line: L, part: Line, pieces?: number) {
    const inLine = open.get(line)!;
    const inPart = open.get(part)!;
    const named = pieces === undefined ? inLine : exact(line.base).times(pieces).div(serialsOf(line.serial).length);
    const base = least(inLine, inPart, named);
    if (base.lte(0)) return;
    met.push({ line, part, base, from: exact(part.base).minus(inPart), isNamed: pieces !== undefined });
    open.set(line, inLine.minus(base)).set(part, inPart.minus(base));
  }

  const pairs = lines.flatMap((line) => (byItem.get(itemKey(line)) ?? []).map((part) => ({ line, part })));
  for (const { line, part } of pairs) {
    const codes = part.serial ? serialsOf(part.serial) : [];
    const common = codes.length ? serialsOf(line.serial).filter((code) => codes.includes(code)) : [];
    if (common.length) take(line, part, common.length);
  }
  const ranked = pairs.map((pair) => ({ ...pair, alike: likeness(pair.line, pair.part, places) }));
  for (const { line, part } of ranked.sort((a, b) => b.alike - a.alike)) take(line, part);
  return met;
}

/** What a part took of an amount of its line. One that was sold at a price of its own took its share. */
function amountOf({ line, part, base, from }: Meeting<Line>, name: keyof Amounts, places: number) {
  const whole = exact(line[name]);
  const own = part[name];
  if (own === null || !isPriceOf(line, part, places)) return whole.times(base).div(line.base).round(places);
  const upTo = (reached: Exact) => exact(own).times(reached).div(part.base).round(places);
  return upTo(from.plus(base)).minus(upTo(from));
}

/** Each was cut for itself: the tax is what lies between the two, so that both still add up. */
export function addingUp(total: string, tax_total: string | null): Amounts {
  if (tax_total === null) return { total, tax: null, tax_total };
  const tax = exact(tax_total).minus(total);
  // Of the last cents several parts may have left less with tax than without.
  return tax.lt(0) ? { total: tax_total, tax: "0", tax_total } : { total, tax: tax.toFixed(), tax_total };
}

interface Rest<L> {
  line: L;
  own: readonly Meeting<L>[];
  done: Exact;
}

/**
 * What is left of an amount of each line. Shares are rounded, so a line that has gone may leave a cent, or lack one:
 * another of its goods has it then, as far as one is still there.
 */
function amountsLeft(rests: readonly Rest<Line>[], name: keyof Amounts, places: number): Exact[] {
  const left = rests.map(({ line, own }) =>
    exact(line[name]).minus(sumOf(own.map((each) => amountOf(each, name, places)))),
  );
  const isOpen = ({ line, done }: Rest<Line>) => exact(line.base).gt(done);
  for (const [at, rest] of rests.entries()) {
    const cents = left[at]!;
    const isSettled = !rest.own.length || (isOpen(rest) && cents.gte(0));
    if (isSettled || cents.eq(0)) continue;
    left[at] = exact(0);
    // More than that was agreed for the part, and is nobody else's.
    if (cents.abs().gt(exact(rest.own.length).div(10 ** places))) continue;
    let next: number | undefined;
    for (const [other, { line }] of rests.entries()) {
      const isLike = other !== at && itemKey(line) === itemKey(rest.line) && isOpen(rests[other]!);
      if (isLike && left[other]!.gt(next === undefined ? 0 : left[next]!)) next = other;
    }
    if (next !== undefined) left[next] = most(exact(0), left[next]!.plus(cents));
  }
  return left;
}

const isBack = ({ base }: Line) => exact(base).lt(0);
const negated = <L extends Line>(line: L): L => {
  const names = ["nums", "base", ...AMOUNTS] as const;
  const values = names.map((name) => [name, line[name] === null ? null : exact(line[name]).times(-1).toFixed()]);
  return { ...line, ...Object.fromEntries(values) };
};

/** Goods given back on the very bill that took others. */
function withoutBack(parts: readonly Line[], places: number): readonly Line[] {
  const back = parts.filter(isBack);
  if (!back.length) return parts;
  return divideTaken(
    parts.filter((part) => !isBack(part)),
    back.map(negated),
    places,
  )
    .map(({ line, done, serial, left }) => {
      const base = exact(line.base).minus(done);
      return { ...line, ...left, serial, base: base.toFixed(), nums: base.times(line.nums).div(line.base).toFixed() };
    })
    .filter(({ base }) => base !== "0");
}

/**
 * How much of each line later ones took, in base units, and what is left of its serial numbers and amounts: the last
 * part gets what the others left. Goods given back on a sale count as taken, those that no line has nowhere.
 */
export function divideTaken<L extends Line>(lines: readonly L[], taken: readonly Line[], places: number) {
  const held = lines.filter((line) => exact(line.base).gt(0));
  const parts = [...withoutBack(taken, places), ...lines.filter(isBack).map(negated)];
  const met = new Map<L, Meeting<L>[]>();
  for (const each of meet(held, parts, places)) {
    const own = met.get(each.line) ?? [];
    met.set(each.line, own);
    own.push(each);
  }
  const rests = lines.map((line) => {
    const own = met.get(line) ?? [];
    return { line, own, done: sumOf(own.map(({ base }) => base)) };
  });
  const totals = amountsLeft(rests, "total", places);
  const taxTotals = amountsLeft(rests, "tax_total", places);
  return rests.map(({ line, own, done }, at) => {
    const codes = own.flatMap(({ part }) => serialsOf(part.serial));
    const { total, tax, tax_total } = line;
    const isWhole = totals[at]!.eq(total) && taxTotals[at]!.eq(exact(tax_total));
    return {
      line,
      done: done.toFixed(),
      // Nobody knows which numbers have left without being named.
      serial: own.some(({ isNamed }) => !isNamed)
        ? ""
        : serialsOf(line.serial)
            .filter((code) => !codes.includes(code))
            .join(","),
      left: isWhole
        ? { total, tax, tax_total }
        : addingUp(totals[at]!.toFixed(), tax_total === null ? null : taxTotals[at]!.toFixed()),
    };
  });
}
