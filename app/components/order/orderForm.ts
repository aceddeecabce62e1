import type { GoodsBill } from "@contract/replies/loadedBills";
import { computed, nextTick, reactive } from "vue";
import { onShow } from "@/platform/screens";
import { mayDo } from "@/trait/auth";
import { keepPart } from "@/trait/drafts";
import { _err, _errRoot } from "@/trait/feedback";
import {
  actualOf,
  cfmState,
  changeState,
  discountOf,
  loadPrice,
  setOrderDeposit,
  setOrderPrices,
  setOrderSums,
  startOrderMoney,
  typeDiscount,
  type DiscountField,
} from "@/trait/logic/form";
import { jump } from "@/trait/navigation";
import { getInfo } from "@/trait/request";
import { deliveries } from "../bill-list/menu";
import { useBillForm, type BillFormOptions, type BillSums } from "../bill/billForm";

type Value = string | number;

/** What is agreed for an order, in step with its lines, and the deposit. */
export function useOrderMoney() {
  const given = keepPart("money", reactive(startOrderMoney()), { except: ["discountChangeFlag"] });
  const actual = computed(() => actualOf(given));
  return {
    given,
    actual,
    followLines: (total) => setOrderSums(given, total),
    followPrices: (total) => setOrderPrices(given, total),
    load(reply) {
      loadPrice(given, reply, true);
      Object.assign(given, { deposit: reply.class.deposit, depositBefore: null });
    },
    follow: () => {},
    typeDiscount: (field: DiscountField, typed: Value) => void typeDiscount(given, field, typed),
    /** The field has to show what was typed once, else it would keep an amount that is cut to the one before. */
    async typeDeposit(deposit: Value) {
      given.deposit = deposit;
      await nextTick();
      const message = setOrderDeposit(given, deposit);
      if (message) _err(message);
    },
    agreed: () => [discountOf(given)],
    fault: () => (Number(actual.value) < 0 ? "总计金额不正确" : undefined),
    record() {
      const { discount, cost, deposit } = given;
      return { discount, cost, actual: actual.value, deposit, money: actual.value };
    },
  } satisfies BillSums & Record<string, unknown>;
}

/** An order of either side: its amounts, how far it has come, and the way to stop it. */
export function useOrderForm(kind: "sor" | "bor", own: BillFormOptions = {}) {
  const money = useOrderMoney();
  const order = reactive({ isStopped: false, isConvertible: false });
  function takeState({ class: { type, state, is_stop } }: GoodsBill) {
    order.isStopped = is_stop === 1;
    order.isConvertible = type.nod === 1 && state !== 2;
  }
  const form = useBillForm(kind, {
    ...own,
    money,
    onLoaded(reply) {
      takeState(reply);
      own.onLoaded?.(reply);
    },
  });

  let isConverting = false;
  function convert() {
    const [page, query] = deliveries[kind].to(form.bill.formData.id!);
    isConverting = jump("nt", page, query);
  }
  onShow(async () => {
    if (!isConverting) return;
    isConverting = false;
    const now = await getInfo(`/${kind}/getInfo`, { method: "edit", id: form.bill.formData.id });
    if (now) takeState(now.info); // what was typed here meanwhile stays
  });

  async function toStop() {
    if (!mayDo(kind, "edit")) return _errRoot();
    const op = order.isStopped ? "st" : "sp"; // as the tapped button said
    if (!(await cfmState(form.bill, "确定进行此操作吗?"))) return;
    const refusal = await changeState(form.bill, "stop", { id: form.bill.formData.id, op }, "恭喜处理成功");
    if (refusal) _err(refusal);
  }
  return { form, money, order, convert, toStop };
}
export type OrderForm = ReturnType<typeof useOrderForm>;
