import { expect, test } from "vitest";
import {
  address,
  answer,
  ask,
  hand,
  handed,
  holdBack,
  open,
  page,
  quiet,
  sent,
  shop,
  takePhone,
  told,
  top,
  usePhone,
} from "./phone";
import { holdToasts } from "./toasts";

usePhone({ user: "demo" });

const home = "/pages/index/index";
const button = (name: string) => top().getByRole("button", { name, exact: true });
const row = (name: string) => top().locator("article", { hasText: name });
const save = () => top().locator(".screen-foot").getByRole("button", { name: "保存", exact: true }).tap();

/** Adds a record over the server and gives its id. */
async function add(module: string, record: Record<string, string | number>): Promise<number> {
  const saved = await ask(`/${module}/save`, { id: "", ...record });
  expect(saved).toMatchObject({ state: "success" });
  const rows = await ask(`/${module}/lists`, { page: 1, limit: 30, keyword: "", ...record });
  return (rows.info as { id: number; name: string }[]).find(({ name }) => name === record.name)!.id;
}

test("a unit added in the chooser can be chosen at once", async () => {
  await open("/pagesBase/unit/lists?pageType=choose");
  await button("新增").tap();
  await top().getByPlaceholder("请输入名称").fill("打");
  await save();
  await row("打").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("unitChooseRet")).toMatchObject({ name: "打" });
});

test("an edited row is replaced in place; Back during the wait leaves one screen only", async () => {
  await add("unit", { name: "旧箱", number: "X1" });
  await open("/pagesBase/unit/lists");
  await row("旧箱").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("旧箱");
  const lists = sent("/unit/lists").length;
  await top().getByPlaceholder("请输入名称").fill("新箱");
  await save();
  await row("新箱").waitFor();
  expect(sent("/unit/lists")).toHaveLength(lists);

  await row("新箱").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("新箱");
  const passToasts = await holdToasts(page);
  await save();
  await told("成功");
  await button("返回").tap();
  await expect.poll(address).toBe("/pagesBase/unit/lists");
  await passToasts();
  await quiet();
  expect(await address()).toBe("/pagesBase/unit/lists");
  expect(sent("/unit/save")).toHaveLength(2);
});

test("a class is chosen from any depth, one step from the opener; new ones go under the level shown", async () => {
  const first = await add("goods_class", { pid: 0, name: "一层" });
  const second = await add("goods_class", { pid: first, name: "二层" });
  await add("goods_class", { pid: second, name: "三层" });

  await open("/pagesBase/goodsClass/lists?pageType=choose&isAll=1");
  await row("全部").waitFor();
  await button("一层的下级").tap();
  await button("二层的下级").tap();
  await row("三层").waitFor();
  expect(await row("全部").count()).toBe(0);
  expect(await top().locator(".crumbs button").allTextContents()).toEqual(["全部", "一层", "二层"]);

  await button("新增").tap();
  for (const name of ["甲", "乙"]) {
    await top().getByPlaceholder("请输入名称").fill(name);
    await button("保存并继续新增").tap();
    await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("");
  }
  expect(sent("/goods_class/save").map(({ pid }) => pid)).toEqual([String(second), String(second)]);
  await button("返回").tap();
  await row("乙").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("goodsClassChooseRet")).toMatchObject({ name: "乙" });
});

test("values belong to their attribute, and an edited one keeps it", async () => {
  const colour = await add("attribute", { name: "图案", data: "" });
  await open("/pagesBase/attribute/lists");
  await row("图案").getByRole("button", { name: "子属性" }).tap();
  await expect.poll(address).toBe("/pagesBase/attr/lists");
  await button("新增").tap();
  await top().getByPlaceholder("请输入名称").fill("条纹");
  await save();
  await row("条纹").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("条纹");
  await save();
  await expect.poll(() => sent("/attr/save").map(({ pid }) => pid)).toEqual([String(colour), String(colour)]);
});

