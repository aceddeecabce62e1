/*
 * For each kind of bill named in `kept`, posts a bill with all the head fields that kind holds,
 * opens it on the drawn screen, saves it there and reads the database. A field that the screen
 * fails to load or to send again is missing from what was posted last.
 */
import type { GoodsBillKind } from "@contract/bills";
import { afterAll, beforeAll, expect, test } from "vitest";
import { keptBy, trader } from "../../../test/bills";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server?.close());

/** A wish for one save, not a part of the bill. */
const { syncDev: _, ...kept } = keptBy;
const kinds = new Set<GoodsBillKind>(Object.values(kept).flat());

test.each([...kinds])("what the head of a %s holds is there again after it was opened and saved", async (kind) => {
  const shop = trader(server.db, await server.login());
  const names = Object.entries(kept).flatMap(([name, by]) => (by.includes(kind) ? [name] : []));
  // Fits a switch as well as a text.
  const entered = Object.fromEntries(names.map((name) => [name, "1"]));
  const { id } = await shop.post(kind, [{ goods: shop.goods(), nums: 1, price: 5 }], entered);
  await signIn(server);
  const { bill, save } = await drawBill(kind, { id: String(id) });
  // One change of its own shows that the second save arrived; without it, the fields of the first
  // post could pass for saved ones.
  bill.formData.data = "周五送";
  await save();
  const stored = server.db.get<{ posted: string; data: string }>("SELECT posted, data FROM bill WHERE id = ?", id)!;
  expect(stored.data).toBe("周五送");
  expect(JSON.parse(stored.posted)).toMatchObject(entered);
});
