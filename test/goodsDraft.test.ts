import type { GoodsInfo } from "@contract/replies/goods";
import { afterAll, beforeAll, expect, test } from "vitest";
import { takeAttributes } from "@/pagesMain/goods/editor/attributes";
import { noParts, type Draft } from "@/pagesMain/goods/editor/draft";
import { packGoods, unpackGoods } from "@/pagesMain/goods/editor/pack";
import { setupOf, takeUnits, unitFault } from "@/pagesMain/goods/editor/units";
import type { Ask } from "./client";
import { startServer } from "./server";

let server: Awaited<ReturnType<typeof startServer>>;
let ask: Ask;
beforeAll(async () => {
  server = await startServer();
  ask = await server.login();
});
afterAll(() => server?.close());

/** Opens a goods as the editor does. */
async function open(id: number): Promise<Draft> {
  const { form, shown, parts } = unpackGoods((await ask("/goods/getInfo", { id })).info as GoodsInfo);
  return { ...noParts(), ...parts, form, shown, levels: [] };
}
const save = (draft: Draft) => ask("/goods/save", { ...(draft.form as Record<string, string>), ...packGoods(draft) });

test("every goods that is opened, looked through and saved again keeps prices, costs, batches and serial numbers", async () => {
  const tables = ["goods_unit", "goods_item", "goods_value", "goods_price", "book_stock", "book_serial", "stock"];
  const stored = () =>
    tables.map((table) =>
      server.db
        .all(`SELECT * FROM ${table}`)
        .map((row) => JSON.stringify({ ...row, id: 0 }))
        .sort(),
    );
  const was = stored();
  const plain = () => server.db.all("SELECT * FROM goods").map(({ version: _, ...row }) => row);
  const goods = plain();
  for (const { id, name } of goods as { id: number; name: string }[]) {
    const draft = await open(id);
    const setup = setupOf(draft);
    expect(unitFault(setup)).toBeUndefined();
    takeUnits(draft, setup);
    takeAttributes(draft, draft.tree, true);
    expect(await save(draft), name).toMatchObject({ state: "success" });
  }
  expect(plain()).toEqual(goods);
  expect(stored()).toEqual(was);
});
