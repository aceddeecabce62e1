/*
 * Drives the record calls of one running server through its own client and checks both the answers
 * and what is stored afterwards. The server starts once and is shared, so records added by one
 * test are still there for the next; tests therefore use names of their own, or undo what they
 * changed. Most steps act as `owner`, while `server.hire` supplies users holding just the listed
 * rights. `load`, `rows` and `add` wrap the usual calls, and `server.db` is used where a state has
 * to be made or seen directly.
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
// The hook also runs when starting the server failed, and then there is nothing to close.
afterAll(() => server?.close());

type Loaded = Record<string, string | number>;
const load = async (module: string, id: number) => (await owner(`/${module}/getInfo`, { id })).info as Loaded;
/** Records go back as they came, empty values as empty texts. */
const sent = (record: object) =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, typeof value === "object" ? "" : value]));
const rows = async (path: string, fields = {}) => (await owner(path, fields)).info as Loaded[];
/**
 * Saves a new record and returns its id. The save answers only with a text, so the id is looked up
 * by listing one row with the name as keyword. The fields go along as filters, so a `pid` narrows
 * the search to the right branch. A name already in use could bring back another record's id.
 */
const add = async (module: string, fields: Record<string, string | number>) => {
  expect(await owner(`/${module}/save`, { id: "", ...fields })).toMatchObject({ info: "保存成功" });
  return Number((await rows(`/${module}/lists`, { limit: 1, ...fields, keyword: fields.name }))[0]!.id);
};

test("of two users who save the same record the second is told", async () => {
  const clerk = await server.hire(["customer_edit"]);
  // Both users load the record before either saves, so both forms carry the same version.
  const first = sent(await load("customer", 5));
  const second = sent((await clerk.call("/customer/getInfo", { id: 5 })).info as object);
  const saved = await owner("/customer/save", { ...first, tel: "111" });
  // The answer to an edit holds the row just as the list would show it, so a client can replace it
  // without listing again.
  expect(saved.newInfo).toEqual((await rows("/customer/lists", { tel: "111" }))[0]);
  // The owner's save has raised the version, so the clerk's form is now one behind and is refused.
  expect(await clerk.call("/customer/save", { ...second, name: "另一个" })).toMatchObject({
    state: "error",
    info: "资料已被他人修改，请重新打开",
  });
  // The phone number of the first save stands and the clerk's name was not written: the refusal
  // covers the whole form, not just fields that clash.
  expect(await load("customer", 5)).toMatchObject({ tel: "111", name: first.name });
});

test("a form whose reply was lost is stored once, and changes made since are not lost unseen", async () => {
  const form = { id: "", name: "一次", save_key: "form-of-the-owner" };
  const count = async () => (await owner("/unit/lists", { keyword: "一次" })).count;
  // A refused post must not use up its key, for the same key has to work once the name is filled
  // in.
  expect(await owner("/unit/save", { ...form, name: "" })).toMatchObject({ state: "error" });
  // The second round stands for a client that got no reply and posts again. It is told of success
  // like the first, but the count below stays at 1.
  for (let post = 0; post < 2; post++) {
    expect(await owner("/unit/save", form)).toMatchObject({ state: "success", info: "保存成功" });
  }
  // The same key with other contents is no repetition. Answering it with success would hide that
  // the number was not stored.
  expect(await owner("/unit/save", { ...form, number: "N1" })).toMatchObject({ state: "error" });
  expect(await count()).toBe(1);
  // It is the key that marks a repetition, not the contents: an equal form under a new key makes a
  // second unit of the same name.
  expect(await owner("/unit/save", { ...form, save_key: "another-form" })).toMatchObject({ state: "success" });
  expect(await count()).toBe(2);
});

