/*
 * Turns the pictures of a receipt into printer commands. Each file is read as shades, shrunk to
 * the room on the paper, reduced to black and white dots and sent as a raster, either one below
 * the other or joined into a single strip. Descriptions follow their pictures, and pictures that
 * cannot be read drop out.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { PrinterCommand, toHex, type Raster } from "../../contract/receipt/commands";
import { getLineWidth, type ReceiptField } from "../../contract/receipt/fields";
import { readPng, type Shades } from "./png";

const DOTS_PER_COLUMN = 12;
/** Between pictures that stand beside each other. */
const GAP = 16;

function load(folder: string, address: string): Shades | undefined {
  // Only a plain file name directly under /files/ matches; a further slash or ".." does not, so
  // the joined path stays in that folder.
  if (!/^\/files\/[\w-]+\.\w+$/.test(address)) return undefined;
  try {
    return readPng(readFileSync(join(folder, address)));
  } catch {
    return undefined; // a receipt without its picture is better than none
  }
}

/** No wider than `most`; each dot is the middle of those that it stands for. */
function shrink({ width, height, dots }: Shades, most: number): Shades {
  if (width <= most) return { width, height, dots };
  const scale = width / most;
  const rows = Math.max(1, Math.round(height / scale));
  const small = new Uint8Array(most * rows);
  for (let y = 0; y < rows; y++) {
    // Rounding outwards lets neighbouring areas overlap: at a scale of 2.5, dot 0 covers rows 0 to
    // 2 and dot 1 rows 2 to 4.
    const top = Math.floor(y * scale);
    const bottom = Math.min(height, Math.ceil((y + 1) * scale));
    for (let x = 0; x < most; x++) {
      const left = Math.floor(x * scale);
      const right = Math.min(width, Math.ceil((x + 1) * scale));
      let sum = 0;
      for (let row = top; row < bottom; row++) for (let at = left; at < right; at++) sum += dots[row * width + at]!;
      small[y * most + x] = sum / Math.max(1, (bottom - top) * (right - left));
    }
  }
  return { width: most, height: rows, dots: small };
}

function besideEachOther(pictures: Shades[]): Shades {
  // Starting at -GAP takes off the gap after the last picture: two of 184 make 384.
  const width = pictures.reduce((sum, one) => sum + one.width + GAP, -GAP);
  const height = Math.max(...pictures.map((one) => one.height));
  // Zeros are white, so gaps and the room below shorter pictures need no filling.
  const dots = new Uint8Array(width * height);
  let left = 0;
  for (const one of pictures) {
    for (let y = 0; y < one.height; y++) {
      dots.set(one.dots.subarray(y * one.width, (y + 1) * one.width), y * width + left);
    }
    left += one.width + GAP;
  }
  return { width, height, dots };
}

/** Black or white: what a dot gets too much or too little, its neighbours make up for. */
function toRaster({ width, height, dots }: Shades): Raster {
  const across = Math.ceil(width / 8);
  const bits = new Uint8Array(across * height);
  // A copy in floats, because passed-on errors are fractions and can push a dot below 0 or above
  // 255.
  const left = Float32Array.from(dots);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const at = y * width + x;
      const isBlack = left[at]! > 127;
      // The leftmost dot is the highest bit: x = 10 sets 32 in byte 1.
      if (isBlack) bits[y * across + (x >> 3)]! |= 128 >> (x & 7);
      // A shade of 200 prints black, 55 too dark, so its neighbours get lighter by 55 in
      // sixteenths: 7 to the right, then 3, 5 and 1 in the row below. Shares that would fall
      // outside the picture are dropped.
      const rest = (left[at]! - (isBlack ? 255 : 0)) / 16;
      if (x + 1 < width) left[at + 1]! += rest * 7;
      if (y + 1 === height) continue;
      if (x) left[at + width - 1]! += rest * 3;
      left[at + width]! += rest * 5;
      if (x + 1 < width) left[at + width + 1]! += rest;
    }
  }
  return { across, rows: height, dots: bits };
}

interface Wanted {
  folder: string;
  addresses: string[];
  printset: readonly ReceiptField[];
  isBeside: boolean;
}

/** The pictures of a receipt with their descriptions, as commands in hex text that end the paper; "" without any. */
export function picturesOnPaper({ folder, addresses, printset, isBeside }: Wanted): string {
  const textOf = (id: string) => printset.find(({ fieldid, ifshow }) => fieldid === id && ifshow === 1)?.text;
  // The index is taken before unreadable pictures drop out, so the second picture keeps `imgDesc2`
  // even when the first is missing.
  const loaded = addresses.flatMap((address, index) => {
    const picture = load(folder, address);
    return picture ? [{ picture, text: textOf(`imgDesc${index + 1}`) }] : [];
  });
  if (!loaded.length) return "";

  // The first field of `printset` tells the paper's width, so the set must not be empty once a
  // picture has loaded.
  const room = getLineWidth(printset[0]!.text) * DOTS_PER_COLUMN;
  const job = new PrinterCommand().setAlign("ct");
  const describe = (text = "") => {
    if (text) job.print(text);
  };
  if (isBeside) {
    // In a room of 384 dots, two pictures get 184 each beside a gap of 16.
    const each = Math.floor((room - GAP * (loaded.length - 1)) / loaded.length);
    job.raster(toRaster(besideEachOther(loaded.map(({ picture }) => shrink(picture, each)))));
    for (const { text } of loaded) describe(text);
  } else {
    for (const { picture, text } of loaded) {
      job.raster(toRaster(shrink(picture, room)));
      describe(text);
      job.println();
    }
  }
  return toHex(job.setAlign("lt").println().println().cut("full").buffer);
}
