import type { GoodsBill } from "@contract/replies/loadedBills";
import { billFacts, partnerTitles, type GoodsBillKind } from "@contract/bills";
import type { SysCfg } from "@contract/sysCfg";
import { proxyRefs, shallowRef } from "vue";
import { fillIn } from "@/trait/drafts";
import { useFieldsCfg } from "@/trait/fieldsCfg";
import {
  aiCommon,
  getTab,
  goodsChooseCommon,
  sumAdded,
  useBill,
  useScanCart,
  type BillOptions,
  type Conversion,
  type SubOptions,
} from "@/trait/logic/form";
import { getSysCfg, isHideLinePrice, storedSysCfg } from "@/trait/logic/global";
import type { Params } from "@/trait/request";
import { usePdaScan } from "../the-pda-scan/pdaScan";
import type BillGoods from "./BillGoods.vue";
import { useBillPrices } from "./billPrices";
import { useHabits } from "./habits";
import { headFormParts } from "./headForm";
import { saleTypeHabit, type SaleType } from "./saleType";

/** Money in step with a bill's lines: what is due for them, or what is given back. */
export interface BillSums {
  /** `added` is the part of it for goods that the bill that this one was made from does not have, or not so many of. */
  followLines: (total: number, added: number) => void;
  /**
   * The goods are the same, but have the prices of another partner or type of sale. What was entered stays; gives the
   * message about what no longer fits.
   */
  followPrices: (total: number, added: number) => string | undefined;
  /** `made` tells how a new bill is made of the loaded one. */
  load: (reply: GoodsBill, made?: Conversion) => void;
  /** The company's settings, as the phone remembers them and once more when they have changed. */
  follow: (sysCfg: SysCfg) => void;
  onHandBack?: () => void;
  fault?: () => string | undefined;
  /** What has to be stored as the user saw it: see `HeadFormOptions`. */
  agreed: () => (number | boolean)[];
  record: () => Params;
}

export interface BillFormOptions extends Omit<BillOptions, "onSums" | "firstSaleType"> {
  money?: BillSums;
  /** Wholesale or retail, where the kind knows both. */
  saleType?: () => SaleType;
  onSysCfg?: (sysCfg: SysCfg) => void;
  /** What the kind adds to the bill as it is posted. */
  record?: () => Params;
  /** What it adds to the saved-bill screen. */
  saved?: () => Pick<SubOptions, "showTotal" | "showTool" | "more" | "onRefused">;
}

/** Everything that the screens of goods bills do alike; `own` tells what this kind does besides. */
export function useBillForm(kind: GoodsBillKind, own: BillFormOptions = {}) {
  const { partner, isPayable } = billFacts(kind);
  const { money, saleType } = own;
  const fields = useFieldsCfg(kind);
  const knowingFields = fields.loadFieldsCfg();

  const bill = useBill(kind, {
    ...own,
    onSums({ totalPrice }) {
      // Lines that a reload has interrupted come back with their money.
      if (bill.state !== "ready") return;
      const added = sumAdded(bill.chooseGoodsList);
      if (prices.isTaking()) prices.tellCut(money?.followPrices(totalPrice, added));
      else money?.followLines(totalPrice, added);
    },
    onLoaded(reply) {
      money?.load(reply, bill.source.made);
      own.onLoaded?.(reply);
      if (bill.source.made?.hasOwnPrices) prices.takeLoaded();
    },
    onNew() {
      own.onNew?.();
      if (!saleType) return;
      bill.isTypeOpen = true;
      void knowingFields.finally(() => {
        bill.isTypeOpen = false;
      });
    },
    onHandBack() {
      money?.onHandBack?.();
      own.onHandBack?.();
    },
    firstSaleType: () => knowingFields.then(() => choiceOf(saleTypeHabit)),
  });
  const { choiceOf, startWith, choose } = useHabits(bill, fields);
  const prices = useBillPrices(bill, () => saleType?.() ?? "");
  const goods = shallowRef<InstanceType<typeof BillGoods>>();

  function follow(sysCfg: SysCfg | undefined) {
    if (!sysCfg) return;
    money?.follow(sysCfg);
    own.onSysCfg?.(sysCfg);
  }
  follow(storedSysCfg());
  void getSysCfg().then((sysCfg) => fillIn(bill.screen, () => follow(sysCfg)));

  const chooseGoods = (keyword = "") => goodsChooseCommon(bill, saleType, keyword);
  /** Retail sales are priced by a code of their own; returns tell their type beside theirs. */
  const ownCode = bill.curModule === "xs" ? saleType : undefined;
  const lineCode = () => ownCode?.() ?? bill.curModule;
  /** The lines of an order keep its code, but their codes are asked for as those of the sale. */
  const scanType = ownCode ?? (bill.curModule === "xsyd" ? saleType : undefined);
  const { scanCode, scanCodeMain } = useScanCart(bill, {
    lineCode: () => scanType?.() ?? bill.curModule,
    saleType: scanType ? undefined : saleType,
    choose: chooseGoods,
  });
  usePdaScan((code) => void scanCodeMain(code, false));

  function record(): Params | string {
    const lines = bill.chooseGoodsList;
    if (partner && !bill.formData[partner]) return `请选择${partnerTitles[partner]}`;
    if (!lines.length) return "请选择商品";
    const fault = isPayable && !bill.formData.account ? "请选择结算账户" : money?.fault?.();
    if (fault) return fault;
    const tab = getTab(kind, lines);
    if (tab.fault !== undefined) return tab.fault;
    // Only a transfer has one; elsewhere it is left out of the text.
    const rows = tab.rows.map((row) => ({ ...row, towarehouse: bill.formData.towarehouse }));
    return { total: bill.totalPrice, tab: JSON.stringify(rows), ...money?.record(), ...own.record?.() };
  }
  const form = headFormParts(bill, {
    fields,
    isEntered: () => bill.chooseGoodsList.length > 0,
    // Whoever is shown no prices could not check them.
    agreed: () => (isHideLinePrice(bill.curModule) ? undefined : money?.agreed().join()),
    record,
    saved() {
      const saved = own.saved?.();
      return {
        toEditSerial: (lineNumber) => goods.value?.editorOf(bill.chooseGoodsList[lineNumber - 1]),
        ...saved,
        more: { ...saved?.more, isByAi: bill.isByAi },
      };
    },
  });

  return proxyRefs({
    ...form,
    save(method: Parameters<typeof form.save>[0]) {
      prices.askAnew();
      return form.save(method);
    },
    bill,
    goods,
    lineCode,
    saleType,
    startWith,
    choose,
    chooseGoods,
    scanCode,
    scanCodeMain,
    toAi: () => aiCommon(bill, saleType),
  });
}
export type BillForm = ReturnType<typeof useBillForm>;
