/*
 * Tests papers from both ends: layOut and pdf on sheets made up here, and the server's replies for
 * posted bills, statements, shared bills and letterheads. One server, its owner and a trader who
 * posts bills are set up once and shared, so a test adds the goods and customers that it needs.
 * Pictures are asked for where words are checked, since an SVG holds them as plain text and a PDF
 * packs them.
 */
import { inflateSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { trader } from "../../test/bills";
import { sign, type Ask } from "../../test/client";
import { startServer } from "../../test/server";
import { Db } from "../db/database";
import letterheadStep from "../db/steps/018.sql?raw";
import { layOut, formats, type Sheet } from "./layout";
import { measure } from "./paper";
import { pdf } from "./pdf";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
});
afterAll(() => server?.close());

const sheet = (rows: number, name = "云柔抽纸"): Sheet => ({
  head: { name: "恒兴百货", lines: [] },
  title: "销售单",
  facts: [["单号", "XSD1"]],
  tables: [
    {
      columns: [
        { title: "商品", width: 9 },
        { title: "金额", width: 4, right: true },
      ],
      rows: Array.from({ length: rows }, () => [name, "1234567890.50"]),
      sums: ["合计", "1234567890.50"],
    },
  ],
  totals: [],
  notes: [],
});

test("150 lines with long names: columns stand on every page, and nothing leaves the paper", () => {
  // Sixty letters of 9.5 points come to 570, more than the 515 between the margins, so each name
  // wraps and the rows fill more pages.
  const pages = layOut(sheet(150, "一个特别特别长的商品名称".repeat(5)), formats.page);
  expect(pages.length).toBeGreaterThan(5);
  for (const { width, height, marks } of pages) {
    const texts = marks.flatMap((mark) => ("text" in mark ? [mark] : []));
    // Exactly one title to a page: the titles come again after a turn, and not twice.
    expect(texts.filter(({ text }) => text === "金额")).toHaveLength(1);
    const ends = texts.filter(({ text }) => text === "1234567890.50").map(({ x }) => x);
    // Amounts that end under one another share one x; a page without amounts would fail too, as
    // its set is empty.
    expect(new Set(ends).size).toBe(1);
    for (const { x, y, text, size, to } of texts) {
      const length = measure(text, size);
      // How much of the text lies left of x: all of it when it ends there, half when it is
      // centred.
      const before = { right: length, middle: length / 2, left: 0 }[to ?? "left"];
      expect([x - before >= 0, x - before + length <= width, y <= height]).toEqual([true, true, true]);
    }
  }
});

test("amounts of ten digits stay on one line, also on a phone's picture", () => {
  const amount = "1234567890.50";
  // Index 0 spreads nothing, so the first column holds words and the other three figures. At 11
  // points they need 22 + 3 × 76 and gaps of 36, about 287 of the 384 there are.
  const columns = ["名称", "应收", "已收", "未收"].map((title, index) => ({
    title,
    width: 5,
    ...(index && { right: true as const }),
  }));
  const table = { columns, rows: [["杯", amount, amount, amount]] };
  const [page] = layOut({ ...sheet(0), tables: [table] }, formats.picture);
  expect(page!.marks.filter((mark) => "text" in mark && mark.text === amount)).toHaveLength(3);
});

test("a PDF names each object where it lies, and writes figures in a font that every reader has", () => {
  const file = Buffer.from(pdf(layOut(sheet(3), formats.page)));
  const text = file.toString("latin1");
  const places = text.slice(text.lastIndexOf("xref")).match(/^\d{10} 00000 n/gm) ?? [];
  places.forEach((place, index) =>
    expect(text.slice(Number.parseInt(place, 10)).startsWith(`${index + 1} 0 obj`)).toBe(true),
  );
  // The first stream is the first page's content; 7 is the length of the word and its line break.
  const at = text.indexOf("stream\n") + 7;
  const content = inflateSync(file.subarray(at, text.indexOf("\nendstream"))).toString();
  expect(content).toContain(`Tf <${Buffer.from("1234567890.50").toString("hex")}> Tj`);
});

/**
 * Fetches by itself, as the tests need the status, the type and the raw text. The token is signed
 * along with the other fields.
 */
async function file(path: string, fields: Record<string, string | number>, token: string) {
  const query = new URLSearchParams(sign(server.keys, { ...fields, token }));
  const reply = await fetch(`${server.address}/api${path}?${query}`);
  return { status: reply.status, type: reply.headers.get("Content-Type"), text: await reply.text() };
}
const tokenOf = async (username: string) =>
  ((await server.call("/login/does", { username, password: "test-password" })).info as { token: string }).token;

