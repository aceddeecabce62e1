/*
 * Checks that a full disk gives a clear message, leaves no half-finished work behind and does not
 * stop the same action from succeeding later. The first three tests share one server, so the limit
 * or the fake that one of them sets has to be gone before the next begins. The last ones hand
 * ready-made errors to `told` and need no disk.
 */
import { readdirSync } from "node:fs";
import * as files from "node:fs/promises";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { ServerReply } from "../contract/call";
import { trader } from "../test/bills";
import { sign } from "../test/client";
import { PASSWORD, startServer } from "../test/server";
import { told } from "./startError";
import { tidy } from "./upkeep";

// With `spy` the real functions go on working, but a single call of one can be replaced. The
// server's own import gets the same spies.
vi.mock("node:fs/promises", { spy: true });

const FULL = { state: "error", info: "服务器磁盘空间已满，请清理后再试" };

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

test("a save that the disk has no room for says so, and succeeds once there is room", async () => {
  const { db } = server;
  const shop = trader(db, await server.login());
  const goods = shop.goods();
  // So many lines need new pages; a small bill might still fit into room that the file already
  // has.
  const lines = Array.from({ length: 300 }, () => ({ goods, nums: 1, price: 1 }));
  const { page_count } = db.get<{ page_count: number }>("PRAGMA page_count")!;
  // At its present size as the limit the file cannot grow, and SQLite reports that as a full
  // database.
  db.get(`PRAGMA max_page_count = ${page_count}`);
  const { reply, fields } = await shop.post("sale", lines);
  expect(reply).toEqual(FULL);
  db.get("PRAGMA max_page_count = 1000000");
  // The same fields are sent again, so the failed attempt must not have used them up.
  expect(await shop.post("sale", lines, fields)).toMatchObject({ reply: { state: "success" } });
});

test("an upload that the disk has no room for says so and leaves nothing behind", async () => {
  const { info } = await server.call("/login/does", { username: "demo", password: PASSWORD });
  const { token } = info as { token: string };
  // As latin1 each character becomes one byte; UTF-8 would make two of \x89 and spoil the
  // signature of the PNG.
  const picture = Buffer.from("\x89PNG\r\n\x1a\n and its dots", "latin1");
  async function upload() {
    const form = new FormData();
    for (const [name, value] of Object.entries(sign(server.keys, { token, path: "goods" }))) form.set(name, value);
    for (const name of ["file", "thumb"]) form.set(name, new Blob([picture]), name);
    const reply = await fetch(`${server.address}/api/uploads/image`, { method: "POST", body: form });
    return (await reply.json()) as ServerReply;
  }
  const stored = () => readdirSync(join(server.db.folder, "files"));

  // The real function, past the spy: calling the spied one from inside its own fake would use up
  // the next fake.
  const { writeFile } = await vi.importActual<typeof files>("node:fs/promises");
  const write = vi.mocked(files.writeFile);
  // The first file is written whole and the second breaks off after 10 of its 21 bytes, so both a
  // finished and a partial file have to be removed. Both fakes serve once, and the next upload
  // writes normally.
  write.mockImplementationOnce(writeFile).mockImplementationOnce(async (file) => {
    await writeFile(file, picture.subarray(0, 10));
    throw new Error("ENOSPC: no space left on device, write");
  });
  expect(await upload()).toEqual(FULL);
  expect(stored()).toEqual([]);
  expect(await upload()).toMatchObject({ state: "success" });
  expect(stored()).toHaveLength(2);
});

test("tidying up that cannot write ends nothing, and is made up for the next time", () => {
  const { db } = server;
  const old = () => db.all("SELECT token FROM new_token_used WHERE token = 'old'");
  db.insert("new_token_used", { token: "old", time: "2020-01-01 00:00:00" });
  // Nothing can be written inside `reading`. An error that `tidy` let through would fail the test
  // here.
  db.reading(() => tidy(db));
  expect(old()).toHaveLength(1);
  tidy(db);
  expect(old()).toHaveLength(0);
});

/** As they came from a disk that was full at the first file, in the middle of the tables and while their log grew. */
test.each([
  new Error("ENOSPC: no space left on device, write"),
  new Error("database or disk is full"),
  Object.assign(new Error("disk I/O error"), { systemErrno: 28 }),
])("a start or stop that ends with '$message' says in one sentence what to do", (error) => {
  expect(told(error)).toMatch(/^The disk .* is full: free some space/);
});

test("another fault of the disk is told whole", () => {
  // The message is the same as in the table above, so the number alone has to make the difference.
  const error = Object.assign(new Error("disk I/O error"), { systemErrno: 5 });
  expect(told(error)).toBe(error);
});
