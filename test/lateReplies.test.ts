/*
 * Lets replies come late, or not at all, while the user goes on scanning, editing and saving. The
 * tests hold a request back, slow it down or abort it, act in the meantime, and then look at what
 * was sent to be saved. The rule behind them is that a save waits for what is still being asked,
 * and does not go out when the answer fails. The trader posts the bills that the screens open, and
 * one goods with a known barcode is shared by the tests.
 */
import { fileURLToPath } from "node:url";
import { beforeAll, expect, test } from "vitest";
import { saveSettings } from "../server/company";
import { billKinds, type BillKind } from "../contract/bills";
import { trader } from "./bills";
import { field, handheld, line, pick, scan, slow, turnOnScanner } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, holdBack, meet, open, page, sent, shop, tap, told, top, usePhone } from "./phone";

usePhone({ browser: handheld, after: () => checkBooks(shop.db, ask) });
/** The one on the picture. */
const CODE = "6901234567892";
const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
let trade: ReturnType<typeof trader>;
let goods: number;
beforeAll(() => {
  trade = trader(shop.db, ask);
  // Stored settings could change how the bills behave, so the tests start without them.
  shop.db.run("DELETE FROM setting");
  goods = trade.goods({ name: "龙井茶", code: CODE, buy: 8, sell: 12 });
});

async function photograph() {
  await tap("扫码添加");
  await answer("确定"); // the phone has not been asked for its camera yet
  // The wait for the file chooser starts before the tap that opens it, or the event could pass
  // unnoticed.
  const choice = page.waitForEvent("filechooser");
  await page.getByRole("dialog", { name: "扫码" }).getByText("拍照").tap();
  await (await choice).setFiles(ean);
}

interface Kind {
  kind: BillKind;
  /** A new bill instead of a stored one: what its save is called. */
  word?: string;
  path?: string;
  /** Without a handheld scanner the camera finds the code. */
  enter?: () => Promise<void>;
}
const kinds: Kind[] = [
  ...(["sale", "reSale", "sor", "purchase", "rePurchase", "bor", "otPurchase", "otSale", "allocation"] as const).map(
    (kind) => ({ kind }),
  ),
  { kind: "packdis", enter: photograph },
  { kind: "roomCheck", word: "确认盘点", path: "goods/pdByCode" },
];

test.each(kinds)(
  "goods scanned onto a $kind are saved with it, or told, replies after 3 s",
  async ({ kind, word = "保存", path = "goods/getByCode", enter = () => scan(CODE) }) => {
    const { pkg, serverModule } = billKinds[kind];
    const other = trade.goods({ name: "盖碗", code: `6${Date.now()}` });
    // A bill needs a line before it can be saved, and this other goods provides it. The goods
    // being scanned can then be told apart from it in what is sent.
    const lines = [{ goods: other, nums: 1, price: 5 }];
    await shop.signIn(page, "demo");
    await turnOnScanner();
    if (kind === "roomCheck") {
      // A stock count starts as a new one, so its first line is scanned here instead of being
      // posted with a bill.
      await open(`/${pkg}/${kind}/${kind}`);
      await scan(shop.db.get<{ code: string }>("SELECT code FROM goods WHERE id = ?", other)!.code);
      await top().locator(".counted-line", { hasText: "盖碗" }).waitFor();
    } else {
      // Its price was typed: a cost that changed with what is scanned would have to be looked at first.
      const made = { ...lines[0], price: 6, total: 6 };
      const tab1 = JSON.stringify([{ ...made, attr: -1, unit: trade.unit, warehouse: trade.warehouse }]);
      const { id, reply } = await trade.post(kind, lines, { towarehouse: trade.add("warehouse"), tab1 });
      expect(reply).toMatchObject({ state: "success" });
      await open(`/${pkg}/${kind}/${kind}?id=${id}`);
      await line("盖碗").first().waitFor();
    }
    const saves = () => sent(`/${serverModule}/save`);
    const save = () => top().locator(".screen-foot").getByText(word, { exact: true }).tap();

    // The order is the point: the lookup is held, the save is tapped while it is open, and only
    // then does the lookup fail. The user must be told, and no save may have gone out without the
    // goods.
    const lose = await holdBack(path, "abort");
    await enter();
    await save();
    lose();
    await told("商品没有加入");
    expect(saves()).toHaveLength(0);

    // On the second try both replies take 3 s. The save tapped during the lookup must wait for it,
    // so the one request that goes out already holds the scanned goods with 1 piece.
    await slow(3000, path);
    await slow(3000, `${serverModule}/save`);
    await enter();
    await save();
    await expect.poll(() => saves().length).toBe(1);
    const counted = JSON.parse(saves()[0]!.tab!) as { goods: number; nums: number }[];
    expect(counted.find((row) => Number(row.goods) === goods)).toMatchObject({ nums: 1 });
    // The save has been sent but not yet answered, so this scan comes too late for it and has to
    // be reported by its code.
    if (enter !== photograph) {
      await scan(CODE); // on the screen it would be, and not on the bill
      await page.getByText(`没有加入刚扫的商品：${CODE}`).waitFor();
      await answer("确定");
    }
    await expect.poll(address).toBe("/pagesCfg/common/suc");
    // The late scan must not have caused a second save.
    expect(saves()).toHaveLength(1);
  },
);

