import { measure, wrap, type Mark, type Page } from "./paper";

export interface Column {
  title: string;
  /** Its part of the width, beside those of the others. */
  width: number;
  /** Figures end under one another. */
  right?: true;
  /** Stays on one line, as figures do. */
  whole?: true;
}
type Fact = readonly [label: string, value: string];

/** What stands on a paper, whatever its size. */
export interface Sheet {
  /** Whose paper it is. */
  head: { name: string; lines: string[] };
  title: string;
  facts: Fact[];
  table?: { columns: Column[]; rows: string[][]; sums?: string[] };
  totals: Fact[];
  notes: string[];
}

export interface Format {
  width: number;
  /** Without one the page is as long as it needs to be. */
  height?: number;
  margin: number;
  size: number;
}
/** For a printer, and for a phone, where an A4 page would have letters too small to read. */
export const formats = {
  page: { width: 595, height: 842, margin: 40, size: 9.5 },
  picture: { width: 420, margin: 18, size: 11 },
} as const satisfies Record<string, Format>;

const MM = 72 / 25.4;
const form = (width: number, height: number): Format => ({
  ...{ width: Math.round(width * MM), height: Math.round(height * MM) },
  ...{ margin: 20, size: 9 },
});
/** What a company's bills are printed on, by the number of its setting. */
const billPapers: readonly Format[] = [formats.page, form(241, 140), form(241, 93), form(190, 130)];
export const billPaper = (setting: string) => billPapers[Number(setting)] ?? formats.page;

const LEADING = 1.5;
const PAD = 4;

/** Figures and dates get the room they need to stay whole; words share the rest. */
function widthsOf({ columns, rows, sums = [] }: NonNullable<Sheet["table"]>, inner: number, size: number): number[] {
  const needs = columns.map(({ title, right, whole }, index) => {
    if (!right && !whole) return 0;
    const cells = [title, sums[index] ?? "", ...rows.map((row) => row[index]!)];
    return cells.reduce((most, cell) => Math.max(most, measure(cell, size)), 0) + 0.1;
  });
  const isWord = (index: number) => !needs[index];
  const parts = columns.reduce((sum, { width }, index) => sum + (isWord(index) ? width : 0), 0);
  for (const gap of [3 * PAD, PAD]) {
    const taken = needs.reduce((sum, need) => sum + (need && need + gap), 0);
    if (taken > inner * 0.8) continue;
    return columns.map(({ width }, index) => (isWord(index) ? (width / parts) * (inner - taken) : needs[index]! + gap));
  }
  const all = columns.reduce((sum, { width }) => sum + width, 0);
  return columns.map(({ width }) => (width / all) * inner);
}

/** Sets a sheet on as many pages as it takes. */
export function layOut(sheet: Sheet, { width, height, margin, size }: Format): Page[] {
  const inner = width - 2 * margin;
  const bottom = height ? height - margin - 2 * size : Infinity;
  const pages: Mark[][] = [];
  let marks: Mark[] = [];
  let y = 0;
  const turn = () => {
    marks = [];
    pages.push(marks);
    y = margin;
  };
  turn();
  const step = size * LEADING;

  const line = () => void marks.push({ x: margin, y, line: inner });
  /** Goes on where so much fits. */
  const room = (needed: number, again?: () => void) => {
    if (y + needed <= bottom) return;
    turn();
    again?.();
  };
  function words(text: string, letter: number, more: { bold?: boolean; to?: "middle" } = {}) {
    for (const part of wrap(text, inner, letter)) {
      room(letter * LEADING);
      y += letter * LEADING;
      marks.push({ x: more.to ? width / 2 : margin, y: y - letter * 0.4, text: part, size: letter, ...more });
    }
  }
  /** Two on a line, where both fit. */
  function facts(all: readonly Fact[]) {
    const half = inner / 2;
    let isLeft = true;
    for (const [label, value] of all) {
      const text = `${label}：${value}`;
      const isLong = measure(text, size) > half - PAD;
      if (isLeft || isLong) {
        room(step);
        y += step;
      }
      if (!isLong) marks.push({ x: isLeft ? margin : margin + half, y: y - size * 0.4, text, size });
      else {
        y -= step;
        words(text, size);
      }
      isLeft = isLong || !isLeft;
    }
  }

  words(sheet.head.name, size * 1.5, { bold: true, to: "middle" });
  for (const text of sheet.head.lines) words(text, size, { to: "middle" });
  words(sheet.title, size * 1.25, { bold: true, to: "middle" });
  y += PAD;
  facts(sheet.facts);
  y += PAD;

  if (sheet.table) {
    const { columns, rows, sums } = sheet.table;
    const widths = widthsOf(sheet.table, inner, size);
    const starts = widths.map((_, index) => margin + widths.slice(0, index).reduce((sum, each) => sum + each, 0));
    const row = (cells: readonly string[], bold = false, again?: () => void) => {
      const lines = cells.map((cell, index) => wrap(cell, widths[index]! - PAD, size));
      const needed = Math.max(...lines.map(({ length }) => length)) * step + PAD;
      room(needed, again);
      lines.forEach((parts, index) =>
        parts.forEach((text, at) => {
          const right = columns[index]!.right;
          const x = right ? starts[index]! + widths[index]! - PAD : starts[index]!;
          marks.push({ x, y: y + (at + 1) * step - size * 0.4, text, size, bold, ...(right && { to: "right" }) });
        }),
      );
      y += needed;
    };
    const titles = () => {
      line();
      row(
        columns.map(({ title }) => title),
        true,
      );
      line();
    };
    room(step * 4);
    titles();
    for (const cells of rows) row(cells, false, titles);
    line();
    if (sums) {
      row(sums, true);
      line();
    }
    y += PAD;
  }
  facts(sheet.totals);
  for (const note of sheet.notes) words(note, size);

  const length = height ?? Math.ceil(y + margin);
  return pages.map((page, index) => ({
    width,
    height: length,
    marks:
      pages.length > 1
        ? [
            ...page,
            {
              x: width / 2,
              y: length - margin,
              text: `${index + 1} / ${pages.length}`,
              size: size * 0.9,
              to: "middle",
            },
          ]
        : page,
  }));
}
