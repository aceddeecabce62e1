/*
 * Picks retail on one bill and checks with which type the next sale begins: a sale or an order
 * passes it on, a return does not.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import { stack } from "../../platform/screens/stack";
import { removeStorageSync } from "../../trait/storage";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
  await signIn(server);
});
afterAll(() => server?.close());

test.each([
  { kind: "sale", next: "ls" },
  { kind: "sor", next: "ls" },
  { kind: "reSale", next: "xs" },
] as const)("after 零售 was picked on a $kind the next sale begins as $next", async ({ kind, next }) => {
  // Forgets what an earlier case has left in storage; otherwise the return could find "ls" there
  // instead of the first value.
  removeStorageSync("saleTypeCfg");
  const { form, sellRetail } = await drawBill(kind);
  await sellRetail();
  await vi.waitFor(() => expect(form.saleType?.()).toBe("ls"));
  void stack.back();
  const sale = await drawBill("sale");
  expect(sale.form.saleType?.()).toBe(next);
  void stack.back();
});
