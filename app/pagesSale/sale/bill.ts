import { reactive } from "vue";
import { useBillForm } from "@/components/bill/billForm";
import { useBillMoney } from "@/components/bill/billMoney";
import { useBillSalesman } from "@/components/bill/billSalesman";
import type { SaleType } from "@/components/bill/saleType";
import {
  _err,
  _hideLoading,
  _loading,
  _suc,
  accAdd,
  getCustomerInfo,
  getDateTime,
  getStorageSync,
  isCanCz,
  setBalance,
  takeBack,
  type BillReply,
} from "@/trait";

type Value = string | number;
const deliveryFields = ["deliverytime", "deliveryname", "deliverymobile", "deliveryaddress"] as const;

/** A sale with what its screen shows beside goods and money: type, salesman, delivery, invoice. */
export function useSaleBill() {
  const money = useBillMoney("sale");
  Object.assign(money.money, { isCz: isCanCz(), autoBalance: getStorageSync("autoBalance") === "1" });
  const sale = reactive({
    saleType: (getStorageSync("saleTypeCfg") === "ls" ? "ls" : "xs") as SaleType,
    isBySor: false,
    sorNumber: "",
    deliveryOpen: false,
    deliveryMoreShow: getStorageSync("deliveryMoreShowCfg") === 1,
    syncDevOpen: false,
    saleOpen: false,
  });
  const salesman = useBillSalesman(() => bill);
  /** Who paid the loaded bill with stored value. */
  let savedCustomer: Value | undefined;

  const form = useBillForm("sale", {
    money,
    saleType: () => sale.saleType,
    onLoaded,
    onNew,
    onCustomer: () => void fillDevInfo(),
    onHandBack() {
      const address = takeBack("addChooseRet");
      if (address) deliverTo(address);
    },
    onSysCfg: salesman.follow,
    record,
    saved: () => ({
      showTool: 1,
      more: { totalNums: bill.totalNums, customer: bill.formDataDis.customer, time: bill.formData.time },
    }),
  });
  const { bill } = form;
  for (const field of ["salesman", ...deliveryFields]) bill.formData[field] = "";

  function onLoaded(reply: BillReply) {
    const { class: header } = reply;
    const value = (field: string) => (header[field] ?? "") as Value;
    if (bill.isEdit) {
      const dk = money.money.isCz ? Number(header.balance) || 0 : 0;
      Object.assign(money.money, { dk, dkSaved: dk, balance: 0, balanceOr: 0, isDkFree: false });
      money.money.autoBalance ||= dk > 0;
      savedCustomer = header.customerinfo?.id;
    }
    Object.assign(sale, {
      // Its prices are of this type, whatever this phone sells today.
      saleType: Number(header.priceType) === 2 ? "ls" : "xs",
      isBySor: Number(header.isBySor) === 1,
      sorNumber: value("sorNumber"),
      deliveryOpen: Number(header.delivery) === 1,
      saleOpen: Number(header.saleopen) === 1,
    });
    for (const field of deliveryFields) bill.formData[field] = value(field);
    salesman.load(reply);
  }

  function onNew() {
    sale.deliveryOpen = getStorageSync("deliveryOpenCfg") !== 2;
    sale.saleOpen = getStorageSync("saleOpenCfg") === 1;
    bill.formData.deliverytime = getDateTime("nyr");
    void salesman.start();
  }

  function record() {
    const { isCz, autoBalance, dk, integral_val } = money.money;
    return {
      ...(!sale.deliveryOpen && Object.fromEntries(deliveryFields.map((field) => [field, ""]))),
      integral_val,
      saleopen: sale.saleOpen ? 1 : 0,
      delivery: sale.deliveryOpen ? 1 : 0,
      syncDev: sale.syncDevOpen ? 1 : 0,
      priceType: sale.saleType === "ls" ? 2 : 1,
      ...(isCz && autoBalance && { balance: dk }),
    };
  }

  /** Delivery data, stored value and salesman of the customer. */
  async function fillDevInfo(isAsked = false) {
    const { customer } = bill.formData;
    if (!customer) return _err("请先选择客户");
    if (isAsked) _loading("加载中...");
    const info = await getCustomerInfo(customer);
    if (isAsked) _hideLoading();
    if (!info || bill.formData.customer !== customer) return;
    if (sale.deliveryOpen) deliverTo(info);
    if (money.money.isCz) {
      // What an approved bill took from its customer comes back when it is saved again.
      const own = bill.isExa && customer === savedCustomer ? money.money.dkSaved : 0;
      money.tell(setBalance(money.money, accAdd(info.balance, own)));
    }
    salesman.takeFrom(info);
    if (isAsked) _suc("加载完成");
  }

  const deliverTo = ({ contacts = "", tel = "", add = "" }: { contacts?: string; tel?: string; add?: string }) =>
    void Object.assign(bill.formData, { deliveryname: contacts, deliverymobile: tel, deliveryaddress: add });

  return { form, money, sale, salesman, fillDevInfo };
}

export type SaleBill = ReturnType<typeof useSaleBill>;
