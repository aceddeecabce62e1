/*
 * Takes orders from customers (`sor`) and to suppliers (`bor`) through their life on the phone:
 * written, delivered in parts, stopped, resumed, sent again after a lost reply, filtered in lists
 * and read by someone without sight of prices. Tests either tap an order together or post it
 * through `trade` and open it by its id. The results are read in three places: on the screen, in
 * the requests that were sent, and in the shop's database. The database is shared by the tests, so
 * they tell their own records apart by fresh partners, names and codes.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { balance } from "../server/books/books";
import { trader } from "./bills";
import { doubleTap } from "./browser";
import { checkBooks } from "./invariants";
import { field, handheld, line, more, pick, scan, slow, turnOnScanner, type } from "./billWords";
import {
  address,
  answer,
  ask,
  loseReply,
  meet,
  open,
  page,
  sent,
  shop,
  store,
  stored,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

// The check is passed as a function, so `shop.db` is read when it runs and not while the module
// loads.
usePhone({ after: () => checkBooks(shop.db, ask) });

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
// Settings saved in one test must not steer the next; `auto_auditing` alone is spared. `void`
// keeps the hook from returning the result of `run`.
beforeEach(() => void shop.db.run("DELETE FROM setting WHERE name <> 'auto_auditing'"));

/**
 * A placeholder can bind a value but not a table, so the table goes into the SQL text and must be
 * a fixed name from the code. An unknown id throws here.
 */
const nameOf = (table: string, id: number) =>
  shop.db.get<{ name: string }>(`SELECT name FROM ${table} WHERE id = ?`, id)!.name;

/**
 * The two kinds mirror each other, so one test walks through both. A deposit enters the account
 * with a customer's order and leaves it with a supplier's; `sign` turns both into a positive
 * amount.
 */
const sides = [
  {
    kind: "sor",
    title: "销售预订单",
    made: "/pagesSale/sale/sale",
    path: "/sale/save",
    partner: "customer",
    caption: "客户",
    word: "保存",
    convert: "转销售",
    due: "本单应收",
    partly: "部分出库",
    whole: "已出库",
    sign: 1,
  },
  {
    kind: "bor",
    title: "进货预订单",
    made: "/pagesRoom/purchase/purchase",
    path: "/purchase/save",
    partner: "supplier",
    caption: "供应商",
    word: "确认结算",
    convert: "转进货",
    due: "本单应付",
    partly: "部分入库",
    whole: "已入库",
    sign: -1,
  },
] as const;

