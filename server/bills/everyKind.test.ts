import { afterAll, beforeAll, expect, test } from "vitest";
import { allBillKinds, billFacts, listedTitle } from "../../contract/bills";
import { startServer } from "../../test/server";
import { makeNumberRules } from "../numbers";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Awaited<ReturnType<typeof server.login>>;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server.close());

test.each(allBillKinds)("%s has a number, a list and, with goods, fields to rename", async (kind) => {
  const { numberPrefix, serverModule } = billFacts(kind);
  expect(await owner("/number/get", { module: numberPrefix })).toMatchObject({ state: "success" });
  expect((await owner(`/${serverModule}/lists`)).info).toBeInstanceOf(Array);
  const form = await owner("/fields_m/getCfg", { module: kind });
  if (billFacts(kind).billModuleCode) expect(form).toMatchObject({ state: "success" });
});

test("a kind that came with an update is numbered, and the rules of the others stay", () => {
  const { db } = server;
  const rule = (module: string) => db.get("SELECT name, prefix FROM number_rule WHERE module = ?", module);
  db.run("DELETE FROM number_rule WHERE module = 'DBD'");
  db.run("UPDATE number_rule SET prefix = 'KB-' WHERE module = 'XSD'");
  makeNumberRules(db);
  expect(rule("DBD")).toEqual({ name: listedTitle("allocation"), prefix: "DBD" });
  expect(rule("XSD")).toEqual({ name: "销售单", prefix: "KB-" });
});
