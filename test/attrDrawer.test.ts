/*
 * Drives the drawer in which sizes, quantities, prices, batches and serial numbers of goods are
 * chosen. The helper choose opens the list of goods for one name and then its drawer; the locators
 * reach into that drawer or into the price sheet above it. After that, finish closes the drawer,
 * and handedBack returns to the sale page and reads the lines that it was given. The first test
 * goes through a whole sale instead and compares the posted rows with the stock. Settings, rights
 * and database rows have to be in place before choose, since the drawer is loaded there.
 */
import { fileURLToPath } from "node:url";
import type { Locator } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import type { BillLine, TabRow } from "../contract/bills";
import { trader } from "./bills";
import { readWheels, wheels } from "./billWords";
import { choosePhoto } from "./browser";
import { checkBooks } from "./invariants";
import {
  address,
  answer,
  ask,
  handed,
  holdBack,
  knowSettings,
  open,
  page,
  shop,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));

usePhone({ user: "demo" });

let warehouses: { id: number; name: string }[];
beforeAll(() => {
  // Ordered by id, so that warehouses[0] and warehouses[1] are the same two in each test.
  warehouses = shop.db.all("SELECT id, name FROM warehouse ORDER BY id");
});

const drawer = () => top().locator(".line-drawer:visible");
/**
 * Exact, since 大号 is also a part of 特大号 and would match two items.
 */
const item = (name: string) => drawer().locator(".item", { has: page.getByText(name, { exact: true }) });
const boxOf = (part: Locator) => part.getByLabel("数量").first();
const price = (name: string) => item(name).getByLabel("单价");
const sheet = () => top().locator(".van-popup:visible", { hasText: "取消" });
const total = () => drawer().locator(".sum-bar > div").innerText();

/**
 * The query wins over the defaults, so a test can start without a warehouse by passing empty
 * strings. The keyword and needChooseWare come after it and cannot be overridden.
 */
async function choose(name: string, { chooseModule = "xs", ...query }: Record<string, string> = {}) {
  const [{ id, name: warehouseDis }] = warehouses as [(typeof warehouses)[0]];
  const opening = { pageType: "choose", chooseModule, warehouse: String(id), warehouseDis, saleType: "xs", ...query };
  // The sale page has to lie beneath the list of goods, because handedBack waits to land on it.
  await open("/pages/nav/sale");
  await open(`/pagesMain/goods/lists?${new URLSearchParams({ ...opening, needChooseWare: "1", keyword: name })}`);
  await openGoods(name);
}
async function openGoods(name: string) {
  await top().locator(".goods-row", { hasText: name }).locator(".van-button").tap();
  await drawer().waitFor();
}
async function finish() {
  await drawer().getByText("完成").tap();
  // Without this wait, the next step could still find the drawer that is closing.
  await drawer().waitFor({ state: "hidden" });
}
/** Types over what stands in a field of the open sheet. */
async function type(place: string, text: string) {
  // Exact, because the placeholder 单价 is also contained in 折后单价.
  await sheet().getByPlaceholder(place, { exact: true }).tap();
  await page.keyboard.type(text);
}
async function handedBack() {
  await tap("下一步");
  await expect.poll(address).toBe("/pages/nav/sale");
  return (await handed("goodsChooseRet")) as BillLine[];
}
/**
 * Pass isAsked where the app wants the change confirmed, as when a sale with quantities leaves its
 * warehouse. Without it, the question would stay open and the list of warehouses would not come.
 */
async function toWarehouse({ name }: { name: string }, isAsked = false) {
  await drawer().getByPlaceholder("请选择").first().tap();
  if (isAsked) await answer("确定");
  await top().locator(".record", { hasText: name }).tap();
  await drawer().waitFor();
}

