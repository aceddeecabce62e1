/*
 * Works on bills and records faster than the replies come, with double taps, reloads, Back and
 * lost answers, and checks that things are stored once and as they were shown. Each test gets
 * goods with a name of their own, signs in, and sets a delay, a held reply or a lost one before
 * the tap that it concerns. `trade` plays the other people: it posts, reverses and pays bills on
 * the server while the page is open or closed. Screens, request bodies and database rows are then
 * compared, and `checkBooks` is handed to usePhone to be run afterwards.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { billKinds, type TabRow } from "../contract/bills";
import { trader } from "./bills";
import { doubleTap } from "./browser";
import { field, line, more, pick, slow, type } from "./billWords";
import { checkBooks } from "./invariants";
import {
  address,
  answer,
  ask,
  holdBack,
  loseReply,
  meet,
  open,
  page,
  quiet,
  sent,
  shop,
  tap,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";

usePhone({ after: () => checkBooks(shop.db, ask) });
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
  // A new sale has to take over this contact for its delivery; the request body is checked for
  // both values.
  shop.db.run("UPDATE customer SET contacts = '王芳', tel = '13800000000' WHERE id = ?", trade.customer);
});

/**
 * The sums are for two pieces at the prices set in `beforeEach`: 2 × 12.5 = 25 for a sale, 2 × 8 =
 * 16 for a purchase.
 */
const kinds = [
  { kind: "sale", copy: "bySale", screen: "/pagesSale/sale/sale", partner: "客户", due: "本单应收", sum: "25" },
  {
    kind: "purchase",
    copy: "byPurchase",
    screen: "/pagesRoom/purchase/purchase",
    partner: "供应商",
    due: "本单应付",
    sum: "16",
  },
] as const;
/**
 * In the order they were sent: tests take [0] for the first save and at(-1) for the latest.
 */
const saves = (kind: string) => sent(`/${kind}/save`);
const isAt = (screen: string) => expect.poll(address).toBe(screen);

let name: string;
let goods: number;
let count = 0;
beforeEach(() => {
  // Settings that an earlier test left behind would change how bills behave; auto_auditing alone
  // is kept.
  shop.db.run("DELETE FROM setting WHERE name <> 'auto_auditing'");
  // Rows are found by this text, so it must be unique. The closing 号 keeps 花茶1号 from matching
  // inside 花茶11号.
  name = `花茶${++count}号`;
  goods = trade.goods({ name, buy: 8, sell: 12.5 });
});

// Two kinds times two delays give four runs.
test.each(kinds.flatMap((own) => [300, 3000].map((delay) => ({ ...own, delay }))))(
  "a new $kind is made as fast as a thumb can tap, replies after $delay ms",
  async ({ kind, screen, partner, due, sum, delay }) => {
    await shop.signIn(page, "demo");
    await slow(delay);
    await open(screen);
    await tap("选择商品"); // nobody knows the warehouse yet
    await isAt("/pagesMain/goods/lists");
    await top().locator(".goods-row", { hasText: name }).getByLabel("添加").tap();
    await tap("下一步");
    await isAt(screen);
    // The tap in the list gave one piece and this adds the second, hence nums 2 below.
    await more(name);
    await pick(partner, kind === "sale" ? "customer" : "supplier");
    await pick("结算账户", "account");
    // Read before the save, so that the amount on the screen and the amount sent are each held
    // against the expected sum.
    const shown = await field(due).inputValue();
    await tap("确认结算");
    // Back must not lose the save that is under way: the success screen still has to come, after a
    // single request.
    await page.goBack(); // nobody knows yet whether it is saved
    await isAt("/pagesCfg/common/suc");
    expect([shown, saves(kind).length]).toEqual([sum, 1]);
    expect(saves(kind)[0]).toMatchObject({ total: sum, actual: sum });
    // The goods were chosen before a warehouse was known, so it has to be filled in by the time of
    // the save; expect.anything() refuses null and undefined.
    expect(JSON.parse(saves(kind)[0]!.tab!) as TabRow[]).toMatchObject([{ nums: 2, warehouse: expect.anything() }]);
    if (kind === "sale") {
      expect(saves(kind)[0]).toMatchObject({ deliveryname: "王芳", deliverymobile: "13800000000" });
    }
  },
);

