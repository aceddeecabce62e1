/*
 * Checks receipts from the posting of a bill to the bytes for the printer. The tests share one
 * server and its owner's login, started before the first and closed after the last, so settings
 * that one test changes are put back at its end where the next would notice them. Bills are posted
 * through a trader, read back with getData, and compared either as data or, via receiptBuffer and
 * readPaper, as what stands on the paper. Pictures are drawn by a small PNG writer and put
 * straight into the server's folder, then read back as rasters.
 */
import { crc32, deflateSync } from "node:zlib";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { hexToBinary } from "../../contract/receipt/commands";
import { readPaper } from "../../contract/receipt/paper";
import { receiptBuffer, type ReceiptData, type ReceiptSettings } from "../../contract/receipt/receipt";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { startServer } from "../../test/server";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// Where the start failed there is no server, and the question mark keeps a second error from
// covering the first.
afterAll(() => server?.close());

type Settings = ReceiptSettings & { imgInfo: { imgs: string[]; imgsBig: string[] } };
const settings = async (part = "prints", fields = {}) =>
  (await owner(`/${part}/getSet`, fields)).info as unknown as Settings;
/**
 * Another ask reads the same bill as another user, whose rights then decide what comes back.
 */
const dataOf = async (id: number, part = "prints", ask = owner) =>
  (await ask(`/${part}/getData`, { id })).info as unknown as ReceiptData;

test("a receipt says what the customer owed before and after it, also once he has paid", async () => {
  const shop = trader(server.db, owner);
  const goods = shop.goods({ code: "690", spec: "500ml" });
  const sell = (price: number, time: string, more = {}) =>
    shop.post("sale", [{ goods, nums: 2.5, price }], { time, ...more });
  // 2.5 pieces at 200 make the 500.00 that the next bill finds as the earlier debt.
  await sell(200, "2026-03-01 10:00:00");
  // 2.5 × 10.82 = 27.05, of which 0.05 is paid at once. So 27.00 is added to the debt, and 500.00
  // becomes 527.00.
  const { id } = await sell(10.82, "2026-03-02 10:00:00", { money: 0.05 });
  const expected = { qqarrears: "500.00", bdarrears: "27.00", arrears: "527.00", money: "0.05", actual: "27.05" };
  // The sum in words needs 零 here, because 27.05 has no tenths between its yuan and its 5
  // hundredths.
  expect((await dataOf(id)).data).toMatchObject({ ...expected, big_actual: "贰拾柒元零伍分", allnum: "2.5" });
  await shop.receive(300);
  // Entered last but dated between the two sales, so its 2.5 × 1 counts as earlier debt: 502.50
  // before the bill and 529.50 after it. The 300 received in the meantime changes neither figure.
  await sell(1, "2026-03-01 23:00:00");
  expect((await dataOf(id)).data).toMatchObject({ qqarrears: "502.50", arrears: "529.50" });
  // The customer's ledger must hold the same balance as the receipt, otherwise the two would
  // contradict each other.
  const ledger = (await owner("/receivable_arrears/flowNew", { customer: shop.customer })).info as { dqqk: string }[];
  expect(ledger.map(({ dqqk }) => dqqk)).toContain("529.50");
  expect((await dataOf(id)).data.goods).toMatchObject([{ code: "690", spec: "/500ml", nums: "2.5", price: "10.82" }]);

  // A purchase with an empty method: nothing was owed before it, and its own 8.00 is still added.
  const draft = await shop.post("purchase", [{ goods, nums: 1, price: 8 }], { method: "" });
  expect((await dataOf(draft.id, "prints_purchase")).data).toMatchObject({ qqarrears: "0.00", arrears: "8.00" });
});

