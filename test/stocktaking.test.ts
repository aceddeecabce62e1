/*
 * Drives the stocktaking screens in a browser and checks the outcome twice: in what the phone
 * shows and in what the shop's database holds afterwards. Counts are made by typing, by batch, by
 * serial number, by scanner or in a quick count. The tests act on the topmost screen and wait for
 * its address before they go on, because a tap sent too early would land on the screen before.
 * Expected stock is worked out from figures read or posted at the start, so most tests do not
 * depend on fixed quantities.
 */
import { expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { doubleTap } from "./browser";
import { trader } from "./bills";
import { slow } from "./billWords";
import {
  address,
  answer,
  ask,
  go,
  holdBack,
  loseReply,
  meet,
  open,
  page,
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

const row = (name: string) => top().locator(".record", { hasText: name }).first();
const goodsId = (name: string) => shop.db.get<{ id: number }>("SELECT id FROM goods WHERE name = ?", name)!.id;
/**
 * The books are summed over all items and batches of the goods in one warehouse. The sum comes
 * back as decimal text, hence the conversion.
 */
const stockOf = (name: string, warehouse = "主仓库") =>
  Number(
    shop.db.get<{ left: string }>(
      `SELECT decimal(sum(amount)) AS left FROM stock WHERE goods = ? AND warehouse =
       (SELECT id FROM warehouse WHERE name = ?)`,
      goodsId(name),
      warehouse,
    )!.left,
  );
/**
 * A goods with several items can offer several such fields; this takes the first, which is enough
 * where there is one.
 */
const countOf = (name: string) => row(name).getByLabel("数量").first();

/** Plays the scanner of a handheld. */
const scan = (code: string) =>
  page.evaluate((found) => {
    // The action and the key under extras have to agree with pdaAction and pdaLabel, which
    // countWithHandheld stores on the phone before the screen opens.
    dispatchEvent(new CustomEvent("broadcast", { detail: { action: "scan", extras: { code: found } } }));
  }, code);

/**
 * Leaves the phone on the choosing screen with the count typed but not confirmed, so the caller
 * decides whether it is taken over or dropped.
 */
async function choose(name: string, nums: number) {
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  await top().getByPlaceholder("名称、简拼").fill(name);
  await page.keyboard.press("Enter");
  // Without waiting for the search to be sent, the row could be picked from the list as it stood
  // before the keyword.
  await expect.poll(() => sent("/goods/pdLists").at(-1)).toMatchObject({ keyword: name });
  // The tap ticks the row, and only then is the count filled in.
  await row(name).getByText("账面数量").tap();
  await countOf(name).fill(String(nums));
}

// Counting three fewer than the books hold gives the same difference whatever the stock is: with
// 20 on the books, 17 is typed and the line reads -(3 提).
test("goods are counted, survive a reload, and the books then hold what lies on the shelf", async () => {
  const name = "清风软抽面巾纸";
  const before = stockOf(name);
  await open("/pagesOther/roomCheck/roomCheck");
  // The warehouse fills itself in after the screen opens. Goods are chosen only once it is there,
  // since the book quantities belong to it.
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
  await choose(name, before - 3);
  await row(name).getByText("-(3 提)").waitFor();
  await tap("确认选择(1)");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  await row(name).getByText("-(3 提)").waitFor();
  // The reload throws away whatever the page held in memory, so the line can come back only from
  // what was kept outside it.
  await page.reload();
  await row(name).getByText("-(3 提)").waitFor();
  // Two quick taps must still make one bill, which the count of save requests at the end confirms.
  await doubleTap(top().locator(".screen-foot").getByText("确认盘点"));
  await expect.poll(address).toBe("/pagesCfg/common/suc");
  expect(stockOf(name)).toBe(before - 3);
  expect(sent("/room_check/save")).toHaveLength(1);
});

// Typing a number is not enough to change the count: leaving by the arrow asks first, and after 确定
// the list has no line for the goods.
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
  // The typed number has to outlive a reload here as well, before anything was confirmed.
  await page.reload();
  await expect.poll(() => countOf(name).inputValue()).toBe("77");
  await tap("确定修改");
  await expect.poll(address).toBe("/pagesRoom/room/detail");
  // Seeing 77.00 proves that the detail screen fetched its figures again; the database is read
  // only after that, when the booking is done.
  await top().getByText("77.00").first().waitFor();
  expect(stockOf(name)).toBe(77);
});

