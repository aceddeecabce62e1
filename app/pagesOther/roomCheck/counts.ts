import type { CountedCode } from "@contract/replies/counts";
import { add, exact, sub } from "@contract/decimal";
import {
  changedNums1,
  counted,
  isCounted,
  rowFigures,
  type BatchEntry,
  type BatchRow,
  type CountUnit,
  type SerialEntry,
  type StocktakeLine,
  type StocktakeRow,
} from "@contract/stocktake";

type Id = string | number;
type Amount = string | number;

const same = (a: unknown, b: unknown) => String(a ?? "") === String(b ?? "");
export const ticked = <Row extends { checked?: string }>(rows: readonly Row[]) =>
  rows.filter(({ checked }) => checked === "true");

/** Counts one unit, or the goods as a whole where it has only one. */
export function countIn(line: StocktakeLine, sjNums: Amount, unit?: CountUnit): StocktakeLine {
  if (!unit) return counted({ ...line, sjNums });
  const units = line.multi_unit_info.map((of) => (same(of.id, unit.id) ? { ...of, sjNums } : of));
  return counted({ ...line, multi_unit_info: units });
}

/** Serial numbers are single pieces: nothing of the line is counted in larger units. */
export function setPieces(line: StocktakeLine, pieces: number): StocktakeLine {
  const units = line.multi_unit_info.map((unit) => ({ ...unit, sjNums: unit.isBase ? pieces : 0 }));
  return counted({ ...line, sjNums: pieces, multi_unit_info: units });
}

/** Whether two lists hold the same serial numbers, in whatever order. */
export function isSameList(codes: readonly string[], others: readonly string[]): boolean {
  const known = new Set(others);
  return codes.length === others.length && codes.every((code) => known.has(code));
}

/** One more of what was scanned. The first scan starts the count of its unit anew. */
export function countCode(known: StocktakeLine | undefined, { data, mIndex, toEdit }: CountedCode, isFirst: boolean) {
  let line: StocktakeLine = { ...(known ?? data), checked: "true" };
  if (toEdit === 1) return counted(line); // by its batches or serial numbers
  const units = line.multi_unit_info;
  if (isFirst && !known) {
    line = { ...line, sjNums: 0, multi_unit_info: units.map((unit) => ({ ...unit, sjNums: 0 })) };
  } else if (isFirst && units.length) line = countIn(line, 0, units[mIndex]);
  const unit = line.multi_unit_info[mIndex];
  return countIn(line, add(unit ? unit.sjNums : line.sjNums, 1), unit);
}

const secondOf = ({ isEnableNums1, nums1, sjNums1 }: BatchRow) =>
  changedNums1({ isEnableNums1, sjNums1, sjNums1Or: nums1 });
/** How much more of the second quantity the ticked batches have than the books say. */
export const moreSecond = (rows: readonly BatchRow[]): number =>
  ticked(rows).reduce((sum, row) => {
    const { nums1 } = secondOf(row);
    return nums1 === undefined ? sum : add(sum, sub(nums1, row.nums1));
  }, 0);

/** The line's count in that unit: its book quantity, changed by what the ticked batches have more or less. */
export const sumBatches = (book: Amount, rows: readonly BatchRow[]): number =>
  ticked(rows)
    .reduce((sum, { sjNums, zmNums }) => (isCounted(sjNums) ? sum.plus(sub(sjNums, zmNums)) : sum), exact(book))
    .toNumber();

interface BatchResult extends BatchRow {
  total: number;
}
/** A batch that was counted in several units is one row, in base units. */
function batchResults(entries: readonly BatchEntry[]): BatchResult[] {
  const results: BatchResult[] = [];
  for (const { unitNums, checkedList } of entries) {
    for (const row of ticked(checkedList)) {
      const difference = isCounted(row.sjNums)
        ? exact(row.sjNums).minus(exact(row.sjNumsOr)).times(exact(unitNums))
        : 0;
      const known = results.find(
        ({ batch, product_time_str }) => batch === row.batch && same(product_time_str, row.product_time_str),
      );
      if (known) {
        known.total = add(known.total, exact(difference).toNumber());
        if (secondOf(row).nums1 !== undefined) known.sjNums1 = row.sjNums1;
      } else results.push({ ...row, total: add(row.zmNumsTotal, exact(difference).toNumber()) });
    }
  }
  return results;
}

export interface Entries {
  batches: readonly BatchEntry[];
  serials: readonly SerialEntry[];
}

/** A line that was ticked, unticked or counted in the chooser. */
export interface ChosenLine {
  line: StocktakeLine;
  /** If it was counted there by batch or serial number. */
  entries?: Entries;
  /** As the count had it then. */
  before?: StocktakeLine;
}
/** What still holds of it: a line that the count itself has changed since is as it is there. */
export function stillChosen(chosen: readonly ChosenLine[], lines: readonly StocktakeLine[]): ChosenLine[] {
  const now = new Map(lines.map((line) => [line.mid, line]));
  return chosen.filter(({ line, before }) => JSON.stringify(now.get(line.mid)) === JSON.stringify(before));
}

/** What the bill posts: one row a goods, for goods with batches one a counted batch. */
export function tabOf(lines: readonly StocktakeLine[], { batches, serials }: Entries, warehouse: Id): StocktakeRow[] {
  return lines.flatMap((line): StocktakeRow[] => {
    const { mid, a_nod, id, name, spec, location, quality_day, data, brandinfo, unitinfo, multi_unit_info } = line;
    const row: StocktakeRow = {
      warehouse,
      mid,
      attr: a_nod || "-1",
      goods: id,
      name,
      spec,
      location,
      quality_day: quality_day || "",
      data: data || "",
      brandName: brandinfo?.name ?? "",
      unit: multi_unit_info.at(-1)?.id ?? unitinfo?.id ?? 0,
      batch: "",
      product_time_str: "",
      empty_batch: 1,
      serial: "",
      is_package: 0,
      price: 0,
      discountprice: 0,
      total: 0,
      discount: 100,
      ...rowFigures(line),
    };
    if (Number(line.isSerial) === 1) {
      const codes = serials.find((entry) => same(entry.mid, mid))?.checkedList ?? [];
      return [{ ...row, serial: codes.join(","), nums: codes.length, pl_nums: 0, isSerial: 1 }];
    }
    if (Number(line.isBatch) !== 1) return [{ ...row, ...changedNums1(line) }];
    return batchResults(batches.filter((entry) => same(entry.mid, mid))).map((batch) => ({
      ...row,
      batch: batch.batch,
      product_time_str: batch.product_time_str ?? "",
      empty_batch: 0,
      nums: batch.total,
      pl_nums: sub(batch.total, batch.nums),
      ...secondOf(batch),
    }));
  });
}

/** Further codes within this time are echoes of the first. */
const WINDOW = 100;
export interface QuickCode {
  code: string;
  nums: number;
  isDanger: boolean;
}
/** Codes of a quick count, as they arrive. */
export function quickCounter() {
  let last = -Infinity;
  return (codes: readonly QuickCode[], code: string, at: number): QuickCode[] => {
    const isEcho = at - last <= WINDOW;
    last = at;
    if (isEcho) return [...codes];
    if (!codes.some((entry) => entry.code === code)) return [...codes, { code, nums: 1, isDanger: false }];
    return codes.map((entry) => (entry.code === code ? { ...entry, nums: add(entry.nums, 1) } : entry));
  };
}
