/*
 * Checks labels through the server's own routes, from stored goods to printer commands and the
 * preview picture. The tests share one server and log in once, so goods made by one test are still
 * there for the next. Printer lines are read back into marks, which lets positions, bars and
 * copies be compared without a printer.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import { sign, type Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { labelLines, type LabelGoods, type LabelTemplate } from "../../contract/labels/job";
import { readLabels } from "../../contract/labels/label";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
});
// The server is undefined if its start failed, and that first error should remain the one
// reported.
afterAll(() => server?.close());

interface Info {
  cmd: LabelTemplate;
  goodsList: LabelGoods[];
}
type Wanted = { id: number; aid: string | number }[];
/**
 * The wanted list travels as JSON text. The default for ask is read at each call, by when the
 * login has set it.
 */
const infoOf = async (wanted: Wanted, ask = owner, tplId = "1") =>
  (await ask("/goods/getPrintInfo", { id: JSON.stringify(wanted), tplId })).info as Info;

test.each(["1", "2"])("whatever a goods is called, everything stands on its label (template %s)", async (tplId) => {
  // One row for each hard case: texts far too long, a quote within a name, a code that needs the
  // finer bars with a price of zero, and a code too wide for any bars.
  const goods = [
    { name: "一个特别特别长的商品名称".repeat(5), spec: "12 支 × 500 毫升 ".repeat(4), retail: 1_234_567.89 },
    { name: '8" 盘', code: "6901234567892", retail: 12 },
    { name: "短", code: "ABCDEFGHIJKLM-123", retail: 0 },
    { name: "无", code: "A".repeat(60) },
  ].map((row) => ({ id: shop.goods(row), aid: 0 }));
  const { cmd, goodsList } = await infoOf(goods, owner, tplId);
  // With byStock off the copies come from nums, so each of the four labels is expected twice.
  const job = { entries: goods.map((one) => ({ ...one, nums: 2 })), byItem: false, byStock: false };
  const labels = readLabels(labelLines(cmd, goodsList, job).join("\r\n"));
  expect(labels.map(({ copies }) => copies)).toEqual([2, 2, 2, 2]);
  for (const { marks, height } of labels) {
    const bars = marks.find(({ type }) => type === "barcode");
    for (const mark of marks) {
      // The lower edge of every filled text must lie above the bars, or above the label's end
      // where there are none.
      if (mark.type === "text" && mark.text) expect(mark.y + 24 * mark.scale[1]).toBeLessThan(bars?.y ?? height);
    }
  }
  const barcodes = labels.map(({ marks }) => marks.flatMap((mark) => (mark.type === "barcode" ? [mark.text] : [])));
  // Sixty letters fit neither bar field, so the last label has no bars, just like the first, which
  // has no code.
  expect(barcodes).toEqual([[], ["6901234567892"], ["ABCDEFGHIJKLM-123"], []]);
  // A retail of zero prints no price at all, rather than ￥0.00.
  expect(goodsList.map(({ price }) => price)).toEqual(["￥1234567.89", "￥12.00", "", ""]);
});

test("a goods has a label for each of its items, or for the wanted one, with its own stock; hidden prices are not there", async () => {
  const goods = shop.goods({ name: "四色杯", retail: 9 });
  ["71", "72", "73", "74"].forEach((item, place) => {
    server.db.insert("goods_item", { goods, item, name: `色${item}`, place });
  });
  const { goodsList } = await infoOf([{ id: goods, aid: 0 }]);
  expect(goodsList.map(({ attr_id, detail }) => [attr_id, detail])).toEqual(
    ["71", "72", "73", "74"].map((item) => [item, `色${item}`]),
  );
  const keeper = await server.login("keeper");
  // The match also fixes the length of the list, so the other three items must be absent. The
  // keeper may not see sale prices.
  expect((await infoOf([{ id: goods, aid: "73" }], keeper)).goodsList).toMatchObject([{ attr_id: "73", price: "" }]);
  expect(await infoOf([{ id: goods, aid: 0 }], owner, "99")).toMatchObject({ cmd: null });
});

test("a thousand goods still have a preview; a failed one is no picture", async () => {
  const { token } = (await server.call("/login/does", { username: "demo", password: "test-password" })).info as {
    token: string;
  };
  const id = shop.goods({ name: "A<b>杯" });
  async function picture(wanted: unknown, tplId = 1) {
    // The link takes the wanted list as base64 of its JSON, unlike getPrintInfo, which takes the
    // JSON itself.
    const fields = { token, tplId, id: Buffer.from(JSON.stringify(wanted)).toString("base64") };
    const reply = await fetch(`${server.address}/api/goods/downPdf?${new URLSearchParams(sign(server.keys, fields))}`);
    return { status: reply.status, text: await reply.text() };
  }
  // No item bears this aid, so a thousand entries yield no label and the reply is a refusal.
  const { status, text } = await picture(Array.from({ length: 1000 }, () => ({ id: String(id), aid: "123_4567" })));
  expect([status, text]).toEqual([400, "未获取到打印数据"]);
  const many = await picture(Array.from({ length: 1000 }, () => ({ id: String(id), aid: 0 })));
  expect(many.status).toBe(200);
  // The name becomes part of the SVG markup, so its angle brackets must arrive escaped.
  expect(many.text).toContain("A&#60;b&#62;杯");
  expect(many.text).toContain("仅预览前60种标签");
  expect((await picture([{ id, aid: 0 }], 9)).status).toBe(400);
});