test("every kind of goods goes from the chooser to the saved bill, leaves the stock and comes back as it was", async () => {
  const search = async (name: string) => {
    await top().getByPlaceholder("名称、简拼、条形码、编号、规格、备注").fill(name);
    await page.keyboard.press("Enter");
    await openGoods(name);
  };
  await page.locator(".tab-bar").getByText("销售").tap();
  await top().getByRole("button", { name: "新增销售", exact: true }).tap();
  await tap("客户");
  await top().getByText("杭州丰足商贸有限公司").tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  await tap("选择商品");

  await search("防滑凉拖"); // one of a hundred
  await boxOf(item("36")).fill("1");
  // The 1 typed for size 36 has to outlast this change of colour: the bill ends up with two lines
  // in 双.
  await drawer().getByText("奶油白").tap();
  await item("40").getByLabel("增加").tap();
  await price("40").tap();
  await type("折扣率", "50");
  await sheet().getByText("确定").first().tap();
  await finish();
  await search("不锈钢保温杯"); // by the box
  await drawer().getByPlaceholder("请选择单位").tap();
  await page.locator(".van-action-sheet__item", { hasText: "箱" }).tap();
  // A box holds 24 pieces, so the bill says 0.5 箱 while the stock falls by 12.
  await boxOf(item("蓝色")).fill("0.5");
  await finish();
  await search("净衣洗衣液"); // its only item
  await drawer().getByLabel("增加").first().tap();
  await finish();
  await search("酒精消毒湿巾");
  await drawer().getByPlaceholder("请选择批次").tap();
  await answer("确定");
  await top().locator(".record").first().tap();
  await drawer().getByLabel("增加").first().tap();
  await finish();
  await search("护眼台灯");
  await drawer().getByText("选择序列号").tap();
  await top().locator(".serial-row").first().tap();
  await tap("确定");
  await finish();
  await tap("下一步");
  await expect.poll(address).toBe("/pagesSale/sale/sale");

  // Whitespace is folded, so that the cart and the saved bill are compared by their words alone.
  const lines = async () =>
    (await top().locator(".cart-line").allInnerTexts()).map((text) => text.replace(/\s+/g, " "));
  await expect.poll(async () => (await lines()).length).toBe(6);
  const shown = await lines();
  await tap("结算账户");
  await top().locator(".record").first().tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  // Amounts are stored in ten-thousandths. Dividing by 10000.0 keeps fractions, which SQLite cuts
  // off between two integers.
  const stock = () =>
    shop.db.all<{ place: string; nums: number }>(
      "SELECT goods || '/' || warehouse || '/' || attr || '/' || batch AS place, sum(amount) / 10000.0 AS nums FROM stock GROUP BY 1",
    );
  const before = new Map(stock().map(({ place, nums }) => [place, nums]));
  // The wait begins before the tap and is awaited after it; begun later, it could miss the
  // request.
  const saving = page.waitForRequest("**/api/sale/save");
  await tap("确认结算");
  const posted = JSON.parse(new URLSearchParams((await saving).postData()!).get("tab")!) as TabRow[];
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  // What left the stock comes out positive. A place without an earlier row counts from 0, and
  // places where nothing moved drop out.
  const moved = stock()
    .map(({ place, nums }) => (before.get(place) ?? 0) - nums)
    .filter(Boolean);
  expect(moved.toSorted((a, b) => a - b)).toEqual([1, 1, 1, 1, 1, 12]);
  expect(posted.map(({ nums, unitName, discount }) => [Number(nums), unitName, discount])).toEqual([
    [1, "双", 1],
    [1, "双", 0.5],
    [0.5, "箱", 1],
    [1, "瓶", 1],
    [1, "包", 1],
    [1, "台", 1],
  ]);
  await tap("查看单据详情");
  await expect.poll(address).toBe("/pagesSale/sale/sale");
  // Opened again from the database, the bill must read as the cart did before saving.
  await expect.poll(lines).toEqual(shown);
  await checkBooks(shop.db, ask);
});

