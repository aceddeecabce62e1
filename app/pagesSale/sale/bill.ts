import type { GoodsBill } from "@contract/replies/loadedBills";
import { reactive, watch } from "vue";
import { lookUpCustomer, useBillDelivery, type BroughtAlong } from "@/components/bill/billDelivery";
import { useBillForm } from "@/components/bill/billForm";
import { useBillMoney } from "@/components/bill/billMoney";
import { useBillSalesman } from "@/components/bill/billSalesman";
import { saleTypeHabit } from "@/components/bill/saleType";
import {
  accAdd,
  fillIn,
  isCanCz,
  isHideSalePrice,
  keepPart,
  loadTaken,
  renewBalance,
  setAutoBalance,
  setBalance,
} from "@/trait";

type Value = string | number;

export const balanceHabit = { key: "autoBalance", field: "balance", caption: "客户余额", first: "0" };
const invoiceHabit = { key: "saleOpenCfg", field: "saleOpen", caption: "需要发票", first: 0 };

/** A sale with what its screen shows beside goods and money: type, salesman, delivery, invoice. */
export function useSaleBill() {
  const money = useBillMoney("sale");
  const { given, figures, tell } = money;
  const hasStoredValue = isCanCz();
  given.isCz = hasStoredValue;
  const sale = reactive({
    saleType: saleTypeHabit.first,
    isBySor: false,
    sorNumber: "",
    saleOpen: false,
  });
  keepPart("sale", sale);
  const salesman = useBillSalesman(() => bill);
  const delivery = useBillDelivery(() => form, { off: 2 });
  /** Who paid the loaded bill with stored value, and how much. */
  const saved = { customer: undefined as Value | undefined, taken: 0 };

  const form = useBillForm("sale", {
    money,
    saleType: () => sale.saleType,
    onLoaded,
    onNew,
    onCustomer: () => fillDevInfo(),
    onHandBack() {
      salesman.onHandBack();
      delivery.onHandBack();
    },
    onSysCfg: salesman.follow,
    record,
    saved: () => ({
      onRefused: renewValue,
      showTool: 1,
      more: { totalNums: bill.totalNums, customer: bill.formDataDis.customer, time: bill.formData.time },
    }),
  });
  const { bill } = form;
  bill.formData.salesman = "";

  form.startWith(balanceHabit, (choice) => {
    // His balance is hidden with the prices.
    const isWanted = choice === "1" && !isHideSalePrice();
    const isOn = isWanted || Number(given.dkSaved) > 0;
    if (isOn !== given.autoBalance) tell(setAutoBalance(given, isOn));
  });

  function onLoaded(reply: GoodsBill) {
    const { class: header } = reply;
    if (bill.isEdit) {
      const taken = Number(header.balance) || 0;
      loadTaken(given, taken);
      given.isCz = hasStoredValue || taken > 0;
      Object.assign(saved, { customer: header.customerinfo?.id, taken });
    }
    Object.assign(sale, {
      // Its prices are of this type, whatever this phone sells today.
      saleType: header.priceType === 2 ? "ls" : "xs",
      isBySor: header.isBySor === 1,
      sorNumber: header.sorNumber ?? "",
      saleOpen: Number(header.saleopen) === 1,
    });
    delivery.load(reply);
    salesman.load(reply);
  }

  function onNew() {
    delivery.start();
    form.startWith(saleTypeHabit, (choice) => {
      sale.saleType = choice;
    });
    form.startWith(invoiceHabit, (choice) => {
      sale.saleOpen = choice === 1;
    });
    salesman.start();
  }

  function saleOpenChange(on: boolean) {
    sale.saleOpen = on;
    form.choose(invoiceHabit.key, on ? 1 : 0);
  }

  function record() {
    const { isCz, autoBalance } = given;
    const { dk, integral_val } = figures.value;
    return {
      ...delivery.record(),
      ...salesman.record(),
      integral_val,
      saleopen: sale.saleOpen ? 1 : 0,
      priceType: sale.saleType === "ls" ? 2 : 1,
      ...(isCz && autoBalance && { balance: dk }),
    };
  }

  /**
   * What an approved bill took from its customer comes back when it is saved again. While the company keeps no stored
   * value, there is only what the bill took.
   */
  function withOwn({ balance }: BroughtAlong, { customer }: typeof bill.formData) {
    const taken = customer === saved.customer ? saved.taken : 0;
    if (!hasStoredValue) return taken;
    return accAdd(balance, bill.isExa ? taken : 0);
  }

  /** Delivery data, stored value and salesman of the customer; his address is there when delivery is switched on later. */
  const fillDevInfo = (isAsked = false) =>
    delivery.lookUp(isAsked, (info, was) => {
      if (given.isCz) tell(setBalance(given, withOwn(info, was)));
      salesman.takeFrom(info);
    });

  /** A sale that was saved or begun earlier knows what its customer had then. */
  function renewValue() {
    if (!Number(given.balanceOr) && !Number(given.dkSaved)) return;
    // One that may be stored has spent it itself, and stays as it was sent.
    if (bill.ownSave.own.isUnanswered) return;
    void lookUpCustomer(bill, false, (info, was) => {
      if (info.balance !== undefined) fillIn(bill.screen, () => tell(renewBalance(given, withOwn(info, was))));
    });
  }
  watch(
    () => bill.state,
    (state) => {
      if (state === "ready") renewValue();
    },
  );

  // Approved as it is stored, the sale would take more than is seen here.
  const { isChanged } = bill;
  bill.isChanged = () => isChanged() || Number(given.dkSaved) < saved.taken;

  return { form, money, sale, salesman, delivery, fillDevInfo, saleOpenChange };
}
