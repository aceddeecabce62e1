import { columnsOf } from "./layout";

/** A line of paper as it came out. */
interface PaperLine {
  text: string;
  align: "lt" | "ct";
  /** Width and height, 1 or 2. */
  size: readonly [number, number];
  bold: boolean;
}
export type PaperPart =
  | ({ type: "line" } & PaperLine)
  | { type: "barcode"; digits: string }
  | { type: "raster"; across: number; rows: number; dots: Uint8Array }
  | { type: "cut" };

/**
 * Reads a job as a printer with so many columns does: what is wider goes on below. Written apart from what makes the
 * bytes, and strict, so that a byte which no printer expects is found before a printer finds it.
 */
export function readPaper(bytes: Uint8Array, columns: number): PaperPart[] {
  const parts: PaperPart[] = [];
  const decoder = new TextDecoder("gb18030", { fatal: true });
  let align: PaperLine["align"] = "lt";
  let size: PaperLine["size"] = [1, 1];
  let bold = false;
  let text = "";
  let used = 0;
  let at = 0;

  const take = () => {
    const byte = bytes[at++];
    if (byte === undefined) throw new Error("The job ends within a command");
    return byte;
  };
  const unknown = (...codes: number[]) => {
    throw new Error(
      `No printer knows ${codes.map((code) => code.toString(16)).join(" ")} at byte ${at - codes.length}`,
    );
  };
  const feed = () => {
    parts.push({ type: "line", text, align, size, bold });
    text = "";
    used = 0;
  };
  const write = (character: string) => {
    const room = columnsOf(character) * size[0];
    if (used + room > columns) feed();
    text += character;
    used += room;
  };

  const escapes: Record<number, () => void> = {
    0x40: () => {
      align = "lt";
      size = [1, 1];
      bold = false;
    },
    0x45: () => {
      bold = take() === 1;
    },
    0x61: () => {
      align = take() === 1 ? "ct" : "lt";
    },
  };
  const groups: Record<number, () => void> = {
    0x21: () => {
      const sizes = take();
      size = [(sizes >> 4) + 1, (sizes & 15) + 1];
    },
    0x48: take,
    0x56: () => {
      if (take() !== 0x41) unknown(0x1d, 0x56);
      take();
      parts.push({ type: "cut" });
    },
    0x68: take,
    0x6b: () => {
      if (take() !== 0x49) unknown(0x1d, 0x6b);
      const data = Array.from({ length: take() }, take);
      parts.push({ type: "barcode", digits: String.fromCharCode(...data.slice(2)) });
    },
    0x76: () => {
      if (take() !== 0x30 || take() !== 0) unknown(0x1d, 0x76);
      const across = take() + take() * 256;
      const rows = take() + take() * 256;
      const dots = Uint8Array.from({ length: across * rows }, take);
      parts.push({ type: "raster", across, rows, dots });
    },
    0x77: take,
  };

  while (at < bytes.length) {
    const byte = take();
    if (byte === 0x0a) feed();
    else if (byte === 0x1b || byte === 0x1d) {
      const code = take();
      const command = (byte === 0x1b ? escapes : groups)[code];
      if (command) command();
      else unknown(byte, code);
    } else if (byte < 0x20) unknown(byte);
    else if (byte < 0x80) write(String.fromCharCode(byte));
    else write(decoder.decode(Uint8Array.of(byte, take())));
  }
  if (text) feed();
  return parts;
}

/** The words of a paper, one line each. */
export const textOfPaper = (parts: readonly PaperPart[]) =>
  parts.flatMap((part) => (part.type === "line" ? [part.text] : [])).join("\n");
