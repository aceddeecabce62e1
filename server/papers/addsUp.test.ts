/*
 * Plays one trader's month on a real test server, then reads the papers back and recalculates them
 * as their reader would with a pencil. The setup posts the bills once and stores them by kind; the
 * tests look them up there and compare pictures, PDFs, receipts, public pages, statements and a
 * spreadsheet with the expected figures. The tests share one database, so those that add debts use
 * a customer or supplier of their own: another bill for the shared ones would shift the sums
 * expected elsewhere.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { BillKind } from "../../contract/bills";
import { readPaper, textOfPaper } from "../../contract/receipt/paper";
import { receiptBuffer, type ReceiptData, type ReceiptSettings } from "../../contract/receipt/receipt";
import { trader, type Line } from "../../test/bills";
import { sign, type Ask } from "../../test/client";
import { addUp, checkBill, factsIn, readPdf, readPicture } from "../../test/pencil";
import { startServer } from "../../test/server";
import { numbersOf, sheetIn } from "../../test/spreadsheet";

/**
 * Filled by beforeAll, so these may be used inside tests but not while the tests are being
 * declared.
 */
let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
let shop: ReturnType<typeof trader>;
let token: string;
/**
 * Holds one bill per kind, the one that the tests print; idOf throws for a kind that deal() has
 * not stored.
 */
const bills = new Map<BillKind, { id: number; fields: Record<string, string | number> }>();
const idOf = (kind: BillKind) => bills.get(kind)!.id;

const dated = (day: number) => ({ time: `2026-03-${String(day).padStart(2, "0")} 10:00:00` });

/** A customer and a supplier with whom everything happened that a bill can tell. */
async function deal() {
  server.db.update("unit", shop.unit, { name: "个" });
  const cup = shop.goods({ name: "保温杯" });
  const paper = shop.goods({ name: "抽纸" });
  // Tax on top of the line total: 13 % of 437.17 is 56.83, together 494, or 49.4 for each of 10
  // cups. With the 9 for the paper goods the lines come to 503.
  const taxed = { tax_rate: 13, tax: 56.83, tax_total: 494, tax_price: 49.4, tax_discountprice: 49.4 };
  const lines: Line[] = [
    { goods: cup, nums: 10, price: 43.72, total: 437.17, ...taxed },
    { goods: paper, nums: 4, price: 2.5, discountprice: 2.25, total: 9 },
  ];
  const expenses = (type: 1 | 2) =>
    JSON.stringify([{ type: shop.add("costtype", { type }), account: shop.account, money: 7.5, data: "运费" }]);
  const post = async (kind: BillKind, more = {}, goods = lines) => {
    const posted = await shop.post(kind, goods, more);
    expect(posted.reply).toMatchObject({ state: "success" });
    // Keeps the first of a kind, so the later draft does not take the place of the sale that the
    // tests print.
    if (!bills.has(kind)) bills.set(kind, posted);
    return posted.id;
  };
  // Brings goods in before the sales take them out, on a day before the statements begin.
  await post("otPurchase", dated(1), [
    { goods: cup, nums: 99, price: 1 },
    { goods: paper, nums: 99, price: 1 },
  ]);
  const source = await post("sor", { ...dated(2), discount: 480, cost: 5, deposit: 30 });
  // This paid-in balance of 100, with 20 given on top, comes before the sale that draws 100 from
  // it.
  bills.set("store", await shop.settle("store", 100, { discount: 20, ...dated(2) }));
  const given = { discount: 480, cost: 12.5, deposit: 30 };
  // 480 after discount + 12.5 cost - 30 deposit = 462.5 due; less 100 from the balance and 200
  // paid, 162.5 stays open.
  await post("sale", { ...dated(3), ...given, other_cost: expenses(1), source, balance: 100, money: 200 });
  // Turned into a draft by the audit call below, so that the statements have something they must
  // leave out.
  const draft = await post("sale", { ...dated(4), money: 1 });
  expect(await shop.audit("sale", draft, "f")).toMatchObject({ state: "success" });
  // Goods for 98.8 are taken back for 90, but 95 is paid out: 90 - 95 leaves -5 open.
  await post("reSale", { ...dated(5), actual: 90, money: 95 }, [{ goods: cup, nums: 2, price: 49.4 }]);
  // Settles 60 + 1.5 = 61.5, which brings the 162.5 left on the sale down to 101.
  bills.set("gather", await shop.receive(60, { discount: 1.5, ...dated(6) }));
  const order = await post("bor", { ...dated(2), discount: 480, cost: 5, deposit: 30 });
  await post("purchase", { ...dated(3), ...given, other_cost: expenses(2), source: order, money: 100 });
  await post("rePurchase", { ...dated(5), money: 20 });
  bills.set("payment", await shop.settle("payment", 50, { discount: 2, ...dated(6) }));
}

beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  shop = trader(server.db, owner);
  // A login of its own, because fetched() signs its requests itself and has to send the token
  // along.
  token = ((await server.call("/login/does", { username: "demo", password: "test-password" })).info as never)["token"];
  await deal();
});
afterAll(() => server?.close());

/**
 * Signs like a client but returns the raw bytes, since pictures, PDFs and spreadsheets come as
 * files.
 */
async function fetched(path: string, fields: Record<string, string | number>): Promise<Buffer> {
  const reply = await fetch(
    `${server.address}/api${path}?${new URLSearchParams(sign(server.keys, { ...fields, token }))}`,
  );
  expect(reply.status).toBe(200);
  return Buffer.from(await reply.arrayBuffer());
}
/**
 * Fetches the same paper twice, as picture and as PDF, and demands that each label of the
 * picture's facts also stands somewhere in the PDF. Both come back as lines of cells, so a test
 * can run the same checks over them.
 */
async function paper(fields: Record<string, string | number>, path = "/prints_new/downPdf") {
  const picture = readPicture(String(await fetched(path, { ...fields, isImg: 1 })));
  const pdf = readPdf(await fetched(path, fields));
  expect(pdf.flat()).toEqual(expect.arrayContaining(factsIn(picture).map(([label]) => expect.stringContaining(label))));
  return [picture, pdf];
}

/** What a bill left open on its day. */
const owed: [BillKind, number][] = [
  ["sale", 162.5],
  ["reSale", -5],
  ["sor", 455],
  ["purchase", 362.5],
  ["rePurchase", 483],
  ["bor", 455],
];
test.each(owed)("%s: picture, PDF and contract add up", async (type, open) => {
  const papers = await paper({ type, id: idOf(type) });
  // Kinds without a contract template here, the two returns, give undefined and skip the contract.
  const tplId = { sale: 9_000_003, sor: 9_000_006, bor: 9_000_009, purchase: 9_000_012 }[type as string];
  if (tplId) papers.push(...(await paper({ type, id: idOf(type), tplId, isHt: 1 })));
  // Sales and their returns can also be printed through paths of their own, which must give the
  // same sums.
  if (type === "sale" || type === "reSale") {
    papers.push(...(await paper({ id: idOf(type) }, type === "sale" ? "/sale/getPdf" : "/re_sale/getPdf")));
  }
  for (const lines of papers) expect(checkBill(lines)).toBeCloseTo(open, 2);
});

// 1.23 × 9.99 = 12.2877 shows as 12.28, and four such lines make 49.12. Adding the full figures
// would give 49.15, and the gap of 0.03 would then look like a discount.
test("what a line shows is what counts, however fine its product: no paper names a discount that nobody gave", async () => {
  const lines = [1, 2, 3, 4].map(() => ({
    goods: shop.goods({ name: "茶" }),
    nums: 1.23,
    price: 9.99,
    total: 12.2877,
  }));
  // A new customer, so that this debt stays out of the statements of the shared one.
  const { id, fields } = await shop.post("sale", lines, { ...dated(9), customer: shop.add("customer") });
  for (const sheet of await paper({ type: "sale", id })) {
    expect(factsIn(sheet)).toContainEqual(["本单应收", 49.12]);
    expect(factsIn(sheet).map(([label]) => label)).not.toContain("折后金额");
  }
  const receipt = (await owner("/prints/getData", { id })).info as unknown as ReceiptData;
  expect(receipt.data).toMatchObject({ alltotal: "49.12", discount_val_full: "0.00", bdarrears: "49.12" });
  const { shareStr } = (await owner("/sale/getInfo", { id })).info as { shareStr: string };
  const asked = { encodeStr: decodeURIComponent(shareStr), number: fields.number! };
  expect((await server.call("/sale/shareDetail", asked)).info).toMatchObject({
    class: { debt: "49.12" },
    infoList: lines.map(() => ({ total: "12.28" })),
    totalPrice: "49.12",
  });
});

