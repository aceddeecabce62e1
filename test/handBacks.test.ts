/*
 * Checks in a browser that what one screen asks of another comes back to the asker after a reload,
 * and reaches no other screen once the application is left. One setup stocks the shop that the
 * tests share, with a name and an amount that mark whatever is picked. A table of askings drives
 * two runs: both open the asker and ask, then one reloads and picks, while the other leaves the
 * application and opens a screen that might take the pick. A second table does the like for
 * screens that are opened with something to show, beside another tab. Two tests of their own cover
 * a warehouse for one goods and a new sign-in.
 */
import { beforeAll, expect, test } from "vitest";
import { trader } from "./bills";
import { field, type } from "./billWords";
import { address, answer, ask, go, meet, open, page, quiet, shop, tap, top, usePhone } from "./phone";
import { password } from "./shop";

/** What is picked in these tests has this name or amount, and nothing else has. */
const NAME = "白鹭";
const AMOUNT = "777.7";
/**
 * Not anchored, so longer texts count too: the serial number 白鹭7 matches by its name, and 777.70
 * by its first five characters.
 */
const picked = new RegExp(`${NAME}|${AMOUNT}`);
/** What was entered before it was asked for. */
const ENTERED = "改送后门";

usePhone({ user: "demo" });
let trade: ReturnType<typeof trader>;
let sold: number;
/** Owes what is picked for his receipt. */
let debtor: number;
/** Of goods that are kept by batch, date and serial number. */
let traced: { sold: number; next: number };
const TRACED = "洁净酒精消毒湿巾";
const MADE = "2025-07-07";
beforeAll(async () => {
  trade = trader(shop.db, ask);
  shop.db.run("DELETE FROM setting WHERE name <> 'auto_auditing'"); // all rows of a bill are shown
  shop.saveSettings({ enable_batch: "1", enable_quality: "1", enable_serial: "1" });
  const goods = trade.goods({ name: "花茶" });
  sold = (await trade.post("sale", [{ goods, nums: 1, price: 5 }])).id;
  // Has a name other than NAME, so that only the amount of 777.7 can match on the screens of this
  // customer.
  debtor = trade.add("customer", { name: "老王" });
  await trade.post("sale", [{ goods, nums: 1, price: Number(AMOUNT) }], { customer: debtor });
  // The customer and the warehouse share one name, so `record` finds the right row in either list
  // and `picked` recognises both.
  trade.add("customer", { name: NAME });
  trade.add("warehouse", { name: NAME });
  // These goods are not made here: they have to be in the database already, and their own unit is
  // needed for the lines below.
  const { id, unit } = shop.db.get<{ id: number; unit: number }>("SELECT id, unit FROM goods WHERE name = ?", TRACED)!;
  const piece = { goods: id, unit, nums: 1, price: 5 };
  await trade.post("purchase", [{ ...piece, nums: 9 }]);
  // Two pieces with two serial numbers, 白鹭7 and 白鹭8. The nine before them and the two sales after
  // them are posted without batch, date or serial number, so a sale that shows one of these got it
  // from a pick.
  await trade.post("purchase", [
    { ...piece, nums: 2, batch: NAME, product_time_str: MADE, serial: `${NAME}7,${NAME}8` },
  ]);
  traced = { sold: (await trade.post("sale", [piece])).id, next: (await trade.post("sale", [piece])).id };
});

/**
 * Polls until the address is the given one, so it also serves as the wait for a change of screen.
 * It has to be awaited, and takes the path without its query.
 */
const isAt = (screen: string) => expect.poll(address).toBe(screen);
const record = () => top().locator(".record", { hasText: NAME }).first();
/** All that a person reads on the screen. */
const seen = () =>
  top().evaluate((screen) =>
    [
      (screen as HTMLElement).innerText,
      ...[...screen.querySelectorAll<HTMLInputElement>("input, textarea")].map(({ value }) => value),
    ].join("\n"),
  );

