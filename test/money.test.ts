import { beforeEach, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { doubleTap } from "./browser";
import {
  address,
  answer,
  ask,
  hand,
  holdBack,
  loseReply,
  meet,
  open,
  page,
  quiet,
  sent,
  shop,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });

type Trader = ReturnType<typeof trader>;
let own: Trader;
beforeEach(() => {
  own = trader(shop.db, ask);
  shop.db.run("UPDATE account SET name = '现金柜' WHERE id = ?", own.account);
});

const fill = (place: string, text: string) => top().getByPlaceholder(place, { exact: true }).first().fill(text);
const field = (label: string) => top().locator(".van-field", { hasText: label }).locator("input, textarea").first();
const sheet = (name: string) => page.locator(".van-action-sheet").getByText(name, { exact: true }).tap();
const pickAccount = (name: string) => top().locator(".record", { hasText: name }).first().tap();
const foot = (name: string) => top().locator(".screen-foot").getByText(name, { exact: true });
const saved = () => expect.poll(address).toBe("/pagesCfg/common/suc");
const sales = async () => {
  const { info } = await ask("/finance_log/lists", { module: "gather", customer: own.customer });
  return (info as { surplus: string }[]).map(({ surplus }) => surplus);
};
const owes = async () =>
  (await ask("/customer/getInfo", { id: own.customer })).info as { arrears: string; balance: string };
const balanceOf = async (id: number) => ((await ask("/account/count", { pid: id })).info as { now: string }).now;
const latest = () => shop.db.get<{ id: number }>("SELECT max(id) AS id FROM bill")!.id;
const toReceipt = () => open(`/pagesFinance/gather/gather?customerId=${own.customer}&customerName=老王&arrears=400.00`);

async function owe(...amounts: number[]) {
  const goods = own.goods();
  const sold = [];
  for (const [day, price] of amounts.entries()) {
    sold.push(await own.post("sale", [{ goods, nums: 1, price }], { time: `2026-03-0${day + 1} 10:00:00` }));
  }
  return sold;
}

test("he pays half in cash, half by transfer, and is let off 20: the oldest bill closes first, and all of it can be done again", async () => {
  await owe(260, 140);
  const bank = own.add("account", { name: "转账户" });
  await toReceipt();
  await top().getByPlaceholder("请选择收款账户").tap();
  await sheet("多账户结算");
  for (const [at, name] of ["现金柜", "转账户"].entries()) {
    await top().getByPlaceholder("请选择结算账户").nth(at).tap();
    await pickAccount(name);
    await top().getByPlaceholder("请输入实收金额").nth(at).fill("150");
  }
  await tap("保存");
  await expect.poll(() => field("本次实收").inputValue()).toContain("300");
  expect(await field("本次实收").isEditable()).toBe(false);
  await fill("请输入优惠金额", "20");
  await doubleTap(foot("确认结算"));
  await saved();
  expect(sent("/gather/save")).toHaveLength(1);
  const id = latest();
  const books = async () => [
    await sales(),
    (await owes()).arrears,
    await balanceOf(own.account),
    await balanceOf(bank),
  ];
  const isBooked = shop.db.get<{ approved: number }>("SELECT approved FROM bill WHERE id = ?", id)?.approved;
  if (!isBooked) await ask("/gather/auditing", { idStr: id, direction: "z" });
  const after = [["80.00"], "80", "150.00", "150.00"];
  expect(await books()).toEqual(after);

  await open(`/pagesFinance/gather/gather?id=${id}`);
  await expect.poll(() => top().locator(".open-bill").count()).toBe(2);
  await foot("保存并审核").tap();
  await answer("确定");
  await saved();
  expect(await books()).toEqual(after);
  await open(`/pagesFinance/gather/gather?id=${id}`);
  await foot("反审核").tap();
  await answer("确定");
  await told("反审核成功");
  expect((await owes()).arrears).toBe("400");
  await foot("审核").tap();
  await answer("确定");
  await told("审核成功");
  expect(await books()).toEqual(after);
});

