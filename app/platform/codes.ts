import type { ReadInputBarcodeFormat } from "zxing-wasm/reader";
import machine from "zxing-wasm/reader/zxing_reader.wasm?url";

const formats: ReadInputBarcodeFormat[] = [
  "EAN13",
  "EAN8",
  "UPCA",
  "UPCE",
  "Code128",
  "Code39",
  "Code93",
  "Codabar",
  "ITF",
  "QRCode",
];
/** Larger pictures are read smaller: a phone's photo would take seconds. */
const MOST_PIXELS = 2000;

async function load() {
  const { prepareZXingModule, readBarcodes } = await import("zxing-wasm/reader");
  // Left alone, the reader asks the internet for its machine code.
  await prepareZXingModule({ overrides: { locateFile: () => machine }, fireImmediately: true });
  return readBarcodes;
}
let loading: ReturnType<typeof load> | undefined;

/** Loads the reader, once; tried again after a failure. */
export function loadReader() {
  loading ??= load().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

interface Part {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The text of a barcode or QR code in a part of a picture. */
export async function readCode(picture: CanvasImageSource, { x, y, width, height }: Part) {
  const read = await loadReader();
  const scale = Math.min(1, MOST_PIXELS / Math.max(width, height));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const pen = canvas.getContext("2d", { willReadFrequently: true })!;
  pen.drawImage(picture, x, y, width, height, 0, 0, canvas.width, canvas.height);
  const pixels = pen.getImageData(0, 0, canvas.width, canvas.height);
  const [code] = await read(pixels, { formats, maxNumberOfSymbols: 1 });
  return code?.text || undefined;
}

/** undefined also when the file is no picture. */
export async function readCodeFile(file: Blob): Promise<string | undefined> {
  const bitmap = await createImageBitmap(file).catch(() => undefined);
  if (!bitmap) return undefined;
  try {
    return await readCode(bitmap, { x: 0, y: 0, width: bitmap.width, height: bitmap.height });
  } catch {
    return undefined;
  } finally {
    bitmap.close();
  }
}
