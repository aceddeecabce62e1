/*
 * Checks that lists sort Chinese names by sound. It starts a server, adds records and bills for
 * three names, then asks each reading path to sort by every name field that it accepts. The real
 * `list` runs under a spy, whose last call reveals those fields, so a new module is covered
 * without being entered here. Paths that need extra fields must be told them in `asked`.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { allBillKinds, billFacts } from "../../contract/bills";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";
import { list } from "../calls/lists";

// It goes on as ever, and tells by what each list can be sorted.
vi.mock(import("../calls/lists"), { spy: true });

type Fields = Record<string, string | number>;

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server?.close());

const files = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
/**
 * "./brand.ts" becomes "brand": two characters go from the front and three from the end.
 */
const modules = Object.entries(files).map(([file, module]) => ({ name: file.slice(2, -3), module }));
const readingPaths = modules.flatMap(({ name, module }) =>
  Object.keys(module)
    .filter((verb) => "read" in module[verb]! || "look" in module[verb]!)
    .map((verb) => `/${name}/${verb}`),
);
const billModules: string[] = allBillKinds.map((kind) => billFacts(kind).serverModule);
/** Whatever people give a name to. */
const recordKinds = modules
  .filter(({ name, module }) => module.lists && module.save && module.del && !billModules.includes(name))
  .map(({ name }) => name);

/** What a kind must be told beside the name. */
const needed: Record<string, Fields> = {
  user: { pwd: "123456" },
  attr: { pid: 1 },
  costtype: { type: 1 },
  gp_type: { type: 1 },
  goods: { quality_day: 30, stocktip: 100 }, // soon missing, and long expired
};
/** What a path must be told before it answers. */
const asked: Record<string, Fields[]> = {
  "/commission/countFormList": [{ type: "user" }, { type: "salesman" }],
  "/goods/pdLists": [{ warehouse: 1 }],
};

/**
 * The new id is taken as the highest in the table, so records must be added one after another.
 */
async function addRecord(kind: string, name: string): Promise<number> {
  const account: Fields = kind === "user" ? { user: name } : {};
  const reply = await owner(`/${kind}/save`, { id: "", name, ...account, ...needed[kind] });
  expect(reply, kind).toMatchObject({ state: "success" });
  return server.db.get<{ id: number }>(`SELECT max(id) AS id FROM ${kind}`)!.id;
}

/** A record of every kind that bears this name, and a bill of every kind that names them. */
async function addAll(name: string) {
  // The ids are gathered by kind, so that the bills below can point to the records just made.
  const ids: Record<string, number> = {};
  for (const kind of recordKinds) ids[kind] = await addRecord(kind, name);
  const { user = 0, customer = 0, supplier = 0, account = 0, salesman = 0, goods = 0, warehouse = 0 } = ids;
  const { post } = trader(server.db, owner);
  const line = { goods, warehouse, unit: "", price: 5, product_time_str: "2020-01-01" };
  const head = { user, customer, supplier, account, salesman };
  // The purchase must come first: it brings in 2, the sale takes 1, and 1 stays in stock for the
  // stock lists to show.
  for (const [kind, nums] of [
    ["purchase", 2],
    ["sale", 1],
  ] as const) {
    expect((await post(kind, [{ ...line, nums }], head)).reply, kind).toMatchObject({ state: "success" });
  }
  // The other kinds go straight into the table without lines, which is enough for a bill list to
  // show their names.
  for (const kind of allBillKinds) {
    if (kind === "purchase" || kind === "sale") continue;
    const number = `${kind}-${name}`;
    server.db.insert("bill", { kind, number, time: "2026-03-05 10:00:00", user, customer, supplier });
  }
}

/** By which names the list can be sorted. */
async function nameFields(path: string, fields: Fields): Promise<string[]> {
  // Without clearing, a path that never calls `list` would be judged by the call of the path
  // before it.
  vi.mocked(list).mockClear();
  const { info } = await owner(path, fields);
  const { sort = {} } = vi.mocked(list).mock.lastCall?.[1] ?? {};
  // An answer that isn't an array has no rows to compare, so it counts as accepting no names.
  const accepted = Array.isArray(info) ? Object.values(sort).flatMap((columns) => Object.keys(columns)) : [];
  return accepted.filter((field) => field === "name" || recordKinds.includes(field));
}

test("every list and report that can go by a name for 张, 阿, 波 goes by its sound", async () => {
  server.saveSettings({ user_opt: "1", enable_quality: "1" });
  // Added in this order, the names come out wrong by id, upwards or downwards, and by character
  // code too (张, 波, 阿). Only sorting by sound gives 阿, 波, 张.
  const names = ["张", "阿", "波"];
  for (const name of names) await addAll(name);
  // The quotes make the name match a whole text, not a part of one such as the bill number
  // "sale-张".
  const nameIn = (row: object) => names.find((name) => JSON.stringify(row).includes(`"${name}"`));

  const orders: Record<string, string> = {};
  for (const path of readingPaths) {
    for (const fields of asked[path] ?? [{}]) {
      for (const sortField of await nameFields(path, fields)) {
        const { info } = await owner(path, { ...fields, sortField, sortType: "asc", limit: 1000 });
        // Rows that bear none of the three names, such as those there from the start, are left
        // out.
        const found = (info as object[]).map(nameIn).filter(Boolean);
        orders[`${path} ${new URLSearchParams({ ...fields, sortField } as Record<string, string>)}`] = found.join();
      }
    }
  }
  // Two known lists are pinned, so that the test can't pass with nothing collected.
  expect(orders).toMatchObject({
    "/brand/lists sortField=name": "阿,波,张",
    "/sale/lists sortField=customer": "阿,波,张",
  });
  const wrong = Object.entries(orders).filter(([, order]) => order !== "阿,波,张");
  expect(wrong, "Sort names by `nameOrder`").toEqual([]);
});
