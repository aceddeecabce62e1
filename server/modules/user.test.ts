/*
 * Lets an owner, managers and sellers call a running server, to pin who may create, edit, limit
 * and delete staff accounts. The tests share one server and its database, so accounts made in one
 * are still there in the next; most tests therefore hire the people they need. What is expected is
 * read from replies, and the database is used directly only to look up ids and to prepare
 * accounts. A code can permit something, such as `sale_form`, or limit its holder, such as
 * `purchase_price`, and many expectations rest on that difference.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
afterAll(() => server?.close());

const idOfUser = (user: string) => server.db.get<{ id: number }>("SELECT id FROM user WHERE user = ?", user)!.id;
/**
 * The codes of whoever `call` is signed in as, read afresh each time, so a change of rights shows
 * without a new login.
 */
const codesOf = async (call: Ask) => ((await call("/app/getRoot")).info as { rootList: { name: string }[] }).rootList;

test("a new seller signs in and holds a seller's rights; an edit keeps password and rights", async () => {
  const seller = { id: "", user: "anna", pwd: "first", name: "安娜", merchant: 1, role: "seller" };
  expect(await owner("/user/save", { ...seller, pwd: "" })).toMatchObject({ info: "请输入密码" });
  expect(await owner("/user/save", seller)).toMatchObject({ state: "success" });
  // The form still has an empty id, so it asks for a second account of the same name.
  expect(await owner("/user/save", seller)).toMatchObject({ info: "账号已存在" });
  const before = await codesOf(await server.login("anna", "first"));
  expect(before).toContainEqual({ name: "purchase_price" });
  expect(before).not.toContainEqual({ name: "senior_form" });

  const id = idOfUser("anna");
  const loaded = await owner("/user/getInfo", { id });
  expect(loaded.info).toMatchObject({ user: "anna", merchant_name: "恒兴日用百货" });
  // Neither the field nor a stored hash may leave the server; a hash is recognised by its colon
  // and 64 hex digits.
  expect(JSON.stringify(loaded.info)).not.toMatch(/password|:[0-9a-f]{64}/);
  // The empty `pwd` keeps the old password, and `role` counts only for a new account, so asking
  // for `admin` here changes no rights.
  const edited = await owner("/user/save", { id, user: "anna", pwd: "", name: "安妮", role: "admin" });
  expect(edited.newInfo).toEqual({ id, name: "安妮", user: "anna", img: "" });
  expect(await codesOf(await server.login("anna", "first"))).toEqual(before);
});

// Each of these must come down to the same look as the owner's `demo`. They are tried twice: for a
// new account, and for an existing user who renames himself.
test.each([
  ["case", "DEMO"],
  ["width", "ｄｅｍｏ"],
  ["a space", "de mo"],
  ["a wide space", "de\u3000mo"],
  ["a character of no width", "de\u200Bmo"],
  ["a mark for the order of reading", "\u202Edemo"],
  ["an empty letter", "demo\u3164"],
  ["an empty Braille sign", "demo\u2800"],
])("a name that only %s tells from the owner's is taken, for new users and for old ones", async (_what, user) => {
  const { id, call } = await server.hire(["senior_form"]);
  const taken = { state: "error", info: "账号已存在" };
  expect(await owner("/user/save", { id: "", user, pwd: "x" })).toEqual(taken);
  expect(await call("/user/save", { id, user })).toEqual(taken);

  // He had it before such names were refused.
  server.db.update("user", id, { user });
  // A name that stays as it is stored is not compared again, so he can still change his other
  // details.
  expect(await call("/user/save", { id, user, name: "老职员" })).toMatchObject({ newInfo: { user, name: "老职员" } });
  expect(await (await server.login(user))("/user/getInfo", { id })).toMatchObject({ info: { user } });
  expect(await owner("/user/save", { id: 1, user: "demo" })).toMatchObject({ state: "success" });
});

