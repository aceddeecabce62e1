/** Chinese characters, full-width forms and their punctuation take two columns on paper. */
const wide = /[\u4E00-\u9FFF\u3000-\u303F\uFF01-\uFF5E\uFFE0-\uFFEF\u3400-\u4DBF\uF900-\uFAFF]/;

export const columnsOf = (unit: string) => (wide.test(unit) ? 2 : 1);

/** Columns of a text, counted by UTF-16 units. */
export const displayWidth = (text: string) => text.split("").reduce((sum, unit) => sum + columnsOf(unit), 0);

/** Columns up to the end of a text that begins a line: a wide character that its end would cut goes on below. */
const wrappedWidth = (text: string, width: number) =>
  text.split("").reduce((used, unit) => {
    const columns = columnsOf(unit);
    return used + columns + ((used % width) + columns > width ? 1 : 0);
  }, 0);

/** Stands for a cell of three columns, whatever its column would take. */
export const NARROW = "=-=";

interface Row {
  /** How the cells share the line. */
  weights: readonly number[];
  /** The first cell has a line of its own even where it would fit. */
  breaks?: boolean;
  /** Cells stand exactly below those of other rows: also after an empty cell, and after a name that fills its column. */
  aligned?: boolean;
}

const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0);

/** The columns that a line of so many has for each weight. */
export const columnWidths = (weights: readonly number[], width: number) =>
  weights.map((weight) => Math.trunc((width * weight) / sum(weights)));

/** A cell as it stands in its row: its text, and the spaces after it. */
interface Cell {
  text: string;
  used: number;
  gap: number;
}

/**
 * The printer breaks a row wherever its line ends. So that no figure is broken, the cells before it first give up their
 * spare spaces; where that is not enough, it goes to the line below as a whole.
 */
function keepWhole(cells: readonly Cell[], width: number, starts: readonly number[]) {
  const end = (index: number) => sum(cells.slice(0, index).map(({ used, gap }) => used + gap));
  cells.forEach(({ used }, index) => {
    const begin = index && end(index);
    const line = begin - (begin % width);
    let over = begin + used - line - width;
    if (!index || used > width || over <= 0) return;
    const before = cells.slice(0, index).map((cell, at) => {
      const after = end(at) + cell.used;
      const spare = after > line ? cell.gap - 1 : after + cell.gap - line;
      return { cell, spare: Math.max(spare, 0) };
    });
    const last = cells[index - 1]!;
    if (sum(before.map(({ spare }) => spare)) < over) {
      last.gap += line + width - begin + Math.min(starts[index]!, width - used);
      return;
    }
    for (const { cell, spare } of before.toReversed()) {
      const given = Math.min(spare, over);
      cell.gap -= given;
      over -= given;
    }
  });
}

/** One text of cells in columns. It may be longer than a line: the printer wraps it, and the columns reckon with that. */
function row(cells: readonly string[], width: number, { weights, breaks, aligned }: Row): string {
  const columns = columnWidths(weights, width);
  const gap = (used: number, index: number) => {
    const column = columns[index]!;
    const rest = column - used;
    const isTooLong = aligned ? rest <= 0 : rest < 0;
    if (index === 0 && (isTooLong || breaks)) return ((width - (used % width)) % width) + column;
    if (aligned && !used) return column;
    // A name that fills its column must not run into the quantity.
    return rest <= 0 || (index && !used) ? 1 : rest;
  };
  const placed = cells.map((text, index): Cell => {
    if (index && text === NARROW) return { text: "", used: 0, gap: 3 };
    const used = index ? displayWidth(text) : wrappedWidth(text, width);
    return { text, used, gap: gap(used, index) };
  });
  keepWhole(
    placed,
    width,
    columns.map((_, index) => sum(columns.slice(0, index))),
  );
  return placed.map(({ text, gap: spaces }) => text + " ".repeat(spaces)).join("");
}

type Builder = (cells: readonly string[], width?: number) => string;

/** Four cells. */
export const inlinetitleSmall: Builder = (cells, width = 32) => row(cells, width, { weights: [10, 7, 7, 7] });
/** Five cells. */
export const inlinetitle: Builder = (cells, width = 32) => row(cells, width, { weights: [8, 5, 5, 7, 7] });
/** Five cells. */
export const inlinetitleMid: Builder = (cells, width = 32) => row(cells, width, { weights: [8, 5, 7, 5, 7] });
/** Six cells. */
export const inlinetitleLarge: Builder = (cells, width = 32) =>
  row(cells, width, { weights: width === 32 ? [7, 5, 6, 5, 6, 6] : [8, 5, 7, 5, 7, 7] });
/** Seven cells. */
export const inlinetitleLLarge: Builder = (cells, width = 32) =>
  row(cells, width, {
    weights: [8, 5, 5, 7, 5, 7, 7],
    breaks: width === 32 && cells.slice(2).filter(Boolean).length >= 4,
  });

/** As many cells as weights. */
export const inlinetitleByArr = (cells: readonly string[], weights: readonly number[], width = 32) =>
  row(cells, width, { weights, breaks: width === 32 && cells.length >= 6, aligned: true });

/** Left and right on one line; what does not fit goes on to the end of the next. */
export const inline = (left: string, right: string, width = 32) =>
  left + " ".repeat(width - ((displayWidth(left) + displayWidth(right)) % width) - 1) + right;

/** Words two spaces apart, on as many lines as they need. Only one that is wider than a line is broken, by the printer. */
export function wordLines(words: readonly string[], width = 32): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of words) {
    const longer = line ? `${line}  ${word}` : word;
    if (line && displayWidth(longer) > width) {
      lines.push(line);
      line = word;
    } else line = longer;
  }
  return line ? [...lines, line] : lines;
}

export const fillLine = (width = 32, fill = "-") => fill[0]!.repeat(width);

export function fillAround(text: string, width = 32, fill = "-"): string {
  const room = width - displayWidth(text);
  if (room <= 0) return text;
  const left = Math.round(room / 2);
  return fill[0]!.repeat(left) + text + fill[0]!.repeat(room - left);
}

/** Lines of a label's text, `top` in dots; true when it fits on one. */
export function chunkStr(
  text: string,
  size: number,
  width: number,
  top: number,
): true | { str: string; top: number }[] {
  const scale = Math.trunc(size);
  const limit = Math.trunc((width / 72) * 25.4);
  const advance = (unit: string) => columnsOf(unit) * scale + 1;
  const units = String(text).split("");
  if (sum(units.map(advance)) <= limit) return true;
  const lines: string[] = [];
  let line = "";
  let used = 0;
  for (const unit of units) {
    line += unit;
    used += advance(unit);
    if (used + advance(unit) < limit) continue;
    lines.push(line);
    line = "";
    used = 0;
  }
  if (line) lines.push(line);
  return lines.map((str, index) => ({ str, top: Number(top) + index * 36 * scale }));
}
