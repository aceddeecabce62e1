/** Chinese characters, full-width forms and their punctuation take two columns on paper. */
const wide = /[\u4E00-\u9FFF\u3000-\u303F\uFF01-\uFF5E\uFFE0-\uFFEF\u3400-\u4DBF\uF900-\uFAFF]/;

export const columnsOf = (unit: string) => (wide.test(unit) ? 2 : 1);

/** Columns of a text, counted by UTF-16 units. */
export const displayWidth = (text: string) => text.split("").reduce((sum, unit) => sum + columnsOf(unit), 0);

/** Stands for a cell of three columns, whatever its column would take. */
export const NARROW = "=-=";

interface Row {
  /** How the cells share the line. */
  weights: readonly number[];
  /** The first cell has a line of its own even where it would fit. */
  breaks?: boolean;
  /** An empty cell takes one space unless it keeps its column. */
  keepsEmpty?: boolean;
}

const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0);

/** One text of cells in columns. It may be longer than a line: the printer wraps it, and the columns reckon with that. */
function row(cells: readonly string[], width: number, { weights, breaks, keepsEmpty }: Row): string {
  const gap = (cell: string, index: number) => {
    const column = Math.trunc((width * weights[index]!) / sum(weights));
    const used = displayWidth(cell);
    const rest = column - used;
    if (index === 0) return rest < 0 || breaks ? ((width - (used % width)) % width) + column : rest;
    if (keepsEmpty && !used) return column;
    return rest <= 0 || !used ? 1 : rest;
  };
  return cells.map((cell, index) => (index && cell === NARROW ? "   " : cell + " ".repeat(gap(cell, index)))).join("");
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
  row(cells, width, { weights, breaks: width === 32 && cells.length >= 6, keepsEmpty: true });

/** Left and right on one line; what does not fit goes on to the end of the next. */
export const inline = (left: string, right: string, width = 32) =>
  left + " ".repeat(width - ((displayWidth(left) + displayWidth(right)) % width) - 1) + right;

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
    [line, used] = ["", 0];
  }
  if (line) lines.push(line);
  return lines.map((str, index) => ({ str, top: Number(top) + index * 36 * scale }));
}
