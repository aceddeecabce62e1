import { setTimeout } from "node:timers/promises";
import { afterAll, beforeAll, test } from "vitest";
import type { Ask } from "../test/client";
import { startServer } from "../test/server";
import { addGoods } from "./goods";
import { medianOf, report } from "./report";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

beforeAll(async () => {
  server = await startServer();
  addGoods(server.db, 100_000);
  await setTimeout(100); // connections that ended meanwhile are noticed
  owner = await server.login();
});
afterAll(() => server?.close());

test("a page of 100,000 goods by keyword, as the chooser asks for it", async () => {
  const chooser = { getType: "choose", chooseType: 4, saleType: "xs", person: 1, warehouse: 2, productstate: 0 };
  const keywords = {
    broad: "洗衣液",
    "by initials": "yrcz",
    "by barcode": "6900000054321",
    "by one letter": "1",
    "without a keyword": "",
  };
  for (const [what, keyword] of Object.entries(keywords)) {
    const time = await medianOf(async () => {
      const start = performance.now();
      const reply = await owner("/goods/lists", { ...chooser, keyword, page: 1, limit: 30 });
      if (!reply.count) throw new Error(`${keyword} finds nothing`);
      return performance.now() - start;
    });
    report(`server: a page of 100,000 goods, ${what}`, time, "ms", 30);
  }
});
