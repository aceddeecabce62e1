/*
 * Tests, against a running server, that replies do not tell users what they may not see. Two tests
 * sweep over the verbs of all modules: one looks for records and bills outside the user's grants,
 * the other for hidden prices. A third saves goods whose opening stock lies partly in a warehouse
 * closed to the user. All share one server and its database, so each test makes its own shop data
 * and users, and the sweeps undo what a call changed.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { GoodsInfo } from "../../contract/replies/goods";
import { hidingCodes, rightCodes } from "../../contract/rights";
import { trader } from "../../test/bills";
import { sign, type Ask } from "../../test/client";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";
import { startLogin } from "../calls/users";

type Fields = Record<string, string | number>;

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
// The optional call covers a server that failed to start, so that the first error is not buried
// under a second.
afterAll(() => server?.close());

/**
 * Loads the modules by pattern, so a new module joins the sweeps without being listed here; test
 * files are left out.
 */
const modules = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
/**
 * Cuts "./" and ".ts" off the file name: "./room.ts" with the verb lists becomes "room/lists".
 */
const paths = Object.entries(modules).flatMap(([file, module]) =>
  Object.keys(module).map((verb) => `${file.slice(2, -3)}/${verb}`),
);

/** What a path must be told beside the ids of records before it answers: add a row for a new one. */
const further: Record<string, Fields[]> = {
  "finance_log/lists": ["gather", "payment", "hx_ygs", "hx_yus", "hx_ygf", "hx_yuf"].map((module) => ({ module })),
};

/** An opening stock whose quantity, cost and value stand in no other reply. */
const opening = { nums: "777.77", price: "888.88" };
/**
 * 777.77 × 888.88 is 691344.1976. The pattern stops at the decimal point, so the value is found
 * whatever number of decimals a reply shows. No match gives an empty list instead of null.
 */
const openingIn = (reply: unknown) => JSON.stringify(reply).match(/777\.77|888\.88|691344\./g) ?? [];

type Shop = ReturnType<typeof trader>;
interface GoodsForm {
  id: number;
  name: string;
  unit: number;
  attr: object[];
  start_stock: object[];
}
/**
 * The server takes attr and start_stock as JSON text inside the form, so both are encoded here.
 */
const postGoods = (ask: Ask, form: GoodsForm) =>
  ask("/goods/save", { ...form, attr: JSON.stringify(form.attr), start_stock: JSON.stringify(form.start_stock) });

const itemsNamed = (...names: string[]) =>
  names.map((name) => {
    // The names must already exist in the attr table; an unknown one fails here at once.
    const { id } = server.db.get<{ id: number }>("SELECT id FROM attr WHERE name = ?", name)!;
    return { nod: String(id), name };
  });

/** A goods that has its opening stock in this warehouse: in the first of its items, if it has any. */
async function goodsBegunIn(warehouse: number, { unit, add }: Shop, items: ReturnType<typeof itemsNamed>) {
  const id = add("goods", { unit });
  const { name } = server.db.get<{ name: string }>("SELECT name FROM goods WHERE id = ?", id)!;
  // A goods without items is posted with attr -1, otherwise the stock goes to the first item
  // alone.
  const start_stock = [{ warehouse, attr: items[0]?.nod ?? -1, ...opening }];
  // Posted with server.login rather than as the restricted user, since it must reach a warehouse
  // that is closed to him.
  const reply = await postGoods(await server.login(), { id, name, unit, attr: items, start_stock });
  expect(reply).toMatchObject({ state: "success" });
  return { id, name, unit };
}

