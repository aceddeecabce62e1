/*
 * Starts real servers on a temporary folder, closes them and starts again on the same folder, to
 * check what a start keeps, refuses or renews. Each test has a folder of its own, and port 0 lets
 * the system choose a free port. No program is passed to createServer, so everything runs on the
 * test's own thread.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { Row } from "./db/database";
import { hits } from "./db/search";
import { goodsKind } from "./goods/save";
import { customer } from "./modules/customer";
import type { SearchedKind } from "./records/kind";
import { rememberRecord, renewSearch } from "./records/search";
import { createServer } from "./server";
import { readStartSettings } from "./startSettings";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "start-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const start = async (env = {}) =>
  createServer(readStartSettings({ PORT: "0", DATA_DIR: folder, ...env }), resolve("dist/app"));

test("two servers never share a folder, and the next one starts once the first has ended", async () => {
  const first = await start();
  await expect(start()).rejects.toThrow("Another server is running");
  await first.close();
  const next = await start();
  expect(next.firstLogin).toEqual(first.firstLogin);
  await next.close();
  const given = await start({ DEMO_PASSWORD: first.firstLogin?.password });
  expect(given.firstLogin).toBeUndefined(); // whoever gave it knows it, and the log need not
  await given.close();
});

test.each(["0", "1"])("DEMO changes nothing for a company that began with DEMO=%s", async (DEMO) => {
  const first = await start({ DEMO });
  const before = first.db.all("SELECT user FROM user");
  await first.close();
  // Asks for the opposite of what the folder began with. The same users and the same first login
  // afterwards show that DEMO no longer counts once the company exists.
  const next = await start({ DEMO: DEMO === "0" ? "1" : "0" });
  expect(next.firstLogin).toEqual(first.firstLogin);
  expect(next.db.all("SELECT user FROM user")).toEqual(before);
  await next.close();
});

test.each<{ kind: SearchedKind; row: Row; keyword: string }>([
  { kind: customer, row: { name: "王记", tel: "13800001111" }, keyword: "0000111" },
  { kind: goodsKind, row: { name: "花茶", code: "6901234567892" }, keyword: "234567892" },
])(
  "a $kind.table that an older program saved is found by what a keyword looks through now",
  async ({ kind, row, keyword }) => {
    const first = await start({ DEMO: "0" });
    const id = first.db.insert(kind.table, row);
    // Indexes the row by `number` alone, a field that neither row gives, so the keyword, which is
    // the tail of a telephone number or barcode, has nothing to match yet.
    const former = { table: kind.table, search: ["number"] };
    rememberRecord(first.db, former, id);
    renewSearch(first.db, [former]);
    const found = ({ db }: typeof first) => {
      const [sql, ...values] = hits(db, kind.table, keyword);
      return db.all(sql, ...values);
    };
    // Proves that the setup works: if the row were found already, the search after the next start
    // would pass even when that start renewed nothing.
    expect(found(first)).toEqual([]);
    await first.close();
    const next = await start();
    expect(found(next)).toEqual([{ found: id }]);
    await next.close();
  },
);

test("a server for the whole network names addresses that open from there", async () => {
  const server = await start({ HOST: "0.0.0.0" });
  for (const address of server.addresses) {
    expect(address).not.toContain("0.0.0.0");
    // Fetching a file shows that each address can really be opened, not merely that it reads well.
    expect((await fetch(new URL("config.js", address))).status).toBe(200);
  }
  await server.close();
});

// Three kinds of damage: JSON cut off after 10 bytes, a database whose first 100 bytes, SQLite's
// header, are overwritten, and one whose header is whole but whose middle is not. The last needs a
// file of at least 80,000 bytes, since Buffer.fill throws on an end beyond the buffer.
test.each([
  ["keys.json", (whole: Buffer) => whole.subarray(0, 10)],
  ["data.sqlite", (whole: Buffer) => Buffer.from(whole).fill(0x5a, 0, 100)],
  ["data.sqlite", (whole: Buffer) => Buffer.from(whole).fill(0x5a, whole.length / 2, whole.length / 2 + 40_000)],
])("a start refuses a damaged %s in one sentence, and leaves it as it is", async (name, damage) => {
  // A full start and close first, so that both files exist and nothing holds the folder when the
  // damage is written.
  await (await start()).close();
  const file = join(folder, name);
  const damaged = damage(readFileSync(file));
  writeFileSync(file, damaged);
  await expect(start()).rejects.toThrow(`${file} is damaged`);
  // Compares the bytes, so a start that repaired or replaced the file before refusing it would
  // fail here.
  expect(readFileSync(file).equals(damaged)).toBe(true);
});
