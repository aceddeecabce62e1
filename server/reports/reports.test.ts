/*
 * Checks the reports on sales and purchases through real calls to a started server, with bills
 * posted by a trader helper. All tests share one server and its database, so bills posted by one
 * test remain for the next ones. Tests that expect exact figures for a period therefore use a
 * month of their own, while the last ones compare rows with sums over whatever has piled up.
 * Amounts are compared as the texts that the replies carry.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";

type Row = Record<string, string> & { goodsinfo: { id: number; name: string }; type: { nod: number } };

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
/**
 * The default month. Bills posted without a time are expected to fall into it, so tests that need
 * other dates pass their own.
 */
const period = { start_time: "2026-03-01 00:00", end_time: "2026-03-31 23:59" };

beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
});
afterAll(() => server?.close());

/**
 * Fields given by a test come last and so replace the period or the limit. The high limit keeps
 * the list on one page, without which sums over rows could miss some.
 */
const rowsOf = async (path: string, fields: Record<string, string | number> = {}, ask = owner) =>
  (await ask(path, { ...period, limit: 1000, ...fields })).info as Row[];
const totalsOf = async (path: string, fields: Record<string, string | number> = {}, ask = owner) =>
  (await ask(path, { ...period, ...fields })).info as Record<string, string>;
/**
 * Adds as floating point and rounds to two places at the end, which gives the same form as the
 * totals in a reply; no rows give 0.00.
 */
const sum = (rows: Row[], name: string) => rows.reduce((all, row) => all + Number(row[name]), 0).toFixed(2);

test("bought at 5.00, sold at 8.00, one taken back: every report tells it", async () => {
  const goods = shop.goods({ buy: 5 });
  await shop.post("purchase", [{ goods, nums: 10, price: 5 }]);
  // The lines come to 4 × 8 = 32.00. The discount field brings them to 30, which is 2.00 off, and
  // the further cost of 3 makes 33.00.
  const sale = await shop.post("sale", [{ goods, nums: 4, price: 8 }], { discount: 30, cost: 3 });
  await shop.post("reSale", [{ goods, nums: 1, price: 8 }], { sale_id: sale.id, actual: 8 });
  const [row] = await rowsOf("/profit_by_goods/lists");
  // Three pieces stay sold: 3 × 8 = 24.00 less 3 × 5 = 15.00 leaves 9.00, and 9 / 24 is 37.50%.
  expect(row).toMatchObject({ totalGoods: "3.00", totalVolume: "24.00", cost: "15.00", grossProfit: "9.00" });
  expect(row).toMatchObject({ avg: "8.00", grossProfitRate: "37.50%", warehouseinfo: null, attr: null });

  const bills = await rowsOf("/profit_by_bill/lists", { sortField: "number", sortType: "desc" });
  // Type 4 is the sale and 5 the return. The sale's gross is 32 - 20 = 12.00, and its net 12 - 2 +
  // 3 = 13.00. The return stands below zero as a row of its own.
  expect(bills.map((bill) => [bill.type.nod, bill.grossProfit, bill.netProfit, bill.actual])).toEqual(
    expect.arrayContaining([
      [4, "12.00", "13.00", "33.00"],
      [5, "-3.00", "-3.00", "-8.00"],
    ]),
  );
  const [customer] = await rowsOf("/profit_by_cus/lists");
  // The total is already net of the return, while bill counts the sale alone. The rate is 25%
  // whether taken from 1 of 4 pieces or from 8 of 32 in money.
  expect(customer).toMatchObject({
    total: "24.00",
    bill: 1,
    gross: "9.00",
    reTotal: "8.00",
    reBill: 1,
    reRate: "25.00%",
  });
  const [best] = await rowsOf("/rank/goodsFormList");
  expect(best).toMatchObject({ totalNums: "3.00", number: "暂无", attr: "" });
  const [person] = await rowsOf("/commission/countFormList", { type: "user" });
  expect(person).toMatchObject({ total_sale: "24.00", total_bill: 1, total_discount: "2.00", total_cost: "3.00" });
  // What was actually paid is 33 - 8 = 25.00. Gross leaves out the discount and the further cost,
  // so it agrees with the 9.00 of the goods report.
  expect(person).toMatchObject({ total_actual: "25.00", selling_cost: "15.00", total_gross: "9.00" });
  for (const path of ["/profit_by_goods/count", "/profit_by_bill/count"]) {
    // The net is the bills' 13.00 - 3.00, or equally the gross of 9.00 plus 3 and less 2.
    expect(await totalsOf(path)).toMatchObject({ totalBill: 1, sales: "24.00", cost: "15.00", netProfit: "10.00" });
  }
  const [bought] = await rowsOf("/purchase_by_goods/lists");
  // The customer's return is no purchase sent back, so all ten pieces remain and backGoods is
  // zero.
  expect(bought).toMatchObject({ totalGoods: "10.00", purchases: "50.00", backGoods: "0.00", avg: "5.00" });
});

