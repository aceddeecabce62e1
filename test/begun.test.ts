/*
 * Checks that what was typed on a screen above a form, or in a box or drawer, comes back after a
 * reload or a restart, and only for the record it was typed for. Most tests follow one path: fill
 * a form, open something above it, type, interrupt, then look again. The trader and the two
 * articles are looked up once and shared.
 */
import { beforeAll, expect, test } from "vitest";
import type { Address } from "../app/config/pages";
import { trader } from "./bills";
import { field, handheld, scan, turnOnScanner, type } from "./billWords";
import { address, ask, hand, holdBack, open, page, quiet, shop, tap, told, top, usePhone } from "./phone";
import { holdToasts } from "./toasts";

usePhone({ user: "demo", browser: handheld });

const names = ["清风软抽面巾纸", "棉语儿童方巾"] as const;
let trade: ReturnType<typeof trader>;
let goods: { id: number; name: string; code: string }[];
beforeAll(() => {
  trade = trader(shop.db, ask);
  // Keeps the order of names, so goods[0] and names[0] are the same article; the tests take the
  // first and the next from either list.
  goods = names.map((name) => shop.db.get("SELECT id, name, code FROM goods WHERE name = ?", name)!);
});

const isAt = (link: Address) => expect.poll(address).toBe(link);
/**
 * Unlike a reload, which returns to the same screen, this drops the page with all it holds in
 * memory and starts at the index. What survives must have been kept outside the page.
 */
async function closeApplication() {
  await page.goto("about:blank");
  await page.goto(shop.address);
  await isAt("/pages/index/index");
}
const roomCheck = "/pagesOther/roomCheck/roomCheck";
const counted = (name: string) => top().locator(".counted-line", { hasText: name });

async function fillBill() {
  const { unit, warehouse } = trade;
  // The figures have to agree with each other: price 5 at discount 100 stays 5, and one piece
  // makes a total of 5.
  const price = { price: 5, discount: 100, discountprice: 5, nums: 1, total: 5 };
  const place = { unit, unitName: "包", warehouse, warehouseDis: "前仓", serial: "", batch: "" };
  const lines = goods.map(({ id, name }) => ({ uuid: `of${id}`, goods: id, attr: -1, name, ...price, ...place }));
  await hand({ goodsChooseRet: lines });
}
async function scanBoth() {
  await turnOnScanner();
  await open(roomCheck);
  // The warehouse is filled in after the screen opens; scanning waits for it. Below, each scan
  // waits for its line, so the two never overlap.
  await expect.poll(() => field("盘点仓库").inputValue()).not.toBe("");
  for (const { code, name } of goods) {
    await scan(code);
    await counted(name).waitFor();
  }
}
async function toLine(name: string) {
  await top().locator(".cart-line", { hasText: name }).locator(".cart-text").tap();
  await isAt("/pagesMain/goods/cartEdit");
}
async function toCounted(name: string) {
  await counted(name).tap();
  await isAt("/pagesOther/roomCheck/edit");
}

/** What is entered above a form, for one of two. */
const entries: {
  what: string;
  form: Address;
  /**
   * May end on the form, as scanBoth does, or only lay lines ready for it, as fillBill does; the
   * test opens the form if it is not there yet.
   */
  prepare: () => Promise<void>;
  /** Opens it, from the form. */
  ask: (name: string) => Promise<void>;
  caption: string;
}[] = [
  { what: "a line's editor", form: "/pagesSale/sale/sale", prepare: fillBill, ask: toLine, caption: "备注" },
  {
    what: "new serial numbers",
    form: "/pagesRoom/purchase/purchase",
    prepare: fillBill,
    // This entry lies two screens above the form, since it is reached through the line's editor.
    async ask(name) {
      await toLine(name);
      await tap("新增序列号");
      await isAt("/pagesMain/goods/snCfg");
    },
    caption: "序列号",
  },
  {
    what: "a counted line's editor",
    form: roomCheck,
    prepare: scanBoth,
    ask: toCounted,
    caption: "备注",
  },
];

test.each(entries)("$what belongs to what it was opened for", async ({ form, prepare, ask: toEntry, caption }) => {
  const [first, next] = names;
  const entered = () => field(caption).inputValue();
  await prepare();
  if ((await address()) !== form) await open(form);
  await toEntry(first);
  await type(caption, "A7");
  await page.reload();
  await expect.poll(entered).toBe("A7");

  await closeApplication();
  await open(form);
  await toEntry(next);
  // A poll for an empty field would succeed at its first look, before a text of the other line
  // could turn up. So the field is read once, after things have settled.
  await quiet();
  expect(await entered()).toBe("");
  // The way back is one step from an editor and two from the serial numbers. Waiting for the
  // address to change keeps a step from being counted before it has happened.
  while ((await address()) !== form) {
    const here = await address();
    await page.goBack();
    await expect.poll(address).not.toBe(here);
  }
  // Opening the second entry must not have replaced what was kept for the first.
  await toEntry(first);
  await expect.poll(entered).toBe("A7");
});