test("batches and serial numbers are counted on their own screens, and booked as the line shows", async () => {
  // Both kinds of tracking are switched on before the screen opens, as the buttons for batches and
  // serial numbers are needed below.
  saveSettings(shop.db, { enable_batch: "1", enable_serial: "1" });
  const [battery, lamp] = ["星桥7号碱性电池", "星桥LED护眼台灯"] as const;
  const before = { battery: stockOf(battery), lamp: stockOf(lamp) };
  await open("/pagesOther/roomCheck/roomCheck");
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
  await tap("选择商品");
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  // The order of ticking matters: the battery comes first here and is expected as the first line
  // of the count later on.
  for (const name of [battery, lamp]) await row(name).getByText("账面数量").tap();

  await row(battery).getByText("盘批次").first().tap();
  await expect.poll(address).toBe("/pagesOther/roomCheck/batchChoose");
  await top().locator(".record").first().getByText("账面数量").tap();
  // One 箱 fewer on the screen is 40 fewer in the books, which are kept in the small unit; the
  // check after saving subtracts 40 for that reason.
  await top().getByLabel("减少").tap();
  await page.goBack(); // the phone's own Back keeps the count, too
  await row(battery).getByText("-(1 箱)").waitFor();

  await row(lamp).getByText("盘串码").tap();
  await expect.poll(address).toBe("/pagesOther/roomCheck/snChoose");
  // Each row stands for one piece, so striking one out makes the lamp's count one 台 lower.
  await top().locator(".serial-row").first().getByText("删除").tap();
  await answer("确定");
  await tap("确定");
  await row(lamp).getByText("-(1 台)").waitFor();

  await tap("确认选择(2)");
  // As they were ticked, walking along the shelf.
  await expect.poll(() => top().locator(".counted-line").first().textContent()).toContain(battery);
  // A tap on a finished line opens its editor; the note written there is looked for again in the
  // saved bill.
  await row(lamp).tap();
  await expect.poll(address).toBe("/pagesOther/roomCheck/edit");
  await top().getByPlaceholder("请输入备注").fill("走廊");
  await tap("确定");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  await top().locator(".screen-foot").getByText("确认盘点").tap();
  // Saving takes a moment, so the lamp's stock is polled. The battery is then read just once,
  // which relies on both lines being booked together.
  await expect.poll(() => stockOf(lamp)).toBe(before.lamp - 1);
  expect(stockOf(battery)).toBe(before.battery - 40);

  await expect.poll(address).toBe("/pagesCfg/common/suc");
  await tap("查看单据详情");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  const detail = top().locator(".counted-detail");
  await row(battery).tap();
  await detail.getByText("批次列表").waitFor();
  expect(await detail.locator(".record-facts").count()).toBe(1);
  // A saved bill is for reading only: its detail must hold no field to type in.
  expect(await detail.locator("input, textarea").count()).toBe(0);
  await page.goBack(); // closes it
  await detail.waitFor({ state: "hidden" });
  await row(lamp).tap();
  await detail.getByText("走廊").waitFor();
  // The bill lists the numbers that were found, not the one struck out, so there is one row fewer
  // than there were lamps.
  expect(await detail.locator(".serial-row").count()).toBe(before.lamp - 1);
});

// With the list still on its way, NEW-1 is the only number the screen knows. Taken as the whole
// count, it would turn the lamps on the books into a loss.
test("a serial number that is entered before the books' list has come does not write off the others", async () => {
  saveSettings(shop.db, { enable_serial: "1" });
  const name = "星桥LED护眼台灯";
  await open("/pagesOther/roomCheck/roomCheck");
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
  await tap("选择商品");
  await row(name).getByText("账面数量").tap();
  // The hold has to be in place before the serial screen opens, because opening it sends the
  // request.
  const letGo = await holdBack("serial/pdLists");
  await row(name).getByText("盘串码").tap();
  await top().getByPlaceholder("请输入序列号").fill("NEW-1");
  await tap("确认新增");
  await page.goBack();
  // The list is let through only after the screen was left, so its answer arrives late and must
  // still be joined with the new number.
  letGo();
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  // One new number beside the untouched old ones is a gain of exactly 1 台.
  await expect.poll(() => row(name).getByText("盈亏数量").innerText()).toBe("盈亏数量：1 台");
});