test("an account has a name that can be seen, and may change how its own is written", async () => {
  const { id } = await server.hire([]);
  expect(await owner("/user/save", { id, user: "\u200B" })).toMatchObject({ info: "请输入账号" });
  // The point is visible, so `de.mo` is not `demo`. `De.Mo` looks like the name he has by then,
  // but his own account is left out of the comparison.
  for (const user of ["de.mo", "De.Mo"]) {
    expect(await owner("/user/save", { id, user })).toMatchObject({ newInfo: { user } });
  }
});

test("a changed password ends every other login", async () => {
  const { id, call } = await server.hire([]);
  // The login name is worked out from the id, one below it: the user with id 7 signs in as
  // `staff6`.
  const elsewhere = await server.login(`staff${id - 1}`);
  const change = { passOr: "test-password", pass: "second", passCfm: "second" };
  expect(await call("/user/setPasswd", { ...change, passOr: "wrong" })).toMatchObject({ info: "原密码错误" });
  expect(await call("/user/setPasswd", { ...change, passCfm: "other" })).toMatchObject({ state: "error" });
  const form = { ...change, save_key: "of-this-form" };
  // The same form is sent twice under one `save_key`, as after a lost reply. By the second time
  // `passOr` is outdated, yet the answer must still be the success of the first. The word beside
  // each reply shows in a failure which sending went wrong.
  for (const reply of ["lost", "heard"]) {
    expect([reply, await call("/user/setPasswd", form)]).toMatchObject([reply, { info: "修改成功" }]);
  }
  // Without the key this is a new request, and the old password is now wrong, which proves that
  // the change took effect once.
  expect(await call("/user/setPasswd", change)).toMatchObject({ info: "原密码错误" });
  expect(await call("/sys_cfg/get")).toMatchObject({ state: "success" });
  // The login that made the change goes on; the one opened elsewhere has ended.
  expect(await elsewhere("/sys_cfg/get")).toMatchObject({ code: "tokenExpire" });
});

test("a deleted user is told so, and his account name is free again", async () => {
  // He signs in before he is deleted, since the test needs an open login whose next call learns of
  // it.
  const clerk = await server.login("clerk");
  expect(await owner("/user/del", { id: idOfUser("clerk") })).toMatchObject({ state: "success" });
  expect(await clerk("/sys_cfg/get")).toMatchObject({ isDel: 1 });
  expect((await owner("/user/lists", { keyword: "clerk" })).count).toBe(0);
  expect(await owner("/user/save", { id: "", user: "clerk", pwd: "x" })).toMatchObject({ state: "success" });
});

test("staff cannot take over the owner's account", async () => {
  // These are the codes for editing and for hiring staff; even both together do not reach the
  // owner.
  const { call } = await server.hire(["senior_form", "senior_add"]);
  expect(await call("/user/save", { id: 1, user: "demo", pwd: "mine" })).toMatchObject({ state: "error" });
  expect(await call("/user/del", { id: 1 })).toMatchObject({ state: "error" });
  const arr = JSON.stringify([{ name: "sale_form", info: "0" }]);
  expect(await call("/root/set_root", { id: 1, arr })).toMatchObject({ state: "error" });
  expect(((await call("/user/lists", { isRoot: 1 })).info as { id: number }[]).some(({ id }) => id === 1)).toBe(false);
});

test("who may hire but not set rights gives no more than he holds", async () => {
  const hirer = await server.hire(["senior_add", "sale_price", "sale_form"]);
  const person = { id: "", pwd: "x", name: "新人" };
  // Either role would bring rights that the hirer lacks.
  for (const role of ["admin", "seller"]) {
    expect(await hirer.call("/user/save", { ...person, user: role, role })).toMatchObject({ state: "error" });
  }
  expect(await hirer.call("/user/save", { ...person, user: "plain", role: "" })).toMatchObject({ state: "success" });
  // The code that limits the hirer is handed on to the new user; `senior_add` and `sale_form`,
  // which permit something, are not.
  expect(await codesOf(await server.login("plain", "x"))).toEqual([{ name: "sale_price" }]);

  const editor = await server.hire(["senior_form"]);
  const manager = await server.hire(["senior_form", "senior_add"]);
  // A password set for the manager would let the editor sign in with `senior_add`, which he does
  // not hold. The same edit without a password goes through.
  const takeOver = { id: manager.id, user: "manager", pwd: "mine" };
  expect(await editor.call("/user/save", takeOver)).toMatchObject({ state: "error" });
  expect(await editor.call("/user/save", { ...takeOver, pwd: "" })).toMatchObject({ state: "success" });
  expect(await manager.call("/user/save", { ...person, user: "chief", role: "admin" })).toMatchObject({
    state: "success",
  });
});

