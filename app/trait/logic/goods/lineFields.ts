import type { BillLine } from "@contract/bills";
import type { LineField, LineFields } from "@contract/replies/lineFields";

type Value = string | number;
/** What a company adds to the goods lines of one kind of bill, as far as it has come. */
export interface LineFieldsCfg extends Partial<LineFields> {
  /** The company's own fields. */
  dataHas?: number;
  dataList?: LineField[];
}

const isOn = (...flags: (number | undefined)[]) => flags.every((flag) => flag === 1);

/** The fields that lines really show. */
export const shownLineFields = (cfg: LineFieldsCfg) => ({
  sizes: isOn(cfg.lenWHas, cfg.is_lenW) ? (cfg.lenWList ?? []) : [],
  garmentSizes: isOn(cfg.khHas, cfg.is_fz) ? (cfg.khList ?? []) : [],
  own: isOn(cfg.dataHas) ? (cfg.dataList ?? []) : [],
  hasNums1: isOn(cfg.enable_nums1),
});

export const defaultSize = (cfg: LineFieldsCfg, name: string): Value =>
  ((cfg as Record<string, unknown>)[`${name}_def`] as Value | undefined) ?? "";

/** What a new line holds in these fields. */
export function newLineFields(cfg: LineFieldsCfg): Record<string, Value> {
  const { sizes, garmentSizes, own } = shownLineFields(cfg);
  return Object.fromEntries([
    ...sizes.map(({ name }) => [name, defaultSize(cfg, name)]),
    ...garmentSizes.map(({ name }) => [name, ""]),
    ...own.map(({ name, val }) => [name, val ?? ""]),
  ]);
}

/** Gives a line what it lacks of these fields; for a saved line `val` tells what it was saved with. */
export function fillLineFields(cfg: LineFieldsCfg, line: BillLine) {
  const { sizes, garmentSizes, own } = shownLineFields(cfg);
  for (const { name, val } of sizes) line[name] ??= line.classId ? (val ?? "") : defaultSize(cfg, name);
  for (const { name, val } of [...garmentSizes, ...own]) line[name] ??= val ?? "";
}

export const captionOf = ({ fieldCfg }: LineFieldsCfg, name: string, usual: string) =>
  fieldCfg?.find((field) => field.name === name)?.label || usual;
