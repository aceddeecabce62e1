import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

/** Worth the best that there is: packed once, sent often. */
const OFTEN = { br: 9, gzip: 9 };
/** Packed while somebody waits. */
const ONCE = { br: 4, gzip: 5 };

const packers = {
  br: (body: Uint8Array, level: number) =>
    promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: level } }),
  gzip: (body: Uint8Array, level: number) => promisify(gzip)(body, { level }),
};
export type Encoding = keyof typeof packers;

/** How to pack a body of this type for who asks; undefined where it would gain nothing. */
export const encodingFor = (type: string, accepted: string): Encoding | undefined =>
  /^text|json|svg|wasm/.test(type) ? (["br", "gzip"] as const).find((name) => accepted.includes(name)) : undefined;

export const pack = (encoding: Encoding, body: Uint8Array, isSentOften: boolean): Promise<Buffer> =>
  packers[encoding](body, (isSentOften ? OFTEN : ONCE)[encoding]);

const LEAST_BYTES = 1024;

/** A reply as it travels. */
export async function packed(reply: Response, accepted = ""): Promise<Response> {
  const encoding = encodingFor(reply.headers.get("Content-Type") ?? "", accepted);
  if (!encoding || !reply.body) return reply;
  const body = new Uint8Array(await reply.arrayBuffer());
  const isLong = body.length >= LEAST_BYTES;
  const headers = new Headers(reply.headers);
  headers.delete("Content-Length");
  headers.set("Vary", "Accept-Encoding");
  if (isLong) headers.set("Content-Encoding", encoding);
  const sent = isLong ? new Uint8Array(await pack(encoding, body, false)) : body;
  return new Response(sent, { status: reply.status, headers });
}
