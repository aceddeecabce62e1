import { isNotOff } from "@contract/sysCfg";
import { nextTick, reactive } from "vue";
import { onShow, useQuery } from "@/platform/screens";
import {
  _err,
  _hideLoading,
  _loading,
  _suc,
  accAdd,
  getCustomerInfo,
  getDateTime,
  getSalesmanState,
  getStorageSync,
  getSysCfg,
  isCanCz,
  isCanLy,
  setStorageSync,
  storedSysCfg,
  takeStorageSync,
  useBill,
  type BillReply,
  type BillSource,
  type Named,
} from "@/trait";
import { handleDiscountRate, setBalance, setDeposit, setMoney, setRules, setSums, startMoney } from "./money";

type Value = string | number;
export type SaleType = "xs" | "ls";
export const saleTypes: Record<SaleType, string> = { xs: "批发", ls: "零售" };

/** What the address asks for: a new bill, a saved one, or one made from another. */
function readAddress({ id = "", number = "", bySor, bySale, byPurchase }: Record<string, string | undefined>) {
  const made = (title: string, source: BillSource) => ({ titleMain: title, title, source });
  if (bySor !== undefined) return made("预定转销售", { sorId: id });
  if (bySale !== undefined) return made("复制销售单", { saleId: id });
  if (byPurchase !== undefined) return made("进货转销售单", { toSPurchaseId: id });
  const titleMain = isCanLy() ? "出库单" : "销售单";
  return { titleMain, title: `${id || number ? "编辑" : "新增"}${titleMain}`, source: { id, number } };
}

/** A sale with everything that its screen shows beside the lines: delivery, invoice, type and money. */
export function useSaleBill(told: (message: string | undefined) => void, onWarehouseSet: () => void) {
  const { titleMain, title, source } = readAddress(useQuery());
  const money = reactive({ ...startMoney(), isCz: isCanCz(), autoBalance: getStorageSync("autoBalance") === "1" });
  const sale = reactive({
    titleMain,
    title,
    saleType: (getStorageSync("saleTypeCfg") === "ls" ? "ls" : "xs") as SaleType,
    isBySor: false,
    sorNumber: "",
    deliveryOpen: false,
    deliveryMoreShow: getStorageSync("deliveryMoreShowCfg") === 1,
    syncDevOpen: false,
    saleOpen: false,
    isCanSalesman: isNotOff(storedSysCfg()?.isCanSalesman),
  });
  /** The first look-up after a load keeps the bill's own salesman. */
  let salesmanInitLock = false;
  /** Who paid the loaded bill with stored value. */
  let savedCustomer: Value | undefined;

  const bill = useBill("sale", source, {
    partners: ["account", "customer"],
    movesLines: true,
    onLoaded,
    onNew,
    onSums: ({ totalPrice }) => told(setSums(money, totalPrice)),
    onCustomer: () => void fillDevInfo(),
    onWarehouseSet,
  });
  Object.assign(bill.formData, { customer: "", account: "", salesman: "", other_cost: "" });

  function onLoaded({ class: header }: BillReply) {
    const value = (field: string) => (header[field] ?? "") as Value;
    for (const field of ["discount", "cost", "actual", "deposit", "total", "money", "integral_val"] as const) {
      money[field] = value(field);
    }
    const { deposit, money: received } = money;
    Object.assign(money, { totalSum: value("total_sum"), depositGiven: deposit, moneyGiven: received });
    money.depositSup = bill.depositSup;
    handleDiscountRate(money);
    if (bill.isEdit) {
      const dk = money.isCz ? Number(header.balance) || 0 : 0;
      Object.assign(money, { dk, dkSaved: dk, balance: 0, balanceOr: 0, isDkFree: false });
      money.autoBalance ||= dk > 0;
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
    for (const field of ["deliverytime", "deliveryname", "deliverymobile", "deliveryaddress"]) {
      bill.formData[field] = value(field);
    }
    const salesman = header.salesmaninfo as Named | null | undefined;
    if (salesman) choose("salesman", salesman);
    salesmanInitLock = true;
    bill.formData.other_cost = value("other_costJson");
    bill.formDataDis.other_cost = Number(header.other_cost) ? String(header.other_cost) : "";
  }

  function onNew() {
    sale.deliveryOpen = getStorageSync("deliveryOpenCfg") !== 2;
    sale.saleOpen = getStorageSync("saleOpenCfg") === 1;
    Object.assign(bill.formData, { deliverytime: getDateTime("nyr"), deliveryname: "", deliverymobile: "" });
    bill.formData.deliveryaddress = "";
    void getSalesmanState().then((state) => {
      if (Number(state?.num) === 1 && state?.info && !bill.formData.salesman) choose("salesman", state.info);
    });
  }

  function choose(field: string, { id, name }: Named) {
    bill.formData[field] = id;
    bill.formDataDis[field] = name;
  }

  /** Delivery data, stored value and salesman of the customer. */
  async function fillDevInfo(isAsked = false) {
    const { customer } = bill.formData;
    if (!customer) return _err("请先选择客户");
    if (isAsked) _loading("加载中...");
    const info = await getCustomerInfo(customer);
    if (isAsked) _hideLoading();
    if (!info || bill.formData.customer !== customer) return;
    if (sale.deliveryOpen) {
      const { contacts = "", tel = "", add = "" } = info;
      Object.assign(bill.formData, { deliveryname: contacts, deliverymobile: tel, deliveryaddress: add });
    }
    if (money.isCz) {
      // What an approved bill took from its customer comes back when it is saved again.
      const own = bill.isExa && customer === savedCustomer ? money.dkSaved : 0;
      told(setBalance(money, accAdd(info.balance, own)));
    }
    if (info.salesmanInfo && !salesmanInitLock) choose("salesman", info.salesmanInfo);
    salesmanInitLock = false;
    if (isAsked) _suc("加载完成");
  }

  async function init() {
    void bill.init();
    const sysCfg = await getSysCfg();
    if (!sysCfg) return;
    sale.isCanSalesman = isNotOff(sysCfg.isCanSalesman);
    const hasPoints = Number(sysCfg.integral_open) && Number(sysCfg.integral_proportion);
    const rules = {
      isAutoComplete: Number(sysCfg.auto_complete_sale) === 1,
      integral: hasPoints ? (sysCfg.integral_proportion as Value) : 0,
    };
    setRules(money, rules, !bill.isEdit && bill.chooseGoodsList.length > 0);
  }

  onShow(() => {
    const otherCost = takeStorageSync<string>("otherCostJson");
    if (otherCost) bill.formData.other_cost = otherCost;
    const otherCostSum = takeStorageSync<Value>("otherCostVal");
    if (otherCostSum) bill.formDataDis.other_cost = String(otherCostSum);
    const address = takeStorageSync<{ contacts: string; tel: string; add: string }>("addChooseRet");
    if (!address) return;
    const { contacts, tel, add } = address;
    Object.assign(bill.formData, { deliveryname: contacts, deliverymobile: tel, deliveryaddress: add });
  });

  function setSaleType(type: SaleType) {
    sale.saleType = type;
    setStorageSync("saleTypeCfg", type);
    setStorageSync("saleTypeDisCfg", saleTypes[type]);
  }

  const limited = { deposit: setDeposit, money: setMoney };
  /** The field has to show what was typed once, else it would keep an amount that is cut to the one before. */
  async function typeLimited(field: keyof typeof limited, value: Value) {
    money[field] = value;
    await nextTick();
    told(limited[field](money, value));
  }

  return { bill, money, sale, init, fillDevInfo, setSaleType, typeLimited };
}

export type SaleBill = ReturnType<typeof useSaleBill>;
