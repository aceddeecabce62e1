/*
 * Plays the goods editor in a browser as a person would: through its units, attributes, prices and
 * opening stock, and back to the list. The helpers at the top find buttons and fields on the
 * current screen, while ask, find and totals read the server directly to see what a save has
 * stored. Screens change with some delay, so at and expect.poll wait for the address or value
 * before the next step relies on it. Requests counted by sent show whether the list was asked for
 * again.
 */
import { expect, test } from "vitest";
import { doubleTap } from "./browser";
import { address, answer, ask, holdBack, meet, open, page, sent, takePhone, told, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const editor = "/pagesMain/goods/goods";
const list = "/pagesMain/goods/lists";
/**
 * Exact, since 保存 is also the beginning of 保存并继续新增.
 */
const button = (name: string) => top().getByRole("button", { name, exact: true });
const field = (placeholder: string, at = 0) => top().getByPlaceholder(placeholder, { exact: true }).nth(at);
/** An emptied field shows its old value in place of its hint. */
const captioned = (caption: string, nth = 0) =>
  top().locator(".van-field", { hasText: caption }).nth(nth).locator("input");
const confirm = () => button("确定").tap();
const save = () => top().locator(".screen-foot").getByRole("button", { name: "保存", exact: true }).tap();
/**
 * hasText matches parts of a text, so a short name also finds a row whose longer name contains it.
 */
const row = (name: string) => top().locator(".load-row", { hasText: name });
const at = (screen: string) => expect.poll(address).toBe(`/pagesMain/goods/${screen}`);
/**
 * Sums over the whole stock, which holds other goods too, so tests compare the difference before
 * and after.
 */
const totals = async () => (await ask("/room/getTotal")).info as Record<string, string>;
type Found = Record<string, string | number> & { id: number };
/**
 * The first hit, or undefined if nothing is found, in spite of the "!". Callers that poll for a
 * new goods therefore use "?.".
 */
const find = async (keyword: string) =>
  ((await ask("/goods/lists", { getType: "choose", keyword, page: 1, limit: 30 })).info as Found[])[0]!;

async function pickUnit(name: string) {
  await expect.poll(address).toBe("/pagesBase/unit/lists");
  await top().locator("article", { hasText: name }).first().tap();
}

test("a drink by the bottle and by the box: entered once, found by its initials, scanned with the price of the box", async () => {
  const before = await totals();
  await open(list);
  await button("新增").tap();
  await at("goods");
  // Nothing is entered yet, so the save must be refused with a message and the form stay open.
  await save();
  await told("请输入名称");
  await field("请输入名称").fill("山泉苏打水");
  await button("多单位").tap();
  await at("unitCfg");
  await top().getByRole("switch").tap();
  await field("请选择").tap();
  await pickUnit("瓶");
  await button("添加更多单位").tap();
  await field("请选择", 1).tap();
  await pickUnit("箱");
  // One box is 15 bottles; the prices and the cost below are in bottles.
  await field("换算倍数,如1箱=12瓶,请填写12瓶").fill("15");
  await confirm();

  await captioned("进货价").fill("2.5");
  await captioned("批发价").fill("4");
  // The price of the box follows from the bottle: 4 × 15 = 60.
  await expect.poll(() => captioned("批发价", 1).inputValue()).toBe("60");
  await captioned("批发价", 1).fill("55");
  // Entering and leaving the bottle's price without a change must not work out the box again and
  // overwrite 55.
  await captioned("批发价").tap();
  await captioned("零售价").tap();
  expect(await captioned("批发价", 1).inputValue()).toBe("55");
  await field("请输入条形码").fill("6900000000015");
  await button("自动").nth(1).tap();
  // Six digits and then 001.
  await expect.poll(() => field("请输入条码").inputValue()).toMatch(/^\d{6}001$/);
  const code = await field("请输入条码").inputValue();

  await field("启用软件前已有库存").tap();
  await at("stockCfg");
  await captioned("期初库存").fill("10");
  await captioned("期初成本价").fill("");
  // Typed key by key into the emptied field: if the purchase price came back at once, the 3 would
  // be joined to it.
  await captioned("期初成本价").pressSequentially("3");
  expect(await captioned("期初成本价").inputValue()).toBe("3");
  await captioned("期初成本价").fill("");
  // Leaving the emptied field is what brings back the purchase price, 2.5.
  await captioned("期初库存").tap();
  await expect.poll(() => captioned("期初成本价").inputValue()).toBe("2.5");
  await confirm();
  await at("goods");
  await save();
  await at("lists");

  await row("山泉苏打水").waitFor();
  // The initials of shan quan su da shui.
  const { id } = await find("sqsds");
  expect((await ask("/goods/getByCode", { type: 4, code })).info).toMatchObject({ price: "55", unitName: "箱" });
  const after = await totals();
  // 10 bottles at 2.5 add 25. The sums are floating-point numbers, so they are compared as close.
  expect(Number(after.stockMoney) - Number(before.stockMoney)).toBeCloseTo(25);

  const lists = sent("/goods/lists").length;
  await row("山泉苏打水").getByRole("button", { name: "编辑" }).tap();
  await expect.poll(() => field("启用软件前已有库存").inputValue()).toBe("10");
  await field("请输入名称").fill("山泉苏打水原味");
  await save();
  await row("山泉苏打水原味").waitFor();
  // The renamed row was put into the list without asking the server for the list again.
  expect(sent("/goods/lists")).toHaveLength(lists);
  // The longer name still contains the initials, and the same id shows that the edit made no
  // second goods.
  expect((await find("sqsds")).id).toBe(id);
});

test("pieces that were entered before the purchase price take it as their cost once it is there", async () => {
  await open(editor);
  await field("启用软件前已有库存").tap();
  await captioned("期初库存").fill("3");
  await confirm();
  // Pieces without a cost bring up a question, which has to be confirmed before the editor
  // returns.
  await answer("确定");
  await at("goods");
  await captioned("进货价").fill("0.333");
  await field("启用软件前已有库存").tap();
  await expect.poll(() => captioned("期初成本价").inputValue()).toBe("0.333");
  // 3 × 0.333 is 0.999, which is shown as 0.99 and not rounded up to 1.
  expect(await field("根据库存及成本价自动生成").inputValue()).toBe("0.99");
  await confirm();

  // It was a slip: the stock is worth what the goods really costs.
  await captioned("进货价").fill("2.5");
  await field("请输入名称").fill("错价豆浆");
  await save();
  await expect.poll(() => sent("/goods/save").length).toBe(1);
  // The cost followed the corrected price: 3 × 2.5 = 7.5. Pieces and price travel as text, the
  // total as a number.
  expect(JSON.parse(sent("/goods/save")[0]!.start_stock!)).toContainEqual(
    expect.objectContaining({ nums: "3", price: "2.5", total: 7.5 }),
  );
});

test("colours and sizes with their own prices and stock; a reload on the way loses nothing", async () => {
  const before = await totals();
  await open(editor);
  await field("请输入名称").fill("轻便帆布鞋");
  await field("请选择辅助属性").tap();
  // Two sizes and two colours make four items.
  for (const value of ["35", "36", "雾霾蓝", "奶油白"]) await button(value).tap();
  await confirm();
  await top().getByText("4个单品").waitFor();
  await page.reload();
  await at("goods");
  await expect.poll(() => field("请输入名称").inputValue()).toBe("轻便帆布鞋");

  await top().getByRole("switch", { name: "单品不同定价" }).tap();
  await field("请设置进货价").tap();
  await at("priceCfg");
  await button("批量设置").tap();
  await page.locator(".van-dialog input").fill("30");
  await answer("确定");
  // All four stand at 30; the last one is now 40, which gives the range read below.
  await field("请输入", 3).fill("40");
  await button("返回").tap();
  await expect.poll(() => field("请设置进货价").inputValue()).toBe("30 ~ 40");

  await field("启用软件前已有库存").tap();
  await at("stockCfg");
  // Reloaded one screen deeper than before, so both the stock screen and the editor below it have
  // to come back from the phone.
  await page.reload();
  await field("请设置期初库存").tap();
  await at("stockNumsCfg");
  for (const item of [0, 3]) await field("请输入", item).fill("2");
  await confirm();
  // No cost was entered, so the items take their purchase prices as cost.
  await expect.poll(() => field("请设置期初成本价").inputValue()).toBe("30 ~ 40");
  await confirm();
  await at("goods");
  expect(await field("请输入名称").inputValue()).toBe("轻便帆布鞋");
  await save();
  await expect.poll(() => sent("/goods/save").length).toBe(1);
  await expect.poll(async () => (await find("轻便帆布鞋")).stock).toBe("4");
  // Two pieces at 30 and two at 40: 60 + 80 = 140.
  expect(Number((await totals()).stockMoney) - Number(before.stockMoney)).toBeCloseTo(140);

  await open(`${editor}?id=${(await find("轻便帆布鞋")).id}`);
  await expect.poll(() => field("启用软件前已有库存").inputValue()).toBe("4");
  await field("启用软件前已有库存").tap();
  await at("stockCfg");
  await field("请设置期初库存").tap();
  await at("stockNumsCfg");
  // The first item goes from 2 to 5 and the last keeps 2, so 7 are expected.
  await field("请输入", 0).fill("5");
  await confirm();
  await at("stockCfg");
  // The stock screen is left without its own 确定; the pieces were already confirmed on the screen
  // above it.
  await page.goBack();
  await at("goods");
  await expect.poll(() => field("启用软件前已有库存").inputValue()).toBe("7");
  await save();
  await expect.poll(async () => (await find("轻便帆布鞋")).stock).toBe("7");
});

test("pieces confirmed by item are stored with a new goods, though the stock screen is left by the phone's own Back", async () => {
  await open(editor);
  await field("请输入名称").fill("彩色雨靴");
  await field("请选择辅助属性").tap();
  for (const value of ["雾霾蓝", "奶油白"]) await button(value).tap();
  await confirm();
  await field("启用软件前已有库存").tap();
  await field("请设置期初库存").tap();
  await at("stockNumsCfg");
  for (const [item, pieces] of ["3", "4"].entries()) await field("请输入", item).fill(pieces);
  await confirm();
  await at("stockCfg");
  await page.goBack();
  await at("goods");
  await expect.poll(() => field("启用软件前已有库存").inputValue()).toBe("7");
  await save();
  await expect.poll(async () => (await find("彩色雨靴"))?.stock).toBe("7");
});

test("the next goods keeps for as many months as were typed, not days", async () => {
  await ask("/sys_cfg/save", { enable_quality: "1" });
  await open(editor);
  // Chosen once, before the loop, so the second goods has to take the month over from the first.
  await button("天").tap();
  await page.getByText("月", { exact: true }).tap();
  for (const name of ["桃子罐头", "梨罐头"]) {
    await field("请输入名称").fill(name);
    await captioned("保质期天数").fill("6");
    await button("保存并继续新增").tap();
    // The emptied name tells that the save went through. Typing earlier would put the next name
    // into the old form.
    await expect.poll(() => field("请输入名称").inputValue()).toBe("");
    const { info } = await ask("/goods/getInfo", { id: (await find(name)).id });
    expect(info).toMatchObject({ quality_day: 6, quality_type: "month" });
  }
});

test("a copy takes everything along and is refused until its barcode is another one; clerk never loses a hidden price", async () => {
  const { id } = await find("云柔原木抽纸");
  await takePhone("clerk");
  await open(`${editor}?id=${id}&isCopy=1`);
  await expect.poll(() => field("请输入名称").inputValue()).toBe("云柔原木抽纸");
  expect(await captioned("进货价").count()).toBe(0);
  await save();
  // The barcode was copied along with the rest and still belongs to the first goods.
  await told("已被使用");
  // The first round fills the barcode of the goods, the second that of its further unit.
  for (const [number, code] of ["7000001", "7000002"].entries()) {
    await field(number ? "请输入条码" : "请输入条形码").fill(code);
  }
  await field("请输入规格型号").fill("另一种");
  await save();
  // The clerk's form has no purchase price, yet the copy must have that of the goods it came from.
  await expect.poll(async () => (await find("7000001"))?.buy).toBe("26.5");
  expect((await find("7000001")).id).not.toBe(id);
});

test("the list stops, starts, deletes and numbers; a goods added from the chooser of a sale is there to be sold", async () => {
  for (const name of ["旧款雨伞", "错录雨伞"]) await ask("/goods/save", { id: "", name, attr: "[]", buy: 1 });
  await open(list);
  const act = (name: string, goods = "旧款雨伞") => row(goods).getByRole("button", { name, exact: true }).tap();
  const lists = sent("/goods/lists").length;
  await act("停用");
  await answer("确定");
  await row("旧款雨伞").waitFor({ state: "detached" });
  await act("更多", "错录雨伞");
  await page.getByText("删除", { exact: true }).tap();
  await answer("确定");
  await row("错录雨伞").waitFor({ state: "detached" });
  // The deleted goods is gone from the server too, not just from the screen.
  expect(await find("错录雨伞")).toBeUndefined();
  // Both rows went away without the list being loaded again.
  expect(sent("/goods/lists")).toHaveLength(lists);
  // The stopped goods still exists and is found when stopped ones are asked for.
  expect((await ask("/goods/lists", { name: "旧款雨伞", productstate: 1, getType: "lists" })).info).toHaveLength(1);

  await top().getByText("批量操作").tap();
  await page.getByText("生成条形码", { exact: true }).tap();
  await page.locator(".headed-sheet").getByPlaceholder("请输入条码位数").fill("9");
  await page.locator(".headed-sheet .screen-foot button").tap();
  await answer("确定");
  await expect.poll(() => sent("/goods/batchCode")).toMatchObject([{ len: "9", isKeep: "1" }]);
  await page.locator(".headed-sheet").waitFor({ state: "hidden" });

  await open(`${list}?pageType=choose&chooseModule=xs&saleType=xs`);
  await button("新增").tap();
  for (const name of ["折叠雨伞", "长柄雨伞"]) {
    await field("请输入名称").fill(name);
    await captioned("批发价").fill("19");
    await button("保存并继续新增").tap();
    await expect.poll(() => field("请输入名称").inputValue()).toBe("");
    // A price left over from the goods before would be saved with the next one.
    expect(await captioned("批发价").inputValue()).toBe("");
  }
  await button("返回").tap();
  // Both goods were made while the chooser lay below the editor, and it has to show them on
  // return.
  await row("长柄雨伞").waitFor();
  await row("折叠雨伞").waitFor();
});

test("a goods that has not arrived cannot be saved; a lost reply and a double tap make one goods", async () => {
  // Stays in force for the rest of the test. The later form has no id and so no goods to fetch.
  await page.route("**/api/goods/getInfo", (route) => route.abort());
  await open(`${editor}?id=1`);
  await top().getByText("您的网络开小差了").waitFor();
  // Otherwise an empty form could be stored over goods 1.
  expect(await button("保存").isDisabled()).toBe(true);

  await open(list);
  await open(editor);
  await field("请输入名称").fill("只有一个");
  // Set before the double tap, so the second tap comes while the first save is still without a
  // reply.
  const loseFirst = await holdBack("goods/save", "lose");
  await doubleTap(top().locator(".screen-foot").getByRole("button", { name: "保存", exact: true }));
  loseFirst();
  await told("您的网络开小差了");
  // Sent again after the lost reply; the server must recognise it, as only one goods of this name
  // may exist.
  await save();
  await at("lists");
  const named = (await ask("/goods/lists", { getType: "lists", name: "只有一个", page: 1, limit: 30 })).info;
  expect(named).toHaveLength(1);
});

test.each([
  ["attributeChoose", "attribute/treeLists", "颜色"],
  ["stockCfg", "Warehouse/all", "主仓库"],
])("%s says that its answer was lost, and asks again", async (screen, path, shown) => {
  await open(editor);
  // Set before the screen opens, so that it strikes the first request; the one after 重新加载 has to
  // get through.
  await meet(path, (route) => route.abort());
  await open(`/pagesMain/goods/${screen}`);
  await button("重新加载").tap();
  await top().getByText(shown).first().waitFor();
});
