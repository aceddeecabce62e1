/*
 * Draws bills against a started server and checks what another customer or supplier changes on
 * them: prices, taxes and totals, the salesman and the delivery address. The tests share that
 * server, so each makes partners of its own, and those about prices first post a bill that gives
 * one partner a price of his own. A partner is then picked as if he came back from another screen,
 * and the form asks the server for what belongs to him. What was typed by hand has to outlast
 * this, while what merely came with the former partner goes. Tests about timing or failure replace
 * the global fetch.
 */
import { billFacts, type BillLine, type GoodsBillKind } from "@contract/bills";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { trader } from "../../../test/bills";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import { stack } from "../../platform/screens/stack";
import { suspendDrafts } from "../../trait/drafts";
import { feedback } from "../../trait/feedback";
import { handOver } from "../../trait/handBacks";
import { amountOf, setMoney } from "../../trait/logic/form";
import { lineFigures, setGift } from "../../trait/logic/goods";
import { setStorageSync } from "../../trait/storage";
import type { BillMoney } from "./billMoney";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
  // Saved ahead of the sign-in, so that whatever the sign-in reads already has it.
  server.saveSettings({ open_price_mem: "1" });
  await signIn(server);
});
// The question mark matters when the start itself has failed: the server is undefined then, and
// its error should be the one that is reported.
afterAll(() => server?.close());

async function decide(settings: object) {
  // The given settings are spread last and win over the default. Price memory stays on unless a
  // caller says otherwise.
  server.saveSettings({ open_price_mem: "1", ...settings });
  // The app reads its settings from its own storage, so a change on the server has to be fetched
  // and put there as well.
  setStorageSync("sysCfg", (await (await server.login())("/sys_cfg/get")).info);
}

/** Two goods for 130 by the list; this partner paid 123.5 for either, another one has bought nothing yet. */
async function openShop(side: "sale" | "purchase") {
  const shop = trader(server.db, await server.login());
  const make = (code: string) => shop.goods({ code, name: code, buy: "130", sell: "130", retail: "150" });
  const codes = [`A${shop.unit}`, `B${shop.unit}`] as const;
  const lines = codes.map((code) => ({ goods: make(code), nums: 1, price: 123.5 }));
  // This posted bill is where the 123.5 comes from. Its partner is returned as "regular"; whoever
  // is added later has no such bill and gets the 130 of the list.
  await shop.post(side, lines);
  return { ...shop, codes, regular: shop[side === "sale" ? "customer" : "supplier"] };
}
const kinds: GoodsBillKind[] = ["sale", "reSale", "sor", "purchase", "rePurchase", "bor"];

test.each(kinds)("another partner on a %s has his own prices, but for what was typed", async (kind) => {
  const partner = billFacts(kind).partner!;
  const shop = await openShop(partner === "customer" ? "sale" : "purchase");
  const { warehouse, account, codes, regular } = shop;
  const { bill, form, pick, save } = await drawBill(kind);
  // The key follows the kind of bill, customerChooseRet or supplierChooseRet, so one test serves
  // both sides.
  const pickPartner = (id: number) => pick({ [`${partner}ChooseRet`]: id });
  // Prices arrive some time after the pick, so they are polled. They are compared as numbers, in
  // the order of the lines.
  const isPriced = (...prices: number[]) =>
    vi.waitFor(() => expect(bill.chooseGoodsList.map(({ price }) => Number(price))).toEqual(prices));

  await pick({ warehouseChooseRet: warehouse, accountChooseRet: account });
  await pickPartner(shop.add(partner));
  for (const code of codes) await form.scanCodeMain(code, false);
  await isPriced(130, 130);
  // Only the first line is typed. The second one shows that prices do change: it goes from 130 to
  // 123.5 and back, while the 99 stays through both picks.
  lineFigures(bill.curModule, "cart").setPrice(bill.chooseGoodsList[0]!, 99);

  await pickPartner(regular);
  await isPriced(99, 123.5);
  await pickPartner(shop.add(partner));
  await isPriced(99, 130);

  // The code is asked for anew, for whom it is scanned now.
  bill.chooseGoodsList = [];
  await pickPartner(regular);
  // This code was scanned before for a newcomer at 130. An answer kept from then would show here
  // as 130 in place of 123.5.
  await form.scanCodeMain(codes[1], false);
  await isPriced(123.5);
  await save();
});

