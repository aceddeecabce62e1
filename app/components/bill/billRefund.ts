import { billKind, type PageModule } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { reactive, ref } from "vue";
import { accMul } from "@/trait/accCalc";
import { keepPart, type BillReply, type Conversion } from "@/trait/logic/form";
import { decimalPrice } from "@/trait/logic/global";

type Value = string | number;

/** What is given back for returned goods, in step with the bill's lines: money, and the customer's points. */
export function useBillRefund(kind: PageModule) {
  const isSale = billKind(kind).partner === "customer";
  const habit = isSale ? "auto_complete_sale" : "auto_complete_purchase";
  const refund = reactive({ actual: "" as Value, money: "" as Value, ...(isSale && { integral_val: "" as Value }) });
  keepPart("refund", refund);
  /** Points for each unit of money; 0 without any. */
  const integral = ref(0);
  let isAutoComplete = false;
  /** A saved bill keeps its amounts until its lines change. */
  let isStored = false;
  function setActual(actual: Value) {
    refund.actual = actual;
    refund.money = isAutoComplete ? decimalPrice(actual) : 0;
  }
  return {
    refund,
    integral,
    setActual,
    /** A typed amount leaves the points as the lines have them. */
    followLines(total: number) {
      setActual(total);
      if (integral.value) refund.integral_val = accMul(total, integral.value);
    },
    load({ class: { actual, money, integral_val } }: BillReply, made?: Conversion) {
      isStored = !made;
      if (made) setActual(actual as Value);
      else Object.assign(refund, { actual, money });
      if (isSale) refund.integral_val = integral_val as Value;
    },
    follow(sysCfg: SysCfg) {
      integral.value = (isSale && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion)) || 0;
      if (isAutoComplete === isOn(sysCfg[habit])) return;
      isAutoComplete = !isAutoComplete;
      if (!isStored) setActual(refund.actual);
    },
    record: () => ({ ...refund }),
  };
}
export type BillRefund = ReturnType<typeof useBillRefund>;
