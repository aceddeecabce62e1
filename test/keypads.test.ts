/*
 * Checks which on-screen keyboard a field asks for, and that an amount or quantity can be made
 * negative with a sign key beside it. Each test walks through a table of screens, opens them one
 * after another on a simulated phone and passes the place to each expectation, so that a failure
 * names it. The first two run at two widths, because the key must fit into a narrow row as well.
 */
import { expect, test } from "vitest";
import { saveCompany } from "../server/company";
import { trader } from "./bills";
import { field } from "./billWords";
import { ask, open, page, quiet, shop, takePhone, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

/**
 * The inputmode attribute tells the browser which keyboard to show: "decimal" brings digits with a
 * point, "tel" the telephone pad.
 */
const keypad = (caption: string) => field(caption).getAttribute("inputmode");

test.each([390, 320])("an amount below zero is typed on the number pad, %i px wide", async (width) => {
  // The bills are posted before the table is built, because three of its links carry their ids.
  const own = trader(shop.db, ask);
  const { id: sale } = await own.post("sale", [{ goods: own.goods(), nums: 1, price: 100 }]);
  const { id: back } = await own.post("reSale", [{ goods: own.goods(), nums: 1, price: 100 }]);
  await takePhone("demo", { viewport: { width, height: 844 } });
  const places = {
    "/pagesFinance/gather/gather": ["本次实收", "优惠金额"],
    "/pagesFinance/financeLog/accountCfg?module=gather": ["实收金额"],
    "/pagesSale/store/store": ["储值金额"],
    "/pagesSale/customer/customer": ["期初欠款"],
    "/pagesRoom/supplier/supplier": ["期初欠款"],
    "/pagesSale/account/account": ["期初余额"],
    [`/pagesSale/reSale/reSale?bySale=1&id=${sale}`]: ["本次退款"],
    [`/pagesSale/reSale/reSale?id=${back}`]: ["本次退款"],
    [`/pagesSale/sale/sale?id=${sale}`]: ["其他费用"],
  };
  for (const [link, captions] of Object.entries(places)) {
    await open(link);
    await quiet();
    for (const caption of captions) {
      const place = `${link} ${caption}`;
      const row = top().locator(".van-field, label", { hasText: caption }).first();
      const key = row.getByRole("button", { name: "切换正负号" });
      expect(await keypad(caption), place).toBe("decimal");
      expect(await key.isVisible(), place).toBe(false);
      await field(caption).tap({ trial: true }); // the screen has come to rest
      // The row is measured before the field has the focus. The key appears only with the focus,
      // and the equal box afterwards proves that it neither moves nor stretches the row.
      const calm = await row.boundingBox();
      await field(caption).tap();
      await key.waitFor();
      expect(await row.boundingBox(), place).toEqual(calm);
      const { width: wide, height } = (await key.boundingBox())!;
      expect(Math.min(wide, height), place).toBeGreaterThanOrEqual(44);
      // The sign is chosen before there is a digit and has to wait for it: key, then 5, gives
      // "-5". The digit is typed on the page's keyboard, so it only arrives if the tap on the key
      // left the focus in the field. The second tap turns "-5" into "5", which must survive the
      // blur.
      await key.tap();
      await page.keyboard.type("5");
      expect(await field(caption).inputValue(), place).toBe("-5");
      await key.tap();
      await field(caption).blur();
      expect(await field(caption).inputValue(), place).toBe("5");
    }
  }
});

test.each([390, 320])("so is a quantity, where it may be below zero, %i px wide", async (width) => {
  // Stored before the phone is taken, so that the screens opened afterwards already allow negative
  // quantities.
  saveCompany(shop.db, { isCanNumsF: "1" });
  await takePhone("demo", { viewport: { width, height: 844 } });
  // The order matters: the drawer is opened from the chooser that the step before it left on the
  // screen, and does not open a page itself.
  const places = {
    "a row of the chooser": async () => {
      await open("/pagesSale/sale/sale");
      await tap("选择商品");
      await top().getByLabel(/^添加/).first().tap();
    },
    "the drawer of a goods": async () => {
      await tap("选单位");
      await top().locator(".line-body").waitFor();
    },
    "a stock count": async () => {
      await open("/pagesOther/roomCheck/roomCheck");
      await tap("选择商品");
      await top().getByText("账面数量").first().tap();
    },
  };
  for (const [place, show] of Object.entries(places)) {
    await show();
    // Several number boxes can be visible at once, and the last one belongs to what was opened
    // most recently.
    const box = top().locator(".number-box:visible").last();
    const entry = box.getByLabel("数量");
    const key = box.getByRole("button", { name: "切换正负号" });
    expect(await entry.getAttribute("inputmode"), place).toBe("decimal");
    await entry.tap();
    await key.tap();
    await page.keyboard.type("35");
    expect(await entry.inputValue(), place).toBe("-35");
    await key.tap();
    await entry.blur();
    expect(await entry.inputValue(), place).toBe("35");
  }
});

test("a telephone number is typed on the pad for telephones", async () => {
  const places = [
    "/pagesSale/customer/customer",
    "/pagesRoom/supplier/supplier",
    "/pagesSale/warehouse/warehouse",
    "/pagesBase/merchant/merchant",
    "/pagesSale/sale/addsave",
  ];
  for (const link of places) {
    await open(link);
    await field("联系电话").waitFor();
    expect(await keypad("联系电话"), link).toBe("tel");
  }
});