test.each(kinds)("a new $kind outlives reloads, and is stored once", async ({ kind, screen, partner, due }) => {
  await shop.signIn(page, "demo");
  await open(screen);
  await tap("选择商品");
  await isAt("/pagesMain/goods/lists");
  await top().locator(".goods-row", { hasText: name }).getByLabel("添加").tap();
  await tap("下一步");
  await isAt(screen);
  await more(name);
  await pick(partner, kind === "sale" ? "customer" : "supplier");
  await pick("结算账户", "account");
  // Differs from the computed 25 or 16, so a reload that worked the amount out again instead of
  // keeping it would show.
  await type("折后金额", "15");
  await type("备注", "送到后门");
  await page.reload();
  await line(name).waitFor();
  expect(await Promise.all([due, "折后金额", "备注"].map((caption) => field(caption).inputValue()))).toEqual([
    "15",
    "15",
    "送到后门",
  ]);
  // The server stores this save but the phone never hears of it, so the second tap on 确认结算 repeats
  // something already done.
  await meet(`${kind}/save`, loseReply);
  await tap("确认结算");
  await told("您的网络开小差了");
  await page.reload();
  await line(name).waitFor();
  await tap("确认结算");
  await isAt("/pagesCfg/common/suc");
  // The number comes from the first request, the one whose reply was lost. The default {} covers
  // an empty list for the type checker.
  const [{ number } = {}] = saves(kind);
  expect(shop.db.all("SELECT actual FROM bill WHERE number = ?", number!)).toEqual([{ actual: "15" }]);
  // The goods are new in this test, so a second line with them would mean a second bill.
  expect(shop.db.all("SELECT id FROM bill_line WHERE goods = ?", goods).length).toBe(1);

  // After the success nothing of the finished bill may turn up in a new one.
  await open(screen);
  await top().getByText("选择商品").waitFor();
  expect(await top().locator(".cart-line").count()).toBe(0);
});

test.each(kinds)("a $kind whose reply was lost is opened as it was stored", async ({ kind, copy, screen }) => {
  const { id } = await trade.post(kind, [{ goods, nums: 2, price: 34 }]);
  await shop.signIn(page, "demo");
  await slow(300);
  await open(`${screen}?id=${id}&${copy}=1`);
  await line(name).waitFor();
  await meet(`${kind}/save`, loseReply);
  await tap("确认结算");
  await told("您的网络开小差了");
  // The phone now shows 3 × 34 = 102 while the server has stored 2 × 34 = 68. Opening the stored
  // bill must bring back 68, not the later tap.
  await more(name);
  await tap("确认结算");
  await page.getByText("上次的内容已保存成功").waitFor();
  await answer("打开");
  // Either state will do; the label shows that this is now a stored bill and no longer a new one.
  await top()
    .getByText(/^(已|未)审核$/)
    .waitFor();
  await line(name).waitFor();
  expect(await field("折后金额").inputValue()).toBe("68");
});

test.each(kinds)(
  "a $kind that is reloaded at every step is stored as it is shown",
  async ({ kind, screen, partner, due }) => {
    const { id } = await trade.post(kind, [{ goods, nums: 2, price: 34 }]);
    await shop.signIn(page, "demo");
    await open(`${screen}?id=${id}`);
    await line(name).waitFor();
    await slow(300);
    // The load after the next reload fails, so the bill has to be fetched through 重新加载.
    await meet(`${kind}/getInfo`, (route) => route.abort());
    await page.reload();
    await tap("重新加载");
    await line(name).waitFor();
    await page.reload();
    await tap(partner);
    await expect.poll(address).not.toBe(screen);
    // Reloaded inside the chooser, which must still know which bill its choice goes back to.
    await page.reload();
    await top()
      .locator(".record", { hasText: partner === "客户" ? "customer" : "supplier" })
      .first()
      .tap();
    await isAt(screen);
    // A third piece on the two that were stored: 3 × 34 = 102.
    await more(name);
    expect(await field(due).inputValue()).toBe("102");
    await tap("保存并审核");
    await answer("确定");
    await isAt("/pagesCfg/common/suc");
    // The id proves that the same bill was changed, not a second one made after so many reloads.
    expect(saves(kind).at(-1)).toMatchObject({ id: String(id), total: "102", actual: "102" });
  },
);

test.each(kinds)(
  "whoever opens a list while a $kind tells its success comes back to where the save leads",
  async ({ kind, copy, screen, partner }) => {
    const { id } = await trade.post(kind, [{ goods, nums: 2, price: 34 }]);
    await shop.signIn(page, "demo");
    await open(`${screen}?id=${id}&${copy}=1`);
    await line(name).waitFor();
    // Must be in place before the save. While the message is held the screen has not moved on yet,
    // which leaves time to open the chooser.
    const passToasts = await holdToasts(page);
    await tap("确认结算");
    await told("成功");
    await tap(partner);
    await expect.poll(address).not.toBe(screen);
    await passToasts();
    // The chooser lay on top when the message ended. Behind it the success screen must be waiting,
    // not the bill, which could be saved again.
    await page.goBack();
    await isAt("/pagesCfg/common/suc");
    expect(saves(kind)).toHaveLength(1);
  },
);

