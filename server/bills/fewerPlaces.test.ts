/*
 * Books amounts with three decimal places, lowers the company's setting to two and checks that
 * saving again does not shift balances or settlements by the digit that is no longer shown. Open
 * items are fetched from the server, turned into the lists that a screen posts, and settled by
 * payments and write-offs. Each test starts with three places and lowers them only once its first
 * bills are booked; the books are checked after each test with three places again.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
const setPlaces = (places: number) => saveSettings(server.db, { price_decimal_digits: String(places) });
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
beforeEach(() => setPlaces(3));
afterEach(async () => {
  setPlaces(3); // so that the sums of what is shown are exact
  await checkBooks(server.db, owner);
});
// The server is undefined if starting it failed; the question mark keeps that first error from
// being followed by a second one here.
afterAll(() => server?.close());

type Row = Record<string, unknown> & { surplus: string };
const done = { state: "success" };
const open = async (module: string, of: Record<string, number>) =>
  (await owner("/finance_log/lists", { module, ...of })).info as Row[];
/** As the chooser hands them over. */
const picked = (rows: Row[], amounts: (number | string)[] = []) =>
  JSON.stringify(rows.map((row, index) => ({ ...row, hx_cur: amounts[index] ?? row.surplus })));
const load = async (path: string, id: number) =>
  ((await owner(path, { id, method: "edit" })).info as { class: Record<string, unknown> }).class;

/** As its screen posts a saved bill that nobody has changed. */
async function sameAgain(kind: "gather" | "payment" | "writeoff", id: number) {
  const head = await load(`/${kind}/getInfo`, id);
  const lists = ["accountList", "billList", "billOutList", "billInList"];
  // A list that this kind of bill does not have is posted as an empty one, so one function serves
  // all three kinds.
  const rows: Record<string, string> = Object.fromEntries(
    lists.map((name) => [name, JSON.stringify(head[name] ?? [])]),
  );
  const { money = "", discount = "" } = head as { money?: string; discount?: string };
  return { ...rows, money, discount, id, hxMethod: "not", method: "exa" };
}

// Each row names the payment, the bill it pays, the partner, and the modules that list open
// advances and open debts.
test.each([
  ["gather", "sale", "customer", "hx_yus", "hx_ygs"],
  ["payment", "purchase", "supplier", "hx_yuf", "hx_ygf"],
] as const)("a %s and a write-off made with three places are saved as they are with two", async (...names) => {
  const [kind, bill, partner, advances, debts] = names;
  const trade = trader(server.db, owner);
  const { post, goods, account, settle } = trade;
  const of = { [partner]: trade[partner] };
  // The discount makes each bill come to 10.005 instead of 11, an amount whose last digit two
  // places cannot show.
  const owe = () => post(bill, [{ goods: goods(), nums: 1, price: 11 }], { discount: 10.005 });
  // The order matters: the first payment meets the first bill, the second comes while nothing is
  // owed and stays an advance, and the next bill gives the write-off a debt to set against it.
  await owe();
  const paid = await settle(kind, 10.005);
  const early = await settle(kind, 10.005);
  await owe();
  const cate = partner === "customer" ? 1 : 2;
  const sides = { billOutList: picked(await open(advances, of)), billInList: picked(await open(debts, of)) };
  const writeoff = await settle("writeoff", 0, { cate, ...sides });
  expect([paid.reply, early.reply, writeoff.reply]).toMatchObject([done, done, done]);
  setPlaces(2);

  const books = () => ({
    owed: balance(server.db, partner, trade[partner]),
    account: balance(server.db, "account", account),
    settled: server.db.all("SELECT item, amount FROM settlement WHERE bill IN (?, ?)", paid.id, writeoff.id),
  });
  const before = books();
  for (const [module, { fields, id }] of [[kind, paid] as const, ["writeoff", writeoff] as const]) {
    // The later spread wins: what the server has loaded replaces what was posted at first, and
    // fields that it does not return keep their first value.
    const again = { ...fields, ...(await sameAgain(module, id)) };
    expect(await owner(`/${module}/save`, again), module).toMatchObject(done);
  }
  expect(books()).toEqual(before);

  const again = await sameAgain(kind, paid.id);
  const billList = picked((await load(`/${kind}/getInfo`, paid.id)).billList as Row[], ["10.009"]);
  const accountList = JSON.stringify([{ account, money: "12.009" }]);
  const anew = { ...paid.fields, ...again, money: "12.009", accountList, billList };
  expect(await owner(`/${kind}/save`, anew)).toMatchObject(done);
  // The new money is cut from 12.009 to 12. The 10.009 typed for the settled share looks like the
  // stored 10.005 at two places, so hjhx keeps 10.005.
  expect(await load(`/${kind}/getInfo`, paid.id)).toMatchObject({ money: "12", hjhx: "10.005", bcys: "2" });
});

