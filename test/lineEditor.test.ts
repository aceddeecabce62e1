/*
 * Tests the editor of a single bill line: how its figures, units, serial numbers, batches and
 * warehouse depend on each other, and what it gives back. Most tests build a line from a real
 * goods, hand it to the editor with the settings they need, work on its fields and read the line
 * that is handed back on confirming. Replies are held or slowed where the user may be faster than
 * the server. The last test goes through the bill itself, to see where edited and copied lines end
 * up.
 */
import { fileURLToPath } from "node:url";
import { beforeAll, expect, test } from "vitest";
import { markPreset } from "../app/trait/logic/form/preset";
import type { BillLine } from "../contract/bills";
import { field, slow, type } from "./billWords";
import { choosePhoto } from "./browser";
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
  store,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));

usePhone({ user: "demo" });

let warehouses: { id: number; name: string }[];
beforeAll(() => {
  // Sorted by id, so the first is the one that lineOf puts on a line, and the second serves as the
  // other warehouse.
  warehouses = shop.db.all("SELECT id, name FROM warehouse ORDER BY id");
});

const value = (caption: string) => field(caption).inputValue();
const values = (...captions: string[]) => Promise.all(captions.map(value));

/**
 * Builds a line for the first goods that the search finds: one piece at its selling price, without
 * discount. The given fields are laid over it last, and nothing is calculated again. With { nums:
 * 3 } the total therefore stays that of one piece until the editor works it out or the test passes
 * its own.
 */
async function lineOf(name: string, fields: Partial<BillLine> = {}) {
  const { info } = await ask("/goods/lists", { keyword: name, getType: "choose", chooseType: 4, page: 1, limit: 1 });
  const [{ id, sell, img, ...goods }] = info as [Record<string, string>];
  const [{ id: warehouse, name: warehouseDis }] = warehouses as [(typeof warehouses)[0]];
  const price = { price: sell, discount: 100, discountprice: sell, nums: 1, total: sell };
  return {
    ...goods,
    uuid: "a",
    goods: id,
    attr: -1,
    warehouse,
    warehouseDis,
    batch: "",
    serial: "",
    data: "",
    ...price,
    ...fields,
  } as unknown as BillLine;
}
/**
 * Settings and line are stored before the editor opens, because it is to start with them. The
 * given settings are merged into those the phone already has, and whatever remains in the options
 * becomes the query of the page, replacing the defaults for a sale.
 */
async function edit(line: BillLine, { sysCfg = {}, ...query }: { sysCfg?: object } & Record<string, unknown> = {}) {
  const settings = await page.evaluate(() => JSON.parse(localStorage.getItem("sysCfg")!) as object);
  await store({ sysCfg: { ...settings, ...sysCfg } });
  await hand({ cartEditData: line });
  const opening = { chooseModule: "xs", needChooseWare: "1", type: "edit", saleType: "", module: "sale", ...query };
  await open(`/pagesMain/goods/cartEdit?${new URLSearchParams(opening)}`);
}
async function confirmed(key = "cartEditDataRet") {
  await top().locator(".nav-bar").getByText("确定").tap();
  // The editor hands its line over on the way back, so the address is awaited before the result is
  // read.
  await expect.poll(address).toBe("/pages/index/index");
  return handed(key);
}

test("figures follow one another as they are typed, with their tax", async () => {
  const line = await lineOf("棉语儿童方巾", { nums: 3, discount: 90 });
  await edit(line, { sysCfg: { isCanSaleTax: "1" } });
  const figures = () => values("单价", "折扣率", "折后单价", "总价", "税金", "价税合计");
  // 20 at 90 % is 18, and three pieces make 54. The tax is 13 % of that, 7.02, and together they
  // are 61.02.
  await type("单价", "20");
  expect(await figures()).toEqual(["20", "90", "18", "54", "7.02", "61.02"]);
  // The price with tax leads back to the one without: 11.3 / 1.13 = 10, from which the rest
  // follows as before.
  await type("含税单价", "11.3");
  expect(await figures()).toEqual(["10", "90", "9", "27", "3.51", "30.51"]);
  // Entering and leaving a field without typing must change nothing. Otherwise rounding could
  // shift the figures a little with each touch.
  for (const touched of ["折后单价", "总价", "含税单价"]) {
    await field(touched).tap();
    await field(touched).blur();
  }
  expect(await figures()).toEqual(["10", "90", "9", "27", "3.51", "30.51"]);
  // A typed total is kept as it is: 10 / 3 is rounded to 3.33 and the discount goes back to 100,
  // but the total stays 10 and does not become 9.99.
  await type("总价", "10");
  await expect.poll(figures).toEqual(["3.33", "100", "3.33", "10", "1.3", "11.3"]);
  await page.goBack();
  await answer("取消");
  expect(await confirmed()).toMatchObject({ uuid: "a", price: 3.33, discount: 100, total: 10, tax_total: 11.3 });
});

