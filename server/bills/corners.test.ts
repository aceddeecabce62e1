/*
 * Runs bills through a real server, by the same requests that a client sends, and then compares
 * the stock and the books with figures worked out by hand. Most cases are rows of a table, played
 * step by step by one shared test; the longer ones have tests of their own. All share one server
 * and one database, so each makes its own goods and looks only at those. After every test the
 * books as a whole are checked, and then the settings that tests change most are put back.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { billKinds, type BillKind } from "../../contract/bills";
import type { StocktakeLine } from "../../contract/stocktake";
import { trader, type Line } from "../../test/bills";
import type { Ask } from "../../test/client";
import { postedCount } from "../../test/count";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
// The books are checked first, while the settings that the test worked under still hold; only then
// are they reset. Just the settings named here go back, so a story that turns on another one which
// could disturb later tests needs it added.
afterEach(async () => {
  await checkBooks(server.db, owner);
  const usual = { enable_batch: "0", enable_serial: "0", not_zero_sale: "0" };
  saveSettings(server.db, { ...usual, purchase_tax_open: "0", purchase_tax_price_open: "0" });
});
// `server` is still undefined if the start failed; the question mark keeps that first error from
// being buried under a second one.
afterAll(() => server?.close());

/**
 * A bill is a tuple; every other step is an object with a single key, by which `take` tells them
 * apart. Places in `again` and `gone` count from 0 over all bills made so far, stocktakes
 * included.
 */
type Step =
  | [kind: BillKind, ...lines: (Omit<Line, "goods"> & { isThere?: true })[]]
  /** Another 进货价, or a bill saved once more or deleted, by its place among them. */
  | { buy: string }
  | { set: Record<string, string> }
  | { again: number }
  | { gone: number }
  /** So many lie there. */
  | { counted: number };

/**
 * `left` is ordered by warehouse and then batch, and leaves out rows where both quantity and value
 * are zero. `costs` has one entry for each bill in the order of making, so a stocktake needs one
 * as well.
 */
interface Story {
  settings?: Record<string, string>;
  buy?: string;
  /** All bills deal with one goods, here or `isThere`, in a second warehouse. */
  steps: Step[];
  /** Batch, quantity and value of what is there at the end. */
  left: [batch: string, amount: string, cost: string][];
  /** What the goods of each bill were worth; null once it is gone. */
  costs?: (string | null)[];
}
const batches = { enable_batch: "1", not_zero_sale: "1" };

