/*
 * Lets midnight pass while screens are open and checks which dates move on and which stay. Before
 * each test the browser's clock is set to two hours before midnight and the page is loaded under
 * it; a test then opens a screen, waits for its first state, changes the time and polls for the
 * new one. Only the browser's clock is shifted, while the server and the test itself keep the real
 * time. One shop and one trader serve the whole run, so sales pile up from test to test.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { allBillKinds, type BillKind } from "../contract/bills";
import { billScreen } from "../app/config/billScreens";
import { toDateTime } from "../app/trait/dateTime";
import { now } from "../server/calls/fields";
import { saveSettings } from "../server/company";
import { trader } from "./bills";
import { field, line } from "./billWords";
import {
  address,
  ask,
  hand,
  loseReply,
  meet,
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

usePhone({ user: "demo" });

const HOUR = 3_600_000;
/** The one that is nearest: the server hears no phone whose clock is a day off. */
const midnight = new Date(Date.now() + 12 * HOUR).setHours(0, 0, 0, 0);
/**
 * Midnight is at most twelve hours from the real time: at 15:00, twelve hours more is 03:00
 * tomorrow, cut back to the midnight ahead; at 09:00 it is 21:00 today, cut back to the midnight
 * just past. With two hours on either side, the browser is about fourteen hours off at most.
 */
const evening = midnight - 2 * HOUR;
const morning = midnight + 2 * HOUR;
/**
 * These hold the day without the hour, so that a test can look for them inside a longer text or
 * append an hour.
 */
const [lastDay, newDay] = [evening, morning].map((time) => toDateTime(time, "nyr")) as [string, string];

let trade: ReturnType<typeof trader>;
beforeAll(() => {
  trade = trader(shop.db, ask);
  saveSettings(shop.db, { auto_auditing: "1" });
});
// The clock has to be in place before the reload, so that the app reads the evening from its first
// line on and sets its timers by it.
beforeEach(async () => {
  await page.clock.install({ time: evening });
  await page.reload();
  await top().waitFor();
});

/**
 * Both ways lead from 22:00 to 02:00. `awake` fires the timers that fall due on the way and sends
 * no event; `asleep` fires none for the skipped hours and sends the event instead. An app that
 * relies on just one of the two signals fails in one of the ways.
 */
const nights = {
  /** Its timers slept, too: somebody takes the phone in hand. */
  async asleep() {
    await page.clock.setSystemTime(morning);
    await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  },
  /** On the counter, with its screen on. */
  awake: () => page.clock.fastForward(morning - evening),
};
/**
 * Rows of this shape let `test.each` put `how` into the title and hand `pass` to the test.
 */
const each = Object.entries(nights).map(([how, pass]) => ({ how, pass }));

/** Also below other screens. */
const entry = (kind: BillKind, caption: string) =>
  page
    .locator(`.layer[data-address="${billScreen(kind)}"]`)
    .locator(".van-field", { hasText: caption })
    .locator("input, textarea")
    .first()
    .inputValue();
const day = () => field("单据日期").inputValue();

test.each(each)("after a night $how every new bill is one of today, and keeps its number", async ({ pass }) => {
  await store(Object.fromEntries(allBillKinds.map((kind) => [`baseInfoExpanded_${kind}`, "1"])));
  const numbers = new Map<BillKind, string>();
  // The forms are opened one upon the other and none is closed, so the night passes once for all
  // of them and those underneath must follow as well.
  for (const kind of allBillKinds) {
    await open(billScreen(kind));
    // The number is awaited because it is empty at first; an empty one noted here would make the
    // later comparison worthless.
    await expect.poll(() => entry(kind, "单号")).not.toBe("");
    expect(await entry(kind, "单据日期"), kind).toContain(lastDay);
    numbers.set(kind, await entry(kind, "单号"));
  }
  await pass();
  for (const kind of allBillKinds) {
    await expect.poll(() => entry(kind, "单据日期"), { message: kind }).toContain(newDay);
    expect(await entry(kind, "单号")).toBe(numbers.get(kind));
  }
});

