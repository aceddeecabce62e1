import { expect, test } from "vitest";
import { address, answer, open, page, sent, shop, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const row = (name: string) => top().locator(".record", { hasText: name }).first();
const goodsId = (name: string) => shop.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!.id;
const stockOf = (name: string, warehouse = "主仓库") =>
  Number(
    shop.db.get<{ left: string }>(
      `SELECT decimal(sum(amount)) AS left FROM stock WHERE goods = ? AND warehouse =
       (SELECT id FROM warehouse WHERE name = ?)`,
      goodsId(name),
      warehouse,
    )!.left,
  );
const countOf = (name: string) => row(name).getByLabel("数量").first();

async function choose(name: string, nums: number) {
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  await top().getByPlaceholder("名称、简拼").fill(name);
  await page.keyboard.press("Enter");
  await expect.poll(() => sent("/goods/pdLists").at(-1)).toMatchObject({ keyword: name });
  await row(name).getByText("账面数量").tap();
  await countOf(name).fill(String(nums));
}

test("goods are counted, survive a reload, and the books then hold what lies on the shelf", async () => {
  const name = "清风软抽面巾纸";
  const before = stockOf(name);
  await open("/pagesOther/roomCheck/roomCheck");
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
  await choose(name, before - 3);
  await row(name).getByText("-(3 提)").waitFor();
  await tap("确认选择(1)");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  await row(name).getByText("-(3 提)").waitFor();
  await page.reload();
  await row(name).getByText("-(3 提)").waitFor();
  await top().locator(".screen-foot").getByText("确认盘点").dblclick();
  await expect.poll(() => stockOf(name)).toBe(before - 3);
  expect(sent("/room_check/save")).toHaveLength(1);
});

test("a count left without 确认选择 is as it was", async () => {
  const name = "清风软抽面巾纸";
  await open("/pagesOther/roomCheck/roomCheck");
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
  await choose(name, 7);
  await top().getByLabel("返回").tap();
  await answer("确定");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  expect(await top().locator(".counted-line").count()).toBe(0);
});

test("改库存 from the list: one goods, a number, and back on fresh figures", async () => {
  const name = "净衣天然皂粉";
  await open("/pagesRoom/room/lists");
  await top().getByPlaceholder("名称、简拼").fill(name);
  await page.keyboard.press("Enter");
  await row(name).getByText("改库存").tap();
  await expect.poll(address).toBe("/pagesRoom/room/detail");
  await top().locator(".record-actions").getByText("改库存").first().tap();
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  await countOf(name).fill("77");
  await tap("确定修改");
  await expect.poll(address).toBe("/pagesRoom/room/detail");
  await top().getByText("77.00").first().waitFor();
  expect(stockOf(name)).toBe(77);
});