/**
 * What the user does to the line while the wrong customer is still on the bill.
 */
type Typing = (figures: ReturnType<typeof lineFigures>, line: BillLine) => void;
const asGift: Typing = (figures, line) => setGift(figures, line, true);
const soldAgain: Typing = (figures, line) => setGift(figures, line, false);
/**
 * With tax_price_open the 130 contains its tax; without it, as in the next constant, tax is added
 * on top. For the changed rate: 130 / 1.13 is 115.04 net, 6 percent of that is 6.90, together
 * 121.94. For the typed tax: the line keeps 123.5 and adds 6, which makes 129.5.
 */
const withTax = { tax_open: "1", tax_price_open: "1", tax_rate: "13" };
const withTaxAdded = { tax_open: "1", tax_rate: "13" };

/** The goods cost 130; the regular customer paid 123.5, and the one with a grade has a tenth off. */
test.each<[string, "regular" | "graded", Typing, number, { settings?: object; afterwards?: Typing }?]>([
  ["a typed discount stays with its price", "regular", (figures, line) => figures.setDiscount(line, 80), 98.8],
  ["a typed price stays with its discount", "graded", (figures, line) => figures.setPrice(line, 77), 69.3],
  ["a typed price after the discount stays", "graded", (figures, line) => figures.setDiscountprice(line, 100), 100],
  ["what is free stays free", "regular", (figures, line) => figures.setDiscount(line, 0), 0],
  ["a price that is typed once more stays", "regular", (figures, line) => figures.setPrice(line, 123.5), 123.5],
  ["a discount that is typed once more stays", "regular", (figures, line) => figures.setDiscount(line, 100), 123.5],
  ["a typed tax stays", "regular", (figures, line) => figures.setTax(line, 6), 129.5, { settings: withTaxAdded }],
  ["a gift by mistake costs what it does him", "graded", asGift, 130, { afterwards: soldAgain }],
  [
    "with another tax rate he pays his own price",
    "regular",
    (figures, line) => figures.setTaxRate(line, 6),
    121.94,
    { settings: withTax },
  ],
])("after another customer %s", async (_, wrong, type, amount, { settings = {}, afterwards } = {}) => {
  // Tax is off unless the row turns it on. This comes before the shop and the bill, which are made
  // under these settings.
  await decide({ tax_open: "0", ...settings });
  const { regular, codes, warehouse, account, add } = await openShop("sale");
  // A percent of 90 leaves nine tenths of the price. A typed 77 thus comes to 69.3, and this is
  // still so under the next customer, who has no grade.
  const graded = add("customer", { grade: add("customer_grade", { percent: "90" }) });
  const { bill, form, pick } = await drawBill("sale");
  await pick({ warehouseChooseRet: warehouse, accountChooseRet: account });
  // The wrong customer comes first, so the line carries his price or discount when something is
  // typed. 80 percent of his 123.5 is 98.8; had the price moved on to 130, it would be 104.
  await pick({ customerChooseRet: wrong === "regular" ? regular : graded });
  await form.scanCodeMain(codes[0], false);
  const figures = lineFigures(bill.curModule, "editor");
  type(figures, bill.chooseGoodsList[0]!);
  // The right customer is new: no grade, and nothing bought before. What isn't held by typing
  // becomes 130 for him.
  await pick({ customerChooseRet: add("customer") });
  await vi.waitFor(() => {
    // Runs again at each attempt until the amount fits, so it has to be something that can be
    // repeated. Ending a gift that has ended already is.
    afterwards?.(figures, bill.chooseGoodsList[0]!);
    expect(amountOf(bill.chooseGoodsList[0]!)).toBe(amount);
  });
  void stack.back();
  // The server and the stored settings outlive the row, so tax is switched off again for the tests
  // that follow.
  await decide({ tax_open: "0" });
});

