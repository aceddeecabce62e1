import { proxyRefs, reactive, ref, shallowRef, watch } from "vue";
import type BillGoods from "@/components/bill/BillGoods.vue";
import { useHeadForm } from "@/components/bill/headForm";
import {
  _err,
  canChange,
  decimalPrice,
  getInfo,
  getTab,
  goodsChooseCommon,
  holdSaves,
  isHideLinePrice,
  isZero,
  keepPart,
  newCart,
  useBill,
  useFieldsCfg,
  useScanCart,
  type Cart,
} from "@/trait";
import { fillCosts, findShares, followCosts, hasShare, lacksCost, takeCosts } from "./cost";

/** What the cost of goods depends on. */
const contentOf = ({ chooseGoodsList }: Cart) =>
  chooseGoodsList.map((line) => {
    const { goods, attr, batch, serial, warehouse, unit, nums } = line;
    return [goods, attr, batch, serial, warehouse, unit, Number(nums)];
  });

/** A bill whose goods become others: it has a second cart for what is made. */
export function useAssembly() {
  const fields = useFieldsCfg("packdis");
  void fields.loadFieldsCfg();
  const result = reactive(newCart("jh", "2"));
  const bill = useBill("packdis", { made: result, onLoaded: takeShares });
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
    if (typeof now === "string") return now;
    if (!(await followCost())) return "";
    if (!lacksCost(result.chooseGoodsList)) return packed();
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
  const content = () => JSON.stringify([contentOf(bill), contentOf(result)]);
  /** What the cost was fetched for, now or before the bill was stored. */
  const costed = keepPart("costed", ref(""));
  function takeShares() {
    findShares(bill.chooseGoodsList, result.chooseGoodsList);
    costed.value = content();
  }

  /** Asks anew when the lines have changed under way; false when no cost has come. */
  async function bringCost(take: typeof takeCosts, loading = "处理中..."): Promise<boolean> {
    const fault = faultOfCost();
    if (fault !== undefined) {
      _err(fault);
      return false;
    }
    const asked = content();
    const tab = JSON.stringify(tabOf(bill).rows);
    const reply = await getInfo("/packdis/pullCost", { id: bill.formData.id, tab }, { loading });
    if (!reply || !canChange(bill)) return false;
    if (content() !== asked) return bringCost(take, loading);
    take(bill.chooseGoodsList, result.chooseGoodsList, reply.info);
    costed.value = asked;
    return true;
  }
  const pullCost = () => holdSaves(bringCost(takeCosts), bill.screen);

  /** false when there is no answer, or when a save waits for amounts that are others now: nobody has seen those yet. */
  async function bringAnew(): Promise<boolean> {
    const amounts = () => result.chooseGoodsList.map(({ total }) => decimalPrice(total)).join();
    const before = amounts();
    if (!(await bringCost(followCosts, ""))) return false;
    if (!bill.isSaving() || amounts() === before || isHideLinePrice(result.curModule)) return true;
    _err("成本已更新，请核对金额");
    return false;
  }
  let following: Promise<boolean> | undefined;
  /** A cost that was fetched is that of the quantities on the screen, also when these are put right afterwards. */
  async function followCost(): Promise<boolean> {
    const isOutdated = result.chooseGoodsList.some(hasShare) && costed.value !== content();
    if (!isOutdated || !canChange(bill) || faultOfCost() !== undefined) return true;
    following ??= bringAnew().finally(() => {
      following = undefined;
    });
    return following;
  }
  watch(content, () => holdSaves(followCost(), bill.screen));

  return { form, bill, used, made, pullCost };
}
