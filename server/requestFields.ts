import type { Call } from "./calls/call";
import { Refusal } from "./refusal";

/** No call has as many; taking apart a form of nothing but tiny ones would hold everybody up. */
const MOST_FIELDS = 1000;
export const FORM = "application/x-www-form-urlencoded";
const UPLOAD = "multipart/form-data";

type Parts = Pick<Call, "files"> & { fields: Record<string, string> };

export const malformed = () => new Refusal("请求格式不正确");

function demandFew(bytes: Buffer, separator: string) {
  let count = 0;
  for (let at = bytes.indexOf(separator); at >= 0; at = bytes.indexOf(separator, at + 1)) {
    count++;
    if (count > MOST_FIELDS) throw new Refusal("提交的内容过多");
  }
}

/** The fields of a form or of an address. */
export function fieldsOf(form: Uint8Array | string): Record<string, string> {
  const bytes = Buffer.from(form);
  demandFew(bytes, "&");
  // A text of nothing but spaces takes a hundred times longer when they come as "+".
  for (let at = bytes.indexOf("+"); at >= 0 && at < bytes.length; at++) if (bytes[at] === 0x2b) bytes[at] = 0x20;
  return Object.fromEntries(new URLSearchParams(bytes.toString()));
}

async function uploadOf(body: Buffer, type: string): Promise<Parts> {
  const [, boundary] = /boundary="?([^";]+)/.exec(type) ?? [];
  if (!boundary) throw malformed();
  demandFew(body, `--${boundary}`);
  const form = await new Response(new Uint8Array(body), { headers: { "Content-Type": type } })
    .formData()
    .catch(() => Promise.reject(malformed()));
  const fields: Parts["fields"] = {};
  const files: NonNullable<Parts["files"]> = {};
  for (const [name, value] of form) {
    if (typeof value === "string") fields[name] = value;
    else files[name] = new Uint8Array(await value.arrayBuffer());
  }
  return { fields, files };
}

/** Takes a posted body apart: a form, or one with files. */
export async function takeApart({ body, type = "" }: { body: Uint8Array; type?: string }): Promise<Parts> {
  if (type.startsWith(FORM)) return { fields: fieldsOf(body) };
  if (type.startsWith(UPLOAD)) return uploadOf(Buffer.from(body), type);
  throw malformed();
}

/** The login in the beginning of a body, found without taking it apart. */
export function tokenIn(beginning: Buffer, type = ""): string | undefined {
  const place = type.startsWith(UPLOAD) ? /name="token"\r\n\r\n([\w-]*)/ : /(?:^|&)token=([\w-]*)/;
  return place.exec(beginning.toString("latin1"))?.[1];
}
