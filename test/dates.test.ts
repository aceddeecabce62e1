import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { getDateTime } from "../app/trait/dateTime";
import { pages, type Address } from "../app/config/pages";
import { trader } from "./bills";
import { field, readWheels, wheels } from "./billWords";
import { address, answer, ask, go, open, page, quiet, shop, tap, top, usePhone } from "./phone";
import { wayTo } from "./ways";

usePhone({ user: "demo", browser: { reducedMotion: "reduce" } });

/** Opens all that may hold a date, and gives the fields that do. */
async function dateFields(): Promise<Locator[]> {
  await top().evaluate((screen) => {
    const unfolds = (button: Element) => /^(筛选|展开|其他时间)/.test(button.textContent!.trim());
    [...screen.querySelectorAll<HTMLElement>("button, [role=button]")]
      .filter(unfolds)
      .forEach((button) => button.click());
    screen.querySelector<HTMLElement>("[role=switch][aria-label=送货信息][aria-checked=false]")?.click();
  });
  await quiet();
  return top()
    .locator(".van-field", { has: page.locator("[readonly]") })
    .filter({ hasText: /日期|时间|生日/ })
    .all();
}

const digits = (text: string) => text.replace(/\D/g, "");

/** An empty period takes in today whole, whenever its wheels are opened. */
const emptyTimes: Partial<Record<string, string>> = { 开始时间: "00:00", 结束时间: "23:59" };

/** Gives what is wrong. */
async function tryOut(row: Locator, caption: string): Promise<string[]> {
  const entry = row.locator("input, textarea");
  const turn = async () => {
    await entry.dispatchEvent("click");
    const shown = await readWheels();
    await wheels().getByText("确定").tap();
    await wheels().waitFor({ state: "hidden" });
    return shown;
  };
  const before = await entry.inputValue();
  const shown = await turn();
  const after = await entry.inputValue();
  if (before && after !== before) return [`${before} became ${after}`];
  const due = before || `${getDateTime("nyr")} ${emptyTimes[caption] ?? ""}`;
  const isThere = before ? digits(before).startsWith(shown) : shown.startsWith(digits(due));
  return isThere ? [] : [`${due} opens at ${shown}`];
}

test("the wheels of every date open at the value of their field, and confirming them changes nothing", async () => {
  // Screens of printers ask whether to look for one.
  await page.addLocatorHandler(page.locator(".van-dialog:visible"), () => answer("取消"));
  const faults: string[] = [];
  const found = new Set<string>();
  for (const screen of Object.keys(pages) as Address[]) {
    for (const link of wayTo(shop, screen)) await go(link);
    await quiet();
    for (const row of await dateFields()) {
      const caption = (await row.locator(".van-field__label").innerText()).trim();
      found.add(caption);
      for (const fault of await tryOut(row, caption)) faults.push(`${screen} ${caption}: ${fault}`);
    }
    await go("/pages/nav/my"); // puts all screens away
  }
  expect(faults).toEqual([]);
  expect([...found].toSorted()).toEqual(["单据日期", "客户生日", "开始时间", "开账时间", "结束时间", "送货日期"]);
}, 600_000);

test("a period that ends now takes in another day whole, unless its time is turned, too", async () => {
  const [day, hour] = [2, 3]; // wheels
  const end = () => field("结束时间").inputValue();
  const turn = async (wheel: number, to: string) => {
    await field("结束时间").tap();
    await wheels().locator(".van-picker-column").nth(wheel).getByText(to, { exact: true }).tap();
    await wheels().getByText("确定").tap();
    await wheels().waitFor({ state: "hidden" });
  };
  const dayBeside = async () => {
    const now = Number((await end()).slice(8, 10));
    return String(now === 1 ? 2 : now - 1).padStart(2, "0");
  };
  await open("/pagesSale/sale/dz");
  const month = (await end()).slice(0, 8);
  const other = await dayBeside();
  await turn(day, other);
  expect(await end()).toBe(`${month}${other} 23:59`);
  await turn(hour, "22");
  expect(await end()).toBe(`${month}${other} 22:59`);
  const third = await dayBeside();
  await turn(day, third);
  expect(await end()).toBe(`${month}${third} 22:59`);
});

test("a bill whose date was confirmed as it stood keeps its place among the bills of that minute", async () => {
  const own = trader(shop.db, ask);
  const { id } = await own.post("sale", [{ goods: own.goods(), nums: 1, price: 5 }], { time: "2026-03-04 10:20:30" });
  await open(`/pagesSale/sale/sale?id=${id}`);
  await field("单据日期").tap();
  await wheels().getByText("确定").tap();
  await tap("保存并审核");
  await answer("确定");
  await expect.poll(address).not.toBe("/pagesSale/sale/sale");
  expect(shop.db.get("SELECT time FROM bill WHERE id = ?", id)).toEqual({ time: "2026-03-04 10:20:30" });
});