interface Asking {
  /**
   * A function, because the table is built while the module loads, and `sold`, `debtor` and
   * `traced` are filled only later, in `beforeAll`.
   */
  asker: () => string;
  /** From there to the screen that is asked. */
  ask: () => Promise<unknown>;
  /**
   * Runs after the reload, so whatever `ask` had ticked or typed must have outlived it for this to
   * work.
   */
  pick: () => Promise<unknown>;
  /** Who would take it, too. */
  next: () => Promise<unknown>;
  /** The screen above the asker that takes it. */
  taker?: string;
  /** In place of the name or amount that is picked. */
  mark?: RegExp;
  /** It was asked for a panel that a reload closes. */
  isForPanel?: true;
  /** A remark is entered before. */
  isRemarked?: true;
}

const remark = () => type("备注", ENTERED);
/**
 * The placeholder must match as a whole: 金额 alone would otherwise also find 请输入实收金额.
 */
const fill = (place: string, text: string) => top().getByPlaceholder(place, { exact: true }).first().fill(text);
const choose = async (place: string) => {
  await top().getByPlaceholder(place).tap();
  await page.locator(".van-action-sheet__item").first().tap();
};
/**
 * The same sale as that of the askers with `bySale=1`, but opened without that part of the query,
 * so it must not show what was picked for them. The wait for 花茶 makes sure that its line is drawn
 * before anything is read.
 */
const toStoredSale = async () => {
  await open(`/pagesSale/sale/sale?id=${sold}`);
  await top().getByText("花茶").first().waitFor();
};

const editor = "/pagesMain/goods/cartEdit";
/**
 * Returns only when the editor is on top and quiet; a tap that follows would otherwise still look
 * on the bill, as `top` is the uppermost screen.
 */
async function editLine(name: string) {
  await top().locator(".cart-line", { hasText: name }).locator(".cart-text").tap();
  await isAt(editor);
  await quiet();
}
/** A piece of the stock for the line of a sale. */
const pieceOf = (caption: string, choose: () => Promise<unknown>, mark = picked): Asking => ({
  asker: () => `/pagesSale/sale/sale?id=${traced.sold}&bySale=1`,
  taker: editor,
  mark,
  async ask() {
    await editLine(TRACED);
    await tap(caption);
    // A batch and a production date bring up a question that has to be confirmed first; the serial
    // numbers do not.
    if (caption !== "选择序列号") await answer("确定");
  },
  pick: choose,
  // Another sale of the same goods, with its line open: the editor is what takes the pick, so this
  // is where a leftover would show.
  async next() {
    await open(`/pagesSale/sale/sale?id=${traced.next}`);
    await editLine(TRACED);
  },
});

