import type { GoodsBill } from "@contract/replies/loadedBills";
import { keepPart } from "@/trait/drafts";
import { takeBack } from "@/trait/handBacks";
import { billFacts, type BillKind } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { computed, nextTick, reactive, shallowRef } from "vue";
import { _err } from "@/trait/feedback";
import {
  agreedMoney,
  loadMoney,
  setAutoComplete,
  setDeposit,
  setDiscount,
  setMoney,
  setPrices,
  setSums,
  startMoney,
  workOut,
  type Conversion,
  type DiscountField,
  type DueFigures,
} from "@/trait/logic/form";
import { isHideLinePrice } from "@/trait/logic/global";

type Value = string | number;

const words = {
  customer: {
    due: "本单应收",
    paid: "本次收款",
    none: "未收",
    all: "全收",
    habit: "auto_complete_sale",
    expenses: 1,
    expensesHint: "记录运费、上楼费等支出",
  },
  supplier: {
    due: "本单应付",
    paid: "本次付款",
    none: "未付",
    all: "全付",
    habit: "auto_complete_purchase",
    expenses: 2,
    expensesHint: "",
  },
} as const;

/** A message that names amounts is not for everybody. */
export const seenAmount = (billModuleCode: string, message: string | undefined) =>
  isHideLinePrice(billModuleCode) ? undefined : message;
export function tellAmount(billModuleCode: string, message: string | undefined) {
  const seen = seenAmount(billModuleCode, message);
  if (seen) _err(seen);
}

/** What is due for a bill and what is paid of it now, in step with its lines. */
export function useBillMoney(kind: BillKind) {
  const { partner = "customer", billModuleCode = "" } = billFacts(kind);
  const side = words[partner];
  const given = keepPart("money", reactive(startMoney(side.due)), { except: ["discountChangeFlag"] });
  /** What a field shows while it is cut to what fits. */
  const typing = shallowRef<Partial<DueFigures>>({});
  const figures = computed((): DueFigures => ({ ...workOut(given), ...typing.value }));
  /** Expenses of the bill itself: their list as it is posted, and their sum. */
  const expenses = keepPart("expenses", reactive({ items: "", sum: "" }));
  const tell = (message: string | undefined) => tellAmount(billModuleCode, message);

  const limited = { deposit: setDeposit, money: setMoney };
  return {
    side,
    given,
    figures,
    expenses,
    tell,
    followLines: (total: number, added?: number) => tell(setSums(given, total, added)),
    followPrices: (total: number, added?: number) => seenAmount(billModuleCode, setPrices(given, total, added)),
    load(reply: GoodsBill, made?: Conversion) {
      const { class: header } = reply;
      loadMoney(given, reply, !!made);
      const sum = Number(header.other_cost) ? String(header.other_cost) : "";
      Object.assign(expenses, { items: header.other_costJson ?? "", sum });
    },
    follow(sysCfg: SysCfg) {
      const hasPoints = side === words.customer && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion);
      given.integral = hasPoints ? (sysCfg.integral_proportion as Value) : 0;
      setAutoComplete(given, !given.saved && isOn(sysCfg[side.habit]));
    },
    onHandBack() {
      expenses.items = takeBack("otherCostJson") || expenses.items;
      expenses.sum = String(takeBack("otherCostVal") || expenses.sum);
    },
    typeDiscount: (field: DiscountField, typed: Value) => setDiscount(given, field, typed),
    /** The field has to show what was typed once, else it would keep an amount that is cut to the one before. */
    async typeLimited(field: keyof typeof limited, value: Value) {
      typing.value = { [field]: value };
      await nextTick();
      typing.value = {};
      tell(limited[field](given, value));
    },
    fault: () => (Number(figures.value.actual) < 0 ? `${side.due}不正确` : undefined),
    agreed: () => agreedMoney(given),
    record() {
      const { discount, cost } = given;
      const { actual, deposit, money, totalSum } = figures.value;
      return { discount, cost, actual, deposit, money, total_sum: totalSum, debt: "", other_cost: expenses.items };
    },
  };
}
export type BillMoney = ReturnType<typeof useBillMoney>;