test("an amount below zero counts when it is left, where quantities may be negative", async () => {
  await edit(await lineOf("棉语儿童方巾", { nums: 2 }), { sysCfg: { isCanNumsF: "1" } });
  await field("总价").tap();
  await page.keyboard.type("-50");
  // While the amount is being typed the other fields rest, since "-5" on the way to "-50" is not
  // meant yet.
  expect(await values("数量", "单价")).toEqual(["2", "9.2"]);
  // On leaving, the sign goes to the quantity and the price stays positive: -50 over 2 pieces is
  // -2 at 25.
  expect(await confirmed()).toMatchObject({ nums: -2, price: 25, total: -50 });
});

test("a new unit has its own price; a gift costs nothing until it is none any more", async () => {
  await edit(await lineOf("云柔原木抽纸", { nums: 2 }));
  // 2 of the unit are half a box, so a box holds 4. Waiting for this figure also makes sure that
  // the units have arrived.
  await expect.poll(() => value("辅数量")).toBe("0.5");
  await top().getByRole("switch").tap();
  expect(await field("单价").isEditable()).toBe(false);
  await field("单位").tap();
  await page.locator(".van-action-sheet__item", { hasText: "箱" }).tap();
  // The quantity stays 2 when the unit changes, now meaning 2 boxes. As a gift the line costs
  // nothing in the new unit either.
  await expect.poll(() => values("单位", "单价", "总价", "辅数量")).toEqual(["箱", "0", "0", "2"]);
  await top().getByRole("switch").tap();
  // With the gift taken back the price is that of a box, 131.2, and not the 32.8 of the unit
  // before.
  await expect.poll(() => value("单价")).toBe("131.2");
  await tap("价格参考");
  await page.locator(".reference-rows button", { hasText: "零售价" }).tap();
  const line = await confirmed();
  expect(line).toMatchObject({ unitName: "箱", zp: false, nums: 2, nums_f: 2 });
  // The reference price replaces the one of the box: 2 × 159.6 = 319.2. The price is converted
  // first because it may be text.
  expect([Number(line!.price), line!.total]).toEqual([159.6, 319.2]);
});

test("a new unit comes with its own price however late, and not at all without one", async () => {
  await edit(await lineOf("云柔原木抽纸"));
  const unit = await value("单位");
  const takeBoxes = async () => {
    await field("单位").tap();
    await page.locator(".van-action-sheet__item", { hasText: "箱" }).tap();
  };
  // The line is confirmed while the price of the box is still open, and then the request fails.
  // Unit and price must go back together, or a box would be sold at the price of a single pack.
  const lose = await holdBack("goods/getReference", "abort");
  await takeBoxes();
  await tap("完成");
  lose();
  await told("单位没有切换");
  expect(await values("单位", "单价")).toEqual([unit, "32.8"]);

  // This time the reply only takes long. Confirming has to wait for it and hand back the box with
  // its own price.
  await slow(3000, "goods/getReference");
  await takeBoxes();
  const line = await confirmed();
  expect([line!.unitName, Number(line!.price)]).toEqual(["箱", 131.2]);
});

test("a unit that is put right before its price has come is asked about once", async () => {
  const scanned = await lineOf("云柔原木抽纸");
  markPreset(scanned, "/xs");
  await edit(scanned);
  const unit = await value("单位");
  const take = async (name: string) => {
    await field("单位").tap();
    await page.locator(".van-action-sheet__item", { hasText: name }).tap();
    await expect.poll(() => value("单位")).toBe(name);
  };
  const answerNow = await holdBack("goods/getReference");
  // Of Playwright's routes the one added last is asked first, so the second hold catches the first
  // request, which is the one for the box.
  const answerForBox = await holdBack("goods/getReference");
  await take("箱");
  await take(unit);
  // Both requests must be under way before a reply is released, or the replies could not overtake
  // each other.
  await expect.poll(() => sent("/goods/getReference").length).toBe(2);
  const answered = page.waitForResponse("**/goods/getReference");
  answerForBox();
  await (await answered).finished();
  answerNow();
  // The price of the box came when the unit was already put right. The line must wait for the
  // reply that belongs to its present unit, and end at 32.8.
  const line = await confirmed();
  expect([line!.unitName, Number(line!.price)]).toEqual([unit, 32.8]);
  expect(sent("/goods/getReference")).toHaveLength(2);
});

