/**
 * Turns the text of a print job back into labels whose marks are measured in dots. Each line of
 * the job names a command; argumentsOf splits what follows into values, and the table in
 * readLabels carries it out. Drawing commands add to the current marks, SIZE and CLS replace what
 * is current, and PRINT puts both into a label. An unknown command or values that cannot be split
 * throw, so the caller gets the whole job or nothing.
 */
export type LabelMark =
  | { type: "text"; x: number; y: number; scale: readonly [number, number]; text: string }
  | { type: "barcode"; x: number; y: number; height: number; narrow: number; hasText: boolean; text: string }
  | { type: "bar"; x: number; y: number; width: number; height: number }
  | { type: "box"; x: number; y: number; width: number; height: number; line: number };

/** A printed label, measured in dots. */
export interface Label {
  width: number;
  height: number;
  marks: LabelMark[];
  copies: number;
}

export const DOTS_A_MM = 8;
/**
 * Sticky, so each match has to start where the last one ended and nothing is skipped. Within
 * quotes \["] stands for one quote sign.
 */
const values = /\s*(?:"((?:\\\["\]|[^"])*)"|([^",]*))\s*(?:,|$)/y;

function argumentsOf(text: string): string[] {
  const found: string[] = [];
  values.lastIndex = 0;
  while (values.lastIndex < text.length) {
    const next = values.exec(text);
    if (!next) throw new Error(`Unbalanced quotes: ${text}`);
    found.push(next[1]?.replaceAll('\\["]', '"') ?? next[2]!.trim());
  }
  return found;
}

/**
 * Reads a job as a label printer does. Written apart from what makes the commands, and strict, so that one which no
 * printer expects is found before a printer finds it.
 */
export function readLabels(job: string): Label[] {
  const labels: Label[] = [];
  let size = { width: 0, height: 0 };
  let marks: LabelMark[] = [];
  // "40 mm" is 320 dots, a bare "40" is 40.
  const dots = (text = "") => Number.parseFloat(text) * (text.endsWith("mm") ? DOTS_A_MM : 1);

  const commands: Record<string, (given: string[]) => void> = {
    SIZE: ([width, height]) => {
      size = { width: dots(width), height: dots(height) };
    },
    GAP: () => {},
    DIRECTION: () => {},
    CLS: () => {
      // A new array, since labels already printed hold the old one.
      marks = [];
    },
    TEXT([x, y, , , across, down, text = ""]) {
      marks.push({ type: "text", x: dots(x), y: dots(y), scale: [Number(across), Number(down)], text });
    },
    BARCODE([x, y, , height, shown, , narrow, , text = ""]) {
      const look = { height: dots(height), narrow: Number(narrow), hasText: shown !== "0" };
      marks.push({ type: "barcode", x: dots(x), y: dots(y), ...look, text });
    },
    BAR([x, y, width, height]) {
      marks.push({ type: "bar", x: dots(x), y: dots(y), width: dots(width), height: dots(height) });
    },
    BOX([x, y, right, bottom, line]) {
      const left = dots(x);
      const top = dots(y);
      // The command gives two corners: 10,20,110,70 is 100 wide and 50 high.
      const room = { width: dots(right) - left, height: dots(bottom) - top };
      marks.push({ type: "box", x: left, y: top, ...room, line: dots(line) });
    },
    PRINT: ([copies]) => void labels.push({ ...size, marks, copies: Number(copies) }),
  };
  for (const line of job.split("\r\n")) {
    if (!line) continue;
    const [word = ""] = line.split(" ", 1);
    // Own keys only, or a line beginning with "constructor" would find an inherited function.
    const command = Object.hasOwn(commands, word) && commands[word];
    if (!command) throw new Error(`No label printer knows ${line}`);
    command(argumentsOf(line.slice(word.length + 1)));
  }
  return labels;
}
