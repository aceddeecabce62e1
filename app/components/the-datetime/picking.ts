/** One letter a wheel: n year, y month, r day, s hour, f minute, m second. */
const dateCodes = ["ny", "nyr", "nyrsf", "nyrsfm", "sf", "fm", "sfm"] as const;
export type DateCode = (typeof dateCodes)[number];
type Part = "n" | "y" | "r" | "s" | "f" | "m";
type Parts = Record<Part, number>;

export const captions: Record<Part, string> = { n: "年", y: "月", r: "日", s: "时", f: "分", m: "秒" };
const order = Object.keys(captions) as Part[];
/** What stands in front of a part in a written date. */
const marks: Record<Part, string> = { n: "", y: "-", r: "-", s: " ", f: ":", m: ":" };

/** An unknown code picks a day. */
export const datePartsOf = (code: string) =>
  [...((dateCodes as readonly string[]).includes(code) ? code : "nyr")] as Part[];

const daysIn = ({ n, y }: Parts) => new Date(n, y, 0).getDate();
const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

interface Years {
  startYear: number;
  endYear: number;
}

/** Brings a date into the years on offer, and 31 January to 28 February when the month is turned. */
export function fitDate(parts: Parts, { startYear, endYear }: Years): Parts {
  const turned = { ...parts, n: clamp(parts.n, startYear, endYear), y: clamp(parts.y, 1, 12) };
  return { ...turned, r: clamp(parts.r, 1, daysIn(turned)) };
}

/** Reads a date, a date with time, or just what the code picks. */
export function readDate(text: string, code: string): Parts {
  const numbers = (text.match(/\d+/g) ?? []).map(Number);
  const wheels = datePartsOf(code);
  const given = numbers.length === wheels.length ? wheels : order;
  const parts: Parts = { n: 2000, y: 1, r: 1, s: 0, f: 0, m: 0 };
  for (const [index, part] of given.entries()) parts[part] = numbers[index] ?? parts[part];
  return parts;
}

const write = (part: Part, value: number) => String(value).padStart(part === "n" ? 4 : 2, "0");

export const writeDate = (parts: Parts, code: string) =>
  datePartsOf(code)
    .map((part, index) => (index ? marks[part] : "") + write(part, parts[part]))
    .join("");

/** A field whose date was confirmed as it stood keeps it whole, with the seconds that the wheels do not show. */
export function confirmedDate(parts: Parts, code: string, held: string): string {
  const written = writeDate(parts, code);
  return held && writeDate(readDate(held, code), code) === written ? held : written;
}

/** The wheels as they stand for a date: its month says how many days there are. */
export function wheelsOf(parts: Parts, code: string, { startYear, endYear }: Years) {
  const ranges: Record<Part, [number, number]> = {
    n: [startYear, endYear],
    y: [1, 12],
    r: [1, daysIn(parts)],
    s: [0, 23],
    f: [0, 59],
    m: [0, 59],
  };
  return datePartsOf(code).map((part) => {
    const [first, last] = ranges[part];
    return Array.from({ length: last - first + 1 }, (_, index) => ({
      text: write(part, first + index),
      value: first + index,
    }));
  });
}
