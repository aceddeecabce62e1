/*
 * Saves forms whose reply never arrives, closes or reloads the app, and checks that the user
 * learns of the stored save instead of storing it twice or being told of changes by others. Tables
 * of new forms, forms based on another bill and settlements feed the parameterised tests: an entry
 * brings its own steps, the test supplies the common path of opening, saving with a lost reply,
 * interrupting and looking again. Aborting app/isStored covers the case in which the server cannot
 * even be asked what became of a save.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { billKinds } from "../contract/bills";
import { enter } from "../server/books/books";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, line, more, pick, scan, turnOnScanner, type } from "./billWords";
import { forms, type TriedForm } from "./forms";
import { checkBooks } from "./invariants";
import {
  address,
  answer,
  ask,
  loseReply,
  meet,
  open,
  page,
  quiet,
  sent,
  shop,
  hand,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo", after: () => checkBooks(shop.db, ask) });
let trade: ReturnType<typeof trader>;
let name: string;
let goods: number;
let count = 0;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
beforeEach(() => {
  // Some tests switch automatic approval off, so it is set again before each one.
  saveSettings(shop.db, { auto_auditing: "1" });
  name = `红茶${++count}号`;
  // The first goods get 690000001001, the next 690000001002; the stocktaking form builds the same
  // code from count when it scans.
  goods = trade.goods({ name, code: `69000000${1000 + count}` });
});

const lost = "您的网络开小差了";
async function startAnew() {
  await page.goto("about:blank"); // the application is closed
  await page.goto(shop.address);
  await expect.poll(address).toBe("/pages/index/index");
}
async function reopen(link: string) {
  await startAnew();
  await open(link);
}
async function hearsOfSave() {
  await page.getByText("上次的内容已保存", { exact: true }).waitFor();
  await answer("确定");
}

const remark = () => top().getByPlaceholder("请输入备注信息");
async function writeRemark(text: string) {
  const folded = top().getByText("展开更多");
  if (await folded.isVisible()) await folded.tap();
  await remark().fill(text);
}

const newForms = [
  { kind: "sale", link: "/pagesSale/sale/sale", word: "确认结算", begin: () => line("花茶").waitFor() },
  {
    kind: "receipt",
    link: "/pagesFinance/gather/gather",
    word: "确认结算",
    begin: () => top().getByPlaceholder("请输入本次实收").fill("5"),
  },
  {
    kind: "customer",
    link: "/pagesSale/customer/customer",
    word: "保存",
    begin: () => type("名称", "青石超市"),
  },
  {
    kind: "stocktaking",
    link: "/pagesOther/roomCheck/roomCheck",
    word: "确认盘点",
    async begin() {
      await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("前仓");
      await scan(`69000000${1000 + count}`);
      await top().locator(".counted-line", { hasText: name }).getByText("实际数量：1").waitFor();
    },
  },
] as const;

test.each(newForms)("after a $kind that was stored unheard the next visit begins a new one", async (form) => {
  const { kind, link, word, begin } = form;
  await takePhone("demo", handheld);
  await turnOnScanner();
  const table = kind === "customer" ? "customer" : "bill";
  // Newest first. Two rows with both remarks prove that the first save did reach the server and
  // that the second became a record of its own rather than a change of it.
  const stored = () => shop.db.all<{ data: string }>(`SELECT data FROM ${table} ORDER BY id DESC LIMIT 2`);
  // What the form needs from other screens has to lie ready before it opens, and after the restart
  // it has to be handed over again.
  const openWithPicks = async () => {
    const { given }: TriedForm = forms[link];
    await hand(given?.(trade) ?? {});
    await open(link);
  };

  await openWithPicks();
  await begin();
  await writeRemark(`先${name}`);
  await meet("*/save", loseReply);
  await tap(word);
  await told(lost);
  await startAnew();
  await openWithPicks();
  await hearsOfSave();
  await begin();
  expect(await remark().inputValue()).toBe("");
  await writeRemark(`后${name}`);
  await tap(word);
  await expect.poll(stored).toEqual([{ data: `后${name}` }, { data: `先${name}` }]);
});

/**
 * The first button of the number box takes one away: 5 become 4, so that after the save ×1 is left
 * of the order or sale.
 */
const fewer = async () => {
  await line(name).locator(".cart-nums").tap();
  await line(name).locator(".number-box button").first().tap();
};
/**
 * Returns the step instead of doing it, so that the table below can hold it. 60 is the whole
 * amount of the bill, 5 × 12.
 */
const settle = (amount: string, account: string) => async () => {
  await top().getByPlaceholder(amount).fill("60");
  await top().getByPlaceholder(account).tap();
  await top().locator(".record").first().tap();
};
/**
 * name is read only when the returned step runs; while the table is being built it has no value
 * yet.
 */
const settleAll = (partner: string, amount: string, account: string) => async () => {
  await pick(partner, `${name}的${partner}`);
  await settle(amount, account)();
};
/**
 * after is a text that must appear once the user has heard of the save. Delivering all 5 leaves
 * 没有可转的商品, but while the delivery waits for approval the order still shows ×5; the changed sale
 * goes from 5 to ×6.
 */