test("picked bills keep what was typed when others are picked", async () => {
  await owe(100, 200, 300);
  await toReceipt();
  await tap("手动核销");
  await tap("选择核销单据");
  const pick = (amount: string) => top().locator(".pick-row", { hasText: amount }).tap();
  await pick("100.00");
  await pick("200.00");
  await tap("确定");
  const shares = top().locator(".open-bill input");
  await expect.poll(() => shares.count()).toBe(2);
  await shares.nth(1).fill("50");
  await tap("选择核销单据");
  await pick("100.00");
  await pick("300.00");
  await tap("确定");
  await expect
    .poll(() => shares.evaluateAll((all) => all.map((one) => parseFloat((one as HTMLInputElement).value))))
    .toEqual([50, 300]);
  await fill("请输入本次实收", "100");
  await top().getByPlaceholder("请选择收款账户").tap();
  await sheet("单账户结算");
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await told("总核销金额不能大于合计金额");
  expect(sent("/gather/save")).toEqual([]);
});

test("whoever settles a sale second sees what the first has left of it", async () => {
  const [sale] = await owe(260);
  await open(`/pagesFinance/gather/gatherQuick?saleId=${sale!.id}`);
  await expect.poll(() => field("未结算额").inputValue()).toContain("260");
  await own.receive(200, { saleId: sale!.id });
  await fill("请输入本次实收", "100");
  await top().getByPlaceholder("请选择收款账户").tap();
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await told("合计金额不能超过未结算金额");
  await expect.poll(async () => Number(await field("未结算额").inputValue())).toBe(60);
  await fill("请输入本次实收", "60");
  await foot("确认结算").tap();
  await expect.poll(async () => (await owes()).arrears).toBe("0");
});

test("a receipt that waited for its sale to be approved again is saved then", async () => {
  const [sale] = await owe(260);
  await open(`/pagesFinance/gather/gatherQuick?saleId=${sale!.id}`);
  await expect.poll(() => field("未结算额").inputValue()).toContain("260");
  await ask("/sale/auditing", { idStr: sale!.id, direction: "f" });
  await fill("请输入本次实收", "260");
  await top().getByPlaceholder("请选择收款账户").tap();
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await expect.poll(async () => Number(await field("未结算额").inputValue())).toBe(0);
  await quiet();
  await ask("/sale/auditing", { idStr: sale!.id, direction: "z" });
  await foot("确认结算").tap();
  await expect.poll(async () => (await owes()).arrears).toBe("0");
});

test("手动核销 counts for the next receipt once it was saved so, not when the receipt was left", async () => {
  const begin = async () => {
    await open("/pages/nav/my");
    await toReceipt();
    await quiet();
  };
  const isManual = () => top().getByRole("radio", { name: "手动核销" }).getAttribute("aria-checked");
  await begin();
  await tap("手动核销");
  await page.goBack();
  await begin();
  expect(await isManual()).toBe("false");
  await tap("手动核销");
  await fill("请输入本次实收", "5");
  await top().getByPlaceholder("请选择收款账户").tap();
  await sheet("单账户结算");
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await saved();
  await begin();
  expect(await isManual()).toBe("true");
});

test("收款 on a row of the sales is one amount and one tap; a late answer does not bring the sale's customer back", async () => {
  const [sale] = await owe(260);
  const other = own.add("customer", { name: "另一位客户" });
  await open("/pagesSale/sale/lists");
  await open(`/pagesFinance/gather/gatherQuick?saleId=${sale!.id}`);
  await top().getByPlaceholder("请选择客户").tap();
  await top().locator(".record", { hasText: "另一位客户" }).waitFor();
  await page.reload();
  const letGo = await holdBack("arrears/getCusInfo"); // the sale's own
  await top().locator(".record", { hasText: "另一位客户" }).tap();
  await expect.poll(() => field("客户").inputValue()).toBe("另一位客户");
  letGo();
  await quiet();
  expect(await field("客户").inputValue()).toBe("另一位客户");
  expect(other).toBeGreaterThan(0);
  await page.goBack();
  await expect.poll(address).toBe("/pagesSale/sale/lists");

  await open(`/pagesFinance/gather/gatherQuick?saleId=${sale!.id}`);
  await expect.poll(() => field("未结算额").inputValue()).toContain("260");
  await fill("请输入本次实收", "300");
  await top().getByPlaceholder("请选择收款账户").tap();
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await told("合计金额不能超过未结算金额");
  await fill("请输入本次实收", "260");
  const lists = sent("/sale/lists").length;
  await foot("确认结算").tap();
  await expect.poll(address).toBe("/pagesSale/sale/lists");
  await expect.poll(() => sent("/sale/lists").length).toBeGreaterThan(lists);
});