test.each([
  { how: "put away", wake: () => page.evaluate(() => document.dispatchEvent(new Event("visibilitychange"))) },
  { how: "loaded anew", wake: () => page.reload() },
])("a receipt that was left half done is one of the hour at which it is taken up again: $how", async ({ wake }) => {
  const amount = top().getByPlaceholder("请输入本次实收");
  await open(billScreen("gather"));
  await amount.tap();
  await amount.fill("5");
  expect(await day()).toBe(`${lastDay} 22:00`);
  // It is 23:00 of the same day, so the day alone would not show whether the receipt was renewed;
  // the hour does.
  await page.clock.setSystemTime(evening + HOUR);
  await wake();
  await expect.poll(day).toBe(`${lastDay} 23:00`);
  // After a reload nothing is left in the page's memory, so the amount must come back from what
  // the phone has stored.
  expect(await amount.inputValue()).toBe("5");
});

test.each(each)("after a night $how home shows what was sold since", async ({ pass }) => {
  const sales = () => top().locator(".today .figure", { hasText: "销售额" }).locator(".money").innerText();
  // The bill gets the server's real time, not the shifted time of the browser.
  const sell = () => trade.post("sale", [{ goods: trade.goods(), nums: 1, price: 77 }], { time: now() });
  await sell(); // the shop may have been opened on the day before
  await page.reload();
  // A digit other than 0 is demanded, so neither a dash nor a sum of zero passes for an answer.
  await expect.poll(sales).toMatch(/[1-9]/);
  await quiet();
  const before = await sales();
  // This sale goes past the page, which therefore still shows `before` until the night has passed.
  await sell();
  await pass();
  await expect.poll(sales).not.toBe(before);
  // The figure may turn into a dash while it is being fetched, which already differs from
  // `before`; only a digit shows that the new answer has come.
  await expect.poll(sales).toMatch(/[1-9]/);
});

test("home asks again when the network comes only after the phone was taken in hand", async () => {
  const sales = () => top().locator(".today .figure", { hasText: "销售额" }).locator(".money").innerText();
  await expect.poll(sales).toMatch(/[1-9]/);
  await quiet();
  await trade.post("sale", [{ goods: trade.goods(), nums: 1, price: 78 }], { time: now() });
  await page.context().setOffline(true);
  await nights.asleep();
  await quiet();
  expect(await sales()).toBe("–"); // yesterday's are not today's
  // No second event of visibility is sent, so the return of the network alone must make the page
  // ask again.
  await page.context().setOffline(false);
  await expect.poll(sales).toMatch(/[1-9]/);
});

test("a report of the month so far goes on with the new day", async () => {
  await open("/pagesAnalysis/profit/goodsLists");
  const period = top().locator(".report-period");
  await expect.poll(() => period.innerText()).toContain(lastDay);
  await nights.asleep();
  await expect.poll(() => period.innerText()).toContain(newDay);
});

test.each([
  { source: "sale", flag: "bySale" },
  { source: "sor", flag: "bySor" },
] as const)("a sale that is made from a bill of the kind $source is one of today, too", async ({ source, flag }) => {
  // The source bill and the evening share one day, so the first check holds whichever of them the
  // date follows. Only the night tells them apart.
  const time = `${lastDay} 10:00:00`;
  const { id } = await trade.post(source, [{ goods: trade.goods(), nums: 1, price: 5 }], { time });
  await open(`${billScreen("sale")}?id=${id}&${flag}=1`);
  await expect.poll(day).toContain(lastDay);
  await quiet();
  await nights.asleep();
  await expect.poll(day).toContain(newDay);
});