test("a receipt names the price before its discount and after it, both with tax", async () => {
  const shop = trader(server.db, owner);
  // 10 less a tenth is 9, and 13% tax on that is 1.17, which gives 10.17.
  const agreed = { goods: shop.goods(), nums: 1, discount: 0.9, tax_rate: 13, tax: 1.17, tax_total: 10.17 };
  const { id } = await shop.post("sale", [
    { ...agreed, price: 10, discountprice: 9, total: 9, tax_price: 10.17, tax_discountprice: 10.17 },
    { ...agreed, price: 10, discountprice: 9, total: 9, tax_price: 11.3, tax_discountprice: 10.17 },
  ]);
  // The lines differ in tax_price alone: the first sends 10.17, already discounted, the second
  // 11.3. Both must print 11.30, since 10 × 1.13 = 11.30 and 11.30 × 0.9 = 10.17.
  const printed = { price: "11.30", discount: "0.9", discountPrice: "10.17", total: "10.17" };
  expect((await dataOf(id)).data.goods).toMatchObject([printed, printed]);
});

/** Goods that are sold in these colours and sizes: 1 is 红, 2 蓝, 7 S and 8 M. */
function clothes(shop: ReturnType<typeof trader>, items: string[]) {
  const goods = shop.goods();
  // The names belong to the values that item codes are made of, so "1_8" is 红 in M.
  Object.entries({ 1: "红", 2: "蓝", 7: "S", 8: "M" }).forEach(([id, name]) =>
    server.db.update("attr", Number(id), { name }),
  );
  items.forEach((item, place) => server.db.insert("goods_item", { goods, item, name: "", place }));
  return goods;
}

test("sizes become columns, and the pieces of a colour one row", async () => {
  // The switch holds for the whole server, so the test turns it off again at its end.
  await owner("/prints/updatePf", { isPf: 1 });
  const shop = trader(server.db, owner);
  const items = ["1_8", "1_7", "2_8"];
  const goods = clothes(shop, items);
  // Each item has a barcode of its own, such as 691_8 and 691_7, so that a row of several sizes
  // has none that fits all.
  for (const item of items) server.db.insert("goods_price", { goods, slot: 0, item, code: `69${item}` });
  const line = (attr: string, nums: number) => ({ goods, attr, nums, price: 9 });
  // M is sold before S, yet the columns must come as S, M: they are sorted by the number of the
  // size, 7 before 8.
  const { id } = await shop.post("sale", [line("1_8", 3), line("2_8", 1), line("1_7", 2)]);
  const { tHeadArr, data } = await dataOf(id);
  expect(tHeadArr!.map(({ title }) => title)).toEqual(["S", "M"]);
  // Red has 2 + 3 = 5 pieces at 9, which is 45.00, and loses its code because its two sizes differ
  // in it. Blue has a single size and keeps 692_8.
  expect(data.goods).toMatchObject([
    { code: "", spec: "/红", attr7: "2", attr8: "3", nums: "5", total: "45.00" },
    { code: "692_8", spec: "/蓝", attr8: "1", nums: "1", total: "9.00" },
  ]);
  await owner("/prints/updatePf", { isPf: 0 });
});

test("sizes that are taxed differently have a row each, so that quantity and price give the amount", async () => {
  await owner("/prints/updatePf", { isPf: 1 });
  const shop = trader(server.db, owner);
  const goods = clothes(shop, ["1_7", "1_8"]);
  const line = (attr: string, taxed: number) => ({
    goods,
    attr,
    nums: 1,
    price: 100,
    tax_price: taxed,
    tax_discountprice: taxed,
    tax_total: taxed,
  });
  // The same colour at two taxed prices. In one row it would read 2 pieces and 213.00, which
  // neither 100 nor 113 gives when multiplied.
  const { id } = await shop.post("sale", [line("1_7", 100), line("1_8", 113)], { invoice_open: 1 });
  expect((await dataOf(id)).data.goods).toMatchObject([
    { attr7: "1", nums: "1", discountPrice: "100.00", total: "100.00" },
    { attr8: "1", nums: "1", discountPrice: "113.00", total: "113.00" },
  ]);
  await owner("/prints/updatePf", { isPf: 0 });
});

