import { readFile, stat } from "node:fs/promises";
import { extname, join, normalize, sep } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

const types: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".svg": "image/svg+xml",
  ".wasm": "application/wasm",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".woff2": "font/woff2",
  ".mp3": "audio/mpeg",
  ".wav": "audio/wav",
};
const compressible = /^text|json|svg|wasm/;

const packers = {
  br: (body: Buffer) => promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (body: Buffer) => promisify(gzip)(body, { level: 9 }),
};
type Encoding = keyof typeof packers;

interface Page {
  changed: number;
  plain: Promise<Buffer>;
  packed: Partial<Record<Encoding, Promise<Buffer>>>;
}

/** Answers with the files of a folder; each is read and compressed once, until it changes. */
export function servePages(folder: string) {
  const pages = new Map<string, Page>();

  return async (path: string, asked: Headers): Promise<Response | undefined> => {
    const file = normalize(join(folder, path.endsWith("/") ? `${path}index.html` : path));
    if (!file.startsWith(folder + sep)) return undefined;
    const found = await stat(file).catch(() => undefined);
    if (!found?.isFile()) return undefined;

    const headers = new Headers({
      "Cache-Control": path.startsWith("/assets/") ? "public, max-age=31536000, immutable" : "no-cache",
      "Last-Modified": found.mtime.toUTCString(),
      Vary: "Accept-Encoding",
    });
    if (asked.get("If-Modified-Since") === headers.get("Last-Modified"))
      return new Response(null, { status: 304, headers });

    let page = pages.get(file);
    if (page?.changed !== found.mtimeMs) {
      page = { changed: found.mtimeMs, plain: readFile(file), packed: {} };
      pages.set(file, page);
    }
    const type = types[extname(file)] ?? "application/octet-stream";
    const accepted = asked.get("Accept-Encoding") ?? "";
    const encoding = (["br", "gzip"] as const).find((name) => compressible.test(type) && accepted.includes(name));
    const plain = await page.plain;
    const body = encoding ? await (page.packed[encoding] ??= packers[encoding](plain)) : plain;
    headers.set("Content-Type", type);
    if (encoding) headers.set("Content-Encoding", encoding);
    return new Response(new Uint8Array(body), { headers });
  };
}