test("another unit prices all lines anew, and the former one has what was typed for it; a late price keeps away from a typed one", async () => {
  // A promise runs its function at once, so release is set before the route needs it; the ! tells
  // TypeScript so.
  let release!: () => void;
  const released = new Promise<void>((done) => (release = done));
  await page.route("**/api/goods/getAllReference", async (route) => {
    await released;
    await route.continue();
  });
  await choose("不锈钢保温杯");
  // White is priced by hand while the answer is held back; when it comes, it may fill in blue
  // only.
  await price("白色").tap();
  await type("单价", "40");
  await sheet().getByText("确定").first().tap();
  await boxOf(item("白色")).fill("2");
  await boxOf(item("蓝色")).fill("1");
  release();
  await expect.poll(() => price("蓝色").innerText()).toBe("￥42.00");
  // White counts 2 × 40 as typed and blue 1 × 42 from the answer, which makes 122.
  expect(await total()).toContain("122");

  const pickUnit = async (at: number) => {
    await drawer().getByPlaceholder("请选择单位").tap();
    await page.locator(".van-action-sheet__item").nth(at).tap();
  };
  const prices = () => Promise.all([price("白色").innerText(), price("蓝色").innerText()]);
  const units = { piece: 0, box: 1 };
  // The typed 40 belongs to the single piece. A box costs 24 × 42 = 1008 in both colours, and the
  // way back to pieces brings 40 and 42 again.
  await pickUnit(units.box);
  await expect.poll(prices).toEqual(["￥1008.00", "￥1008.00"]);
  await pickUnit(units.piece);
  await expect.poll(prices).toEqual(["￥40.00", "￥42.00"]);
  await pickUnit(units.box);
  await expect.poll(prices).toEqual(["￥1008.00", "￥1008.00"]);
  await finish();
  // The drawer must remember the box when it is opened again, or its quantities would be taken for
  // pieces.
  await openGoods("不锈钢保温杯");
  expect(await drawer().getByPlaceholder("请选择单位").inputValue()).toBe("箱");
  await finish();
  const lines = await handedBack();
  expect(lines.map(({ attrStr, unitName, nums, total: sum }) => [attrStr, unitName, nums, sum])).toEqual([
    ["白色", "箱", 2, 2016],
    ["蓝色", "箱", 1, 1008],
  ]);
});

// With a quantity of 1, the total of the line equals its price. The typed 90 waits for a price
// that is not there yet: once 29.9 arrives, the sheet shows 29.9 × 0.9 = 26.91. Under jh the same
// goods have another price, 21.5.
test.each([
  { chooseModule: "xs", typed: "", discountprice: 29.9 },
  { chooseModule: "xs", typed: "90", discountprice: 26.91 },
  { chooseModule: "jh", typed: "", discountprice: 21.5 },
])(
  "a price that comes while its sheet is open is seen there, and counts: $chooseModule, '$typed' % typed",
  async ({ chooseModule, typed, discountprice }) => {
    const release = await holdBack("goods/getAllReference");
    await choose("带轮收纳箱", { chooseModule });
    await boxOf(item("大号")).fill("1");
    // The zero shows that the answer is still held back when the sheet opens.
    expect(await price("大号").innerText()).toBe("￥0.00");
    await price("大号").tap();
    if (typed) await type("折扣率", typed);
    release();
    const amount = sheet().getByPlaceholder("请输入金额");
    await expect.poll(async () => Number(await amount.inputValue())).toBe(discountprice);
    await sheet().getByText("确定").first().tap();
    await finish();
    const [line] = await handedBack();
    expect(Number(line!.total)).toBe(discountprice);
  },
);

