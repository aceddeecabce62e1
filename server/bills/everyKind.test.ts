/*
 * Runs each kind of bill in the shared lists against one started server, so a kind added there is
 * tested without a case of its own. Each is asked for its number, its list and its form settings;
 * those with goods are also saved by the owner and then again by a hired user who sees no prices,
 * and the stored rows and books must not change. The tests share one database, and the last one
 * alters its numbering rules after the others have run.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { allBillKinds, billFacts, goodsBillKinds, listedTitle } from "../../contract/bills";
import { billRight } from "../../contract/billRights";
import { codesIn, hidingCodes } from "../../contract/rights";
import { trader } from "../../test/bills";
import { pictureOf } from "../../test/invariants";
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
  // The answer counts only for a kind with a billModuleCode; for the others it is fetched but not
  // judged.
  if (billFacts(kind).billModuleCode) expect(form).toMatchObject({ state: "success" });
});

test.each(goodsBillKinds)("who may edit a %s but sees no prices saves it again as it was", async (kind) => {
  const { db } = server;
  const shop = trader(db, owner);
  const [goods, other] = [shop.goods(), shop.goods()];
  // Kinds that give goods out need stock: nine pieces cover the three on the bill's line.
  await shop.post("purchase", [{ goods, nums: 9, price: 7 }]);
  const lines = [{ goods, nums: 3, price: 12.5 }];
  const made = { goods: other, attr: -1, unit: shop.unit, warehouse: shop.warehouse, discount: 100 };
  const { id, reply } = await shop.post(kind, lines, {
    towarehouse: shop.add("warehouse"),
    tab1: JSON.stringify([{ ...made, nums: 2, price: 10.5, discountprice: 10.5, total: 21 }]),
    money: 5,
    deposit: kind === "sor" || kind === "bor" ? 4 : 0,
  });
  expect(reply).toMatchObject({ state: "success" });

  const rights = [...codesIn(billRight(kind, "open")), ...codesIn(billRight(kind, "exa"))];
  const { call } = await server.hire([...rights, ...hidingCodes]);
  const editor = trader(db, call);
  // Read from the tables, as the editor sees no prices; the order by place keeps the lines
  // comparable.
  const saved = async () => ({
    head: db.get("SELECT total, discount, actual, deposit, total_sum, money, debt FROM bill WHERE id = ?", id),
    lines: db.all(
      "SELECT made, goods, nums, price, discount, discountprice, total FROM bill_line WHERE bill = ? ORDER BY place",
      id,
    ),
    books: await pictureOf(db, owner),
  });
  const before = await saved();
  expect(await editor.saveAgain(kind, id)).toMatchObject({ state: "success" });
  expect(await saved()).toEqual(before);
});

test("a kind that came with an update is numbered, and the rules of the others stay", () => {
  const { db } = server;
  const rule = (module: string) => db.get("SELECT name, prefix FROM number_rule WHERE module = ?", module);
  db.run("DELETE FROM number_rule WHERE module = 'DBD'");
  db.run("UPDATE number_rule SET prefix = 'KB-' WHERE module = 'XSD'");
  // Has to put back the missing DBD rule and leave the changed prefix KB- alone.
  makeNumberRules(db);
  expect(rule("DBD")).toEqual({ name: listedTitle("allocation"), prefix: "DBD" });
  expect(rule("XSD")).toEqual({ name: "销售单", prefix: "KB-" });
});
