/*
 * Posts bills while the optional features are on, turns some of them off, saves the old bills
 * again and checks that nothing they held is lost. The tests share one server, and `beforeEach`
 * turns the features back on because most tests end with something switched off. The first test
 * goes through the table of features with a purchase, a sale and a transfer; the later ones change
 * quantities or copy a line while batches, points or serial numbers are off. After each test
 * `checkBooks` runs over the books.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { balance } from "../books/books";
import { saveCompany, saveSettings, type Settings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
beforeEach(() => {
  const pieces = { enable_batch: "1", enable_quality: "1", enable_serial: "1", enable_nums1: "1" };
  saveSettings(server.db, { ...pieces, open_salesman: "1", integral_open: "1", tax_open: "1", isCanZp: "1" });
  saveSettings(server.db, { not_zero_sale: "1" });
  saveCompany(server.db, { isCanCz: "1", isCanNumsF: "1" });
});
afterEach(() => checkBooks(server.db, owner));
afterAll(() => server?.close());

const done = { state: "success" };
/**
 * Empty rows are left out, so a batch that is used up looks the same as one that was not there.
 */
const stockOf = (goods: number) =>
  server.db.all(
    `SELECT warehouse, batch, product_time, amount, nums1, cost FROM stock WHERE goods = ? AND amount <> 0
     ORDER BY warehouse, batch`,
    goods,
  );

/**
 * One row of the table below: which switches to turn, and what the screen then sends in place of
 * the stored values.
 */
interface Feature {
  settings?: Partial<Settings>;
  company?: Parameters<typeof saveCompany>[1];
  /** What a screen without the feature says of each line, and of the bill. */
  line?: object;
  /**
   * A value may be undefined, because a key with undefined survives a spread and can cover a
   * loaded value, which a missing key cannot.
   */
  head?: Record<string, string | undefined>;
}
/**
 * The keys go into the test titles. Batch, shelf life and serial number are also turned off
 * together, since then a line has none of the three left to tell which pieces it means. Entries
 * with neither `line` nor `head` just turn the switch and send the bill as it was loaded.
 */
const features: Record<string, Feature> = {
  批次: { settings: { enable_batch: "0" }, line: { batch: "", empty_batch: 0 } },
  保质期: { settings: { enable_quality: "0" }, line: { product_time_str: "" } },
  串码: { settings: { enable_serial: "0" }, line: { serial: "" } },
  "批次、保质期和串码": {
    settings: { enable_batch: "0", enable_quality: "0", enable_serial: "0" },
    line: { batch: "", empty_batch: 0, product_time_str: "", serial: "" },
  },
  双库存: { settings: { enable_nums1: "0" } },
  税率: { settings: { tax_open: "0" } },
  赠品: { settings: { isCanZp: "0" } },
  业务员: { settings: { open_salesman: "0" }, head: { salesman: "" } },
  积分: { settings: { integral_open: "0" } },
  储值: { company: { isCanCz: "0" }, head: { balance: undefined } },
  负数量: { company: { isCanNumsF: "0" } },
};

