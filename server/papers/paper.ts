/** A mark on a page, in points from its top left corner: a text whose line stands at `y`, or a thin line. */
export type Mark =
  | { x: number; y: number; text: string; size: number; bold?: boolean; to?: "right" | "middle" }
  | { x: number; y: number; line: number };

export interface Page {
  width: number;
  height: number;
  marks: Mark[];
}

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

/** The text in lines that are no wider than the room. */
export function wrap(text: string, room: number, size: number): string[] {
  const lines = [""];
  let used = 0;
  for (const character of text) {
    const width = widthOf(character) * size;
    if (character === "\n" || (used && used + width > room)) {
      lines.push("");
      used = 0;
    }
    if (character < " ") continue;
    lines[lines.length - 1] += character;
    used += width;
  }
  return lines;
}
