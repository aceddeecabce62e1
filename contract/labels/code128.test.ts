import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { prepareZXingModule, readBarcodes } from "zxing-wasm/reader";
import { beforeAll, expect, test } from "vitest";
import { code128 } from "./code128";

beforeAll(async () => {
  const machine = createRequire(import.meta.url).resolve("zxing-wasm/reader/zxing_reader.wasm");
  const wasmBinary = Uint8Array.from(readFileSync(machine)).buffer;
  await prepareZXingModule({ overrides: { wasmBinary }, fireImmediately: true });
});

/** The bars as a camera sees them. */
function photo(widths: readonly number[]) {
  const quiet = Array.from({ length: 30 }, () => 255);
  const row = [...quiet, ...widths.flatMap((width, index) => Array(width * 3).fill(index % 2 ? 255 : 0)), ...quiet];
  const pixels = Array.from({ length: 40 }, () => row.flatMap((grey) => [grey, grey, grey, 255])).flat();
  return { data: Uint8ClampedArray.from(pixels), width: row.length, height: 40, colorSpace: "srgb" } as ImageData;
}

test.each(["6901234567892", "00012345", "A-7", "12", 'x"~ 1234'])("a scanner reads the bars of %s", async (text) => {
  const [found] = await readBarcodes(photo(code128(text)!), { formats: ["Code128"] });
  expect(found?.text).toBe(text);
});

test("what bars cannot say has none", () => expect(code128("盘")).toBeUndefined());
