/*
 * Walks through the lists, forms and choosers of customers, suppliers, accounts, warehouses and
 * delivery addresses. Records are mostly made by direct calls, then changed or picked on the
 * screens. The tests look at three things: what the top screen shows, which requests were sent,
 * and what a chooser handed to the screen below. Replies are held back, lost or replaced where the
 * order of events matters. A chooser needs a screen below it to return to, so those tests open
 * another screen first.
 */
import { expect, test } from "vitest";
import { doubleTap } from "./browser";
import {
  address,
  answer,
  ask,
  hand,
  handed,
  holdBack,
  loseReply,
  meet,
  open,
  page,
  quiet,
  sent,
  tap,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";

usePhone({ user: "demo" });

const row = (name: string) => top().locator(".record", { hasText: name });
const foot = (text: string) => top().locator(".screen-foot").getByText(text, { exact: true });
const fill = (place: string, text: string) => top().getByPlaceholder(place, { exact: true }).fill(text);
const search = (text: string) => top().locator("input[type=search]").fill(text);
/**
 * The fields of the newest request to this path, or undefined when there was none yet.
 */
const last = (path: string) => sent(path).at(-1);

/** Makes a record and gives its id. */
async function make(module: string, fields: Record<string, string | number>) {
  // returnId makes the reply carry the id of the new record, which the tests need for links and
  // for comparing.
  const { info } = await ask(`/${module}/save`, { ...fields, returnId: 1 });
  return (info as { id: number }).id;
}

test("a saved customer takes its place in the list without a request, however often 保存 is tapped", async () => {
  await make("customer", { name: "晨光文具店", tel: "0571-1" });
  await open("/pagesSale/customer/lists");
  await row("晨光文具店").getByText("编辑").tap();
  await fill("请输入联系电话", "0571-22");
  // Counted before the save, because opening the list has already asked once. The same number at
  // the end proves that the list was not fetched again.
  const lists = sent("/customer/lists").length;
  const passToasts = await holdToasts(page);
  await doubleTap(foot("保存"));
  // With the double tap this makes three attempts to save while the toasts are held, and only one
  // request may come of them.
  await top().locator(".nav-word").tap();
  await passToasts();
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  await row("晨光文具店").getByText("0571-22").waitFor();
  expect(sent("/customer/save")).toHaveLength(1);
  expect(last("/customer/save")).toHaveProperty("version"); // fields that no line shows go back, too
  expect(sent("/customer/lists")).toHaveLength(lists);
});

test("a chooser offers what was added on the way, and hands back the whole row", async () => {
  // Gives the chooser a screen to go back to once a row is picked.
  await open("/pages/nav/sale");
  await open("/pagesSale/customer/lists?pageType=choose");
  await tap("新增");
  await fill("请输入名称", "南湖超市");
  await tap("等级");
  await page.locator(".van-action-sheet").getByText("二级批发").tap();
  await expect.poll(() => top().getByPlaceholder("请选择等级").inputValue()).toBe("二级批发");
  await foot("保存并继续新增").tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("");
  // Keeping the form open for another record must empty the picked grade as well as the typed
  // name.
  expect(await top().getByPlaceholder("请选择等级").inputValue()).toBe("");
  await top().getByLabel("返回").tap();
  await row("南湖超市").tap();
  await expect.poll(address).toBe("/pages/nav/sale");
  // is_stop and arrears were never entered on the form, so finding them shows that a whole row is
  // handed back and not just the typed fields.
  expect(await handed("customerChooseRet")).toMatchObject({ name: "南湖超市", is_stop: 0, arrears: "0.00" });
});

test("Back after a save, or while it runs, leaves one screen and no more, and the list shows what was saved", async () => {
  await open("/pagesRoom/supplier/lists");
  // The two names stand for two orders of events: in the first round the save is finished before
  // Back, in the second Back comes while the reply is still held.
  for (const name of ["先存好", "还在存"]) {
    const letGo = await holdBack("supplier/save");
    await tap("新增");
    await expect.poll(address).toBe("/pagesRoom/supplier/supplier");
    await fill("请输入名称", name);
    const passToasts = await holdToasts(page);
    await foot("保存").tap();
    if (name === "先存好") {
      letGo();
      await told("保存成功");
      // The toast is still held here, so this Back meets a form that has been saved but may not
      // have closed by itself yet.
      await page.goBack();
      await row(name).waitFor();
    } else {
      await page.goBack();
      letGo();
      await told("保存成功");
    }
    await passToasts();
    await row(name).waitFor();
    await quiet();
    // If Back and the form's own return both counted, the phone would end up one screen further
    // down than the list.
    expect(await address()).toBe("/pagesRoom/supplier/lists");
  }
});

test("a save whose reply was lost is repeated, and stored once", async () => {
  await open("/pagesRoom/supplier/lists");
  // The supplier is stored, but the phone does not hear of it. The second tap on 保存 therefore
  // sends a save that the server has met before, and a single row must come out.
  await meet("supplier/save", loseReply);
  await tap("新增");
  await fill("请输入名称", "断线供应商");
  await foot("保存").tap();
  await told("您的网络开小差了");
  await foot("保存").tap();
  await row("断线供应商").waitFor();
  expect(await row("断线供应商").count()).toBe(1);
});

test("a record that did not arrive cannot be saved over the stored one", async () => {
  const id = await make("account", { name: "现金", initial: "100" });
  // Only the reading of the record is cut off. The form opens without its values, and saving it
  // like that would put blanks over the stored account.
  await page.route("**/api/account/getInfo", (route) => route.abort());
  await open(`/pagesSale/account/account?id=${id}`);
  await top().getByText("重新加载").waitFor();
  expect(await top().locator(".nav-word").isDisabled()).toBe(true);
  await quiet();
  // The route has to go before the retry, or 重新加载 would fail in the same way. The 100 then comes
  // from the store.
  await page.unroute("**/api/account/getInfo");
  await tap("重新加载");
  await expect.poll(() => top().getByPlaceholder("请输入期初余额").inputValue()).toBe("100");
});

test("default, stop and delete ask first; stopped records are found through the filter", async () => {
  await make("supplier", { name: "甲供应商" });
  await make("supplier", { name: "乙供应商" });
  await open("/pagesRoom/supplier/lists");
  await row("甲供应商").getByText("设为默认").tap();
  await answer("确定");
  await row("甲供应商").getByText("取消默认").waitFor();
  await row("甲供应商").getByText("停用").tap();
  await answer("确定");
  // The list leaves out stopped records unless asked for them, so stopping takes the row away just
  // as deleting does.
  await row("甲供应商").waitFor({ state: "detached" });
  await row("乙供应商").getByText("删除").tap();
  await answer("确定");
  await row("乙供应商").waitFor({ state: "detached" });

  await tap("筛选");
  await top().getByRole("switch").tap();
  await search("gys");
  await page.keyboard.press("Enter");
  // The switch has been tapped already, yet a search by Enter still sends is_stop 0: the filter
  // counts only after 确定, which then sends 1. The keyword gys is made of the pinyin initials of
  // 供应商.
  await expect.poll(() => last("/supplier/lists")).toMatchObject({ keyword: "gys", is_stop: "0" });
  await tap("确定");
  await row("甲供应商").getByText("启用").waitFor();
  expect(last("/supplier/lists")).toMatchObject({ keyword: "gys", is_stop: "1" });
});

test("filters picked on other screens count once they are confirmed, and go with 清空条件", async () => {
  const shops = await make("customer_class", { name: "便利店", pid: 0 });
  await make("customer", { name: "有分类客户", class: shops });
  await make("customer", { name: "无分类客户" });
  await open("/pagesSale/customer/lists");
  await row("无分类客户").waitFor();
  await tap("筛选");
  await top().getByPlaceholder("请选分类").tap();
  await expect.poll(address).toBe("/pagesBase/customerClass/lists");
  await row("便利店").tap();
  await expect.poll(() => top().getByPlaceholder("请选分类").inputValue()).toBe("便利店");
  // Looks for attached and not for visible, since the open filter may cover the list. The row must
  // still be there, because the class has been picked but not confirmed.
  await row("无分类客户").waitFor({ state: "attached" });
  await tap("确定");
  await row("无分类客户").waitFor({ state: "detached" });
  await row("有分类客户").waitFor();
  await tap("排序");
  await tap("创建日期");
  // Sorting by the date of creation is sent as sorting by id, newest first.
  await expect.poll(() => last("/customer/lists")).toMatchObject({ sortField: "id", sortType: "desc" });
  await tap("筛选");
  await tap("清空条件");
  await row("无分类客户").waitFor();
  // 清空条件 takes effect without 确定 and also resets the sorting, while is_stop returns to 0 and not
  // to an empty value.
  expect(last("/customer/lists")).toMatchObject({ class: "", is_stop: "0", sortField: "" });
  expect(await top().locator(".sort-row.on").textContent()).toContain("默认排序");
  await tap("筛选");
  expect(await top().getByPlaceholder("请选分类").inputValue()).toBe("");
});

test("grants: ids match as text or number, 全选 leaves other pages alone", async () => {
  const first = await make("customer", { name: "授权客户一" });
  const second = await make("customer", { name: "授权客户二" });
  const elsewhere = { id: "99999", name: "别页客户" };
  await open("/pages/nav/my");
  // The first id is handed over as text although the list has numbers, and the other record is not
  // on this page at all.
  await hand({ customerGrant: JSON.stringify([{ id: String(first), name: "授权客户一" }, elsewhere]) });
  await open("/pagesSale/customer/lists?pageType=choose&auth=1");
  await search("授权客户");
  await page.keyboard.press("Enter");
  await expect.poll(() => top().locator(".record").count()).toBe(2);
  // One mark before any tap shows that the text id was matched with the number in the list.
  expect(await top().locator(".record-mark.on").count()).toBe(1);
  await foot("全选").tap();
  await expect.poll(() => top().locator(".record-mark.on").count()).toBe(2);
  // Once everything on the page is marked, 全选 takes the marks off again.
  await foot("全选").tap();
  await expect.poll(() => top().locator(".record-mark.on").count()).toBe(0);
  await row("授权客户二").tap();
  await foot("确定并返回").tap();
  await expect.poll(address).toBe("/pages/nav/my");
  // The record from elsewhere survived both taps on 全选 and keeps its place. The first customer is
  // gone, and the second is added with its id as a number.
  expect(JSON.parse(await handed("customerGrant"))).toEqual([elsewhere, { id: second, name: "授权客户二" }]);
});

// Each row holds the query and the fields that must be sent. Empty ones such as id= are left out.
// isModule is 1 only in the row where both isDb and isOut are 1; isDb alone leaves it at 0.
test.each([
  ["", { isModule: "0" }],
  ["?pageType=choose&id=&isDb=&isOut=", { isModule: "0" }],
  ["?pageType=choose&id=7&isDb=&isOut=", { isModule: "0", id: "7" }],
  ["?pageType=choose&id=&isDb=1&isOut=1", { isModule: "1", isDb: "1", isOut: "1" }],
  ["?pageType=choose&backName=towarehouseChooseRet&id=&isDb=1", { isModule: "0", isDb: "1" }],
])("warehouses opened with %s ask for what fits, also after 清空条件", async (query, asked) => {
  const keys = ["isModule", "id", "isDb", "isOut"];
  // Keeps the four keys under test and leaves out absent ones, so an id sent empty would show up
  // as a difference. The default covers the time before the first request.
  const own = (form: Record<string, string> = {}) =>
    Object.fromEntries(keys.flatMap((key) => (key in form ? [[key, form[key]]] : [])));
  await open(`/pagesSale/warehouse/lists${query}`);
  await expect.poll(() => own(last("/warehouse/lists"))).toEqual(asked);
  await tap("筛选");
  await tap("清空条件");
  // One request from opening the list and one from clearing. Without this wait the check below
  // could look at the first one again.
  await expect.poll(() => sent("/warehouse/lists").length).toBe(2);
  expect(own(last("/warehouse/lists"))).toEqual(asked);
});

test("the receiving warehouse has a key of its own, and stock stands behind the name", async () => {
  const info = [
    { id: 1, name: "总仓", number: "", tel: "", stock: "12" },
    { id: 2, name: "分仓", number: "", tel: "", stock: "0" },
  ];
  await page.route("**/api/warehouse/lists", (route) => route.fulfill({ json: { state: "success", count: 2, info } }));
  await open("/pages/nav/room");
  await open("/pagesSale/warehouse/lists?pageType=choose&backName=towarehouseChooseRet&id=5&isDb=1");
  // A stock of 12 follows the name, a stock of 0 is not shown.
  await expect.poll(() => top().locator(".record h2").allTextContents()).toEqual(["总仓12", "分仓"]);
  await row("总仓").tap();
  await expect.poll(address).toBe("/pages/nav/room");
  expect(await handed("towarehouseChooseRet")).toEqual(info[0]);
  // backName replaces the usual key, so nothing may arrive under the one for the other warehouse.
  expect(await handed("warehouseChooseRet")).toBeNull();
});

test("delivery addresses are added for one customer, deleted without being picked, and picked whole", async () => {
  const id = await make("customer", { name: "收货客户" });
  await open("/pages/nav/sale");
  await open(`/pagesSale/sale/addList?id=${id}`);
  await tap("新增");
  await fill("请输入联系人", "沈丽");
  await foot("保存并继续新增").tap();
  await expect.poll(() => top().getByPlaceholder("请输入联系人").inputValue()).toBe("");
  // The contact was emptied by 保存并继续新增, so this second address has no contact; the empty contacts
  // at the end rest on that.
  await fill("请输入地址", "双溪路1268号");
  await foot("保存").tap();
  await expect.poll(address).toBe("/pagesSale/sale/addList");
  // The address added last stands first.
  await expect
    .poll(() => top().locator(".record-words").allTextContents())
    .toEqual(["地址:双溪路1268号", "联系人:沈丽"]);
  await fill("联系人、电话、地址", "1268");
  await page.keyboard.press("Enter");
  await row("沈丽").waitFor({ state: "detached" });
  await row("双溪路").waitFor();
  await top().getByLabel("清除").tap();
  // If this tap also picked the row, the phone would leave for the sale and the question would
  // never be answered here.
  await row("沈丽").getByText("删除").tap();
  await answer("确定");
  await row("沈丽").waitFor({ state: "detached" });
  await row("双溪路").tap();
  await expect.poll(address).toBe("/pages/nav/sale");
  expect(await handed("addChooseRet")).toMatchObject({ add: "双溪路1268号", contacts: "", img: "" });
});