/** Where two settings or two habits meet: each worked out by hand. */
const stories: Record<string, Story> = {
  "a line that names its batch takes it before one that does not, whatever stands first": {
    settings: batches,
    steps: [
      ["purchase", { nums: 20, price: 5, batch: "A1" }, { nums: 35, price: 5, batch: "A2" }],
      ["sale", { nums: 30, price: 8 }, { nums: 20, price: 8, batch: "A1" }],
    ],
    left: [["A2", "5", "25"]],
  },
  "a piece leaves the batch of its serial number": {
    settings: { ...batches, enable_serial: "1" },
    steps: [
      ["purchase", { nums: 2, price: 5, serial: "N1,N2" }, { nums: 2, price: 5, batch: "B", serial: "B1,B2" }],
      ["sale", { nums: 1, price: 8, serial: "B2" }],
      ["sale", { nums: 1, price: 8, batch: "B", serial: "B1" }],
    ],
    left: [["", "2", "10"]],
  },
  "sold before it was bought: the buying price of that day stays": {
    buy: "5",
    steps: [
      ["sale", { nums: 4, price: 8 }],
      ["sale", { nums: 1, price: 8 }],
      { buy: "9" },
      { again: 0 },
      ["sale", { nums: 1, price: 8 }],
    ],
    left: [["", "-6", "-34"]],
    costs: ["20", "5", "9"],
  },
  "sold before it was bought, at a buying price that includes tax": {
    settings: { purchase_tax_open: "1", purchase_tax_price_open: "1", purchase_tax_rate: "13" },
    buy: "11.3",
    steps: [
      ["sale", { nums: 3, price: 12 }],
      { set: { purchase_tax_price_open: "0" } },
      ["sale", { nums: 1, price: 12 }],
      { again: 0 },
    ],
    left: [["", "-4", "-41.3"]],
    costs: ["30", "11.3"],
  },
  "a price that changed twice, with a bill deleted in between, values no old sale anew": {
    buy: "5",
    steps: [
      ["sale", { nums: 4, price: 8 }],
      ["sale", { nums: 1, price: 8 }],
      { buy: "9" },
      { gone: 1 },
      { buy: "7" },
      { again: 0 },
    ],
    left: [["", "-4", "-20"]],
    costs: ["20", null],
  },
  "bought into one warehouse and sold from the other: what it has cost anywhere is known": {
    steps: [
      ["sale", { nums: 1, price: 8, isThere: true }],
      ["purchase", { nums: 10, price: 5 }],
      ["sale", { nums: 2, price: 8, isThere: true }],
      { buy: "7" },
      { again: 2 },
    ],
    left: [
      ["", "10", "50"],
      ["", "-3", "-10"],
    ],
    costs: ["0", "50", "10"],
  },
  "a deleted count leaves its correction to the next: a sale saved again, and once more, changes no cost": {
    buy: "5",
    steps: [
      ["sale", { nums: 5, price: 8 }],
      { buy: "7.3333" },
      { counted: 0 },
      ["sale", { nums: 4, price: 8 }],
      { counted: 0 },
      { gone: 1 },
      { again: 0 },
      { again: 0 },
    ],
    left: [],
    costs: ["25", null, "29.33", "54.33"],
  },
};

// An example with the buying price at 5: selling 4 and 1 from nothing costs 20 and 5. At 9, saving
// the first sale again keeps its 20, and one more piece costs 9. That leaves -6 pieces worth -(20
// + 5 + 9) = -34. With tax of 13% inside a price of 11.3, a piece costs 11.3 / 1.13 = 10, hence 30
// for three.
test.each(Object.entries(stories))("%s", async (_, { settings, buy = "0", steps, left, costs }) => {
  saveSettings(server.db, { auto_auditing: "1", ...settings });
  const { post, goods: make, add, saveAgain, warehouse, unit } = trader(server.db, owner);
  const goods = make({ buy });
  const there = add("warehouse");
  // A deleted bill stays in this list, so the places that later steps name do not shift.
  const bills: { id: number; kind: BillKind }[] = [];
  const take = async (step: Step) => {
    // The step is itself the row to write: its key is the column. It goes straight to the table,
    // so the price changes without any request that might touch bills.
    if ("buy" in step) return server.db.update("goods", goods, step);
    if ("set" in step) return saveSettings(server.db, step.set);
    if ("gone" in step) {
      const { id, kind } = bills[step.gone]!;
      const path = `/${billKinds[kind].serverModule}/del`;
      return expect(await owner(path, { idStr: id })).toMatchObject({ state: "success" });
    }
    // A count is taken as a client does it: load the lines of the usual warehouse, fill in what
    // was found, save. Each loaded line gets the same number, which suits goods that lie there in
    // one batch, or none at all.
    if ("counted" in step) {
      const { info } = await owner("/goods/pdLists", { goodsId: goods, warehouse, getType: "choose" });
      const lines = (info as StocktakeLine[]).map((line) => ({ ...line, sjNums: step.counted }));
      const reply = await owner("/room_check/save", await postedCount(owner, lines, warehouse, unit));
      // The steps run one after another, so the highest id belongs to the stocktake just saved.
      const { id } = server.db.get<{ id: number }>("SELECT max(id) AS id FROM bill")!;
      bills.push({ id, kind: "roomCheck" });
      return expect(reply).toMatchObject({ state: "success" });
    }
    if ("again" in step) {
      // Only the note differs, so whatever moves in the costs comes from booking anew and not from
      // the change itself.
      const { id, kind } = bills[step.again]!;
      return expect(await saveAgain(kind, id, { data: "新备注" })).toMatchObject({ state: "success" });
    }
    // What is left is the tuple: the `in` checks above look for names, and an array has only
    // indexes and its own methods.
    const [kind, ...lines] = step;
    const rows = lines.map(
      ({ isThere, ...line }) => ({ goods, ...line, ...(isThere && { warehouse: there }) }) as Line,
    );
    const { reply, id } = await post(kind, rows);
    bills.push({ id, kind });
    return expect(reply).toMatchObject({ state: "success" });
  };
  // One at a time, since each step builds on the stock and prices that the former ones left.
  for (const step of steps) await take(step);
  // Rows with no pieces but some value are fetched too, so a cent left behind on an empty stock
  // fails the story.
  const found = server.db.all<{ batch: string; amount: string; cost: string }>(
    `SELECT batch, amount, cost FROM stock WHERE goods = ? AND (amount <> 0 OR cost <> 0) ORDER BY warehouse, batch`,
    goods,
  );
  expect(found.map(({ batch, amount, cost }) => [batch, amount, cost])).toEqual(left);
  // Goods that go out are booked with a negative cost; `abs` lets sales and purchases be written
  // alike. A sum over no rows is NULL, which is how a deleted bill shows. In the last story the
  // sales cost 25 and 4 × 7.3333 = 29.33; once the first count is gone, the second corrects both:
  // 54.33.
  const costOf = "SELECT decimal(abs(sum(cost))) AS cost FROM book_stock WHERE bill = ?";
  if (costs) expect(bills.map(({ id }) => server.db.get<{ cost: string | null }>(costOf, id)!.cost)).toEqual(costs);
});

