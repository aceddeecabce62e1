import { pathToFileURL } from "node:url";
import { afterAll, beforeAll, test } from "vitest";
import type { Ask } from "../test/client";
import { startServer } from "../test/server";
import { addYear } from "./bills";
import { countOf } from "../test/count";
import { report } from "./report";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

beforeAll(async () => {
  server = await startServer({}, pathToFileURL("dist/server/main.js"));
  addYear(server.db, 1_000_000);
  owner = await server.login();
});
afterAll(() => server?.close());

/** Scans for as long as some work takes: gives how long that was, and the longest wait of a scan. */
async function scanDuring(work: () => ReturnType<Ask>) {
  const { code } = server.db.get<{ code: string }>("SELECT code FROM barcode LIMIT 1")!;
  const start = performance.now();
  let isDone = false;
  const working = work().then(({ state, info }) => {
    if (state !== "success") throw new Error(String(info));
    isDone = true;
    return performance.now() - start;
  });
  let longest = 0;
  const scan = async (): Promise<void> => {
    const asked = performance.now();
    await owner("/goods/getByCode", { type: 4, code, warehouse: 1, person: "", saleType: "" });
    longest = Math.max(longest, performance.now() - asked);
    return isDone ? undefined : scan();
  };
  await scan();
  return { took: await working, longest };
}

test("a scan while somebody sorts a million lines", async () => {
  const { took, longest } = await scanDuring(() =>
    owner("/sale/infoLists", { sortField: "total", sortType: "desc", limit: 30 }),
  );
  report("server: 1,000,000 sale lines by amount", took, "ms", 100);
  report("server: the longest wait of a scan meanwhile", longest, "ms", 100);
});

test("a scan while a count of 3,000 lines is saved and deleted", async () => {
  const fields = await countOf(server.db, owner, 3000);
  const saving = await scanDuring(() => owner("/room_check/save", fields));
  const { id } = server.db.get<{ id: number }>("SELECT max(id) AS id FROM bill WHERE kind = 'roomCheck'")!;
  const deleting = await scanDuring(() => owner("/room_check/del", { idStr: id }));
  report("server: a count of 3,000 lines is saved", saving.took, "ms", 1000);
  report("server: it is deleted", deleting.took, "ms", 500);
  report("server: the longest wait of a scan meanwhile", Math.max(saving.longest, deleting.longest), "ms", 100);
});
