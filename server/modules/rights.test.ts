/*
 * Checks the rights of every path against the table in `pathRights`. One test compares the table
 * with the modules, the next calls each path with too few and with enough rights, and the last
 * follows a user who may see only some customers. All share one server, and the staff member hired
 * at the start gets new rights for each attempt.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { codesIn, rightCodes, type RightCode } from "../../contract/rights";
import { pathRights } from "../../test/pathRights";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";
import { startLogin } from "../calls/users";

let server: Awaited<ReturnType<typeof startServer>>;
let staff: number;
beforeAll(async () => {
  server = await startServer();
  staff = (await server.hire([])).id;
});
afterAll(() => server?.close());

const modules = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
const paths = Object.entries(modules).flatMap(([file, module]) =>
  Object.keys(module).map((verb) => `${file.slice(2, -3)}/${verb}`),
);
/**
 * A row may carry fields after a "?", which are no part of the path.
 */
const pathOf = (row: string) => row.split("?")[0]!;

test("the table of rights names every path", () => {
  const named = new Set(Object.keys(pathRights).map(pathOf));
  const missing = paths.filter((path) => !named.has(path));
  const gone = [...named].filter((path) => !paths.includes(path));
  expect(missing, "Add a row for each of these to test/pathRights.ts, with the right it needs").toEqual([]);
  expect(gone, "These rows of test/pathRights.ts lead to no path: take them out").toEqual([]);
});

test.each(Object.entries(pathRights))("/%s needs %s", async (row, right) => {
  const path = `/${pathOf(row)}`;
  // The high id is there so that a call that is let through finds no record; fields in the row
  // come later and win over it.
  const fields = { id: "999999", ...Object.fromEntries(new URLSearchParams(row.split("?")[1])) };
  const { code } = await server.call(path, fields);
  if (right === "open") return expect(code).not.toBe("tokenExpire");
  // Without a token, every path that isn't open must ask for a login.
  expect(code).toBe("tokenExpire");

  const isRefusedWith = async (held: RightCode[]) => {
    // Each attempt starts afresh: the user is restored, the old rights are cleared, and a new
    // login is begun, since an earlier call may have changed any of them.
    server.db.run("UPDATE user SET removed = 0 WHERE id = ?", staff);
    server.db.run("DELETE FROM user_right WHERE user = ?", staff);
    for (const one of held) server.db.insert("user_right", { user: staff, code: one });
    const { info } = await server.call(path, { ...fields, token: startLogin(server.db, staff) });
    // Only this refusal counts. Other errors, such as a missing record, mean that the right was
    // enough.
    return info === "抱歉您没有此权限";
  };
  if (right === "login" || right === "quiet") return expect(await isRefusedWith([])).toBe(false);
  if (right === "owner") return expect(await isRefusedWith(rightCodes)).toBe(true);
  const named = codesIn(right);
  const needsAll = right.includes(" + ");
  // Holding every right but the named ones must not do, which shows that the table leaves none
  // out.
  expect(await isRefusedWith(rightCodes.filter((held) => !named.includes(held)))).toBe(true);
  expect(await isRefusedWith(named)).toBe(false);
  // With "a + b" either one alone is refused; with "a / b" either is enough. A single right is
  // enough by itself.
  for (const one of named) expect(await isRefusedWith([one])).toBe(needsAll);
});

test("a user with grants sees and changes only those records, and those that he makes", async () => {
  const { id, call } = await server.hire(["customer_add", "customer_edit", "customer_del"]);
  const owner = await server.login();
  const arr = JSON.stringify([{ name: "customer", info: ["3"] }]);
  expect(await owner("/auth/set_auth", { id, arr })).toMatchObject({ state: "success" });

  const seen = async () => ((await call("/customer/lists")).info as { id: number }[]).map((row) => row.id);
  expect(await seen()).toEqual([3]);
  // Customer 4 isn't granted, so each of these must fail although the user holds the rights to
  // add, edit and delete.
  for (const path of ["getInfo", "save", "del", "changeStop", "setIntegral", "customer_add_list"]) {
    expect(await call(`/customer/${path}`, { id: 4, name: "x" })).toMatchObject({ state: "error" });
  }
  await call("/customer/save", { id: "", name: "新客户" });
  // The list puts the newest first, so the customer just made comes before 3.
  const [made] = await seen();
  expect(await seen()).toEqual([made, 3]);

  // Without any grant he would see everybody: the deleted ones must not leave him with none.
  await call("/customer/del", { id: made! });
  // Customer 3 has entries in the books, which are cleared so that it can be deleted.
  server.db.run("DELETE FROM book_customer WHERE party = 3");
  expect(await owner("/customer/del", { id: 3 })).toMatchObject({ state: "success" });
  expect(await seen()).toEqual([]);
});