test("an advance pays a debt once both sides are level", async () => {
  await own.receive(500);
  await owe(320);
  await open("/pagesFinance/writeoff/writeoff");
  await tap("选择预收单据");
  await told("请先选择客户");
  shop.db.run("UPDATE customer SET name = '预付的客户', is_stop = 0 WHERE id = ?", own.customer);
  await top().getByPlaceholder("请选择客户").tap();
  await top().locator(".record", { hasText: "预付的客户" }).tap();
  for (const side of ["选择预收单据", "选择应收单据"]) {
    await tap(side);
    await top().locator(".pick-row").first().tap();
    await tap("确定");
    await expect.poll(address).toBe("/pagesFinance/writeoff/writeoff");
  }
  await foot("确认结算").tap();
  await answer("确定");
  await told("自动协调成功,本次核销金额为：320");
  expect(sent("/writeoff/save")).toEqual([]);
  await foot("确认结算").tap();
  await saved();
  expect(sent("/writeoff/save")).toMatchObject([{ total_out: "320", total_in: "320", cate: "1" }]);
  expect((await owes()).arrears).toBe("-180");
});

test("a receipt and a write-off made with three places are saved again with two", async () => {
  const setPlaces = (places: string) => saveSettings(shop.db, { price_decimal_digits: places });
  const goods = own.goods();
  const sell = (price: number) => own.post("sale", [{ goods, nums: 1, price, total: price }]);
  setPlaces("3");
  await sell(10.005);
  const receipt = await own.receive(10.005);
  await own.receive(3.33);
  const { id: sale } = await sell(3.335);
  setPlaces("2");
  const advances = (await ask("/finance_log/lists", { module: "hx_yus", customer: own.customer })).info as object[];
  const billOutList = JSON.stringify(advances.map((row) => ({ ...row, hx_cur: "3.33" })));
  const billInList = JSON.stringify([{ id: sale, hx_cur: "3.33" }]);
  const writeoff = await own.settle("writeoff", 0, { cate: 1, billOutList, billInList });
  expect((await owes()).arrears).toBe("0");
  for (const [kind, { id }] of Object.entries({ gather: receipt, writeoff })) {
    await open(`/pagesFinance/${kind}/${kind}?id=${id}`);
    await top().locator(".open-bill").first().waitFor();
    await foot("保存并审核").tap();
    await answer("确定");
    await saved();
  }
  expect([await sales(), (await owes()).arrears]).toEqual([[], "0"]);
});

test("points are added once, however often the reply is lost", async () => {
  shop.db.run("UPDATE customer SET name = '积分客户' WHERE id = ?", own.customer);
  shop.db.run("INSERT OR REPLACE INTO setting (name, info) VALUES ('integral_proportion', '1')");
  await open("/pagesSale/customer/lists");
  const row = top().locator(".record", { hasText: "积分客户" });
  await row.getByRole("button", { name: /积分/ }).tap();
  await sheet("增加积分");
  await page.getByPlaceholder("请输入积分").fill("50");
  await meet("customer/setIntegral", loseReply, 2);
  for (const message of ["您的网络开小差了", "您的网络开小差了", "操作成功"]) {
    await answer("确定");
    await told(message);
  }
  expect(sent("/customer/setIntegral")).toHaveLength(3);
  await expect.poll(() => row.innerText()).toContain("积分：50");
});