test("a tap on 审核 while his own save tells its success does not take that for another's change", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }]);
  // Takes the approval back, so that the bill can be changed and offers 审核.
  await trade.audit("sale", id, "f");
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}`);
  await more(name);
  const passToasts = await holdToasts(page);
  await tap("保存");
  await told("成功");
  await tap("审核");
  // A warning would need time to appear, so its absence counts only after things have come to
  // rest.
  await quiet();
  expect(await page.locator(".van-dialog").isVisible()).toBe(false);
  await passToasts();
  await isAt("/pagesCfg/common/suc");
});

test.each([
  { kind: "sale", screen: "/pagesSale/sale/sale", word: "反审核", after: "未审核" },
  { kind: "sor", screen: "/pagesOther/sor/sor", word: "终止", after: "撤销终止" },
] as const)(
  "a $kind takes no changes after a tap on $word, for it loads anew",
  async ({ kind, screen, word, after }) => {
    const { id } = await trade.post(kind, [{ goods, nums: 2, price: 34 }]);
    await shop.signIn(page, "demo");
    await open(`${screen}?id=${id}`);
    await line(name).waitFor();
    // Leaves a second in which the old content is still on the screen; a change made then would be
    // lost when the bill is loaded anew.
    await slow(1000);
    await tap(word);
    await answer("确定");
    await more(name); // once it can be changed again
    await top().getByText(after, { exact: true }).waitFor();
    // 2 × 34 = 68 and the one added piece make 102: the tap counted on the newly loaded bill.
    expect(await field("折后金额").inputValue()).toBe("102");
  },
);

test("a bill that was reversed by a tap whose reply was lost shows it after the next one", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }], { time: "2030-01-01" });
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}`);
  await meet("sale/auditing", loseReply);
  // The first tap reverses the bill although its reply is lost, so the second is refused as 单据未审核,
  // and that refusal must make the screen catch up.
  for (const message of ["您的网络开小差了", "单据未审核"]) {
    await tap("反审核");
    await answer("确定");
    await told(message);
  }
  // Exact, because 反审核 and 未审核 contain the same word.
  await top().getByText("审核", { exact: true }).waitFor();
});

test.each([
  { editor: "/pagesSale/customer/customer", list: "/pagesSale/customer/lists" },
  { editor: "/pagesMain/goods/goods", list: "/pagesMain/goods/lists" },
  { editor: "/pagesRoom/supplier/supplier", list: "/pagesRoom/supplier/lists" },
])("whoever opens a chooser while $editor tells its success comes back to the list", async ({ editor, list }) => {
  await shop.signIn(page, "demo");
  // The list is opened first so that it lies under the editor and is the place to return to.
  await open(list);
  await open(editor);
  await field("名称").fill(`青石${count}`);
  const passToasts = await holdToasts(page);
  await tap("保存");
  await told("成功");
  await field("分类").tap();
  await expect.poll(address).not.toBe(editor);
  // The editor is done while a chooser covers it; Back from there has to skip the editor and reach
  // the list.
  await passToasts();
  await page.goBack();
  await expect.poll(address).toBe(list);
  await top().getByText(`青石${count}`).first().waitFor();
});

test("what is entered while the customer's data are on their way stays", async () => {
  const salesman = shop.db.insert("salesman", { name: `李雷${count}` });
  const other = shop.db.insert("salesman", { name: `韩梅${count}` });
  // The customer brings a salesman of his own, 韩梅, and the contact 王芳. Both arrive late and must
  // not replace what was entered by hand.
  shop.db.run("UPDATE customer SET salesman = ? WHERE id = ?", other, trade.customer);
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/sale");
  await tap("选择商品");
  await top().locator(".goods-row", { hasText: name }).getByLabel("添加").tap();
  await tap("下一步");
  await line(name).waitFor();
  await slow(4000, "customer/getInfo");
  await pick("客户", "customer");
  await pick("业务员", `李雷${count}`);
  // The contact may be folded away, and is unfolded only if it cannot be seen.
  if (!(await field("联系人").isVisible())) await top().getByText("展开").last().tap();
  await type("联系人", "赵四");
  // Saving before the reply is in would prove nothing. The delay of 4000 ms has to outlast the
  // entries above, for this waits for a reply still to come.
  const answered = page.waitForResponse("**/api/customer/getInfo");
  await answered;
  await pick("结算账户", "account");
  await tap("确认结算");
  await isAt("/pagesCfg/common/suc");
  expect(saves("sale")[0]).toMatchObject({ deliveryname: "赵四", salesman: String(salesman) });
});

