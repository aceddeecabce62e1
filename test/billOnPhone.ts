/*
 * Works a bill through the application's own form, money, chooser and editor logic, with no
 * browser. openBill sets up a screen, waits until it is ready and returns a handle whose methods
 * act as a person would and wait for Vue to catch up before the caller reads the figures. Choosing
 * and editing open a second screen above the bill and confirm there. After save or leave the
 * bill's screen is gone from the stack, so the handle is finished.
 */
import { expect, vi } from "vitest";
import { createSSRApp, nextTick } from "vue";
import { renderToString } from "vue/server-renderer";
import { useBillForm } from "../app/components/bill/billForm";
import { useBillMoney } from "../app/components/bill/billMoney";
import { useBillRefund } from "../app/components/bill/billRefund";
import CartLine from "../app/components/the-cart/CartLine.vue";
import { useChooser } from "../app/pagesMain/goods/chooser/chooser";
import { useDrawer, type Drawer } from "../app/pagesMain/goods/drawers/drawer";
import { useLineEditor, type LineEditor } from "../app/pagesMain/goods/line/lineEditor";
import { stack } from "../app/platform/screens/stack";
import { feedback } from "../app/trait/feedback";
import { handOver, seeHandBack } from "../app/trait/handBacks";
import { postByToken } from "../app/trait/request";
import { removeLine } from "../app/trait/logic/form/lines";
import { payNoneOrAll } from "../app/trait/logic/form/money";
import { lineFigures } from "../app/trait/logic/goods/figures";
import type { BillLine } from "../contract/bills";
import type { GoodsRow } from "../contract/replies/goods";
import { openScreen } from "./headless";

export type { Drawer, LineEditor };
export type BillWithMoney = "sale" | "purchase" | "reSale" | "rePurchase";

/** Looks again at once: the server is in this process. */
const soon = { interval: 1, timeout: 30_000 };

/** The amount that a customer reads on a line. */
async function amountShown(line: BillLine): Promise<string> {
  // Only the line matters for the amount; the other props are the plainest ones with which the
  // component shows its price.
  const props = {
    line,
    sort: 1,
    isStepping: false,
    isPriceHidden: false,
    isPriceLink: false,
    partPrice: "price" as const,
    loadParts: async () => [],
  };
  const html = await renderToString(createSSRApp(CartLine, props));
  // Takes the first bold element, drops tags inside it and then the currency sign:
  // "<b><i>￥</i>12.50</b>" gives "12.50". Without a bold element this throws.
  return /<b>(.*?)<\/b>/s.exec(html)![1]!.replaceAll(/<.*?>/gs, "").replace("￥", "");
}