test.each(Object.entries(features))("without %s, old bills are saved again as they were", async (_, feature) => {
  const { post, goods: make, add, customer, account, settle, saveAgain } = trader(server.db, owner);
  const goods = make();
  const other = make();
  const salesman = add("salesman");
  const towarehouse = add("warehouse");
  // Puts 50 into the customer's stored balance, so that the sale can pay 7 from it.
  await settle("store", 50);
  // A1 is the older batch and is not sold from. If a line with its batch blanked were served from
  // the oldest stock, it would take A1 and the comparison would fail.
  const old = { batch: "A1", product_time_str: "2026-01-01" };
  const young = { batch: "A2", product_time_str: "2026-02-01" };
  const purchase = await post("purchase", [
    { goods, nums: 3, price: 5, ...old, serial: "N1,N2,N3", nums1: 3 },
    { goods, nums: 4, price: 5, ...young, serial: "M1,M2,M3,M4", nums1: 4 },
  ]);
  const taxed = { tax_rate: 13, tax_price: 11.3, tax: 2.6, tax_total: 22.6, tax_discountprice: 11.3 };
  // Three kinds of line in one sale: a taxed one, a gift at price 0 and a negative quantity. Each
  // depends on a different switch of the table.
  const sale = await post(
    "sale",
    [
      { goods, nums: 2, price: 10, ...young, serial: "M1,M2", nums1: 2, ...taxed },
      { goods, nums: 1, price: 0, ...young, serial: "M3", zp: "1" },
      { goods: other, nums: -1, price: 2 },
    ],
    { salesman, balance: 7 },
  );
  // Moves the last piece of A2. The first warehouse then holds no more of that batch, so saving
  // the sale again works only if its own pieces are counted as free first.
  const transfer = await post("allocation", [{ goods, nums: 1, price: 0, ...young, serial: "M4" }], { towarehouse });
  const bills = { purchase, sale, allocation: transfer };
  for (const { reply } of Object.values(bills)) expect(reply).toMatchObject(done);

  // Called before and after the change. The bill's note is not read here, because saving again
  // alters it on purpose.
  const held = () => ({
    lines: server.db.all(
      `SELECT bill, place, batch, empty_batch, product_time, serial, nums, nums1, zp, total, tax, tax_total
       FROM bill_line WHERE bill IN (?, ?, ?) ORDER BY bill, place`,
      purchase.id,
      sale.id,
      transfer.id,
    ),
    head: server.db.get("SELECT salesman, balance, debt, integral_val FROM bill WHERE id = ?", sale.id),
    stock: stockOf(goods),
    balances: (["stored", "points", "customer"] as const).map((book) => balance(server.db, book, customer)),
    money: balance(server.db, "account", account),
  });
  const before = held();
  // Points follow the amount with tax: 22.6 for the taxed line, 0 for the gift and -2 for the
  // negative one make 20.6.
  expect(before.head).toMatchObject({ salesman, balance: "7", integral_val: "20.6" });

  saveSettings(server.db, feature.settings ?? {});
  saveCompany(server.db, feature.company ?? {});
  for (const [kind, { id }] of Object.entries(bills) as [keyof typeof bills, { id: number }][]) {
    // The new note makes each save a real change. `towarehouse` goes along with all three kinds,
    // though it is the transfer that needs a destination.
    const more = { ...feature.head, data: "新备注", towarehouse };
    // The second argument of `expect` names the kind of bill in the failure message.
    expect(await saveAgain(kind, id, more, feature.line), kind).toMatchObject(done);
  }
  expect(held()).toEqual(before);
});

const short = { state: "error", info: "[ 茶 ]库存不足" };
/** Five lie in each of two batches, and three of A2 were sold. */
test.each([
  { name: "fewer", nums: 1, left: { A1: "5", A2: "4" } },
  { name: "more than its batch has", nums: 6, left: { A1: "4" } },
  { name: "as many, when others have sold its batch", nums: 3, soldOut: true, left: { A1: "2" } },
  { name: "more than there is", nums: 11, left: { A1: "5", A2: "2" }, reply: short },
])("without batches a sale takes its own first: $name", async ({ nums, soldOut, left, reply = done }) => {
  // Saving again first frees the sale's own 3, so A2 counts as 5. Then 1 leaves 4 there; 6 empties
  // A2 and takes 1 from A1; 11 is more than the 10 there are, so the bill stays as it was, with A2
  // at 2.
  const { post, goods: make, saveAgain, audit } = trader(server.db, owner);
  const goods = make({ name: "茶" });
  const of = (batch: string, count: number) => ({ goods, nums: count, price: 5, batch });
  await post("purchase", [of("A1", 5), of("A2", 5)]);
  const sale = await post("sale", [of("A2", 3)]);
  // The sale is reversed first, or A2 would not have the 5 pieces the other sale takes. After that
  // only A1 has stock, so the 3 must come from there and leave 2.
  if (soldOut) {
    await audit("sale", sale.id, "f");
    await post("sale", [of("A2", 5)]);
  }
  saveSettings(server.db, { enable_batch: "0" });
  // Keyed by batch, which is enough because the goods lie in a single warehouse.
  const leftNow = () =>
    Object.fromEntries(
      server.db
        .all<{ batch: string; amount: string }>(
          "SELECT batch, amount FROM stock WHERE goods = ? AND amount <> 0",
          goods,
        )
        .map(({ batch, amount }) => [batch, amount]),
    );
  if (soldOut) {
    expect(await audit("sale", sale.id, "z"), "approved as it is").toMatchObject(reply);
    expect(leftNow()).toEqual(left);
  }
  // The blank batch is what a screen without batches sends. The totals must follow the quantity at
  // price 5, so 6 pieces make 30.
  const changed = { nums, total: nums * 5, batch: "" };
  const head = { discount: nums * 5, actual: nums * 5 };
  expect(await saveAgain("sale", sale.id, head, changed)).toMatchObject(reply);
  expect(leftNow()).toEqual(left);
  // The line keeps the batch it was written with, even where the pieces were taken from A1.
  expect(server.db.get("SELECT batch FROM bill_line WHERE bill = ?", sale.id)).toEqual({ batch: "A2" });
});

