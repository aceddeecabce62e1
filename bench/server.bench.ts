import { setTimeout } from "node:timers/promises";
import { afterAll, beforeAll, test } from "vitest";
import type { Ask } from "../test/client";
import { startServer } from "../test/server";
import { addCustomers } from "./customers";
import { medianOf, report } from "./report";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

beforeAll(async () => {
  server = await startServer();
  addCustomers(server.db, 100_000);
  await setTimeout(100); // connections that ended meanwhile are noticed
  owner = await server.login();
});
afterAll(() => server?.close());

test("a page of 100,000 customers by keyword", async () => {
  const keywords = {
    broad: "商行",
    "by initials": "hzf",
    "by telephone": "13812",
    "with one hit": "M54321",
    "by one letter": "1",
  };
  for (const [what, keyword] of Object.entries(keywords)) {
    const time = await medianOf(async () => {
      const start = performance.now();
      const reply = await owner("/customer/lists", { keyword, page: 1, limit: 30, is_stop: 0 });
      if (!reply.count) throw new Error(`${keyword} finds nobody`);
      return performance.now() - start;
    });
    report(`server: a page of 100,000 customers, ${what}`, time, "ms", 30);
  }
});