test("a line that came as a gift is sold at the price of its goods, and stays a gift without one", async () => {
  // The line carries no price of its own, so one can only come from the server once the gift is
  // switched off.
  await edit(await lineOf("云柔原木抽纸", { zp: "1", price: 0, discountprice: 0, total: 0 }));
  const lose = await holdBack("goods/getReference", "abort");
  await top().getByRole("switch").tap();
  await tap("完成");
  lose();
  await told("仍为赠品");
  // Without a price the switch goes back by itself, so that nothing is sold for 0 by mistake.
  expect(await top().getByRole("switch").isChecked()).toBe(true);

  await slow(3000, "goods/getReference");
  await top().getByRole("switch").tap();
  const line = await confirmed();
  expect([line!.zp, Number(line!.price), Number(line!.total)]).toEqual([false, 32.8, 32.8]);
});

test("units that arrive after the line was confirmed open nothing over the bill", async () => {
  await edit(await lineOf("云柔原木抽纸"));
  const letGo = await holdBack("goods/getMultiInfo");
  await field("单位").tap();
  // The list of units is still awaited when the editor closes. Its reply must not open a sheet
  // over the screen that follows.
  await confirmed();
  letGo();
  await quiet();
  expect(await page.locator(".van-action-sheet").count()).toBe(0);
});

test("a line without quantity leaves the bill or gets one piece; a copy that is deleted leaves no trace", async () => {
  const line = await lineOf("云柔原木抽纸", { nums: 0, total: 0 });
  await edit(line);
  await tap("完成");
  await page.getByText("确定要删除该商品吗？").waitFor();
  await answer("取消");
  // Declining to delete gives the line one piece again, and its total is worked out from the
  // price: 1 × 32.8.
  await expect.poll(() => values("数量", "总价")).toEqual(["1", "32.8"]);
  await tap("删除");
  await answer("确定");
  await expect.poll(address).toBe("/pages/index/index");
  expect(await handed("cartDel")).toMatchObject({ uuid: "a" });

  // The deletion handed over above would still be there and be taken for one made by the copy.
  await page.evaluate(() => sessionStorage.removeItem("handed:cartDel"));
  await edit(line, { type: "copy" });
  await tap("删除");
  await answer("确定");
  await expect.poll(address).toBe("/pages/index/index");
  // A copy is not on the bill yet, so deleting it must report neither a line to remove nor one to
  // add.
  expect([await handed("cartDel"), await handed("cartCopyDataRet")]).toEqual([null, null]);
});

test("refused serial numbers lead to their picker once; another warehouse takes them off the line", async () => {
  const serials = shop.db.all<{ code: string }>(
    "SELECT DISTINCT code FROM book_serial WHERE code LIKE 'XQL08%' LIMIT 2",
  );
  const [first, second] = serials.map(({ code }) => code) as [string, string];
  const line = await lineOf("星桥LED护眼台灯", { nums: 2, total: 132, serial: `${first},${second}` });
  // Names the first number as refused. This sends the editor straight on to the picker, where the
  // row shows its state.
  await hand({ serialStatusFail: [first] });
  // The editor leaves its page while it is still being opened, which can make the opening fail.
  // The address awaited next is the real check.
  await edit(line).catch(() => {}); // it goes straight on
  await expect.poll(address).toBe("/pagesMain/goods/snChoose");
  await top().locator(".serial-row", { hasText: first }).getByText("状态不正确").waitFor();
  // The tap takes the refused number out of the choice, leaving one of two: quantity 1 and half of
  // 132, 66.
  await top().locator(".serial-row", { hasText: first }).tap();
  await tap("确定");
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await expect.poll(() => values("数量", "总价")).toEqual(["1", "66"]);

  await field("仓库").tap();
  await top().locator(".record", { hasText: warehouses[1]!.name }).tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  // Serial numbers belong to the warehouse they lie in. Changing it empties them, and the quantity
  // that followed from them drops to 0.
  await expect.poll(() => values("仓库", "数量")).toEqual([warehouses[1]!.name, "0"]);
  await field("数量").fill("1");
  expect(await confirmed()).toMatchObject({ warehouse: warehouses[1]!.id, serial: "", nums: 1 });
});

