/*
 * Runs a table of cases about a choice on a bill that is later hidden, switched off or barred to
 * the next user. With the choice still available, a first bill is saved and must hold it. Then the
 * choice is taken away, a second bill of the same kind must start with the default, and the first
 * is opened and saved again and must come out as it was, in its own rows as well as in stock and
 * balances. The cases share one server, so openShop resets the settings and makes its own goods
 * and partners before anything is entered. The order inside a case matters, because what a bill
 * holds depends on the settings at the moment it is made.
 */
import type { BillLine } from "@contract/bills";
import type { RightCode } from "@contract/rights";
import type { SettingName } from "@contract/settings";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { trader } from "../../../test/bills";
import type { Ask } from "../../../test/client";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { checkBooks } from "../../../test/invariants";
import { startServer } from "../../../test/server";
import { setStorageSync } from "../../trait/storage";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
});
// The books are checked once, over the bills of the whole run, and before the server closes,
// because the check reads its database.
afterAll(async () => {
  await checkBooks(server.db, owner);
  await server.close();
});

interface Case {
  /**
   * The kind of both the old and the new bill. It is also the module under which a hidden field is
   * recorded.
   */
  kind: "sale" | "purchase" | "sor" | "allocation";
  /** The new bill is made of another one. */
  madeOf?: { kind: "purchase" | "sale" | "sor"; flag: string };
  /** What the phone remembers of an earlier bill: key and choice. */
  remembers?: [key: string, choice: string | number];
  /** What is entered in the line of the old bill. */
  line?: Partial<BillLine>;

  /** Hidden once the old bill is saved … */
  field?: string;
  /** … or switched off, by the company itself … */
  setting?: SettingName;
  /** … or for it … */
  feature?: "isCanCz" | "isCanSalesmanSor";
  /** … or unseen by the next user of the phone, who is shown no sale prices. */
  isPriceHidden?: true;

  /** What the old bill holds, and keeps. */
  holds: object;
  /** What the new bill has instead: the default. */
  starts: object;
}

/**
 * The id of a salesman differs from shop to shop, so only its being a number is checked. An empty
 * salesman is null and does not match.
 */
const some = expect.any(Number);

/**
 * The amounts follow from two pieces of the shop's goods: 2 × 12 = 24 at the selling price, 2 × 20
 * = 40 at retail, 2 × 5 = 10 when bought. Tax adds 3.12 to 24 and 1.3 to 10, which is 13 percent.
 * What is remembered has to differ from the default, or holds and starts could not be told apart:
 * a sale starts with delivery "1", so its case remembers the choice that gives "0". Where the
 * source is itself a retail bill, the new one stays at 40, because the type comes from the source
 * and not from the phone.
 */