test("a user is told which of his own forms were stored", async () => {
  const form = { id: "", name: "问过", save_key: "asked-about-later" };
  const clerk = await server.login("clerk");
  const told = async (who: Ask, key = form.save_key) => (await who("/app/isStored", { key })).info;
  await owner("/unit/save", { ...form, name: "" }); // refused
  // The refused post above left no trace under its key, so the user knows that the form must be
  // sent again.
  expect(await told(owner)).toEqual({ isStored: false });
  await owner("/unit/save", form);
  expect(await told(owner)).toEqual({ isStored: true });
  // The key alone tells nothing to others: the clerk asks with the owner's key and hears that
  // nothing is stored.
  expect([await told(clerk), await told(owner, "")]).toEqual([{ isStored: false }, { isStored: false }]);
});

test("a loaded record that is saved unchanged stays as it was", async () => {
  for (const module of ["customer", "supplier", "account", "warehouse", "merchant", "goods_class", "unit"]) {
    const before = await load(module, 2).catch(() => undefined);
    // A refused load gives its message as `info`, which has no id, so a module without a record 2
    // is tried with record 1.
    const record = before?.id ? before : await load(module, 1);
    // Spread after `sent`, these keep the value that was loaded even where `sent` would have
    // emptied it. A module without such a field gets an empty text, which its save does not read.
    const links = Object.fromEntries(["class", "grade", "salesman"].map((name) => [name, record[name] ?? ""]));
    await owner(`/${module}/save`, { ...sent(record), ...links });
    // The version is the one thing that may differ, since an edit raises it by 1 even when nothing
    // else changed.
    expect(await load(module, Number(record.id))).toEqual({ ...record, version: Number(record.version) + 1 });
  }
});

const used = "已被使用，无法删除";

test("what others use is not deleted", async () => {
  const refused = { state: "error", info: used };
  // Builds a chain in which each is held by the next: the upper class by the lower one, the lower
  // class by the customer.
  const top = await add("customer_class", { name: "上级" });
  const below = await add("customer_class", { name: "下级", pid: top });
  const customer = await add("customer", { name: "甲", class: below });

  // Refused because of the class below it, although no customer is in the upper class itself.
  expect(await owner("/customer_class/del", { id: top })).toMatchObject(refused);
  expect(await owner("/customer_class/del", { id: below })).toMatchObject(refused);
  expect(await owner("/merchant/del", { id: 1 })).toMatchObject(refused);

  // The same chain is taken down from its end, so each deletion frees the record that the next one
  // removes.
  expect(await owner("/customer/del", { id: customer })).toMatchObject({ state: "success" });
  expect(await owner("/customer_class/del", { id: below })).toMatchObject({ state: "success" });
  expect(await owner("/customer_class/del", { id: top })).toMatchObject({ state: "success" });
});

test.each([
  ["customer", "begin_arrears", "请先将期初欠款改为0，再删除"],
  ["supplier", "begin_arrears", "请先将期初欠款改为0，再删除"],
  ["account", "initial", "请先将期初余额改为0，再删除"],
] as const)(
  "a %s with nothing but its opening is deleted once that is 0; a bill keeps it",
  async (kind, field, info) => {
    const id = await add(kind, { name: "只有期初", [field]: "50" });
    const remove = () => owner(`/${kind}/del`, { id });
    // Nothing refers to the record yet, so the opening of 50 alone is the reason, and the message
    // says how to go on.
    expect(await remove()).toEqual({ state: "error", info });
    // Deletion drops the opening before it refuses, so this shows that the drop was taken back.
    expect(await load(kind, id), "a refusal takes nothing away").toMatchObject({ [field]: "50" });

    // Written straight into the table, as only the reference matters here. The kind doubles as the
    // name of the bill's column that points to the record.
    const bill = server.db.insert("bill", { kind: "gather", number: `${kind}${id}`, time: "", user: 1, [kind]: id });
    // Now both reasons hold, an opening of 50 and a bill. Being in use is told first, because
    // setting the opening to 0 would not help.
    expect(await remove()).toEqual({ state: "error", info: used });
    // An edit may carry only what changes: neither name nor version is sent, and the deletion at
    // the end succeeds only if this was stored.
    await owner(`/${kind}/save`, { id, [field]: "0" });
    expect(await remove()).toEqual({ state: "error", info: used });

    server.db.run("DELETE FROM bill WHERE id = ?", bill);
    expect(await remove()).toMatchObject({ state: "success" });
  },
);

