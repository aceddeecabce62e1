import machine from "zxing-wasm/writer/zxing_writer.wasm?url";

/** A QR code as SVG. Loads its writer when it is first needed. */
export async function drawQrCode(text: string): Promise<string> {
  const { prepareZXingModule, writeBarcode } = await import("zxing-wasm/writer");
  // Left alone, the writer asks the internet for its machine code.
  await prepareZXingModule({ overrides: { locateFile: () => machine }, fireImmediately: true });
  const { svg, error } = await writeBarcode(text, { format: "QRCode" });
  if (error) throw new Error(error);
  // Without a view box it would stay as small as it was written: a pixel for each square.
  return svg.replace(/<svg width="(\d+)" height="(\d+)"/, '<svg viewBox="0 0 $1 $2"');
}