test("prices for one and for all, an amount, a gift and back", async () => {
  await choose("带轮收纳箱");
  await expect.poll(() => price("大号").innerText()).toBe("￥29.90");
  await price("大号").tap();
  await type("请输入金额", "9.99");
  await sheet().getByText("确定").first().tap();
  // No quantity was typed: a price set on an item that has none gives it 1.
  expect([await boxOf(item("大号")).inputValue(), await price("大号").innerText()]).toEqual(["1", "￥9.99"]);
  await price("大号").tap();
  await type("折后单价", "3.33");
  await sheet().getByText("确定").first().tap();
  const gift = item("大号").getByRole("switch");
  await gift.tap();
  await price("大号").tap();
  await told("赠品不能修改单价");
  expect(await total()).toContain("0");
  await gift.tap();
  // No longer a gift, the item has its typed 3.33 again.
  expect(await price("大号").innerText()).toBe("￥3.33");
  await drawer().getByText("折后单价").tap();
  await type("单价", "20");
  await type("折扣率", "90");
  await sheet().getByText("确定").first().tap();
  // The sheet behind this heading counts for all four sizes: 20 × 0.9 = 18.
  expect(await drawer().getByLabel("单价").allInnerTexts()).toEqual(Array(4).fill("￥18.00"));
  await price("大号").tap();
  await type("单价", "40");
  await sheet().getByText("确定").first().tap();
  await drawer().getByText("折后单价").tap();
  await type("折扣率", "50"); // of the price that each has
  await sheet().getByText("确定").first().tap();
  // The 50 replaces the earlier 90 and is not taken on top of it: 20 × 0.5 = 10, not 18 × 0.5 = 9.
  // The third size had been set to 40 and ends at 20.
  expect(await drawer().getByLabel("单价").allInnerTexts()).toEqual(["￥10.00", "￥10.00", "￥20.00", "￥10.00"]);
});

test("prices are kept from whoever may not change them, and from whoever may not see them", async () => {
  await knowSettings({ isDisablePriceEdit: "1", isCanSaleTax: "1" });
  await choose("带轮收纳箱");
  await expect.poll(() => price("小号").innerText()).toBe("￥29.90");
  await drawer().getByText("折后单价").tap();
  expect(await sheet().getByPlaceholder("单价", { exact: true }).isEditable()).toBe(false);
  // Confirming the locked sheet must leave the prices as they were.
  await sheet().getByText("确定").first().tap();
  expect(await drawer().getByLabel("单价").allInnerTexts()).toEqual(Array(4).fill("￥29.90"));
  await item("小号").getByText("税率 13%").waitFor();

  // A name in rootList takes a right away: with sale_price in it, no price is shown. The list is
  // passed as an argument, because the function runs in the page and sees no variables of the
  // test.
  await page.evaluate(
    (rights) => {
      localStorage.setItem("userType", "2");
      localStorage.setItem("rootList", JSON.stringify(rights));
    },
    [{ name: "sale_price" }],
  );
  await choose("带轮收纳箱");
  // Counting does not wait, so a drawer that is still empty would pass for one without prices.
  // This text shows that the item is there.
  await item("小号").getByText("选择序列号").waitFor();
  expect(await drawer().locator(".money, .tax-tag").count()).toBe(0);
});

test("all quantities at once stop at 0; a drawer without quantity or warehouse is not done", async () => {
  // The expected stock is read from the database, so that the test does not depend on fixed
  // numbers.
  const stockIn = ({ id }: { id: number }) => {
    const { nums } = shop.db.get<{ nums: number }>(
      `SELECT sum(amount) / 10000 AS nums FROM stock JOIN goods_item ON goods_item.goods = stock.goods AND item = attr
       JOIN goods ON goods.id = stock.goods WHERE goods.name LIKE '%带轮收纳箱' AND goods_item.name = '小号' AND warehouse = ?`,
      id,
    )!;
    return `库存：${nums}个`;
  };
  await choose("带轮收纳箱", { warehouse: "", warehouseDis: "" });
  await drawer().locator(".held").tap();
  await told("请先选择仓库");
  await drawer().getByText("完成").tap();
  await told("请先设置属性数量");
  // Nothing is asked here, as there was no warehouse to leave.
  await toWarehouse(warehouses[0]!);
  await item("小号").getByText(stockIn(warehouses[0]!)).waitFor();
  await boxOf(item("小号")).fill("0.5");
  await boxOf(item("中号")).fill("3");
  await drawer().locator(".items-head").getByLabel("减少").tap();
  const nums = () =>
    drawer()
      .locator(".item")
      .getByLabel("数量")
      .evaluateAll((boxes) => boxes.map((box) => (box as HTMLInputElement).value));
  // One less for each size, but not below 0: 0.5 becomes 0, 3 becomes 2, and the untouched sizes
  // stay at 0.
  expect(await nums()).toEqual(["0", "2", "0", "0"]);

  await toWarehouse(warehouses[1]!, true); // nothing was picked from the stock of the first one
  expect(await nums()).toEqual(["0", "2", "0", "0"]);
  await item("小号").getByText(stockIn(warehouses[1]!)).waitFor();
});