test("a date stays while its save runs, and is one of today once that was refused", async () => {
  const goods = trade.goods({ name: "子夜茶" });
  const { id } = await trade.post("sale", [{ goods, nums: 1, price: 5 }], { time: `${lastDay} 10:00:00` });
  await open(`${billScreen("sale")}?id=${id}&bySale=1`);
  await line("子夜茶").waitFor();
  await quiet();
  let refuse = () => {};
  // A Promise runs its executor at once, so `refuse` is the real resolver before the route can
  // wait for it.
  const isRefused = new Promise<void>((done) => (refuse = done));
  await meet("sale/save", async (route) => {
    await isRefused;
    await route.fulfill({ json: { state: "error", info: "库存不足" } });
  });
  await tap("确认结算");
  // The save must be under way before the night passes, or the date would be free to change.
  await expect.poll(() => sent("/sale/save").length).toBe(1);
  await nights.asleep();
  expect(await day()).toContain(lastDay);
  refuse();
  // Nothing wakes the page a second time: the refusal itself must let the date catch up.
  await expect.poll(day).toContain(newDay);
});

test("the wheels of a date begin at the new day, also on a form that was open before", async () => {
  await open(billScreen("purchase"));
  await expect.poll(day).toContain(lastDay);
  await nights.asleep();
  await expect.poll(day).toContain(newDay);
  await field("单据日期").tap();
  // The wheels are confirmed unturned, so the field receives the very date at which they began.
  // Wheels left at the old day would write it back.
  await tap("确定");
  await top().getByText("确定", { exact: true }).first().waitFor({ state: "hidden" });
  expect(await day()).toContain(newDay);
});

test("a customer's statement ends on the new day, too", async () => {
  await open("/pagesSale/sale/dz");
  await expect.poll(() => field("结束时间").inputValue()).toContain(lastDay);
  await nights.asleep();
  await expect.poll(() => field("结束时间").inputValue()).toContain(newDay);
});

test("a date that a person has picked stays, and so does that of a stored bill", async () => {
  const { id } = await trade.post("sale", [{ goods: trade.goods(), nums: 1, price: 5 }], {
    time: `${lastDay} 10:00:00`,
  });
  await open(`${billScreen("sale")}?id=${id}`);
  await expect.poll(day).toContain(lastDay);
  await open(billScreen("purchase"));
  await field("单据日期").tap();
  // Confirming the wheels unturned counts as picking, although the date remains the same.
  await tap("确定");
  await nights.asleep();
  // A third form with the new day shows that the night has reached the app before the two others
  // are checked for having stayed.
  await open(billScreen("sor"));
  await expect.poll(day).toContain(newDay);
  for (const kind of ["sale", "purchase"] as const) expect(await entry(kind, "单据日期"), kind).toContain(lastDay);
});

test("a bill whose reply was lost keeps its date, and is stored once", async () => {
  const { unit, warehouse } = trade;
  const goods = trade.goods({ name: "夜茶" });
  const price = { price: 5, discount: 100, discountprice: 5, nums: 1, total: 5 };
  const place = { unit, unitName: "包", warehouse, warehouseDis: "前仓", serial: "", batch: "" };
  await hand({
    goodsChooseRet: [{ uuid: "one", goods, attr: -1, name: "夜茶", ...price, ...place }],
    supplierChooseRet: { id: trade.supplier, name: "李记" },
    accountChooseRet: { id: trade.account, name: "现金" },
  });
  await open(billScreen("purchase"));
  await line("夜茶").waitFor();
  await quiet();
  // The first save reaches the server but its answer does not reach the phone, which cannot know
  // whether the bill was stored.
  await meet("purchase/save", loseReply);
  await tap("确认结算");
  await told("您的网络开小差了");
  await nights.asleep();
  await page.reload(); // the phone had thrown the page away
  await line("夜茶").waitFor();
  await quiet();
  // Unlike a receipt left half done, a bill that was already sent keeps its date when the page is
  // loaded anew.
  expect(await day()).toContain(lastDay);
  await tap("确认结算");
  await told("保存成功");
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  const times = sent("/purchase/save").map(({ time }) => time);
  // Two requests went out and their times form a set of one, so the second try repeated the first
  // one's time exactly.
  expect([times.length, new Set(times).size]).toEqual([2, 1]);
});
