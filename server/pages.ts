/*
 * Serves one folder from a cache in memory, where a file's modification time decides whether its
 * cached copy still holds. A request passes the folder check, then the check for an unchanged
 * copy, and only then reaches the cache and the choice of encoding. The cache holds promises, so
 * requests that come together share one read and one compression.
 */
import { readFile, stat } from "node:fs/promises";
import { extname, join, normalize, sep } from "node:path";
import { encodingFor, pack, type Encoding } from "./pack";
import { appPolicy } from "./policy";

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
  ".mp4": "video/mp4",
  ".webmanifest": "application/manifest+json",
};

/** iPhones play a film only when it comes in the parts that they ask for. */
function part(asked: Headers, body: Uint8Array<ArrayBuffer>, headers: Headers): Response | undefined {
  // Takes a single range; a missing header or a list of ranges leaves both ends empty, and the
  // whole file is sent. Of 2000 bytes, "bytes=-500" gives 1500 to 1999.
  const [, from = "", to = ""] = /^bytes=(\d*)-(\d*)$/.exec(asked.get("Range") ?? "") ?? [];
  if (!from && !to) return undefined;
  const { length } = body;
  const first = from ? Number(from) : Math.max(0, length - Number(to));
  const last = from && to ? Math.min(Number(to), length - 1) : length - 1;
  // Of 2000 bytes, "bytes=2000-" gives 2000 > 1999: there is nothing to send, and the reply names
  // the real length.
  if (first > last) {
    headers.set("Content-Range", `bytes */${length}`);
    return new Response(null, { status: 416, headers });
  }
  headers.set("Content-Range", `bytes ${first}-${last}/${length}`);
  return new Response(body.slice(first, last + 1), { status: 206, headers });
}

interface Page {
  changed: number;
  plain: Promise<Buffer>;
  packed: Partial<Record<Encoding, Promise<Buffer>>>;
}

/**
 * Answers with the files of a folder; each is read and compressed once, until it changes. `perfect` is given the first
 * page, which tells the application what belongs to this server.
 */
export function servePages(folder: string, perfect: (page: string) => string) {
  const pages = new Map<string, Page>();

  return async (path: string, asked: Headers): Promise<Response | undefined> => {
    const file = normalize(join(folder, path.endsWith("/") ? `${path}index.html` : path));
    // Compared after ".." is resolved; the added separator keeps out a neighbour whose name merely
    // begins like the folder's.
    if (!file.startsWith(folder + sep)) return undefined;
    const found = await stat(file).catch(() => undefined);
    if (!found?.isFile()) return undefined;

    const isFirst = file === join(folder, "index.html");
    const headers = new Headers({
      "Cache-Control": path.startsWith("/assets/") ? "public, max-age=31536000, immutable" : "no-cache",
      // The first page can change without its file: with other keys.
      ...(!isFirst && { "Last-Modified": found.mtime.toUTCString() }),
      Vary: "Accept-Encoding",
    });
    // The first page has no Last-Modified, so without the isFirst test a request lacking both
    // headers would compare null with null and get an empty 304.
    if (!isFirst && asked.get("If-Modified-Since") === headers.get("Last-Modified"))
      return new Response(null, { status: 304, headers });

    let page = pages.get(file);
    // Also true for a file not met before, as undefined differs from any time.
    if (page?.changed !== found.mtimeMs) {
      const plain = readFile(file);
      page = {
        changed: found.mtimeMs,
        plain: isFirst ? plain.then((bytes) => Buffer.from(perfect(String(bytes)))) : plain,
        packed: {},
      };
      pages.set(file, page);
    }
    const type = types[extname(file)] ?? "application/octet-stream";
    const encoding = encodingFor(type, asked.get("Accept-Encoding") ?? "");
    const plain = await page.plain;
    if (encoding) page.packed[encoding] ??= pack(encoding, plain, true);
    const body = encoding ? await page.packed[encoding]! : plain;
    headers.set("Content-Type", type);
    if (isFirst) headers.set("Content-Security-Policy", appPolicy(String(plain)));
    if (encoding) headers.set("Content-Encoding", encoding);
    else headers.set("Accept-Ranges", "bytes");
    const whole = new Uint8Array(body);
    // Ranges count the bytes of the plain file, so a compressed reply is sent whole.
    return (!encoding && part(asked, whole, headers)) || new Response(whole, { headers });
  };
}
