/**
 * The picture with its longer edge cut down to `most`; undefined when it is no larger, or cannot be read here. Asked for
 * a `type`, it is always drawn anew.
 */
export async function shrinkPicture(picture: Blob, most: number, type?: "image/png"): Promise<Blob | undefined> {
  if (picture.type === "image/gif" && !type) return undefined; // it may move
  const bitmap = await createImageBitmap(picture).catch(() => undefined);
  if (!bitmap) return undefined;
  try {
    const { width, height } = bitmap;
    const scale = Math.min(1, most / Math.max(width, height));
    if (scale === 1 && !type) return undefined;
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    const pen = canvas.getContext("2d");
    if (!pen) return undefined;
    pen.imageSmoothingQuality = "high";
    pen.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    // Only these keep what is transparent.
    const kept = ["image/png", "image/webp"].includes(picture.type) ? picture.type : "image/jpeg";
    return await new Promise((done) => canvas.toBlob((blob) => done(blob ?? undefined), type ?? kept, 0.85));
  } finally {
    bitmap.close();
  }
}

/** What a canvas holds on every phone. */
const MOST_PIXELS = 16_000_000;
const MOST_EDGE = 16_000;

/** A drawing as a photo, sharp enough to zoom into: neither albums nor chats take drawings. */
export async function photograph(drawing: Blob): Promise<Blob | undefined> {
  const address = URL.createObjectURL(drawing);
  try {
    const image = Object.assign(new Image(), { src: address });
    await image.decode();
    const { naturalWidth: width, naturalHeight: height } = image;
    const scale = Math.min(3, MOST_EDGE / Math.max(width, height), Math.sqrt(MOST_PIXELS / (width * height)));
    const canvas = document.createElement("canvas");
    canvas.width = Math.floor(width * scale);
    canvas.height = Math.floor(height * scale);
    canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await new Promise((done) => canvas.toBlob((photo) => done(photo ?? undefined), "image/png"));
  } catch {
    return undefined;
  } finally {
    URL.revokeObjectURL(address);
  }
}