test.each(sides)("a $kind is written down once and delivered in two parts", async (side) => {
  // Both prices are 12, so ten pieces come to 120 on either side. The kind in the name keeps the
  // goods of the two runs apart.
  trade.goods({ name: `矿泉水${side.kind}`, sell: 12, buy: 12 });
  const partner = trade.add(side.partner);
  const account = trade.add("account");
  const moved = () => Number(balance(shop.db, "account", account)) * side.sign;
  await shop.signIn(page, "demo");
  await open(`/pagesOther/${side.kind}/${side.kind}`);
  await top().getByText(`新增${side.title}`).waitFor();
  await pick(side.caption, nameOf(side.partner, partner));
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await top()
    .locator(".load-row", { hasText: "矿泉水" + side.kind })
    .locator("button")
    .last()
    .tap();
  await tap("下一步");
  await expect.poll(address).toBe(`/pagesOther/${side.kind}/${side.kind}`);
  // A locator is looked up anew at each use, so `steps` also serves the sale or purchase that is
  // opened later. Its first button takes a piece away, its last adds one.
  const steps = line("矿泉水").locator(".number-box button");
  await more("矿泉水");
  // Eight taps lead from 2 to 10.
  for (let count = 2; count < 10; count++) await steps.last().tap();
  await top().getByText("商品数量(10)").waitFor();
  await pick("结算账户", nameOf("account", account));
  if (side.kind === "sor") await type("折后金额", "110");
  await type("其他费用", "6");
  // The customer's order is 110 as agreed plus 6 of costs; the supplier's has no discount, hence
  // 120 + 6.
  const total = side.kind === "sor" ? "116" : "126";
  expect(await field("总计金额").inputValue()).toBe(total);
  await type("定金", "500");
  await told("定金不可超过总计金额");
  // A deposit of 500 is not merely refused: the field is cut back to the total, which is the
  // highest deposit allowed.
  await expect.poll(() => field("定金").inputValue()).toBe(total);
  await type("定金", "50");
  await tap(side.word);
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The list has one element, so a second save would fail here as well. `total` is the goods
  // before discount, `actual` the sum after discount and costs.
  expect(sent(`/${side.kind}/save`)).toMatchObject([
    { method: "direct", total: "120", actual: total, money: total, deposit: "50" },
  ]);
  // The deposit moves money at once, but the order itself leaves no debt with the partner, as
  // nothing has been delivered yet.
  expect([moved(), balance(shop.db, side.partner, partner)]).toEqual([50, "0"]);

  await tap("返回列表");
  const row = top().locator(".bill-row").first();
  await row.getByText(`未${side.convert}数量：10.00`).waitFor();
  await row.getByText(side.convert, { exact: true }).tap();
  await expect.poll(address).toBe(side.made);
  await line("矿泉水").locator(".cart-nums").tap();
  // Six taps leave 4 of the 10 pieces for the first delivery.
  for (let count = 10; count > 4; count--) await steps.first().tap();
  // The purchase has no discount: 4 × 12 + 6 = 54.
  const due = side.kind === "sor" ? 50 : 54; // 44 of the agreed 110, and the further costs
  await expect.poll(() => field(side.due).inputValue()).toBe(String(due));
  // The first delivery uses up the whole deposit instead of a share of it.
  expect(await field("扣除定金").inputValue()).toBe("50");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // What remains owed is 50 − 50 = 0 for the customer and 54 − 50 = 4 for the supplier.
  expect(balance(shop.db, side.partner, partner)).toBe(String(due - 50));

  await open(`/pagesOther/${side.kind}/lists`);
  await row.getByText(side.partly).waitFor();
  await row.tap();
  await expect.poll(address).toBe(`/pagesOther/${side.kind}/${side.kind}`);
  // The second part is started from the order itself, the first was started from its row in the
  // list.
  await top().getByText(side.convert, { exact: true }).tap();
  await expect.poll(address).toBe(side.made);
  await top().getByText("商品数量(6)").waitFor();
  // The costs were charged with the first part, so only goods are left: 110 − 44 = 66, or 120 − 48
  // = 72.
  expect(Number(await field(side.due).inputValue())).toBe(side.kind === "sor" ? 66 : 72);
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");

  await page.goBack(); // to the order, which knows that it is delivered
  await expect.poll(address).toBe(`/pagesOther/${side.kind}/${side.kind}`);
  await expect.poll(() => top().getByText(side.convert, { exact: true }).count()).toBe(0);
  await page.goBack();
  await row.getByText(side.whole).waitFor();
  await row.getByText(`${side.convert}记录`).tap();
  await top().getByText("已转：10.00").waitFor();
  await top()
    .getByRole("tab", { name: `${side.convert}记录` })
    .tap();
  expect(await top().locator(".log-bill").count()).toBe(2);
  await top().locator(".log-bill").last().tap();
  await expect.poll(address).toBe(side.made);
  // What was taken of the deposit goes with the goods, and comes back with them.
  await line("矿泉水").locator(".cart-nums").tap();
  await steps.first().tap();
  // The deposit taken can never exceed what is due. Three pieces come to 3 × 11 + 6 = 39 or 3 × 12
  // + 6 = 42, both below 50; with the fourth back, 50 or 54 is due and the full 50 fits again.
  await expect.poll(() => field("扣除定金").inputValue()).toBe(side.kind === "sor" ? "39" : "42");
  await steps.last().tap();
  await expect.poll(() => field("扣除定金").inputValue()).toBe("50");
});

