import { billKind, type PageModule } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { reactive } from "vue";
import type { BillReply, Conversion } from "@/trait/logic/form";
import { decimalPrice } from "@/trait/logic/global";

type Value = string | number;

/** What is given back for returned goods, in step with the bill's lines. */
export function useBillRefund(kind: PageModule) {
  const habit = billKind(kind).partner === "customer" ? "auto_complete_sale" : "auto_complete_purchase";
  const refund = reactive({ actual: "" as Value, money: "" as Value });
  let isAutoComplete = false;
  /** A saved bill keeps its amounts until its lines change. */
  let isStored = false;
  function setActual(actual: Value) {
    refund.actual = actual;
    refund.money = isAutoComplete ? decimalPrice(actual) : 0;
  }
  return {
    refund,
    setActual,
    followLines: setActual,
    load({ class: { actual, money } }: BillReply, made?: Conversion) {
      isStored = !made;
      if (made) setActual(actual as Value);
      else Object.assign(refund, { actual, money });
    },
    follow(sysCfg: SysCfg) {
      if (isAutoComplete === isOn(sysCfg[habit])) return;
      isAutoComplete = !isAutoComplete;
      if (!isStored) setActual(refund.actual);
    },
    record: () => ({ ...refund }),
  };
}
