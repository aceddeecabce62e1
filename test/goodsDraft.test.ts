/*
 * Runs the editor's draft functions against a started server, without a screen. A goods is fetched
 * and unpacked by open, changed as the editor's screens would change it, packed and sent by save,
 * and then compared with what the tables hold. The tests share one server and database, so a goods
 * made in one is there for the next.
 */
import { spot, type AttributeNode } from "@contract/items";
import type { GoodsInfo } from "@contract/replies/goods";
import { afterAll, beforeAll, expect, test } from "vitest";
import { takeAttributes, toggle } from "@/pagesMain/goods/editor/attributes";
import { noParts, type Draft } from "@/pagesMain/goods/editor/draft";
import { packGoods, unpackGoods } from "@/pagesMain/goods/editor/pack";
import { openingTotal, takeItemStock } from "@/pagesMain/goods/editor/stock";
import { setupOf, takeUnits, unitFault } from "@/pagesMain/goods/editor/units";
import { trader } from "./bills";
import type { Ask } from "./client";
import { goodsEditor, tick as tickAll } from "./goodsOnPhone";
import { startServer } from "./server";

let server: Awaited<ReturnType<typeof startServer>>;
let ask: Ask;
beforeAll(async () => {
  server = await startServer();
  ask = await server.login();
});
// If the server failed to start there is nothing to close, and the first error stays the one
// reported.
afterAll(() => server?.close());

/** Opens a goods as the editor does. */
async function open(id: number): Promise<Draft> {
  const { form, shown, parts } = unpackGoods((await ask("/goods/getInfo", { id })).info as GoodsInfo);
  // What came with the goods overlays noParts(), so a part that it lacks falls back to the one
  // given there.
  return { ...noParts(), ...parts, form, shown, levels: [] };
}
/**
 * The packed parts are spread last and win over form fields of the same name.
 */
const save = (draft: Draft) => ask("/goods/save", { ...(draft.form as Record<string, string>), ...packGoods(draft) });

test("every goods that is opened, looked through and saved again keeps prices, costs, batches and serial numbers", async () => {
  const tables = ["goods_unit", "goods_item", "goods_value", "goods_price", "book_stock", "book_serial", "stock"];
  // A save may write rows anew, so ids are blanked and the rows sorted; only their content has to
  // match.
  const stored = () =>
    tables.map((table) =>
      server.db
        .all(`SELECT * FROM ${table}`)
        .map((row) => JSON.stringify({ ...row, id: 0 }))
        .sort(),
    );
  const was = stored();
  // The column version may change with a save and is set aside; ids stay in the comparison here.
  const plain = () => server.db.all("SELECT * FROM goods").map(({ version: _, ...row }) => row);
  const goods = plain();
  for (const { id, name } of goods as { id: number; name: string }[]) {
    const draft = await open(id);
    // Units and attributes are taken over unchanged, as if both screens had been opened and
    // confirmed.
    const setup = setupOf(draft);
    expect(unitFault(setup)).toBeUndefined();
    takeUnits(draft, setup);
    takeAttributes(draft, draft.tree, true);
    expect(await save(draft), name).toMatchObject({ state: "success" });
  }
  expect(plain()).toEqual(goods);
  expect(stored()).toEqual(was);
});

const tick = (draft: Draft, attribute: number, value: number) => {
  const node = draft.tree[attribute]!;
  // toggle flips the value, so ticking one that is already on takes it away. takeAttributes then
  // brings the draft into line with the tree.
  toggle(draft.tree, node, node.child[value]!);
  takeAttributes(draft, draft.tree, true);
};
/** Confirmed by item; the stock screen, which tells the sums, is then left by the phone's own Back. */
const enter = (draft: Draft, ...pieces: number[]) =>
  takeItemStock(draft, 1, "nums", Object.fromEntries(draft.items.map(({ id }, at) => [spot(0, id), pieces[at]])));

// The number is the pieces expected both on the screen and in the books. A second colour leaves
// the first item its 5, and without any colour the goods itself keeps them. A size turns the item
// into another one, so 0 remain. Entered by item, 3 and 4 make 7.
test.each<[string, number, (draft: Draft) => void]>([
  ["is only looked at", 5, () => {}],
  ["gets another colour", 5, (draft) => tick(draft, 0, 1)],
  ["gets a size", 0, (draft) => tick(draft, 1, 0)],
  ["loses its colour", 5, (draft) => tick(draft, 0, 0)],
  [
    "gets other pieces by item",
    7,
    (draft) => {
      tick(draft, 0, 1);
      enter(draft, 3, 4);
    },
  ],
  [
    "gets other pieces and loses its colour",
    7,
    (draft) => {
      enter(draft, 7);
      tick(draft, 0, 0);
    },
  ],
])(
  "the editor tells the opening stock that a save books: a goods with 5 pieces that %s",
  async (way, pieces, change) => {
    const name = `白杯 ${way}`;
    const made: Draft = { ...noParts(), form: { id: "", name }, shown: {}, levels: [] };
    made.tree = (await ask("/attribute/treeLists")).info as AttributeNode[];
    // The id is the 1 that enter passes to takeItemStock.
    made.stock = [{ id: 1, name: "", nums: "", price: "", money: "" }];
    tick(made, 0, 0);
    enter(made, 5);
    expect(await save(made)).toMatchObject({ state: "success" });
    const { id } = server.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!;

    const draft = await open(id);
    change(draft);
    // Taken before the save, so it is the editor's own sum and not one read back from the server.
    const shown = openingTotal(draft, Number);
    expect(await save(draft)).toMatchObject({ state: "success" });
    const booked = server.db.get("SELECT decimal(sum(amount)) AS pieces FROM book_stock WHERE goods = ?", id);
    expect([Number(shown), Number(booked?.pieces)]).toEqual([pieces, pieces]);
  },
);

test("a goods with as many items as there may be is made, and can be changed afterwards", async () => {
  const { add, unit } = trader(server.db, ask);
  const values = ["色", "码"].flatMap((attribute) => {
    const pid = add("attribute");
    // Two attributes of 100 values each give 100 × 100 = 10,000 items.
    return Array.from({ length: 100 }, (_, at) => server.db.insert("attr", { pid, name: `${at}号${attribute}` }));
  });
  const { make, edit } = goodsEditor(ask);
  const name = "万款袜子";
  expect(await make({ name, unit }, (draft) => tickAll(draft, values))).toMatchObject({ state: "success" });
  const { id } = server.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!;
  const changed = await edit(id, (draft) => {
    expect(draft.items).toHaveLength(10_000);
    draft.form.sell = "9";
  });
  expect(changed).toMatchObject({ state: "success" });
});
