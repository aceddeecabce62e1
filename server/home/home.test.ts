/*
 * Compares the figures of the home page with the lists and reports behind them, through calls to a
 * running server. The tests share that server and its database, so bills posted by one are still
 * there for the next. They therefore compare growth, or one reply with another, instead of relying
 * on fixed totals.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { now } from "../calls/fields";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
// `server` is still undefined if the start failed, and the `?.` keeps that first error from being
// joined by a second.
afterAll(() => server?.close());

type Figures = Record<string, string | number>;
const infoOf = async (ask: Ask, path: string, fields = {}) => (await ask(path, fields)).info as Figures;

/** The list behind each counter, as its tap opens it. */
const lists: Record<string, [path: string, fields?: Record<string, string>]> = {
  roomWarningNums: ["/room_warning/lists"],
  cusNums: ["/customer/lists"],
  sorFhNums: ["/sor/lists", { flag: "fh" }],
  borFhNums: ["/bor/lists", { flag: "sh" }],
  saleShNums: ["/sale/lists", { flag: "dsh" }],
  sorShNums: ["/sor/lists", { flag: "dsh" }],
  purchaseShNums: ["/purchase/lists", { flag: "dsh" }],
  borShNums: ["/bor/lists", { flag: "dsh" }],
};

/** Choosers ask for the customers, too, so that list refuses nobody. */
async function agree(ask: Ask, seesCustomers = false) {
  // Fetches the counters once, then holds each against its own list as the same user sees it.
  const counts = await infoOf(ask, "/index/count");
  if (!seesCustomers) expect(counts.cusNums).toBe(0);
  for (const [name, [path, fields = {}]] of Object.entries(lists)) {
    if (name === "cusNums" && !seesCustomers) continue;
    // One row is enough, since `count` tells of the whole list. A refused list must go with a
    // counter of 0, not with a failed home page.
    const reply = await ask(path, { limit: 1, ...fields });
    expect(counts[name], name).toBe(reply.state === "success" ? reply.count : 0);
  }
  const total = await infoOf(ask, "/room/getTotal");
  expect(counts.roomNums).toBe(total.stock);
  return counts;
}

test("each figure equals the list that its tap opens, for everybody", async () => {
  const owner = await server.login();
  const counts = await agree(owner, true);
  // The product is 0 as soon as one of the three is 0, so this proves that the comparison above
  // did not merely match zeros with zeros.
  expect(Number(counts.saleShNums) * Number(counts.sorFhNums) * Number(counts.borFhNums)).toBeGreaterThan(0);
  await agree(await server.login("clerk"));
  await agree(await server.login("keeper"));

  // A hired user with a few rights, then narrowed to customer 3 and warehouse 2: the counters must
  // follow such limits as well, which leaves one customer to count.
  const { id, call } = await server.hire(["sale_form", "sor_form", "customer_form", "room_add", "index_sale_form"]);
  const arr = JSON.stringify([
    { name: "customer", info: ["3"] },
    { name: "db_warehouse", info: ["2"] },
  ]);
  await owner("/auth/set_auth", { id, arr });
  expect((await agree(call, true)).cusNums).toBe(1);
});

test("today's sales are those of the report, and what was sold yesterday is not among them", async () => {
  const owner = await server.login();
  const shop = trader(server.db, owner);
  // Other bills of today may be there already, so the figures are read before and after.
  const before = await infoOf(owner, "/index/count");
  const goods = shop.goods({ buy: 5 });
  await shop.post("purchase", [{ goods, nums: 10, price: 5 }]);
  await shop.post("sale", [{ goods, nums: 2, price: 8 }], { time: now(), money: 16 });
  // 86,400,000 ms is one day. Were this sale counted too, sales would grow by 32.00 instead of
  // 16.00.
  await shop.post("sale", [{ goods, nums: 2, price: 8 }], { time: now(new Date(Date.now() - 86_400_000)), money: 16 });
  const after = await infoOf(owner, "/index/count");
  const grown = (name: string) => (Number(after[name]) - Number(before[name])).toFixed(2);
  // Two sold at 8 make 16.00; less their cost of 2 × 5, a gross profit of 6.00; one bill; 16.00
  // received.
  expect(["sales", "grosssales", "numbers", "money"].map(grown)).toEqual(["16.00", "6.00", "1.00", "16.00"]);
  const today = now().slice(0, 10);
  const report = await infoOf(owner, "/profit_by_goods/count", {
    start_time: `${today} 00:00`,
    end_time: `${today} 23:59`,
  });
  expect(after.sales).toBe(report.sales);
  const flow = (await owner("/index/chartInOutNew")).info as { in: number[]; day: number };
  // The last entry of the chart is today, and there is one entry for each of its `day` days.
  expect([flow.in.length, flow.in.at(-1)]).toEqual([flow.day, Number(report.sales)]);
});

test("the assets are the sum of their lists; hidden prices leave the stock out", async () => {
  const owner = await server.login();
  const assets = await infoOf(owner, "/index/capital");
  expect(assets).toMatchObject({
    accountAmt: (await infoOf(owner, "/account/count")).now,
    productAmt: (await infoOf(owner, "/room/getTotal")).stockMoney,
    receiveAmt: (await infoOf(owner, "/receivable_arrears/count")).totalArrears,
    repayAmt: (await infoOf(owner, "/pay_arrears/count")).totalArrears,
  });
  // `map` gives a plain `number[]`; the cast tells the compiler that there are exactly four.
  const [account, stock, owed, owing] = ["accountAmt", "productAmt", "receiveAmt", "repayAmt"].map((name) =>
    Number(assets[name]),
  ) as [number, number, number, number];
  // Compared to two decimals, as adding binary fractions may leave a tiny remainder.
  expect(Number(assets.totalmoney)).toBeCloseTo(account + stock + owed - owing, 2);

  // In this test "purchase_price" is a code that hides: the stock shows 0.00 and the total must
  // shrink by the same amount, or the difference would reveal it.
  const { call } = await server.hire(["index_assets_form", "purchase_price"]);
  const seen = await infoOf(call, "/index/capital");
  expect(seen.productAmt).toBe("0.00");
  expect(Number(seen.totalmoney)).toBeCloseTo(account + owed - owing, 2);
  // Somebody without rights gets zeros, not a refusal.
  expect(await infoOf((await server.hire([])).call, "/index/capital")).toMatchObject({
    totalmoney: "0.00",
    receiveAmt: "0.00",
  });
});

test("the chart of the last days tells no purchases to users from whom purchase prices are hidden", async () => {
  const owner = await server.login();
  const shop = trader(server.db, owner);
  const goods = shop.goods();
  await shop.post("purchase", [{ goods, nums: 10, price: 5 }], { time: now() });
  await shop.post("sale", [{ goods, nums: 2, price: 8 }], { time: now() });
  const chart = async (ask: Ask) => (await ask("/index/chartInOutNew")).info as { in: number[]; out: number[] };
  const whole = await chart(owner);
  const none = whole.in.map(() => 0);
  // Both series need a real figure for today, else the zeros expected below would prove nothing.
  expect([whole.in.at(-1), whole.out.at(-1)]).not.toContain(0);
  const hiding = async (code: "purchase_price" | "sale_price") =>
    chart((await server.hire(["index_cash_form", code])).call);
  expect(await hiding("purchase_price")).toMatchObject({ in: whole.in, out: none });
  // Hidden sale prices change neither series; what is hidden here hangs on purchase prices alone.
  expect(await hiding("sale_price")).toMatchObject({ in: whole.in, out: whole.out });
});