test("a counted line that was scanned since is opened as it stands now", async () => {
  const [{ name, code }] = goods as [(typeof goods)[0]];
  await scanBoth();
  await toCounted(name);
  await type("备注", "A7");
  await closeApplication();
  await open(roomCheck);
  await counted(name).waitFor();
  // The first scan counted 1, this one makes 2, while the text begun in the editor dates from the
  // time of 1.
  await scan(code);
  await counted(name).getByText("实际数量：2 ").waitFor();
  await toCounted(name);
  // Leaving without confirming must not put the older count back: the line still has to show 2.
  await page.goBack();
  await isAt(roomCheck);
  await counted(name).getByText("实际数量：2 ").waitFor();
});

test("what was begun in the chooser of a count lies over what was scanned since", async () => {
  const [first, next] = goods as [(typeof goods)[0], (typeof goods)[0]];
  const row = (name: string) => top().locator(".record", { hasText: name }).first();
  await scanBoth();
  await tap("选择商品");
  for (const [{ name }, nums] of [
    [first, "9"],
    [next, "8"],
  ] as const) {
    await top().getByPlaceholder("名称、简拼").fill(name);
    await page.keyboard.press("Enter");
    await row(name).getByLabel("数量").first().fill(nums);
  }
  // Nothing was confirmed, so the two typed quantities exist only as something begun in the
  // chooser.
  await closeApplication();
  await open(roomCheck);
  await counted(first.name).waitFor();
  await scan(first.code);
  await counted(first.name).getByText("实际数量：2 ").waitFor();
  await tap("选择商品");
  // The 2 on the button shows that both typed articles were found again after the restart.
  await tap("确认选择(2)");
  await isAt(roomCheck);
  await counted(first.name).getByText("实际数量：2 ").waitFor();
  // The scan had left this article at 1; the typed 8 takes its place.
  await counted(next.name).getByText("实际数量：8 ").waitFor();
});

test.each([
  { name: names[0], part: ".line-body" },
  { name: "带轮收纳箱", part: ".item:has(:text-is('大号'))" },
])("the drawer of $name stands open again for the numbers that were typed there", async ({ name, part }) => {
  const { id, name: place } = shop.db.get<{ id: number; name: string }>("SELECT id, name FROM warehouse LIMIT 1")!;
  const query = { pageType: "choose", chooseModule: "jh", warehouse: String(id), warehouseDis: place, keyword: name };
  await open(`/pagesMain/goods/lists?${new URLSearchParams(query)}`);
  await top().locator(".goods-row", { hasText: name }).locator(".van-button").tap();
  const drawer = top().locator(".line-drawer:visible");
  await drawer.locator(part).getByText("新增序列号").tap();
  await isAt("/pagesMain/goods/snCfg");
  // The chooser lies below this screen, so the reload takes its open drawer away as well. It has
  // to be rebuilt before the number can be entered on the right part.
  await page.reload();
  await type("序列号", "A7");
  await tap("确定");
  await isAt("/pagesMain/goods/lists");
  // One serial number makes a quantity of one.
  await expect.poll(() => drawer.locator(part).getByLabel("数量").first().inputValue()).toBe("1");
  await drawer.getByText("完成").tap();
  await top().getByText("1种1件").waitFor();
});

test("the box for points says whose they are, also after a reload", async () => {
  const { name } = shop.db.get<{ name: string }>("SELECT name FROM customer WHERE id = ?", trade.customer)!;
  await open("/pagesSale/customer/lists");
  await top().locator(".record", { hasText: name }).getByText("积分：").tap();
  await page.locator(".van-action-sheet").getByText("增加积分").tap();
  const box = top().locator(".van-dialog:visible");
  await box.getByPlaceholder("请输入积分").fill("7");
  await page.reload();
  await box.getByText(name, { exact: true }).waitFor();
  expect(await box.getByPlaceholder("请输入积分").inputValue()).toBe("7");
});

test.each(["has just been saved", "is being saved"])("what is begun above a form that %s stays", async (when) => {
  await open("/pagesAdvanced/user/authSet?id=2");
  await quiet();
  await holdToasts(page); // the saved form would leave
  // Keeps the reply to the save waiting until letGo is called, so that the test decides whether it
  // comes before or after the second form is filled.
  const letGo = await holdBack("auth/set_auth");
  await tap("保存");
  const isSaved = async () => {
    letGo();
    await told("保存成功");
  };
  // The case is chosen by comparing the title's text, so these strings and those in test.each must
  // stay the same.
  if (when === "has just been saved") await isSaved();
  await open("/pagesRoom/supplier/supplier");
  await type("名称", "青石批发");
  if (when === "is being saved") await isSaved();
  // The second reload shows that restoring the text did not use it up.
  for (let times = 0; times < 2; times++) {
    await page.reload();
    await expect.poll(() => field("名称").inputValue()).toBe("青石批发");
  }
});