const counted = (text: string) => top().locator(".counted-line").getByText(`实际数量：${text}`).waitFor();
/** What a scanner sends again at once is dropped: only time tells it from the next piece. */
const passEcho = () => page.waitForTimeout(150);
/**
 * Takes a fresh phone with an Android user agent and stores the scanner's settings before opening
 * the screen. The warehouse must be filled in before the first scan.
 */
async function countWithHandheld() {
  await takePhone("demo", { userAgent: "Mozilla/5.0 (Linux; Android 14)" });
  await store({ pdaOpen: "true", pdaAction: "scan", pdaLabel: "code" });
  await open("/pagesOther/roomCheck/roomCheck");
  await expect.poll(() => top().getByPlaceholder("请选择盘点仓库").inputValue()).toBe("主仓库");
}

test("scans count on after a reload, and one that is heard while a quick count is matched is in it", async () => {
  // Picks one of the barcodes with a slot above zero; a scan of it counts a whole 箱.
  const { code: carton } = shop.db.get<{ code: string }>(
    "SELECT barcode.code FROM barcode JOIN goods ON goods.id = goods WHERE name = '云柔原木抽纸' AND slot > 0",
  )!;
  await countWithHandheld();
  await scan(carton);
  await counted("1 箱");
  await page.reload();
  await counted("1 箱");
  // The lookup of the scanned code is held until the editor has been opened over the list, so the
  // answer reaches a screen that is no longer on top.
  await page.route("**/goods/pdByCode", async (route) => {
    await top().locator(".counted-line").tap();
    await expect.poll(address).toBe("/pagesOther/roomCheck/edit");
    await route.continue();
  });
  // The wait is set up before the scan; begun afterwards, it could miss a quick response.
  const answered = page.waitForResponse("**/goods/pdByCode");
  await scan(carton); // answered under the editor
  await (await answered).finished();
  await expect.poll(address).toBe("/pagesOther/roomCheck/edit");
  // Reloading in the editor drops the list beneath it from memory. The second 箱 shows after going
  // back only if it was already stored.
  await page.reload();
  await top().getByText("盘点商品").waitFor();
  await page.goBack();
  await counted("2 箱");

  await tap("快扫");
  await answer("确定");
  await expect.poll(address).toBe("/pagesOther/roomCheck/quick");
  await scan(carton);
  await page.route("**/goods/pdQuickLists", async (route) => {
    // Scans one more piece while the quick count is being matched. Only the first request does so,
    // or each further matching would add another piece and never come to rest.
    if (sent("/goods/pdQuickLists").length === 1) await scan(carton);
    await route.continue();
  });
  // Keeps the scan made during matching from being dropped as an echo of the one just before.
  await passEcho();
  await tap("确定盘点");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  // One piece scanned before the matching and one during it make 2 箱. Had they been added to the 2
  // 箱 counted earlier, it would be 4.
  await counted("2 箱");
  await scan(carton);
  await counted("3 箱");
});

test("改库存 of one item among several changes that one", async () => {
  const goods = goodsId("星桥编织数据线");
  // Gives one figure for each attr in a fixed order, so that two readings can be compared place by
  // place.
  const items = () =>
    shop.db
      .all<{ left: string }>(
        `SELECT decimal(sum(amount)) AS left FROM stock WHERE goods = ? AND warehouse =
         (SELECT id FROM warehouse WHERE name = '主仓库') GROUP BY attr ORDER BY attr`,
        goods,
      )
      .map(({ left }) => Number(left));
  const before = items();
  const { id } = shop.db.get<{ id: number }>("SELECT id FROM warehouse WHERE name = '主仓库'")!;
  // With a goods and isQuick in the address, the count screen leads straight on to the choosing
  // screen.
  await go(`/pagesOther/roomCheck/roomCheck?warehouse=${id}&warehouseDis=主仓库&goodsId=${goods}&isQuick=1`);
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
  await top().locator(".record").nth(1).getByLabel("数量").fill("7");
  await tap("确定修改");
  // Keeps only the items that differ from before: stock of 5, 9, 4 turning into 5, 7, 4 leaves
  // just 7. The second item must not have been 7 at the outset.
  await expect.poll(() => items().filter((left, at) => left !== before[at])).toEqual([7]);
});