const basedForms = [
  {
    what: "a part delivery",
    of: "sor",
    saved: "sale",
    link: "/pagesSale/sale/sale?bySor=1&id=",
    change: fewer,
    after: "×1",
  },
  {
    what: "a whole delivery",
    of: "sor",
    saved: "sale",
    link: "/pagesSale/sale/sale?bySor=1&id=",
    after: "没有可转的商品",
  },
  {
    what: "a whole delivery that waits for approval",
    of: "sor",
    saved: "sale",
    link: "/pagesSale/sale/sale?bySor=1&id=",
    waits: true,
    after: "×5",
  },
  {
    what: "a return",
    of: "sale",
    saved: "reSale",
    link: "/pagesSale/reSale/reSale?bySale=1&id=",
    change: fewer,
    after: "×1",
  },
  {
    what: "a changed sale",
    of: "sale",
    saved: "sale",
    link: "/pagesSale/sale/sale?id=",
    change: () => more(name),
    after: "×6",
    word: "保存并审核",
  },
  {
    what: "a quick receipt",
    of: "sale",
    saved: "gather",
    link: "/pagesFinance/gather/gatherQuick?saleId=",
    change: settle("请输入本次实收", "请选择收款账户"),
    after: "未结算额",
  },
  {
    what: "a quick payment",
    of: "purchase",
    saved: "payment",
    link: "/pagesFinance/payment/paymentQuick?purchaseId=",
    change: settle("请输入本次实付", "请选择付款账户"),
    after: "未结算额",
  },
  {
    what: "a quick receipt of all that a customer owes",
    of: "sale",
    saved: "gather",
    link: "/pagesFinance/gather/gatherQuick",
    change: settleAll("客户", "请输入本次实收", "请选择收款账户"),
    after: "提示：",
  },
  {
    what: "a quick payment of all that a supplier is owed",
    of: "purchase",
    saved: "payment",
    link: "/pagesFinance/payment/paymentQuick",
    change: settleAll("供应商", "请输入本次实付", "请选择付款账户"),
    after: "提示：",
  },
] as const;
/**
 * reload ignores the link it is called with and stays on the form; reopen closes the app and opens
 * the link from the home page.
 */
const interruptions = { "loaded anew": () => page.reload(), "opened on another visit": reopen };

test.each(
  basedForms.flatMap((form) => Object.entries(interruptions).map(([how, interrupt]) => ({ ...form, how, interrupt }))),
)("$what that was stored unheard and is $how was saved by the user himself, not changed by others", async (form) => {
  const { of, saved, after, interrupt } = form;
  const customer = trade.add("customer", { name: `${name}的客户` });
  const supplier = trade.add("supplier", { name: `${name}的供应商` });
  const { id } = await trade.post(of, [{ goods, nums: 5, price: 12 }], { actual: 60, customer, supplier });
  // Switched off only now, so that the order itself is still approved on posting and just its
  // delivery waits.
  if ("waits" in form) saveSettings(shop.db, { auto_auditing: "0" });
  // A link that ends in = still lacks the id of the bill; the others start from no bill and pick
  // the partner instead.
  const link = form.link.endsWith("=") ? form.link + id : form.link;
  await open(link);
  await top().getByText("确认结算").or(top().getByText("保存并审核")).first().waitFor();
  if ("change" in form) await form.change();
  await meet(`${billKinds[saved].serverModule}/save`, loseReply);
  await tap("word" in form ? form.word : "确认结算");
  if ("word" in form) await answer("确定");
  await told(lost);
  await interrupt(link);
  await hearsOfSave();
  await top().getByText(after).first().waitFor();
  if ("waits" in form) {
    await page.getByText("这些商品已在其他待审核的单据中").waitFor();
    await answer("确定");
  }
  // Neither warning about changes may appear, for the only change is the user's own save.
  expect(await page.getByText(/已有变动|已有新的修改/).count()).toBe(0);
});

async function pickBill(word: string) {
  await tap(word);
  await top().locator(".pick-row").first().tap();
  await tap("确定");
  await top().locator(".open-bill").first().waitFor();
}
async function receiveAll() {
  await top().getByPlaceholder("请输入本次实收").fill("60");
  await top().getByPlaceholder("请选择收款账户").tap();
  await page.locator(".van-action-sheet").getByText("单账户结算").tap();
  await top().locator(".record").first().tap();
}
const settlingForms = [
  { what: "a receipt", link: "/pagesFinance/gather/gather", settle: receiveAll },
  {
    what: "a receipt for picked bills",
    link: "/pagesFinance/gather/gather",
    async settle() {
      await tap("手动核销");
      await pickBill("选择核销单据");
      await receiveAll();
    },
  },
  {
    what: "a write-off",
    link: "/pagesFinance/writeoff/writeoff",
    async settle() {
      await pickBill("选择预收单据");
      await pickBill("选择应收单据");
    },
  },
];
test.each(settlingForms)(
  "$what that took all there was to settle is known to the server after a reload",
  async (form) => {
    // A new customer has no other open bills, so the 60 settles everything and the form finds
    // nothing left to settle after the reload.
    const customer = trade.add("customer", { name: `${name}的客户` });
    if (form.what === "a write-off") await trade.settle("gather", 60, { customer });
    await trade.post("sale", [{ goods, nums: 5, price: 12 }], { actual: 60, customer });
    await open(form.link);
    await pick("客户", `${name}的客户`);
    await form.settle();
    await meet("*/save", loseReply);
    await tap("确认结算");
    await told(lost);
    // Counted after the lost save, so the stored bill is included; the second 确认结算 must reach the
    // success page without adding another.
    const { nums } = shop.db.get<{ nums: number }>("SELECT count(*) AS nums FROM bill")!;
    await page.reload();
    await quiet();
    await tap("确认结算");
    await expect.poll(address).toBe("/pagesCfg/common/suc");
    expect(shop.db.get("SELECT count(*) AS nums FROM bill")).toEqual({ nums });
  },
);