test("points of two customers are both added while the first reply is on its way, and after a lost one the list tells them", async () => {
  own.add("customer", { name: "蓝先生" });
  shop.db.run("UPDATE customer SET name = '红先生' WHERE id = ?", own.customer);
  shop.db.run("INSERT OR REPLACE INTO setting (name, info) VALUES ('integral_proportion', '1')");
  await open("/pagesSale/customer/lists");
  const row = (name: string) => top().locator(".record", { hasText: name });
  const enter = async (name: string, points: string) => {
    await row(name)
      .getByRole("button", { name: /积分：/ })
      .tap();
    await sheet("增加积分");
    await page.getByPlaceholder("请输入积分").fill(points);
  };
  const answerFirst = await holdBack("customer/setIntegral");
  await enter("红先生", "50");
  await answer("确定");
  await answer("取消");
  await enter("蓝先生", "7");
  answerFirst();
  await told("操作成功");
  expect(await page.getByPlaceholder("请输入积分").inputValue()).toBe("7");
  await answer("确定");
  await expect.poll(() => row("蓝先生").innerText()).toContain("积分：7");
  expect(await row("红先生").innerText()).toContain("积分：50");

  await meet("customer/setIntegral", loseReply);
  await enter("蓝先生", "3");
  await answer("确定");
  await told("您的网络开小差了");
  await answer("取消");
  await expect.poll(() => row("蓝先生").innerText()).toContain("积分：10");
});

test("what was picked before the application was closed is not put into the next receipt", async () => {
  const picked = { id: 7, number: "X", module: "", type: { nod: 4, name: "销售单" }, surplus: 5, hx_cur: 5 };
  const gone = { asker: 9999, giver: 9999 };
  await hand({ gatherBillCfgRet: { arr: [7], list: [picked] }, customerChooseRet: { id: 1, name: "别人" } }, gone);
  await page.reload();
  await expect.poll(address).toBe("/pages/index/index");
  await toReceipt();
  await expect.poll(() => field("客户").inputValue()).toBe("老王");
  expect(await top().locator(".open-bill").count()).toBe(0);
});

test("a top-up with a gift is approved by those who may, and nobody else is let near the money", async () => {
  await open(`/pagesSale/store/store?customerId=${own.customer}&customerName=老王&balance=0.00`);
  await fill("请输入储值金额", "100");
  await fill("请输入赠送金额", "20");
  await foot("确认结算").tap();
  await told("请选择收款账户");
  await top().getByPlaceholder("请选择收款账户").tap();
  await sheet("单账户结算");
  await pickAccount("现金柜");
  await foot("确认结算").tap();
  await saved();
  const id = latest();
  expect(sent("/store/save")).toMatchObject([{ money: "100", discount: "20", total: "120", hjhx: "0", bcys: "0" }]);
  await takePhone("clerk");
  await open(`/pagesFinance/gather/gather?customerId=${own.customer}&customerName=老王`);
  await foot("确认结算").tap();
  await told("抱歉您没有此权限");
  expect(sent("/gather/save")).toEqual([]);

  await takePhone("demo");
  await open(`/pagesSale/store/store?id=${id}`);
  await expect.poll(() => field("合计").inputValue()).toContain("120");
  if (await foot("审核").count()) {
    await foot("审核").tap();
    await answer("确定");
    await told("审核成功");
  }
  expect([(await owes()).balance, await balanceOf(own.account)]).toEqual(["120", "100.00"]);
});

test("rows of the ledgers lead to their bills or say why not, and a chooser takes a tap on a figure for its row", async () => {
  shop.db.run("UPDATE customer SET name = '储值客户' WHERE id = ?", own.customer);
  const { id } = await own.settle("store", 100);
  await ask("/store/auditing", { idStr: id, direction: "z" });
  await ask("/customer/setIntegral", { id: own.customer, method: "add", integral: 5, data: "活动" });
  const tapRow = (text: string) => top().locator(".ledger-row", { hasText: text }).first().tap();
  const isStored = async () => {
    await expect.poll(address).toBe("/pagesSale/store/store");
    await expect.poll(() => field("储值金额").inputValue()).toContain("100");
    await page.goBack();
  };
  await open(`/pagesSale/account/infoLists?pid=${own.account}`);
  await tapRow("储值单");
  await isStored();
  await open(`/pagesSale/customer/balance?customerId=${own.customer}`);
  await tapRow("储值单");
  await isStored();
  await open(`/pagesSale/customer/flowing?pid=${own.customer}&intName=金币`);
  await tapRow("手动操作");
  await told("此单据类型不支持查看");

  await open("/pagesSale/store/store");
  await top().getByPlaceholder("请选择客户").tap();
  await top().locator(".record", { hasText: "储值客户" }).getByText("余额：").tap();
  await expect.poll(() => field("客户").inputValue()).toBe("储值客户");
  expect(await field("当前余额").inputValue()).toContain("100");
});