test("no path names a record, or a bill of one, that the user was not granted", async () => {
  const { db } = server;
  const shop = trader(db, await server.login());
  // One marker in each hidden record makes a single text search over a reply enough.
  const secret = (table: string, row = {}) => db.insert(table, { name: "SECRET", ...row });
  // Made ahead of the others because the hidden user's row refers to it.
  const merchant = secret("merchant");
  const hidden = {
    customer: secret("customer"),
    supplier: secret("supplier"),
    warehouse: secret("warehouse"),
    account: secret("account"),
    merchant,
    user: secret("user", { user: "SECRET", password: "", merchant }),
  };
  const goods = shop.goods();
  const bills: number[] = [];
  // Takes the arguments of shop.post and marks number and remark as well. The count of bills so
  // far makes the numbers differ: SECRET0, SECRET1 and so on.
  const bill = async (...[kind, lines, more]: Parameters<typeof shop.post>) => {
    const { reply, id } = await shop.post(kind, lines, { ...more, number: `SECRET${bills.length}`, data: "SECRET" });
    expect(reply).toMatchObject({ state: "success" });
    bills.push(id);
  };
  const line = { goods, nums: 1, price: 10 };
  await bill("sale", [line], { customer: hidden.customer });
  await bill("sale", [line], { user: hidden.user });
  // Only the second line touches the hidden warehouse, so a check of the bill's head or first line
  // alone would not catch it.
  await bill("sale", [line, { ...line, warehouse: hidden.warehouse }]);
  await bill("sale", [line], { account: hidden.account, money: 10 });
  await bill("purchase", [line], { supplier: hidden.supplier });
  await bill("allocation", [line], { towarehouse: hidden.warehouse });
  const plain = await goodsBegunIn(hidden.warehouse, shop, []);
  const withItems = await goodsBegunIn(hidden.warehouse, shop, itemsNamed("白色", "灰色"));

  // The user holds the full set of rights except the hiding ones, so a missing reply is not due to
  // a missing right but to the grants under test.
  const { id: user } = await server.hire(rightCodes.filter((code) => !hidingCodes.some((hiding) => hiding === code)));
  const { customer, supplier, warehouse, account } = shop;
  // One visible record is granted for each kind, which sets the user's limits; none of the hidden
  // records is among them.
  const seen = { customer, supplier, warehouse, db_warehouse: warehouse, account, merchant: 1, user: 1 };
  for (const [kind, record] of Object.entries(seen)) db.insert("user_grant", { user, kind, record });

  // Ids from different tables may coincide, so the set spares repeated calls.
  const ids = [...new Set([...Object.values(hidden), ...bills, goods, plain.id, withItems.id])];
  // Each path is asked with nothing, with each id under three common field names, and with each
  // hidden record as a filter under its own name.
  const asked: Fields[] = [
    {},
    ...ids.map((id) => ({ id, pid: id, idStr: id })),
    ...Object.entries(hidden).map(([name, id]) => ({ [name]: id })),
  ];
  const leaks = new Set<string>();
  for (const path of paths) {
    // Joins each request with the extra fields of the path. A path without an entry in further
    // gets one empty set, so it is still asked once per request.
    for (const fields of asked.flatMap((one) => (further[path] ?? [{}]).map((more) => ({ ...one, ...more })))) {
      // The login is made before the transaction begins, so the rollback does not touch it.
      const token = startLogin(db, user);
      db.run("BEGIN"); // whatever the path changes is taken back
      const reply = await server.call(`/${path}`, { method: "edit", limit: 1000, ...fields, token });
      db.run("ROLLBACK");
      // Collects instead of failing at the first hit, so that one run names all the paths
      // concerned.
      if (JSON.stringify(reply).includes("SECRET") || openingIn(reply).length) leaks.add(path);
    }
  }
  expect(
    [...leaks],
    "These replies name what the caller may not see: use `granted` or `visible` in their lists",
  ).toEqual([]);
});

/** The opening stock that was loaded, as the editor of goods posts it back. */
function postedBack({ stockCfgRet, stockNumsCfgRet, stockPriceCfgRet }: GoodsInfo["storage"]) {
  // Without items a warehouse gives one entry with attr "-1"; with items it gives one per item,
  // and the cost is looked up by the same item id. An item without a cost is posted with an empty
  // price.
  return stockCfgRet.flatMap(({ id: warehouse, nums, price }) => {
    const ofItems = stockNumsCfgRet?.[warehouse];
    if (!ofItems) return [{ warehouse, attr: "-1", nums, price }];
    return ofItems.map(({ id: attr, val }) => {
      const cost = stockPriceCfgRet?.[warehouse]?.find((entry) => entry.id === attr)?.val ?? "";
      return { warehouse, attr, nums: val, price: cost };
    });
  });
}

