/*
 * Drives bill screens through the phone helpers while fields or a company setting are switched
 * off, and checks that what they decide still holds: a partner or warehouse can be picked, the
 * sale's type counts, a stored balance stays. Rows of field_setting go straight into the database
 * before a screen is opened or reloaded, and are wiped before each test. Two tests hold back the
 * answer of fields_m/getCfg, so that the screen has to act before it knows what is hidden. Results
 * are read from the fields and from the request bodies that `sent` returns.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { billKinds } from "../contract/bills";
import { enter } from "../server/books/books";
import { trader } from "./bills";
import { field, line, pick } from "./billWords";
import {
  address,
  answer,
  ask,
  holdBack,
  knowSettings,
  open,
  page,
  quiet,
  sent,
  shop,
  store,
  tap,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });
let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
});
// `void` drops what run returns, because vitest would call a function returned from this hook as a
// clean-up.
beforeEach(() => void shop.db.run("DELETE FROM field_setting"));

const hide = (module: string, name: string) =>
  shop.db.run("INSERT OR REPLACE INTO field_setting (module, field, show) VALUES (?, ?, 0)", module, name);

test.each([
  ["sale", "客户", "customer"],
  ["reSale", "客户", "customer"],
  ["sor", "客户", "customer"],
  ["purchase", "供应商", "supplier"],
  ["rePurchase", "供应商", "supplier"],
  ["bor", "供应商", "supplier"],
  ["allocation", "出库仓库", "warehouse"],
  ["allocation", "入库仓库", "warehouse"],
  ["roomCheck", "盘点仓库", "warehouse"],
] as const)("with all fields of %s hidden, %s can be chosen, and 字段配置 be opened", async (kind, caption, table) => {
  // With no default warehouse, a name found in a warehouse field at the end comes from the pick
  // and was not filled in beforehand.
  shop.db.run("UPDATE warehouse SET is_def = 0");
  const { list } = (await ask("/fields_m/getCfg", { module: kind })).info as { list: { field: string }[] };
  // The partner or warehouse field that is picked below is hidden along with the rest.
  for (const { field: name } of list) hide(kind, name);
  const { name } = shop.db.get<{ name: string }>(`SELECT name FROM ${table} WHERE is_stop = 0 ORDER BY id DESC`)!;
  await open(`/${billKinds[kind].pkg}/${kind}/${kind}`);
  await quiet();
  // Proves that hiding took effect before the pick is tried; otherwise the test could pass with
  // everything shown.
  expect(await top().getByText("单据日期").count()).toBe(0);
  await pick(caption, name);
  await expect.poll(() => field(caption).inputValue()).toBe(name);
  await top().getByText("字段配置").waitFor();
});

test("a sale made from a purchase waits for the word that its type is hidden, and is wholesale", async () => {
  const { id } = await trade.post("purchase", [
    { goods: trade.goods({ name: "龙井茶", sell: 8, retail: 12 }), nums: 1, price: 5 },
  ]);
  hide("sale", "saleType");
  // The phone holds ls, the retail type. If the sale used it before learning that the field is
  // hidden, the tea would come to 12 instead of 8.
  await store({ saleTypeCfg: "ls" });
  const tellFields = await holdBack("fields_m/getCfg");
  await open(`/pagesSale/sale/sale?id=${id}&byPurchase=1`);
  tellFields();
  await line("龙井茶").waitFor();
  expect(sent("/purchase/toSale")).toMatchObject([{ saleType: "xs" }]);
  expect(await field("折后金额").inputValue()).toBe("8");
});

test.each(["scanned", "chosen"])(
  "goods that are %s early wait for the word that the sale's type is hidden",
  async (way) => {
    // The length of the word tells the two runs apart: 690000000027 for scanned, 690000000026 for
    // chosen, so neither finds the other's goods.
    const code = `69000000002${way.length}`;
    shop.db.run("UPDATE warehouse SET is_def = 1 WHERE id = ?", trade.warehouse);
    trade.goods({ name: `普洱${code}`, code, sell: 8, retail: 12 });
    hide("sale", "saleType");
    await store({ saleTypeCfg: "ls" });
    const tellFields = await holdBack("fields_m/getCfg");
    await open(`/pagesSale/sale/sale${way === "scanned" ? `?isScan=1&scanResult=${code}` : ""}`);
    // A filled warehouse shows that the screen has got on with its other data while the word about
    // the fields is still held back.
    await expect.poll(() => field("仓库").inputValue()).not.toBe("");
    if (way === "chosen") await tap("选择商品");
    tellFields();
    if (way === "chosen") {
      await expect.poll(() => sent("/goods/lists")).toMatchObject([{ saleType: "xs" }]);
    } else {
      await line(`普洱${code}`).waitFor();
      expect(await field("折后金额").inputValue()).toBe("8");
    }
  },
);

test("the type that was chosen on a sale outlives a reload, also once it is hidden", async () => {
  await open("/pagesSale/sale/sale");
  await tap("销售类型");
  await page.locator(".van-action-sheet").getByText("零售").tap();
  await expect.poll(() => field("销售类型").inputValue()).toBe("零售");
  await page.reload();
  await expect.poll(() => field("销售类型").inputValue()).toBe("零售");
  // Hidden only after the choice was made and kept, so the last reload has to bring back ls
  // without a field to show it in.
  hide("sale", "saleType");
  await page.reload();
  await quiet();
  expect(await field("销售类型").count()).toBe(0);
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesMain/goods/lists");
  await quiet();
  expect(sent("/goods/lists").at(-1)).toMatchObject({ saleType: "ls" });
});

test("a sale keeps the stored value that it took while the company has switched that off", async () => {
  const customer = trade.add("customer");
  // The customer needs stored value before a sale can take 7 of it.
  enter(shop.db, "stored", { party: customer, amount: 20, time: "2026-03-01 10:00:00", type: 0 });
  const { id } = await trade.post("sale", [{ goods: trade.goods({ name: "毛尖" }), nums: 1, price: 10 }], {
    customer,
    balance: 7,
  });
  // Switched off after the sale was posted, so the bill already carries its balance when the
  // screen opens it.
  await knowSettings({ isCanCz: "0" });
  await open(`/pagesSale/sale/sale?id=${id}`);
  await line("毛尖").waitFor();
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(sent("/sale/save")).toMatchObject([{ balance: "7" }]);
});
