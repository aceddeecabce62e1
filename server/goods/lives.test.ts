/*
 * Follows one item of a goods while it is traded, taken off and ticked again, and checks along the
 * way what people see of it. openLife gives a test its goods, the methods of the life post bills
 * and edits, and look compares the stock, names and choices on view with the pieces that should be
 * there. The tests share one company, so each works on goods made for it. Steps within a life
 * build on each other and must keep their order.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { billFacts, type BillKind } from "../../contract/bills";
import type { StockDetail } from "../../contract/replies/stock";
import { trader } from "../../test/bills";
import { openCompany, type Company } from "../../test/company";
import { postedCount } from "../../test/count";
import { COST, openLife, OTHERS, type Form, type Life } from "../../test/goodsLife";
import { codeItem, goodsEditor, tick } from "../../test/goodsOnPhone";
import { figures, itemsSeen } from "../../test/itemsSeen";
import { saveSettings } from "../company";

let company: Company;
beforeAll(async () => {
  company = await openCompany();
  saveSettings(company.db, { not_zero_sale: "1" });
});
afterAll(() => company?.close());

/**
 * `first` is what the goods is offered with and `later` what is left once the item is taken off,
 * so the item belongs to the first choice and is missing from the second. In the last form the
 * item is the plain goods itself, which goes as soon as colours come.
 */
const forms: Record<string, Form> = {
  "one of two colours": { first: ["白", "蓝"], later: ["白"], item: "蓝" },
  "a colour in one of its sizes": { first: ["白", "蓝", "大", "小"], later: ["白", "大", "小"], item: "蓝|大" },
  "the last colour, which leaves a plain goods": { first: ["蓝"], later: [], item: "蓝" },
  "a plain goods, which gets colours": { first: [], later: ["白", "蓝"], item: "" },
};

/** What happens to the item, how many pieces of it are there afterwards, and why nothing happened. */
const story: [what: string, act: (life: Life) => Promise<object>, pieces: number, refusal?: RegExp][] = [
  ["three are bought", (life) => life.buy(3), 8],
  ["four are ordered", (life) => life.order(4), 8],
  ["it is taken off while some are there", (life) => life.offer("later"), 8, /还有库存/],
  ["all are sold", (life) => life.sell(8), 0],
  ["it is taken off", (life) => life.offer("later"), 0],
  ["its values get other names", (life) => life.renameValues(), 0],
  ["the sale gets another remark", (life) => life.saveAgain("sale"), 0],
  ["five come back", (life) => life.takeBack(5), 5],
  ["the goods gets another price", (life) => life.edit(({ form }) => (form.sell = "12")), 5],
  ["the order is delivered", (life) => life.deliver(), 1],
  ["the delivery is reversed", (life) => life.audit("delivery", "f"), 5],
  ["the delivery is approved again", (life) => life.audit("delivery", "z"), 1],
  ["the delivery is deleted", (life) => life.remove("delivery"), 5],
  ["the return is deleted", (life) => life.remove("return"), 0],
  ["the sale is deleted", (life) => life.remove("sale"), 8],
  ["it is ticked again", (life) => life.offer("first"), 8],
  ["three are sold", (life) => life.sell(3), 5],
];

/** The name that the item's values have at this moment. */
const nameOf = (item: string) =>
  item
    .split("_")
    .map((id) => company.db.get<{ name: string }>("SELECT name FROM attr WHERE id = ?", Number(id))?.name ?? "")
    .join("|");

/** Whoever looks at the goods sees so many pieces of the item, under its name, and chooses only what is ticked. */
async function look(life: Life, pieces: number, when: string) {
  const { item, others, offered } = life;
  const seen = itemsSeen(company, life);
  // Names are read at the moment of the look, so once the values are renamed the expected figures
  // ask for the new names. The other items stay at OTHERS pieces throughout: a step that moved
  // stock of the wrong item would show here.
  const held = [[nameOf(item), pieces], ...others.map((other) => [nameOf(other), OTHERS])] as [string, number][];
  const there = figures(held);
  expect(await seen.stock(), `stock, ${when}`).toEqual({
    list: there,
    detail: there,
    count: there,
    value: figures(held.map(([name, nums]) => [name, nums * COST])),
    whole: pieces + others.length * OTHERS,
  });
  // Repeats fold into one, so a place may show the name many times. An old name beside the new one
  // fails, and so does a place that shows none.
  for (const [place, names] of Object.entries(await seen.names())) {
    expect([...new Set(names)], `${place}, ${when}`).toEqual([nameOf(item)]);
  }
  const { items, values, scanned } = await seen.choice();
  expect(items, `items to choose, ${when}`).toEqual(offered());
  // The check goes one way: a value on view must belong to an offered item. With 白 alone still
  // offered, 蓝 among the values fails.
  expect(offered().join("_").split("_"), `values to choose, ${when}`).toEqual(expect.arrayContaining(values));
  // A barcode leads straight to the item when only one is offered, and to '' for a plain goods;
  // with two or more the user has to choose.
  expect(scanned, `its barcode, ${when}`).toBe(items.length > 1 ? "toChoose" : (items[0] ?? ""));
}

test.each(Object.entries(forms))("%s is sold out, taken off, taken back and sold again", async (_, form) => {
  const life = await openLife(company, form);
  await look(life, 5, "at first");
  // The pieces run on from the 5 at first: 3 bought make 8, 8 sold leave 0, 5 come back, 4
  // delivered leave 1. Deleting the bills undoes this: 5 without the delivery, 0 without the
  // return, 8 without the sale. The order moves nothing until it is delivered.
  for (const [what, act, pieces, refusal] of story) {
    const answer = refusal ? { state: "error", info: expect.stringMatching(refusal) } : { state: "success" };
    expect(await act(life), what).toMatchObject(answer);
    // A refused step is looked at as well, since it must leave the 8 pieces as they were.
    await look(life, pieces, `after ${what}`);
  }
});

