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
import { fillCosts, hasNoPrice, takeCosts } from "./cost";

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

  function missing() {
    if (!bill.chooseGoodsList.length) return "原商品";
    return result.chooseGoodsList.length ? undefined : "新商品";
  }

  const tabOf = ({ chooseGoodsList }: Cart) => getTab("packdis", chooseGoodsList);

  /** Both carts as the server takes them, or what is wrong with them. */
  function packed() {
    const none = missing();
    if (none) return `请选择${none}`;
    const usedTab = tabOf(bill);
    if (usedTab.fault !== undefined) return usedTab.fault;
    const madeTab = tabOf(result);
    if (madeTab.fault !== undefined) return madeTab.fault;
    return { total: bill.totalPrice, tab: JSON.stringify(usedTab.rows), tab1: JSON.stringify(madeTab.rows) };
  }
  /** What is made without a price would be booked as worth nothing: its cost comes first. */
  async function record() {
    const now = packed();
    if (typeof now === "string" || !result.chooseGoodsList.some(hasNoPrice)) return now;
    return (await bringCost(fillCosts)) ? packed() : "";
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

  /** Why the cost cannot be asked for. */
  function faultOfCost() {
    const none = missing();
    if (none) return `请先选择${none}`;
    if (result.chooseGoodsList.some(({ nums }) => isZero(nums))) return "请先填写新商品数量";
    return tabOf(bill).fault;
  }
  const usedRows = () => JSON.stringify(tabOf(bill).rows);
  /** Asks anew when the lines have changed under way; false when no cost has come. */
  async function bringCost(take: typeof takeCosts): Promise<boolean> {
    const fault = faultOfCost();
    if (fault !== undefined) {
      _err(fault);
      return false;
    }
    const tab = usedRows();
    const reply = await getInfo("/packdis/pullCost", { tab }, { loading: "处理中..." });
    if (!reply || !canChange(bill)) return false;
    if (faultOfCost() !== undefined || usedRows() !== tab) return bringCost(take);
    take(bill.chooseGoodsList, result.chooseGoodsList, reply.info);
    return true;
  }
  const pullCost = () => holdSaves(bringCost(takeCosts), bill.screen);

  return { form, bill, used, made, pullCost };
}