test("what is typed while a record is saved is not taken for the next one", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesSale/customer/customer");
  await field("名称").fill("青石超市");
  // Leaves the first save open for a second while the next name is being entered.
  await slow(1000, "customer/save");
  await tap("保存并继续新增");
  await field("编号").tap();
  await field("名称").fill("白石超市");
  await tap("保存并继续新增");
  await expect.poll(() => sent("/customer/save").length).toBe(2);
  // Empty after the second save too: the form is cleared once its own record is stored, and both
  // names were sent once and in order.
  await expect.poll(() => field("名称").inputValue()).toBe("");
  expect(sent("/customer/save").map((form) => form.name)).toEqual(["青石超市", "白石超市"]);
});

// `taken` names the field by which the other bill refers to its source. With waiting, that bill is
// not approved, yet its pieces count as taken all the same.
test.each([
  { from: "sor", to: "sale", link: "/pagesSale/sale/sale?bySor=1&id=", taken: "source", by: "approved" },
  { from: "sor", to: "sale", link: "/pagesSale/sale/sale?bySor=1&id=", taken: "source", by: "waiting" },
  { from: "sale", to: "reSale", link: "/pagesSale/reSale/reSale?bySale=1&id=", taken: "sale_id", by: "approved" },
] as const)(
  "a $to that was begun takes no more than others, $by, have left of its $from meanwhile",
  async ({ from, to, link, taken, by }) => {
    const { id } = await trade.post(from, [{ goods, nums: 10, price: 12 }], { actual: 120 });
    await shop.signIn(page, "demo");
    await open(link + id);
    await line(name).waitFor();
    await type("备注", "送到后门");
    await page.reload();
    await line(name).getByText("×10").waitFor();
    // What the application held in memory is gone, while the draft stays in the phone's storage.
    await page.goto("about:blank"); // the application is closed
    const { id: other } = await trade.post(to, [{ goods, nums: 6, price: 12 }], { actual: 72, [taken]: id });
    if (by === "waiting") await trade.audit(to, other, "f");
    await page.goto(shop.address);
    await isAt("/pages/index/index");
    await open(link + id);
    await told("原单据已有变动");
    // Others took 6 of the 10 pieces, so the draft falls to 4, and 4 × 12 = 48 is what gets saved.
    // The remark is no matter of quantity and stays.
    await line(name).getByText("×4").waitFor();
    expect(await field("备注").inputValue()).toBe("送到后门");
    await tap("确认结算");
    await isAt("/pagesCfg/common/suc");
    // Requests go by the name of the server's module, which is looked up here instead of assuming
    // that it equals the kind.
    expect(saves(billKinds[to].serverModule)[0]).toMatchObject({ total: "48", actual: "48" });
  },
);

test("Back leaves a bill whose save gets no answer, and the list shows it when it was stored", async () => {
  const { id } = await trade.post("sale", [{ goods, nums: 2, price: 34 }]);
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/lists");
  await open(`/pagesSale/sale/sale?id=${id}&bySale=1`);
  await line(name).waitFor();
  const letGo = await holdBack("sale/save");
  await tap("确认结算");
  await page.goBack();
  await page.getByText("单据可能已保存").waitFor();
  // 取消 stays on the bill, and the next Back has to ask again; 确定 is what leaves it.
  await answer("取消");
  await page.goBack();
  await page.getByText("单据可能已保存").waitFor();
  await answer("确定");
  await isAt("/pagesSale/sale/lists");
  // The answer comes after the bill was left, so the list has to learn by itself that it was
  // stored.
  letGo();
  await expect.poll(() => top().locator(".bill-row", { hasText: name }).count()).toBe(1);
});