test.each(Object.entries(forms))(
  "%s: what it began with is there again once its only sale is deleted",
  async (_, form) => {
    const life = await openLife(company, form);
    await life.sell(5);
    expect(await life.offer("later")).toMatchObject({ state: "success" });
    await life.remove("sale");
    // The sale's line no longer names the item, and tradedItems leaves opening stock out. In
    // forgetUntraded, pieces that are still there are reason enough to keep a row, so saving the
    // goods for another reason must not lose them.
    expect(await life.edit(({ form: fields }) => (fields.sell = "12"))).toMatchObject({ state: "success" });
    await look(life, 5, "after another price");
    expect(await life.offer("first")).toMatchObject({ state: "success" });
    await look(life, 5, "after it is ticked again");
  },
);

test("pieces that come back to a goods that has colours by now are brought to one by a count", async () => {
  const life = await openLife(company, forms["a plain goods, which gets colours"]!);
  const { stock, linesToCount } = itemsSeen(company, life);
  await life.sell(5);
  expect(await life.offer("later")).toMatchObject({ state: "success" });
  await life.remove("sale");
  expect(await stock()).toMatchObject({ list: { "": 5 } });
  // The 5 pieces came back under '', which is no longer offered. The count enters 5 for 白 and 0
  // for the other lines, so the pieces change their item while the whole stays 5.
  const counted = (await linesToCount()).map((line) => ({ ...line, sjNums: line.a_name === "白" ? 5 : 0 }));
  const { warehouse, unit } = life.shop;
  const reply = await company.owner("/room_check/save", await postedCount(company.owner, counted, warehouse, unit));
  expect(reply).toMatchObject({ state: "success" });
  expect(await stock()).toMatchObject({ list: { 白: 5 }, value: { 白: 5 * COST }, whole: 5 });
});

test.each(["one of two colours", "the last colour, which leaves a plain goods"])(
  "%s: what lies beside it is told apart, though the goods is offered as one thing",
  async (form) => {
    const { owner } = company;
    const life = await openLife(company, forms[form]!);
    const { goods, name, shop, item } = life;
    await life.sell(5);
    await life.offer("later");
    const [only = ""] = life.offered();
    // The plain goods has '' as its item but is posted in a bill line as -1.
    await shop.post("purchase", [{ goods, attr: only || -1, nums: 4, price: COST }]);
    await life.takeBack(3);
    // The 4 just bought join the OTHERS pieces that each other item has; the 3 taken back stay
    // apart, under the item that is off.
    const beside = 4 + life.others.length * OTHERS;

    const [row] = (await owner("/room/lists", { name })).info as object[];
    expect(row).toMatchObject({ attr_nums: 2, attr_string: "" });
    const { attrTotalList } = (await owner("/room/detail", { goodsId: goods })).info as StockDetail;
    expect(figures(attrTotalList.map(({ full, stock }) => [full, stock]))).toEqual({ [item]: 3, [only]: beside });
    const { info } = await owner("/room/getNumsInfo", { goods, attr: only });
    expect(info, "its row by item, read again").toMatchObject({ stock: `${beside}.00` });
  },
);

const used = "已被使用，无法删除";
// tradedItems reads the bill lines of a goods without asking for kind or approval, so an order or
// a draft keeps a colour in use just as an approved sale does.
test.each<[what: string, kind: BillKind | undefined, isApproved: "0" | "1", answer: string]>([
  ["no bill", undefined, "1", "删除成功"],
  ["an order", "sor", "1", used],
  ["a draft", "sale", "0", used],
])("a colour that %s names is taken off, and then deleted with its attribute", async (_, kind, isApproved, answer) => {
  const { db, owner } = company;
  const { add, unit, post } = trader(db, owner);
  const { make, edit } = goodsEditor(owner);
  const colour = add("attribute");
  const blue = db.insert("attr", { pid: colour, name: "蓝" });
  // The id of the new colour makes the barcode and the name unique among the goods of the shared
  // company.
  const code = `691${blue}`;
  await make({ name: code, unit }, (draft) => {
    tick(draft, [blue]);
    codeItem(draft, blue, code);
  });
  const { goods } = db.get<{ goods: number }>("SELECT goods FROM barcode WHERE code = ?", code)!;
  // The setting stays in the shared company, so each row writes its own before it posts; with "0"
  // the sale remains a draft.
  saveSettings(db, { auto_auditing: isApproved });
  const bill = kind && (await post(kind, [{ goods, attr: blue, nums: 1, price: 9 }]));
  if (bill) expect(bill.reply).toMatchObject({ state: "success" });
  expect(await edit(goods, (draft) => tick(draft, []))).toMatchObject({ state: "success" });
  // Once taken off, the item no longer answers to its barcode, even where a bill still keeps its
  // colour from being deleted.
  expect(await owner("/goods/getByCode", { type: 4, code })).toMatchObject({ state: "error" });
  expect(await owner("/attr/del", { id: blue })).toMatchObject({ info: answer });
  expect(await owner("/attribute/del", { id: colour })).toMatchObject({ info: answer });
  if (!bill) return;
  await owner(`/${billFacts(kind).serverModule}/del`, { idStr: bill.id });
  // The colour itself was refused above and still belongs to the attribute; with the last line
  // that names it gone, it no longer holds the attribute back.
  expect(await owner("/attribute/del", { id: colour }), "once the bill is gone").toMatchObject({ info: "删除成功" });
});
