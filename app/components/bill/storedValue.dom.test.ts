/*
 * Checks sales that are paid in part from a customer's stored value when another sale has used up
 * some of it. Two sales are posted unapproved and the first is approved, either before or after
 * the second is opened. The second then has to offer what is left, say so, and be approved at that
 * amount. All of this runs on one server, whose books are checked once at the end.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { trader } from "../../../test/bills";
import type { Ask } from "../../../test/client";
import { drawBill } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { checkBooks } from "../../../test/invariants";
import { startServer } from "../../../test/server";
import { stack } from "../../platform/screens/stack";
import { feedback } from "../../trait/feedback";
import { exaCommon } from "../../trait/logic/form";
import { setStorageSync } from "../../trait/storage";

let server: Awaited<ReturnType<typeof startServer>>;
let owner: Ask;
beforeAll(async () => {
  server = await startServer();
  owner = await server.login();
  await signIn(server);
  server.saveCompany({ isCanCz: "1" });
  // Posted bills stay unapproved, so the tests decide when each one takes its share.
  server.saveSettings({ auto_auditing: "0" });
  // The settings were changed after the sign-in, so the app's copy is fetched anew.
  setStorageSync("sysCfg", (await owner("/sys_cfg/get")).info);
});
afterAll(async () => {
  await checkBooks(server.db, owner);
  await server.close();
});

/** Two sales wait for approval; each takes 250 of the 320 that their customer has. */
async function sellTwice() {
  const shop = trader(server.db, owner);
  const store = await shop.settle("store", 320);
  await shop.audit("store", store.id, "z");
  const line = { goods: shop.goods(), nums: 1, price: 300 };
  const sell = () => shop.post("sale", [line], { balance: 250 });
  const [first, second] = [await sell(), await sell()];
  // Left to the caller, since the moment matters. Once the first sale has taken its 250, 320 - 250
  // = 70 is left for the second.
  const approveFirst = () => shop.audit("sale", first.id, "z");
  return { first: first.id, second: second.id, approveFirst };
}

async function open(id: number) {
  // A message from an earlier bill would otherwise pass for one of this bill.
  feedback.toast = undefined;
  return drawBill("sale", { id: String(id) });
}
/** What is taken, and what the customer has left then. */
const seen = () =>
  document
    .querySelector(".balance")
    ?.textContent.match(/[\d.]+/g)
    ?.map(Number);
const stored = (id: number) => server.db.get("SELECT balance, approved FROM bill WHERE id = ?", id);
const soon = { timeout: 30_000 };
const told = { title: "客户余额不足，抵扣金额改为:70" };

test("of two sales that take the same stored value, the later one offers what the other has left", async () => {
  const { first, second, approveFirst } = await sellTwice();
  await approveFirst();
  const approved = await open(first);
  // An approved sale has its 250 already, and 70 is what remains after it. Opening it must not
  // alter anything.
  await vi.waitFor(() => expect(seen()).toEqual([250, 70]), soon);
  expect(approved.bill.isChanged()).toBe(false);
  expect(feedback.toast).toBeUndefined();
  void stack.back();

  const { form, bill } = await open(second);
  await vi.waitFor(() => expect(seen()).toEqual([70, 0]), soon);
  expect(bill.isChanged()).toBe(true);
  expect(feedback.toast).toMatchObject(told);
  await form.save("exa");
  expect(stored(second)).toEqual({ balance: "70", approved: 1 });
  void stack.back();
});

test.each(["saved", "approved"])("a sale that is refused when it is %s offers what is left by then", async (how) => {
  const { second, approveFirst } = await sellTwice();
  const { form, bill } = await open(second);
  await vi.waitFor(() => expect(seen()).toEqual([250, 70]), soon);
  await approveFirst();
  if (how === "saved") await form.save("exa");
  else {
    // Not awaited yet: it asks a question first and goes on only when that is answered.
    const asked = exaCommon(bill);
    await vi.waitFor(() => expect(feedback.question).toBeDefined());
    feedback.question!.answer(true);
    await asked;
  }
  await vi.waitFor(() => expect(seen()).toEqual([70, 0]), soon);
  expect(feedback.toast).toMatchObject(told);
  // The refusal stores nothing. Only the form has the 70, until the next save.
  expect(stored(second)).toEqual({ balance: "250", approved: 0 });
  await form.save("exa");
  expect(stored(second)).toEqual({ balance: "70", approved: 1 });
  void stack.back();
});
