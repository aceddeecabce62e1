import type { BillLine } from "@contract/bills";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { trader } from "../../../test/bills";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import type { Cart } from "../../trait/logic/form";
import { lineFigures } from "../../trait/logic/goods";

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
  return { ...drawn, from, to, stored };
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
