/*
 * Draws labels as one SVG string, one unit a dot. labelPicture lays the papers out in a grid, and
 * draw turns each mark into an element placed from the corner of its own paper. Mark texts, the
 * text under a barcode and the note all go through words, which gives them their width in columns.
 * A label is drawn once, whatever its copies.
 */
import { displayWidth } from "../receipt/layout";
import { inXml } from "../xml";
import { code128 } from "./code128";
import type { Label, LabelMark } from "./label";

/** Dots of a character; Chinese ones are as wide as high. */
const LETTER = 24;

function words(text: string, x: number, y: number, [across, down]: readonly [number, number] = [1, 1]): string {
  // Twelve dots a column, so "A4" and one Chinese character are both 24 long; textLength holds the
  // text to that in whatever font is found.
  const length = (displayWidth(text) * LETTER) / 2;
  const place = `translate(${x},${y}) scale(${across},${down})`;
  return `<text transform="${place}" y="21" textLength="${length}" lengthAdjust="spacingAndGlyphs" xml:space="preserve">${inXml(text)}</text>`;
}

function barcode({ x, y, height, narrow, hasText, text }: Extract<LabelMark, { type: "barcode" }>): string {
  let at = x;
  const bars = (code128(text) ?? []).map((modules, index) => {
    const left = at;
    at += modules * narrow;
    // Even places are bars, odd ones the spaces between them. From x 10 with narrow 2, the widths
    // 2, 1, 2 draw bars at 10 and 16.
    return index % 2 ? "" : `M${left},${y}h${modules * narrow}v${height}H${left}z`;
  });
  // Centres the text, so it has to follow the loop that moves `at` to the end of the bars: 36 dots
  // of text under 100 of bars start 32 after x.
  const below = x + (at - x - (displayWidth(text) * LETTER) / 2) / 2;
  return `<path d="${bars.join("")}" shape-rendering="crispEdges"/>${hasText ? words(text, below, y + height + 2) : ""}`;
}

function draw(mark: LabelMark): string {
  const { x, y } = mark;
  if (mark.type === "text") return mark.text && words(mark.text, x, y, mark.scale);
  if (mark.type === "barcode") return barcode(mark);
  const room = `x="${x}" y="${y}" width="${mark.width}" height="${mark.height}"`;
  return `<rect ${room}${mark.type === "box" ? ` fill="none" stroke="#000" stroke-width="${mark.line}"` : ""}/>`;
}

const GAP = 16;
const NOTE = 48;

/** Labels as they come off the roll, several beside one another; `note` stands below. */
export function labelPicture(labels: readonly Label[], { columns = 1, note = "" } = {}): string {
  // The 0 keeps an empty list from giving -Infinity.
  const cell = (field: "width" | "height") => Math.max(0, ...labels.map((label) => label[field])) + GAP;
  const across = cell("width");
  const down = cell("height");
  // Three labels of 320 by 240 in two columns take 2 * 336 + 16 = 688 across and 2 * 256 + 16 =
  // 528 down.
  const width = across * Math.min(columns, Math.max(1, labels.length)) + GAP;
  const height = down * Math.ceil(labels.length / columns) + GAP + (note ? NOTE : 0);
  const drawn = labels.map(({ marks, ...label }, index) => {
    const x = GAP + (index % columns) * across;
    const y = GAP + Math.trunc(index / columns) * down;
    const paper = `<rect width="${label.width}" height="${label.height}" rx="8" fill="#fff"/>`;
    return `<svg x="${x}" y="${y}" width="${label.width}" height="${label.height}">${paper}${marks.map(draw).join("")}</svg>`;
  });
  const last = note && words(note, (width - displayWidth(note) * 12) / 2, height - NOTE + 8);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="Helvetica,Arial,sans-serif" font-size="${LETTER}"><rect width="100%" height="100%" fill="#e9ecf1"/>${drawn.join("")}${last}</svg>`;
}
