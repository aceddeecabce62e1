/*
 * Checks the list of sales and the screen that follows a saved bill: searching, deleting, rights,
 * and the ways from one to the other. Bills come from `sell`, which goes through the server's own
 * calls, and each test uses a customer name of its own to find its row again. Many expectations
 * count the requests to "/sale/lists", because whether the list loads anew matters as much as what
 * it shows. Such a count is taken just before the step that it watches.
 */
import { expect, test } from "vitest";
import { now } from "../server/calls/fields";
import {
  address,
  answer,
  ask,
  hand,
  handed,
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

usePhone();

/**
 * Matches any text in the row, so a customer's name or a bill's number finds it equally well.
 */
const row = (text: string) => top().locator(".bill-row", { hasText: text });
/**
 * Undefined until the list has searched once, which is why it is mostly polled.
 */
const lastSearch = () => sent("/sale/lists").at(-1);

/**
 * Any existing row will do where a bill needs a valid id; the lowest is taken so that the choice
 * is stable.
 */
const anyOf = (table: string) => shop.db.get<{ id: number }>(`SELECT min(id) AS id FROM ${table}`)!.id;

/** Sells one piece for 30 to a new customer, who pays nothing yet; gives the number of the bill. */
async function sell(customerName: string, data = "") {
  const { info: customer } = await ask("/customer/save", { name: customerName, returnId: 1 });
  // The number and its token are fetched together and must both go back with the save.
  const { info: next } = await ask("/number/get", { module: "XSD" });
  const { number, new_token } = next as { number: string; new_token: string };
  const warehouse = anyOf("warehouse");
  const unit = anyOf("unit");
  // The goods carry the customer's name, so a test can look for them in the row, too.
  const goods = shop.db.insert("goods", { name: `${customerName}的茶`, unit });
  const line = { goods, attr: -1, unit, warehouse, nums: 1, price: 30, discount: 1, discountprice: 30, total: 30 };
  const reply = await ask("/sale/save", {
    number,
    new_token,
    time: now(),
    user: anyOf("user"),
    data,
    method: "direct",
    customer: (customer as { id: number }).id,
    warehouse,
    account: anyOf("account"),
    tab: JSON.stringify([line]),
    total: 30,
    discount: 30,
    actual: 30,
    total_sum: 30,
    money: 0,
  });
  // A refused bill fails here and not later as a row that is missing from the list.
  expect(reply).toMatchObject({ state: "success" });
  return number;
}

test("filters count once they are confirmed; what the home page asked for stays until 清空条件", async () => {
  const number = await sell("南湖超市", "周五送");
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/lists?flag=dsh");
  await top().getByPlaceholder("单号、客户、商品、备注").fill("茶");
  await page.keyboard.press("Enter");
  await expect.poll(lastSearch).toMatchObject({ flag: "dsh", keyword: "茶" });

  await tap("筛选");
  await top().getByPlaceholder("请选客户").tap();
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  // Counted before any filter is chosen; neither the customer nor the state may start a search
  // before 确定.
  const searches = sent("/sale/lists").length;
  await top().locator(".record", { hasText: "南湖超市" }).tap();
  await expect.poll(() => top().getByPlaceholder("请选客户").inputValue()).toBe("南湖超市");
  await top().getByPlaceholder("请选择审核状态").tap();
  await page.locator(".van-action-sheet").getByText("已审核").tap();
  expect(sent("/sale/lists")).toHaveLength(searches);
  await tap("确定");
  const customer = shop.db.get<{ id: number }>("SELECT id FROM customer WHERE name = '南湖超市'")!.id;
  // Confirming searches by the filters and drops the keyword from the request, although the box
  // above still shows it. The flag from the home page stays.
  await expect.poll(lastSearch).toMatchObject({ flag: "dsh", keyword: "", customer: String(customer), type: "2" });
  expect(await top().getByPlaceholder("单号、客户、商品、备注").inputValue()).toBe("茶");

  await tap("筛选");
  await tap("清空条件");
  await expect.poll(lastSearch).toMatchObject({ keyword: "", customer: "", type: "" });
  // The flag has to be gone altogether, not sent empty like the other fields.
  expect(lastSearch()).not.toHaveProperty("flag");
  for (const text of [number, "未付款", "南湖超市的茶", "备注：周五送"])
    await row("南湖超市").getByText(text).waitFor();
  expect(await row("南湖超市").locator(".money").textContent()).toBe("￥30.00");
});

test("a sale that a receipt has settled is deleted after a second question, and leaves the list in place", async () => {
  await sell("晨光文具店");
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/lists");
  // The sale has no receipt, so the refusal is supplied here. Its last word marks a refusal that
  // may be overridden, and the question shown must leave out that word.
  const linked = { state: "error", info: "此单据已关联收款单【SKD20261201001】 relButCan" };
  await meet("sale/del", (route) => route.fulfill({ json: linked }));
  await row("晨光文具店").getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("删除").tap();
  const searches = sent("/sale/lists").length;
  await answer("确定");
  await page.getByText("此单据已关联收款单，确定连同收款单一并删除吗？").waitFor();
  await answer("确定");
  await row("晨光文具店").waitFor({ state: "detached" });
  // The first request asks without force; agreeing to the second question repeats it with force.
  expect(sent("/sale/del").map(({ forceAud }) => forceAud)).toEqual(["0", "1"]);
  // The row is taken out of the list on the screen without loading the list again.
  expect(sent("/sale/lists")).toHaveLength(searches);
  expect(await address()).toBe("/pagesSale/sale/lists");
});

test("who may not see selling prices sees no amounts, and nobody is offered what he may not do", async () => {
  await sell("城西小卖部");
  const { id } = await shop.hire(["sale_form", "sale_price", "customer_form"]);
  // Hiring gives an id, but signing in needs the user's login name.
  await shop.signIn(page, shop.db.get<{ user: string }>("SELECT user FROM user WHERE id = ?", id)!.user);
  await open("/pagesSale/sale/lists");
  await row("城西小卖部").waitFor();
  expect(await top().locator(".money").count()).toBe(0);
  for (const word of ["收款", "新增"]) {
    await top().locator(".nav-word", { hasText: word }).tap();
    await told("抱歉您没有此权限");
    // The same message is expected twice, so the first toast has to go before the second can prove
    // anything.
    await page.locator(".toast").waitFor({ state: "detached" });
  }
  await row("城西小卖部").getByLabel("更多").tap();
  // Waiting for a word that is offered makes sure the sheet is open; otherwise the count of zero
  // below would prove nothing.
  await page.locator(".van-action-sheet").getByText("编辑").waitFor();
  expect(await page.locator(".van-action-sheet").getByText("收款").count()).toBe(0);

  await page.locator(".van-action-sheet").getByText("取消").tap();
  // The amount stands in the address, and still the screen may not show it to this user.
  await open("/pagesCfg/common/suc?number=XSD1&totalPrice=30&module=sale&title=销售单&pages=pagesSale&isEdit=1");
  await top().getByText("修改销售单（XSD1）完成").waitFor();
  expect(await top().getByText("单据金额").count()).toBe(0);
});

test("the ways on from a saved bill take its place", async () => {
  const number = await sell("东门百货");
  await shop.signIn(page, "demo");
  const saved = `/pagesCfg/common/suc?number=${number}&totalPrice=30&module=sale&title=销售单&pages=pagesSale&isEdit=0`;
  const ways = [
    ["再来一单", "/pagesSale/sale/sale"],
    ["查看单据详情", "/pagesSale/sale/sale"],
    ["返回列表", "/pagesSale/sale/lists"],
  ] as const;
  /** The saved-bill screen looks its bill up, too. */
  const opened = () => sent("/sale/getInfo").filter(({ method }) => method === "edit");
  for (const [way, to] of ways) {
    await open(saved);
    await top().getByText("￥30").waitFor();
    await tap(way);
    await expect.poll(address).toBe(to);
    // The list and the bill have to finish asking the server before Back leaves them, or the
    // counts at the end would depend on timing.
    if (way === "返回列表") await row("东门百货").waitFor();
    if (way === "查看单据详情") await expect.poll(() => opened().length).toBe(1);
    await page.goBack();
    // Back skips the saved-bill screen, because each way on replaces it in the history.
    await expect.poll(address).toBe("/pages/index/index");
  }
  expect(opened()).toEqual([expect.objectContaining({ number })]);
  expect(sent("/sale/lists")).toHaveLength(1);
});

test("a list that was left open loads anew once a bill of its kind was saved", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesSale/sale/lists");
  await top().locator(".bill-row").first().waitFor();
  const number = await sell("西湖茶庄");
  // The note of another kind comes first and must leave the old list standing; only the second may
  // bring in the new sale.
  for (const [key, isThere] of [
    ["reSaleRefresh", 0],
    ["saleRefresh", 1],
  ] as const) {
    await open("/pagesSale/customer/lists");
    await hand({ [key]: 1 });
    await page.goBack();
    await expect.poll(address).toBe("/pagesSale/sale/lists");
    // Waits only where the row is expected, since waiting for its absence would have nothing to
    // wait for.
    if (isThere) await row(number).waitFor();
    expect(await row(number).count()).toBe(isThere);
  }
  // One search on opening and one after the matching note.
  expect(sent("/sale/lists")).toHaveLength(2);
  // The list uses up its own note, so it loads once for it, and leaves the other for the list it
  // concerns.
  expect([await handed("saleRefresh"), await handed("reSaleRefresh")]).toEqual([null, 1]);
});

test.each(["0", "1"])(
  "a list is searched on Enter, and shown whole once its box is cleared: ready-made %s",
  async (on) => {
    shop.saveCompany({ isCanMSearchQ: on });
    await shop.signIn(page, "demo");
    await open("/pagesSale/sale/lists");
    // The setting decides which of two search boxes is shown, and both have to behave alike from
    // here on.
    expect(await top().locator(".van-search").count()).toBe(Number(on));
    await top().getByPlaceholder("单号、客户、商品、备注").fill("茶");
    // Lets the page settle, so that a search set off by typing alone would show up in the next
    // line.
    await quiet();
    expect(lastSearch()).toMatchObject({ keyword: "" });
    await page.keyboard.press("Enter");
    await expect.poll(lastSearch).toMatchObject({ keyword: "茶" });
    await top().locator(".search-row .van-icon-clear").tap();
    // Clearing searches at once, without Enter.
    await expect.poll(lastSearch).toMatchObject({ keyword: "" });
    expect(await top().getByPlaceholder("单号、客户、商品、备注").inputValue()).toBe("");
  },
);
