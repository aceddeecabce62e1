/*
 * Checks which barcode the stock and ranking lists show for goods that come in colours. Two goods
 * are set up once, with purchases and sales: 盖碗 has codes on two of its three colours and none of
 * its own, 茶壶 has one of its own and none on its colours. The tests only read, so they share one
 * server and its data.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { saveSettings } from "../company";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;

const colours = ["红", "蓝", "白"];
/**
 * Items are numbered by place: 红 is "70", 蓝 "71" and 白 "72".
 */
const itemOf = (colour: string) => String(70 + colours.indexOf(colour));

beforeAll(async () => {
  server = await startServer();
  saveSettings(server.db, { enable_batch: "1", enable_quality: "1", auto_auditing: "1" });
  owner = await server.login();
  const shop = trader(server.db, owner);

  async function trade(name: string, code: string, codes: Record<string, string>) {
    // These figures bring the goods into every list under test: 3 bought less 1 sold leaves 2 of
    // each colour, below the tip of 99 for the stock warning, and 30 days of keeping give the
    // expiry list something to count.
    const goods = shop.goods({ name, code, stocktip: 99, quality_day: 30 });
    for (const [place, colour] of colours.entries()) {
      const item = itemOf(colour);
      server.db.insert("goods_item", { goods, item, name: colour, place });
      // A colour without a code still gets its price row, with an empty code: 白 of 盖碗 and all
      // three of 茶壶.
      server.db.insert("goods_price", { goods, slot: 0, item, code: codes[colour] ?? "" });
    }
    const lines = colours.map((colour) => ({ goods, attr: itemOf(colour), price: 5, product_time_str: "2026-03-01" }));
    const bought = lines.map((line) => ({ ...line, nums: 3 }));
    const sold = lines.map((line) => ({ ...line, nums: 1 }));
    await shop.post("purchase", bought);
    await shop.post("sale", sold);
  }
  await trade("盖碗", "", { 红: "6901", 蓝: "6902" });
  await trade("茶壶", "6900", {});
});
afterAll(() => server?.close());

interface Row {
  code?: string;
  goodsinfo?: { code: string };
  attr?: string | { name: string };
  attrFull?: string;
  attrInfo?: { name: string };
}
/**
 * Some lists give the colour as text, others as an object with a name.
 */
const nameOf = (attr: Row["attr"]) => (typeof attr === "object" ? attr.name : attr);

test.each<[string, string, Record<string, number>, (row: Row) => unknown]>([
  ["库存查询", "/room/lists", { openAttr: 1 }, (row) => row.attrFull],
  ["批次查询", "/room/lists", { openAttr: 1, isBatch: 1 }, (row) => row.attrFull],
  ["库存预警", "/room_warning/lists", { openAttr: 1 }, (row) => row.attrInfo?.name],
  ["保质期查询", "/room_expire/lists", {}, (row) => nameOf(row.attr)],
  ["商品销量排行", "/rank/goodsFormList", {}, (row) => nameOf(row.attr)],
])("the row of a colour in %s shows its own barcode, else that of the goods", async (_, path, fields, colourOf) => {
  async function barcodes(name: string) {
    const { info } = await owner(path, { name, ...fields });
    const rows = info as Row[];
    // The code stands on the row itself or within goodsinfo. `??` passes over a missing code but
    // not an empty one, so an empty barcode would show up in the result.
    return Object.fromEntries(rows.map((row) => [colourOf(row), row.code ?? row.goodsinfo?.code]));
  }
  // 白 has no code and neither has its goods, so the lists say 暂无.
  expect(await barcodes("盖碗")).toEqual({ 红: "6901", 蓝: "6902", 白: "暂无" });
  expect(await barcodes("茶壶")).toEqual({ 红: "6900", 蓝: "6900", 白: "6900" });
});

test("a row of all colours shows the goods' barcode, or the first that one of them has", async () => {
  // Without openAttr the colours share one row. 盖碗 has no code of its own, so 6901 of 红, its first
  // colour, stands in; the comparison also fails if more than one row comes back.
  const codeOf = async (name: string) => ((await owner("/room/lists", { name })).info as Row[]).map(({ code }) => code);
  expect([await codeOf("盖碗"), await codeOf("茶壶")]).toEqual([["6901"], ["6900"]]);
});