test("an order is stopped, resumed and taken back; the sale that was open meanwhile is refused and stays", async () => {
  const goods = trade.goods({ name: "红茶" });
  // Three pieces at 10 make 30, agreed at 27. A sum that differs from the plain product shows
  // below whether the agreement survives each change of state.
  const { id } = await trade.post("sor", [{ goods, nums: 3, price: 10 }], { discount: 27, deposit: 5 });
  await shop.signIn(page, "demo");
  await open(`/pagesOther/sor/sor?id=${id}`);
  await top().getByText("已审核").waitFor();
  expect(await field("折后金额").inputValue()).toBe("27");
  await tap("转销售");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await top().getByText("商品数量(3)").waitFor();
  // The order is stopped past the phone, so the open sale still believes that it may be saved.
  await ask("/sor/stop", { id, op: "sp" });
  await tap("确认结算");
  await told("原单据已终止");
  expect(await address()).toBe("/pagesSale/sale/sale");
  // Leaving the unsaved sale brings up a question, which must be answered before the order
  // appears.
  await page.goBack();
  await answer("确定");
  await expect.poll(address).toBe("/pagesOther/sor/sor");
  await top().getByText("撤销终止", { exact: true }).waitFor();
  // The order starts out stopped, so three turns leave it running, with the way to a sale open
  // again.
  for (const [word, next] of [
    ["撤销终止", "终止"],
    ["终止", "撤销终止"],
    ["撤销终止", "终止"],
  ] as const) {
    await tap(word);
    await answer("确定");
    await told("恭喜处理成功");
    await top().getByText(next, { exact: true }).waitFor();
    // An order can be turned into a sale only while it runs, which is when the button to stop it
    // is offered.
    expect(await top().getByText("转销售", { exact: true }).count()).toBe(next === "终止" ? 1 : 0);
  }
  await tap("反审核");
  await answer("确定");
  await top().getByText("未审核").waitFor();
  expect(await field("折后金额").inputValue()).toBe("27");
});

test("a retail order stays one on a phone that sells wholesale, also what is scanned into it", async () => {
  const code = "6900000000777";
  // The two prices differ so that the sum betrays which one was taken: 9 + 12 = 21 at retail, 9 +
  // 8 = 17 at wholesale.
  const goods = trade.goods({ name: "绿茶", code, sell: 8, retail: 12 });
  const { id } = await trade.post("sor", [{ goods: trade.goods({ name: "花茶" }), nums: 1, price: 9 }], {
    priceType: 2,
  });
  await takePhone("demo", handheld);
  await store({ saleTypeCfg: "xs" });
  await turnOnScanner();
  await open(`/pagesOther/sor/sor?id=${id}`);
  await line("花茶").waitFor();
  expect(await field("销售类型").inputValue()).toBe("零售");
  await scan(code);
  await top().getByText("商品数量(2)").waitFor();
  expect(sent("/goods/getByCode")).toMatchObject([{ type: "6", saleType: "" }]);
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/sor/save")).toMatchObject([{ priceType: "2", total: "21" }]);
  // `tab` holds the lines as JSON text; the scanned goods come second, after the tea that was
  // already in the order.
  expect(JSON.parse(sent("/sor/save")[0]!.tab!)[1]).toMatchObject({ goods, price: "12" });
  // Opening a retail order must not change the kind of sale that the phone has chosen for itself.
  expect(await stored("saleTypeCfg")).toBe("xs");
});

test("a lost reply, a slow network and a double tap make one order", async () => {
  const code = "6900000000778";
  trade.goods({ name: "乌龙茶", code, sell: 8 });
  // A customer of its own lets the last query count the orders of this test alone.
  const customer = trade.add("customer");
  await takePhone("demo", handheld);
  await turnOnScanner();
  await slow(300);
  await open("/pagesOther/sor/sor");
  await scan(code);
  await top().getByText("商品数量(1)").waitFor();
  await pick("客户", nameOf("customer", customer));
  await pick("结算账户", "现金");
  await meet("sor/save", loseReply);
  await tap("保存");
  await told("您的网络开小差了");
  // The network is slow, so the second tap comes before the first has its answer. Together with
  // the lost save, three taps must end in a single row.
  await doubleTap(top().getByText("保存", { exact: true }));
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(shop.db.all("SELECT id FROM bill WHERE kind = 'sor' AND customer = ?", customer)).toHaveLength(1);
});

