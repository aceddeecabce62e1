/*
 * Opens stock lists, details and logs on the phone as one signed-in user, and checks both what is
 * shown and what was asked of the server. The helper last gives the newest request to a path, so
 * the tests poll it until the expected one has gone out; counts of requests show where nothing
 * more was loaded.
 */
import { expect, test } from "vitest";
import { trader } from "./bills";
import { goodsEditor, tick } from "./goodsOnPhone";
import { address, ask, hand, open, page, sent, shop, stored, tap, top, usePhone } from "./phone";

usePhone({ user: "demo" });

const row = (name: string) => top().locator(".record", { hasText: name }).first();
const last = (path: string) => sent(path).at(-1);
const goodsId = (name: string) => shop.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!.id;

test("a switch of one list of stock is on in the next, until 清空条件 there", async () => {
  await open("/pagesRoom/room/lists");
  await row("库存").waitFor();
  await top().locator(".stock-switches .van-switch").first().tap();
  await expect.poll(() => last("/room/lists")).toMatchObject({ disZero: "1" });
  const asked = sent("/room/lists").length;
  await open("/pagesRoom/batch/lists");
  await row("批次号").waitFor();
  for (const path of ["/room/lists", "/room/getTotal"]) {
    expect(last(path)).toMatchObject({ disZero: "1", isBatch: "1", openAttr: "1" });
  }
  // One request more than before: the batch list starts with the switch already on, not with a
  // plain list that is then asked for again.
  expect(sent("/room/lists")).toHaveLength(asked + 1);
  await tap("筛选");
  await tap("清空条件");
  await expect.poll(() => last("/room/lists")).toMatchObject({ disZero: "0", isBatch: "1" });
  // Clearing also removes the stored value, so the switch is not carried on from there.
  expect(await stored("roomDisZero")).toBeNull();
});

test("a corrected goods comes back on fresh figures, narrowed as its list is; nothing else is loaded", async () => {
  await open("/pagesRoom/room/lists");
  const name = "云柔无芯卷纸";
  await top().getByPlaceholder("名称、简拼").fill(name);
  await page.keyboard.press("Enter");
  await expect.poll(() => last("/room/lists")).toMatchObject({ keyword: name });
  await row(name).getByText("改库存").tap();
  await expect.poll(address).toBe("/pagesRoom/room/detail");
  await top().locator(".record", { hasText: "库存总额" }).first().waitFor();
  const lists = sent("/room/lists").length;
  // Changed behind the phone's back, so 2468.00 can appear only if fresh figures are fetched on
  // the way back; the list itself must not be asked for again.
  shop.db.run("UPDATE stock SET amount = 12340000 WHERE goods = ?", goodsId(name));
  await hand({ quickPdSaveBack: "1" });
  await top().getByLabel("返回").tap();
  await row("2468.00").waitFor();
  expect(last("/room/getNumsInfo")).toMatchObject({ goods: String(goodsId(name)), warehouse: "", isAssist: "0" });
  expect(sent("/room/lists")).toHaveLength(lists);
});

test("the log keeps to what its opener asked for, and leads to the bill", async () => {
  const goods = goodsId("云柔原木抽纸");
  for (const [query, wanted] of [
    ["", { batch: undefined, tid: undefined }],
    ["&batch=A%26B&tid=7", { batch: "A&B", tid: "7" }],
  ] as const) {
    await open(`/pagesRoom/room/flowing?goodsId=${goods}${query}`);
    await expect.poll(() => last("/room/flowing")?.batch).toBe(wanted.batch);
    const asked = sent("/room/flowing").length;
    await tap("筛选");
    await tap("清空条件");
    // 清空条件 clears what was chosen in the filter, not the goods, batch and tid from the address:
    // A%26B still arrives as A&B. The count is awaited first, or last could give the request
    // before it.
    await expect.poll(() => sent("/room/flowing").length).toBe(asked + 1);
    const { goods: of, batch, tid } = last("/room/flowing")!;
    expect({ of, batch, tid }).toEqual({ of: String(goods), ...wanted });
  }
  await open(`/pagesRoom/room/flowing?goodsId=${goods}&warehouseId=`);
  await top().locator(".ledger-row", { hasText: "XSD" }).first().tap();
  await expect.poll(address).toBe("/pagesSale/sale/sale");
});

test("pieces without a colour of a goods that has colours by now lead to their own movements", async () => {
  const { post, add, unit } = trader(shop.db, ask);
  const colour = add("attribute");
  const blue = shop.db.insert("attr", { pid: colour, name: "湖蓝" });
  const { make, edit } = goodsEditor(ask);
  const name = "素色茶巾";
  await make({ name, unit }, () => {});
  const goods = goodsId(name);
  await post("purchase", [{ goods, nums: 3, price: 5 }]);
  const sale = await post("sale", [{ goods, nums: 3, price: 9 }]);
  await edit(goods, (draft) => tick(draft, [blue]));
  await post("purchase", [{ goods, attr: blue, nums: 7, price: 5 }]);
  // Three pieces came and went without a colour before blue was added. Deleting the sale brings
  // those 3 back, next to 7 blue ones, so the row 暂无 must lead to one movement: the purchase of 3.
  await ask("/sale/del", { idStr: sale.id });

  await open(`/pagesRoom/room/detail?goodsId=${goods}&isAttr=1`);
  await top().locator(".item-table tbody tr", { hasText: "暂无" }).tap();
  await expect.poll(address).toBe("/pagesRoom/room/flowing");
  await expect.poll(() => top().locator(".ledger-row").count()).toBe(1);
  await top().locator(".ledger-row").getByText("3.00").first().waitFor();
});
