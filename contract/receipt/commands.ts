/** The command set that receipt printers share. What a printer takes differently is changed here. */
const bytesOf = {
  reset: [0x1b, 0x40],
  align: { lt: [0x1b, 0x61, 0], ct: [0x1b, 0x61, 1] },
  size: (width: number, height: number) => [0x1d, 0x21, (width - 1) * 16 + (height - 1)],
  bold: (on: boolean) => [0x1b, 0x45, on ? 1 : 0],
  cut: [0x1d, 0x56, 0x41, 0],
  /** Bars 80 dots high and 2 wide, with their digits below. */
  barcode: (digits: number[]) => [
    0x1d,
    0x68,
    80,
    0x1d,
    0x77,
    2,
    0x1d,
    0x48,
    2,
    0x1d,
    0x6b,
    0x49,
    digits.length + 2,
    0x7b,
    0x42,
    ...digits,
  ],
  raster: (across: number, down: number) => [0x1d, 0x76, 0x30, 0, across & 255, across >> 8, down & 255, down >> 8],
};

/** Every character with a code of two bytes, read off the decoder that all engines have. */
function readCodes(): Map<string, readonly [number, number]> {
  const codes: [number, number][] = [];
  for (let lead = 0x81; lead < 0xff; lead++)
    for (let trail = 0x40; trail < 0xff; trail++) if (trail !== 0x7f) codes.push([lead, trail]);
  const lines = new Uint8Array(codes.flatMap((code) => [...code, 0x0a]));
  const texts = new TextDecoder("gb18030").decode(lines).split("\n");
  return new Map(codes.flatMap((code, index) => (texts[index]?.length === 1 ? [[texts[index], code] as const] : [])));
}
let codes: ReturnType<typeof readCodes> | undefined;

function codeOf(unit: string): readonly number[] | undefined {
  codes ??= readCodes();
  const code = unit.charCodeAt(0);
  return code < 0x80 ? [code] : codes.get(unit);
}

/** "m²" as "m2", and the ¥ of a phone's keyboard as the one that printers have. */
function plainSign(unit: string): string {
  const plain = unit === "¥" ? "￥" : unit.normalize("NFKC");
  return plain.length === 1 ? plain : "?";
}

/** A character that printers do not know becomes the one most like it, or "?", one a column. */
const encodeText = (text: string): number[] =>
  text.split("").flatMap((unit) => codeOf(unit) ?? codeOf(plainSign(unit)) ?? [0x3f]);

/** One bit a dot, eight dots a byte, row by row. */
export interface Raster {
  /** Bytes of a row. */
  across: number;
  rows: number;
  dots: Uint8Array;
}

/** Collects the bytes of one print job. A setting holds until it is set again. */
export class PrinterCommand {
  readonly arr: number[] = [];

  /** Receipts end their lines with LF; label printers want CR LF. */
  constructor(private readonly lineEnd = "\n") {}

  private add(bytes: readonly number[]) {
    for (const byte of bytes) this.arr.push(byte);
    return this;
  }

  /** Clears what an earlier job that broke off has left set. */
  reset = () => this.add(bytesOf.reset);
  setAlign = (align: "ct" | "lt") => this.add(bytesOf.align[align]);
  setSize = (width: 1 | 2, height: 1 | 2) => this.add(bytesOf.size(width, height));
  setBold = (on: boolean) => this.add(bytesOf.bold(on));

  /** One line, or as many as the text has. A name must not command the printer: other control characters are spaces. */
  print(text: string) {
    const lines = text.split(/\r\n|[\r\n]/).map((line) => line.replace(/\p{Cc}/gu, " "));
    return this.add(encodeText(lines.map((line) => line + this.lineEnd).join("")));
  }
  println = () => this.print("");

  barcode = (digits: string) => this.add(bytesOf.barcode(encodeText(digits)));
  raster = ({ across, rows, dots }: Raster) => this.add(bytesOf.raster(across, rows)).add([...dots]);
  cut = (_how: "full") => this.add(bytesOf.cut);

  get buffer() {
    return Uint8Array.from(this.arr);
  }
}

/** Every two hex digits that stand together are a byte; the rest is skipped. */
export const hexToBinary = (hex: string) =>
  Uint8Array.from(hex.match(/[\da-f]{2}/gi) ?? [], (pair) => Number.parseInt(pair, 16));
export const toHex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
