/*
 * Follows label printing from the choice of goods, over the print screen with its preview, to the
 * paper that a demo printer puts out. The goods, items and copies are chosen on one screen and
 * handed to the next as a list. The tests compare the counts shown on the way with the requests
 * sent and the paper. Before each test the phone is given a remembered printer and template, so
 * none has to be chosen first.
 */
import { beforeEach, expect, test } from "vitest";
import {
  address,
  answer,
  ask,
  hand,
  handed,
  open,
  page,
  quiet,
  sent,
  shop,
  store,
  takePhone,
  tap,
  told,
  top,
  usePhone,
} from "./phone";

usePhone({ user: "demo" });
/** Which printer and template a phone remembers, and fast enough for a test. */
const remembered = {
  print_device_id_label: "demo-label",
  print_device_name_label: "演示标签打印机",
  print_service_id_label: "",
  label_print_tpl_id: "1",
  label_print_tpl_name: "标准标签",
  cfg_print_writeChunk: 4000,
  cfg_print_writeDelay: 1,
};
beforeEach(() => store({ ...remembered, cfg_print_serviceDelay: 1 }));

const figures = (text: string) => top().getByText(text).waitFor();
const print = () => top().getByRole("button", { name: "打印标签" }).tap();
const paper = () => top().getByLabel("演示标签打印机");

async function makeCups() {
  const goods = shop.db.insert("goods", { name: '8" 盘', retail: 12, code: "6901234567892" });
  // The items are numbered by their place, from 9000 for 红 to 9003 for 绿. Ticking 红 and 蓝
  // therefore has to ask for 9000 and 9002.
  ["红", "黄", "蓝", "绿"].forEach((name, place) =>
    shop.db.insert("goods_item", { goods, item: `${9000 + place}`, name, place }),
  );
  return goods;
}

test("four colours by copies: what the screen counts comes out of the printer", async () => {
  const goods = await makeCups();
  await open(`/pagesBase/goods/printSingle?id=${goods}`);
  for (const colour of ["红", "蓝"]) await tap(colour);
  await figures("1个商品，2个标签");
  const box = top().getByLabel("数量").first();
  // An emptied box still counts as one copy: 1 + 1 stays 2 labels. With 3 copies of the first
  // colour it is 3 + 1 = 4.
  await box.fill("");
  await figures("1个商品，2个标签");
  await box.fill("3");
  await figures("1个商品，4个标签");
  await print();
  await expect.poll(address).toBe("/pagesBase/goods/print");
  await top().getByAltText("标签预览").waitFor();
  // The job must outlive a reload of the print screen, so it cannot live in the memory of the page
  // alone.
  await page.reload();
  await figures("1个商品 4个标签");
  await print();
  await page.getByText("确定打印1个商品,4个标签吗？").waitFor();
  await answer("确定");
  await told("打印完成");
  expect(await paper().textContent()).toContain("4张标签");
  const entries = [9000, 9002].map((aid) => ({ id: String(goods), aid: String(aid) }));
  // One request with one entry per colour: the copies are not part of it, although 4 labels come
  // out.
  expect(sent("/goods/getPrintInfo").map(({ id }) => JSON.parse(id!))).toEqual([entries]);
});

test("ticked goods outlive a search, are all ticked at once, and are not left by accident", async () => {
  await open("/pagesBase/goods/printList");
  await print();
  await told("请先选择要打印的商品");
  const rows = top().locator("article");
  await rows.nth(1).tap();
  await rows.nth(1).getByLabel("增加").tap();
  await figures("1个商品，2个标签");
  await top().getByPlaceholder("名称、简拼").fill("电池");
  await page.keyboard.press("Enter");
  // Fewer than 30 rows is the sign that the search has been answered. Counting earlier would count
  // the full list.
  await expect.poll(() => rows.count()).toBeLessThan(30);
  await figures("1个商品，2个标签");
  await tap("全选");
  const count = await rows.count();
  await figures(`${count}个商品，`);
  // Confirming the batch setting unchanged gives every ticked goods one copy, also the one that
  // had 2. That is why each entry of the job ends with 1.
  await tap("批量设置");
  await top().getByRole("button", { name: "确定" }).last().tap();
  // Going back only raises the question here. After "取消" the ticks must still be there for the
  // print that follows.
  await page.goBack();
  await page.getByText("您已选中条目，确定返回吗？").waitFor();
  await answer("取消");
  await print();
  await expect.poll(address).toBe("/pagesBase/goods/print");
  const job = JSON.parse(await handed("label_print_list")) as { aid: number; nums: number }[];
  expect(job.map(({ aid, nums }) => [aid, nums])).toEqual(Array.from({ length: count }, () => [0, 1]));
});

test("the picture of an earlier template does not replace that of the chosen one; one job at a time", async () => {
  const goods = await makeCups();
  await hand({ label_print_list: JSON.stringify([{ id: goods, aid: 0, nums: 1 }]) });
  let release = () => {};
  // The executor of a promise runs at once, so release already ends the wait when the route is set
  // up.
  const held = new Promise<void>((done) => (release = done));
  await page.route("**/goods/downPdf?*tplId=1&*", async (route) => {
    await held;
    await route.continue();
  });
  await open("/pagesBase/goods/print?type=list");
  await figures("正在生成预览...");
  await tap("打印模板");
  await tap("大号标签 60×40");
  const picture = top().getByAltText("标签预览");
  await picture.waitFor();
  const chosen = await picture.getAttribute("src");
  // The held picture of template 1 is let go only after the chosen one is on the screen, so it
  // arrives last and would replace it if late replies were not ignored.
  release();
  await quiet();
  expect(await picture.getAttribute("src")).toBe(chosen);
  // Small chunks with a long pause stretch the job, so that the second tap on print falls into it.
  // That tap must neither open a dialog nor ask for the print data again.
  await store({ cfg_print_writeDelay: 300, cfg_print_writeChunk: 100 });
  await print();
  await answer("确定");
  await figures("打印中");
  await print();
  expect(await page.locator(".van-dialog").isVisible()).toBe(false);
  await told("打印完成");
  expect(sent("/goods/getPrintInfo")).toHaveLength(1);
});

test("a goods without items is printed from its editor by stock; who may not see prices gets none", async () => {
  const { info } = await ask("/goods/lists", { name: "电池" });
  const [goods] = info as { id: number; stock: string }[];
  await takePhone("keeper");
  // The phone was taken anew for another user, so the printer has to be remembered again.
  await store({ ...remembered, cfg_print_serviceDelay: 1 });
  await open(`/pagesMain/goods/goods?id=${goods!.id}`);
  await print();
  await page.getByText("根据库存数量").tap();
  await expect.poll(address).toBe("/pagesBase/goods/print");
  // Only whole labels can be printed: a stock of 12.7 gives 12.
  await figures(`1个商品 ${Math.trunc(Number(goods!.stock))}个标签`);
  await print();
  await answer("确定");
  await told("打印完成");
  expect(decodeURIComponent((await paper().locator("img").getAttribute("src"))!)).not.toContain("￥");
});
