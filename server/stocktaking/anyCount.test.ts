/*
 * Plays a hundred chosen steps of buying, selling, taking back, counting, deleting and saving
 * again on one shelf, and checks the books after each step. `trade` notes in `unnamed` what every
 * successful bill did to the pieces without a number, and `begin` keeps that sum beside its
 * reading. `count` compares the two sums to know what must be left. At the end the remaining bills
 * are deleted and the shelf has to be empty.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { billFacts, type BillKind } from "../../contract/bills";
import { chooser } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { openShelf, type Pieces, type Reading } from "../../test/shelf";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  saveSettings(server.db, { enable_serial: "1", auto_auditing: "1", not_zero_sale: "0" });
  owner = await server.login();
});
afterAll(() => server?.close());

/**
 * A step may be refused for these reasons: a serial number, the quantity that can be returned, an
 * existing return, or a bill that is not there. Any other refusal fails the test.
 */
const refusals = /串码|可退数量|已有退货记录|单据不存在/;

test("people trade and count as they like, and no count books more than it found", async () => {
  const { below, of } = chooser(43);
  const { db } = server;
  const shelf = openShelf(db, owner);
  await shelf.buy("AB");

  /** How many pieces without a number each bill in force has brought or taken. */
  const unnamed = new Map<number, number>();
  const traded = () => [...unnamed.values()].reduce((sum, pieces) => sum + pieces, 0);
  const bills = () =>
    db.all<{ id: number; kind: BillKind }>(
      "SELECT id, kind FROM bill WHERE id IN (SELECT bill FROM bill_line WHERE goods = ?) ORDER BY id DESC",
      shelf.goods,
    );
  const remove = ({ id, kind }: { id: number; kind: BillKind }) =>
    owner(`/${billFacts(kind).serverModule}/del`, { idStr: id, forceAud: 0 });

  let named = 0;
  // `named` only grows, so no number is handed out twice. Each is a single UTF-16 unit, which lets
  // `length` and `split("")` treat a string as a list of numbers.
  const newNumbers = (many: number) =>
    Array.from({ length: many }, () => String.fromCodePoint(0x4e00 + named++)).join("");
  const someOf = (numbers: string) =>
    numbers
      .split("")
      .filter(() => below(4))
      .join("");

  async function trade(act: (pieces: Pieces) => Promise<{ state: string }>, pieces: Pieces, sign: 1 | -1) {
    const reply = await act(pieces);
    // The bills come newest first, so the first is the one just made. Pieces with numbers are
    // noted as 0, because only the others are summed.
    if (reply.state === "success") unnamed.set(bills()[0]!.id, typeof pieces === "number" ? sign * pieces : 0);
    return reply;
  }
  const buy = () => {
    const price = 3 + below(400) / 100;
    return trade((pieces) => shelf.buy(pieces, { price }), of([newNumbers(1 + below(4)), 1 + below(4)]), 1);
  };
  const sell = async () => {
    const { numbers } = await shelf.holds();
    return trade(shelf.sell, of([numbers.slice(0, 1) || 1, 1 + below(3)]), -1);
  };
  const takeBack = () => trade(shelf.takeBack, 1, 1);

  /** What people hold in their hands, with what had been traded when they began. */
  let open: { reading: Reading; before: number }[] = [];
  async function begin() {
    open.push({ reading: await shelf.read(), before: traded() });
    return { state: "success" };
  }
  async function count() {
    if (!open.length) await begin();
    const { reading, before } = of(open);
    const { reply } = await shelf.save(reading, someOf(reading.numbers) + newNumbers(below(2)));
    if (reply.state !== "success") return reply;
    const { numbers, pieces } = await shelf.holds();
    // A count by numbers writes off the unnumbered pieces that lay there at the reading; later
    // trade stays. With 3 at the reading and 2 bought since, 2 are left; with 1 sold instead, it
    // is -1.
    expect(pieces - numbers.length, "pieces without a number, traded since").toBe(traded() - before);
    open = [];
    return reply;
  }
  async function undo() {
    const bill = of(bills());
    const reply = await remove(bill);
    if (reply.state !== "success") return reply;
    unnamed.delete(bill.id);
    // Counts have no entry in `unnamed`, so the `before` of an open reading cannot account for one
    // that disappears.
    if (bill.kind === "roomCheck") open = [];
    return reply;
  }

  async function saveAgain() {
    const { id, kind } = of(bills().filter((bill) => bill.kind !== "roomCheck"));
    const costs = () =>
      db.all("SELECT place, type, amount, cost FROM book_stock WHERE goods = ? ORDER BY place, amount", shelf.goods);
    const before = costs();
    const reply = await shelf.shop.saveAgain(kind, id);
    // This is checked for a refused save as well, which must leave the entries alone too.
    expect(costs(), "saved again without a change").toEqual(before);
    return reply;
  }

  const told: string[] = [];
  for (let step = 0; step < 100; step++) {
    const act = of([buy, buy, sell, sell, takeBack, begin, count, count, undo, saveAgain]);
    const reply: { state: string; info?: unknown } = await act();
    told.push(`${act.name}: ${String(reply.info ?? "")}`);
    if (reply.state !== "success") expect(reply.info, told.join("\n")).toMatch(refusals);
    await checkBooks(db, owner);
  }
  // Newest first, so that a return is gone before the sale it belongs to, which could otherwise be
  // refused.
  for (const bill of bills()) expect(await remove(bill)).toMatchObject({ state: "success" });
  expect(await shelf.holds(), "once all is undone").toEqual({ numbers: "", pieces: 0 });
  await checkBooks(db, owner);
});
