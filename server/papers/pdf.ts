/*
 * Writes pages of marks as a PDF: draw turns each mark into drawing commands, and pdf packs these
 * into numbered objects and adds the table of where each object begins. Objects refer to each
 * other by number, so the order in which they are listed must agree with the numbers written in
 * them.
 */
import { deflateSync } from "node:zlib";
import { measure, type Mark, type Page } from "./paper";

const place = (value: number) => value.toFixed(2);

/** Chinese and other characters go in different fonts, one after the other. */
function runsOf(text: string, size: number, bold?: boolean) {
  // Hex needs no escapes for brackets, and the Chinese font's encoding wants the high byte first:
  // "A杯" becomes 41 in the font L, then 676f in C.
  const latin = bold ? "B" : "L";
  return (text.match(/[ -~]+|[^ -~]+/g) ?? [])
    .map((run) =>
      /^[ -~]/.test(run)
        ? `/${latin} ${size} Tf <${Buffer.from(run, "latin1").toString("hex")}> Tj`
        : `/C ${size} Tf <${Buffer.from(run, "utf16le").swap16().toString("hex")}> Tj`,
    )
    .join(" ");
}

/** A text ends at its place, has its middle there, or begins there. */
function startOf({ x, text, size, to }: Extract<Mark, { text: string }>) {
  if (to === "right") return x - measure(text, size);
  return to === "middle" ? x - measure(text, size) / 2 : x;
}

function draw(mark: Mark, height: number): string {
  // PDF counts y from the foot of the page, hence height - y; the line is a filled bar half a
  // point high.
  if ("line" in mark) return `${place(mark.x)} ${place(height - mark.y)} ${place(mark.line)} 0.5 re f`;
  const { y, text, size, bold } = mark;
  // The Chinese font has one weight: its outline makes it bold.
  const weight = bold ? `2 Tr ${place(size / 40)} w` : "0 Tr";
  // The mode set by Tr outlives ET, so plain text has to set it back to 0.
  return `BT ${weight} ${place(startOf(mark))} ${place(height - y)} Td ${runsOf(text, size, bold)} ET`;
}

const resources = "<</Font<</C 3 0 R/L 6 0 R/B 7 0 R>>>>";
/**
 * The catalog, the list of pages and the fonts take numbers 1 to 7; the first page is then object
 * 8 with its content in 9, the second object 10.
 */
const FIXED = 7;

/** Pages as a PDF. Its Chinese font is the reader's own: every reader brings one, and none has to travel. */
export function pdf(pages: readonly Page[]): Uint8Array<ArrayBuffer> {
  const pageId = (index: number) => FIXED + 1 + index * 2;
  const objects: (string | Buffer)[][] = [
    ["<</Type/Catalog/Pages 2 0 R>>"],
    [`<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, index) => `${pageId(index)} 0 R`).join(" ")}]>>`],
    ["<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UTF16-H/DescendantFonts[4 0 R]>>"],
    [
      "<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)",
      "/Supplement 5>>/DW 1000/FontDescriptor 5 0 R>>",
    ],
    [
      "<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0",
      "/Ascent 880/Descent -120/CapHeight 880/StemV 93>>",
    ],
    ["<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>"],
    ["<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>"],
  ];
  pages.forEach(({ width, height, marks }, index) => {
    const content = deflateSync(marks.map((mark) => draw(mark, height)).join("\n"));
    const box = `/MediaBox[0 0 ${width} ${height}]`;
    objects.push(
      [`<</Type/Page/Parent 2 0 R${box}/Resources${resources}/Contents ${pageId(index) + 1} 0 R>>`],
      [`<</Length ${content.length}/Filter/FlateDecode>>stream\n`, content, "\nendstream"],
    );
  });

  const parts: Buffer[] = [];
  const places: number[] = [];
  let length = 0;
  // latin1 makes one byte of each character, so length is the byte offset that the table needs.
  const add = (part: string | Buffer) => {
    const bytes = typeof part === "string" ? Buffer.from(part, "latin1") : part;
    parts.push(bytes);
    length += bytes.length;
  };
  add("%PDF-1.5\n%\xe2\xe3\xcf\xd3\n");
  objects.forEach((object, index) => {
    places.push(length);
    add(`${index + 1} 0 obj\n`);
    object.forEach(add);
    add("\nendobj\n");
  });
  const start = length;
  // An entry has to be exactly 20 bytes long, the blank before the line break included.
  const table = places.map((at) => `${String(at).padStart(10, "0")} 00000 n \n`).join("");
  add(`xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`);
  add(`trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${start}\n%%EOF`);
  return new Uint8Array(Buffer.concat(parts));
}
