import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks, pictureOf } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server.close());

const start = () => trader(server.db, owner);
const done = { state: "success" };
const stockOf = (goods: number) =>
  server.db.get<{ amount: string; cost: string }>(
    "SELECT decimal(sum(amount)) AS amount, decimal(sum(cost)) AS cost FROM stock WHERE goods = ?",
    goods,
  );
const costOf = (bill: number) =>
  server.db.get<{ cost: string }>("SELECT decimal(-sum(cost)) AS cost FROM book_stock WHERE bill = ?", bill)?.cost;
const owes = (customer: number) => balance(server.db, "customer", customer);

test("bought at 5, sold at 8, one taken back", async () => {
  const { post, goods: make, customer } = start();
  const goods = make();
  await post("purchase", [{ goods, nums: 10, price: 5 }]);
  const sale = await post("sale", [{ goods, nums: 4, price: 8 }], { money: 12 });
  expect([owes(customer), costOf(sale.id)]).toEqual(["20", "20"]);
  const { info } = await owner("/re_sale/getInfoBySale", { method: "edit", id: sale.id });
  expect(info).toMatchObject({ class: { id: "", actual: "32" }, chooseList: [{ nums: "4", discount: "100" }] });
  const back = await post("reSale", [{ goods, nums: 1, price: 8 }], { sale_id: sale.id, actual: 8 });
  expect(back.reply).toMatchObject(done);
  expect(stockOf(goods)).toEqual({ amount: "7", cost: "35" });
  expect(owes(customer)).toBe("12");
  expect((await owner("/re_sale/getInfoBySale", { id: sale.id })).info).toMatchObject({ chooseList: [{ nums: "3" }] });
  const audit = await owner("/sale/auditing", { idStr: sale.id, direction: "f", forceAud: 1 });
  expect(audit).toMatchObject({ state: "error", info: "已有退货记录" });
});

test("a sale saved again keeps its cost, whatever was bought since", async () => {
  const { post, goods: make, saveAgain, audit } = start();
  const goods = make();
  const first = await post("purchase", [{ goods, nums: 10, price: 5 }]);
  const sale = await post("sale", [{ goods, nums: 4, price: 8 }]);
  await post("purchase", [{ goods, nums: 10, price: 8 }]);
  const before = await pictureOf(server.db, owner);
  expect(await saveAgain("sale", sale.id)).toMatchObject(done);
  expect(await pictureOf(server.db, owner)).toEqual(before);
  expect([costOf(sale.id), stockOf(goods)]).toEqual(["20", { amount: "16", cost: "110" }]);

  for (const [kind, id] of [
    ["sale", sale.id],
    ["purchase", first.id],
  ] as const) {
    expect(await audit(kind, id, "f")).toMatchObject(done);
  }
  expect(await audit("sale", sale.id, "z")).toMatchObject(done);
  expect(costOf(sale.id)).not.toBe("20");
  expect(await audit("purchase", first.id, "z")).toMatchObject(done);
  expect(await pictureOf(server.db, owner)).toEqual(before);
  expect(await audit("sale", sale.id, "z")).toMatchObject({ info: "单据已审核" });
});
