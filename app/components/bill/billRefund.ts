import type { GoodsBill } from "@contract/replies/loadedBills";
import { billFacts, type BillKind } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { reactive, ref } from "vue";
import { accMul, accSub } from "@/trait/accCalc";
import { keepPart } from "@/trait/drafts";
import { inProportion, type Agreed, type Conversion } from "@/trait/logic/form";
import { decimalPrice } from "@/trait/logic/global";
import { isOne } from "@/trait/logic/goods";

type Value = string | number;

/** What is given back for returned goods, in step with the bill's lines: money, and the customer's points. */
export function useBillRefund(kind: BillKind) {
  const isSale = billFacts(kind).partner === "customer";
  const habit = isSale ? "auto_complete_sale" : "auto_complete_purchase";
  const refund = reactive({ actual: "" as Value, money: "" as Value, ...(isSale && { integral_val: "" as Value }) });
  keepPart("refund", refund);
  /** Points for each unit of money; 0 without any. */
  const integral = ref(0);
  /** What the returned goods were paid with, until another amount is typed; points go by it in any case. */
  const paid = keepPart("paid", reactive({ agreed: null as Agreed | null, isTyped: false, isStored: false }));
  let isAutoComplete = false;
  function setActual(actual: Value) {
    refund.actual = actual;
    // What a saved bill has given back was given.
    if (!paid.isStored) refund.money = isAutoComplete ? decimalPrice(actual) : 0;
  }
  return {
    refund,
    integral,
    /** A typed amount leaves the points as the lines have them. */
    typeActual(actual: Value) {
      if (accSub(actual, refund.actual) !== 0) paid.isTyped = true;
      setActual(actual);
    },
    followLines(total: number) {
      const worth = inProportion(paid.agreed, total);
      setActual(paid.isTyped ? total : worth);
      if (integral.value) refund.integral_val = accMul(worth, integral.value);
    },
    load({ class: { total, actual, money, integral_val, isAgreed } }: GoodsBill, made?: Conversion) {
      paid.isStored = !made;
      paid.agreed = made || isOne(isAgreed) ? { total, discount: actual } : null;
      if (made) setActual(actual);
      else Object.assign(refund, { actual, money });
      if (isSale) refund.integral_val = integral_val;
    },
    follow(sysCfg: SysCfg) {
      integral.value = (isSale && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion)) || 0;
      if (isAutoComplete === isOn(sysCfg[habit])) return;
      isAutoComplete = !isAutoComplete;
      if (!paid.isStored) setActual(refund.actual);
    },
    record: () => ({ ...refund }),
  };
}
export type BillRefund = ReturnType<typeof useBillRefund>;