test("a code that is answered while its line lies in the editor counts beside what was entered there", async () => {
  await shop.signIn(page, "demo");
  await turnOnScanner();
  await open("/pagesSale/sale/sale");
  const letGo = await holdBack("goods/getByCode");
  await scan(CODE); // held back
  // The second scan is answered at once and puts the line on the bill, while the first is still
  // open.
  await scan(CODE);
  await line("龙井茶").locator("h3").tap();
  await expect.poll(address).toBe("/pagesMain/goods/cartEdit");
  // Listening starts before the reply is let go, and finished() waits for its whole body. So the
  // answer has arrived before the quantity is typed.
  const answered = page.waitForResponse("**/goods/getByCode");
  letGo();
  await (await answered).finished();
  await field("数量").fill("5");
  await tap("完成");
  // 5 were entered in the editor and 1 piece came with the late reply. Either count overwriting
  // the other would show 5 or 1.
  await top().getByText("商品数量(6)").waitFor();
});

test("an assembly is saved with the cost that was asked for", async () => {
  const part = trade.goods({ name: "主板" });
  const whole = trade.goods({ name: "整机" });
  // The purchase is posted with automatic auditing on, and the assembly with it off. The purchase
  // is what gives the part its cost of 30.
  saveSettings(shop.db, { auto_auditing: "1" });
  await trade.post("purchase", [{ goods: part, nums: 2, price: 30 }]);
  saveSettings(shop.db, { auto_auditing: "0" });
  const { warehouse, unit } = trade;
  const made = { goods: whole, attr: -1, unit, warehouse, nums: 1, price: 9, discount: 100, total: 9 };
  const more = { towarehouse: warehouse, tab1: JSON.stringify([made]) };
  const { id } = await trade.post("packdis", [{ goods: part, nums: 2, price: 9 }], more);
  await shop.signIn(page, "demo");
  await open(`/pagesOther/packdis/packdis?id=${id}`);
  await line("整机").waitFor();
  // The slow reply leaves time to tap save before the cost is there.
  await slow(3000, "packdis/pullCost");
  await tap("一键获取成本");
  await tap("保存");
  await expect.poll(() => sent("/packdis/save").length).toBe(1);
  // Two parts at 30 make 60. The assembly was stored with a total of 9, which would be sent if the
  // save did not wait.
  expect(JSON.parse(sent("/packdis/save")[0]!.tab1!)).toMatchObject([{ total: 60 }]);
  await expect.poll(address).toBe("/pagesCfg/common/suc");
});

test("goods wait for what they belong to: a bill that loads, and the usual warehouse of a count", async () => {
  const { id } = await trade.post("sale", [{ goods: trade.goods({ name: "盖碗" }), nums: 1, price: 5 }]);
  await shop.signIn(page, "demo");
  await turnOnScanner();
  // The scan happens before the bill has loaded. Its line must still be there once the stored
  // lines come in.
  const showBill = await holdBack("sale/getInfo");
  await open(`/pagesSale/sale/sale?id=${id}`);
  await scan(CODE);
  showBill();
  await line("龙井茶").waitFor();

  // The chooser is asked for before the warehouse is known, and opens only after that reply.
  const tellWarehouse = await holdBack("Warehouse/state");
  await open("/pagesOther/roomCheck/roomCheck");
  await tap("选择商品");
  tellWarehouse();
  await expect.poll(address).toBe("/pagesOther/roomCheck/goodsChoose");

  await meet("room_check/getInfo", (route) => route.abort());
  await open("/pagesOther/roomCheck/roomCheck?id=1");
  await top().getByText("重新加载").waitFor();
});

test("goods never go to where another customer lives, not even when nobody knows the address of this one", async () => {
  const other = trade.add("customer", { name: "青石超市" });
  const delivery = { delivery: 1, deliveryname: "王芳", deliveryaddress: "南门外大街1号" };
  const { id } = await trade.post("sale", [{ goods: trade.goods({ name: "盖碗" }), nums: 1, price: 5 }], delivery);
  await shop.signIn(page, "demo");
  await open(`/pagesSale/sale/sale?id=${id}`);
  await line("盖碗").waitFor();
  // The stored bill has the address of its former customer. While the new customer is being looked
  // up, and after that fails, this address must not go out with the new name.
  const lose = await holdBack("customer/getInfo", "abort");
  await pick("客户", "青石超市");
  await tap("保存");
  lose();
  await told("客户资料获取失败");
  expect(sent("/sale/save")).toEqual([]);
  // The first failure stops the save. The second tap goes through with the delivery still wanted,
  // but with name and address empty.
  await tap("保存");
  await expect
    .poll(() => sent("/sale/save"))
    .toMatchObject([{ customer: String(other), delivery: "1", deliveryname: "", deliveryaddress: "" }]);
  await expect.poll(address).toBe("/pagesCfg/common/suc");
});
