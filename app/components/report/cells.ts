import type { Replies } from "@contract/replies";

/** What the company uses, and what this user may not see. */
export interface Gates {
  hasTax: boolean;
  hasExpenses: boolean;
  hidesCost: boolean;
  hidesSales: boolean;
}

/** One captioned figure of a row. */
export interface Cell<Row> {
  label: string;
  value: (keyof Row & string) | ((row: Row) => string);
  /** Tax columns, what stands in their place, or shares of expenses. */
  of?: "tax" | "noTax" | "expenses";
  /** The price that it tells, or lets somebody work out. */
  tells?: "cost" | "sale" | "profit";
  /** Left out where the row has none. */
  ifSet?: true;
  /** The figure that matters. */
  strong?: true;
  /** Nothing stands beside it. */
  alone?: true;
  /** Words, not a figure: digits among them stay as they are. */
  words?: true;
  /** They need the whole width. */
  wide?: true;
}

export interface ShownCell {
  label: string;
  value: string;
  strong?: true;
  alone?: true;
  words?: true;
  wide?: true;
}

/** Present, not empty, and not the number 0. */
export const isSet = (value: unknown) => value !== undefined && value !== null && value !== "" && value !== 0;

function isOffered({ of, tells }: Cell<never>, { hasTax, hasExpenses, hidesCost, hidesSales }: Gates) {
  if (hidesCost && (tells === "cost" || tells === "profit")) return false;
  if (hidesSales && (tells === "sale" || tells === "profit")) return false;
  if (of === "tax") return hasTax;
  if (of === "noTax") return !hasTax;
  if (of === "expenses") return hasExpenses;
  return true;
}

/** The figures of a row as this user sees them. */
export function shownCells<Row>(cells: readonly Cell<Row>[], row: Row, gates: Gates): ShownCell[] {
  return cells
    .filter((cell) => isOffered(cell as Cell<never>, gates))
    .map(({ value, ...cell }) => ({ ...cell, value: typeof value === "function" ? value(row) : row[value] }))
    .filter(({ ifSet, value }) => !ifSet || isSet(value))
    .map(({ label, value, strong, alone, words, wide }) => ({
      label,
      value: String(value ?? ""),
      strong,
      alone,
      words,
      wide,
    }));
}

/** One figure of the sums above the rows. */
export interface Summary<Field = string> {
  label: string;
  field: Field;
  /** An amount, with the company's symbol. */
  isMoney?: true;
  /** "0.00" for who may not see what goods cost. */
  tellsCost?: true;
  ifSet?: true;
  /** Its breakdown, told at a tap: the words before each amount. */
  parts?: readonly { text: string; field: Field; isRate?: true }[];
}

type Counted = Extract<keyof Replies, `/${string}/count`>;
/** Which of the sums that one path answers are shown, in this order. */
interface SumsAt<Path extends Counted> {
  path: Path;
  figures: readonly Summary<keyof Replies[Path]>[];
}
export type Sums = { [Path in Counted]: SumsAt<Path> }[Counted];
export const sumsAt = <Path extends Counted>(path: Path, figures: SumsAt<Path>["figures"]): SumsAt<Path> => ({
  path,
  figures,
});

interface ShownSummary {
  label: string;
  value: string;
  sym: string;
  /** Text of the breakdown, where this user may see one. */
  breakdown?: string;
}

export function shownSummary(
  summary: readonly Summary[],
  /** Until they have come there is no figure. */
  told: object | undefined,
  gates: Gates,
  sym: string,
): ShownSummary[] {
  const totals: Partial<Record<string, unknown>> = { ...told };
  return summary
    .filter(({ ifSet, field }) => !ifSet || isSet(totals[field]))
    .map(({ label, field, isMoney, tellsCost, parts }) => ({
      label,
      value: tellsCost && gates.hidesCost ? "0.00" : String(totals[field] ?? ""),
      sym: isMoney ? sym : "",
      breakdown:
        told && gates.hasExpenses && !gates.hidesCost && parts
          ? parts.map((part) => `${part.text}${part.isRate ? "" : sym}${String(totals[part.field] ?? "")}`).join("\r\n")
          : undefined,
    }));
}