/** Deals with the next question for the prices of a whole bill. */
function meetPrices(deal: (answer: () => Promise<Response>) => Promise<Response>) {
  // Taken before the spy is set, as the spy needs the real function for everything it lets
  // through.
  const { fetch } = globalThis;
  const meet = vi.spyOn(globalThis, "fetch").mockImplementation((to, options) => {
    if (!String(to).includes("getLinePrices")) return fetch(to, options);
    // The spy removes itself at the first question for prices. A second question, put by a later
    // pick or a save, reaches the server as usual.
    meet.mockRestore();
    // The question isn't sent yet. Whoever deals with it may send it at once, hold it back, or
    // never send it and fail instead.
    return deal(() => fetch(to, options));
  });
}

async function scanFor130() {
  const shop = await openShop("sale");
  const drawn = await drawBill("sale");
  await drawn.pick({ warehouseChooseRet: shop.warehouse, accountChooseRet: shop.account });
  await drawn.pick({ customerChooseRet: shop.add("customer") });
  await drawn.form.scanCodeMain(shop.codes[0], false);
  // Looks the line up at each call, so that it tells the present price and not the one at the time
  // of the scan.
  const price = () => Number(drawn.bill.chooseGoodsList[0]!.price);
  // Makes sure of the starting point. Without it, a later 130 could not be told from a price that
  // never was what the test assumes.
  expect(price()).toBe(130);
  return { ...shop, ...drawn, price };
}

test("prices of a partner who is not meant any more change nothing when they come", async () => {
  const { regular, add, pick, price } = await scanFor130();
  // A promise hands out its resolver only inside its own callback, so the function is kept in a
  // variable. It does nothing until then.
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  let late: Promise<Response> | undefined;
  meetPrices((answer) => (late = isFree.then(answer)));
  // Picked by hand and without waiting, because the prices of this customer are held back and the
  // test has to go on meanwhile.
  handOver("customerChooseRet", { id: regular, name: "老客户" });
  stack.showAgain();
  // The next pick may start only when the first question is caught; otherwise the trap could catch
  // the question for the wrong customer.
  await vi.waitFor(() => expect(late).toBeDefined());
  // Begun before the held question is let go, but awaited after it. So the 123.5 of the regular
  // customer comes while somebody else is on the bill, and must not replace the 130.
  const picked = pick({ customerChooseRet: add("customer") });
  letGo();
  await picked;
  expect(price()).toBe(130);
  void stack.back();
});

test("a save that meets prices on their way asks for them no second time, and tells why it has ended", async () => {
  const { regular, price, form, bill, view } = await scanFor130();
  setMoney((view.vm as unknown as { money: BillMoney }).money.given, 130); // more than will be due
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  let asked = 0;
  const { fetch } = globalThis;
  // Unlike meetPrices, this one stays in place until the save is over. It counts each question for
  // prices, so a second one from the save would show.
  const meet = vi.spyOn(globalThis, "fetch").mockImplementation(async (to, options) => {
    if (String(to).includes("getLinePrices")) {
      asked++;
      await isFree;
    }
    return fetch(to, options);
  });
  handOver("customerChooseRet", { id: regular, name: "老客户" });
  stack.showAgain();
  await vi.waitFor(() => expect(asked).toBe(1));
  // The save starts while the prices are held back, and can end only after letGo. It has to wait
  // for the question under way.
  const saving = form.save("direct");
  letGo();
  await saving;
  meet.mockRestore();
  // One question, the new price on the line, and nothing stored: 130 was entered as paid, but only
  // 123.5 is due now. The message names both reasons, that prices have changed and that the
  // payment is too high.
  expect([asked, price(), bill.isSaved]).toEqual([1, 123.5, false]);
  expect(feedback.toast).toMatchObject({ title: "商品价格已更新，请核对金额\n本次付款不可超过:123.5" });
  void stack.back();
});

test("a sale whose prices could not be had is not saved at the old ones", async () => {
  const { regular, pick, price, form, bill } = await scanFor130();
  meetPrices(() => Promise.reject(new TypeError("no route")));
  await pick({ customerChooseRet: regular });
  // The question failed, so the line still has the price of the former customer, and the bill
  // remembers that it owes an answer.
  expect(price()).toBe(130);
  // What has changed is seen before it is stored.
  await form.save("direct");
  // The failure was for one question only, so the save gets the prices after all. It stops there,
  // and the second save, which finds nothing changed, goes through.
  expect(price()).toBe(123.5);
  expect(bill.isSaved).toBe(false);
  await form.save("direct");
  expect(bill.isSaved).toBe(true);
  void stack.back();
});

