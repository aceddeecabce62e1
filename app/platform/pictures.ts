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