test("costs and shares are whole cents: each row adds up, and what all came back cost nothing", async () => {
  const goods = shop.goods({ name: "十元三个" });
  // Three pieces for 10 in total cannot be split evenly into cents: 3 × 3.33 would be only 9.99.
  await shop.post("otPurchase", [{ goods, nums: 3, price: 3.33, total: 10 }]);
  const time = "2026-04-02 10:00:00";
  const april = { start_time: "2026-04-01", end_time: "2026-04-30" };
  const { id: type } = server.db.get<{ id: number }>("SELECT id FROM costtype")!;
  const other_cost = JSON.stringify([{ type, account: shop.account, money: 1 }]);
  const one = { goods, nums: 1, price: 5 };
  const sale = await shop.post("sale", [one, one, one], { time, other_cost });
  const figures = ["totalVolume", "costBef", "otherCost", "grossProfit"] as const;
  const { list } = (await owner("/profit_by_bill/detail", { number: sale.fields.number!, type: 4 })).info as {
    list: Row[];
  };
  // The shares follow rounded running totals: 3.33, 6.67 and 10.00 give 3.33, 3.34 and 3.33. The
  // other cost of 1 splits likewise. The middle line's gross is then 5 - 3.34 - 0.34 = 1.32.
  expect(list.map((line) => figures.map((name) => line[name]))).toEqual([
    ["5.00", "3.33", "0.33", "1.34"],
    ["5.00", "3.34", "0.34", "1.32"],
    ["5.00", "3.33", "0.33", "1.34"],
  ]);
  // The lines' gross of 1.34 + 1.32 + 1.34 is exactly 4.00, the same as 15 - 10 - 1.
  expect(await totalsOf("/profit_by_goods/count", april)).toMatchObject({ costBef: "10.00", grossProfit: "4.00" });
  for (let piece = 0; piece < 3; piece++) {
    await shop.post("reSale", [{ ...one, data: String(piece) }], { time, sale_id: sale.id, actual: 5 });
  }
  const [row] = await rowsOf("/profit_by_goods/lists", april);
  // Returning all three pieces one by one must give back exactly 10.00 of cost. The expense of 1
  // was spent on the sale and does not come back, hence the loss.
  expect(row).toMatchObject({ totalGoods: "0.00", costBef: "0.00", otherCost: "1.00", grossProfit: "-1.00" });
});

test("weighed goods show the price that they were bought and sold at, though their amounts were cut", async () => {
  const goods = shop.goods({ name: "散称" });
  const time = "2026-05-02 10:00:00";
  const may = { start_time: "2026-05-01", end_time: "2026-05-31" };
  // 7.3 × 5.35 is 39.055, but the total is given as 39.05. Dividing back gives 5.349…, which
  // rounds to the 5.35 expected below.
  await shop.post("purchase", [{ goods, nums: 7.3, price: 5.35, total: 39.05 }], { time });
  const sale = await shop.post("sale", [{ goods, nums: 7.3, price: 5.35, total: 39.05 }], { time });
  for (const path of ["profit_by_goods", "profit_by_bill", "purchase_by_goods", "purchase_by_bill"]) {
    // Matching against an array of one also demands exactly one row, which holds because nothing
    // else is posted in May.
    expect(await rowsOf(`/${path}/lists`, may), path).toMatchObject([{ avg: "5.35", tax_avg: "5.35" }]);
  }
  const detail = await owner("/profit_by_bill/detail", { number: sale.fields.number!, type: 4 });
  expect(detail.info).toMatchObject({ list: [{ price: "5.35", totalVolume: "39.05" }] });
});

test("a sale and a return with one number show their own lines", async () => {
  const goods = shop.goods({ name: "两张单" });
  await shop.post("otPurchase", [{ goods, nums: 9, price: 1 }]);
  await shop.post("sale", [{ goods, nums: 5, price: 2 }], { number: "A-1" });
  await shop.post("reSale", [{ goods, nums: 2, price: 2 }], { number: "A-1" });
  // The number alone does not tell the two bills apart, so the type has to be sent along with it.
  // The return's line has its quantity below zero.
  const linesOf = async (type: number) =>
    ((await owner("/profit_by_bill/detail", { number: "A-1", type })).info as { list: Row[] }).list;
  expect((await linesOf(4)).map(({ nums }) => nums)).toEqual(["5.00"]);
  expect((await linesOf(5)).map(({ nums }) => nums)).toEqual(["-2.00"]);
});