test.each<[BillKind, number[]]>([
  ["gather", [60, 1.5, 61.5]],
  ["payment", [50, 2, 52]],
  ["store", [100, 20, 120]],
])("%s names what was given beside the money", async (type, figures) => {
  for (const lines of await paper({ type, id: idOf(type) })) {
    // In the order of the paper: the money, what was granted or given, and their sum.
    expect(factsIn(lines).map(([, figure]) => figure)).toEqual(figures);
  }
});

test("a write-off names its partner, and what it takes from which advance for which bill", async () => {
  const supplier = shop.add("supplier", { name: "江南纸厂" });
  // Partner and advance are new: 65 is taken from this advance of 70 and set against the bill of
  // 90 below, so neither is used up.
  const advance = await shop.settle("payment", 70, { supplier, hxMethod: "not", ...dated(7) });
  const bill = await shop.post("purchase", [{ goods: shop.goods(), nums: 9, price: 10 }], { supplier, ...dated(7) });
  const row = (id: number) => JSON.stringify([{ id, hx_cur: 65 }]);
  const lists = { cate: 2, billOutList: row(advance.id), billInList: row(bill.id) };
  const { id } = await shop.settle("writeoff", 0, { customer: "", supplier, ...lists, ...dated(8) });
  for (const lines of await paper({ type: "writeoff", id })) {
    // Cells are joined by spaces and lines by breaks, so one expected string also proves the order
    // of caption, header, row and sum.
    const text = lines.map((cells) => cells.join(" ")).join("\n");
    expect(text).toContain("供应商：江南纸厂");
    const sides = { 预付单据: ["付款单", advance], 应付单据: ["进货单", bill] } as const;
    for (const [caption, [kind, { fields }]] of Object.entries(sides)) {
      expect(text).toContain(`${caption}\n单据类型 单号 本次核销\n${kind} ${fields.number} 65.00\n合计 65.00`);
    }
  }
});

const parts = { sale: "prints", reSale: "prints_re_sale", purchase: "prints_purchase" } as const;
test.each(["sale", "reSale", "purchase"] as const)("%s: the receipt adds up, on any paper", async (kind) => {
  const [set, bill] = await Promise.all([
    owner(`/${parts[kind]}/getSet`),
    owner(`/${parts[kind]}/getData`, { id: idOf(kind) }),
  ]);
  const data = bill.info as unknown as ReceiptData;
  // Paper width in the settings, and the characters that fit on a line when the receipt is read
  // back.
  for (const [width, columns] of [
    ["58", 32],
    ["80", 48],
  ] as const) {
    const settings = { ...(set.info as ReceiptSettings), cfg: [{ fieldid: "width", text: width, ifshow: 1 }] };
    const receipt = textOfPaper(readPaper(receiptBuffer(kind, settings, data, ""), columns));
    const lines = receipt.split("\n").map((line) => line.trim().split(/\s+/));
    // From the line of accumulated debt on, the receipt speaks of the partner's whole account and
    // no longer of this bill.
    const end = lines.findIndex(([first]) => first!.startsWith("累计欠款"));
    const { bdarrears } = data.data as Record<string, string>;
    // The receipt data counts a return from the other side: its 5 has to become -5 to match the
    // open amount in owed.
    const [label, sign] = kind === "reSale" ? ["本单未退", -1] : ["本单欠款", 1];
    // The bill's own open amount is appended as a last line, so that checkBill has a result to
    // compare its sum with.
    const open = checkBill([...lines.slice(0, end), [`${label}:${(Number(bdarrears) * sign).toFixed(2)}`]]);
    expect(open).toBeCloseTo(owed.find(([one]) => one === kind)![1], 2);
  }
});