test.each([
  ["a plain goods", []],
  ["a goods with items", ["白色", "灰色"]],
])("who saves %s neither reads nor changes what it began with where he may not look", async (_what, names) => {
  const { db } = server;
  const shop = trader(db, await server.login());
  const secret = shop.add("warehouse");
  const items = itemsNamed(...names);
  // The same "-1" stands for a goods without items, so one test body serves both cases.
  const [attr = "-1"] = items.map(({ nod }) => nod);
  // These rights allow goods to be loaded and saved, but the grants below open just one warehouse
  // to the user.
  const { id: user, call } = await server.hire(["basics_form", "basics_add", "basics_edit"]);
  for (const kind of ["warehouse", "db_warehouse"]) db.insert("user_grant", { user, kind, record: shop.warehouse });

  // Round figures: a sum of both would still show the secret one.
  const own = { warehouse: shop.warehouse, attr, nums: "1000", price: "1000" };
  // Reads the books directly, because the replies seen by the user must not show the hidden
  // figures.
  const begunWith = (goods: number, warehouse: number) =>
    db.get(
      "SELECT decimal(sum(amount)) AS nums, decimal(sum(value)) AS value FROM book_stock WHERE goods = ? AND warehouse = ?",
      goods,
      warehouse,
    );
  /** Saves a new goods with what `change` makes of the opening stock that the user was told. */
  async function save(change: (told: ReturnType<typeof postedBack>) => object[], offered = items) {
    // Each save starts from a fresh goods, so the attempts below do not influence one another.
    const goods = await goodsBegunIn(secret, shop, items);
    const load = () => call("/goods/getInfo", { id: goods.id });
    const loaded = await load();
    const { storage } = loaded.info as GoodsInfo;
    // This time the restricted user posts, with the stock he was told and then changed.
    const saved = await postGoods(call, { ...goods, attr: offered, start_stock: change(postedBack(storage)) });
    // Looks at all three replies: before the save, of the save, and after it.
    return {
      state: saved.state,
      told: openingIn([loaded, saved, await load()]),
      hidden: begunWith(goods.id, secret),
      own: begunWith(goods.id, shop.warehouse),
    };
  }

  const unharmed = { told: [], hidden: { nums: "777.77", value: "691344.1976" } };
  // 1000 × 1000 gives the value 1000000. Added to the hidden stock it would read 1691344.1976,
  // which openingIn still finds.
  const entered = { ...unharmed, state: "success", own: { nums: "1000", value: "1000000" } };
  const isOwn = (entry: { warehouse: number; attr: string }) =>
    entry.warehouse === own.warehouse && entry.attr === own.attr;
  // Replaces the entry for his own spot in what he was told. If no such entry had been told,
  // nothing would be entered and the comparison would fail.
  expect.soft(await save((told) => told.map((entry) => (isOwn(entry) ? own : entry)))).toEqual(entered);
  // Leaving the hidden stock out of the post must not be read as a wish to delete it, here and
  // with the empty list that follows.
  expect.soft(await save(() => [own])).toEqual(entered);
  expect.soft(await save(() => [])).toMatchObject({ ...unharmed, state: "success" });
  // Refused or passed over, these move nothing there.
  expect.soft(await save(() => [{ ...own, warehouse: secret }])).toMatchObject(unharmed);
  // A quantity of zero aimed at the hidden warehouse must not clear what lies there.
  expect.soft(await save(() => [{ ...own, warehouse: secret, nums: "0" }])).toMatchObject(unharmed);
  // Changes the items instead of the stock: a goods with items is posted without them, a plain one
  // is given an item.
  expect.soft(await save(() => [], items.length ? [] : itemsNamed("白色"))).toMatchObject(unharmed);
});

const forms = rightCodes.filter((code) => code.endsWith("_form"));
/** Gives the paths that tell a price to somebody with these rights, from whom it is hidden. */
async function pricesOf(side: "purchase" | "sale") {
  const { db } = server;
  const shop = trader(db, await server.login());
  // The two sides use different figures that appear nowhere else in the goods, so a hit points to
  // the price in question.
  const price = side === "purchase" ? 7777.77 : 8888.88;
  // The computed key comes last and replaces one of the round prices of 10.
  const goods = shop.goods({ buy: 10, sell: 10, retail: 10, [side === "purchase" ? "buy" : "sell"]: price });
  const keywords = db.get<{ name: string }>("SELECT name FROM goods WHERE id = ?", goods)!.name;
  const line = { goods, nums: 1, price };
  // Holds the goods first and then each bill posted below, so a path is tried with the ids of
  // both.
  const ids = [goods];
  const kinds = side === "purchase" ? (["otPurchase", "purchase", "bor"] as const) : (["sale", "sor"] as const);
  for (const kind of kinds) {
    // Partly paid, so that a debt reads otherwise than the price.
    ids.push((await shop.post(kind, [line], kind === side ? { money: 1 } : {})).id);
  }
  // Returns a function so that several sets of rights can be tried on the same goods and bills;
  // each call hires a new user.
  return async (held: typeof forms) => {
    // The last code hides the price of this side, whatever else the user holds.
    const { id: user } = await server.hire([...held, "room_add", `${side}_price`]);
    const found = new Set<string>();
    for (const path of paths) {
      for (const fields of further[path] ?? [{}]) {
        for (const id of ids) {
          // Paths under goods/ are asked with two types, the others with one.
          for (const type of path.startsWith("goods/") ? ["1", "4"] : ["1"]) {
            const types = { type, chooseType: type, getType: "choose", method: "edit", isImg: 1 };
            const asked = { id, goodsId: id, keywords, limit: 1000, ...types };
            const token = startLogin(db, user);
            db.run("BEGIN"); // whatever the path changes is taken back
            // Signs and posts the request by hand to get the raw text of the reply, which is
            // searched without being parsed.
            const body = new URLSearchParams(sign(server.keys, { ...asked, ...fields, token }));
            const reply = await (await fetch(`${server.address}/api/${path}`, { method: "POST", body })).text();
            db.run("ROLLBACK");
            // Commas are dropped first, so that 7,777.77 is found as 7777.77.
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
  // The right to write sales does not open the purchase price.
  expect(await seen([...forms, "sale_add", "sale_edit"])).toEqual([]);
  // Editing goods posts the price back, so this one path may tell it, and no other.
  expect(await seen([...forms, "basics_edit"])).toEqual(["goods/getInfo"]);
  // Checks only that the purchase form is among the paths; others may be there too.
  expect(await seen([...forms, "purchase_add"])).toContain("purchase/getInfo");
});
