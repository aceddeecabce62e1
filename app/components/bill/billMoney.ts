import type { GoodsBill } from "@contract/replies/loadedBills";
import { keepPart } from "@/trait/drafts";
import { takeBack } from "@/trait/handBacks";
import { billFacts, type BillKind } from "@contract/bills";
import { isOn, type SysCfg } from "@contract/sysCfg";
import { nextTick, reactive } from "vue";
import { _err } from "@/trait/feedback";
import {
  setDeposit,
  setDiscount,
  setMoney,
  settleNew,
  setSums,
  startMoney,
  freeDeposit,
  handleDiscountRate,
  loadAgreed,
  type Conversion,
  type DiscountField,
} from "@/trait/logic/form";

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

/** What is due for a bill and what is paid of it now, in step with its lines. */
export function useBillMoney(kind: BillKind) {
  const { partner = "customer" } = billFacts(kind);
  const side = words[partner];
  const money = keepPart("money", reactive(startMoney(side.due)));
  /** Expenses of the bill itself: their list as it is posted, and their sum. */
  const expenses = keepPart("expenses", reactive({ items: "", sum: "" }));
  const tell = (message: string | undefined) => {
    if (message) _err(message);
  };

  const limited = { deposit: setDeposit, money: setMoney };
  return {
    side,
    money,
    expenses,
    tell,
    followLines: (total: number, added?: number) => tell(setSums(money, total, added)),
    load(reply: GoodsBill, made?: Conversion) {
      const { class: header } = reply;
      for (const field of ["discount", "cost", "actual", "deposit", "money", "integral_val"] as const) {
        money[field] = header[field];
      }
      money.totalSum = header.total_sum;
      money.depositSup = header.depositSup || 0;
      freeDeposit(money);
      money.moneyGiven = money.money;
      Object.assign(money, loadAgreed(reply, header.discount, !!made));
      handleDiscountRate(money);
      const sum = Number(header.other_cost) ? String(header.other_cost) : "";
      Object.assign(expenses, { items: header.other_costJson ?? "", sum });
      money.isStored = !made;
      if (money.isStored) money.isAutoComplete = false;
      if (made) settleNew(money);
    },
    follow(sysCfg: SysCfg) {
      const hasPoints = side === words.customer && Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion);
      const integral = hasPoints ? (sysCfg.integral_proportion as Value) : 0;
      const isAutoComplete = !money.isStored && isOn(sysCfg[side.habit]);
      if (isAutoComplete === money.isAutoComplete && integral === money.integral) return;
      Object.assign(money, { isAutoComplete, integral });
      if (!money.isStored) settleNew(money);
    },
    onHandBack() {
      expenses.items = takeBack("otherCostJson") || expenses.items;
      expenses.sum = String(takeBack("otherCostVal") || expenses.sum);
    },
    typeDiscount: (field: DiscountField, typed: Value) => setDiscount(money, field, typed),
    /** The field has to show what was typed once, else it would keep an amount that is cut to the one before. */
    async typeLimited(field: keyof typeof limited, value: Value) {
      money[field] = value;
      await nextTick();
      tell(limited[field](money, value));
    },
    fault: () => (Number(money.actual) < 0 ? `${side.due}不正确` : undefined),
    record: () => ({
      discount: money.discount,
      cost: money.cost,
      actual: money.actual,
      deposit: money.deposit,
      money: money.money,
      total_sum: money.totalSum,
      debt: "",
      other_cost: expenses.items,
    }),
  };
}
export type BillMoney = ReturnType<typeof useBillMoney>;
