/*
 * Runs the server as a program of its own and checks what outlives a kill, how the built
 * application is delivered, and what the start reports. Each test has a new temporary folder, and
 * `start` puts the data in its `data` subfolder, so a second `start` in the same test takes up
 * what the first one left. Whatever was started is killed before the folder is removed.
 */
import { mkdtempSync, rmSync, statSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Db } from "../../server/db/database";
import { connect } from "../client";
import { checkBooks } from "../invariants";
import { startProgram } from "../program";

let folder: string;
/**
 * A test that fails halfway leaves its program running, so the cleanup kills from this set.
 * Programs that were killed or ended before are in it too, and `kill` has to bear that.
 */
const running = new Set<ReturnType<typeof startProgram>>();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "start-"));
});
afterEach(async () => {
  for (const server of running) await server.kill();
  running.clear();
  rmSync(folder, { recursive: true, force: true });
});

function start(env: Record<string, string> = {}) {
  const program = startProgram(join(folder, "data"), env);
  running.add(program);
  return program;
}

test("a killed server keeps all that it has answered, its keys and its logins", async () => {
  const first = start();
  const { address, password } = await first.opened;
  const before = await connect(address);
  const token = ((await before.call("/login/does", { username: "demo", password })).info as { token: string }).token;
  const answered: string[] = [];
  // Has no end of its own: it calls itself until a request fails because the server is gone. Four
  // such chains run side by side, hence `allSettled`, which waits for all four, where
  // `Promise.all` would give up at the first failure.
  const ask = async (): Promise<void> => {
    const { info } = await before.call("/number/get", { token, module: "XSD" });
    answered.push((info as { number: string }).number);
    // The length is looked at right after the push, so exactly one chain meets 50. The others go
    // on asking while the kill is under way.
    if (answered.length === 50) void first.kill();
    return ask();
  };
  await Promise.allSettled([ask(), ask(), ask(), ask()]);
  expect(new Set(answered).size).toBe(answered.length);

  const second = await start().opened;
  expect(second.password).toBe(password);
  const after = await connect(second.address);
  expect(after.keys).toEqual(before.keys);
  const { info } = await after.call("/number/get", { token, module: "XSD" });
  expect(answered).not.toContain((info as { number: string }).number);
  for (const file of ["keys.json", "demo-password", "data.sqlite"]) {
    // The mask keeps the bits of group and others: mode 0600 gives 0, while 0644 would give 0o44
    // and fail.
    expect(statSync(join(folder, "data", file)).mode & 0o077).toBe(0);
  }
});

test("killed between two bills, the server has each sale that it answered once and whole", async () => {
  const first = start();
  const { address, password } = await first.opened;
  const before = await connect(address);
  const ask = await before.login("demo", password);
  const answered: string[] = [];
  const line = { goods: 1, attr: -1, warehouse: 1, nums: 1, price: 5, discount: 1, discountprice: 5, total: 5 };
  const sell = async (): Promise<void> => {
    const { info } = await ask("/number/get", { module: "XSD" });
    // The save carries the token that came with the number. A kill can fall between the two
    // requests, so a number counts as answered only after `success`.
    const { number, new_token } = info as { number: string; new_token: string };
    const head = { number, new_token, time: "2026-03-05 10:00:00", user: 1, customer: 1, account: 1, money: 2 };
    const reply = await ask("/sale/save", { ...head, method: "direct", tab: JSON.stringify([line]) });
    if (reply.state === "success") answered.push(number);
    if (answered.length === 20) void first.kill();
    return sell();
  };
  await Promise.allSettled([sell(), sell(), sell()]);
  expect(answered.length).toBeGreaterThanOrEqual(20);

  const second = await start().opened;
  const again = await (await connect(second.address)).login("demo", password);
  const { info: sales } = await again("/sale/lists", { customer: 1, limit: 1000 });
  const numbers = (sales as { number: string }[]).map(({ number }) => number);
  expect(new Set(numbers).size).toBe(numbers.length);
  // The list may hold more than was answered: a sale can be saved while its reply is lost with the
  // server. An answered sale that is absent from the list fails.
  expect(numbers).toEqual(expect.arrayContaining(answered));
  const db = new Db(join(folder, "data", "data.sqlite"));
  await checkBooks(db, again);
  db.close();
});

