import { isGiven } from "@contract/decimal";
import type { GoodsBill } from "@contract/replies/loadedBills";
import { billFacts, type BillKind } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { nextTick, reactive, ref } from "vue";
import { accDiv, accMul, accSub, decimal, getDigit, isZero } from "@/trait/accCalc";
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
import { seenAmount, tellAmount } from "./billMoney";

type Value = string | number;

/** Cut to the company's places, as it will be booked. What is still being typed, as "12.", stays a text. */
function asBooked(typed: Value): Value {
  const amount = decimalPrice(typed);
  return accSub(typed, amount) === 0 ? typed : amount;
}

/** Between nothing and all that is due, which may be below 0; what fits stays as it was typed. */
function within(due: Value, money: Value): Value {
  const least = Math.min(0, getDigit(due));
  const most = Math.max(0, getDigit(due));
  if (accSub(money, most) > 0) return decimalPrice(most);
  return accSub(money, least) < 0 ? decimalPrice(least) : money;
}

/** What is given back for returned goods, in step with the bill's lines: money, and the customer's points. */
export function useBillRefund(kind: BillKind) {
  const { partner, billModuleCode = "" } = billFacts(kind);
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
      /** What is due back for these goods, as it was typed; null while nobody has. */
      due: null as Value | null,
      /** What the goods were paid with: points go by it, whatever amount is typed. */
      paid: undefined as GoodsBill["class"]["agreed"],
      isStored: false,
      /** What is given back now, as it was typed or stored; null while nobody has: then the company's setting tells. */
      money: null as Value | null,
      /** The goods were changed last: a refund that fell with them comes back while that is put right. */
      isByGoods: false,
    }),
  );
  let isAutoComplete = false;
  const paysAll = () => isAutoComplete && !sum.isStored;
  const isTyped = () => sum.money !== null;
  /** A typed refund falls with the due, and comes back while that is put right. */
  function setActual(actual: Value) {
    refund.actual = actual;
    refund.money = sum.money === null ? paidByItself(actual, paysAll()) : within(actual, sum.money);
  }
  /** What has fallen with something else stays there: nobody has given more. */
  function changeBy(isByGoods: boolean) {
    if (isTyped() && sum.isByGoods !== isByGoods) sum.money = refund.money;
    sum.isByGoods = isByGoods;
  }
  function cutOf(): string | undefined {
    const isCut = isTyped() && accSub(sum.money!, refund.money) !== 0;
    return isCut ? `本次退款不可超过:${refund.money}` : undefined;
  }
  const tellCut = () => tellAmount(billModuleCode, cutOf());
  function agreeDue(typed: Value) {
    const actual = asBooked(typed);
    sum.agreed = agreeAnew(sum.agreed, sum, actual);
    setActual(actual);
  }
  function pointsOf(total: number) {
    const { paid } = sum;
    const worth = paid && !isZero(paid.total) ? accDiv(accMul(total, paid.discount), paid.total) : total;
    return decimal(accMul(worth, integral.value), 2);
  }
  function followPoints() {
    if (integral.value) refund.integral_val = pointsOf(Number(sum.total));
  }
  return {
    refund,
    integral,
    typeActual(typed: Value) {
      changeBy(false);
      const isEmptied = sum.due === "";
      sum.due = typed;
      // Typed once more, it must not round what was agreed.
      if (accSub(typed, refund.actual) === 0) refund.actual = typed;
      else agreeDue(typed);
      // Emptied and left, the field takes back what nobody has typed.
      if (isEmptied && accSub(refund.actual, costOf(sum, sum.agreed)) === 0) sum.due = null;
    },
    /** The field is left: what is due is no longer typed digit by digit. */
    async leaveActual() {
      await nextTick(); // an emptied field takes its old amount back
      if (!sum.isByGoods) tellCut(); // else it has been told
    },
    typeMoney(typed: Value) {
      refund.money = typed;
      sum.money = typed;
    },
    followLines(total: number, added = 0) {
      changeBy(true);
      Object.assign(sum, { total, added, due: null });
      setActual(costOf(sum, sum.agreed));
      tellCut();
      followPoints();
    },
    /** A refund that falls with them comes back with the right partner's. */
    followPrices(total: number, added = 0) {
      changeBy(false);
      Object.assign(sum, { total, added });
      if (isGiven(sum.due)) agreeDue(sum.due!);
      else setActual(costOf(sum, sum.agreed));
      followPoints();
      return seenAmount(billModuleCode, cutOf());
    },
    load(reply: GoodsBill, made?: Conversion) {
      const { actual, money, integral_val, agreed: paid } = reply.class;
      Object.assign(sum, loadAgreed(reply, actual, !!made), {
        paid,
        due: null,
        isStored: !made,
        money: made || isZero(money) ? null : money,
      });
      if (made) setActual(actual);
      else Object.assign(refund, { actual, money });
      if (isSale) refund.integral_val = integral_val;
    },
    follow(sysCfg: SysCfg) {
      integral.value = (isSale && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion)) || 0;
      if (isAutoComplete === isOn(sysCfg[habit])) return;
      isAutoComplete = !isAutoComplete;
      if (!sum.isStored && !isTyped()) setActual(refund.actual);
    },
    agreed() {
      const payment = isTyped() ? [Number(refund.money), Number(refund.actual)] : [paysAll()];
      return [discountOf({ total: sum.total, discount: refund.actual }), ...payment];
    },
    record: () => ({ ...refund }),
  };
}
export type BillRefund = ReturnType<typeof useBillRefund>;