test("goods that arrive bring new numbers, batches and dates, and keep them in another warehouse", async () => {
  await edit(await lineOf("洁净酒精消毒湿巾", { product_time_str: "2026-01-02" }), { chooseModule: "jh", module: "" });
  const scan = async () => {
    await choosePhoto(page, ean, () => top().getByLabel("扫描序列号").tap());
    await answer("确定");
  };
  await scan();
  // The same picture is read twice. The second reading is refused, so the line ends with one
  // number and 1 piece.
  await scan();
  await told("序列号已存在请勿重复添加");
  await field("批次").fill("B7");
  await field("生产日期").tap();
  // The third column holds the days, so only the last part of 2026-01-02 changes.
  await top().locator(".van-picker-column").nth(2).getByText("03").tap();
  await top().locator(".van-picker__confirm").tap();
  await field("仓库").tap();
  await top().locator(".record", { hasText: warehouses[1]!.name }).tap();
  // For a purchase the numbers are new and not yet in any warehouse, so unlike in a sale they stay
  // when it changes.
  await expect.poll(() => value("仓库")).toBe(warehouses[1]!.name);
  expect(await confirmed()).toMatchObject({
    serial: "6901234567892",
    nums: 1,
    batch: "B7",
    product_time_str: "2026-01-03",
  });
});

test("a batch is picked from the stock, and the stock shown is its own", async () => {
  await edit(await lineOf("洁净酒精消毒湿巾"));
  await field("批次").tap();
  await answer("确定");
  const picked = top().locator(".record").first();
  // Both texts are read before the tap, because the picker is left with it.
  const [batch, nums] = await Promise.all([
    picked.locator("h2").textContent(),
    picked.getByText("数量：").textContent(),
  ]);
  await picked.tap();
  // The quantity told for the batch must come back word for word as the stock in the editor, and
  // not the stock of all batches.
  await top().getByText(nums!.replace("数量", "库存"), { exact: true }).waitFor();
  await field("数量").fill("2");
  expect(await confirmed()).toMatchObject({ batch, nums: 2, product_time_str: expect.stringMatching(/^\d{4}-/) });
});

test("each kind of bill shows what its lines have", async () => {
  const line = await lineOf("洁净酒精消毒湿巾");
  const captions = ["序列号", "单价", "折扣率", "总价", "赠品", "批次", "生产日期"];
  // Lists by module code the captions that the editor must leave out. An empty list means that all
  // of them are shown.
  const missing = {
    xs: [],
    ls: [],
    xsyd: ["序列号", "生产日期"],
    xsth: [],
    jh: [],
    jhyd: ["序列号", "生产日期"],
    jhth: [],
    qtrk: ["折扣率", "赠品"],
    qtck: ["折扣率", "赠品"],
    db: ["单价", "折扣率", "总价", "赠品"],
  };
  // The same goods is used for every code, so a difference can only come from the kind of bill.
  for (const [code, hidden] of Object.entries<string[]>(missing)) {
    await edit(line, { chooseModule: code, module: "" });
    const shown = async () => {
      const labels = await top().locator(".van-field__label").allTextContents();
      return captions.filter((caption) => labels.some((label) => label.trim().startsWith(caption)));
    };
    // Both sides are filtered from captions and so keep its order. The comparison therefore checks
    // which fields are there, not how they are arranged.
    await expect.poll(shown).toEqual(captions.filter((caption) => !hidden.includes(caption)));
    await page.goBack();
    await expect.poll(address).toBe("/pages/index/index");
  }
});

test("a bill gets its edited line back in place, and a copy behind the line it was made from", async () => {
  // The second line needs its own uuid, since lineOf gives "a" to each and the bill has to tell
  // the two apart.
  const lines = await Promise.all([lineOf("棉语儿童方巾"), lineOf("清风软抽面巾纸", { uuid: "b" })]);
  await hand({ goodsChooseRet: lines });
  await open("/pagesSale/sale/sale");
  const rows = async () => {
    const [names, nums] = await Promise.all(
      [".cart-text h3", ".cart-nums"].map((part) => top().locator(part).allTextContents()),
    );
    // Shortens a row to a name and its count, such as "方巾×1", so that order and quantity can be
    // compared at once.
    return names!.map((name, index) => `${name.includes("方巾") ? "方巾" : "面巾纸"}${nums![index]}`);
  };
  await expect.poll(rows).toEqual(["方巾×1", "面巾纸×1"]);
  await top().locator(".cart-text").last().tap();
  await field("数量").fill("5");
  await tap("完成");
  await expect.poll(rows).toEqual(["方巾×1", "面巾纸×5"]);
  // The first line is copied although it is not the last. So the result shows whether the copy
  // goes right behind its original or to the end of the bill.
  await top().getByLabel("更多").first().tap();
  await page.locator(".van-action-sheet").getByText("复制").tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  await field("数量").fill("3");
  await tap("完成");
  await expect.poll(rows).toEqual(["方巾×1", "方巾×3", "面巾纸×5"]);
});
