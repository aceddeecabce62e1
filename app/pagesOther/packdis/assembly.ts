import { proxyRefs, reactive, shallowRef } from "vue";
import type BillGoods from "@/components/bill/BillGoods.vue";
import { useHeadForm } from "@/components/bill/headForm";
import {
  _err,
  canChange,
  getInfo,
  getTab,
  goodsChooseCommon,
  holdSaves,
  isZero,
  newCart,
  useBill,
  useFieldsCfg,
  useScanCart,
  type Cart,
} from "@/trait";
import { takeCosts } from "./cost";

/** A bill whose goods become others: it has a second cart for what is made. */
export function useAssembly() {
  const fields = useFieldsCfg("packdis");
  void fields.loadFieldsCfg();
  const result = reactive(newCart("jh", "2"));
  const bill = useBill("packdis", { made: result });
  bill.moreShow = false;

  function entryOf(cart: Cart, saleType = "") {
    const choose = (keyword = "") => goodsChooseCommon(bill, () => saleType, keyword, cart);
    const { scanCode } = useScanCart(bill, { cart, choose });
    const part = shallowRef<InstanceType<typeof BillGoods>>();
    return proxyRefs({ cart, part, choose: () => choose(), scan: () => scanCode(cart === bill) });
  }
  const used = entryOf(bill, "xs");
  const made = entryOf(result);

  const missing = () =>
    !bill.chooseGoodsList.length ? "原商品" : !result.chooseGoodsList.length ? "新商品" : undefined;

  function record() {
    const none = missing();
    if (none) return `请选择${none}`;
    const tab = getTab("packdis", bill.chooseGoodsList);
    if (tab.fault !== undefined) return tab.fault;
    const tab1 = getTab("packdis", result.chooseGoodsList);
    if (tab1.fault !== undefined) return tab1.fault;
    return { total: bill.totalPrice, tab: JSON.stringify(tab.rows), tab1: JSON.stringify(tab1.rows) };
  }

  /** The server counts the lines of both carts in a row. */
  function toEditSerial(lineNumber: number) {
    const { length } = bill.chooseGoodsList;
    return lineNumber <= length
      ? used.part?.editorOf(bill.chooseGoodsList[lineNumber - 1])
      : made.part?.editorOf(result.chooseGoodsList[lineNumber - length - 1]);
  }
  const form = useHeadForm(bill, {
    fields,
    isEntered: () => bill.chooseGoodsList.length > 0,
    record,
    saved: () => ({ toEditSerial }),
  });

  function rowsNow() {
    const tab = getTab("packdis", bill.chooseGoodsList);
    return JSON.stringify(tab.fault ?? tab.rows);
  }
  /** Why the cost cannot be asked for. */
  function faultOfCost() {
    const none = missing();
    if (none) return `请先选择${none}`;
    if (result.chooseGoodsList.some(({ nums }) => isZero(nums))) return "请先填写新商品数量";
    return getTab("packdis", bill.chooseGoodsList).fault;
  }
  /** Asks anew when the lines have changed under way; false when no cost has come. */
  async function bringCost(): Promise<boolean> {
    const fault = faultOfCost();
    if (fault !== undefined) {
      _err(fault);
      return false;
    }
    const tab = rowsNow();
    const reply = await getInfo("/packdis/pullCost", { tab }, { loading: "处理中..." });
    if (!reply || !canChange(bill)) return false;
    if (rowsNow() !== tab) return bringCost();
    takeCosts(bill.chooseGoodsList, result.chooseGoodsList, reply.info);
    return true;
  }
  const pullCost = () => holdSaves(bringCost(), bill.screen);

  return { form, bill, used, made, pullCost };
}
