import { inXml } from "../../contract/xml";
import { measure, type Mark, type Page } from "./paper";

const anchors = { right: ' text-anchor="end"', middle: ' text-anchor="middle"' };

function draw(mark: Mark): string {
  if ("line" in mark) return `<rect x="${mark.x}" y="${mark.y - 0.5}" width="${mark.line}" height="0.5"/>`;
  const { x, y, text, size, bold, to } = mark;
  const look = `${to ? anchors[to] : ""}${bold ? ' font-weight="bold"' : ""}`;
  // Whatever font the phone has, the text takes the room that was reckoned for it.
  const length = ` textLength="${measure(text, size).toFixed(2)}" lengthAdjust="spacingAndGlyphs"`;
  return `<text x="${x}" y="${y}" font-size="${size}" xml:space="preserve"${look}${length}>${inXml(text)}</text>`;
}

/** The same page as a picture, drawn sharp enough for a phone. */
export const svg = ({ width, height, marks }: Page): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width * 3}" height="${height * 3}" viewBox="0 0 ${width} ${height}" font-family="Helvetica,Arial,sans-serif"><rect width="100%" height="100%" fill="#fff"/>${marks.map(draw).join("")}</svg>`;
