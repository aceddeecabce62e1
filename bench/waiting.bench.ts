import { pathToFileURL } from "node:url";
import { afterAll, beforeAll, test } from "vitest";
import type { Ask } from "../test/client";
import { startServer } from "../test/server";
import { addYear } from "./bills";
import { report } from "./report";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

beforeAll(async () => {
  server = await startServer({}, pathToFileURL("dist/server/main.js"));
  addYear(server.db, 1_000_000);
  owner = await server.login();
});
afterAll(() => server?.close());

test("a scan while somebody sorts a million lines", async () => {
  const { code } = server.db.get<{ code: string }>("SELECT code FROM barcode LIMIT 1")!;
  const start = performance.now();
  let isSorted = false;
  const sorting = owner("/sale/infoLists", { sortField: "total", sortType: "desc", limit: 30 }).then(({ state }) => {
    if (state !== "success") throw new Error("not sorted");
    isSorted = true;
    return performance.now() - start;
  });
  let longest = 0;
  const scan = async (): Promise<void> => {
    const asked = performance.now();
    await owner("/goods/getByCode", { type: 4, code, warehouse: 1, person: "", saleType: "" });
    longest = Math.max(longest, performance.now() - asked);
    return isSorted ? undefined : scan();
  };
  await scan();
  report("server: 1,000,000 sale lines by amount", await sorting, "ms", 100);
  report("server: the longest wait of a scan meanwhile", longest, "ms", 100);
});
