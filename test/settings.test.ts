/*
 * Works the application on a phone's screen as a user would and checks what comes of it: on the
 * screen, in the phone's storage, in the requests sent and in the shop's database. Calls with
 * `ask` go to the server past the screen, to change rights behind a phone's back or to put back
 * what a test has altered. The helpers for orders expect somebody to be signed in already.
 */
import { expect, test } from "vitest";
import { line } from "./billWords";
import { doubleTap } from "./browser";
import {
  address,
  answer,
  ask,
  open,
  page,
  quiet,
  sent,
  shop,
  stored,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";

usePhone();
/**
 * Takes the first section that contains the group's words, since others may contain them as well.
 */
const chip = (group: string, name: string) =>
  top().locator("section", { hasText: group }).first().getByRole("checkbox", { name });
const clerk = () => shop.db.get<{ id: number }>("SELECT id FROM user WHERE user = 'clerk'")!.id;

/** As a customer writes it. */
async function readOrder(text: string) {
  await open("/pagesSale/sale/sale");
  await tap("Ai开单");
  await expect.poll(address).toBe("/pagesOther/ai/ai");
  await top().locator("textarea").fill(text);
  await top().getByRole("button", { name: "智能识别" }).tap();
}
/**
 * Goes straight on to the bill; a test that wants to see or change what was understood calls
 * `readOrder` and stops there.
 */
async function enterOrder(text: string) {
  await readOrder(text);
  await top().getByRole("button", { name: "录入单据" }).tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
}

test("an order from a chat is on the bill in its units; what was not understood is named", async () => {
  await shop.signIn(page, "demo");
  // The greeting is no goods and must be named as not understood. "两箱" has to become 2箱, and the
  // names are looser than in the shop: 云柔抽纸 for 云柔原木抽纸, and the colour in front of the towel.
  await readOrder("老板早上好\n云柔抽纸两箱\n粉色棉语纯棉毛巾 5条");
  await top().getByRole("status").getByText("老板早上好").waitFor();
  await top().getByText("数量：2箱").waitFor();
  await doubleTap(top().getByRole("button", { name: "录入单据" }));
  await line("云柔原木抽纸").getByText("箱").waitFor();
  await line("棉语纯棉毛巾").getByText("粉色").waitFor();
  expect(await address()).toBe("/pagesSale/sale/sale");
  expect(await top().locator(".cart-line").count()).toBe(2);
});

test("goods that nobody has yet are made when the bill takes them, once and with the number that was typed", async () => {
  await shop.signIn(page, "demo");
  const made = () => shop.db.all("SELECT name, number FROM goods WHERE name = '月球牌胶水'");
  // Two lines for the same new goods: the number typed at the first must appear at the last, and
  // the bill gets two lines from one goods.
  await readOrder("月球牌胶水3瓶\n月球牌胶水2瓶");
  const numbers = top().getByPlaceholder("请输入编号");
  await numbers.first().fill("Y-7");
  await numbers.first().blur();
  await expect.poll(() => numbers.last().inputValue()).toBe("Y-7");
  expect(made()).toEqual([]);
  await doubleTap(top().getByRole("button", { name: "录入单据" }));
  await expect.poll(() => top().locator(".cart-line").count()).toBe(2);
  expect(made()).toEqual([{ name: "月球牌胶水", number: "Y-7" }]);
});

test("a right that is taken while its bill is entered refuses the bill and keeps the entry", async () => {
  await shop.signIn(page, "clerk");
  await enterOrder("云柔原木抽纸1提");
  const { root } = (await ask("/root/get_root", { id: clerk() })).info as { root: { name: string; info: string }[] };
  // The whole list is sent back with one entry turned to "0". The clerk signed in and entered the
  // bill before this, so the right goes while the entry is on the screen.
  const arr = JSON.stringify(root.map((entry) => (entry.name === "sale_add" ? { ...entry, info: "0" } : entry)));
  await ask("/root/set_root", { id: clerk(), arr });
  await quiet();
  await tap("确认结算");
  await told("抱歉您没有此权限");
  await line("云柔原木抽纸").waitFor();

  await takePhone("clerk");
  expect(JSON.stringify(await stored("rootList"))).not.toContain('"sale_add"');

  // Given back by touch.
  await takePhone("demo");
  await open("/pagesAdvanced/user/rootLists");
  await top().locator(".record", { hasText: "clerk" }).getByText("设置").tap();
  await expect.poll(() => chip("销售单", "新增").getAttribute("aria-checked")).toBe("false");
  await chip("销售单", "新增").tap();
  await doubleTap(top().locator(".screen-foot").getByText("保存"));
  await expect.poll(address).toBe("/pagesAdvanced/user/rootLists");
  expect(sent("/root/set_root")).toHaveLength(1);
  expect(shop.db.get("SELECT 1 AS held FROM user_right WHERE user = ? AND code = 'sale_add'", clerk())).toBeTruthy();
});

test("whoever lacks the right to the settings is told so, not that they are loading, and led back", async () => {
  await takePhone("clerk");
  // Toasts are held before the screen opens and let go after the refusal was found in the screen
  // itself; the way home is looked for only then.
  const passToasts = await holdToasts(page);
  await open("/pagesAdvanced/sys/sys");
  await top().locator(".load-failed").getByText("抱歉您没有此权限").waitFor();
  await passToasts();
  await expect.poll(address).toBe("/pages/index/index");
});

test("one warehouse is granted by touch, and the clerk knows no other", async () => {
  await shop.signIn(page, "demo");
  await open(`/pagesAdvanced/user/authSet?id=${clerk()}`);
  // Found by its exact heading, because the word 仓库 may also stand in the text of another section.
  const section = top()
    .locator("section")
    .filter({ has: page.getByRole("heading", { name: "仓库", exact: true }) });
  await section.getByText("授权选择").tap();
  await expect.poll(address).toBe("/pagesSale/warehouse/lists");
  await top().locator(".record", { hasText: "主仓库" }).tap();
  // The tick is not confirmed yet, so it has to outlive the reload by itself.
  await page.reload();
  await top().locator(".record", { hasText: "主仓库" }).locator(".record-mark.on").waitFor();
  await tap("确定并返回");
  await section.getByRole("button", { name: "主仓库" }).waitFor();
  await section.getByText("授权选择").tap();
  await expect.poll(address).toBe("/pagesSale/warehouse/lists");
  await page.reload(); // nothing was touched: what was granted before is still ticked
  await top().locator(".record", { hasText: "主仓库" }).locator(".record-mark.on").waitFor();
  await tap("确定并返回");
  await section.getByRole("button", { name: "主仓库" }).waitFor();
  await top().locator(".screen-foot").getByText("保存").tap();
  await told("保存成功");
  await takePhone("clerk");
  await open("/pagesSale/warehouse/lists?pageType=choose");
  await top().locator(".record").first().waitFor();
  expect(await top().locator(".record").count()).toBe(1);
  await ask("/auth/set_auth", { id: clerk(), arr: "[]" });
});

test("settings that did not arrive cannot be saved; one that is switched is told to the phone", async () => {
  await shop.signIn(page, "demo");
  // The request fails as on a lost connection. As long as the values are not loaded, saving must
  // be barred, or blank fields could take their place.
  await page.route("**/api/sys_cfg/all", (route) => route.abort());
  await open("/pagesAdvanced/sys/sys");
  await top().getByText("重新加载").waitFor();
  expect(await top().getByRole("button", { name: "保存" }).isDisabled()).toBe(true);
  await quiet();
  // Lifted before the retry, which would otherwise fail again.
  await page.unroute("**/api/sys_cfg/all");
  await tap("重新加载");
  await top().getByRole("switch", { name: "制单人可选" }).tap();
  await top().getByPlaceholder("请输入备注信息").fill("周日盘点");
  await top().locator(".screen-foot").getByText("保存").tap();
  await told("保存成功");
  // The switch was on, so touching it gives "0", and the phone's own copy must follow without a
  // new login.
  await expect.poll(async () => ((await stored("sysCfg")) as { user_opt: string }).user_opt).toBe("0");
  await page.goBack();
  await top().getByText("周日盘点").waitFor(); // the home page lay below all the time
  await ask("/sys_cfg/save", { user_opt: "1", notice: "" });
});

test("a company begins anew after two questions", async () => {
  await shop.signIn(page, "demo");
  await open("/pagesAdvanced/sys/reInit");
  await tap("系统初始化【保留商品】");
  await answer("确定");
  await answer("取消");
  expect(sent("/sys_cfg/reInit")).toEqual([]);
  await tap("系统初始化【保留商品】");
  await answer("确定");
  // Both questions are answered with the same word, so the second must be on the screen before the
  // next answer.
  await page.getByText("请再次确认").waitFor();
  await answer("确定");
  await told("初始化成功");
  expect(sent("/sys_cfg/reInit")).toMatchObject([{ isKeepGoods: "1" }]);
});