test("under every filter the rows add up to the sums, and warehouses to their goods", async () => {
  // Empty texts replace the default period, so the bills of the tests above take part as well.
  const everything = { start_time: "", end_time: "" };
  const { db } = server;
  const one = (sql: string) => db.get<{ id: number }>(sql)!.id;
  // Ids are read from the database, so the filters name records that bills and goods really use.
  const customer = one("SELECT customer AS id FROM bill WHERE kind = 'sale' LIMIT 1");
  const filters: Record<string, string | number>[] = [
    {},
    { openAttr: 1 },
    { zp: 1 },
    { type: 6 },
    { customer },
    { keyword: "茶" },
    { class: one("SELECT class AS id FROM goods WHERE class IS NOT NULL LIMIT 1") },
    { warehouse: one("SELECT warehouse AS id FROM book_stock WHERE type = 4 LIMIT 1") },
    { user: 1, account: one("SELECT account AS id FROM bill WHERE kind = 'sale' LIMIT 1") },
  ];
  for (const filter of filters) {
    const asked = { ...everything, ...filter };
    const totals = await totalsOf("/profit_by_goods/count", asked);
    const rows = await rowsOf("/profit_by_goods/lists", asked);
    for (const [name, whole] of Object.entries({ totalVolume: "sales", cost: "cost", grossProfit: "grossProfit" })) {
      // The filter goes into the message, because one loop covers them all and a bare difference
      // of amounts would not tell which failed.
      expect(sum(rows, name), `${name} with ${JSON.stringify(filter)}`).toBe(totals[whole]);
    }
    // A filter without rows has still been checked above, as 0.00 against the sums; only the
    // detail needs a goods to ask for.
    if (!rows.length) continue;
    const detail = { ...asked, goodsId: rows[0]!.goodsinfo.id };
    const { wareList } = (await owner("/profit_by_goods/detail", detail)).info as { wareList: Row[] };
    // One goods can take several rows, so all of its rows are added up before they are compared
    // with its warehouses.
    const same = rows.filter((row) => row.goodsinfo.id === rows[0]!.goodsinfo.id);
    expect(sum(wareList, "grossProfit")).toBe(sum(same, "grossProfit"));
  }
  const sums = {
    profit_by_cus: "gross",
    profit_by_bill: "grossProfit",
    purchase_by_goods: "purchases",
    purchase_by_bill: "purchases",
  };
  for (const [side, name] of Object.entries(sums)) {
    const totals = await totalsOf(`/${side}/count`, everything);
    const rows = await rowsOf(`/${side}/lists`, everything);
    expect(sum(rows, name), side).toBe(totals[name]);
  }
});

test("who may not see purchase prices finds no cost, profit or rate in any reply", async () => {
  // A user hired with purchase_price is expected to see costs as 0.00, so this code withholds,
  // whereas data_form is what opens the sums.
  const { call } = await server.hire(["data_form", "purchase_price"]);
  const [row] = await rowsOf("/profit_by_goods/lists", {}, call);
  expect(row).toMatchObject({ cost: "0.00", grossProfit: "0.00", grossProfitRate: "0.00", costBef: "0.00" });
  // Shows that the zeros above come from hiding, not from a row without sales.
  expect(row!.totalVolume).not.toBe("0.00");
  const [bought] = await rowsOf("/purchase_by_goods/lists", {}, call);
  expect(bought).toMatchObject({ purchases: "0.00", avg: "0.00", backPurchases: "0.00" });
  const nobody = await server.hire([]);
  // Without data_form the call still succeeds, but its sums and its count of bills are zero.
  expect(await totalsOf("/profit_by_goods/count", {}, nobody.call)).toMatchObject({ sales: "0.00", totalBill: 0 });
});

test("who sees a part of the sales only is not charged with the whole company's rent", async () => {
  const asked = { start_time: "", end_time: "" };
  const all = await totalsOf("/profit_by_goods/count", asked);
  // There must be an expense to hide; otherwise the zeros below would prove nothing.
  expect(Number(all.otP)).toBeGreaterThan(0);
  for (const kind of ["customer", "warehouse", "user"]) {
    const { id, call } = await server.hire(["data_form"]);
    // Each kind gets a new user, so a single grant has to be enough to count as seeing only a
    // part.
    server.db.insert("user_grant", { user: id, kind, record: 1, place: 0 });
    const seen = await totalsOf("/profit_by_bill/count", asked, call);
    expect(seen, kind).toMatchObject({ otG: "0.00", otP: "0.00" });
  }
});