test("rights are loaded with every code and saved as a whole", async () => {
  const { id, call } = await server.hire(["sale_form"]);
  const { root, cfg } = (await owner("/root/get_root", { id })).info as {
    root: { name: string; info: string }[];
    cfg: { list: { val: string }[] }[];
  };
  expect(root.filter(({ info }) => info === "1")).toEqual([{ name: "sale_form", info: "1" }]);
  const offered = cfg.flatMap(({ list }) => list.map(({ val }) => val));
  // Compared as sorted lists, not as sets, so a code that is offered twice, or has no place on the
  // screen, fails too.
  expect(offered.toSorted()).toEqual(root.map(({ name }) => name).toSorted());

  const arr = JSON.stringify(root.map(({ name }) => ({ name, info: name === "sale_add" ? "1" : "0" })));
  expect(await owner("/root/set_root", { id, arr })).toMatchObject({ state: "success" });
  expect(await codesOf(call)).toEqual([{ name: "sale_add" }]);
  // An empty list is refused and leaves the rights saved before it in force.
  expect(await owner("/root/set_root", { id, arr: "[]" })).toMatchObject({ state: "error" });
  expect(await codesOf(call)).toEqual([{ name: "sale_add" }]);
});

test("a limited manager lifts nobody's limits, his own included", async () => {
  const { db } = server;
  const manager = await server.hire(["senior_form", "senior_add", "purchase_price"]);
  // Limits the manager to customer 3, as the seller is below.
  db.insert("user_grant", { user: manager.id, kind: "customer", record: 3 });
  const seller = await server.hire(["purchase_price"]);
  db.insert("user_grant", { user: seller.id, kind: "customer", record: 3 });
  const chief = await server.hire([]);

  const refused = { state: "error", info: "不能授予自己没有的权限" };
  // This list leaves out `purchase_price`, so saving it would lift that limit.
  const rights = JSON.stringify([{ name: "sale_form", info: "1" }]);
  // With nothing given, the list of customers is empty and would lift the limit; 3 and 4 would
  // widen it. Only 3 alone, the manager's own limit, is accepted.
  const customers = (...info: number[]) => JSON.stringify([{ name: "customer", info }]);
  for (const { id } of [manager, seller]) {
    expect(await manager.call("/root/set_root", { id, arr: rights })).toMatchObject(refused);
    expect(await manager.call("/auth/set_auth", { id, arr: customers() })).toMatchObject(refused);
    expect(await manager.call("/auth/set_auth", { id, arr: customers(3, 4) })).toMatchObject(refused);
    expect(await manager.call("/auth/set_auth", { id, arr: customers(3) })).toMatchObject({ state: "success" });
  }
  // The chief has no limits, so signing in as him would free the manager of his own.
  const takeOver = { id: chief.id, user: "chief2", pwd: "mine" };
  expect(await manager.call("/user/save", takeOver)).toMatchObject(refused);

  const hired = { id: "", user: "hired", pwd: "x", role: "admin" };
  expect(await manager.call("/user/save", hired)).toMatchObject({ state: "success" });
  const call = await server.login("hired", "x");
  // Even an `admin` starts with the limits of the one who hired him: the hidden price and the
  // single customer.
  expect(await codesOf(call)).toContainEqual({ name: "purchase_price" });
  expect((await call("/customer/lists")).info).toMatchObject([{ id: 3 }]);
});
