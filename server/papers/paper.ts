/** A mark on a page, in points from its top left corner: a text whose line stands at `y`, or a thin line. */
export type Mark =
  | { x: number; y: number; text: string; size: number; bold?: boolean; to?: "right" | "middle" }
  | { x: number; y: number; line: number };

export interface Page {
  width: number;
  height: number;
  marks: Mark[];
}

/** Between things that stand beside each other. */
export const PAD = 4;

// Figures and Latin letters go in Helvetica, which every reader has: a reader's Chinese font may lack them.
const WIDTHS = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556, 556, 556,
  556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278, 500, 667, 556, 833,
  722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556,
  556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334,
  260, 334, 584,
];
const widthOf = (character: string) => (WIDTHS[character.codePointAt(0)! - 32] ?? 1000) / 1000;
export const measure = (text: string, size: number) =>
  [...text].reduce((sum, character) => sum + widthOf(character), 0) * size;

/** What stays together: a figure, a date or a word with the marks around it, so that no line begins with a comma. */
const PIECES = /[（【《「『“‘￥]*(?:[!-~]+|[^])[，。、；：！？）】》」』”’…％]*/gu;

/** The text in lines that are no wider than the room. Only a piece that fits on no line is broken. */
export function wrap(text: string, room: number, size: number): string[] {
  return text.split("\n").flatMap((paragraph) => {
    const lines = [""];
    let used = 0;
    const add = (piece: string) => {
      const width = measure(piece, size);
      if (used && used + width > room) {
        lines.push("");
        used = 0;
        if (piece === " ") return;
      }
      lines[lines.length - 1] += piece;
      used += width;
    };
    for (const piece of paragraph.replace(/\p{Cc}/gu, "").match(PIECES) ?? []) {
      if (measure(piece, size) > room) [...piece].forEach(add);
      else add(piece);
    }
    return lines;
  });
}