test.each([300, 3000])(
  "a paid sale that gets cheaper loses only the receipts that were agreed to, replies after %i ms",
  async (delay) => {
    // Three pieces at 20 make 60, of which 30 are paid. Two taps on the lower button leave one
    // piece at 20, less than what was received, so the receipt is in the way.
    const { id } = await trade.post("sale", [{ goods, nums: 3, price: 20 }]);
    const receive = async (money: number) => (await trade.receive(money, { saleId: id })).fields.number;
    const first = await receive(30);
    await shop.signIn(page, "demo");
    await open(`/pagesSale/sale/sale?id=${id}`);
    await line(name).locator(".cart-nums").tap();
    const fewer = line(name).locator(".number-box button").first();
    await fewer.tap();
    await fewer.tap();
    await slow(delay);
    const save = async () => {
      await tap("保存并审核");
      // The second tap must not fall through and answer the question about receipts that comes
      // next.
      await doubleTap(page.locator(".van-dialog").getByText("确定", { exact: true }));
    };
    const question = page.getByText("此单据已关联收款单，确定先删除收款单吗？");
    await save();
    await question.waitFor();
    // Back takes the question away but not the bill, and agrees to nothing.
    await page.goBack();
    await question.waitFor({ state: "hidden" });
    expect(await address()).toBe("/pagesSale/sale/sale");

    await save();
    await question.filter({ hasText: String(first) }).waitFor();
    // This receipt arises after the question named the first one. Agreeing to that must not delete
    // the second, so the question has to come again with its number.
    const second = await receive(30); // on another phone
    await answer("确定");
    await question.filter({ hasText: String(second) }).waitFor();
    await meet("sale/save", loseReply);
    await answer("确定");
    await told("您的网络开小差了");
    // The lost save had already gone through, so this one must end in success without changing
    // more.
    await save();
    await isAt("/pagesCfg/common/suc");
    // With both receipts deleted nothing is paid any more, so the whole 20 is owed.
    expect(shop.db.all("SELECT actual, debt FROM bill WHERE id = ?", id)).toEqual([{ actual: "20", debt: "20" }]);
    expect(shop.db.all("SELECT id FROM bill WHERE number IN (?, ?)", first!, second!)).toEqual([]);
  },
);

test.each(kinds)("a stored $kind that others have saved meanwhile is taken up as they left it", async (own) => {
  const { kind, screen } = own;
  const { id } = await trade.post(kind, [{ goods, nums: 2, price: 34 }]);
  await shop.signIn(page, "demo");
  await open(`${screen}?id=${id}`);
  // Leaves a draft with three pieces on this phone, which the save by others then makes outdated.
  await more(name);
  await page.goto("about:blank"); // the application is closed
  expect(await trade.saveAgain(kind, id, { data: "改送后门" })).toMatchObject({ state: "success" });
  await page.goto(shop.address);
  await isAt("/pages/index/index");
  await open(`${screen}?id=${id}`);
  await page.getByText("现显示最新内容").waitFor();
  await answer("确定");
  // The stored two pieces replace the three of the draft, and the others' remark comes with them.
  await line(name).getByText("×2").waitFor();
  expect(await field("备注").inputValue()).toBe("改送后门");
  await more(name);
  await page.reload();
  // A change made on the newest content is a draft in its own right again: it outlives the reload
  // and is saved without another warning.
  await line(name).getByText("×3").waitFor();
  await tap("保存并审核");
  await answer("确定");
  await isAt("/pagesCfg/common/suc");
});

test("a sale that a scan has opened takes its goods once, however often the page is loaded", async () => {
  const code = "6900000000116";
  shop.db.run("UPDATE goods SET code = ? WHERE id = ?", code, goods);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?isScan=1&scanResult=${code}`);
  await line(name).waitFor();
  await page.reload();
  // Still one piece: a reload shows the same link again but is no new scan.
  await line(name).getByText("×1").waitFor();
  await more(name);
  await page.reload();
  await line(name).waitFor();
  await quiet();
  await line(name).getByText("×2").waitFor();
  // The page was loaded three times, but the goods were looked up twice.
  expect(sent("/goods/getByCode")).toHaveLength(2);

  // Starts the application from its home page and then follows the link, which makes it a new
  // visit and not a reload.
  const reopen = async (link: string) => {
    await page.goto("about:blank"); // the application is closed
    await page.goto(shop.address);
    await isAt("/pages/index/index");
    await open(link);
  };
  await reopen("/pagesSale/sale/sale");
  await line(name).getByText("×2").waitFor();
  // The draft holds two pieces, and opening a scan link anew is a new scan, so it adds one and
  // makes three.
  await reopen(`/pagesSale/sale/sale?isScan=1&scanResult=${code}`);
  await line(name).getByText("×3").waitFor();
});

test("a double tap on what opens a panel leaves it open", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/lists");
  await quiet();
  const button = top().getByRole("button", { name: "筛选", exact: true });
  const opened = top().locator("button.on", { hasText: "筛选" });
  await doubleTap(button, () => opened.waitFor());
  // The timer set inside the frame runs after that frame, so a panel closed by the second tap
  // would be gone from the page by now.
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
  expect(await opened.count()).toBe(1);
});
