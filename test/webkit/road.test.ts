/*
 * Walks through the app in WebKit under an iPhone's user agent, from the tabs to a saved sale and
 * to a shared link. Both tests use the same shop and the same signed-in page, one after the other.
 * Functions given to `evaluate` run inside that page and get values from the test only as
 * arguments. Screens are recognised by the address of the uppermost layer, and the home page is
 * also compared by picture.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../bills";
import { startShop, type Shop } from "../shop";
import { iPhone, signIn, startWebKit, type WebKit } from "./browser";
import { countChanges, show, watch } from "./measures";

let shop: Shop;
let phone: WebKit;
beforeAll(async () => {
  // Away from 127.0.0.1, plain http gives a page neither the phone's clipboard nor its sheet for sharing.
  [shop, phone] = await Promise.all([startShop({ HOST: "0.0.0.0" }), startWebKit(iPhone)]);
  await signIn(phone, shop.address);
  // `show` reads the counter of open calls that this puts on the page, so it has to run before the
  // first picture is taken, and after signing in has loaded the page.
  await phone.evaluate(watch);
});
afterAll(async () => {
  // If the start failed, either may be unset; the other is still closed.
  await phone?.close();
  await shop?.close();
});

const home = "/pages/index/index";
const isAt = (screen: string) =>
  expect
    .poll(() => phone.evaluate(() => document.querySelector(".layer:not(.below)")?.getAttribute("data-address")))
    .toBe(screen);

async function pictureOfHome() {
  await phone.evaluate(show, [home]);
  return phone.picture();
}
/** An empty sheet or a lost figure changes thousands of points. */
const looksLike = (before: string) =>
  expect.poll(async () => phone.evaluate(countChanges, before, await phone.picture())).toBeLessThan(200);

test("a sale goes from the tab to the saved bill, and the home page looks as before", async () => {
  const before = await pictureOfHome();
  // The words may stand elsewhere on the screen too, so the search is kept to the tab bar.
  await phone.tap("库存", "tab-bar");
  await isAt("/pages/nav/room");
  await phone.tap("首页", "tab-bar");
  await isAt(home);
  await looksLike(before);

  await phone.tap("销售", "tab-bar");
  await phone.tap("新增销售");
  await isAt("/pagesSale/sale/sale");
  await phone.tap("客户");
  await phone.tap("杭州丰足商贸有限公司");
  await isAt("/pagesSale/sale/sale");
  await phone.tap("选择商品");
  await phone.tap("添加新居入住清洁礼包");
  await phone.tap("增加", "number-box");
  await phone.tap("下一步");
  await isAt("/pagesSale/sale/sale");
  await phone.tap("结算账户");
  await phone.tap("现金");
  await isAt("/pagesSale/sale/sale");
  await phone.tap("确认结算");
  await isAt("/pagesCfg/common/suc");
  // Amounts are stored in ten-thousandths: the two pieces are 20000 in the newest line, and 20000
  // / 10000 gives 2.
  expect(shop.db.get("SELECT nums / 10000 AS nums FROM bill_line ORDER BY id DESC LIMIT 1")).toEqual({ nums: 2 });

  const afterSale = await pictureOfHome();
  // Going straight to the address could change no more than the part after "#", which loads
  // nothing. The empty page between forces a fresh start, which also drops what `watch` had set
  // up.
  await phone.open("about:blank");
  await phone.open(`${shop.address}/#${home}`);
  await looksLike(afterSale);
});

test("a bill's link is shared over plain http", async () => {
  const own = trader(shop.db, await shop.login());
  const { id } = await own.post("sale", [{ goods: own.goods(), nums: 2, price: 12.5 }]);
  await phone.evaluate(() => {
    // Listens before sharing begins, and notes the text of the field that is copied from. The list
    // hangs on the page, where the later call finds it.
    const copied: string[] = [];
    Object.assign(globalThis, { copied });
    addEventListener("copy", ({ target }) => copied.push((target as HTMLTextAreaElement).value));
  });
  await phone.evaluate((to) => {
    location.hash = to;
  }, `/pagesSale/sale/sale?id=${id}`);
  await phone.tap("分享");
  await phone.tap("小程序分享");
  const copied = () => phone.evaluate(() => (globalThis as unknown as { copied: string[] }).copied);
  await expect.poll(copied).toEqual([expect.stringContaining("/#/pagesSale/sale/shareDetail?")]);
});
