/*
 * Turns a sheet into pages of marks, the texts and lines that are drawn later. layOut goes down
 * the sheet once, from head and title to totals and notes, and its inner functions share y, the
 * lower edge of what is set, and marks, the page being filled. Before a new line of text, room is
 * asked whether it fits and may begin a new page, so places must be worked out after that call and
 * not before.
 */
import { planOf, type Table } from "./columns";
import { measure, PAD, wrap, type Mark, type Page } from "./paper";

type Fact = readonly [label: string, value: string];

/** What stands on a paper, whatever its size. */
export interface Sheet {
  /** Whose paper it is. */
  head: { name: string; lines: string[] };
  title: string;
  facts: Fact[];
  tables: Table[];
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

/**
 * Points to a millimetre: 241 mm come to 683 points.
 */
const MM = 72 / 25.4;
const form = (width: number, height: number): Format => ({
  width: Math.round(width * MM),
  height: Math.round(height * MM),
  margin: 20,
  size: 9,
});
/** What a company's bills are printed on, by the number of its setting. */
const billPapers: readonly Format[] = [formats.page, form(241, 140), form(241, 93), form(190, 130)];
export const billPaper = (setting: string) => billPapers[Number(setting)] ?? formats.page;

const LEADING = 1.5;

/** Sets a sheet on as many pages as it takes. */
export function layOut(sheet: Sheet, { width, height, margin, size }: Format): Page[] {
  const inner = width - 2 * margin;
  // Keeps two letters' height free above the margin, for the page number: on A4 842 - 40 - 19 =
  // 783.
  const bottom = height ? height - margin - 2 * size : Infinity;
  const pages: Mark[][] = [];
  let marks: Mark[] = [];
  let y = 0;
  // The new array is in pages before it is filled, so what is pushed to marks later lands on that
  // page.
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
      // On A4 half is 257.5, so a fact of up to 253.5 points shares its line.
      const isLong = measure(text, size) > half - PAD;
      if (isLeft || isLong) {
        room(step);
        y += step;
      }
      if (!isLong) marks.push({ x: isLeft ? margin : margin + half, y: y - size * 0.4, text, size });
      else {
        // words moves down by itself, so the step taken above is given back.
        y -= step;
        words(text, size);
      }
      isLeft = isLong || !isLeft;
    }
  }

  if (sheet.head.name) words(sheet.head.name, size * 1.5, { bold: true, to: "middle" });
  for (const text of sheet.head.lines) words(text, size, { to: "middle" });
  words(sheet.title, size * 1.25, { bold: true, to: "middle" });
  y += PAD;
  facts(sheet.facts);
  y += PAD;

  for (const table of sheet.tables) {
    const { caption, columns, rows, sums } = table;
    const { places, size: letter, isStacked } = planOf(table, inner, size);
    const high = letter * LEADING;
    /** Some columns of a row, side by side. */
    const band = (cells: readonly string[], from: number, bold: boolean, again?: () => void) => {
      const texts = cells.map((cell, index) => {
        const { right, whole } = columns[index + from]!;
        return right || whole ? [cell] : wrap(cell, places[index + from]!.room, letter);
      });
      const most = Math.max(...texts.map(({ length }) => length));
      // A short row stays together, a long remark goes on over the page.
      room(Math.min(most, 4) * high + PAD, again);
      for (let at = 0; at < most; at++) {
        // A cell of more than four lines may turn the page here, and the titles are set again
        // above its rest.
        room(high, again);
        texts.forEach((parts, index) => {
          const text = parts[at];
          const { start, room: width } = places[index + from]!;
          // A stacked first column begins at the left even if it holds figures, as it has the
          // whole width.
          const isRight = columns[index + from]!.right && !(isStacked && !(index + from));
          const x = margin + start + (isRight ? width : 0);
          if (text)
            marks.push({ x, y: y + high - letter * 0.4, text, size: letter, bold, ...(isRight && { to: "right" }) });
        });
        y += high;
      }
    };
    const row = (cells: readonly string[], bold = false, again?: () => void) => {
      // Keeps the name above a row on the same page as the first line below it.
      if (isStacked) room(2 * high + PAD, again);
      if (isStacked && cells[0]) band(cells.slice(0, 1), 0, bold, again);
      band(cells.slice(isStacked ? 1 : 0), isStacked ? 1 : 0, bold, again);
      y += PAD;
    };
    // The row of titles gets no again: a turn within it would otherwise call titles from titles.
    const titles = () => {
      line();
      row(
        columns.map(({ title }) => title),
        true,
      );
      line();
    };
    if (caption) words(caption, size, { bold: true });
    // Asks for four lines at once, so that titles don't begin at the very foot of a page.
    room(step * 4);
    titles();
    for (const cells of rows) row(cells, false, titles);
    line();
    if (sums) {
      // Stacked, the word for the sums would stand alone above them: ["合计", "", "9"] becomes ["",
      // "合计", "9"], and the empty first cell takes no line.
      row(isStacked && !sums[1] ? ["", sums[0]!, ...sums.slice(2)] : sums, true);
      line();
    }
    y += PAD;
  }
  facts(sheet.totals);
  for (const note of sheet.notes) words(note, size);

  const length = height ?? Math.ceil(y + margin);
  // Only now is the number of pages known, so the numbers are added at the end; a single page gets
  // none.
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