test("points go with their customer", async () => {
  const id = await add("customer", { name: "有积分" });
  expect(await owner("/customer/setIntegral", { id, method: "add", integral: 80 })).toMatchObject({ state: "success" });
  expect(await owner("/customer/del", { id })).toMatchObject({ state: "success" });
  // Asked of the table itself, as the customer is gone and no call could show leftovers.
  expect(server.db.all("SELECT * FROM book_points WHERE party = ?", id)).toEqual([]);
});

test("a class tree shows one level, its path, and finds records of the classes below", async () => {
  const top = await add("customer_class", { name: "华东" });
  const middle = await add("customer_class", { name: "浙江", pid: top });
  const low = await add("customer_class", { name: "杭州", pid: middle });
  await add("customer", { name: "深处的客户", class: low });
  // Without a keyword only the next level is listed: the middle class appears, the lowest does
  // not.
  expect(await rows("/customer_class/lists", { pid: top })).toEqual([{ id: middle, name: "浙江" }]);
  expect(await rows("/customer_class/lists", { pid: 0 })).toContainEqual({ id: top, name: "华东" });
  // With a keyword the search goes through all levels below `pid` instead of one.
  const found = async (pid: number, keyword: string) =>
    (await rows("/customer_class/lists", { pid, keyword })).map(({ id }) => id);
  // The lowest class is found from the root and from the top, two levels up. The last two searches
  // start at the very class that bears the name and find nothing, so the starting class itself is
  // left out.
  expect(await Promise.all([found(0, "杭"), found(top, "杭"), found(low, "杭"), found(middle, "浙")])).toEqual([
    [low],
    [low],
    [],
    [],
  ]);
  const crumbs = await rows("/customer_class/getCrumb", { id: low });
  // The path runs from the root down and ends with the class asked for.
  expect(crumbs.map(({ name }) => name)).toEqual(["华东", "浙江", "杭州"]);
  // The customer was filed in the lowest class, yet a filter by the top one finds it.
  expect((await rows("/customer/lists", { class: top })).map(({ name }) => name)).toEqual(["深处的客户"]);
  // Class 0 stands for no filter, not for customers without a class.
  expect((await owner("/customer/lists", { class: 0 })).count).toBe((await owner("/customer/lists")).count);
  // A class that moved below itself would never end.
  await owner("/customer_class/save", { id: top, name: "华东", pid: low });
  // Read back instead of trusting the answer: the path still holds the class alone, so it has
  // remained a root.
  expect(await rows("/customer_class/getCrumb", { id: top })).toEqual([{ id: top, name: "华东" }]);
});

test("a stopped record leaves the list and the choosers, one default follows another", async () => {
  const id = await add("warehouse", { name: "临时仓" });
  await owner("/warehouse/changeDef", { id, is_def: 1 });
  expect((await owner("/Warehouse/state")).info).toEqual({ info: { id, name: "临时仓" } });
  // Exactly one default is left, so whichever warehouse held it before has lost it.
  expect((await rows("/warehouse/lists")).filter(({ is_def }) => is_def === 1)).toHaveLength(1);
  await owner("/warehouse/changeStop", { id, is_stop: 1 });
  // Once stopped, the default is no longer offered, and no other warehouse steps into its place.
  expect((await owner("/Warehouse/state")).info).toEqual({ info: {} });
  expect(await rows("/Warehouse/all")).not.toContainEqual({ id, name: "临时仓" });
  // The keyword is made of the first letters of the name's pinyin, lin shi cang. Nothing is found
  // as long as stopped records are not asked for, and the next line shows that the keyword itself
  // is right.
  expect(await rows("/warehouse/lists", { keyword: "LSC" })).toEqual([]);
  expect(await rows("/warehouse/lists", { keyword: "LSC", is_stop: 1 })).toMatchObject([{ id }]);
});

