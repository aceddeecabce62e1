/*
 * Times a server's answers over books that hold a year of 1,000,000 bill lines. The year is
 * written once and the tests share that server and the signed-in `owner`, so what one test adds
 * stays for the next. The 100,000 extra customers therefore come in the last test, where they
 * cannot weigh on the other figures. Each request is repeated through `medianOf`, and the result
 * goes to `report`.
 */
import { afterAll, beforeAll, test } from "vitest";
import { trader } from "../test/bills";
import { sign, type Ask } from "../test/client";
import { startServer } from "../test/server";
import { addYear } from "./bills";
import { addCustomers } from "./customers";
import { medianOf, report } from "./report";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

beforeAll(async () => {
  server = await startServer();
  const start = performance.now();
  addYear(server.db, 1_000_000);
  report("server: a year of 1,000,000 bill lines is written", performance.now() - start, "ms", 120_000);
  // Writing the year is synchronous and blocks the event loop of this process; the pause lets
  // pending socket events be handled before the login.
  await new Promise((done) => setTimeout(done, 100)); // connections that ended meanwhile are noticed
  owner = await server.login();
});
// `server` is unset if it failed to start.
afterAll(() => server?.close());

async function timed(work: () => Promise<{ state: string; info?: unknown }>) {
  const start = performance.now();
  const reply = await work();
  // A refusal may come back quickly; without this check it would pass for a good time.
  if (reply.state !== "success") throw new Error(String(reply.info));
  return performance.now() - start;
}

const two = (value: number) => String(value).padStart(2, "0");
/** The last whole one. */
const month = () => {
  const today = new Date();
  // Day 0 of this month is the last day of the one before. In March of a leap year that is 29
  // February, so the period runs from the 1st to the 29th; in January it falls into December of
  // the previous year.
  const end = new Date(today.getFullYear(), today.getMonth(), 0);
  const start = `${end.getFullYear()}-${two(end.getMonth() + 1)}`;
  return { start_time: `${start}-01 00:00:00`, end_time: `${start}-${end.getDate()} 23:59:59` };
};

test("a sale of 100 lines, and lists and reports over a year", async () => {
  const { post } = trader(server.db, owner);
  // Numbers that start with G and end in 1, so the hundred goods are not direct neighbours.
  const goods = server.db.all<{ id: number; unit: number }>(
    "SELECT id, unit FROM goods WHERE number LIKE 'G%1' LIMIT 100",
  );
  const lines = goods.map(({ id, unit }) => ({ goods: id, unit, warehouse: 1, nums: 2, price: 8 }));
  const sale = await medianOf(async () => {
    let time = 0;
    // Takes the time that `post` hands to its callback, not the length of the whole call.
    const { reply } = await post("sale", lines, {}, (ms) => (time = ms));
    if (reply.state !== "success") throw new Error(String(reply.info));
    return time;
  });
  report("server: save and approve a sale of 100 lines", sale, "ms", 50);
  const profit = await medianOf(() => timed(() => owner("/profit_by_goods/count", month())));
  report("server: the month's profit over 1,000,000 bill lines", profit, "ms", 300);
  const lists: Record<string, Record<string, string>> = {
    "a page of 100,000 sales": {},
    "the unpaid ones": { billtype: "5" },
    "the sales of one goods": { keyword: "G54321" },
  };
  for (const [what, fields] of Object.entries(lists)) {
    report(`server: ${what}`, await medianOf(() => timed(() => owner("/sale/lists", fields))), "ms", 300);
  }
  const lineLists: Record<string, Record<string, string>> = {
    "as they come": {},
    "by amount": { sortField: "total", sortType: "desc" },
    "of a broad keyword by number": { keyword: "G", sortField: "number", sortType: "asc" },
    "of a specification": { spec: "1" },
    "of one goods": { number: "G54321" },
  };
  for (const [what, fields] of Object.entries(lineLists)) {
    const time = await medianOf(() => timed(() => owner("/sale/infoLists", fields)));
    report(`server: a page of 1,000,000 goods lines ${what}`, time, "ms", 500);
  }
});

test("the home page and the reports over a year", async () => {
  const home = await medianOf(async () => {
    let all = 0;
    // One request after the other, so the figure is the sum of the three times.
    for (const path of ["count", "capital", "chartInOutNew"]) all += await timed(() => owner(`/index/${path}`));
    return all;
  });
  report("server: the figures of the home page", home, "ms", 250);
  const reports: Record<string, [path: string, fields?: Record<string, string>]> = {
    "profit by goods": ["/profit_by_goods/lists"],
    "profit by goods and item": ["/profit_by_goods/lists", { openAttr: "1" }],
    "the profit of a keyword's goods": ["/profit_by_goods/count", { keyword: "G5" }],
    "profit by bill": ["/profit_by_bill/lists"],
    "the sums by bill": ["/profit_by_bill/count"],
    "profit by customer": ["/profit_by_cus/lists"],
    "what sold best": ["/rank/goodsFormList"],
    "who sold most": ["/commission/countFormList", { type: "user" }],
  };
  for (const [what, [path, fields]] of Object.entries(reports)) {
    // The entries of the array are awaited in turn, so the two measurements never load the server
    // together. The second leaves out the period; spreading undefined `fields` in the first adds
    // nothing.
    const [aMonth, aYear] = [
      await medianOf(() => timed(() => owner(path, { ...month(), ...fields }))),
      await medianOf(() => timed(() => owner(path, fields))),
    ];
    report(`server: ${what}, a month`, aMonth, "ms", 300);
    report(`server: ${what}, the whole year`, aYear, "ms", 600);
  }
});

test("who owes how much, and one customer's 2,500 rows", async () => {
  addCustomers(server.db, 100_000);
  await new Promise((done) => setTimeout(done, 500)); // connections that grew old meanwhile are closed
  // The 100,000 bills are dealt out in turn to 40 customers, which gives 2,500 to each, this one
  // included.
  const { customer } = server.db.get<{ customer: number }>("SELECT customer FROM bill WHERE number = 'Y1'")!;
  const owed = (path: string, fields: Record<string, string | number> = {}) =>
    medianOf(() => timed(() => owner(`/receivable_arrears/${path}`, fields)));
  report("server: debts of 100,000 customers by amount", await owed("lists", { sortField: "arrears" }), "ms", 150);
  report("server: their totals", await owed("count"), "ms", 100);
  // A page far from the first, so many rows come before it.
  report("server: a page of one customer's 2,500 rows", await owed("flowNew", { customer, page: 9 }), "ms", 50);
  const statement = await owner("/receivable_arrears/detail", { id: customer, cycleId: "all", orderAsc: 1 });
  // The string arrives percent-encoded and is decoded before it is sent on as a plain field.
  const encodeStr = decodeURIComponent((statement.info as { shareStr: string }).shareStr);
  const viewer = await server.call("/share/getToken", { encodeStr });
  const file = await medianOf(async () => {
    // Signed with the token of the shared statement, not the owner's, and before the clock starts.
    const query = new URLSearchParams(sign(server.keys, viewer.info as { token: string }));
    const start = performance.now();
    const reply = await fetch(`${server.address}/api/arrears/exportFlowEntNew?${query}`);
    if (!reply.ok) throw new Error(await reply.text());
    // `fetch` resolves as soon as the headers are there; reading the body to its end makes the
    // whole file count.
    await reply.arrayBuffer();
    return performance.now() - start;
  });
  report("server: his statement as a spreadsheet", file, "ms", 300);
});
