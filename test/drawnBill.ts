import { mount, type VueWrapper } from "@vue/test-utils";
import { expect, vi } from "vitest";
import type { BillForm } from "../app/components/bill/billForm";
import { installControls } from "../app/components/controls";
import type { Address } from "../app/config/pages";
import { billScreen } from "../app/config/billScreens";
import { ENTRY } from "../app/platform/screens/hooks";
import { stack, type Entry } from "../app/platform/screens/stack";
import { loadScreen } from "../app/screens";
import { feedback } from "../app/trait/feedback";
import { handOver, type PickKey } from "../app/trait/handBacks";
import { allAnswered } from "../app/trait/openQuestions";
import type { GoodsBillKind } from "../contract/bills";
import { putOnTop } from "./headless";

// Where nothing is painted, nothing moves.
Element.prototype.animate ??= () => ({}) as Animation;
Element.prototype.scrollIntoView ??= () => undefined;

/** A whole screen, in a page that is not painted. */
export async function drawScreen(address: Address, query: Record<string, string> = {}, idBefore?: number) {
  const screen = (await loadScreen(address))!;
  let view!: VueWrapper;
  const build = (own: Entry) => {
    const plugins = [{ install: installControls }];
    view = mount(screen, { attachTo: document.body, global: { plugins, provide: { [ENTRY]: own } } });
    return () => view.unmount();
  };
  const entry = putOnTop(address, query, build, idBefore);
  return { entry, view };
}

/** The screen of a bill, with all that its kind does besides. */
export async function drawBill(kind: GoodsBillKind, query: Record<string, string> = {}, idBefore?: number) {
  const { entry, view } = await drawScreen(billScreen(kind), query, idBefore);
  const { form } = view.vm as unknown as { form: BillForm };
  const { bill } = form;
  await vi.waitFor(() => expect(bill.state).toBe("ready"), { timeout: 30_000 });
  await allAnswered(entry);

  return {
    view,
    form,
    bill,
    /** Comes back from the lists of records with one of each. */
    async pick(records: Partial<Record<PickKey, number>>) {
      for (const [key, id] of Object.entries(records)) handOver(key as PickKey, { id, name: key });
      stack.showAgain();
      await allAnswered(entry);
    },
    async sellRetail() {
      const type = view.findAll(".van-cell").find((cell) => cell.text().includes("销售类型"))!;
      await type.trigger("click");
      await vi.waitFor(() => expect(feedback.sheet).toBeDefined());
      feedback.sheet!.choose(1);
    },
    /** Gives the number of the bill. */
    async save() {
      feedback.toast = undefined;
      await form.save(bill.formData.id ? "exa" : "direct");
      expect(feedback.toast).toMatchObject({ icon: "success" });
      void stack.back();
      return String(bill.formData.number);
    },
  };
}