const cases: Record<string, Case> = {
  "销售类型 of a sale": {
    kind: "sale",
    remembers: ["saleTypeCfg", "ls"],
    field: "saleType",
    holds: { price_type: 2, total: "40" },
    starts: { price_type: 1, total: "24" },
  },
  "销售类型 of an order": {
    kind: "sor",
    remembers: ["saleTypeCfg", "ls"],
    field: "saleType",
    holds: { price_type: 2, total: "40" },
    starts: { price_type: 1, total: "24" },
  },
  "销售类型 of a sale that is copied from a purchase": {
    kind: "sale",
    madeOf: { kind: "purchase", flag: "byPurchase" },
    remembers: ["saleTypeCfg", "ls"],
    field: "saleType",
    holds: { price_type: 2, total: "40" },
    starts: { price_type: 1, total: "24" },
  },
  "销售类型 of a sale that delivers a retail order": {
    kind: "sale",
    madeOf: { kind: "sor", flag: "bySor" },
    remembers: ["saleTypeCfg", "ls"],
    field: "saleType",
    holds: { price_type: 2, total: "40" },
    starts: { price_type: 2, total: "40" },
  },
  "销售类型 of a copy of a retail sale": {
    kind: "sale",
    madeOf: { kind: "sale", flag: "bySale" },
    remembers: ["saleTypeCfg", "ls"],
    field: "saleType",
    holds: { price_type: 2, total: "40" },
    starts: { price_type: 2, total: "40" },
  },
  客户余额: {
    kind: "sale",
    remembers: ["autoBalance", "1"],
    field: "balance",
    holds: { balance: "7" },
    starts: { balance: "0" },
  },
  "客户余额, and somebody who sees no sale prices": {
    kind: "sale",
    remembers: ["autoBalance", "1"],
    isPriceHidden: true,
    holds: { balance: "7" },
    starts: { balance: "0" },
  },
  "需要发票 of a sale": {
    kind: "sale",
    remembers: ["saleOpenCfg", 1],
    field: "saleOpen",
    holds: { saleopen: "1" },
    starts: { saleopen: "0" },
  },
  "需要发票 of a purchase": {
    kind: "purchase",
    remembers: ["purchaseInvoiceOpenCfg", 1],
    field: "invoiceOpen",
    holds: { invoice_open: "1" },
    starts: { invoice_open: "0" },
  },
  "送货信息 of an order": {
    kind: "sor",
    remembers: ["deliveryOpenCfg", 1],
    field: "delivery",
    holds: { delivery: "1" },
    starts: { delivery: "0" },
  },
  "送货信息 of a sale": {
    kind: "sale",
    remembers: ["deliveryOpenCfg", 2],
    field: "delivery",
    holds: { delivery: "0" },
    starts: { delivery: "1" },
  },
  "业务员, who is the customer's": {
    kind: "sale",
    field: "salesman",
    holds: { salesman: some },
    starts: { salesman: some },
  },

  "salesmen of sales": {
    kind: "sale",
    setting: "open_salesman",
    holds: { salesman: some },
    starts: { salesman: null },
  },
  "salesmen of orders": {
    kind: "sor",
    feature: "isCanSalesmanSor",
    holds: { salesman: some },
    starts: { salesman: null },
  },
  "stored value": {
    kind: "sale",
    remembers: ["autoBalance", "1"],
    feature: "isCanCz",
    holds: { balance: "7" },
    starts: { balance: "0" },
  },
  points: {
    kind: "sale",
    setting: "integral_open",
    holds: { integral_val: "24" },
    starts: { integral_val: "0" },
  },
  "tax of a sale": {
    kind: "sale",
    setting: "tax_open",
    holds: { actual: "27.12", lines: [{ tax: "3.12" }] },
    starts: { actual: "24", lines: [{ tax: null }] },
  },
  "tax of a purchase": {
    kind: "purchase",
    setting: "purchase_tax_open",
    holds: { actual: "11.3", lines: [{ tax: "1.3" }] },
    starts: { actual: "10", lines: [{ tax: null }] },
  },
  "batches of a purchase": {
    kind: "purchase",
    setting: "enable_batch",
    line: { batch: "B2" },
    holds: { lines: [{ batch: "B2" }] },
    starts: { lines: [{ batch: "" }] },
  },
  "batches of a sale": {
    kind: "sale",
    setting: "enable_batch",
    line: { batch: "B2" },
    holds: { lines: [{ batch: "B2" }] },
    starts: { lines: [{ batch: "" }] },
  },
  "batches of a transfer": {
    kind: "allocation",
    setting: "enable_batch",
    line: { batch: "B2" },
    holds: { lines: [{ batch: "B2" }] },
    starts: { lines: [{ batch: "" }] },
  },
  "shelf life of a purchase": {
    kind: "purchase",
    setting: "enable_quality",
    line: { product_time_str: "2026-02-02" },
    holds: { lines: [{ product_time: "2026-02-02" }] },
    starts: { lines: [{ product_time: "" }] },
  },
  "shelf life of a sale": {
    kind: "sale",
    setting: "enable_quality",
    line: { product_time_str: "2026-02-02" },
    holds: { lines: [{ product_time: "2026-02-02" }] },
    starts: { lines: [{ product_time: "" }] },
  },
  "serial numbers": {
    kind: "purchase",
    setting: "enable_serial",
    line: { serial: "S1,S2" },
    holds: { lines: [{ serial: "S1,S2" }] },
    starts: { lines: [{ serial: "" }] },
  },
  "the second quantity": {
    kind: "purchase",
    setting: "enable_nums1",
    line: { nums1: 3 },
    holds: { lines: [{ nums1: "3" }] },
    starts: { lines: [{ nums1: "0" }] },
  },
};