test.each([
  { entry: "", due: 123.5 },
  { entry: "130", due: 130 },
])("a total of 130 that is entered as '$entry' is $due for another customer", async ({ entry, due }) => {
  const { regular, pick, view } = await scanFor130();
  const { money } = view.vm as unknown as { money: BillMoney };
  const row = view.findAll(".van-cell").find((cell) => cell.text().startsWith("折后金额"))!;
  await row.find("input").trigger("focus");
  // Without an entry the field is only entered and left, which fixes nothing: the total follows
  // the price to 123.5. A typed 130 is an agreed sum and stays, though it equals what stood there.
  if (entry) await row.find("input").setValue(entry);
  await row.find("input").trigger("blur");
  await pick({ customerChooseRet: regular });
  expect(Number(money.figures.value.actual)).toBe(due);
  void stack.back();
});

test("retail prices take the place of wholesale ones", async () => {
  const { regular, codes, warehouse, account } = await openShop("sale");
  const { bill, form, pick, sellRetail } = await drawBill("sale");
  await pick({ warehouseChooseRet: warehouse, accountChooseRet: account, customerChooseRet: regular });
  await form.scanCodeMain(codes[0], false);
  // The regular customer would pay 123.5 wholesale. Retail asks for the 150 that openShop gives
  // the goods.
  await sellRetail();
  await vi.waitFor(() => expect(Number(bill.chooseGoodsList[0]!.price)).toBe(150));
  void stack.back();
});

const sides = ["sale", "reSale", "sor"] as const;
/**
 * Three kinds at two ages, six cases in all.
 */
const begun = sides.flatMap((kind) => ["new", "stored"].map((age) => ({ kind, age })));

test.each(begun)(
  "what a customer brought into a $age $kind goes with him, also after a reload",
  async ({ kind, age }) => {
    const shop = trader(server.db, await server.login());
    // Three salesmen, to tell the sources apart: one stored with the bill, one who belongs to the
    // regular customer, and one picked by hand.
    const [first, his, picked] = [shop.add("salesman"), shop.add("salesman"), shop.add("salesman")];
    const plain = shop.add("customer");
    const regular = shop.add("customer", { salesman: his, contacts: "王芳", tel: "138", add: "南门" });
    const query: Record<string, string> = {};
    if (age === "stored") {
      const { id } = await shop.post(kind, [{ goods: shop.goods(), nums: 1, price: 5 }], { salesman: first });
      query.id = String(id);
    }
    let { bill, pick } = await drawBill(kind, query);
    // The salesman before any customer is picked. He has to come back when a customer without one
    // of his own replaces the regular one.
    const atFirst = bill.formData.salesman;
    // Reads the bill that is drawn at the time of the call, as a reload puts another one in its
    // place. Missing address fields count as empty.
    const brought = () => {
      const { salesman, deliveryname = "", deliverymobile = "", deliveryaddress = "" } = bill.formData;
      return [salesman, deliveryname, deliverymobile, deliveryaddress];
    };
    const hasAddress = kind !== "reSale";
    async function reload() {
      // The id is read before the screen leaves the stack. Drawn with the same id and query, the
      // bill finds what was under way.
      const { id } = stack.top()!;
      suspendDrafts();
      void stack.back();
      ({ bill, pick } = await drawBill(kind, query, id));
    }

    dispatchEvent(new Event("pointerdown"));
    await pick({ customerChooseRet: plain });
    await pick({ customerChooseRet: regular });
    const ofRegular = [his, ...(hasAddress ? ["王芳", "138", "南门"] : ["", "", ""])];
    expect(brought()).toEqual(ofRegular);
    await reload();
    expect(brought()).toEqual(ofRegular);
    // The bill must still know after the reload which values came with the regular customer, for
    // these are the ones to be taken back.
    await pick({ customerChooseRet: plain });
    expect(brought()).toEqual([atFirst, "", "", ""]);

    // A salesman who was picked stays, whoever comes. An address that was put right is still that of its customer.
    await pick({ customerChooseRet: regular });
    await pick({ salesmanChooseRet: picked });
    if (hasAddress) bill.formData.deliverymobile = "139";
    await reload();
    await pick({ customerChooseRet: plain });
    // The picked salesman stays, but the mobile number goes although it was changed by hand: it
    // belonged to the address of a customer who has left.
    expect(brought()).toEqual([picked, "", "", ""]);
    void stack.back();
  },
);