// Later bills have moved these figures: 162.5 - 61.5 leaves 101 on the sale, and the 483 of the
// purchase return less the 362.5 of the purchase leaves 120.5 on one and 0 on the other.
test.each([
  ["sale", 101],
  ["reSale", -5],
  ["purchase", 0],
  ["rePurchase", 120.5],
] as const)("%s: the public page adds up to what is open now, after receipts and payments", async (kind, open) => {
  const path = { sale: "sale", reSale: "re_sale", purchase: "purchase", rePurchase: "re_purchase" }[kind];
  const { shareStr } = (await owner(`/${path}/getInfo`, { id: idOf(kind) })).info as { shareStr: string };
  const { number } = bills.get(kind)!.fields;
  const asked = { encodeStr: decodeURIComponent(shareStr), number: number! };
  const {
    class: head,
    infoList,
    totalPrice,
  } = (await server.call(`/${path}/shareDetail`, asked)).info as {
    class: Record<string, string>;
    infoList: Record<string, string>[];
    totalPrice: string;
  };
  const figure = (name: string) => Number(head[name]);
  for (const { nums, price, discountprice, total } of infoList) {
    // A line without a discounted price counts at its plain price.
    expect(Number(nums) * Number(discountprice ?? price)).toBeCloseTo(Number(total), 2);
  }
  expect(infoList.reduce((sum, { total }) => sum + Number(total), 0)).toBeCloseTo(Number(totalPrice), 2);
  // Returns state their due as one amount, while the others build it up: for the sale 480 + 12.5 -
  // 30 = 462.5, so the money shown must be 361.5 to leave 101.
  const due = kind.startsWith("re") ? figure("actual") : figure("discount") + figure("cost") - figure("deposit");
  expect(due - figure("money")).toBeCloseTo(figure("debt"), 2);
  expect(figure("debt")).toBeCloseTo(open, 2);
});

/**
 * Starts on the third, after the orders and the paid-in balance, so the statements list the sale
 * and what followed.
 */
const filter = { cycleId: "other", start_time: "2026-03-03 00:00", end_time: "2026-03-31 23:59", isCr: "1" };
/**
 * The filter travels as URI-encoded base64 of JSON. The default customer is read at each call,
 * when the setup has already filled shop.
 */
const packed = (customer = shop.customer) =>
  encodeURIComponent(Buffer.from(JSON.stringify({ ...filter, customer: String(customer) })).toString("base64"));

test("a statement leads from the first figure to the last, and its columns to their sums; drafts are none", async () => {
  for (const lines of await paper({ type: "dzNew", id: 1, dzParams: packed() })) {
    // 101 still open on the sale, plus the 5 paid out too much on the return, makes 106.
    expect(addUp(factsIn(lines))).toBeCloseTo(106, 2);
  }
  const figures = (cells: string[]) => cells.map(Number).filter((figure) => !Number.isNaN(figure));
  for (const lines of await paper({ type: "dz", id: 1, dzParams: packed() })) {
    // Rows are recognised by having exactly three numeric cells: due, paid and open.
    const rows = lines.map(figures).filter(({ length }) => length === 3);
    expect(rows).toHaveLength(3); // the sale, the return and their sum
    for (const [due, paid, open] of rows) expect(due! - paid!).toBeCloseTo(open!, 2);
    for (const column of [0, 1, 2]) expect(rows[0]![column]! + rows[1]![column]!).toBeCloseTo(rows[2]![column]!, 2);
  }
});