test("lists, answered on threads of their own, show what was saved just before and refuse in their own words", async () => {
  const { address, password } = await start().opened;
  const ask = await (await connect(address)).login("demo", password);
  for (const name of ["瓶", "罐", "桶"]) {
    await ask("/unit/save", { name });
    expect((await ask("/unit/lists", { limit: 1 })).info).toMatchObject([{ name }]);
  }
  const refused = await ask("/sale/infoLists", { start_time: "yesterday" });
  expect(refused).toEqual({ state: "error", info: "时间格式不正确" });
});

test("the built application comes compressed, with keys given at start", async () => {
  const { address } = await start({ APP_KEY: "k", APP_SECRET: "s" }).opened;
  expect((await connect(address)).keys).toEqual({ app_key: "k", app_secret: "s" });
  const page = await fetch(`${address}/`);
  const html = await page.text();
  expect(page.headers.get("Cache-Control")).toBe("no-cache");
  const link = address + /src="(\/assets\/[^"]+)"/.exec(html)?.[1];
  const script = await fetch(link, { headers: { "Accept-Encoding": "gzip, br" } });
  expect(script.headers.get("Content-Encoding")).toBe("br");
  expect(script.headers.get("Cache-Control")).toContain("immutable");
  // With the slash written as `%2f`, `fetch` leaves the two dots in the address; a plain `/../`
  // would be resolved before the request is sent.
  expect((await fetch(`${address}/..%2fserver/main.js`)).status).toBe(404);
});

test("what hinders the start is told in one sentence", async () => {
  const other = createServer().listen(0, "127.0.0.1");
  await new Promise((done) => other.once("listening", done));
  const file = join(folder, "file");
  writeFileSync(file, "no certificate");
  const cases: [Record<string, string>, string][] = [
    [{ PORT: String((other.address() as AddressInfo).port) }, "PORT"],
    [{ DATA_DIR: join(file, "data") }, "DATA_DIR"],
    [{ DEMO: "no" }, "DEMO"],
    [{ TZ: "Asia/Shangai" }, "TZ"],
    [{ TZ: "asia/shanghai" }, "TZ"],
    [{ TZ: "+08:00" }, "TZ"],
    [{ TLS_CERT: join(folder, "none"), TLS_KEY: file }, "certificate"],
    [{ TLS_CERT: file, TLS_KEY: file }, "certificate"],
    [{ APP_KEY: "k" }, "APP_SECRET"],
  ];
  for (const [env, word] of cases) {
    const { code, output } = await start(env).ended;
    // A stack trace would make more than one line. Empty output also counts as one line, so the
    // next check asks for the word as well.
    expect([code, output.trim().split("\n").length], output).toEqual([1, 1]);
    expect(output).toContain(word);
  }
  other.close();
});

test("the start says in which time zone it counts", async () => {
  // In the form `CST-8` the sign is turned round: it lies eight hours east, so GMT+0800 is
  // expected. What `/etc/localtime` holds depends on the machine, so just `GMT` is asked for.
  const cases = [
    ["Asia/Shanghai", "GMT+0800"],
    ["CST-8", "GMT+0800"],
    ["UTC", "GMT+0000"],
    ["UTC0", "GMT+0000"],
    [":/etc/localtime", "GMT"],
  ] as const;
  for (const [TZ, zone] of cases) {
    const server = start({ TZ });
    await server.opened;
    await server.kill();
    expect((await server.ended).output, TZ).toContain(` ${zone}`);
  }
});