test("a file gives a caller what the bill's screen gives him, and a failed one is no success", async () => {
  const goods = shop.goods({ name: "A<b>&杯" });
  await shop.post("purchase", [{ goods, nums: 9, price: 7777.77 }]);
  const sale = await shop.post("sale", [{ goods, nums: 2, price: 8 }]);
  const [demo, clerk, keeper] = await Promise.all(["demo", "clerk", "keeper"].map(tokenOf));
  const picture = await file("/prints_new/downPdf", { id: sale.id, type: "sale", isImg: 1 }, demo!);
  expect(picture).toMatchObject({ status: 200, type: "image/svg+xml" });
  expect(picture.text).toContain("A&#60;b&#62;&#38;杯");
  expect((await file("/sale/getPdf", { id: sale.id }, clerk!)).text.slice(0, 5)).toBe("%PDF-");
  // The same bill opens for the clerk and not for the keeper; the next two ask for a kind that the
  // clerk may not open and for a bill that does not exist.
  expect((await file("/sale/getPdf", { id: sale.id }, keeper!)).status).toBe(400);
  expect((await file("/purchase/getPdf", { id: 1 }, clerk!)).status).toBe(400);
  expect((await file("/reSale/getPdf", { id: 999_999 }, demo!)).status).toBe(400);
  expect(
    (await file("/prints_new/downPdf", { id: sale.id, type: "sale", tplId: 9_000_003, isHt: 1, isImg: 1 }, demo!)).text,
  ).toContain("销售合同");
});

test("a page for remote printing opens once, with the rights that its asker has by then", async () => {
  const sale = await shop.post("sale", [{ goods: shop.goods({ name: "远程杯" }), nums: 2, price: 8 }]);
  const { id, call } = await server.hire(["sale_form"]);
  // No token is sent: str alone has to tell who asks.
  const open = async (str: string) => file("/socket_io/printsRemote", { id: sale.id, str, type: "sale" }, "");
  const { str } = (await call("/socket_io/getPrintsRemoteStr")).info as { str: string };
  expect(await open(str)).toMatchObject({ status: 200, text: expect.stringContaining("远程杯") });
  expect(await open(str)).toMatchObject({ status: 400 });
  const next = (await call("/socket_io/getPrintsRemoteStr")).info as { str: string };
  // The right goes after str was handed out, so the refusal shows that rights are read at the
  // opening.
  server.db.run("DELETE FROM user_right WHERE user = ?", id);
  expect(await open(next.str)).toMatchObject({ status: 400, text: "抱歉您没有此权限" });
});

test("who may not see prices gets a paper without any, not one that says 0.00", async () => {
  const sale = await shop.post("sale", [{ goods: shop.goods({ name: "无价杯" }), nums: 2, price: 8 }]);
  const reader = await server.hire(["sale_form", "sale_price"]);
  const { user } = server.db.get<{ user: string }>("SELECT user FROM user WHERE id = ?", reader.id)!;
  const { text } = await file("/prints_new/downPdf", { id: sale.id, type: "sale", isImg: 1 }, await tokenOf(user));
  // Shows that a paper came at all; without it an error text would pass the check below.
  expect(text).toContain("无价杯");
  // Looks for labels as well as zeros. The quantity 2.00 does not match, since a 0 must stand
  // before the point.
  expect(text).not.toMatch(/单价|金额|本单应收|0\.00</);
});

test("a statement holds the bills that the list shows, and adds up", async () => {
  // A customer of its own keeps other tests' bills out of the sums.
  const customer = shop.add("customer");
  const goods = shop.goods({ name: "对账杯" });
  await shop.post("otPurchase", [{ goods, nums: 99, price: 1 }]);
  await shop.post("sale", [{ goods, nums: 10, price: 10 }], { customer, money: 30 });
  await shop.post("reSale", [{ goods, nums: 2, price: 10 }], { customer });
  const filter = {
    customer: String(customer),
    start_time: "2026-03-01 00:00",
    end_time: "2026-03-31 23:59",
    isCr: "1",
  };
  // URLSearchParams encodes this once more, so one layer is left when the query has been read.
  const dzParams = encodeURIComponent(Buffer.from(JSON.stringify(filter)).toString("base64"));
  const token = await tokenOf("demo");
  const { text } = await file("/prints_new/downPdf", { id: 1, type: "dz", isImg: 1, dzParams }, token);
  // The sale comes to 100, of which 30 are paid and 70 owed; the return takes off 20 and leaves
  // 50. The brackets around an amount make it a whole text, so 130.00 would not pass for 30.00.
  for (const amount of ["100.00", "30.00", "70.00", "-20.00", "50.00"]) expect(text).toContain(`>${amount}<`);
  expect(await file("/prints_new/downPdf", { id: 1, type: "dz", dzParams: "x" }, token)).toMatchObject({ status: 400 });
});

