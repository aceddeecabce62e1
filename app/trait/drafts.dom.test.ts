/*
 * Draws screens against a server started for these tests and checks what becomes of entries that
 * were not saved. The first test throws a form away and opens it again, following one remark
 * through reload, question and answer. The second opens stored bills and checks that looking at
 * them, or a late answer, is no change. Both share one server and login.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { trader } from "../../test/bills";
import type { Ask } from "../../test/client";
import { drawScreen } from "../../test/drawnBill";
import * as hand from "../../test/hand";
import { signIn } from "../../test/headless";
import { startServer } from "../../test/server";
import { billScreen } from "../config/billScreens";
import type { Address } from "../config/pages";
import { stack } from "../platform/screens/stack";
import { isDraftChanged, suspendDrafts } from "./drafts";
import { closeFeedback, feedback } from "./feedback";

vi.mock("@/trait/navigation", async (original) => ({
  ...(await original<object>()),
  // The first argument is dropped and the screen opens through `hand`; the rest of the module
  // stays as it is.
  jump: (_: unknown, ...to: Parameters<typeof hand.open>) => hand.open(...to),
}));

let server: Awaited<ReturnType<typeof startServer>>;
let ask: Ask;
let trade: ReturnType<typeof trader>;
beforeAll(async () => {
  server = await startServer();
  server.saveCompany({ isCanCz: "1" });
  await signIn(server);
  ask = await server.login();
  trade = trader(server.db, ask);
});
afterEach(() => {
  vi.restoreAllMocks();
  hand.leave();
});
afterAll(() => server?.close());

const data = "存着的备注";
const typed = "改过的备注";
const idOf = (id: number) => ({ id: String(id) });

test.each<[string, Address, () => Promise<Record<string, string>>]>([
  [
    "sale",
    "/pagesSale/sale/sale",
    async () => idOf((await trade.post("sale", [{ goods: trade.goods(), nums: 1, price: 100 }], { data })).id),
  ],
  ["receipt", "/pagesFinance/gather/gather", async () => idOf((await trade.receive(100, { data })).id)],
  ["customer", "/pagesSale/customer/customer", async () => idOf(trade.add("customer", { data }))],
  ["goods", "/pagesMain/goods/goods", async () => idOf(trade.goods({ data }))],
  [
    "letterhead",
    "/pagesBase/merchant/rise",
    async () => {
      await ask("/merchant/saveRise", { name: "红茶店", add: "", data });
      return {};
    },
  ],
])("a stored %s shows changes of an earlier visit only to whoever goes on with them", async (_, address, store) => {
  const query = await store();
  let view: Awaited<ReturnType<typeof drawScreen>>["view"];
  const open = async (idBefore?: number) => {
    ({ view } = await drawScreen(address, query, idBefore));
  };
  const remark = () => view.findAll("textarea").find(({ element }) => [data, typed].includes(element.value));
  const shows = (text: string) => vi.waitFor(() => expect(remark()?.element.value).toBe(text), 30_000);
  /** The page is thrown away. Gives what the screen was. */
  function interrupt() {
    const { id } = stack.top()!;
    // Comes before `back`: it writes the draft and marks it done, while unloading removes the
    // stored copy of a loaded draft that is not done.
    suspendDrafts();
    void stack.back();
    return id;
  }
  async function isAsked() {
    await vi.waitFor(() => expect(feedback.question?.content).toBe("上次修改的内容还未保存"), 30_000);
    expect(remark()).toBeUndefined();
  }
  const answer = (word: string) => feedback.question!.answer(feedback.question!.confirmText === word);

  await open();
  await shows(data);
  // The first act on the page fixes what the form is compared with, so it comes before the text is
  // changed.
  dispatchEvent(new Event("pointerdown"));
  await remark()!.setValue(typed);
  // With its former id the screen passes for the same one after a reload, and nothing is asked.
  await open(interrupt());
  await shows(typed);

  interrupt();
  await open();
  await isAsked();
  // Thrown away, or left, before there was an answer.
  const unanswered = interrupt();
  closeFeedback();
  // Here the former id does not spare the question: a form still waiting for an answer has no
  // `found`, so the stored draft keeps the place of an earlier screen.
  await open(unanswered);
  await isAsked();
  void stack.back();
  closeFeedback();
  await open();
  await isAsked();
  // Closing the question answers false, as 继续修改 does, so the typed text comes back.
  closeFeedback();
  await shows(typed);

  interrupt();
  await open();
  await isAsked();
  answer("继续修改");
  await shows(typed);

  interrupt();
  await open();
  await isAsked();
  answer("放弃修改");
  await shows(data);
  // Nothing was entered after 放弃修改, so this interruption leaves no draft and the next visit asks
  // nothing.
  interrupt();
  await open();
  await shows(data);
  void stack.back();
});

/** Holds back what is asked about a customer, until the returned function is called. */
function holdCustomer() {
  const { fetch } = globalThis;
  let letGo = () => {};
  const isFree = new Promise<void>((done) => (letGo = done));
  vi.spyOn(globalThis, "fetch").mockImplementation(async (to, options) => {
    if (String(to).includes("customer/getInfo")) await isFree;
    return fetch(to, options);
  });
  return letGo;
}

test.each([
  ["sale", "折后金额"],
  ["purchase", "折后金额"],
  ["sor", "折后金额"],
  ["bor", "其他费用"],
  ["reSale", "本单应退"],
  ["rePurchase", "本单应退"],
] as const)("a stored %s that was only looked at has not been changed", async (kind, field) => {
  const customer = trade.add("customer");
  await trade.settle("store", 50, { customer });
  const name = `茶${customer}`;
  const given: Record<string, number> = kind === "sale" ? { customer, balance: 4 } : {};
  const { id } = await trade.post(kind, [{ goods: trade.goods({ name }), nums: 2, price: 3 }], given);

  // Held back until after the pointer event, so that what is told about a customer arrives when
  // the draft has already begun.
  const letGo = holdCustomer();
  hand.open(billScreen(kind), idOf(id));
  await vi.waitFor(() => expect(document.querySelector(".cart-line")).not.toBeNull(), 30_000);
  const bill = stack.top()!;
  dispatchEvent(new Event("pointerdown"));
  letGo();
  // `isDraftChanged` compares values, not touches: a field typed empty must give the same JSON as
  // it was found with.
  await hand.type(field, "");
  await hand.edit(name, () => hand.type("备注", ""));
  expect(isDraftChanged(bill)).toBe(false);
  // The counterpart: 2 becomes 5, which differs from what was found.
  await hand.edit(name, () => hand.type("数量", "5"));
  expect(isDraftChanged(bill)).toBe(true);
});
