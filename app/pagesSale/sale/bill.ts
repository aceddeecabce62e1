import type { GoodsBill } from "@contract/replies/loadedBills";
import { reactive, watch } from "vue";
import { lookUpCustomer, useBillDelivery, type BroughtAlong } from "@/components/bill/billDelivery";
import { useBillForm } from "@/components/bill/billForm";
import { useBillMoney } from "@/components/bill/billMoney";
import { useBillSalesman } from "@/components/bill/billSalesman";
import type { SaleType } from "@/components/bill/saleType";
import { accAdd, getStorageSync, isCanCz, keepPart, renewBalance, setBalance, showBalance } from "@/trait";

type Value = string | number;

/** A sale with what its screen shows beside goods and money: type, salesman, delivery, invoice. */
export function useSaleBill() {
  const money = useBillMoney("sale");
  Object.assign(money.money, { isCz: isCanCz(), autoBalance: getStorageSync("autoBalance") === "1" });
  const sale = reactive({
    saleType: (getStorageSync("saleTypeCfg") === "ls" ? "ls" : "xs") as SaleType,
    isBySor: false,
    sorNumber: "",
    saleOpen: false,
  });
  keepPart("sale", sale);
  const salesman = useBillSalesman(() => bill);
  const delivery = useBillDelivery(() => bill, { off: 2 });
  /** Who paid the loaded bill with stored value. */
  let savedCustomer: Value | undefined;

  const form = useBillForm("sale", {
    money,
    saleType: () => sale.saleType,
    onLoaded,
    onNew,
    onCustomer: () => void fillDevInfo(),
    onHandBack: delivery.onHandBack,
    onSysCfg: salesman.follow,
    record,
    saved: () => ({
      showTool: 1,
      more: { totalNums: bill.totalNums, customer: bill.formDataDis.customer, time: bill.formData.time },
    }),
  });
  const { bill } = form;
  bill.formData.salesman = "";

  function onLoaded(reply: GoodsBill) {
    const { class: header } = reply;
    if (bill.isEdit) {
      const dk = money.money.isCz ? Number(header.balance) || 0 : 0;
      Object.assign(money.money, { dk, dkSaved: dk, balance: 0, balanceOr: 0, isDkFree: false });
      money.money.autoBalance ||= dk > 0;
      savedCustomer = header.customerinfo?.id;
      if (dk) {
        lookUpCustomer(bill, false, (info, was) => {
          if (info.balance !== undefined) showBalance(money.money, withOwn(info, was));
        });
      }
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
    sale.saleOpen = getStorageSync("saleOpenCfg") === 1;
    salesman.start();
  }

  function record() {
    const { isCz, autoBalance, dk, integral_val } = money.money;
    return {
      ...delivery.record(),
      integral_val,
      saleopen: sale.saleOpen ? 1 : 0,
      priceType: sale.saleType === "ls" ? 2 : 1,
      ...(isCz && autoBalance && { balance: dk }),
    };
  }

  /** What an approved bill took from its customer comes back when it is saved again. */
  const withOwn = ({ balance }: BroughtAlong, { customer }: typeof bill.formData) =>
    accAdd(balance, bill.isExa && customer === savedCustomer ? money.money.dkSaved : 0);

  /** Delivery data, stored value and salesman of the customer. */
  const fillDevInfo = (isAsked = false) =>
    lookUpCustomer(bill, isAsked, (info, was) => {
      if (delivery.state.isOn) delivery.deliverTo(info, was);
      if (money.money.isCz) money.tell(setBalance(money.money, withOwn(info, was)));
      salesman.takeFrom(info, was);
    });

  watch(
    () => bill.state,
    (state) => {
      // A sale that is taken up again knows what its customer had then.
      if (state !== "ready" || bill.isEdit || !Number(money.money.balanceOr)) return;
      lookUpCustomer(bill, false, (info) => money.tell(renewBalance(money.money, info.balance ?? 0)));
    },
  );

  return { form, money, sale, salesman, delivery, fillDevInfo };
}