// Each customer buys for 10 × 50 = 500, which stays the open amount of the period; the last line
// sets it off: 500 - 620 = -120, or 500 + 80 = 580.
test.each([
  { who: "who had paid for it ahead owes nothing", opening: 0, advance: 500, owed: 0 },
  { who: "who had paid more has a credit", opening: 0, advance: 620, owed: -120 },
  { who: "with an opening debt owes that, too", opening: 80, advance: 0, owed: 580 },
])("beneath what his sales leave open, a statement says what a customer owes: one $who", async (row) => {
  const customer = shop.add("customer");
  if (row.opening) await owner("/customer/save", { id: customer, begin_arrears: row.opening });
  if (row.advance) await shop.receive(row.advance, { customer, ...dated(3) });
  await shop.post("sale", [{ goods: shop.goods(), nums: 10, price: 50 }], { customer, ...dated(4) });
  for (const lines of await paper({ type: "dz", id: 1, dzParams: packed(customer) })) {
    expect(lines.slice(-2)).toEqual([["本期未收：500.00"], [`目前欠款：${row.owed.toFixed(2)}`]]);
  }
});

test.each(["customer", "supplier"] as const)("the spreadsheet of a %s adds up", async (side) => {
  const { start_time, end_time } = filter;
  const fields = { id: shop[side], module: side === "customer" ? 1 : 2, start_time, end_time, orderAsc: 1 };
  const rows = numbersOf(sheetIn(await fetched("/arrears/exportFlowEntNew", fields)));
  // Rows with a single figure are the summary, told apart by their order alone; rows with five
  // figures are the single bills.
  const [begin, increase, back, discount, end] = rows.filter(({ length }) => length === 1).map(([figure]) => figure!);
  expect(begin! + increase! - back! - discount!).toBeCloseTo(end!, 2);
  let balance = begin!;
  for (const [due, paid, granted, left, now] of rows.filter(({ length }) => length === 5)) {
    expect(due! - paid! - granted!).toBeCloseTo(left!, 2);
    // Carries the balance forward from the opening figure, so a missing or misplaced row shows at
    // the first bill after it.
    expect((balance += left!)).toBeCloseTo(now!, 2);
  }
  expect(balance).toBeCloseTo(end!, 2);
});

test("a count says what the books said, what lay there, and the difference, batch by batch", async () => {
  const goods = shop.goods({ name: "牛奶" });
  await shop.post("otPurchase", [{ goods, nums: 20, price: 1 }]);
  const { number } = (await owner("/number/get", { module: "PDD" })).info as { number: string };
  const row = { warehouse: shop.warehouse, mid: String(goods), attr: -1, goods, unit: shop.unit, serial: "" };
  // The 20 pieces came in without a batch, so the books hold 0 of B1 and 20 without one. Counting
  // 12 and 15.5 gives differences of 12 and -4.5, together 7.5.
  const tab = [
    { ...row, batch: "B1", empty_batch: 0, product_time_str: "", nums: 12, pl_nums: 12 },
    { ...row, batch: "空批次", empty_batch: 1, product_time_str: "", nums: 15.5, pl_nums: -4.5 },
  ];
  const count = {
    id: "",
    number,
    user: 1,
    warehouse: shop.warehouse,
    method: "direct",
    tab: JSON.stringify(tab),
    goods_cfg: "{}",
    batch_cfg: "[]",
    sn_cfg: "[]",
    ...dated(8),
  };
  expect(await owner("/room_check/save", count)).toMatchObject({ state: "success" });
  const { id } = server.db.get<{ id: number }>("SELECT id FROM bill WHERE number = ?", number)!;
  for (const lines of await paper({ type: "roomCheck", id })) {
    // The position of the table is searched for, as the facts above it may take any number of
    // lines.
    const at = lines.findIndex((cells) => cells.includes("账面数量"));
    expect(lines.slice(at, at + 4)).toEqual([
      ["商品", "批次", "单位", "账面数量", "实盘数量", "盈亏数量"],
      ["牛奶", "B1", "个", "0.00", "12.00", "12.00"],
      ["牛奶", "空批次", "个", "20.00", "15.50", "-4.50"],
      ["合计", "20.00", "27.50", "7.50"],
    ]);
  }
});