test("income and expense types keep their kind, and belong to who may write their bills", async () => {
  await add("gp_type", { type: 1, name: "卖纸箱" });
  await open("/pagesBase/gpType/lists?type=g");
  await row("卖纸箱").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("卖纸箱");
  await save();
  await expect.poll(address).toBe("/pagesBase/gpType/lists");
  await button("新增").tap();
  await top().getByPlaceholder("请输入名称").fill("利息");
  await save();
  await row("利息").waitFor();
  expect(sent("/gp_type/save").map(({ type }) => type)).toEqual(["1", "1"]);

  await takePhone("clerk");
  await open("/pagesBase/gpType/lists?type=g");
  await row("利息").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).toBe("利息");
  await save();
  await told("权限");
  await open("/pagesBase/unit/lists");
  await button("新增").tap();
  await told("抱歉您没有此权限");
});

test("全选 works on the loaded rows; only 确定并返回 hands the grants back", async () => {
  const shops = [await add("merchant", { name: "城东店" }), await add("merchant", { name: "城西店" })];
  const grants = [
    { id: String(shops[0]), name: "城东店" },
    { id: 9999, name: "远店" },
  ];
  const give = () => hand({ merchantGrant: JSON.stringify(grants) });
  const all = top().locator(".screen-foot").getByRole("button", { name: "全选" });
  const isOn = (name: string) => row(name).locator(".record-mark.on").count();

  await give();
  await open("/pagesBase/merchant/lists?pageType=choose&auth=1");
  await row("城西店").waitFor();
  expect([await isOn("城东店"), await isOn("城西店")]).toEqual([1, 0]);
  await all.tap();
  expect([await isOn("城东店"), await isOn("城西店")]).toEqual([1, 1]);
  await all.tap();
  await button("确定并返回").tap();
  await expect.poll(address).toBe(home);
  expect(JSON.parse(await handed("merchantGrant"))).toEqual([grants[1]]);

  await open("/pagesBase/merchant/lists?pageType=choose&auth=1");
  await button("返回").tap();
  await expect.poll(address).toBe(home);
  expect(await handed("merchantGrant")).toBeNull();

  await give();
  await open("/pagesBase/merchant/lists?pageType=choose&auth=1");
  await row("城西店").tap();
  await button("确定并返回").evaluate((sure: HTMLElement) => {
    sure.click();
    history.back(); // sooner than the screen leaves by itself
  });
  await expect.poll(address).toBe(home);
  expect(JSON.parse(await handed("merchantGrant"))).toHaveLength(3);
});

test("a new user gets the only shop and the rights of his role", async () => {
  const shops = async () => (await ask("/merchant/lists", { page: 1, limit: 30 })).info as { id: number }[];
  for (const { id } of await shops()) await ask("/merchant/del", { id }); // the one in use stays
  const [only] = await shops();

  await open("/pagesBase/user/lists");
  await button("新增").tap();
  await expect.poll(() => top().getByPlaceholder("请选择门店").inputValue()).not.toBe("");
  await save();
  await told("请输入账号");
  await top().getByPlaceholder("请输入账号").fill("xiaomei");
  await top().getByPlaceholder("请输入密码").fill("first-password");
  await top().getByPlaceholder("请输入名称").fill("小美");
  await top()
    .getByRole("radio", { name: /^销售员/ })
    .tap();
  await save();
  await row("小美").waitFor();
  expect(sent("/user/save")).toMatchObject([{ id: "", merchant: String(only?.id), role: "seller" }]);

  const xiaomei = await shop.login("xiaomei", "first-password");
  const { rootList } = (await xiaomei("/app/getRoot")).info as { rootList: { name: string }[] };
  expect(rootList).toContainEqual({ name: "purchase_price" });
  expect(rootList).not.toContainEqual({ name: "senior_form" });

  await row("小美").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => top().getByPlaceholder("请输入账号").inputValue()).toBe("xiaomei");
  expect(await top().getByRole("radio").count()).toBe(0);
  await top().getByPlaceholder("请输入名称").fill("小美丽");
  await save();
  await row("小美丽").waitFor();
  await shop.login("xiaomei", "first-password");

  const letGo = await holdBack("merchant/lists");
  await button("新增").tap();
  await top().getByPlaceholder("请输入账号").fill("first");
  await top().getByPlaceholder("请输入密码").fill("first-password");
  await top()
    .getByRole("radio", { name: /^管理员/ })
    .tap();
  await button("保存并继续新增").tap();
  letGo();
  await expect.poll(() => top().getByPlaceholder("请输入账号").inputValue()).toBe("");
  expect(await top().getByRole("radio", { checked: true }).count()).toBe(0);
  expect(sent("/user/save").at(-1)).toMatchObject({ merchant: String(only?.id), role: "admin" });
});

