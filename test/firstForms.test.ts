import { beforeAll, expect, test } from "vitest";
import { ask, open, quiet, top, usePhone } from "./phone";
import { holdAnswers, notePlaces } from "./stillness";

usePhone({ user: "demo" });
beforeAll(async () => {
  const cfg = JSON.stringify([{ field: "salesman", label: "业务员", show: 0 }]);
  expect(await ask("/fields_m/setCfg", { module: "sale", cfg })).toMatchObject({ state: "success" });
});

test.each([
  "/pagesSale/sale/sale",
  "/pagesSale/reSale/reSale",
  "/pagesRoom/purchase/purchase",
  "/pagesRoom/rePurchase/rePurchase",
  "/pagesOther/sor/sor",
  "/pagesOther/bor/bor",
  "/pagesRoom/otPurchase/otPurchase",
  "/pagesSale/otSale/otSale",
  "/pagesOther/allocation/allocation",
  "/pagesOther/packdis/packdis",
  "/pagesOther/roomCheck/roomCheck",
  "/pagesMain/goods/goods",
])("late answers move nothing on the first %s of a phone that has just signed in", async (form) => {
  await quiet();
  const answer = await holdAnswers();
  await open(form);
  await top().locator(".van-cell").first().waitFor();
  const moved = await notePlaces();
  answer();
  await quiet();
  expect(await moved()).toEqual([]);
});
