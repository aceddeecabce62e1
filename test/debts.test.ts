import { readFileSync } from "node:fs";
import { beforeEach, expect, test } from "vitest";
import { trader } from "./bills";
import { slow } from "./billWords";
import { doubleTap } from "./browser";
import {
  address,
  answer,
  ask,
  handed,
  meet,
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

usePhone({ user: "demo" });

let own: ReturnType<typeof trader>;
beforeEach(() => {
  own = trader(shop.db, ask);
  shop.db.update("customer", own.customer, { name: "甲&乙" });
});

const lastMonth = () => {
  const today = new Date();
  const day = new Date(today.getFullYear(), today.getMonth() - 1, 15);
  return `${day.getFullYear()}-${String(day.getMonth() + 1).padStart(2, "0")}-15 10:00:00`;
};
const lastDay = () => {
  const now = new Date();
  return new Date(Date.UTC(now.getFullYear(), now.getMonth(), 0)).toISOString().slice(0, 10);
};
const today = () => new Date().toISOString().slice(0, 10) + " 00:00:01";
const figure = (label: string) => top().locator(".figure", { hasText: label }).first().locator(".money");
const detail = () => open(`/pagesFinance/receivableArrears/detail?customerId=${own.customer}`);
async function choosePeriod(name: string) {
  await top().getByText("账单周期", { exact: false }).first().tap();
  await expect.poll(address).toBe("/pagesFinance/arrears/cycleCfg");
  await tap(name);
  await expect.poll(address).toBe("/pagesFinance/receivableArrears/detail");
}

async function owe() {
  const goods = own.goods();
  const before = await own.post("sale", [{ goods, nums: 1, price: 89.82 }], { time: lastMonth() });
  await own.post("sale", [{ goods, nums: 1, price: 10 }], { time: today() });
  return before;
}

test("why he owes 89.82: the month, the bill behind it, and a receipt for all that is open today", async () => {
  const sale = await owe();
  await open("/pagesFinance/receivableArrears/lists");
  await top().locator(".debt-row", { hasText: "甲&乙" }).tap();
  await expect.poll(() => figure("应收欠款").textContent()).toBe("￥99.82");
  await choosePeriod("上个月");
  await expect.poll(() => figure("应收欠款").textContent()).toBe("￥89.82");
  await expect.poll(() => top().locator(".debt-entry").count()).toBe(1);
  await tap("新增收款");
  await expect.poll(address).toBe("/pagesFinance/gather/gather");
  await expect
    .poll(() => top().locator(".van-field", { hasText: "应收欠款" }).locator("input").inputValue())
    .toContain("99.82");
  await page.goBack();
  await top().locator(".debt-entry").tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  expect(sent("/sale/getInfo").at(-1)).toMatchObject({ number: sale.fields.number });
});

test("on a slow network the figures of one month never stand under the name of another", async () => {
  await owe();
  await detail();
  await expect.poll(() => figure("应收欠款").textContent()).toBe("￥99.82");
  let letGo = () => {};
  const isLate = new Promise<void>((done) => (letGo = done));
  await page.route("**/receivable_arrears/**", async (route) => {
    if (route.request().postData()?.includes("monthBef")) await isLate;
    await route.continue();
  });
  await choosePeriod("上个月");
  expect(await figure("应收欠款").textContent()).toBe("–");
  await choosePeriod("本月");
  const added = () => figure("增加应收欠款").textContent();
  await expect.poll(added).toBe("￥10.00");
  letGo();
  await quiet();
  expect(await added()).toBe("￥10.00");
});

test("a supplier's statement that is opened before his figures have come tells the chosen month alone", async () => {
  const goods = own.goods();
  await own.post("purchase", [{ goods, nums: 1, price: 70 }], { time: lastMonth() });
  await own.post("purchase", [{ goods, nums: 1, price: 8 }], { time: today() });
  await open("/pagesFinance/payArrears/lists");
  await top().locator(".debt-row", { hasText: "￥78.00" }).tap();
  await expect.poll(() => figure("应付欠款").textContent()).toBe("￥78.00");
  await slow(1500, "pay_arrears/detail");
  await top().getByText("账单周期", { exact: false }).first().tap();
  await tap("上个月");
  await expect.poll(address).toBe("/pagesFinance/payArrears/detail");
  await tap("发送账单");
  await expect.poll(address).toBe("/pagesFinance/payArrears/quick");
  await expect.poll(() => figure("期末欠款金额").textContent()).toBe("￥70.00");
  expect(await top().locator(".debt-entry").count()).toBe(1);
  const [file] = await Promise.all([page.waitForRequest(/exportFlowEnt/), tap("下载Excel账单")]);
  expect(new URL(file.url()).searchParams.get("end_time")).toBe(`${lastDay()} 23:59`);
});

test("the statement opens by its link on a phone without a login, and gives its file there", async () => {
  await owe();
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await open(`/pagesFinance/receivableArrears/quick?customerId=${own.customer}&cycleId=monthBef`);
  await expect.poll(() => figure("期末欠款金额").textContent()).toBe("￥89.82");
  await tap("立即发送");
  await told("链接已复制");
  const link = await page.evaluate(() => navigator.clipboard.readText());
  expect(link).toContain("/#/pagesFinance/receivableArrears/quick?encodeStr=");

  await takePhone();
  await page.goto(link);
  await expect.poll(() => top().getByText("甲&乙", { exact: false }).count()).toBe(1);
  await expect.poll(() => figure("期末欠款金额").textContent()).toBe("￥89.82");
  expect(await top().getByText("立即发送").count()).toBe(0);
  expect(await top().locator(".debt-entry").count()).toBe(1);
  const [download] = await Promise.all([page.waitForEvent("download"), tap("下载Excel账单")]);
  expect(download.suggestedFilename()).toContain("甲&乙");
  expect(
    readFileSync(await download.path())
      .subarray(0, 2)
      .toString(),
  ).toBe("PK");
  expect(await stored("token")).toBeFalsy();

  await takePhone();
  await page.goto(link.replace(/encodeStr=\w+/, "encodeStr=x"));
  await top().getByText("分享码不正确或已失效").first().waitFor();
  await top().getByText("重新加载").waitFor();
  expect(
    await top()
      .getByText(/重新登录|尊敬的/)
      .count(),
  ).toBe(0);

  for (const path of ["detailNoAuth", "flowNoAuth"]) {
    await takePhone();
    await meet(`receivable_arrears/${path}`, (route) => route.abort());
    await page.goto(link);
    await tap("重新加载");
    await top().getByText("尊敬的：“甲&乙”您好！").waitFor();
    await expect.poll(() => top().locator(".debt-entry").count()).toBe(1);
  }
});

test("other income is saved once however it is tapped, and its party is what was picked", async () => {
  own.add("gp_type", { type: 1, name: "废品收入" });
  shop.db.update("supplier", own.supplier, { name: "回收站" });
  await open("/pagesOther/otGather/otGather");
  await tap("确认结算");
  await told("请选择账目类型");
  await top().getByPlaceholder("请选择账目类型").tap();
  await top().locator(".record", { hasText: "废品收入" }).first().tap();
  await top().getByPlaceholder("请选择付款单位").tap();
  await page.locator(".van-action-sheet").getByText("供应商", { exact: true }).tap();
  await top().locator(".record", { hasText: "回收站" }).first().tap();
  await top().getByPlaceholder("请输入金额").fill("35.5");
  await doubleTap(top().locator(".screen-foot").getByText("确认结算"));
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/ot_gather/save")).toMatchObject([{ orgtype: "2", org: String(own.supplier), total: "35.5" }]);
  await open("/pagesOther/otGather/lists");
  // Beside that of the demonstration.
  await expect.poll(() => figure("总金额").textContent()).toBe("￥82.00");
  await expect.poll(() => top().locator(".pie path").count()).toBe(2);
  await top().getByLabel("更多").first().tap();
  await page.locator(".van-action-sheet").getByText("删除", { exact: true }).tap();
  await answer("确定");
  await expect.poll(() => top().locator(".bill-row").count()).toBe(1);
});

test("expenses stay with the sale that they were entered for", async () => {
  const goods = own.goods({ name: "龙井茶" });
  const type = own.add("costtype", { type: 1, name: "叉车费" });
  shop.db.run("UPDATE account SET name = '运费卡' WHERE id = ?", own.account);
  const { id: model } = await own.post("sale", [{ goods, nums: 2, price: 34 }]);
  await slow(300);
  await open(`/pagesSale/sale/sale?id=${model}&bySale=1`);
  const expenses = () => top().locator(".van-field", { hasText: "单据支出" }).locator("input, textarea").first();
  const toEditor = async () => {
    await expenses().tap();
    await expect.poll(address).toBe("/pagesOther/otherCost/otherCost");
  };
  const sheet = (name: string) => page.locator(".van-action-sheet").getByText(name, { exact: true }).tap();
  await toEditor();
  await quiet(); // the types are on their way
  await top().getByPlaceholder("请选择类型").tap();
  await sheet("叉车费");
  await top().getByPlaceholder("请选择账户").tap();
  await sheet("运费卡");
  await top().getByPlaceholder("金额", { exact: true }).fill("12.5");
  await doubleTap(top().getByText("保存配置(12.5)"));
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await expect.poll(() => expenses().inputValue()).toBe("12.5");
  await toEditor();
  await page.goBack();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("确认结算");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const saved = sent("/sale/save").at(-1)!;
  expect(JSON.parse(saved.other_cost!)).toMatchObject([{ type, account: own.account, money: "12.5" }]);
  await tap("查看单据详情");
  await expect.poll(() => expenses().inputValue()).toContain("12.5");
  await toEditor();
  await expect.poll(() => top().getByPlaceholder("请选择类型").inputValue()).toBe("叉车费");
  await page.reload();
  await expect.poll(() => top().getByPlaceholder("请选择账户").inputValue()).toBe("运费卡");
  await tap("保存配置(12.5)");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await expect.poll(() => expenses().inputValue()).toContain("12.5");
  await open(`/pagesSale/sale/sale?id=${model}&bySale=1`);
  await expect.poll(() => expenses().inputValue()).toBe("");
  await toEditor();
  expect(await top().getByPlaceholder("金额", { exact: true }).inputValue()).toBe("");
});

test("expenses of a sale go over two accounts, with a type added on the way", async () => {
  await open("/pagesOther/otherCost/otherCost?type=1");
  await tap("加类型");
  await tap("新增");
  await top().getByPlaceholder("请输入名称").fill("搬运费");
  await tap("保存并返回支出界面");
  await expect.poll(address).toBe("/pagesOther/otherCost/otherCost");
  await tap("添加更多支出项");
  const sheet = (name: string) => page.locator(".van-action-sheet").getByText(name, { exact: true }).tap();
  for (const [at, money] of ["0.7", "0.1"].entries()) {
    await top().getByPlaceholder("金额", { exact: true }).nth(at).fill(money);
    if (at) {
      await tap("确定");
      await told("第2行请选择类型");
    }
    await top().getByPlaceholder("请选择类型").nth(at).tap();
    await sheet("搬运费");
    await top().getByPlaceholder("请选择账户").nth(at).tap();
    await sheet("现金");
  }
  await tap("保存配置(0.8)");
  expect(await handed("otherCostVal")).toBe("0.8");
});
