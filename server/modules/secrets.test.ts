import { afterAll, beforeAll, expect, test } from "vitest";
import { hidingCodes, rightCodes } from "../../contract/rights";
import { trader } from "../../test/bills";
import { sign } from "../../test/client";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";
import { startLogin } from "../calls/users";

type Fields = Record<string, string | number>;

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

const modules = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
const paths = Object.entries(modules).flatMap(([file, module]) =>
  Object.keys(module).map((verb) => `${file.slice(2, -3)}/${verb}`),
);

/** What a path must be told beside the ids of records before it answers: add a row for a new one. */
const further: Record<string, Fields[]> = {
  "finance_log/lists": ["gather", "payment", "hx_ygs", "hx_yus", "hx_ygf", "hx_yuf"].map((module) => ({ module })),
};

test("no path names a record, or a bill of one, that the user was not granted", async () => {
  const { db } = server;
  const shop = trader(db, await server.login());
  const secret = (table: string, row = {}) => db.insert(table, { name: "SECRET", ...row });
  const merchant = secret("merchant");
  const hidden = {
    ...{ customer: secret("customer"), supplier: secret("supplier"), warehouse: secret("warehouse") },
    ...{ account: secret("account"), merchant, user: secret("user", { user: "SECRET", password: "", merchant }) },
  };
  const goods = shop.goods();
  const bills: number[] = [];
  const bill = async (...[kind, lines, more]: Parameters<typeof shop.post>) => {
    const { reply, id } = await shop.post(kind, lines, { ...more, number: `SECRET${bills.length}`, data: "SECRET" });
    expect(reply).toMatchObject({ state: "success" });
    bills.push(id);
  };
  const line = { goods, nums: 1, price: 10 };
  await bill("sale", [line], { customer: hidden.customer });
  await bill("sale", [line], { user: hidden.user });
  await bill("sale", [line, { ...line, warehouse: hidden.warehouse }]);
  await bill("sale", [line], { account: hidden.account, money: 10 });
  await bill("purchase", [line], { supplier: hidden.supplier });
  await bill("allocation", [line], { towarehouse: hidden.warehouse });

  const { id: user } = await server.hire(rightCodes.filter((code) => !hidingCodes.some((hiding) => hiding === code)));
  const { customer, supplier, warehouse, account } = shop;
  const seen = { customer, supplier, warehouse, db_warehouse: warehouse, account, merchant: 1, user: 1 };
  for (const [kind, record] of Object.entries(seen)) db.insert("user_grant", { user, kind, record });

  const ids = [...new Set([...Object.values(hidden), ...bills, goods])];
  const asked: Fields[] = [
    {},
    ...ids.map((id) => ({ id, pid: id, idStr: id })),
    ...Object.entries(hidden).map(([name, id]) => ({ [name]: id })),
  ];
  const leaks = new Set<string>();
  for (const path of paths) {
    for (const fields of asked.flatMap((one) => (further[path] ?? [{}]).map((more) => ({ ...one, ...more })))) {
      const token = startLogin(db, user);
      db.run("BEGIN"); // whatever the path changes is taken back
      const reply = await server.call(`/${path}`, { method: "edit", limit: 1000, ...fields, token });
      db.run("ROLLBACK");
      if (JSON.stringify(reply).includes("SECRET")) leaks.add(path);
    }
  }
  expect(
    [...leaks],
    "These replies name what the caller may not see: use `granted` or `visible` in their lists",
  ).toEqual([]);
});

const forms = rightCodes.filter((code) => code.endsWith("_form"));
/** Gives the paths that tell a price to somebody with these rights, from whom it is hidden. */
async function pricesOf(side: "purchase" | "sale") {
  const { db } = server;
  const shop = trader(db, await server.login());
  const price = side === "purchase" ? 7777.77 : 8888.88;
  const goods = shop.goods({ buy: 10, sell: 10, retail: 10, [side === "purchase" ? "buy" : "sell"]: price });
  const keywords = db.get<{ name: string }>("SELECT name FROM goods WHERE id = ?", goods)!.name;
  const line = { goods, nums: 1, price };
  const ids = [goods];
  const kinds = side === "purchase" ? (["otPurchase", "purchase", "bor"] as const) : (["sale", "sor"] as const);
  for (const kind of kinds) {
    // Partly paid, so that a debt reads otherwise than the price.
    ids.push((await shop.post(kind, [line], kind === side ? { money: 1 } : {})).id);
  }
  return async (held: typeof forms) => {
    const { id: user } = await server.hire([...held, "room_add", `${side}_price`]);
    const found = new Set<string>();
    for (const path of paths) {
      for (const fields of further[path] ?? [{}]) {
        for (const id of ids) {
          for (const type of path.startsWith("goods/") ? ["1", "4"] : ["1"]) {
            const types = { type, chooseType: type, getType: "choose", method: "edit", isImg: 1 };
            const asked = { id, goodsId: id, keywords, limit: 1000, ...types };
            const token = startLogin(db, user);
            db.run("BEGIN"); // whatever the path changes is taken back
            const body = new URLSearchParams(sign(server.keys, { ...asked, ...fields, token }));
            const reply = await (await fetch(`${server.address}/api/${path}`, { method: "POST", body })).text();
            db.run("ROLLBACK");
            if (reply.replaceAll(",", "").includes(String(price))) found.add(path);
          }
        }
      }
    }
    return [...found].toSorted();
  };
}

test("a hidden price leaves only for who may use a form that posts it back", async () => {
  const sales = await pricesOf("sale");
  // Movements of goods tell what a sale brought whatever is hidden, but no cost.
  expect(await sales(forms), "Write these figures with `tellers`, or what a form needs with `priceShower`").toEqual([
    "room/flowing",
  ]);
  const seen = await pricesOf("purchase");
  expect(await seen(forms)).toEqual([]);
  expect(await seen([...forms, "sale_add", "sale_edit"])).toEqual([]);
  expect(await seen([...forms, "basics_edit"])).toEqual(["goods/getInfo"]);
  expect(await seen([...forms, "purchase_add"])).toContain("purchase/getInfo");
});
