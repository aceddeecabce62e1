import { nextTick, reactive } from "vue";
import { mayDo } from "@/trait/auth";
import { _cfm, _err, _errRoot, _suc } from "@/trait/feedback";
import {
  handleDiscountRate,
  setOrderCost,
  setOrderDeposit,
  setOrderDiscount,
  setOrderTotal,
  startOrderMoney,
  type BillReply,
  type DiscountField,
} from "@/trait/logic/form";
import { postByToken } from "@/trait/request";
import { useBillForm, type BillFormOptions, type BillSums } from "../bill/billForm";

type Value = string | number;

/** What is agreed for an order, in step with its lines, and the deposit. */
function useOrderMoney() {
  const money = reactive(startOrderMoney());
  return {
    money,
    followLines: (total) => setOrderTotal(money, total),
    load({ class: header }) {
      for (const field of ["total", "discount", "cost", "actual", "deposit"] as const) {
        money[field] = (header[field] ?? "") as Value;
      }
      handleDiscountRate(money);
    },
    follow: () => {},
    typeDiscount: (field: DiscountField, typed: Value) => setOrderDiscount(money, field, typed),
    typeCost: (cost: Value) => setOrderCost(money, cost),
    /** The field has to show what was typed once, else it would keep an amount that is cut to the one before. */
    async typeDeposit(deposit: Value) {
      money.deposit = deposit;
      await nextTick();
      const message = setOrderDeposit(money, deposit);
      if (message) _err(message);
    },
    fault: () => (Number(money.actual) < 0 ? "总计金额不正确" : undefined),
    record() {
      const { discount, cost, actual, deposit } = money;
      return { discount, cost, actual, deposit, money: actual };
    },
  } satisfies BillSums & Record<string, unknown>;
}
export type UsedOrderMoney = ReturnType<typeof useOrderMoney>;

/** An order of either side: its amounts, how far it has come, and the way to stop it. */
export function useOrderForm(kind: "sor" | "bor", own: BillFormOptions = {}) {
  const money = useOrderMoney();
  const order = reactive({ isStopped: false, isConvertible: false });
  const form = useBillForm(kind, {
    ...own,
    money,
    onLoaded(reply: BillReply) {
      const { type, state, is_stop } = reply.class;
      order.isStopped = Number(is_stop) === 1;
      order.isConvertible = Number(type?.nod) === 1 && Number(state) !== 2;
      own.onLoaded?.(reply);
    },
  });

  async function toStop() {
    if (!mayDo(kind, "edit")) return _errRoot();
    if (!(await _cfm("确定进行此操作吗?"))) return;
    const params = { id: form.bill.formData.id, op: order.isStopped ? "st" : "sp" };
    const { ok, message } = await postByToken(`/${kind}/stop`, params);
    if (!ok) return _err(message);
    _suc("恭喜处理成功");
    void form.bill.init();
  }
  return { form, money, order, toStop };
}
export type OrderForm = ReturnType<typeof useOrderForm>;