test("a refused serial number leads to the list that it stands in", async () => {
  saveSettings(shop.db, { enable_serial: "1" });
  const name = "星桥LED护眼台灯";
  // A sum of moves of 1 means that the number is still in stock. It is paired with a warehouse
  // other than the one in its entry, where counting it must be refused.
  const { code, elsewhere, called } = shop.db.get<Record<string, string>>(
    `SELECT code, warehouse.id AS elsewhere, warehouse.name AS called FROM book_serial book
     JOIN warehouse ON warehouse.id <> book.warehouse WHERE goods = ? GROUP BY code HAVING sum(moved) = 1 LIMIT 1`,
    goodsId(name),
  )!;
  await open(`/pagesOther/roomCheck/roomCheck?warehouse=${elsewhere}&warehouseDis=${called}`);
  await tap("选择商品");
  await row(name).getByText("账面数量").tap();
  await row(name).getByText("盘串码").tap();
  await top().getByPlaceholder("请输入序列号").fill(code!);
  // The number was typed but not added with 确认新增; 确定 takes it along all the same, as the refusal
  // below names it.
  await tap("确定");
  await tap("确认选择(1)");
  await top().locator(".screen-foot").getByText("确认盘点").tap();
  await page.getByText(`[ ${name} ]第1行串码【${code}】状态不正确`).waitFor();
  await answer("确定");
  await expect.poll(address).toBe("/pagesOther/roomCheck/snChoose");
  await top().locator(".serial-row", { hasText: code }).getByText("状态不正确").waitFor();
});

test("a handheld scanner counts, a removed line starts anew, and a quick count replaces the lines", async () => {
  const name = "清风软抽面巾纸";
  const { code } = shop.db.get<{ code: string }>("SELECT code FROM goods WHERE name = ?", name)!;
  await countWithHandheld();
  await scan(code);
  await counted("1 提");
  await scan(code);
  await counted("2 提");
  await top().getByLabel("更多").tap();
  await page.locator(".van-action-sheet").getByText("删除").tap();
  await answer("确定");
  // The line has to be gone before the next scan, which then starts at 1 instead of making 3.
  await expect.poll(() => top().locator(".counted-line").count()).toBe(0);
  await scan(code);
  await counted("1 提");

  await tap("快扫");
  await answer("确定");
  await expect.poll(address).toBe("/pagesOther/roomCheck/quick");
  // Two pieces of a known goods and one code that matches nothing. The pause lets the repeated
  // code count as a second piece.
  for (const next of [code, code, "nothing"]) {
    await scan(next);
    await passEcho();
  }
  // The first attempt stops at a message because of the unknown code. Once its marked row is
  // deleted, the second goes through.
  await tap("确定盘点");
  await answer("确定");
  await top().locator(".danger").getByLabel("删除").tap();
  await answer("确定");
  await tap("确定盘点");
  await expect.poll(address).toBe("/pagesOther/roomCheck/roomCheck");
  // The quick count's 2 stands in place of the 1 scanned earlier; added together they would show
  // 3.
  await counted("2 提");
});