/** The screen of a bill with all its rules, for a hand that does what a person does on it. */
export async function openBill(kind: BillWithMoney, query: Record<string, string>) {
  // All four kinds use this one address; the rules come from the kind that is passed to the form
  // and money functions, not from the path.
  const { parts, settled } = openScreen("/pagesSale/sale/sale", query, () => {
    const saleType = kind === "sale" || kind === "reSale" ? { saleType: () => "xs" as const } : {};
    // Returns settle a refund, the other kinds a discounted total. Both branches give back the
    // same five members, so nothing below has to ask for the kind again.
    if (kind === "reSale" || kind === "rePurchase") {
      const money = useBillRefund(kind);
      return {
        form: useBillForm(kind, { money, ...saleType }),
        agree: (amount: number) => money.typeActual(amount),
        due: () => Number(money.refund.actual),
        payAll: () => money.typeMoney(money.refund.actual),
        paid: () => Number(money.refund.money),
      };
    }
    const money = useBillMoney(kind);
    return {
      form: useBillForm(kind, { money, ...saleType }),
      agree: (amount: number) => money.typeDiscount("discount", amount),
      due: () => Number(money.figures.value.actual),
      payAll: () => payNoneOrAll(money.given),
      paid: () => Number(money.figures.value.money),
    };
  });
  const { form, agree, due, payAll, paid } = parts;
  const { bill } = form;
  // The form loads its data after setup; reading or changing it before it is ready would work on a
  // half-filled bill.
  await vi.waitFor(() => expect(bill.state).toBe("ready"), soon);
  await settled();
  // Worked out at each call, so a partner changed later is seen. The supplier is taken only when
  // customer is null or undefined.
  const partner = () => String(bill.formData.customer ?? bill.formData.supplier);

  return {
    bill,
    due,
    /** What is paid or given back now. */
    paid,
    // A function, because remove assigns the list anew and a list kept from before could be out of
    // date.
    lines: () => bill.chooseGoodsList,
    shown: () => Promise.all(bill.chooseGoodsList.map(amountShown)),
    /** Types the amount after the discount, or what is given back. */
    async agree(amount: number) {
      // This is the agree taken from parts, not this method: a shorthand method does not bring its
      // own name into scope. The same holds for payAll.
      agree(amount);
      await nextTick();
    },
    async payAll() {
      payAll();
      await nextTick();
    },
    async count(nums: number, at = 0) {
      lineFigures(bill.curModule, "cart").setNums(bill.chooseGoodsList[at]!, nums);
      await nextTick();
    },
    async remove(at: number) {
      bill.chooseGoodsList = removeLine(bill.chooseGoodsList, bill.chooseGoodsList[at]!);
      await nextTick();
    },
    async scan(code: string) {
      await form.scanCodeMain(code, false);
      await nextTick();
    },
    /** Chooses goods and sets up its line in the drawer. */
    async choose(goods: number, change: (drawer: Drawer) => unknown) {
      const query = {
        pageType: "choose",
        chooseModule: bill.curModule,
        saleType: "xs",
        person: partner(),
        warehouse: String(bill.formData.warehouse),
        warehouseDis: String(bill.formDataDis.warehouse),
      };
      const screen = openScreen("/pagesMain/goods/lists", query, () => {
        const chooser = useChooser();
        return { chooser, drawer: useDrawer(chooser) };
      });
      const { chooser, drawer } = screen.parts;
      // The article must be among the first 1000 rows of this reply, or there is no row to open
      // the drawer with.
      const { reply } = await postByToken("/goods/lists", {
        getType: "choose",
        chooseType: chooser.chooseType,
        limit: 1000,
      });
      drawer.open((reply!.info as GoodsRow[]).find(({ id }) => id === goods)!);
      // The price arrives after the drawer opens. An article whose price stays 0 would wait here
      // until the 30 seconds are over.
      await vi.waitFor(() => expect(Number(drawer.line.price)).toBeGreaterThan(0), soon);
      // Awaited, because a change such as chooseUnit goes on after its first step; closing earlier
      // would take over an unfinished line.
      await change(drawer);
      drawer.close(true);
      await chooser.confirmChoose();
      await nextTick();
    },
    async edit(change: (editor: LineEditor) => unknown, at = 0) {
      const line = bill.chooseGoodsList[at]!;
      // Has to come before the screen opens, since the editor is set up with the line that is
      // handed over here.
      handOver("cartEditData", line);
      const opened = { chooseModule: bill.curModule, choosePerson: partner(), saleType: "xs" };
      const screen = openScreen("/pagesMain/goods/cartEdit", opened, () => useLineEditor(seeHandBack("cartEditData")!));
      await change(screen.parts);
      // A change can still have a price on its way; confirming waits for it.
      await screen.settled();
      await screen.parts.confirm();
      await nextTick();
    },
    async save() {
      // Clears the last message, so that the success of an earlier save cannot pass for this one.
      feedback.toast = undefined;
      await form.save(bill.formData.id ? "exa" : "direct");
      expect(feedback.toast).toMatchObject({ icon: "success" });
      // Read before the screen is left.
      const { number } = bill.formData;
      void stack.back();
      return String(number);
    },
    leave: () => void stack.back(),
  };
}
export type BillOnPhone = Awaited<ReturnType<typeof openBill>>;

/** Counts a line in another unit; its price is on its way then. */
export async function chooseUnit(editor: Pick<LineEditor | Drawer, "chooseUnit">, name: string) {
  // Not awaited yet: the choice is made further down, and waiting here would keep it from ever
  // being made.
  const chosen = editor.chooseUnit();
  // Some lists tell behind the name how much it holds.
  const place = () => feedback.sheet?.labels.findIndex((label) => label.split("(")[0] === name) ?? -1;
  // The place is -1 both while no sheet is open and while no label fits. A label such as "箱(12)"
  // is compared as "箱".
  await vi.waitFor(() => expect(place()).toBeGreaterThanOrEqual(0), soon);
  feedback.sheet!.choose(place());
  await chosen;
}