test.each<{ what: string; kind: "sale" | "sor"; isMade?: true }>([
  { what: "new sale", kind: "sale" },
  { what: "new order", kind: "sor" },
  { what: "sale made from a purchase", kind: "sale", isMade: true },
])("an address on a $what that was typed before anybody was picked stays", async ({ kind, isMade }) => {
  const { add, goods, post } = trader(server.db, await server.login());
  const query: Record<string, string> = {};
  if (isMade) {
    const { id } = await post("purchase", [{ goods: goods(), nums: 1, price: 5 }]);
    Object.assign(query, { id: String(id), byPurchase: "1" });
  }
  const { bill, pick } = await drawBill(kind, query);
  bill.formData.deliveryaddress = "工地";
  for (const contacts of ["王芳", "李强"]) {
    // Both customers have the same address on file, and neither replaces the typed one. Only the
    // name and number, which nobody had typed, are filled in.
    await pick({ customerChooseRet: add("customer", { contacts, tel: "138", add: "南门" }) });
    expect(bill.formData).toMatchObject({ deliveryname: contacts, deliverymobile: "138", deliveryaddress: "工地" });
    // Changed while this customer is on the bill, so it counts as his. The second round shows that
    // the next customer's name replaces it.
    bill.formData.deliveryname = "别人";
  }
  void stack.back();
});

test("a customer who is picked again brings the address that he has now, and leaves one that was put right", async () => {
  const { add } = trader(server.db, await server.login());
  const customer = add("customer", { contacts: "王芳", tel: "138", add: "旧楼" });
  const { bill, pick } = await drawBill("sale");
  await pick({ customerChooseRet: customer });
  bill.formData.deliverymobile = "139";
  // The address changes on the server behind the open bill. Picking the same customer again has to
  // ask anew, and yet leave the typed number alone.
  server.db.update("customer", customer, { add: "新楼" });
  await pick({ customerChooseRet: customer });
  expect(bill.formData).toMatchObject({ deliveryname: "王芳", deliverymobile: "139", deliveryaddress: "新楼" });
  void stack.back();
});

test("a copied sale takes the salesman of another customer, and its own back with its own", async () => {
  const shop = trader(server.db, await server.login());
  const [former, his] = [shop.add("salesman"), shop.add("salesman")];
  const { id } = await shop.post("sale", [{ goods: shop.goods(), nums: 1, price: 5 }], { salesman: former });
  const { bill, pick } = await drawBill("sale", { id: String(id), bySale: "1" });
  await pick({ customerChooseRet: shop.add("customer", { salesman: his }) });
  expect(bill.formData.salesman).toBe(his);
  // The sale that is copied was made with this customer. His return brings back the salesman of
  // that sale, not the one of the customer in between.
  await pick({ customerChooseRet: shop.customer });
  expect(bill.formData.salesman).toBe(former);
  void stack.back();
});

test.each(sides)("what a customer brings into a %s still comes when a reload has lost the answer", async (kind) => {
  const shop = trader(server.db, await server.login());
  const his = shop.add("salesman");
  const regular = shop.add("customer", { salesman: his });
  await drawBill(kind);
  dispatchEvent(new Event("pointerdown"));
  const { fetch } = globalThis;
  let isAsked = false;
  const lose = vi.spyOn(globalThis, "fetch").mockImplementation((to, options) => {
    if (!String(to).includes("customer/getInfo")) return fetch(to, options);
    isAsked = true;
    // A promise that never settles: the bill is left while it still waits for the customer's data.
    return new Promise(() => {});
  });
  handOver("customerChooseRet", { id: regular, name: "老客户" });
  stack.showAgain();
  await vi.waitFor(() => expect(isAsked).toBe(true));
  suspendDrafts();
  void stack.back();
  // From here on questions are answered again. The redrawn bill knows its customer but not yet his
  // salesman, and has to ask once more.
  lose.mockRestore();

  const { bill } = await drawBill(kind);
  expect(bill.formData).toMatchObject({ customer: regular, salesman: his });
  void stack.back();
});