// In the first row the balance is 3.335 - 10 = -6.665 before the write-off. It takes 3.33 from the
// advance, which leaves 6.67, and closes the whole debt, so the hidden 0.005 goes too and the
// balance becomes -6.67.
test.each([
  { sold: [3.335], received: 10, shares: [3.33], owed: "-6.67", left: ["6.67"] },
  { sold: [3.335, 3.335], received: 6.66, shares: [3.33, 3.33], owed: "0", left: [] },
  { sold: [3.335], received: 3.335, shares: [3.33], owed: "0", left: [] },
])("a write-off settles what fewer places no longer show: $sold against $received", async (of) => {
  const { post, goods, customer, receive, settle, audit } = trader(server.db, owner);
  const owes = () => balance(server.db, "customer", customer);
  // The money comes before the sales, so it finds no debt and stays open as an advance.
  await receive(of.received);
  for (const total of of.sold) await post("sale", [{ goods: goods(), nums: 1, price: total, total }]);
  setPlaces(2);
  const before = owes();
  // Adding numbers can leave a binary remainder, so the sum is posted as text with exactly two
  // places.
  const amount = of.shares.reduce((sum, share) => sum + share, 0).toFixed(2);
  const billOutList = picked(await open("hx_yus", { customer }), [amount]);
  const billInList = picked(await open("hx_ygs", { customer }), of.shares);
  const { id, fields, reply } = await settle("writeoff", 0, { cate: 1, billOutList, billInList });
  expect(reply).toMatchObject(done);
  const books = async () => ({
    owed: owes(),
    debts: await open("hx_ygs", { customer }),
    left: (await open("hx_yus", { customer })).map(({ surplus }) => surplus),
  });
  const after = { owed: of.owed, debts: [], left: of.left };
  expect(await books()).toEqual(after);
  // Asked for with the write-off's id, the advance that it used is listed even when nothing of it
  // is left, as in the second and third rows.
  expect(await open("hx_yus", { customer, bill: id })).toHaveLength(1);

  expect(await owner("/writeoff/save", { ...fields, ...(await sameAgain("writeoff", id)) })).toMatchObject(done);
  expect(await books()).toEqual(after);
  // Auditing with f takes the write-off back, the hidden rest included, and z has to book the same
  // figures once more.
  expect(await audit("writeoff", id, "f")).toMatchObject(done);
  expect(owes()).toBe(before);
  expect(await audit("writeoff", id, "z")).toMatchObject(done);
  expect(await books()).toEqual(after);
});

test("other income of 10.005 stays that when it is saved again", async () => {
  const { account, add } = trader(server.db, owner);
  const income = { number: "QT1", time: "2026-03-05 10:00", user: 1, account, forceAud: 0, total: "10.005" };
  const fields = { ...income, incomeandpaytype: add("gp_type", { type: 1 }) };
  expect(await owner("/ot_gather/save", { ...fields, id: "", method: "direct" })).toMatchObject(done);
  setPlaces(2);
  const [row] = (await owner("/ot_gather/lists", { account })).info as [{ id: number }];
  expect(await owner("/ot_gather/save", { ...fields, id: row.id, method: "exa" })).toMatchObject(done);
  // A second booking would give 20.01 and a cut one 10.00; the same amount saved again replaces
  // the first without losing its last digit.
  expect(balance(server.db, "account", account)).toBe("10.005");
});
