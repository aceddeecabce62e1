/*
 * Reads the sheet of a zipped spreadsheet held in memory: sheetIn walks the central directory of
 * the archive and joins the XML it finds for the sheet and the shared strings, and numbersOf picks
 * the numbers out of such text.
 */
import { inflateRawSync } from "node:zlib";

/** The one sheet of a spreadsheet, found by the headers of its archive. */
export function sheetIn(archive: Buffer): string {
  const end = archive.lastIndexOf("PK\x05\x06");
  let at = archive.readUInt32LE(end + 16);
  const texts: string[] = [];
  while (archive.readUInt32LE(at) === 0x02014b50) {
    const [packed, name, extra, note] = [20, 28, 30, 32].map((place) =>
      place === 20 ? archive.readUInt32LE(at + place) : archive.readUInt16LE(at + place),
    ) as [number, number, number, number];
    const file = archive.toString("utf8", at + 46, at + 46 + name);
    const local = archive.readUInt32LE(at + 42);
    // The lengths are read again from the local header, since its extra field may differ in length
    // from the one in the central directory.
    const start = local + 30 + archive.readUInt16LE(local + 26) + archive.readUInt16LE(local + 28);
    const content = archive.subarray(start, start + packed);
    const isPlain = archive.readUInt16LE(at + 10) === 0;
    if (/sheet1|sharedStrings/.test(file)) texts.push(String(isPlain ? content : inflateRawSync(content)));
    at += 46 + name + extra + note;
  }
  return texts.join("");
}

/** The numbers of its rows; words are left out. */
export const numbersOf = (sheet: string) =>
  [...sheet.matchAll(/<row.*?<\/row>/gs)].map(([row]) =>
    [...row.matchAll(/<c (?![^>]*t=")[^>]*><v>(.*?)<\/v>/g)].map(([, value]) => Number(value)),
  );