test("a size whose value is gone keeps its name for the others", async () => {
  await owner("/prints/updatePf", { isPf: 1 });
  const shop = trader(server.db, owner);
  const kept = clothes(shop, ["1_8"]);
  const dropped = clothes(shop, ["1_8"]);
  const { id } = await shop.post(
    "sale",
    [kept, dropped].map((goods) => ({ goods, attr: "1_8", nums: 3, price: 9 })),
  );
  // Both goods were sold in size 8, but one item now has an empty name. Such a line counts as
  // having no size, so it cannot replace the heading "M" that the other line gives.
  server.db.run("UPDATE goods_item SET name = '' WHERE goods = ?", dropped);
  expect((await dataOf(id)).tHeadArr).toEqual([{ title: "M", field: "attr8" }]);
  await owner("/prints/updatePf", { isPf: 0 });
});

test("two who change two fields keep both, and a sale's settings reach no return", async () => {
  const set = (fieldId: string, text: string, ifShow: number, part = "prints") =>
    owner(`/${part}/upSet`, { fieldId, text, ifShow, fieldname: text });
  // Sent at the same time on purpose: each call writes the row of its own field, so neither may
  // undo the other.
  await Promise.all([set("code", "条码", 2), set("number", "编码", 1)]);
  expect((await settings()).cfg).toEqual([
    { fieldid: "code", text: "条码", ifshow: 2 },
    { fieldid: "number", text: "编码", ifshow: 1 },
  ]);
  expect((await settings("prints_re_sale")).cfg).toEqual([]);
  // The earlier debt is no field of a return's paper, so the name is refused before anything is
  // stored.
  expect(await set("bdarrears", "x", 1, "prints_re_sale")).toMatchObject({ state: "error" });
  await owner("/prints/resetSet");
  expect((await settings()).cfg).toEqual([]);
});

test("a discount stands on the receipt until somebody has unticked it, also under a name of the company's own", async () => {
  const shop = trader(server.db, owner);
  const lines = [{ goods: shop.goods(), nums: 1, price: 10 }];
  // 10 less 9 paid leaves the discount of 1.00 that the paper must show.
  const { id } = await shop.post("sale", lines, { discount: 9, actual: 9 });
  const set = (ifShow: number) =>
    owner("/prints/upSet", { fieldId: "discount_val_full", text: "让利", ifShow, fieldname: "优惠金额" });
  const receipt = async () =>
    JSON.stringify(readPaper(receiptBuffer("sale", await settings(), await dataOf(id), ""), 48));
  // 0 renames the field without hiding it; only 2 means that somebody has unticked it.
  await set(0);
  expect(await receipt()).toContain("让利:1.00");
  await set(2);
  expect(await receipt()).not.toContain("让利");
  await owner("/prints/resetSet");
});

/** All black, in four colours a dot. */
function blackPng(width: number, height: number): Buffer {
  // Length, type, data and checksum. The checksum covers type and data, but not the length.
  const chunk = (type: string, data: Buffer) => {
    const length = Buffer.alloc(4);
    const sum = Buffer.alloc(4);
    length.writeUInt32BE(data.length);
    const body = Buffer.concat([Buffer.from(type), data]);
    sum.writeUInt32BE(crc32(body));
    return Buffer.concat([length, body, sum]);
  };
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  // Eight bits a colour, and kind 6: red, green, blue and cover. The three bytes after them stay
  // 0, which means the usual compression and filters, and no interlacing.
  head.set([8, 6], 8);
  // Each row begins with its filter, 0 for none. Every dot ends in 255, full cover; with 0 there
  // it would be read as white paper.
  const row = Buffer.concat([Buffer.of(0), Buffer.alloc(width * 4, Buffer.of(0, 0, 0, 255))]);
  const rows = deflateSync(Buffer.concat(Array.from({ length: height }, () => row)));
  const sign = Buffer.from("89504e470d0a1a0a", "hex");
  return Buffer.concat([sign, chunk("IHDR", head), chunk("IDAT", rows), chunk("IEND", Buffer.alloc(0))]);
}

function storePicture(name: string, width: number, height: number) {
  const folder = join(server.db.folder, "files");
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, name), blackPng(width, height));
}