test("a sale that took stored value and was stored unheard is known to the server after a reload", async () => {
  const customer = trade.add("customer", { name: `${name}的客户` });
  // Gives the new customer 20 of stored value, which the checkbox below puts towards the sale.
  enter(shop.db, "stored", { party: customer, amount: 20, time: "2026-03-01 10:00:00", type: 0 });
  const { id } = await trade.post("sale", [{ goods, nums: 5, price: 12 }], { actual: 60 });
  await open(`/pagesSale/sale/sale?bySale=1&id=${id}`);
  await pick("客户", `${name}的客户`);
  await top().locator(".balance .van-checkbox").tap();
  await meet("sale/save", loseReply);
  await tap("确认结算");
  await told(lost);
  await page.reload();
  await line(name).waitFor();
  await quiet();
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // The box is not ticked again after the reload, yet the second request must still name the 20,
  // although the first save has already taken them.
  expect(sent("/sale/save").map(({ balance }) => balance)).toEqual(["20", "20"]);
});

test("who approves after his own save was stored unheard sees what is stored, and hears of no others", async () => {
  saveSettings(shop.db, { auto_auditing: "0" });
  const { id } = await trade.post("sale", [{ goods, nums: 5, price: 12 }], { actual: 60 });
  await open(`/pagesSale/sale/sale?id=${id}`);
  await more(name);
  await meet("sale/save", loseReply);
  await tap("保存");
  await told(lost);
  // Three tries follow. The first cannot ask what became of the save and fails, the second asks
  // and tells that it was stored, showing ×6, and only the third approves.
  await meet("app/isStored", (route) => route.abort());
  await tap("审核");
  await answer("确定");
  await told(lost);
  await quiet();
  await tap("审核");
  await answer("确定");
  await hearsOfSave();
  await line(name).getByText("×6").waitFor();
  await tap("审核");
  await answer("确定");
  await told("审核成功");
  saveSettings(shop.db, { auto_auditing: "1" });
});

test("a changed sale waits until the server can be asked what became of its save", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 5, price: 12 }], { actual: 60 });
  const link = `/pagesSale/sale/sale?id=${id}`;
  await open(link);
  await more(name);
  // Aborted before it reaches the server, unlike loseReply, so the sale is still stored with 5 and
  // the 6 exist on the phone alone.
  await meet("sale/save", (route) => route.abort());
  await tap("保存并审核");
  await answer("确定");
  await told(lost);
  await meet("app/isStored", (route) => route.abort());
  await reopen(link);
  // The first load failed because the question was aborted; loading again asks once more, and 继续修改
  // brings back the 6.
  await tap("重新加载");
  await answer("继续修改");
  await line(name).getByText("×6").waitFor();
});

test("a new customer stands there as he was entered while the server cannot be asked", async () => {
  const editor = "/pagesSale/customer/customer";
  await open(editor);
  await type("名称", "青石超市");
  await meet("customer/save", loseReply);
  await tap("保存");
  await told(lost);
  // As long as it is unknown whether the customer was stored, the entries may not be thrown away.
  await meet("app/isStored", (route) => route.abort());
  await reopen(editor);
  await expect.poll(() => field("名称").inputValue()).toBe("青石超市");
});

test("points that were stored unheard are told on the next visit, and their box is closed", async () => {
  const list = "/pagesSale/customer/lists";
  const { name: customer } = shop.db.get<{ name: string }>("SELECT name FROM customer WHERE id = ?", trade.customer)!;
  await open(list);
  await top().locator(".record", { hasText: customer }).getByText("积分：").tap();
  await page.locator(".van-action-sheet").getByText("增加积分").tap();
  const points = top().getByPlaceholder("请输入积分");
  await points.fill("7");
  await meet("customer/setIntegral", loseReply);
  await answer("确定");
  await told(lost);
  await reopen(list);
  await page.getByText("上次的内容已保存", { exact: true }).waitFor();
  // The box with the 7 must not stay open for a second try, as the points are already added.
  await points.waitFor({ state: "hidden" });
});
