import { billKind, type PageModule } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { reactive } from "vue";
import type { BillReply } from "@/trait/logic/form";
import { decimalPrice } from "@/trait/logic/global";

type Value = string | number;

/** What is given back for returned goods, in step with the bill's lines. */
export function useBillRefund(kind: PageModule) {
  const habit = billKind(kind).partner === "customer" ? "auto_complete_sale" : "auto_complete_purchase";
  const refund = reactive({ actual: "" as Value, money: "" as Value });
  let isAutoComplete = false;
  function setActual(actual: Value) {
    refund.actual = actual;
    refund.money = isAutoComplete ? decimalPrice(actual) : 0;
  }
  return {
    refund,
    setActual,
    followLines: setActual,
    load({ class: { actual, money } }: BillReply) {
      Object.assign(refund, { actual, money });
    },
    follow(sysCfg: SysCfg, isNew: boolean) {
      isAutoComplete = isOn(sysCfg[habit]);
      if (isNew) setActual(refund.actual);
    },
    record: () => ({ ...refund }),
  };
}