/** Goods in two batches, and a customer who has a salesman and 7 of stored value. */
async function openShop() {
  // The case before has left a setting at "0" or a field hidden. Without these two deletions the
  // next sale with the same field would begin with it hidden, and its old bill could not hold the
  // choice.
  server.db.run("DELETE FROM setting");
  server.db.run("DELETE FROM field_setting");
  server.saveCompany({ isCanCz: "1", isCanSalesmanSor: "1" });
  // What the customer paid last would hide what the type costs.
  server.saveSettings({ auto_auditing: "1", open_price_mem: "0", enable_batch: "1", enable_quality: "1" });
  const shop = trader(server.db, owner);
  const code = `G${shop.unit}`;
  const goods = shop.goods({ code, buy: "5", sell: "12", retail: "20" });
  const stocked = { goods, nums: 50, price: 5 };
  // Batches and production dates are switched on for this purchase, so that the stock really lies
  // in B1 and B2, 50 pieces each. The cases enter the values of the second batch.
  await shop.post("purchase", [
    { ...stocked, batch: "B1", product_time_str: "2026-01-01" },
    { ...stocked, batch: "B2", product_time_str: "2026-02-02" },
  ]);
  // Off again, so that a case has batches or dates only if its own call of turn switches them on.
  server.saveSettings({ enable_batch: "0", enable_quality: "0" });
  // The salesman is tied to the customer before a bill is drawn. That is why a hidden salesman
  // field still leaves a salesman on the new bill, while switching salesmen off leaves null.
  server.db.update("customer", shop.customer, { salesman: shop.add("salesman") });
  await shop.settle("store", 7);

  // One set of records serves the different kinds of bill. The second warehouse is made here
  // because a transfer needs somewhere to go other than where the goods lie.
  const picks = {
    customerChooseRet: shop.customer,
    supplierChooseRet: shop.supplier,
    accountChooseRet: shop.account,
    warehouseChooseRet: shop.warehouse,
    towarehouseChooseRet: shop.add("warehouse"),
  };
  return { settle: shop.settle, customer: shop.customer, goods, code, picks };
}
type Shop = Awaited<ReturnType<typeof openShop>>;

/** The phone knows it at once. */
async function turn({ setting, feature }: Case, value: "0" | "1") {
  if (setting) server.saveSettings({ [setting]: value });
  if (feature) server.saveCompany({ [feature]: value });
  setStorageSync("sysCfg", (await owner("/sys_cfg/get")).info);
}

/**
 * The new user is signed in first, and then the phone's list of rights is written from the same
 * codes the user was hired with, so that phone and server agree.
 */
async function signInSeller() {
  const codes: RightCode[] = ["sale_add", "sale_edit", "sale_auditing", "customer_form", "sale_price"];
  const { user } = await server.hire(codes);
  await signIn(server, user);
  const rights = codes.map((name) => ({ name }));
  setStorageSync("rootList", rights);
}

/**
 * Without a query the goods are scanned; with one they come from the bill it names. The hidden
 * field is one that must have disappeared before anything is entered.
 */
interface Entered extends Pick<Case, "kind" | "line"> {
  query?: Record<string, string>;
  hidden?: string;
}

/** Two pieces for the shop's partner, unless it is made of another bill. */
async function makeBill(shop: Shop, { kind, line, query, hidden }: Entered) {
  const { form, bill, pick, save } = await drawBill(kind, query);
  // The form may still show the field just after it is drawn. Entering has to wait for it to go,
  // or the bill would be filled in as if the field were there.
  if (hidden) await vi.waitFor(() => expect(form.fields.getFieldShow(hidden, "")).toBe(false), { timeout: 30_000 });
  await pick(shop.picks);
  // Scanning the same code twice makes one line with a quantity of 2. A bill made of another has
  // its lines already, and scanning would add to them.
  if (!query) {
    await form.scanCodeMain(shop.code, false);
    await form.scanCodeMain(shop.code, false);
  }
  // The values are put straight into the first line, which must exist by now; without any, nothing
  // is assigned. The tick lets Vue react to the change before the bill is saved.
  Object.assign(bill.chooseGoodsList[0]!, line);
  await nextTick();
  const found = "SELECT id FROM bill WHERE kind = ? AND number = ?";
  return server.db.get<{ id: number }>(found, kind, await save())!.id;
}