// Each row is one reason for a refusal: what is wrong, the call, its fields and the exact message.
// A name of blanks counts as missing.
test.each([
  ["a name is missing", "/unit/save", { id: "", name: " " }, "请输入名称"],
  ["a name is emptied", "/unit/save", { id: 1, name: "" }, "请输入名称"],
  ["the class is gone", "/customer/save", { id: "", name: "甲", class: 9999 }, "所选资料不存在，请重新选择"],
  ["the attribute of a value is missing", "/attr/save", { id: "", name: "甲" }, "所选资料不存在，请重新选择"],
  ["the shop is gone", "/user/save", { id: "", user: "甲", pwd: "x", merchant: 9999 }, "所选资料不存在，请重新选择"],
  ["an amount is none", "/customer/save", { id: "", name: "错误客户", begin_arrears: "abc" }, "数字格式不正确"],
  ["the record is gone", "/brand/getInfo", { id: 9999 }, "记录不存在"],
])("refused, and nothing kept, when %s", async (_when, path, fields, info) => {
  expect(await owner(path, fields)).toEqual({ state: "error", info });
  // Matters for the row with the malformed amount, which posts this very name; for the others it
  // holds anyway.
  expect((await owner("/customer/lists", { keyword: "错误客户" })).count).toBe(0);
});

test("an attribute takes its values along, and the tree agrees with itself", async () => {
  // With `returnId` 1 a save answers with the id and name instead of a text, so no lookup is
  // needed.
  const { info } = await owner("/attribute/save", { id: "", name: "材质", returnId: 1 });
  const { id } = info as { id: number };
  await owner("/attr/save", { id: "", name: "棉", pid: id, returnId: 1 });
  const tree = async () => (await rows("/attribute/treeLists")).find((node) => node.id === id);
  expect(await tree()).toMatchObject({ isChild: 1, childCheckedNums: 0, child: [{ name: "棉", checked: 0 }] });
  // Reversing the present order makes sure that the sort has something to change as soon as there
  // are two attributes.
  const order = (await rows("/attribute/lists")).map((row) => row.id).toReversed();
  await owner("/attribute/sort", { idStr: order.join(",") });
  expect((await rows("/attribute/treeLists")).map((node) => node.id)).toEqual(order);
  await owner("/attribute/del", { id });
  expect(await tree()).toBeUndefined();
  // Unlike a class, an attribute is not held back by what lies below it: its value is deleted with
  // it.
  expect((await owner("/attr/lists", { pid: id })).count).toBe(0);
});

test("an income type is edited with a right to other income, not to expenses, and keeps its side", async () => {
  const { call } = await server.hire(["otgather_form"]);
  const payer = await server.hire(["otpayment_edit"]);
  const [type] = await rows("/gp_type/lists", { type: 1 });
  expect((await load("gp_type", Number(type!.id))).type).toEqual({ nod: 1, name: "收入" });
  // Besides the new name the form tries to move the type from income, 1, to expenses, 2.
  const change = { id: type!.id!, type: 2, name: "利息" };
  // Sending type 2 does not help a user whose right is for expenses: what counts is the side the
  // stored type is on.
  expect(await payer.call("/gp_type/save", change)).toMatchObject({ state: "error" });
  expect(await call("/gp_type/save", change)).toMatchObject({ state: "success" });
  // Still listed under 1 with its new name, so the edit took the name and passed over the side.
  expect(await rows("/gp_type/lists", { type: 1, keyword: "利息" })).toHaveLength(1);
});

