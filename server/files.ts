import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { nanoid } from "nanoid";
import { thumbOf } from "../contract/picture";
import { Refusal } from "./refusal";

const kinds = [
  { extension: "jpg", type: "image/jpeg", sign: /^\xff\xd8\xff/ },
  { extension: "png", type: "image/png", sign: /^\x89PNG\r\n/ },
  { extension: "gif", type: "image/gif", sign: /^GIF8[79]a/ },
  { extension: "webp", type: "image/webp", sign: /^RIFF[^]{4}WEBP/ },
];

/** Told by its first bytes: a name says nothing. Drawings in SVG can carry scripts and are none of these. */
const kindOf = (picture: Uint8Array) => {
  const start = Buffer.from(picture.subarray(0, 12)).toString("latin1");
  return kinds.find(({ sign }) => sign.test(start));
};

/** Stores a picture beside the company's data and gives its address, which nobody can guess. */
export async function keepPicture(folder: string, full: Uint8Array, thumb?: Uint8Array): Promise<string> {
  const kind = kindOf(full);
  if (!kind || (thumb && !kindOf(thumb))) throw new Refusal("只能上传图片（JPG、PNG、GIF、WebP）");
  const address = `/files/${nanoid(16)}.${kind.extension}`;
  await mkdir(join(folder, "files"), { recursive: true });
  const file = join(folder, address);
  const small = join(folder, thumbOf(address));
  try {
    if (thumb) await writeFile(small, thumb, { flag: "wx" });
    await writeFile(file, full, { flag: "wx" });
  } catch (error) {
    // What was written before the disk was full would only fill it further.
    await rm(small, { force: true });
    await rm(file, { force: true });
    throw error;
  }
  return address;
}

/** A picture that is small itself was stored without a thumbnail and stands for it. */
export async function findPicture(folder: string, address: string) {
  if (!/^\/files\/[\w-]+(\.s)?\.\w+$/.test(address)) return undefined;
  const read = (one: string) => readFile(join(folder, one)).catch(() => undefined);
  const picture = (await read(address)) ?? (await read(address.replace(".s.", ".")));
  const kind = picture && kindOf(picture);
  return kind && { picture: new Uint8Array(picture), type: kind.type };
}