// Four pieces leave at 9, worth -36, and ten come in at 12, worth 120. That makes 84 for six
// pieces, though six at 12 are worth 72. The 12 too many are booked out in a row without pieces,
// and the sale keeps its 36.
test("what comes into a negative stock keeps its own price, and the difference is a row beside it", async () => {
  const { post, goods: make, warehouse, unit, saveAgain } = trader(server.db, owner);
  const part = make({ buy: "6" });
  const whole = make({ buy: "9" });
  const early = await post("sale", [{ goods: whole, nums: 4, price: 20 }]);
  const made = { goods: whole, attr: -1, unit, warehouse, nums: 10, price: 12, discount: 100, total: 120 };
  // Twenty parts at 6 come to 120, just what ten made pieces at 12 are worth, so both sides of the
  // bill agree.
  await post("packdis", [{ goods: part, nums: 20, price: 6 }], {
    towarehouse: warehouse,
    tab1: JSON.stringify([made]),
  });
  const told = async () =>
    ((await owner("/room/flowing", { goods: whole })).info as Record<string, unknown>[]).map((row) =>
      ["direction", "totalNums", "price", "totalMoney"].map((name) => row[name]),
    );
  // Four were sold at 9 and cost 12: 12.00 more.
  const rows = [
    ["减少", "0.00", "0.00", "12.00"],
    ["增加", "10.00", "12.00", "120.00"],
    ["减少", "4.00", "20.00", "80.00"],
  ];
  // The latest comes first. The sale is told at its selling price, 4 × 20 = 80, not at its cost.
  expect(await told()).toEqual(rows);
  // Such a row too many goes with the next save.
  const { id: _, ...difference } = server.db.get<Record<string, string | number>>(
    "SELECT * FROM book_stock WHERE goods = ? AND type = 20",
    whole,
  )!;
  // Without its id the copy goes in as a second row, so the difference is now booked twice.
  server.db.insert("book_stock", difference);
  await saveAgain("sale", early.id);
  // Saving again may book the sale's rows in another order, so only their content is compared.
  expect((await told()).toSorted()).toEqual(rows.toSorted());
});

