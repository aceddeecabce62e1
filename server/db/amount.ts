import Big from "big.js";
import { Refusal } from "../refusal";

const SCALE = 10_000;
/** A mistyped amount must not make the sums around it too large to be read. */
const MOST = 10_000_000_000 * SCALE;

/** What nearly every amount looks like: so short that a number holds it exactly. */
const PLAIN = /^-?\d{1,9}(\.\d{1,4})?$/;

/** Ten-thousandths of a decimal, cut toward zero. An empty text counts as 0. */
export function toUnits(value: string | number | null): number | null {
  if (value === null) return null;
  if (PLAIN.test(String(value))) return Math.round(Number(value) * SCALE) + 0; // makes -0 a plain 0
  const text = String(value).replaceAll(",", "").trim();
  if (!text) return 0;
  let units: number;
  try {
    units = new Big(text).times(SCALE).round(0, Big.roundDown).toNumber();
  } catch {
    throw new Refusal("数字格式不正确");
  }
  if (!(Math.abs(units) <= MOST)) throw new Refusal("数字过大");
  return units;
}

/** The plain decimal text of so many ten-thousandths: 125000 is "12.5". */
export function fromUnits(units: number | null): string | null {
  if (units === null) return null;
  const size = Math.abs(Math.trunc(units));
  const places = String(size % SCALE)
    .padStart(4, "0")
    .replace(/0+$/, "");
  return `${units < 0 && size ? "-" : ""}${Math.floor(size / SCALE)}${places && `.${places}`}`;
}