const askings: Record<string, Asking> = {
  "a batch": pieceOf("批次", () => record().tap()),
  "a production date": pieceOf("生产日期", () => top().getByText(MADE).first().tap(), new RegExp(MADE)),
  // Two of them are two pieces, which cost 10.
  "serial numbers": pieceOf(
    "选择序列号",
    async () => {
      // Both are ticked, so the line has two pieces at 5 each. The mark wants 10 as a whole line
      // of what `seen` gives, so 100 or a date with a 10 in it does not pass.
      for (const code of [`${NAME}7`, `${NAME}8`]) await top().locator(".serial-row", { hasText: code }).tap();
      await tap("确定");
    },
    /^10$/m,
  ),
  "a line of a sale": {
    asker: () => `/pagesSale/sale/sale?id=${sold}&bySale=1`,
    isRemarked: true,
    // The remark goes in first, on the bill itself, since the editor covers the bill afterwards.
    // The price is typed before the reload and confirmed after it.
    async ask() {
      await remark();
      await editLine("花茶");
      await type("单价", AMOUNT);
    },
    pick: () => tap("完成"),
    next: toStoredSale,
  },
  "the period of a statement": {
    asker: () => `/pagesFinance/receivableArrears/detail?customerId=${debtor}`,
    mark: /上个月/,
    ask: () => top().getByText("账单周期").first().tap(),
    pick: () => tap("上个月"),
    next: () => open(`/pagesFinance/receivableArrears/detail?customerId=${trade.customer}`),
  },
  "the accounts of a receipt": {
    asker: () => `/pagesFinance/gather/gather?customerId=${trade.customer}&customerName=老李&arrears=5`,
    async ask() {
      await top().getByPlaceholder("请选择收款账户").tap();
      await page.locator(".van-action-sheet").getByText("多账户结算").tap();
      await tap("移除");
      await answer("确定");
      await fill("请输入实收金额", AMOUNT);
    },
    pick: () => tap("保存"),
    // Adds a customer on each call, so the receipt that is opened belongs to somebody for whom
    // nothing was entered in either run.
    next: () => open(`/pagesFinance/gather/gather?customerId=${trade.add("customer")}&customerName=老赵&arrears=6`),
  },
  "a customer for the filter of a list": {
    asker: () => "/pagesSale/sale/lists",
    async ask() {
      await tap("筛选");
      await top().getByPlaceholder("请选客户").tap();
    },
    pick: () => record().tap(),
    next: toStoredSale,
    isForPanel: true,
  },
  "a customer for a sale": {
    asker: () => `/pagesSale/sale/sale?id=${sold}&bySale=1`,
    isRemarked: true,
    async ask() {
      await remark();
      await tap("客户");
    },
    pick: () => record().tap(),
    next: toStoredSale,
  },
  "what a user may see": {
    asker: () => "/pagesAdvanced/user/authSet?id=2",
    async ask() {
      // Found by its exact heading, since `授权选择` is looked for only within this section.
      const section = top()
        .locator("section")
        .filter({ has: page.getByRole("heading", { name: "仓库", exact: true }) });
      await section.getByText("授权选择").tap();
      await record().tap();
    },
    pick: () => tap("确定并返回"),
    next: () => open("/pagesAdvanced/user/authSet?id=3"),
  },
  "the expenses of a sale": {
    asker: () => `/pagesSale/sale/sale?id=${sold}&bySale=1`,
    isRemarked: true,
    async ask() {
      await remark();
      await field("单据支出").tap();
      await quiet(); // the types are on their way
      await choose("请选择类型");
      await choose("请选择账户");
      await fill("金额", AMOUNT);
    },
    // The caption holds the amount, so this button is found only if the 777.7 that was filled in
    // before the reload is still there.
    pick: () => tap(`保存配置(${AMOUNT})`),
    next: toStoredSale,
  },
  "the bills that a receipt settles": {
    asker: () => `/pagesFinance/gather/gather?customerId=${debtor}&customerName=老王&arrears=777.70`,
    async ask() {
      await tap("手动核销");
      await tap("选择核销单据");
      await top().locator(".pick-row").first().tap();
    },
    pick: () => tap("确定"),
    next: () => open(`/pagesFinance/gather/gather?customerId=${trade.customer}&customerName=老李&arrears=5`),
  },
};

// The pauses let each step finish before the next, above all before the reload. The pick must then
// lead to the taker or, without one, to the asker; only the path is compared, so
// `/pagesSale/sale/sale?id=…` is awaited as `/pagesSale/sale/sale`.
test.each(Object.entries(askings))("%s: picked after a reload, it comes to whoever asked", async (_, row) => {
  await open(row.asker());
  await quiet();
  await row.ask();
  await quiet();
  await page.reload();
  await quiet();
  await row.pick();
  await isAt(row.taker ?? row.asker().split("?")[0]!);
  await quiet();
  const mark = row.mark ?? picked;
  // A panel is closed by the reload, so its pick has nowhere to be read; for such a row only the
  // way back and the next screen are tested.
  if (!row.isForPanel) expect(await seen()).toMatch(mark);
  if (row.isRemarked) expect(await seen()).toContain(ENTERED);
  await row.next();
  await quiet();
  expect(await seen()).not.toMatch(row.mark ?? picked);
});

test.each(Object.entries(askings))("%s: when the application was closed, nobody else has it", async (_, row) => {
  await open(row.asker());
  await quiet();
  await row.ask();
  await quiet();
  // Going to another page first ends the running application, so that the bare address starts it
  // anew on its first page.
  await page.goto("about:blank");
  await page.goto(shop.address);
  await isAt("/pages/index/index");
  await row.next();
  await quiet();
  expect(await seen()).not.toMatch(row.mark ?? picked);
  // A remark is kept where a pick is not: it belongs to the bill that was begun, and is there
  // again when the same address is opened. One step back is enough, as `next` opens a single
  // screen in the rows with a remark.
  if (!row.isRemarked) return;
  await page.goBack();
  await isAt("/pages/index/index");
  await open(row.asker());
  await expect.poll(seen).toContain(ENTERED);
});

