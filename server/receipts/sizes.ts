import { sumOf } from "../bills/figures";
import type { Db } from "../db/database";
import { lineSettings } from "../goods/lineSettings";
import type { PrintedLine } from "./lines";

/** "12_15" is the red one in large: its colour, and its size. */
const partsOf = ({ attr }: PrintedLine) => attr.split("_");
/** An item that its goods no longer has is nameless, and so is its size. */
const hasSize = (line: PrintedLine) => partsOf(line).length === 2 && line.item !== "";
const fieldOf = (line: PrintedLine) => `attr${partsOf(line)[1]}`;

/** One row is a goods in one colour at one price; other lines stay as they are. */
function rowKey(line: PrintedLine): string {
  if (!hasSize(line)) return `line ${line.id}`;
  const { goods, unit, discountprice, tax_discountprice, discount, batch, product_time } = line;
  const prices = [discountprice, tax_discountprice, discount];
  return JSON.stringify([goods, partsOf(line)[0], unit, ...prices, batch, product_time]);
}

const total = (values: (string | null)[]) => sumOf(values).toFixed();

function merge(lines: PrintedLine[]): PrintedLine {
  const [first] = lines as [PrintedLine];
  if (!hasSize(first)) return first;
  return {
    ...first,
    item: first.item.split("|")[0]!,
    // The barcode of one size is not that of the others.
    code: lines.every(({ code }) => code === first.code) ? first.code : "",
    nums: total(lines.map(({ nums }) => nums)),
    total: total(lines.map((line) => line.total)),
    tax_total: first.tax_total && total(lines.map(({ tax_total }) => tax_total)),
    serial: lines.flatMap(({ serial }) => serial || []).join(","),
  };
}

type Write<Row> = (line: PrintedLine, index: number) => Row;

/** Clothes are sold by the row: a colour, with a column of pieces for each size that the bill holds. */
export function inSizes<Row>(db: Db, lines: PrintedLine[], write: Write<Row>) {
  const rows = new Map<string, PrintedLine[]>();
  for (const line of lines) rows.set(rowKey(line), [...(rows.get(rowKey(line)) ?? []), line]);

  const garments = lineSettings(db).garments.map(({ name, label }) => ({ title: label, field: name }));
  const piecesOf = (same: PrintedLine[]): [string, string][] => {
    if (hasSize(same[0]!)) {
      const fields = [...new Set(same.map(fieldOf))];
      return fields.map((field) => [field, total(same.map((line) => (fieldOf(line) === field ? line.nums : "0")))]);
    }
    const posted = JSON.parse(same[0]!.posted) as Partial<Record<string, string | number>>;
    return garments.map(({ field }) => [field, String(posted[field] ?? "")]);
  };

  const sized = lines.filter(hasSize).toSorted((a, b) => Number(partsOf(a)[1]) - Number(partsOf(b)[1]));
  const sizes = new Map(sized.map((line) => [fieldOf(line), line.item.split("|")[1] ?? ""]));
  return {
    goods: [...rows.values()].map((same, index) => ({
      ...write(merge(same), index),
      ...Object.fromEntries(piecesOf(same)),
    })),
    tHeadArr: [...[...sizes].map(([field, title]) => ({ title, field })), ...garments],
  };
}
