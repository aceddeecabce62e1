import { measure, PAD } from "./paper";

export interface Column {
  title: string;
  /** Words keep room for so many letters, and share in this proportion what is left. */
  width: number;
  /** Figures end under one another. */
  right?: true;
  /** Stays on one line, as figures do. */
  whole?: true;
}

export interface Table {
  /** Tells a paper's tables apart. */
  caption?: string;
  columns: Column[];
  rows: string[][];
  sums?: string[];
}

interface Plan {
  /** Where each column begins, and how wide its texts may be. */
  places: { start: number; room: number }[];
  size: number;
  /** The first column, a name or a number, stands above its row: beside it the others would have no room. */
  isStacked: boolean;
}

const isWord = ({ right, whole }: Column) => !right && !whole;
const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, one) => sum + one, 0);

/** Figures, dates and numbers get the room that they need to stay whole; words share the rest. */
export function planOf({ columns, rows, sums = [] }: Table, inner: number, size: number): Plan {
  const needs = columns.map((column, index) => {
    const cells = [column.title, sums[index] ?? "", ...rows.map((row) => row[index]!)];
    const longest = cells.reduce((most, cell) => Math.max(most, measure(cell, 1)), 0);
    return isWord(column) ? Math.min(longest, column.width) : longest;
  });

  function plan(isStacked: boolean, gap: number, letter = size): Plan | undefined {
    const beside = isStacked ? columns.slice(1) : columns;
    const least = needs.slice(-beside.length).map((need) => need * letter);
    const spare = inner - sumOf(least) - gap * (beside.length - 1);
    if (spare < 0) return undefined;
    const growing = beside.some(isWord)
      ? beside.map((column) => (isWord(column) ? column.width : 0))
      : beside.map(() => 1);
    const rooms = least.map((room, index) => room + (spare * growing[index]!) / sumOf(growing));
    const places = rooms.map((room, index) => ({ start: sumOf(rooms.slice(0, index)) + gap * index, room }));
    return { places: isStacked ? [{ start: 0, room: inner }, ...places] : places, size: letter, isStacked };
  }
  const smaller = (inner - PAD * columns.length) / sumOf(needs.slice(1));
  return (
    plan(false, 3 * PAD) ?? plan(false, PAD) ?? plan(true, 3 * PAD) ?? plan(true, PAD) ?? plan(true, PAD, smaller)!
  );
}
