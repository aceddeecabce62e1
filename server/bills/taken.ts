import { exact } from "../../contract/decimal";
import { serialsOf } from "../books/serials";
import type { LineRow } from "./bill";

type Line = Pick<LineRow, "goods" | "attr" | "nums" | "base" | "serial">;

/** What later bills took of an item, in base units; `codes` are the serial numbers among it. */
export interface Taken {
  goods: number;
  attr: string;
  base: string;
  codes?: readonly string[];
}

export const itemOf = ({ goods, attr }: Pick<Line, "goods" | "attr">) => `${goods}/${attr}`;

const codesLeft = ({ serial }: Line, codes: readonly string[] = []) =>
  serialsOf(serial).filter((code) => !codes.includes(code));

/**
 * How much of each line is taken, and which of its serial numbers are left. These tell their line, what has none goes
 * through the lines in order. Goods given back on a sale count as taken, those that no line has nowhere.
 */
export function divideTaken<L extends Line>(lines: readonly L[], taken: readonly Taken[]) {
  const items = new Map(taken.map((item) => [itemOf(item), { ...item, open: exact(item.base) }]));
  const rows = lines.map((line) => {
    const key = itemOf(line);
    const item = items.get(key) ?? { ...line, codes: [], open: exact(0) };
    items.set(key, item);
    const left = codesLeft(line, item.codes);
    const gone = exact(serialsOf(line.serial).length - left.length);
    const done = gone.eq(0) ? gone : gone.times(line.base).div(line.nums);
    item.open = item.open.minus(exact(line.base).lt(0) ? line.base : done);
    return { line, item, left, done };
  });
  return rows.map(({ line, item, left, done }) => {
    const rest = exact(line.base).minus(done);
    const more = rest.lte(0) || item.open.lte(0) ? exact(0) : item.open.lt(rest) ? item.open : rest;
    item.open = item.open.minus(more);
    // Nobody knows which numbers have left without being named.
    return { line, done: done.plus(more).toFixed(), serial: more.eq(0) ? left.join(",") : "" };
  });
}