test("goods that arrive bring their batches and numbers, and keep them in another warehouse", async () => {
  await choose("带轮收纳箱", { chooseModule: "jh" });
  await item("小号").getByPlaceholder("请输入批次").fill("B7");
  await boxOf(item("小号")).fill("2");
  // The barcode in the picture is taken as the serial number 6901234567892, which sets the
  // quantity to 1.
  await choosePhoto(page, ean, () => item("大号").getByLabel("扫描序列号").tap());
  await answer("确定");
  await expect.poll(() => boxOf(item("大号")).inputValue()).toBe("1");
  // Unlike a sale, a purchase changes its warehouse without a question, and what was typed goes
  // along.
  await toWarehouse(warehouses[1]!);
  await expect.poll(() => boxOf(item("小号")).inputValue()).toBe("2");
  await finish();
  const warehouse = warehouses[1]!.id;
  expect(await handedBack()).toMatchObject([
    { attrStr: "小号", batch: "B7", serial: "", nums: 2, warehouse },
    { attrStr: "大号", batch: "", serial: "6901234567892", nums: 1, warehouse },
  ]);
});

test("what is picked from the stock belongs to the item that asked for it", async () => {
  const { goods, attr, unit } = shop.db.get<{ goods: number; attr: string; unit: number }>(
    `SELECT goods, item AS attr, unit FROM goods_item JOIN goods ON goods.id = goods
     WHERE goods.name LIKE '%带轮收纳箱' AND goods_item.name = '特大号'`,
  )!;
  const [{ id: warehouse }] = warehouses as [(typeof warehouses)[0]];
  const { post, audit } = trader(shop.db, ask);
  // Two serial numbers for two pieces. The purchase is posted and audited before the drawer opens,
  // so that T2 is there to be picked.
  const arrived = { goods, attr, unit, warehouse, nums: 2, price: 20, serial: "T1,T2" };
  const { id } = await post("purchase", [arrived]);
  await audit("purchase", id, "z");

  await choose("带轮收纳箱");
  await item("特大号").getByText("选择序列号").tap();
  await top().locator(".serial-row", { hasText: "T2" }).tap();
  await tap("确定");
  await expect.poll(() => boxOf(item("特大号")).inputValue()).toBe("1");
  await boxOf(item("中号")).fill("2");
  await item("中号").getByLabel("扫描序列号").tap();
  // A scan is refused until a batch is chosen. Choosing the empty one must then leave the typed 2
  // alone.
  await told("请先选择批次");
  await item("中号").getByText("请选择批次").tap();
  await answer("确定");
  await expect.poll(address).toBe("/pagesMain/goods/batchChoose");
  await top().locator(".record", { hasText: "空批次" }).tap();
  await item("中号").getByText("空批次").waitFor();
  expect(await boxOf(item("中号")).inputValue()).toBe("2");
  await boxOf(item("中号")).fill("3");
  await boxOf(item("大号")).fill("1");
  await finish();
  await openGoods("带轮收纳箱");
  expect(await boxOf(item("中号")).inputValue()).toBe("3");
  await finish();
  // The lines follow the order of the sizes and not that of picking: 特大号 came first and stands
  // last. T2 and the empty batch each stay with their own item.
  expect(await handedBack()).toMatchObject([
    { attrStr: "中号", batch: "空批次", nums: 3 },
    { attrStr: "大号", batch: "", nums: 1 },
    { attrStr: "特大号", attr, serial: "T2", nums: 1 },
  ]);
});

