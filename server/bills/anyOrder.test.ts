/*
 * Plays random stories of thirty steps on a real test server and checks the books after every
 * step. Each step makes a bill, settles money or touches an earlier bill, as one of two users.
 * `made` carries the story: it remembers the bills that were saved, and later steps draw from it
 * for returns, approvals, deletions and edits. A step may be refused, but only for a reason listed
 * in `refusals`.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { billKinds, type BillKind } from "../../contract/bills";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { firstCodes } from "../calls/rights";
import { saveSettings } from "../company";
import { chooser } from "../demo/bills";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer({ DEMO: "0" });
  owner = await server.login();
});
afterAll(() => server?.close());

/**
 * Purchases and sales stand twice, to be drawn twice as often as the others.
 */
const kinds = ["purchase", "purchase", "sale", "sale", "reSale", "rePurchase", "allocation", "otPurchase"] as const;
const refusals =
  /库存不足|出入库不能相同|原单据未审核|已有退货记录|relButCan|单据不存在|客户余额不足|核销|本次付款不可超过|可退数量/;

/** The second one once left costs that depended on the bill touched last. */
test.each([1, 31])("two users do whatever comes to mind, and the books stay true: story %i", async (seed) => {
  // Choices come from the seed, so that a failing story can be told again.
  const { below, of } = chooser(seed);
  const { db } = server;
  const partner = await server.hire(firstCodes("admin"));
  // The user is drawn anew for each request, so one step may be shared by both.
  const ask: Ask = (path, fields) => of([owner, partner.call])(path, fields);
  const shop = trader(db, ask);
  const warehouses = [shop.warehouse, shop.add("warehouse")];
  const box = shop.add("unit");
  const goods = shop.goods({ buy: "3" });
  // One box holds 3 of the base unit, so lines in either unit draw on the same stock.
  db.insert("goods_unit", { goods, slot: 1, unit: box, ratio: "3" });

  const made = new Map<number, { kind: BillKind; fields: Record<string, string | number> }>();
  const line = () => ({
    goods,
    unit: of([shop.unit, box]),
    warehouse: of(warehouses),
    nums: (1 + below(60)) / of([1, 4]),
    price: 4 + below(2000) / 100,
  });
  const make = async () => {
    const kind = of(kinds);
    // 0 stands for no source; otherwise a sale made earlier is named.
    const source = of([0, ...made.keys()].filter((id) => !id || made.get(id)?.kind === "sale"));
    const lines = Array.from({ length: 1 + below(3) }, line);
    const balance = kind === "sale" ? of([0, 0, below(30)]) : 0;
    const more = { sale_id: source, towarehouse: of(warehouses), money: below(2), balance };
    const saved = await shop.post(kind, lines, more);
    // A refused bill has no id and is not remembered; its reply still goes back to be checked
    // against `refusals`.
    if (saved.id) made.set(saved.id, { kind, ...saved });
    return saved.reply;
  };
  const receive = async () => {
    // The amount can be below zero: a draw of 10 gives -10.5.
    const saved = await shop.receive(below(200) - 20.5, { hxMethod: of(["old", "new"]), discount: made.size % 3 });
    if (saved.id) made.set(saved.id, { kind: "gather", ...saved });
    return saved.reply;
  };
  const pay = async () => {
    const kind = of(["payment", "store"] as const);
    const saved = await shop.settle(kind, 1 + below(200), { discount: below(3) });
    if (saved.id) made.set(saved.id, { kind, ...saved });
    return saved.reply;
  };
  const writeOff = async () => {
    const { customer, supplier } = shop;
    const open = async (module: string) => {
      const { info } = await ask("/finance_log/lists", { module, customer, supplier });
      return (info as { id: number; surplus: string }[]).find(({ surplus }) => Number(surplus) > 0);
    };
    const cate = 1 + below(2);
    // The kind of write-off decides which two ledgers are set against each other, and both are
    // read for the same customer and supplier.
    const [advance, debt] = cate === 1 ? ["hx_yus", "hx_ygs"] : ["hx_yuf", "hx_ygf"];
    const out = await open(advance!);
    const into = await open(debt!);
    // With nothing open on one side there is nothing to set off, so the step takes in money
    // instead.
    if (!out || !into) return receive();
    // The smaller rest limits both sides: 30 against 12 writes off 12.
    const hx_cur = Math.min(Number(out.surplus), Number(into.surplus));
    const sides = {
      billOutList: JSON.stringify([{ ...out, hx_cur }]),
      billInList: JSON.stringify([{ ...into, hx_cur }]),
    };
    const saved = await shop.settle("writeoff", 0, { cate, ...sides });
    if (saved.id) made.set(saved.id, { kind: "writeoff", ...saved });
    return saved.reply;
  };
  const touch = async () => {
    // Read from the database, as the approval may have changed since the bill was made. Ids
    // without a row drop out here, though `made` still holds them.
    const { id, approved } = of(
      db.all<{ id: number; approved: number }>(
        "SELECT id, approved FROM bill WHERE id IN (SELECT value FROM json_each(?))",
        JSON.stringify([...made.keys()]),
      ),
    );
    const { kind, fields } = made.get(id)!;
    const path = `/${billKinds[kind].serverModule}`;
    const forceAud = below(2);
    const action = below(7);
    // Draws 0 to 3 turn the approval round, 4 deletes, and the rest save the bill again.
    if (action < 4) return ask(`${path}/auditing`, { idStr: id, direction: approved ? "f" : "z", forceAud });
    if (action === 4) return ask(`${path}/del`, { idStr: id, forceAud });
    // An edit keeps the bill's own id and lines but takes the money fields from a remembered bill
    // of its kind, perhaps itself.
    const other = of([...made.values()].filter((bill) => bill.kind === kind)).fields;
    const { money = 0, tab = "", accountList = "" } = other;
    return ask(`${path}/save`, { ...fields, id, money, tab, accountList, method: "exa", forceAud });
  };

  const told: string[] = [];
  for (let step = 0; step < 30; step++) {
    // The settings change between steps, so bills made under one are later touched under another.
    saveSettings(db, { auto_auditing: of(["0", "1"]), not_zero_sale: of(["0", "0", "0", "1"]) });
    // Until three bills are remembered only new ones are made, which gives the other steps
    // something to work on.
    const action = made.size < 3 ? make : of([make, make, receive, pay, writeOff, touch, touch, touch]);
    const { state, info } = await action();
    told.push(`${action.name}: ${info}`);
    // The message is the story so far, step by step, since one reply alone would not show what led
    // to it.
    if (state !== "success") expect(info, told.join("\n")).toMatch(refusals);
    // Checked after refusals too: a refused step must leave the books true as well.
    await checkBooks(db, owner);
  }
});