test("the state of orders that was looked at last is there until 清空条件, but not for what the home page counted", async () => {
  // The latest request for the list tells which filter is in force; there is none before the first
  // list opens.
  const wanted = () => sent("/sor/lists").at(-1);
  const choose = async (state: string) => {
    await tap("筛选");
    await top().getByPlaceholder("请选择状态").tap();
    await page.locator(".van-action-sheet").getByText(state, { exact: true }).tap();
    await tap("确定");
  };
  await takePhone("demo");
  await open("/pagesOther/sor/lists");
  await choose("已终止");
  await expect.poll(() => wanted()?.type).toBe("6");
  await open("/pages/index/index");
  await open("/pagesOther/sor/lists?flag=fh");
  // The home page's flag comes with an empty state, as the remembered one would hide orders that
  // were counted there. It is set aside, not forgotten: the next plain visit asks for 6 again.
  await expect.poll(wanted).toMatchObject({ flag: "fh", type: "" });
  await open("/pages/index/index");
  await open("/pagesOther/sor/lists");
  await expect.poll(() => wanted()?.type).toBe("6");
  await tap("筛选");
  expect(await top().getByPlaceholder("请选择状态").inputValue()).toBe("已终止");
  await tap("清空条件");
  await expect.poll(() => wanted()?.type).toBe("");
  await choose("全部状态");
  // Choosing all states sends 0, whereas clearing sends an empty text. The 0 is a choice like the
  // others and is remembered.
  await expect.poll(() => wanted()?.type).toBe("0");
  await open("/pages/index/index");
  await open("/pagesOther/sor/lists");
  await expect.poll(() => wanted()?.type).toBe("0");
});

test.each([
  ["sor", "sale_price"],
  ["bor", "purchase_price"],
] as const)("who may not see its prices finds no amount of a %s anywhere", async (kind, code) => {
  // The amounts are chosen to be easy to find: 271 for a piece, 3 × 271 = 813 for the line and 64
  // as deposit.
  const { id } = await trade.post(kind, [{ goods: trade.goods({ name: "白茶" }), nums: 3, price: 271 }], {
    deposit: 64,
  });
  const { id: user } = await shop.hire([
    `${kind}_form`,
    `${kind}_edit`,
    "data_form",
    "sale_form",
    "purchase_add",
    code,
  ]);
  const { user: login } = shop.db.get<{ user: string }>("SELECT user FROM user WHERE id = ?", user)!;
  await shop.signIn(page, login);
  // Each screen comes with a text that appears once its data is there; searching earlier would
  // find no amounts on a page that is still blank.
  for (const [screen, shown] of [
    [`${kind}?id=${id}`, "商品数量(3)"],
    ["lists", "3.00"],
    ["infoLists", "白茶"],
    [`changeLog?id=${id}`, "未转：3.00"],
  ] as const) {
    await open(`/pagesOther/${kind}/${screen}`);
    await top().getByText(shown).first().waitFor();
    // innerText leaves out what stands in input fields, so their values are collected separately
    // and searched too.
    const values = await top()
      .locator("input")
      .evaluateAll((inputs) => inputs.map((input) => (input as HTMLInputElement).value));
    const text = `${await top().innerText()} ${values.join(" ")}`;
    expect(text, screen).not.toMatch(/271|813/);
    // The word boundaries let 64 and 64.00 match but not 164 or 640. On the order and its log the
    // deposit stays visible for a purchase order and is hidden for a sales order; the two lists
    // are not checked for it.
    if (screen !== "lists" && screen !== "infoLists") expect(/\b64\b/.test(text), screen).toBe(kind === "bor");
  }
});