test("without batches, a purchase may bring less than was sold of its batch, as long as there are others", async () => {
  const { post, goods: make, saveAgain } = trader(server.db, owner);
  const goods = make({ name: "茶" });
  const { id } = await post("purchase", [{ goods, nums: 5, price: 5, batch: "A1" }]);
  await post("purchase", [{ goods, nums: 5, price: 5, batch: "A2" }]);
  await post("sale", [{ goods, nums: 4, price: 8, batch: "A1" }]);
  // Changes the quantity of the first purchase and brings its amounts along: 2 pieces make 10.
  const bringing = (nums: number) => {
    const due = nums * 5;
    return saveAgain("purchase", id, { discount: due, actual: due }, { nums, total: due });
  };
  // With batches on, A1 alone counts: 2 brought and 4 sold would leave -2.
  expect(await bringing(2)).toMatchObject(short);
  saveSettings(server.db, { enable_batch: "0" });
  // Without batches both count together: 2 + 5 - 4 = 3. That is why a sale of 4 is refused next
  // and one of 3 goes through.
  expect(await bringing(2)).toMatchObject(done);
  expect(await post("sale", [{ goods, nums: 4, price: 8 }])).toMatchObject({ reply: short });
  expect(await post("sale", [{ goods, nums: 3, price: 8 }])).toMatchObject({ reply: done });
});

test("without points, a customer keeps those of a sale that is changed", async () => {
  const { post, goods: make, customer, saveAgain } = trader(server.db, owner);
  const goods = make();
  await post("purchase", [{ goods, nums: 9, price: 5 }]);
  const { id } = await post("sale", [{ goods, nums: 2, price: 10 }]);
  saveSettings(server.db, { integral_open: "0" });
  expect(await saveAgain("sale", id, { discount: 30, actual: 30 }, { nums: 3, total: 30 })).toMatchObject(done);
  // The sale earned 20 points for 2 × 10. Raised to 30 with points off, it neither earns 10 more
  // nor loses the 20.
  expect(balance(server.db, "points", customer)).toBe("20");
});

test("without serial numbers, the copy of a line does not sell its piece again", async () => {
  const { post, goods: make, saveAgain } = trader(server.db, owner);
  const goods = make();
  await post("purchase", [{ goods, nums: 2, price: 5, serial: "N1,N2" }]);
  const { id } = await post("sale", [{ goods, nums: 1, price: 8, serial: "N1" }]);
  saveSettings(server.db, { enable_serial: "0" });
  const { chooseList } = (await owner("/sale/getInfo", { id })).info as { chooseList: object[] };
  const line = { ...chooseList[0], discount: 1 };
  // The copy has everything the loaded line has except the serial number. If that were filled in
  // from the stored line for both, N1 would be sold twice; it may go to the first line only.
  const tab = JSON.stringify([line, { ...line, serial: "" }]);
  expect(await saveAgain("sale", id, { tab, discount: 16, actual: 16 })).toMatchObject(done);
  const serials = server.db.all("SELECT serial FROM bill_line WHERE bill = ? ORDER BY place", id);
  expect(serials).toEqual([{ serial: "N1" }, { serial: "" }]);
});
