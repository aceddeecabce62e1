import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { PageModule } from "../../contract/bills";
import { trader, type Line } from "../../test/bills";
import type { Ask } from "../../test/client";
import { checkBooks } from "../../test/invariants";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterEach(async () => {
  await checkBooks(server.db, owner);
  saveSettings(server.db, { enable_batch: "0", enable_serial: "0", not_zero_sale: "0" });
});
afterAll(() => server.close());

interface Story {
  settings: Record<string, string>;
  /** All bills deal with one goods. */
  bills: [kind: PageModule, ...lines: Omit<Line, "goods">[]][];
  /** Batch, quantity and value of what is there at the end. */
  left: [batch: string, amount: string, cost: string][];
}
const batches = { enable_batch: "1", not_zero_sale: "1" };

/** Where two settings or two habits meet: each worked out by hand. */
const stories: Record<string, Story> = {
  "a line that names its batch takes it before one that does not, whatever stands first": {
    settings: batches,
    bills: [
      ["purchase", { nums: 20, price: 5, batch: "A1" }, { nums: 35, price: 5, batch: "A2" }],
      ["sale", { nums: 30, price: 8 }, { nums: 20, price: 8, batch: "A1" }],
    ],
    left: [["A2", "5", "25"]],
  },
  "a piece leaves the batch of its serial number": {
    settings: { ...batches, enable_serial: "1" },
    bills: [
      ["purchase", { nums: 2, price: 5, serial: "N1,N2" }, { nums: 2, price: 5, batch: "B", serial: "B1,B2" }],
      ["sale", { nums: 1, price: 8, serial: "B2" }],
      ["sale", { nums: 1, price: 8, batch: "B", serial: "B1" }],
    ],
    left: [["", "2", "10"]],
  },
};

test.each(Object.entries(stories))("%s", async (_, { settings, bills, left }) => {
  saveSettings(server.db, { auto_auditing: "1", ...settings });
  const { post, goods: make } = trader(server.db, owner);
  const goods = make();
  for (const [kind, ...lines] of bills) {
    const { reply } = await post(
      kind,
      lines.map((line) => ({ goods, ...line }) as Line),
    );
    expect(reply).toMatchObject({ state: "success" });
  }
  const there = server.db.all<{ batch: string; amount: string; cost: string }>(
    "SELECT batch, amount, cost FROM stock WHERE goods = ? AND (amount <> 0 OR cost <> 0) ORDER BY batch",
    goods,
  );
  expect(there.map(({ batch, amount, cost }) => [batch, amount, cost])).toEqual(left);
});
