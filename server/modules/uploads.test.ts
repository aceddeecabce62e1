/*
 * Sends pictures to a running server and reads them back, to pin what is stored, under which
 * address and as which content type. One server and one login serve all the tests. `upload` fills
 * in a working token and folder, which a case can replace, and signs the fields. A refused upload
 * must also leave the number of stored files unchanged, so these cases cannot run side by side.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ServerReply } from "../../contract/call";
import { thumbOf } from "../../contract/picture";
import { sign } from "../../test/client";
import { startServer } from "../../test/server";

/**
 * Only the opening bytes of a picture. The tests put plain text after them and still expect it to
 * be accepted, so the beginning decides, not whether the whole can be drawn.
 */
const PNG = "\x89PNG\r\n\x1a\n";
const JPG = "\xff\xd8\xff\xe0";

let server: Awaited<ReturnType<typeof startServer>>;
let token: string;
beforeAll(async () => {
  server = await startServer();
  const { info } = await server.call("/login/does", { username: "demo", password: "test-password" });
  ({ token } = info as { token: string });
});
afterAll(() => server?.close());

/**
 * `latin1` makes one byte of each character, where UTF-8 would make two of \x89. A `size` beyond
 * the text is filled up with zero bytes, which gives large files a valid beginning.
 */
const bytes = (text: string, size = text.length) => Buffer.concat([Buffer.from(text, "latin1")], size);

async function upload(fields: Record<string, string>, parts: Record<string, Buffer<ArrayBuffer>>) {
  const form = new FormData();
  for (const [name, value] of Object.entries(sign(server.keys, { token, path: "goods", ...fields }))) {
    form.set(name, value);
  }
  // Every part claims a file name that climbs out of its folder and ends in .html; nothing of it
  // may show in the address. The parts are added after signing, so the signature covers the text
  // fields alone.
  for (const [name, part] of Object.entries(parts)) form.set(name, new Blob([part]), "../../evil.html");
  const reply = await fetch(`${server.address}/api/uploads/image`, { method: "POST", body: form });
  return (await reply.json()) as ServerReply;
}
const addressOf = ({ info }: ServerReply) => (info as { filePath: string }).filePath;
const get = async (path: string) => {
  const reply = await fetch(server.address + path);
  return {
    status: reply.status,
    type: reply.headers.get("Content-Type"),
    body: Buffer.from(await reply.arrayBuffer()),
  };
};

test("a picture is stored under a name of the server's own, with its small version beside it", async () => {
  const file = bytes(`${PNG}full`);
  const thumb = bytes(`${JPG}small`);
  const address = addressOf(await upload({}, { file, thumb }));
  expect(address).toMatch(/^\/files\/[\w-]{16}\.png$/);
  expect(await get(address)).toEqual({ status: 200, type: "image/png", body: file });
  expect(await get(thumbOf(address))).toEqual({ status: 200, type: "image/jpeg", body: thumb });

  // Without a small version of its own, a picture's small address answers with the full one.
  const small = addressOf(await upload({}, { file }));
  expect((await get(thumbOf(small))).body).toEqual(file);
});

// One byte over 10 MB still fits the bound on the whole call and meets the picture's own limit; 13
// MB breaks the bound on the call, hence the other message.
test.each<[string, Record<string, string>, Record<string, Buffer<ArrayBuffer>>, string]>([
  ["a page that calls itself a picture", {}, { file: bytes("<html>") }, "只能上传图片"],
  [
    "a drawing that can carry scripts",
    {},
    { file: bytes("<svg xmlns='http://www.w3.org/2000/svg'/>") },
    "只能上传图片",
  ],
  ["a page as the small version", {}, { file: bytes(PNG), thumb: bytes("<html>") }, "只能上传图片"],
  ["more than 10 MB", {}, { file: bytes(PNG, 10 * 1024 * 1024 + 1) }, "图片不能超过10M"],
  ["far more than 10 MB", {}, { file: bytes(PNG, 13 * 1024 * 1024) }, "提交的内容过大"],
  ["no picture", {}, {}, "请选择图片"],
  ["a folder of the caller's own", { path: "../goods" }, { file: bytes(PNG) }, "图片类别不正确"],
  ["no login", { token: "" }, { file: bytes(PNG) }, ""],
])("refuses %s and stores nothing", async (_, fields, parts, message) => {
  const stored = () => readdirSync(join(server.db.folder, "files")).length;
  const before = stored();
  const reply = await upload(fields, parts);
  expect(reply.state).toBe("error");
  expect(reply.info).toContain(message);
  expect(stored()).toBe(before);
});

// `fetch` would resolve a plain `../` before sending; `..%2F` reaches the server as it stands.
test("only stored pictures are answered under their addresses", async () => {
  for (const path of ["/files/..%2Fkeys.json", "/files/%2e%2e/data.sqlite", "/files/none.png", "/files/"]) {
    expect((await get(path)).status, path).toBe(404);
  }
});