test("an own password is changed with the old one", async () => {
  await add("user", {
    user: "ali",
    name: "阿力",
    pwd: "old-password",
    merchant: "",
    img: "",
    data: "",
    role: "seller",
  });
  await takePhone();
  await page.goto(shop.address);
  await page.getByPlaceholder("请输入用户名").fill("ali");
  await page.getByPlaceholder("请输入密码").fill("old-password");
  await page.getByRole("button", { name: "立即登录" }).tap();
  await expect.poll(address).toBe(home);
  await open("/pagesBase/user/passwd");
  await top().getByPlaceholder("请输入原密码").fill("wrong");
  await top().getByPlaceholder("请输入新密码").fill("new-password");
  await top().getByPlaceholder("请确认新密码").fill("new-password");
  await save();
  await told("原密码错误");
  expect(await top().getByPlaceholder("请输入新密码").inputValue()).toBe("new-password");
  await top().getByPlaceholder("请输入原密码").fill("old-password");
  await save();
  await expect.poll(address).toBe(home);
  await shop.login("ali", "new-password");
});

test("captions of fields are changed and given back; what has not loaded is not saved", async () => {
  await open("/pagesBase/fields/cfg?module=sale");
  const field = () => top().locator(".field-row", { hasText: "业务员" });
  await field().getByRole("textbox").fill("导购");
  await field().getByRole("switch").tap();
  await save();
  await expect.poll(address).toBe(home);
  const salesman = async () => {
    const { list } = (await ask("/fields_m/getCfg", { module: "sale" })).info as { list: { field: string }[] };
    return list.find((entry) => entry.field === "salesman");
  };
  expect(await salesman()).toMatchObject({ label: "业务员", labelRet: "导购", show: 0 });

  await open("/pagesBase/fields/cfg?module=sale");
  await expect.poll(() => field().getByRole("textbox").inputValue()).toBe("导购");
  await button("还原").tap();
  await page.getByRole("button", { name: "确定" }).tap();
  await expect.poll(address).toBe(home);
  expect(await salesman()).toMatchObject({ label: "业务员", labelRet: null, show: 1 });

  await page.route("**/api/fields_m/getCfg", (route) => route.fulfill({ json: { state: "error", info: "稍后再试" } }));
  await open("/pagesBase/fields/cfg?module=sale");
  await told("稍后再试");
  expect(await button("保存").isDisabled()).toBe(true);
});

test("a letterhead is handed back as soon as it is saved, also to who has left before", async () => {
  await open("/pagesBase/merchant/rise");
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).not.toBe("");
  await top().getByPlaceholder("请输入地址").fill("滨江路20号");
  await save();
  await expect.poll(address).toBe(home);
  expect(await handed("merchantRiseSaved")).toBe("true");
  expect((await ask("/merchant/getRiseInfo")).info).toMatchObject({ add: "滨江路20号" });

  await page.evaluate(() => sessionStorage.removeItem("handed:merchantRiseSaved"));
  const letGo = await holdBack("merchant/saveRise");
  await open("/pagesBase/merchant/rise");
  await expect.poll(() => top().getByPlaceholder("请输入名称").inputValue()).not.toBe("");
  await save();
  await page.goBack();
  await page.getByText("内容可能已保存").waitFor();
  await answer("确定");
  await expect.poll(address).toBe(home);
  letGo();
  await expect.poll(() => handed("merchantRiseSaved")).toBe("true");
  expect(await address()).toBe(home);
});

test("who goes back during a save leaves once it is saved, also where the form stays open for the next one", async () => {
  await open("/pagesSale/customer/lists");
  await button("新增").tap();
  await top().getByPlaceholder("请输入名称").fill("临江小铺");
  const letGo = await holdBack("customer/save");
  await button("保存并继续新增").tap();
  await page.goBack();
  expect(await address()).toBe("/pagesSale/customer/customer");
  letGo();
  await expect.poll(address).toBe("/pagesSale/customer/lists");
  expect(sent("/customer/save")).toHaveLength(1);
});
