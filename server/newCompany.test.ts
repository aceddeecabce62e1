/*
 * Starts a server without the demo records and checks that the company it makes can trade at once.
 * `succeed` fails the test, naming the path, unless a call reports success, so every step towards
 * a sale is itself checked. The tests share one server, and the first counts rows before anything
 * is added, so it has to stay first.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../test/client";
import { startServer } from "../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let ask: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  ask = await server.login();
});
afterAll(() => server?.close());

async function succeed(path: string, fields: Parameters<Ask>[1] = {}) {
  const reply = await ask(path, fields);
  expect(reply, path).toMatchObject({ state: "success" });
  return reply.info;
}
/**
 * Throws on an empty list, so it also proves that the company has such a record.
 */
const firstOf = async (module: string) => ((await succeed(`/${module}/lists`)) as { id: number }[])[0]!.id;

async function sellNewGoods() {
  await succeed("/goods/save", { name: "毛巾", unit: await firstOf("unit") });
  // Number and token are fetched for each sale and go back with the bill.
  const { number, new_token } = (await succeed("/number/get", { module: "XSD" })) as Record<
    "number" | "new_token",
    string
  >;
  const price = { price: 5, discount: 1, discountprice: 5, total: 5 };
  const line = { goods: await firstOf("goods"), attr: -1, warehouse: await firstOf("warehouse"), nums: 1, ...price };
  await succeed("/sale/save", {
    number,
    new_token,
    time: "2026-03-05 10:00:00",
    user: await firstOf("user"),
    customer: await firstOf("customer"),
    account: await firstOf("account"),
    method: "direct",
    money: 5,
    tab: JSON.stringify([line]),
  });
  // Exactly 5.00 on both runs: had the clearing left the first payment, the second would show
  // 10.00.
  expect(await succeed("/account/lists")).toMatchObject([{ name: "现金", balance: "5.00" }]);
}

test("a new company holds nothing of anybody else's, sells at once, and does so again after it was cleared", async () => {
  const rowsIn = (table: string) => server.db.get<{ rows: number }>(`SELECT count(*) AS rows FROM ${table}`)!.rows;
  const single = ["user", "merchant", "warehouse", "account", "customer"];
  const empty = ["goods", "supplier", "salesman", "brand", "bill", "book_account", "log"];
  // Filtering leaves the names of the tables that are wrong, so a failure says which.
  expect(single.filter((table) => rowsIn(table) !== 1)).toEqual([]);
  expect(empty.filter((table) => rowsIn(table) !== 0)).toEqual([]);

  await sellNewGoods();
  await succeed("/sys_cfg/reInit", { isKeepGoods: "0" });
  await sellNewGoods();
});

test("a new company has the grades that no screen makes: a wholesale customer pays his price", async () => {
  const grades = (await succeed("/customer_grade/all")) as { id: number; name: string }[];
  const { gradeList } = (await succeed("/goods/getGradeInfo")) as { gradeList: { pName: string; p_name: string }[] };
  // `pName` is the field in which goods carry the price of this grade, and `p_name` is the name by
  // which the grade is found.
  const { pName, p_name } = gradeList[0]!;
  await succeed("/goods/save", { name: "浴巾", unit: await firstOf("unit"), sell: 20, [pName]: 17 });
  await succeed("/customer/save", { name: "百货商行", grade: grades.find(({ name }) => name === p_name)!.id });
  // Relies on the newly saved customer standing first in the list. His grade then gives 17 where
  // the plain price is 20.
  const asked = { getType: "choose", keyword: "浴巾", chooseType: 4, person: await firstOf("customer") };
  expect(await succeed("/goods/lists", asked)).toMatchObject([{ gradePrice: "17" }]);
});
