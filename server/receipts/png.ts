import { inflateSync } from "node:zlib";

/** How dark each dot is: 0 is white paper, 255 black. */
export interface Shades {
  width: number;
  height: number;
  dots: Uint8Array;
}

/** Phones send 816. A long narrow picture would make all that stand beside it as long. */
const MOST_EDGE = 1000;
const SIGNATURE = "89504e470d0a1a0a";
/** Bytes of a dot by the kind of colours. */
const channelsOf: Partial<Record<number, number>> = { 0: 1, 2: 3, 4: 2, 6: 4 };

/** Whichever neighbour lies nearest to what the slope of all three lets expect. */
function nearestOf(left: number, up: number, corner: number) {
  const fromLeft = Math.abs(up - corner);
  const fromUp = Math.abs(left - corner);
  const fromCorner = Math.abs(left + up - 2 * corner);
  if (fromLeft <= fromUp && fromLeft <= fromCorner) return left;
  return fromUp <= fromCorner ? up : corner;
}

/** Takes back what each row says of its neighbours. */
function unfilter(data: Buffer, height: number, stride: number, step: number): Uint8Array {
  const rows = new Uint8Array(height * stride);
  for (let y = 0; y < height; y++) {
    const filter = data[y * (stride + 1)];
    for (let x = 0; x < stride; x++) {
      const at = y * stride + x;
      const left = x >= step ? rows[at - step]! : 0;
      const up = y ? rows[at - stride]! : 0;
      const corner = y && x >= step ? rows[at - stride - step]! : 0;
      let guess = 0;
      if (filter === 1) guess = left;
      else if (filter === 2) guess = up;
      else if (filter === 3) guess = (left + up) >> 1;
      else if (filter === 4) guess = nearestOf(left, up, corner);
      rows[at] = data[y * (stride + 1) + 1 + x]! + guess;
    }
  }
  return rows;
}

/** Reads the PNG files that phones draw: small, eight bits a colour, not interlaced. undefined for others. */
export function readPng(file: Buffer): Shades | undefined {
  if (file.toString("hex", 0, 8) !== SIGNATURE || file.length < 33) return undefined;
  const width = file.readUInt32BE(16);
  const height = file.readUInt32BE(20);
  const [depth, colours, , , interlaced] = file.subarray(24, 29);
  const channels = channelsOf[colours!];
  if (!channels || depth !== 8 || interlaced) return undefined;
  if (!width || !height || Math.max(width, height) > MOST_EDGE) return undefined;

  const parts: Buffer[] = [];
  for (let at = 8; at + 8 <= file.length;) {
    const length = file.readUInt32BE(at);
    if (file.toString("latin1", at + 4, at + 8) === "IDAT") parts.push(file.subarray(at + 8, at + 8 + length));
    at += length + 12;
  }
  const stride = width * channels;
  const data = inflateSync(Buffer.concat(parts), { maxOutputLength: (stride + 1) * height });
  const rows = unfilter(data, height, stride, channels);
  const dots = new Uint8Array(width * height);
  for (let index = 0; index < dots.length; index++) {
    const [r, g, b] = rows.subarray(index * channels, index * channels + 3) as unknown as [number, number, number];
    const light = channels < 3 ? r : 0.3 * r + 0.59 * g + 0.11 * b;
    const cover = channels % 2 ? 255 : rows[(index + 1) * channels - 1]!;
    dots[index] = ((255 - light) * cover) / 255;
  }
  return { width, height, dots };
}
