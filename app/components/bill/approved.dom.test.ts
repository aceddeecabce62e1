import { goodsBillKinds } from "@contract/bills";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { trader } from "../../../test/bills";
import { drawScreen } from "../../../test/drawnBill";
import { signIn } from "../../../test/headless";
import { startServer } from "../../../test/server";
import { billScreen } from "../../config/billScreens";
import { stack } from "../../platform/screens/stack";
import { feedback } from "../../trait/feedback";

let server: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  server = await startServer();
  server.saveSettings({ auto_auditing: "0" });
  await signIn(server);
});
afterAll(() => server?.close());

const soon = { interval: 5, timeout: 10_000 };
const moneyKinds = ["gather", "payment", "store"] as const;

test.each([...goodsBillKinds, ...moneyKinds])(
  "who approves a %s that others have changed sees it first",
  async (kind) => {
    const { db } = server;
    const shop = trader(db, await server.login());
    const isOfMoney = moneyKinds.some((each) => each === kind);
    const made = { goods: shop.goods(), attr: -1, unit: shop.unit, warehouse: shop.warehouse, discount: 100 };
    const { id } = isOfMoney
      ? await shop.settle(kind as (typeof moneyKinds)[number], 10)
      : await shop.post(kind, [{ goods: shop.goods(), nums: 1, price: 5 }], {
          towarehouse: shop.add("warehouse"),
          tab1: JSON.stringify([{ ...made, nums: 1, price: 5, discountprice: 5, total: 5 }]),
        });
    const isApproved = () => db.get<{ approved: number }>("SELECT approved FROM bill WHERE id = ?", id)!.approved === 1;

    const { view } = await drawScreen(billScreen(kind), { id: String(id) });
    const button = () => view.findAll("footer button").find((each) => each.text() === "审核");
    const isThere = () => vi.waitFor(() => expect(button()).toBeDefined(), soon);
    async function approve() {
      await isThere();
      feedback.toast = undefined;
      await button()!.trigger("click");
      await vi.waitFor(() => expect(feedback.question).toBeDefined(), soon);
      feedback.question!.answer(true);
      await vi.waitFor(() => expect(feedback.toast).toBeDefined(), soon);
      return feedback.toast;
    }

    await isThere();
    // As a save on another phone does.
    db.run("UPDATE bill SET data = '改过', version = version + 1 WHERE id = ?", id);
    expect(await approve()).toMatchObject({ icon: "none", title: "资料已被他人修改，请重新打开" });
    expect(isApproved()).toBe(false);
    const remark = () => view.findAll("textarea").map(({ element }) => element.value);
    await vi.waitFor(() => expect(remark()).toContain("改过"), soon);

    expect(await approve()).toMatchObject({ icon: "success" });
    expect(isApproved()).toBe(true);
    void stack.back();
  },
);