test("a share code opens its bill, a statement's code the bills of its partner and period, and nothing else", async () => {
  const goods = shop.goods();
  await shop.post("otPurchase", [{ goods, nums: 99, price: 1 }]);
  const mine = await shop.post("sale", [{ goods, nums: 1, price: 10 }]);
  const other = await shop.post("sale", [{ goods, nums: 1, price: 10 }], { customer: shop.add("customer") });
  const { shareStr } = (await owner("/sale/getInfo", { id: mine.id })).info as { shareStr: string };
  // Sends a code with the number of a bill, so a code can be tried on a bill that it was not made
  // for.
  const see = (encodeStr: string, { fields }: typeof mine) =>
    server.call("/sale/shareDetail", { encodeStr, number: fields.number! });
  const code = decodeURIComponent(shareStr);
  expect(await see(code, mine)).toMatchObject({
    state: "success",
    info: { class: { debt: "10.00" }, totalNums: "1.00" },
  });
  for (const wrong of [await see(code, other), await see("", mine)]) expect(wrong.state).toBe("error");

  const statement = async (cycleId: string, more = {}) =>
    (
      (await owner("/receivable_arrears/detail", { id: shop.customer, cycleId, orderAsc: 0, ...more })).info as {
        shareStr: string;
      }
    ).shareStr;
  const all = await statement("all");
  // The code made for shop.customer must not open the bill of the customer added above.
  expect([(await see(all, mine)).state, (await see(all, other)).state]).toEqual(["success", "error"]);
  // Same partner, but a period that the bill does not fall in.
  const later = await statement("other", { startTime: "2026-04-01 00:00", endTime: "2026-04-30 23:59" });
  expect((await see(later, mine)).state).toBe("error");

  const seller = await server.hire(["sale_form", "sale_price"]);
  expect((await seller.call("/sale/getInfo", { id: mine.id })).info).toMatchObject({ shareStr: "" });
});

test("templates say of the company what its settings say, wherever they were changed", async () => {
  const sale = await shop.post("sale", [{ goods: shop.goods(), nums: 1, price: 8 }]);
  const token = await tokenOf("demo");
  const told = async (id = sale.id, type = "sale") =>
    (await file("/prints_new/downPdf", { id, type, isImg: 1 }, token)).text;
  // form_day goes along to show that this call leaves it alone: it is still 7 afterwards.
  await owner("/sys_cfg/rplTpl", { company_name: "甲公司", company_zy: "批发", form_day: 30 });
  expect(await told()).toMatch(/甲公司.*批发/);
  expect((await owner("/sys_cfg/all")).info).toMatchObject({
    list: expect.arrayContaining([
      { name: "company_name", info: "甲公司" },
      { name: "form_day", info: "7" },
    ]),
  });
  await owner("/sys_cfg/save", { company_name: "乙公司" });
  const now = await told();
  expect(now).toContain("乙公司");
  expect(now).not.toContain("甲公司");
  await owner("/sys_cfg/save", { company_name: "恒兴日用百货", company_zy: "" });
});

// In turn: the name in the settings, the letterhead stored before, and the settings expected. A
// stored letterhead wins, even with an empty telephone; without one the setting stays, and if that
// is missing too the merchant's name is used.
test.each([
  ["", { company_name: "甲", company_tel: "1" }, { company_name: "甲", company_tel: "1" }],
  ["乙", { company_name: "甲", company_tel: "" }, { company_name: "甲", company_tel: "" }],
  ["乙", undefined, { company_name: "乙" }],
  ["", undefined, { company_name: "店" }],
])(
  "settings say %j, the letterhead of the templates %j: papers go on saying the same",
  (name, letterhead, expected) => {
    const db = new Db(":memory:");
    db.insert("company", { name: "merchant_name", info: "店" });
    if (name) db.insert("setting", { name: "company_name", info: name });
    if (letterhead) db.insert("company", { name: "template_head", info: JSON.stringify(letterhead) });
    for (const statement of letterheadStep.split(/;\n/).filter((text) => text.trim())) db.run(statement);
    const stored = db.all<{ name: string; info: string }>("SELECT * FROM setting");
    expect(Object.fromEntries(stored.map((row) => [row.name, row.info]))).toEqual(expected);
    // The old letterhead has to be gone, and nothing else.
    expect(db.all("SELECT name FROM company")).toEqual([{ name: "merchant_name" }]);
  },
);
