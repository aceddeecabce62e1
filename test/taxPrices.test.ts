/*
 * Follows one goods through two sales and checks that its price with tax stays the same however it
 * gets into the bill. It is scanned, chosen from the list and edited, under both settings of the
 * tax calculation. What counts in the end is the bill sent on saving, not just the fields on the
 * screen.
 */
import { expect, test } from "vitest";
import type { TabRow } from "../contract/bills";
import { saveCompany, saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, handheld, scan, turnOnScanner } from "./billWords";
import { address, ask, open, page, sent, shop, tap, top, usePhone } from "./phone";

usePhone({ browser: handheld });

const row = (name: string) => top().locator(".goods-row", { hasText: name });
const drawer = () => top().locator(".line-drawer");

test.each(["0", "1"])(
  "where prices are kept with tax, a goods costs the same scanned, chosen, edited and next time (new method: %s)",
  async (isCanCalcTaxNew) => {
    // With 13 percent tax, 49.4 including tax is 49.4 / 1.13 = 43.72 without it, the price
    // expected in each saved line.
    saveSettings(shop.db, { tax_open: "1", tax_price_open: "1", tax_rate: "13", open_price_mem: "1" });
    saveCompany(shop.db, { isCanCalcTaxNew } as object);
    const trade = trader(shop.db, ask);
    const code = `69012345${isCanCalcTaxNew}`;
    const name = `青瓷碗${isCanCalcTaxNew}`;
    trade.goods({ name, code, sell: 49.4 });
    // Leaves the trader's warehouse as the only one in use.
    shop.db.run("UPDATE warehouse SET is_stop = 1 WHERE id <> ?", trade.warehouse);
    const { name: customer } = shop.db.get<{ name: string }>("SELECT name FROM customer WHERE id = ?", trade.customer)!;
    await shop.signIn(page, "demo");
    await turnOnScanner();

    // The second round sells to the same customer with price memory on, so a price remembered
    // without tax would show up as a wrong amount.
    for (const nums of [1, 2]) {
      await open("/pages/nav/sale");
      await open("/pagesSale/sale/sale");
      await tap("客户");
      await top().locator(".record", { hasText: customer }).first().tap();
      await expect.poll(address).toBe("/pagesSale/sale/sale");
      await scan(code);
      await top().locator(".cart-line").waitFor();
      await tap("选择商品");
      await row(name).getByText("选择", { exact: true }).tap();
      // Adds a single piece, which becomes a line of its own beside the scanned one: 2 × 49.4 =
      // 98.8.
      await drawer().getByLabel("增加").first().tap();
      await drawer().getByText("完成").tap();
      await drawer().waitFor({ state: "hidden" });
      await tap("下一步");
      await expect.poll(() => top().locator(".cart-line").count()).toBe(2);
      await expect.poll(() => field("折后金额").inputValue()).toBe("98.8");
      await top().locator(".cart-text").last().tap();
      await tap("价格参考");
      // Taking the price from the reference list must give the price with tax again.
      await page.locator(".reference-rows button", { hasText: "批发价" }).tap();
      await expect.poll(() => field("含税单价").inputValue()).toBe("49.4");
      await tap("完成");
      await expect.poll(address).toBe("/pagesSale/sale/sale");
      await tap("结算账户");
      await top().locator(".record").first().tap();
      await expect.poll(address).toBe("/pagesSale/sale/sale");
      await tap("确认结算");
      await expect.poll(address).toBe("/pagesCfg/common/suc");
      const { tab, total } = sent("/sale/save").at(-1)!;
      const lines = JSON.parse(tab!) as TabRow[];
      expect(lines.map(({ tax_price, tax_total, price }) => [tax_price, tax_total, price].map(Number))).toEqual(
        Array(2).fill([49.4, 49.4, 43.72]),
      );
      // The round is compared along with the total only so that a failure tells which of the two
      // it was.
      expect([nums, total]).toEqual([nums, "98.8"]);
    }
  },
);