test("pictures come as commands for the paper's width, below or beside each other", async () => {
  storePicture("black.png", 1000, 100);
  // The middle one was never stored. It must be passed over without taking the other two with it.
  const text = "/files/black.png,/files/none.png,/files/black.png";
  await owner("/prints/upSet", { fieldId: "img", text, ifShow: 1, fieldname: "img" });
  await owner("/prints/upSet", { fieldId: "imgDesc1", text: "扫码", ifShow: 1, fieldname: "图片1描述" });
  // The small picture's address is worked out from the name alone; no such file was written here.
  expect((await settings()).imgInfo.imgs[0]).toBe("/files/black.s.png");

  const rasters = async () => {
    const { printImgStr = "" } = await settings("prints", { isImgStr: 1 });
    const parts = readPaper(hexToBinary(printImgStr), 48);
    expect(parts.at(-1)).toEqual({ type: "cut" });
    expect(parts).toContainEqual(expect.objectContaining({ text: "扫码", align: "ct" }));
    // flatMap rather than filter, so that the type narrows to rasters, which have across and rows.
    return parts.flatMap((part) => (part.type === "raster" ? [part] : []));
  };
  const below = await rasters();
  // 72 bytes across are 576 dots. 1000 by 100 shrinks to 576 by 57.6, rounded to 58 rows.
  expect(below.map(({ across, rows }) => [across, rows])).toEqual([
    [72, 58],
    [72, 58],
  ]);
  expect(below[0]!.dots.every((byte) => byte === 255)).toBe(true);
  await owner("/prints/updateHx", { module: "sale", val: 1 });
  // Side by side both share one raster of the full width. Each has a little less than half of it,
  // about 280 dots, hence 28 rows.
  expect((await rasters()).map(({ across, rows }) => [across, rows])).toEqual([[72, 28]]);
  await owner("/prints/resetSet");
});

test("a picture that is too large for a phone's paper is left out, and so is what comes after the third", async () => {
  storePicture("small.png", 8, 1);
  // One dot more than the 1000 that a picture's edge may have, here in width and below in height.
  storePicture("wide.png", 1001, 1);
  storePicture("long.png", 1, 1001);
  const names = ["wide", "long", "small", "small", "small"];
  const text = names.map((name) => `/files/${name}.png`).join();
  server.db.insert("receipt_field", { kind: "sale", fieldid: "img", text, ifshow: 1 });
  const { printImgStr = "", imgInfo } = await settings("prints", { isImgStr: 1 });
  const rasters = readPaper(hexToBinary(printImgStr), 48).filter(({ type }) => type === "raster");
  // Only the first three addresses count, and the two large ones use up their places. That leaves
  // one small picture: 8 dots, which is one byte in one row.
  expect(rasters).toMatchObject([{ across: 1, rows: 1 }]);
  expect(imgInfo.imgsBig).toHaveLength(3);
  await owner("/prints/resetSet");
});

test("who may not see prices reads none on paper, unless he enters such bills", async () => {
  const shop = trader(server.db, owner);
  const { id } = await shop.post("sale", [{ goods: shop.goods(), nums: 1, price: 12.34 }]);
  const looker = await server.hire(["sale_form", "sale_price"]);
  const seen = await dataOf(id, "prints", looker.call);
  expect(JSON.stringify(seen)).not.toContain("12.34");
  // The sum in words would give the price away just as well: 壹拾贰 is the twelve of 12.34.
  expect(JSON.stringify(seen)).not.toContain("壹拾贰");
  // Differs from the one above only in having sale_add instead of sale_form, and that makes the
  // amount readable.
  const seller = await server.hire(["sale_add", "sale_price"]);
  expect((await dataOf(id, "prints", seller.call)).data.actual).toBe("12.34");
});

test("200 lines are a receipt of about 19,000 bytes", async () => {
  const shop = trader(server.db, owner);
  const goods = shop.goods({ name: "苹果汁礼盒装", code: "6901234567892", spec: "500ml" });
  const { id } = await shop.post(
    "sale",
    Array.from({ length: 200 }, () => ({ goods, nums: 1, price: 1 })),
  );
  const bytes = receiptBuffer("sale", await settings(), await dataOf(id), "");
  // About 95 bytes a line. The bounds leave room for small changes of layout, but not for a
  // receipt that doubles.
  expect(bytes.length).toBeGreaterThan(15_000);
  expect(bytes.length).toBeLessThan(23_000);
});
