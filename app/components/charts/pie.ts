import type { Slice } from "@contract/replies/money";
import { shares } from "./plot";

const colours = ["#2e8fff", "#34b27b", "#f5a524", "#ef6a6a", "#8b6cf0", "#27b8c9", "#e879b9", "#8a94a6"];

/** Where a slice begins and ends, as parts of the circle. Nothing, and what is below it, has no room. */
export function slicesOf(rows: readonly Slice[]) {
  return shares(rows.map(({ value }) => Number(value) || 0)).map(({ from, length }, at) => ({
    ...rows[at]!,
    start: from / 100,
    end: (from + length) / 100,
    colour: colours[at % colours.length]!,
  }));
}

const point = (part: number, radius: number) => {
  const angle = part * 2 * Math.PI;
  return `${(radius * Math.sin(angle)).toFixed(3)} ${(-radius * Math.cos(angle)).toFixed(3)}`;
};

/** The outline of a slice around 0 0. An arc that ends where it began would draw nothing, so a whole circle is two. */
export function outline(start: number, end: number, radius: number): string {
  if (end - start >= 0.99999)
    return `M0 ${-radius}A${radius} ${radius} 0 1 1 0 ${radius}A${radius} ${radius} 0 1 1 0 ${-radius}Z`;
  const isLarge = end - start > 0.5 ? 1 : 0;
  return `M0 0L${point(start, radius)}A${radius} ${radius} 0 ${isLarge} 1 ${point(end, radius)}Z`;
}