test("a picked day tells what there is of it, for its item alone", async () => {
  const small = shop.db.get<{ goods: number; attr: string; unit: number }>(
    `SELECT goods, item AS attr, unit FROM goods_item JOIN goods ON goods.id = goods
     WHERE goods.name LIKE '%带轮收纳箱' AND goods_item.name = '小号'`,
  )!;
  // Set before the purchase and the drawer, as both deal with a production day.
  shop.db.run("UPDATE goods SET quality_day = 300 WHERE id = ?", small.goods);
  const warehouse = warehouses[0]!.id;
  const arrived = { ...small, warehouse, nums: 3, price: 20, product_time_str: "2026-01-02" };
  await trader(shop.db, ask).post("purchase", [arrived]);
  await choose("带轮收纳箱");
  // 中号 serves for comparison: its stock must read the same after a day is picked for 小号.
  const all = item("中号").getByText(/库存：\d/);
  await all.waitFor();
  const before = await all.textContent();
  await item("小号").getByText("请选择生产日期").tap();
  await answer("确定");
  await top().locator(".record", { hasText: "2026-01-02" }).tap();
  await item("小号").getByText("库存：3个", { exact: true }).waitFor();
  expect(await all.textContent()).toBe(before);
  await item("小号").getByLabel("清除生产日期").tap();
  // Without the day, the item shows its whole stock again, which is not 3.
  await item("小号").getByText("库存：3个", { exact: true }).waitFor({ state: "hidden" });
});

test("the wheels open at the day of the item that they were opened for", async () => {
  shop.db.run("UPDATE goods SET quality_day = 300 WHERE name LIKE '%带轮收纳箱'");
  await choose("带轮收纳箱", { chooseModule: "jh" });
  // The wheels must show opensAt first and are then turned to turnTo; if that is left out, the
  // year is confirmed as it stands.
  const setYear = async (name: string, opensAt: number, turnTo = opensAt) => {
    await item(name).locator(".item-pick button").first().tap();
    await expect.poll(async () => (await readWheels()).slice(0, 4)).toBe(String(opensAt));
    await wheels().locator(".van-picker-column").first().getByText(String(turnTo)).tap();
    await wheels().getByText("确定").tap();
    await wheels().waitFor({ state: "hidden" });
  };
  const now = new Date().getFullYear();
  // 小号 goes back by a year. 中号 must still open at the current year, and 小号 afterwards at the one
  // it was given.
  await setYear("小号", now, now - 1);
  await setYear("中号", now);
  await setYear("小号", now - 1);
});

test("a discount for all is taken off the price that each has, also where prices hold tax", async () => {
  await knowSettings({ isCanSaleTax: "1", saleTaxPriceMode: "tax_price", saleTaxRate: "13" });
  await choose("带轮收纳箱");
  // The price of 29.90 holds 13 percent tax and is shown without it: 29.90 / 1.13 = 26.46.
  await expect.poll(() => price("大号").innerText()).toBe("￥26.46");
  await price("大号").tap();
  await sheet().getByText("价格参考").tap();
  await page.locator(".reference-rows button", { hasText: "零售价" }).tap();
  await sheet().getByText("确定").first().tap();
  await drawer().getByText("折后单价").tap();
  await type("折扣率", "50");
  await sheet().getByText("确定").first().tap();
  // Half of what each size had: 26.46 / 2 = 13.23, and 17.65 for the size that took the retail
  // price. Taking the tax off a second time would give 11.71 instead of 13.23.
  expect(await drawer().getByLabel("单价").allInnerTexts()).toEqual(["￥13.23", "￥13.23", "￥17.65", "￥13.23"]);
});