/** What a bill is opened with that is made of another one. */
async function makeSource(shop: Shop, { madeOf }: Case) {
  if (!madeOf) return undefined;
  const id = await makeBill(shop, { kind: madeOf.kind });
  return { id: String(id), [madeOf.flag]: "1" };
}

/** All that is stored of a bill, but for what tells one save from another. */
function read(id: number) {
  // Fields that were posted come first and the columns of the bill are laid over them, so where
  // both have a name, the column counts.
  const {
    posted,
    version: _,
    ...head
  } = server.db.get<{ posted: string; version: number }>("SELECT * FROM bill WHERE id = ?", id)!;
  const lines = server.db.all<{ id: number; taken: string }>(
    "SELECT * FROM bill_line WHERE bill = ? ORDER BY place",
    id,
  );
  const kept = lines.map(({ id: _id, taken: _taken, ...line }) => line);
  return { ...(JSON.parse(posted) as object), ...head, lines: kept };
}

/** Where the shop's goods lie, and what its customer owes and has. */
function belongings({ goods, customer }: Shop) {
  const { db } = server;
  const sumOf = (book: string) =>
    db.get<{ sum: string }>(`SELECT decimal(sum(amount)) AS sum FROM book_${book} WHERE party = ?`, customer)!.sum;
  // Stock that has come down to zero and serial numbers that have left again are dropped. Saving a
  // bill again may take its goods back and book them anew, and only the outcome should count.
  return {
    stock: db.all(
      `SELECT warehouse, batch, product_time, amount, nums1, cost FROM stock WHERE goods = ? AND amount <> 0
       ORDER BY warehouse, batch, product_time`,
      goods,
    ),
    serials: db.all(
      `SELECT warehouse, batch, code FROM book_serial WHERE goods = ?
       GROUP BY warehouse, batch, code HAVING sum(moved) > 0`,
      goods,
    ),
    owed: sumOf("customer"),
    stored: sumOf("stored"),
    points: sumOf("points"),
  };
}

test.each(Object.entries(cases))("%s: gone from new bills, kept by old ones", async (_, each) => {
  // Drops what the phone remembered in the case before, which would otherwise decide how this old
  // bill starts.
  localStorage.clear();
  const shop = await openShop();
  await signIn(server);
  await turn(each, "1");
  if (each.remembers) setStorageSync(...each.remembers);
  const { kind, line, field } = each;
  const old = await makeBill(shop, { kind, line, query: await makeSource(shop, each) });
  const before = read(old);
  expect(before, "the old bill").toMatchObject(each.holds);

  // The source of the new bill is made while the choice is still there, so a retail order is still
  // a retail order when the new sale is made of it.
  const query = await makeSource(shop, each);
  await turn(each, "0");
  if (field) server.db.run("INSERT INTO field_setting (module, field, show) VALUES (?, ?, 0)", kind, field);
  if (each.isPriceHidden) await signInSeller();
  // The old bill may have used up the 7. With 9 more there is something to take, so a balance of
  // "0" on the new bill shows that none was taken, not that none was left.
  await shop.settle("store", 9);
  const fresh = await makeBill(shop, { kind, query, hidden: field });
  // A soft check lets the case go on, so a wrong new bill does not keep the old one from being
  // looked at.
  expect.soft(read(fresh), "the new bill").toMatchObject(each.starts);

  // Taken after the new bill is saved, so that only the second save of the old one can make a
  // difference. With stored value that is 7 − 7 + 9 = 9, before and after.
  const had = belongings(shop);
  const { bill, save } = await drawBill(kind, { id: String(old) });
  bill.formData.data = "周五送";
  await save();
  expect.soft(read(old), "the old bill, saved again").toEqual({ ...before, data: "周五送" });
  expect.soft(belongings(shop), "stock and balances").toEqual(had);
});