test("serial numbers that were only looked at are not counted; confirmed or emptied they are", async () => {
  const trade = trader(shop.db, ask);
  const name = "落地灯";
  const goods = trade.goods({ name });
  // Three pieces are bought while serial numbers are off and two after they are on, so the books
  // hold 5 pieces but only the numbers L1 and L2.
  saveSettings(shop.db, { enable_serial: "0" });
  await trade.post("purchase", [{ goods, nums: 3, price: 10 }]);
  saveSettings(shop.db, { enable_serial: "1" });
  await trade.post("purchase", [{ goods, nums: 2, price: 10, serial: "L1,L2" }]);
  const { name: called } = shop.db.get<{ name: string }>("SELECT name FROM warehouse WHERE id = ?", trade.warehouse)!;
  await open(`/pagesOther/roomCheck/roomCheck?warehouse=${trade.warehouse}&warehouseDis=${called}`);
  await tap("选择商品");
  await row(name).getByText("账面数量").tap();
  // Joins the fixed count and the difference into one text, such as 5无盈亏 for five pieces and no
  // difference.
  const shown = async () =>
    (await row(name).locator(".count-fixed").innerText()) + (await row(name).locator("b").innerText());
  const list = async () => {
    await row(name).getByText("盘串码").tap();
    await expect.poll(address).toBe("/pagesOther/roomCheck/snChoose");
  };
  const isBack = () => expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");

  await list();
  await expect.poll(() => top().locator(".serial-row").count()).toBe(2);
  await top().getByLabel("返回").tap();
  await isBack();
  // Looking at the two numbers and going back must not turn the count into 2.
  expect(await shown()).toBe("5无盈亏");
  await list();
  await expect.poll(() => top().locator(".serial-row").count()).toBe(2);
  await tap("确定");
  await isBack();
  // Confirming the same list does count it: 2 are there, so 3 of the 5 are missing.
  await expect.poll(shown).toMatch(/^2-\(3/);
  await list();
  await tap("清空");
  await answer("确定");
  await page.goBack();
  await isBack();
  // An emptied list is a change, so it counts even when left by the phone's Back: none there, 5
  // missing.
  await expect.poll(shown).toMatch(/^0-\(5/);
});

test.each([300, 3000])(
  "a count by serial numbers in a hurry is booked once, beside what is sold meanwhile, replies after %i ms",
  async (delay) => {
    const trade = trader(shop.db, ask);
    const name = `壁灯${delay}`;
    const goods = trade.goods({ name });
    saveSettings(shop.db, { enable_serial: "1" });
    const serial = [1, 2, 3, 4].map((at) => `W${delay}-${at}`);
    await trade.post("purchase", [{ goods, nums: 4, price: 10, serial: serial.join(",") }]);
    const { name: called } = shop.db.get<{ name: string }>("SELECT name FROM warehouse WHERE id = ?", trade.warehouse)!;
    await slow(delay);
    await open(`/pagesOther/roomCheck/roomCheck?warehouse=${trade.warehouse}&warehouseDis=${called}`);
    await tap("选择商品");
    await row(name).getByText("账面数量").tap();
    await row(name).getByText("盘串码").tap();
    // Leaves three of the four numbers. The sums below hold only if this row is not the fourth
    // number, which is sold meanwhile.
    await top().locator(".serial-row").first().getByText("删除").tap();
    await answer("确定");
    await doubleTap(top().getByText("确定", { exact: true }));
    await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");
    await row(name).getByText("-(1").waitFor();
    await tap("确认选择(1)");
    await row(name).getByText("实际数量：3").waitFor();
    await trade.post("sale", [{ goods, nums: 1, price: 20, serial: serial[3] }]); // on another phone
    // The first save gets no reply through to the phone, which then cannot know whether it was
    // booked and has to send it again.
    await meet("room_check/save", loseReply);
    const save = top().locator(".screen-foot").getByText("确认盘点");
    await doubleTap(save);
    await told("您的网络开小差了");
    await doubleTap(save);
    await expect.poll(address).toBe("/pagesCfg/common/suc");
    // Of 4 pieces one is missing and one was sold during the count, which leaves 2. Writing the
    // counted 3 into the books would undo the sale.
    expect(stockOf(name, called)).toBe(2);
    const counts = shop.db.all("SELECT DISTINCT bill FROM book_serial WHERE module = 'roomCheck' AND goods = ?", goods);
    // Four taps and a lost reply must still end in a single bill.
    expect(counts).toHaveLength(1);
  },
);
