import { afterAll, beforeAll, expect, test } from "vitest";
import { rightCodes } from "../../contract/rights";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import type { Module } from "../calls/call";

let server: Awaited<ReturnType<typeof startServer>>;
let staff: { id: number; call: Ask };
beforeAll(async () => {
  server = await startServer();
  staff = await server.hire([]);
});
afterAll(() => server.close());

const openPaths = [
  ...["login/does", "app/checkUpdate", "app/getArticle", "index/getVideo", "share/getToken", "index/shares_img/index"],
  ...["receivable_arrears/detailNoAuth", "receivable_arrears/flowNoAuth"],
  ...["pay_arrears/detailNoAuth", "pay_arrears/flowNoAuth"],
];
const modules = import.meta.glob<Module>(["./*.ts", "!./*.test.ts"], { import: "default", eager: true });
const paths = Object.entries(modules)
  .flatMap(([file, module]) => Object.keys(module).map((verb) => `${file.slice(2, -3)}/${verb}`))
  .filter((path) => !openPaths.includes(path) && !path.endsWith("/shareDetail") && !path.endsWith("/exportExcel"));

test("no path answers without a login", async () => {
  const replies = await Promise.all(paths.map(async (path) => ({ path, ...(await server.call(`/${path}`)) })));
  expect(replies.filter(({ code }) => code !== "tokenExpire")).toEqual([]);
});

const dictionaries = "unit brand attribute attr goods_class customer_class supplier_class".split(" ");
const verbsOf = (modules: string[], right: string): [string, string][] =>
  modules.flatMap((module) => [
    [`${module}/save new`, `${right}_add`],
    [`${module}/save`, `${right}_edit`],
    [`${module}/del`, `${right}_del`],
  ]);

test.each<[string, string]>([
  ...verbsOf(dictionaries, "auxiliary"),
  ...verbsOf(["supplier", "account", "warehouse"], "basics"),
  ...verbsOf(["customer"], "customer"),
  ...verbsOf(["costtype"], "otpayment"),
  ...["supplier", "account", "warehouse"].flatMap((module): [string, string][] => [
    [`${module}/changeDef`, "basics_edit"],
    [`${module}/changeStop`, "basics_edit"],
  ]),
  ["customer/changeDef", "customer_edit"],
  ["customer/changeStop", "customer_edit"],
  ["customer/setIntegral", "customer_edit"],
  ["customer/customer_add_save", "customer_add"],
  ["customer/customer_add_del", "customer_del"],
  ["attribute/sort", "auxiliary_edit"],
  ["salesman/save new", "senior_add"],
  ["salesman/save", "senior_form"],
  ["salesman/del", "senior_form"],
  ["merchant/save new", "basics_add / senior_add"],
  ["merchant/save", "basics_edit"],
  ["merchant/del", "basics_del"],
  ["user/save new", "senior_add"],
  ["user/save", "senior_form"],
  ["user/getInfo", "senior_form"],
  ["user/del", "senior_form"],
  ["root/get_root", "senior_form + senior_add"],
  ["root/set_root", "senior_form + senior_add"],
  ["auth/get_auth", "senior_form + senior_add"],
  ["auth/set_auth", "senior_form + senior_add"],
  ["fields_m/setCfg", "senior_form"],
  ["fields_m/reset", "senior_form"],
  ["sys_cfg/all", "senior_form"],
  ["sys_cfg/save", "senior_form"],
  ["customer/flowing", "customer_form"],
  ["balance/lists", "customer_form"],
  ["account/infoLists", "eft_form"],
  ["account/count", "eft_form"],
])("/%s needs %s", async (what, right) => {
  const [path, isNew] = what.split(" ");
  const ask = async (held: string[]) => {
    server.db.run("DELETE FROM user_right WHERE user = ?", staff.id);
    for (const code of held) server.db.insert("user_right", { user: staff.id, code });
    return (await staff.call(`/${path}`, { id: isNew ? "" : 999_999 })).info;
  };
  const refusal = "抱歉您没有此权限";
  const named = right.split(/ [/+] /);
  expect(await ask(rightCodes.filter((code) => !named.includes(code)))).toBe(refusal);
  expect(await ask(named)).not.toBe(refusal);
  if (right.includes(" + ")) expect(await ask(named.slice(1))).toBe(refusal);
  if (right.includes(" / ")) expect(await ask(named.slice(1))).not.toBe(refusal);
});

test("a user with grants sees and changes only those records, and those that he makes", async () => {
  const { id, call } = await server.hire(["customer_add", "customer_edit", "customer_del"]);
  const owner = await server.login();
  const arr = JSON.stringify([{ name: "customer", info: ["3"] }]);
  expect(await owner("/auth/set_auth", { id, arr })).toMatchObject({ state: "success" });

  const seen = async () => ((await call("/customer/lists")).info as { id: number }[]).map((row) => row.id);
  expect(await seen()).toEqual([3]);
  for (const path of ["getInfo", "save", "del", "changeStop", "setIntegral", "customer_add_list"]) {
    expect(await call(`/customer/${path}`, { id: 4, name: "x" })).toMatchObject({ state: "error" });
  }
  await call("/customer/save", { id: "", name: "新客户" });
  const [made] = await seen();
  expect(await seen()).toEqual([made, 3]);

  // Without any grant he would see everybody: the deleted ones must not leave him with none.
  await call("/customer/del", { id: made! });
  server.db.run("DELETE FROM book_customer WHERE party = 3");
  server.db.run("DELETE FROM book_points WHERE party = 3");
  expect(await owner("/customer/del", { id: 3 })).toMatchObject({ state: "success" });
  expect(await seen()).toEqual([]);
});
