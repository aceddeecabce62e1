import type { GoodsBill } from "@contract/replies/loadedBills";
import { billFacts, type BillKind } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { reactive, ref } from "vue";
import { accDiv, accMul, accSub, decimal, isZero } from "@/trait/accCalc";
import { keepPart } from "@/trait/drafts";
import {
  agreeAnew,
  costOf,
  discountOf,
  loadAgreed,
  paidByItself,
  type Agreed,
  type Conversion,
} from "@/trait/logic/form";
import { decimalPrice } from "@/trait/logic/global";

type Value = string | number;

/** Cut to the company's places, as it will be booked. What is still being typed, as "12.", stays a text. */
function asBooked(typed: Value): Value {
  const amount = decimalPrice(typed);
  return accSub(typed, amount) === 0 ? typed : amount;
}

/** What is given back for returned goods, in step with the bill's lines: money, and the customer's points. */
export function useBillRefund(kind: BillKind) {
  const { partner } = billFacts(kind);
  const isSale = partner === "customer";
  const habit = isSale ? "auto_complete_sale" : "auto_complete_purchase";
  const refund = reactive({ actual: "" as Value, money: "" as Value, ...(isSale && { integral_val: "" as Value }) });
  keepPart("refund", refund);
  /** Points for each unit of money; 0 without any. */
  const integral = ref(0);
  const sum = keepPart(
    "paid",
    reactive({
      total: "" as Value,
      added: 0 as Value,
      agreed: null as Agreed | null,
      /** What the goods were paid with: points go by it, whatever amount is typed. */
      paid: undefined as GoodsBill["class"]["agreed"],
      isStored: false,
    }),
  );
  let isAutoComplete = false;
  const paysAll = () => isAutoComplete && !sum.isStored;
  const isTyped = () => accSub(refund.money, paidByItself(refund.actual, paysAll())) !== 0;
  function setActual(actual: Value) {
    refund.actual = actual;
    // What a saved bill has given back was given.
    if (!sum.isStored) refund.money = paidByItself(actual, isAutoComplete);
  }
  function pointsOf(total: number) {
    const { paid } = sum;
    const worth = paid && !isZero(paid.total) ? accDiv(accMul(total, paid.discount), paid.total) : total;
    return decimal(accMul(worth, integral.value), 2);
  }
  return {
    refund,
    integral,
    typeActual(typed: Value) {
      // A field that is only touched reports its old amount, which stays.
      if (accSub(typed, refund.actual) === 0) return setActual(typed);
      const actual = asBooked(typed);
      sum.agreed = agreeAnew(sum.agreed, sum, actual);
      setActual(actual);
    },
    followLines(total: number, added = 0) {
      Object.assign(sum, { total, added });
      setActual(costOf(sum, sum.agreed));
      if (integral.value) refund.integral_val = pointsOf(total);
    },
    load(reply: GoodsBill, made?: Conversion) {
      const { actual, money, integral_val, agreed: paid } = reply.class;
      Object.assign(sum, loadAgreed(reply, actual, !!made), { paid, isStored: !made });
      if (made) setActual(actual);
      else Object.assign(refund, { actual, money });
      if (isSale) refund.integral_val = integral_val;
    },
    follow(sysCfg: SysCfg) {
      integral.value = (isSale && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion)) || 0;
      if (isAutoComplete === isOn(sysCfg[habit])) return;
      const wasTyped = isTyped();
      isAutoComplete = !isAutoComplete;
      if (!sum.isStored && !wasTyped) setActual(refund.actual);
    },
    agreed() {
      const payment = isTyped() ? [Number(refund.money), Number(refund.actual)] : [paysAll()];
      return [discountOf({ total: sum.total, discount: refund.actual }), ...payment];
    },
    record: () => ({ ...refund }),
  };
}
export type BillRefund = ReturnType<typeof useBillRefund>;