test("field captions are told apart from their defaults", async () => {
  const read = async () =>
    ((await owner("/fields_m/getCfg", { module: "sale" })).info as { list: Loaded[] }).list.filter(({ field }) =>
      ["salesman", "customer"].includes(String(field)),
    );
  const before = await read();
  const save = (cfg: object[]) => owner("/fields_m/setCfg", { module: "sale", cfg: JSON.stringify(cfg) });
  // Two cases in one form: a caption that differs from its default, and one equal to it on a field
  // that must be shown.
  const wanted = [
    { field: "salesman", label: "导购", show: 0 },
    { field: "customer", label: "客户", show: 0 },
  ];
  expect(await save(wanted)).toMatchObject({ state: "success" });
  // `label` stays the default and `labelRet` holds the user's own caption, or null where it equals
  // the default. Hiding works for the salesman, but the customer is shown regardless because of
  // `mustShow`.
  expect(await read()).toEqual([
    { field: "salesman", label: "业务员", labelRet: "导购", show: 0, mustShow: 0 },
    { field: "customer", label: "客户", labelRet: null, show: 1, mustShow: 1 },
  ]);
  expect(await save([])).toMatchObject({ state: "error" });
  await owner("/fields_m/reset", { module: "sale" });
  // The reset also clears the way for later tests that read the same form.
  expect(await read()).toEqual(before);
});

test.each([
  ["goods", ["name"]],
  ["sale", ["customer", "account"]],
  ["purchase", ["supplier", "account"]],
  ["allocation", ["warehouse", "towarehouse"]],
  ["roomCheck", ["warehouse"]],
])("where everything was hidden, the form of %s still shows %j", async (module, needed) => {
  const read = async () =>
    ((await owner("/fields_m/getCfg", { module })).info as { list: { field: string; show: number }[] }).list;
  // Hides every field directly in the table, including those that must be shown, so that the rule
  // is tested where the form is read.
  for (const { field } of await read()) {
    server.db.run("INSERT OR REPLACE INTO field_setting (module, field, show) VALUES (?, ?, 0)", module, field);
  }
  const shown = (await read()).filter(({ show }) => show === 1).map(({ field }) => field);
  // Compares the complete list in its order, so a field that is shown without need fails as well.
  expect(shown).toEqual(needed);
  await owner("/fields_m/reset", { module });
});

test.each([
  [[], "0.00", "0.00"],
  [["eft_form"], "0.00", "0.00"],
  [["basics_form"], "0.00", "0.00"],
  [["basics_form", "eft_form"], "50.00", "50"],
  [["basics_edit"], "0.00", "50"], // the editor posts the opening balance back
] as const)("who holds %j sees %s in an account, and %s at its opening", async (codes, now, opening) => {
  // The codes in the name keep the accounts apart for the keyword search. The order of the rows
  // counts: the bare name comes first, before there are longer ones that it would find too.
  const name = `金库${codes.join("")}`;
  const id = await add("account", { name, initial: "50" });
  const { call } = await server.hire(codes);
  // The balance needs both rights together; with either one alone it reads 0.00, though the
  // account holds 50.
  expect((await call("/account/lists", { keyword: name })).info).toMatchObject([{ id, balance: now }]);
  expect((await call("/account/getInfo", { id })).info).toMatchObject({ initial: opening });
});

test("names are sorted by their sound, wherever they are listed", async () => {
  const names = ["音序张记", "音序安达", "音序陈氏", "音序Bo"];
  // The opening debt gives the customers something to appear with in the list of arrears, the
  // second path below.
  for (const name of names) await add("customer", { name, begin_arrears: 5 });
  for (const path of ["/customer/lists", "/receivable_arrears/lists"]) {
    const found = await rows(path, { keyword: "音序", sortField: "name", sortType: "asc", cycleId: "all" });
    // After the shared beginning the order is an, Bo, chen, zhang: Latin letters are sorted in
    // among the pinyin, not before or after all Chinese names.
    expect(found.map(({ name }) => name)).toEqual(["音序安达", "音序Bo", "音序陈氏", "音序张记"]);
  }
});
