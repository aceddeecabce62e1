import type { UnitEntry } from "@contract/replies/goods";
import { accDiv, accMul, accSub, decimal, getDigit } from "../../accCalc";
import { decimalNo, decimalPrice } from "./sysCfg";

type Id = number | string;
interface UnitInfo {
  name?: string;
}
type Units = readonly UnitEntry[] | null | undefined;
type Base = UnitInfo | null | undefined;
/** Goods and lines of bills carry their units alike. */
export interface WithUnits {
  unitinfo?: UnitInfo | null;
  multi_unit_info?: readonly UnitEntry[] | null;
}
/** Decides the places of the answer. */
type Mode = "nums" | "price";

const findUnit = (units: Units, id: Id) => units?.find((unit) => unit.id == id);

/** How many base units the given and the largest unit hold; undefined where nothing can be converted. */
function sizesOf(units: Units, id: Id) {
  const unit = findUnit(units, id);
  const own = getDigit(unit?.nums);
  const largest = getDigit(units?.at(-1)?.nums);
  return own && largest && Number(unit?.is_new) !== 1 ? { own, largest } : undefined;
}

const toPlaces = (value: number, mode: Mode) => (mode === "nums" ? decimalNo(value) : decimalPrice(value));

/** A quantity counted in the largest unit. */
export function calcLgVal(nums: Id, unit: Id, units: Units, mode: Mode = "nums"): Id {
  const sizes = sizesOf(units, unit);
  return sizes ? toPlaces(accDiv(accMul(nums, sizes.own), sizes.largest), mode) : nums;
}

/** A quantity in the largest unit, counted in the given one. */
export function calcSmVal(nums: Id, unit: Id, units: Units, mode: Mode = "nums"): Id {
  const sizes = sizesOf(units, unit);
  return sizes ? toPlaces(accDiv(accMul(nums, sizes.largest), sizes.own), mode) : nums;
}

/** What cannot be converted is told as it was counted. */
function plainText(nums: Id, id: Id, unitinfo: Base, units: Units) {
  return `${nums}${findUnit(units, id)?.name ?? unitinfo?.name ?? ""}`;
}

/** The units from the largest down; a gap in the chain counts single pieces. */
function chainOf(units: readonly UnitEntry[]) {
  const largest = units.at(-1)!;
  const below = Array.from({ length: getDigit(largest.index) }, (_, index) =>
    units.find((unit) => unit.index == index),
  );
  return [largest, ...below.reverse()].map((unit) => ({ size: getDigit(unit?.nums) || 1, name: unit?.nameOr ?? "" }));
}

/** "1 箱 / 5 个": a quantity split over the units, largest first. */
export function calcLgNums(nums: Id, unit: Id, unitinfo: Base, units: Units): string {
  const sizes = sizesOf(units, unit);
  if (!sizes || !units) return plainText(nums, unit, unitinfo, units);
  const pieces = accMul(nums, sizes.own);
  let rest = Math.abs(pieces);
  const parts: string[] = [];
  for (const { size, name } of chainOf(units)) {
    const count = decimal(accDiv(rest, size), 0);
    if (count > 0) parts.push(`${count} ${name}`);
    rest = accSub(rest, accMul(count, size));
  }
  return (pieces < 0 && parts.length ? "-" : "") + parts.join(" / ");
}

/** "105个": a quantity in base units. */
export function calcSmNums(nums: Id, unit: Id, unitinfo: Base, units: Units): string {
  const sizes = sizesOf(units, unit);
  return sizes ? `${accMul(nums, sizes.own)}${unitinfo?.name ?? ""}` : plainText(nums, unit, unitinfo, units);
}

export const calcAssistNums = (nums: Id, unit: Id, unitinfo: Base, units: Units) => ({
  lg: calcLgNums(nums, unit, unitinfo, units),
  sm: calcSmNums(nums, unit, unitinfo, units),
  lgVal: calcLgVal(nums, unit, units),
});

export const calcAssistNumsQuick = (nums: Id, unit: Id, { unitinfo, multi_unit_info }: WithUnits) =>
  calcAssistNums(nums, unit, unitinfo, multi_unit_info);

/** The quantity in the given unit for one that was typed in the largest. */
export const calcAssistFNumsQuick = (nums: Id, unit: Id, { multi_unit_info }: WithUnits) =>
  calcSmVal(nums, unit, multi_unit_info);
