import type { GoodsBill } from "@contract/replies/loadedBills";
import type { LoadedRecord } from "@contract/replies/records";
import { reactive } from "vue";
import { keepPart } from "@/trait/drafts";
import { _err, _hideLoading, _loading, _suc } from "@/trait/feedback";
import { holdSaves } from "@/trait/openQuestions";
import type { Bill } from "@/trait/logic/form";
import { takeBack } from "@/trait/handBacks";
import { getCustomerInfo } from "@/trait/logic/global";
import type { BillForm } from "./billForm";
import type { Habit } from "./habits";

/** One thing: name, telephone and place of whoever takes the goods. */
const addressFields = ["deliveryname", "deliverymobile", "deliveryaddress"] as const;
const fields = ["deliverytime", ...addressFields] as const;
type Value = string | number;
type Fields = Partial<Record<string, Value>>;

/** What a customer brings into a bill; nothing when he could not be asked for. */
export type BroughtAlong = Partial<LoadedRecord<"customer">>;

/** Where and when goods are delivered. Sales are unless the phone remembers 2, orders only where it remembers 1. */
export function useBillDelivery(form: () => BillForm, { off }: { off: 0 | 2 }) {
  const habit: Habit<number> = {
    key: "deliveryOpenCfg",
    field: "delivery",
    caption: "送货信息",
    first: off === 2 ? 1 : 0,
  };
  const state = keepPart(
    "delivery",
    reactive({
      isOn: false,
      /** The address goes to the customer's record, too. */
      isSynced: false,
      /** Who was picked last. */
      customer: "" as Value,
      /** What he has brought. A field that is not named here was typed before anybody was picked, and stays. */
      brought: {} as Fields,
    }),
  );
  /** The address of the customer before goes with him, also where it was put right; the same one brings his anew. */
  function leaveFormer() {
    const { formData } = form().bill;
    const { customer = "" } = formData;
    const isSame = String(state.customer) === String(customer);
    for (const field of addressFields) {
      const isHis = field in state.brought && !(isSame && formData[field] !== state.brought[field]);
      if (isHis) formData[field] = "";
      if (!formData[field]) state.brought[field] = "";
    }
    state.customer = customer;
  }
  /** Fills what is empty, or still as in `replaced`. */
  function deliverTo({ contacts = "", tel = "", add = "" }: BroughtAlong, replaced: Fields = {}) {
    const { formData } = form().bill;
    const address = { deliveryname: contacts, deliverymobile: tel, deliveryaddress: add };
    for (const [field, value] of Object.entries(address)) {
      if (formData[field] && formData[field] !== replaced[field]) continue;
      formData[field] = value;
      state.brought[field] = value;
    }
  }
  return {
    state,
    /** Takes the address of the bill's customer, and gives what else he brings to `take`. */
    lookUp(isAsked: boolean, take: TakeCustomer) {
      if (!isAsked) leaveFormer();
      return lookUpCustomer(form().bill, isAsked, (info, was) => {
        deliverTo(info, isAsked ? was : undefined);
        take(info, was);
      });
    },
    start() {
      form().startWith(habit, (choice) => {
        state.isOn = off === 2 ? choice !== 2 : choice === 1;
      });
      form().bill.dateToday("deliverytime", "nyr");
    },
    load({ class: header }: GoodsBill) {
      state.isOn = Number(header.delivery) === 1;
      const loaded = Object.fromEntries(fields.map((field) => [field, header[field] ?? ""]));
      state.customer = header.customerinfo?.id ?? "";
      state.brought = state.customer ? loaded : {};
      Object.assign(form().bill.formData, loaded);
    },
    /** One of the customer's further addresses was picked. */
    onHandBack() {
      const address = takeBack("addChooseRet");
      if (address) deliverTo(address, form().bill.formData);
    },
    switchTo(on: boolean) {
      state.isOn = on;
      form().choose(habit.key, on ? 1 : off);
    },
    record() {
      // Posted empty, kept on the screen: the save may be refused.
      const none = state.isOn ? {} : Object.fromEntries(fields.map((field) => [field, ""]));
      return { ...none, delivery: state.isOn ? 1 : 0, syncDev: state.isSynced ? 1 : 0 };
    },
  };
}
export type BillDelivery = ReturnType<typeof useBillDelivery>;

/** `was`: the bill when its customer was asked for. What has been entered since then stays. */
type TakeCustomer = (info: BroughtAlong, was: Bill["formData"]) => void;

/** What the bill's customer brings along; who has asked for it is told. */
export async function lookUpCustomer({ formData, screen }: Bill, isAsked: boolean, take: TakeCustomer) {
  const { customer } = formData;
  if (!customer) return _err("请先选择客户");
  async function bring(id: string | number) {
    if (isAsked) _loading("加载中...");
    const was = { ...formData };
    const info = await getCustomerInfo(id);
    if (isAsked && info) _hideLoading();
    if (formData.customer !== id) return true;
    // Goods must not go to where the customer before him lives.
    if (info || !isAsked) take(info ?? {}, was);
    if (isAsked && info) _suc("加载完成");
    return !!info;
  }
  const answer = bring(customer);
  holdSaves(answer, screen);
  await answer;
}