test("a carton that holds less by now: what was sold or ordered before still comes to twelve pieces and its amount", async () => {
  const { post, goods: make, add, unit } = trader(server.db, owner);
  const goods = make();
  const carton = add("unit");
  server.db.insert("goods_unit", { goods, slot: 1, unit: carton, ratio: "12" });
  const line = { goods, unit: carton, nums: 1, price: 100 };
  const sale = await post("sale", [line]);
  const order = await post("sor", [line], { deposit: 0 });
  // Changed behind the back of both bills: their lines still hold twelve pieces, while a carton
  // now stands for 60000.
  server.db.run("UPDATE goods_unit SET ratio = 60000 WHERE goods = ?", goods);

  const back = (await owner("/re_sale/getInfoBySale", { method: "edit", id: sale.id })).info;
  // One carton would now mean 60000 pieces, so the line is told in base units: 100 / 12 is cut to
  // 8.33. The total stays 100 and is not worked out anew, as 12 × 8.33 would give 99.96.
  const rest = { nums: "12", unit, price: "8.33", total: "100" };
  expect(back).toMatchObject({ class: { actual: "100" }, chooseList: [rest] });
  const pieces = { goods, unit, nums: 12, price: 8.33, total: 100 };
  expect((await post("reSale", [pieces], { sale_id: sale.id, actual: 100 })).reply).toMatchObject({ state: "success" });
  // Twelve went out as a carton and twelve came back as pieces: nothing may remain.
  expect(server.db.get("SELECT decimal(sum(amount)) AS amount FROM stock WHERE goods = ?", goods)).toEqual({
    amount: "0",
  });

  const open = (await owner("/sale/getInfoBySor", { method: "add", sorId: order.id })).info;
  expect(open).toMatchObject({ class: { total: "100" }, chooseList: [rest] });
  await post("sale", [pieces], { source: order.id });
  // The order was placed in cartons and delivered in pieces, so this state is reached only if
  // progress is measured in base units.
  expect((await owner("/sor/getInfo", { id: order.id })).info).toMatchObject({ class: { state: 2 } });
});

test("a carton of ten takes ten serial numbers; one that was sold with a single one can still be saved", async () => {
  saveSettings(server.db, { enable_serial: "1" });
  const { post, goods: make, add, saveAgain } = trader(server.db, owner);
  // The name is given because the refusal quotes it.
  const goods = make({ name: "耳机" });
  const carton = add("unit");
  server.db.insert("goods_unit", { goods, slot: 1, unit: carton, ratio: "10" });
  const codes = Array.from({ length: 10 }, (_, at) => `E${at}`);
  const of = (serial: string) => [{ goods, unit: carton, nums: 1, price: 90, serial }];
  const refused = { state: "error", info: "[ 耳机 ]串码数量与商品数量不一致" };
  // The line says 1, but that is a carton of ten: codes are counted against pieces, not against
  // the quantity typed.
  expect((await post("purchase", of("E0"))).reply).toMatchObject(refused);
  expect((await post("purchase", of(codes.join()))).reply).toMatchObject({ state: "success" });

  const { id } = await post("sale", of(codes.join()));
  // Makes the sale look as if it had been saved with a single code. The line and its rows in the
  // serial book are cut down together, so that the two still agree.
  server.db.run("UPDATE bill_line SET serial = 'E0' WHERE bill = ?", id);
  server.db.run("DELETE FROM book_serial WHERE bill = ? AND code <> 'E0'", id);
  // The same mismatch that refused the purchase is accepted here, since the bill already had it
  // and the save does not touch it.
  expect(await saveAgain("sale", id, { data: "新备注" })).toMatchObject({ state: "success" });
  saveSettings(server.db, { enable_serial: "0" });
  expect(await saveAgain("sale", id)).toMatchObject({ state: "success" });
  // The code must also outlive a save made while serial numbers are switched off.
  expect(server.db.get("SELECT serial FROM bill_line WHERE bill = ?", id)).toEqual({ serial: "E0" });
});