test("a warehouse for one goods reaches it, and does not move the sale below", async () => {
  await open("/pagesSale/sale/sale");
  await quiet();
  await tap("选择商品");
  await top().getByText("选单位").first().tap();
  await top().getByPlaceholder("请选择出库仓库").tap();
  await page.locator(".van-dialog").getByText("确定", { exact: true }).tap();
  await isAt("/pagesSale/warehouse/lists");
  await quiet();
  // The reload happens on the list of warehouses, with the goods list, its drawer and the sale
  // still below it.
  await page.reload();
  await record().tap();
  await isAt("/pagesMain/goods/lists");
  const place = top().getByPlaceholder("请选择出库仓库");
  // Polled, because the drawer has to come back and take the warehouse after the change of screen.
  // The name stands in the value of a field, not in the text.
  await expect.poll(() => place.inputValue()).toBe(NAME);
  await page.goBack(); // closes the drawer
  await place.waitFor({ state: "hidden" });
  await page.goBack();
  await isAt("/pagesSale/sale/sale");
  await quiet();
  expect(await seen()).not.toMatch(picked);
});

/** What a screen is opened with. */
const openings: Record<string, { open: () => Promise<unknown>; mark: string }> = {
  "the labels to print": {
    async open() {
      await open("/pagesBase/goods/printList");
      await top().locator(".record").first().tap();
      await top().getByRole("button", { name: "打印标签" }).tap();
      await isAt("/pagesBase/goods/print");
    },
    mark: "1个商品 1个标签",
  },
  "a line of a bill": {
    async open() {
      await toStoredSale();
      await editLine("花茶");
    },
    mark: "花茶",
  },
  "a counted line": {
    async open() {
      await open("/pagesOther/roomCheck/roomCheck");
      // The warehouse is filled in without a tap; goods are chosen only once it is there.
      await expect.poll(() => field("盘点仓库").inputValue()).not.toBe("");
      await tap("选择商品");
      await top().getByPlaceholder("名称、简拼").fill("清风软抽面巾纸");
      await page.keyboard.press("Enter");
      await top().locator(".record", { hasText: "清风软抽面巾纸" }).first().tap();
      await tap("确认选择(1)");
      await top().locator(".counted-line").tap();
      await isAt("/pagesOther/roomCheck/edit");
    },
    mark: "清风软抽面巾纸",
  },
};

test.each(Object.entries(openings))(
  "%s: it outlives a reload and another tab, and goes with its screen",
  async (_, row) => {
    await row.open();
    // The hash without its `#`, kept so that the same screen can be opened by its link alone at
    // the end.
    const link = new URL(page.url()).hash.slice(1);
    const screen = (await address())!;
    // A tab of the same context shares the local storage. It opens the line editor too, with other
    // goods, and each tab must show its own after a reload.
    const other = await page.context().newPage();
    await other.goto(`${shop.address}#/pagesSale/sale/sale?id=${traced.sold}`);
    await other.locator(".cart-line .cart-text").first().tap();
    await other.locator(`.layer[data-address="${editor}"]`).waitFor();
    await page.reload();
    await expect.poll(seen).toContain(row.mark);
    await quiet();
    await isAt(screen);
    await other.reload();
    await other.getByText(TRACED).first().waitFor();
    await other.close();

    await page.goto("about:blank");
    await page.goto(shop.address);
    await isAt("/pages/index/index");
    // The link leads to the screen again, but what it was opened with is gone, so the mark must be
    // missing.
    await go(link);
    await quiet();
    expect(await seen()).not.toContain(row.mark);
  },
);

test("whoever signs in again at a list that did not come finds what he had begun below it", async () => {
  const sale = `/pagesSale/sale/sale?id=${sold}&bySale=1`;
  await open(sale);
  await quiet();
  await remark();
  // Set before the tap, so that the request for the customers fails and the list offers to sign in
  // again.
  await meet("customer/lists", (route) => route.abort());
  await tap("客户");
  await tap("重新登录");
  await page.getByPlaceholder("请输入用户名").fill("demo");
  await page.getByPlaceholder("请输入密码").fill(password);
  await page.getByRole("button", { name: "立即登录" }).tap();
  await isAt("/pages/index/index");
  // The very address from before, with its `bySale=1`, brings back the remark that was entered
  // before the new sign-in.
  await open(sale);
  await expect.poll(seen).toContain(ENTERED);
});
