import { fileURLToPath } from "node:url";
import { beforeAll, expect, test } from "vitest";
import { billKinds, type PageModule } from "../contract/bills";
import { trader } from "./bills";
import { handheld, line, scan, slow, turnOnScanner } from "./billWords";
import { checkBooks } from "./invariants";
import { address, answer, ask, meet, open, page, sent, shop, tap, told, top, usePhone } from "./phone";

usePhone({ browser: handheld, after: () => checkBooks(shop.db, ask) });
/** The one on the picture. */
const CODE = "6901234567892";
const ean = fileURLToPath(new URL("./pictures/ean13.png", import.meta.url));
let trade: ReturnType<typeof trader>;
let goods: number;
beforeAll(() => {
  trade = trader(shop.db, ask);
  shop.db.run("DELETE FROM setting");
  goods = trade.goods({ name: "龙井茶", code: CODE, buy: 8, sell: 12 });
});

async function photograph() {
  await tap("扫码添加");
  await answer("确定"); // the phone has not been asked for its camera yet
  const choice = page.waitForEvent("filechooser");
  await page.getByRole("dialog", { name: "扫码" }).getByText("拍照").tap();
  await (await choice).setFiles(ean);
}

interface Kind {
  kind: PageModule;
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
    const lines = [{ goods: other, nums: 1, price: 5 }];
    await shop.signIn(page, "demo");
    await turnOnScanner();
    if (kind === "roomCheck") {
      await open(`/${pkg}/${kind}/${kind}`);
      await scan(shop.db.get<{ code: string }>("SELECT code FROM goods WHERE id = ?", other)!.code);
      await top().locator(".counted-line", { hasText: "盖碗" }).waitFor();
    } else {
      const tab1 = JSON.stringify([{ ...lines[0], attr: -1, unit: trade.unit, warehouse: trade.warehouse, total: 5 }]);
      const { id, reply } = await trade.post(kind, lines, { towarehouse: trade.add("warehouse"), tab1 });
      expect(reply).toMatchObject({ state: "success" });
      await open(`/${pkg}/${kind}/${kind}?id=${id}`);
      await line("盖碗").first().waitFor();
    }
    const saves = () => sent(`/${serverModule}/save`);
    const save = () => top().locator(".screen-foot").getByText(word, { exact: true }).tap();

    let lose = () => {};
    const isSaving = new Promise<void>((done) => (lose = done));
    await meet(path, (route) => isSaving.then(() => route.abort()));
    await enter();
    await save();
    lose();
    await told("商品没有加入");
    expect(saves()).toHaveLength(0);

    await slow(3000, path);
    await slow(3000, `${serverModule}/save`);
    await enter();
    await save();
    await expect.poll(() => saves().length).toBe(1);
    const counted = JSON.parse(saves()[0]!.tab!) as { goods: number; nums: number }[];
    expect(counted.find((row) => Number(row.goods) === goods)).toMatchObject({ nums: 1 });
    if (enter !== photograph) {
      await scan(CODE); // on the screen it would be, and not on the bill
      await page.getByText(`没有加入刚扫的商品：${CODE}`).waitFor();
      await answer("确定");
    }
    await expect.poll(address).toBe("/pagesCfg/common/suc");
    expect(saves()).toHaveLength(1);
  },
);
