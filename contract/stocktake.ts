import { exact, sub } from "./decimal";

type Id = string | number;
type Amount = string | number;

/** One of a goods' units, with what was counted in it. */
export interface CountUnit {
  id: Id;
  /** Beside the field. */
  name: string;
  nameOr: string;
  /** How many base units it holds. */
  nums: Amount;
  sjNums: Amount;
  sjNumsOr: Amount;
  isBase: 0 | 1;
}

/** One goods, or one of its items, in a count. `zm` stands for the books, `sj` for the shelf, `yk` for the difference. */
export interface StocktakeLine {
  /** The same for one goods and item everywhere. */
  mid: string;
  id: Id;
  a_nod: string;
  a_name: string;
  name: string;
  number: string;
  spec: string;
  location: string;
  img: string;
  imgBig?: string;
  imgArr?: string[];
  brandinfo: { name: string } | null;
  quality_day: Id;
  unitinfo: { id: Id; name: string } | null;
  /** The largest first, the base unit last; empty while the goods has only one. */
  multi_unit_info: CountUnit[];
  zmNums: Amount;
  zmNumsStr: string;
  /** In base units. */
  sjNums: Amount;
  sjNumsOr: Amount;
  sjNumsStr: string;
  sjNums1: Amount;
  sjNums1Or: Amount;
  isEnableNums1: Id;
  ykType: "py" | "pk" | "wyk";
  ykStr: string;
  checked: "true" | "false";
  isBatch: Id;
  isSerial: Id;
  data: string;
  /** When the server read the book quantity. */
  seen: string;
}

/** What was counted of a line's batches in one of its units. */
export interface BatchEntry {
  theId: string;
  mid: string;
  unitId: Id;
  unitNums: Amount;
  zmNums: Amount;
  sjNums: Amount;
  sjNums1?: Amount;
  checkedNums: number;
  checkedList: BatchRow[];
}
export interface BatchRow {
  id: string;
  batch: string;
  product_time_str?: string;
  zmNums: Amount;
  sjNumsOr: Amount;
  sjNums: Amount;
  zmNumsTotal: Amount;
  nums: Amount;
  nums1?: Amount;
  sjNums1?: Amount;
  isEnableNums1?: Id;
  checked?: "true" | "false";
}
export interface SerialEntry {
  theId: string;
  mid: string;
  unitId: Id;
  zmNums: Amount;
  sjNums: number;
  checkedNums: number;
  checkedList: string[];
  /** When the books' list was read. */
  seen?: string;
}

/** A row as the count posts it. */
export interface StocktakeRow {
  warehouse: Id;
  mid: string;
  attr: Id;
  goods: Id;
  unit: Id;
  batch: string;
  product_time_str: string;
  empty_batch: 0 | 1;
  /** Codes joined by ",". */
  serial: string;
  /** What was counted, and how much that is more or less than the books say; in base units. */
  nums: Amount;
  /** Only where it was changed. */
  nums1?: Amount;
  pl_nums: Amount;
  isSerial?: 1;
  data?: string;
  [field: string]: unknown;
}

/** An emptied field is no zero: it says nothing about the shelf. */
export const isCounted = (value: unknown) => value !== "" && value !== null && Number.isFinite(Number(value));

type Unit = Pick<CountUnit, "nums" | "nameOr">;

/** "2 箱 / 0 盒 / 1 个": from the first unit on, down to the last one that is needed. */
export function inUnits(units: readonly Unit[], amount: Amount): string {
  let rest = exact(amount);
  const parts: string[] = [];
  for (const { nums, nameOr } of units) {
    const count = rest.div(nums).round(0, 0);
    parts.push(`${count.toFixed()} ${nameOr}`);
    rest = rest.minus(count.times(nums));
    if (rest.eq(0)) break;
  }
  return parts.join(" / ");
}

const withUnit = (amount: Amount, { unitinfo }: StocktakeLine) =>
  [amount, unitinfo?.name].filter((part) => part !== undefined && part !== "").join(" ");

/** How much more or less lies there than the books say, in words. */
function differenceOf(line: StocktakeLine): Pick<StocktakeLine, "ykType" | "ykStr"> {
  const { sjNums, sjNumsOr, multi_unit_info: units } = line;
  const difference = isCounted(sjNums) ? exact(sjNums).minus(exact(sjNumsOr)) : exact(0);
  if (difference.eq(0)) return { ykType: "wyk", ykStr: "无盈亏" };
  const size = difference.abs().toNumber();
  const first = units.findIndex(({ nums }) => exact(nums).lte(size));
  const text = units.length ? inUnits(units.slice(first), size) : withUnit(size, line);
  return difference.gt(0) ? { ykType: "py", ykStr: text } : { ykType: "pk", ykStr: `-(${text})` };
}

function countedText(line: StocktakeLine): string {
  const { sjNums, multi_unit_info: units } = line;
  if (!isCounted(sjNums)) return "";
  if (!units.length) return withUnit(sjNums, line);
  const text = inUnits(units, exact(sjNums).abs().toFixed());
  return exact(sjNums).lt(0) ? `-(${text})` : text;
}

/** With several units their counts decide. */
function countOf({ sjNums, multi_unit_info: units }: StocktakeLine): StocktakeLine["sjNums"] {
  if (!units.length) return sjNums;
  if (!units.some((unit) => isCounted(unit.sjNums))) return "";
  return units.reduce((total, unit) => total.plus(exact(unit.nums).times(exact(unit.sjNums))), exact(0)).toNumber();
}

/** All that follows from what was counted. */
export function counted(line: StocktakeLine): StocktakeLine {
  const whole = { ...line, sjNums: countOf(line) };
  return { ...whole, ...differenceOf(whole), sjNumsStr: countedText(whole) };
}

/** The row agrees with the words on the line: what was not counted changes nothing. */
export const rowFigures = ({ sjNums, sjNumsOr }: Pick<StocktakeLine, "sjNums" | "sjNumsOr">) =>
  isCounted(sjNums) ? { nums: sjNums, pl_nums: sub(sjNums, sjNumsOr) } : { nums: sjNumsOr, pl_nums: 0 };

type SecondCount = Partial<Pick<StocktakeLine, "isEnableNums1" | "sjNums1" | "sjNums1Or">>;

/** An untouched second quantity is not posted: it would put back what others have changed since. */
export const changedNums1 = ({ isEnableNums1, sjNums1, sjNums1Or = "" }: SecondCount): { nums1?: Amount } =>
  Number(isEnableNums1) === 1 && sjNums1 !== undefined && isCounted(sjNums1) && !exact(sjNums1).eq(exact(sjNums1Or))
    ? { nums1: sjNums1 }
    : {};
