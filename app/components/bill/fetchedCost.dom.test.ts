import type { BillLine } from "@contract/bills";
import type { RightCode } from "@contract/rights";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { trader } from "../../../test/bills";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import type { Cart } from "../../trait/logic/form";
import { lineFigures } from "../../trait/logic/goods";
import { allAnswered } from "../../trait/openQuestions";
import { setStorageSync } from "../../trait/storage";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
  await signIn(server);
});
afterAll(() => server?.close());

/** Parts, 20 for 8 each unless told otherwise, made into a whole. */
async function assemble({ nums, price, total } = { nums: 20, price: 8, total: 160 }) {
  const shop = trader(server.db, await server.login());
  const { warehouse, unit } = shop;
  const part = shop.goods({ code: `P${unit}`, name: "零件" });
  const whole = shop.goods({ code: `W${unit}`, name: "整机", buy: "9" });
  await shop.post("purchase", [{ goods: part, nums, price, total }]);
  const drawn = await drawBill("packdis");
  const { made, pullCost } = drawn.view.vm as unknown as { made: { cart: Cart }; pullCost: () => void };
  await drawn.pick({ warehouseChooseRet: warehouse, towarehouseChooseRet: warehouse });
  const lineOf = (goods: number, nums: number) =>
    ({
      uuid: `${goods}`,
      goods,
      attr: -1,
      unit,
      warehouse,
      nums,
      price: 9,
      discount: 100,
      discountprice: 9,
    }) as BillLine;
  drawn.bill.chooseGoodsList = [lineOf(part, nums)];
  made.cart.chooseGoodsList = [lineOf(whole, 1)];
  const from = drawn.bill.chooseGoodsList[0]!;
  const to = made.cart.chooseGoodsList[0]!;
  pullCost();
  await vi.waitFor(() => expect(to.total).toBe(total));
  const stored = () => server.db.get("SELECT amount, cost FROM stock WHERE goods = ?", whole);
  return { ...drawn, from, to, stored, shop, part };
}
const setNums = (code: string, line: BillLine, nums: number) => lineFigures(code, "cart").setNums(line, nums);

test("a fetched cost follows quantities that are put right", async () => {
  const { from, to, save, stored } = await assemble();
  setNums("xs", from, 2);
  await vi.waitFor(() => expect(to.total).toBe(16));
  setNums("jh", to, 4);
  await vi.waitFor(() => expect([to.price, to.total]).toEqual([4, 16]));
  await save();
  expect(stored()).toEqual({ amount: "4", cost: "16" });
});

test("who saves before the new cost has come sees it first", async () => {
  const { from, to, form, bill, save, stored } = await assemble();
  setNums("xs", from, 2);
  await form.save("direct");
  expect([bill.isSaved, to.total]).toEqual([false, 16]);
  await save();
  expect(stored()).toEqual({ amount: "1", cost: "16" });
});

test("a price that was typed after the cost had come stays", async () => {
  const { from, to, save, stored } = await assemble();
  lineFigures("jh", "cart").setAgreedPrice(to, 50);
  setNums("xs", from, 2);
  await save();
  expect(stored()).toEqual({ amount: "1", cost: "50" });
});

test("weighed parts are shown at the price that they were bought at, though their amount was cut", async () => {
  const { view } = await assemble({ nums: 7.3, price: 5.35, total: 39.05 });
  expect(view.find(".cart-price").text()).toContain("5.35");
});

interface Reopened {
  what: string;
  isDraft?: true;
  isReversed?: true;
  /** Typed for one of the three new pieces. */
  price?: number;
  isPriceHidden?: true;
  used?: number;
  /** The part was deleted, and picked again. */
  isPickedAnew?: true;
  made?: number;
  /** What leaves the stock, and what comes in. */
  costs: [string, string];
}

async function signInAssembler() {
  const codes: RightCode[] = ["packdis_form", "packdis_edit", "packdis_auditing", "purchase_price"];
  const { user } = await server.hire(codes);
  await signIn(server, user);
  const rights = codes.map((name) => ({ name }));
  setStorageSync("rootList", rights);
}

/** Three of six parts that were bought for 47.97 become three pieces; more parts come at 20 each before it is opened. */
test.each<Reopened>([
  { what: "more is used up", used: 6, costs: ["47.97", "47.97"] },
  { what: "more is used up of a part that is picked anew", isPickedAnew: true, used: 6, costs: ["47.97", "47.97"] },
  { what: "more is made", made: 4, costs: ["23.99", "23.99"] },
  { what: "more is used up for a typed price", price: 10, used: 6, costs: ["47.97", "30"] },
  { what: "more is used up by one who sees no prices", isPriceHidden: true, used: 6, costs: ["47.97", "47.97"] },
  { what: "nothing is changed", costs: ["23.99", "23.99"] },
  { what: "more is used up after it was reversed", isReversed: true, used: 6, costs: ["47.97", "47.97"] },
  { what: "more is used up in a draft", isDraft: true, used: 6, costs: ["92.99", "92.99"] },
])("a stored assembly is opened and saved, and $what", async (row) => {
  const { from, to, save, shop, part } = await assemble({ nums: 6, price: 7.995, total: 47.97 });
  setNums("xs", from, 3);
  setNums("jh", to, 3);
  await vi.waitFor(() => expect(to.total).toBe(23.99));
  if (row.price) lineFigures("jh", "cart").setAgreedPrice(to, row.price);
  server.saveSettings({ auto_auditing: row.isDraft ? "0" : "1" });
  const number = await save();
  server.saveSettings({ auto_auditing: "1" });
  await shop.post("purchase", [{ goods: part, nums: 10, price: 20 }]);
  const { id } = server.db.get<{ id: number }>("SELECT id FROM bill WHERE kind = 'packdis' AND number = ?", number)!;

  if (row.isReversed) await shop.audit("packdis", id, "f");
  if (row.isPriceHidden) await signInAssembler();
  const opened = await drawBill("packdis", { id: String(id) });
  const { made } = opened.view.vm as unknown as { made: { cart: Cart } };
  if (row.isPickedAnew) {
    const { classId: _, infoId: __, ...line } = opened.bill.chooseGoodsList[0]!;
    opened.bill.chooseGoodsList = [line as BillLine];
  }
  if (row.used) setNums("xs", opened.bill.chooseGoodsList[0]!, row.used);
  if (row.made) setNums("jh", made.cart.chooseGoodsList[0]!, row.made);
  await nextTick();
  await allAnswered(opened.bill.screen);
  await opened.save();
  if (row.isPriceHidden) await signIn(server);
  const costs = server.db.all("SELECT decimal(abs(cost)) AS cost FROM book_stock WHERE bill = ? ORDER BY line", id);
  expect(costs.map(({ cost }) => cost)).toEqual(row.costs);
});
