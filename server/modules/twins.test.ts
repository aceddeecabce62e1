/*
 * Checks that a user from whom a price is hidden cannot work it out from a list, report or count.
 * Two servers start from the same records and get the same bills, but for one price of the second
 * goods; a staff user on each then asks every path with the same fields. After `settled` has
 * removed what differs anyway, the replies must be equal letter by letter. The first difference of
 * each path is gathered in `tells`, so that one run names all the paths that give something away.
 */
import { copyFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { rightCodes } from "../../contract/rights";
import { trader } from "../../test/bills";
import { sign } from "../../test/client";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";
import { startLogin } from "../calls/users";

/**
 * Collected from the folder, so a module added later is asked too without a change here. Its file
 * name gives the path: `./unit.ts` with the verb `lists` becomes `/unit/lists`.
 */
const modules = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
/** Lists, reports and counts; `secrets.test.ts` asks the others. */
const paths = Object.entries(modules).flatMap(([file, module]) =>
  Object.entries(module).flatMap(([verb, access]) => ("read" in access ? [`/${file.slice(2, -3)}/${verb}`] : [])),
);

type Fields = Record<string, string | number>;
type Server = Awaited<ReturnType<typeof startServer>>;

/** Two companies with the same records under the same ids. */
async function startTwins(): Promise<[Server, Server]> {
  const first = await startServer();
  const folder = mkdtempSync(join(tmpdir(), "server-"));
  // Writes a whole copy of the open database into a new file, so the second company begins with
  // the same rows. This file and the keys must be in place before the second server starts on the
  // folder.
  first.db.run("VACUUM INTO ?", join(folder, "data.sqlite"));
  copyFileSync(join(first.db.folder, "keys.json"), join(folder, "keys.json"));
  const second = await startServer({ DATA_DIR: folder });
  onTestFinished(async () => {
    // Both servers are closed before the folder goes, since the second one works in it.
    await Promise.all([first.close(), second.close()]);
    rmSync(folder, { recursive: true, force: true });
  });
  return [first, second];
}

/** Trades three goods, the second at the `secret` price. Whole bills come to 1.00, so that no debt tells it. */
async function trade(server: Server, side: "cost" | "sale", secret: number) {
  const shop = trader(server.db, await server.login());
  const made: Fields[] = [];
  for (const [at, price] of [50, secret, 90].entries()) {
    const goods = shop.goods({ name: `杯${at}` });
    // For `cost` and a secret of 3.33 the second goods are bought at 3.33 and sold at 70; for
    // `sale` they are bought at 40 and sold at 3.33.
    const [bought, sold] = side === "cost" ? [price, 70] : [40, price];
    const line = (each: number, nums = 2) => [{ goods, nums, price: each }];
    const customer = shop.add("customer", { name: `客${at}` });
    const salesman = shop.add("salesman", { name: `员${at}` });
    for (const [kind, lines, more] of [
      ["otPurchase", line(bought), {}],
      ["purchase", line(bought), { discount: 1 }],
      ["bor", line(bought), {}],
      ["sor", line(sold), { customer }],
      ["sale", line(sold), { customer, salesman, discount: 1 }],
      ["otSale", line(sold, 1), {}],
    ] as const) {
      const number = `${kind}${at}`;
      const { id, reply } = await shop.post(kind, lines, { number, ...more });
      expect(reply).toMatchObject({ state: "success" });
      made.push({ id, number, pid: id }, { goodsId: goods, goods, id: goods }, { customer });
    }
  }
  return made;
}

/** What a path must be told before it answers. */
const further: Record<string, Fields> = {
  "/commission/countFormList": { type: "salesman" },
  "/finance_log/lists": { module: "gather" },
};

/** What differs between any two companies: keys of rows, names that a test counts, and when something was done. */
const settled = (reply: string) =>
  reply
    .replaceAll(/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g, "uuid")
    .replaceAll(/(warehouse|account|customer|supplier|unit|staff)\d+/g, "$1")
    .replaceAll(/\d\d:\d\d:\d\d|(x|textLength)="[\d.]+"/g, "");

/** Both replies from where they part. */
function difference(one: string, other: string) {
  // Parting at letter 100 shows letters 40 to 139 of both. If the first reply is merely the
  // beginning of the second, `at` is -1 and their first 39 letters are shown.
  const at = [...one].findIndex((letter, index) => letter !== other[index]);
  return [one, other].map((reply) => reply.slice(Math.max(at - 60, 0), at + 40));
}

const sortable = ["id", "name", "number", "time", "total", "money", "actual", "purchases", "stockMoney", "surplus"];

/** Names by which a list might sort: its own figures, and those that only some lists sort by. */
const figuresOf = (row: object) =>
  new Set([...sortable, ...Object.keys(row).filter((name) => /\d/.test(String(row[name as keyof typeof row])))]);

test.each([
  ["cost", "purchase_price"],
  ["sale", "sale_price"],
] as const)(
  "two companies that differ in a %s alone tell the same to who holds %s, in the same order",
  async (side, code) => {
    const twins = await startTwins();
    // 3.33 lies below the other two prices and 7777.77 above them, so a list sorted by the hidden
    // price would put the second goods at opposite ends in the two companies.
    const made = await Promise.all(twins.map((server, at) => trade(server, side, [3.33, 7777.77][at]!)));
    // Equal ids are a precondition: otherwise replies would differ by them and say nothing about
    // the price.
    expect(made[0]).toEqual(made[1]);
    const codes = [...rightCodes.filter((held) => held.endsWith("_form")), "room_add", code] as const;
    const staff = await Promise.all(
      twins.map(async (server) => ({ server, token: startLogin(server.db, (await server.hire(codes)).id) })),
    );
    const tells = new Map<string, string[]>();
    for (const path of paths) {
      if (side === "sale" && path === "/room/flowing") continue; // tells what a sale brought, whatever is hidden
      const ask = async (fields: Fields) => {
        const [one, other] = await Promise.all(
          staff.map(async ({ server: { address, keys }, token }) => {
            // Later fields win, so those of a single question can replace what `further` gives for
            // the path.
            const body = new URLSearchParams(sign(keys, { limit: 50, isImg: 1, ...further[path], ...fields, token }));
            return settled(await (await fetch(`${address}/api${path}`, { method: "POST", body })).text());
          }),
        );
        // Only the first difference of a path is kept, with the fields that brought it out.
        if (one !== other && !tells.has(path)) tells.set(path, [JSON.stringify(fields), ...difference(one!, other!)]);
        return one!.startsWith("{") ? (JSON.parse(one!) as { info?: unknown }).info : undefined;
      };
      const rows = await ask({});
      // Each goods leaves six bills with three sets of fields apiece, so entries 18 to 35 belong
      // to the second goods, whose price differs. The keywords are the two secrets themselves: a
      // search that matched on the price would find something in one company only.
      for (const fields of [...made[0]!.slice(18, 36), { keyword: "7777.77" }, { keyword: "3.33" }]) await ask(fields);
      // Fewer than two rows have no order that could tell anything.
      if (!Array.isArray(rows) || rows.length < 2) continue;
      for (const sortField of figuresOf(rows[0] as object)) {
        await ask({ sortField, sortType: "desc" });
      }
    }
    expect(Object.fromEntries(tells), "Say beside the figure, or the order, what it tells").toEqual({});
  },
  300_000,
);
