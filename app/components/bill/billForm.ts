import { billKind, partnerTitles, type BillAction, type PageModule } from "@contract/bills";
import type { SysCfg } from "@contract/sysCfg";
import { proxyRefs, shallowRef } from "vue";
import { onBack } from "@/platform/screens";
import { mayDo } from "@/trait/auth";
import { _cfmBack } from "@/trait/navigation";
import { _err, _errRoot } from "@/trait/feedback";
import { useFieldsCfg, type FieldsModule } from "@/trait/fieldsCfg";
import { refuse, useSave } from "@/trait/formSubmit";
import {
  aiCommon,
  getTab,
  goodsChooseCommon,
  isStored,
  subCommon,
  useBill,
  useScanCart,
  type BillOptions,
  type BillReply,
  type SubOptions,
} from "@/trait/logic/form";
import { getSysCfg } from "@/trait/logic/global";
import type { Params } from "@/trait/request";
import { usePdaScan } from "../the-pda-scan/pdaScan";
import type BillGoods from "./BillGoods.vue";
import type BillRemark from "./BillRemark.vue";

/** "direct" the first save, "btn" a further one, "exa" save and approve. */
export type SaveMethod = "direct" | "btn" | "exa";

/** Money in step with a bill's lines: what is due for them, or what is given back. */
export interface BillSums {
  followLines: (total: number) => void;
  load: (reply: BillReply, depositSup: string | number) => void;
  follow: (sysCfg: SysCfg, isNew: boolean) => void;
  fault?: () => string | undefined;
  record: () => Params;
}

interface Own extends Omit<BillOptions, "onSums"> {
  money?: BillSums;
  /** Wholesale or retail, where the kind knows both. */
  saleType?: () => "xs" | "ls";
  onSysCfg?: (sysCfg: SysCfg) => void;
  /** What the kind adds to the bill as it is posted. */
  record?: () => Params;
  /** What it adds to the saved-bill screen. */
  saved?: () => Pick<SubOptions, "showTotal" | "showTool" | "more">;
}

// The captions come first, but a slow answer must not keep a customer waiting.
const FIELDS_WAIT = 5000;

/** Everything that the screens of goods bills do alike; `own` tells what this kind does besides. */
export function useBillForm(kind: PageModule & FieldsModule, own: Own = {}) {
  const { partner } = billKind(kind);
  const { money, saleType } = own;
  const fields = useFieldsCfg(kind);
  const bill = useBill(kind, {
    ...own,
    onSums: ({ totalPrice }) => money?.followLines(totalPrice),
    onLoaded(reply) {
      money?.load(reply, bill.depositSup);
      own.onLoaded?.(reply);
    },
  });
  const { saving, once } = useSave();
  const goods = shallowRef<InstanceType<typeof BillGoods>>();
  const remark = shallowRef<InstanceType<typeof BillRemark>>();

  async function start() {
    void bill.init();
    const sysCfg = await getSysCfg();
    if (!sysCfg) return;
    money?.follow(sysCfg, !bill.isEdit && bill.chooseGoodsList.length > 0);
    own.onSysCfg?.(sysCfg);
  }
  void Promise.race([fields.loadFieldsCfg(), new Promise((done) => setTimeout(done, FIELDS_WAIT))]).then(start);

  const chooseGoods = (keyword = "") => goodsChooseCommon(bill, saleType?.(), keyword);
  /** Retail sales are priced by a code of their own. */
  const lineCode = () => (bill.curModule === "xs" && saleType ? saleType() : bill.curModule);
  const { scanCode, scanCodeMain } = useScanCart(bill, { lineCode, choose: chooseGoods });
  usePdaScan((code) => void scanCodeMain(code, false));

  function faultOfHeader(): string | undefined {
    const { user, account } = bill.formData;
    if (!user) return "请选择制单人";
    if (partner && !bill.formData[partner]) return `请选择${partnerTitles[partner]}`;
    if (!bill.chooseGoodsList.length) return "请选择商品";
    return partner && !account ? "请选择结算账户" : money?.fault?.();
  }

  async function save(method: SaveMethod) {
    if (!mayDo(kind, method === "direct" ? "add" : method === "btn" ? "edit" : "exa")) return _errRoot();
    if (!bill.isReady) return _err("请等待数据加载完毕");
    const fault = faultOfHeader();
    if (fault) return refuse(fault);
    const tab = getTab(kind, bill.chooseGoodsList);
    if (tab.fault !== undefined) return _err(tab.fault);
    const { made, id } = bill.source;
    const record = {
      ...bill.formData,
      ...{ total: bill.totalPrice, method, tab: JSON.stringify(tab.rows) },
      [bill.isCanUpMoreImg ? "files" : "file"]: remark.value?.getPictures() ?? "",
      ...(made?.saved && { [made.saved]: id }),
      ...money?.record(),
      ...own.record?.(),
    };
    const options: SubOptions = {
      rules: { number: "请输入单号", time: "请选择单据日期" },
      title: bill.titleMain,
      toEditSerial: ({ lineNumber }) => goods.value?.toEdit(bill.chooseGoodsList[lineNumber - 1]!),
      ...own.saved?.(),
    };
    await once((save_key) => subCommon(bill, { ...record, save_key }, options));
  }

  const isUnsaved = () => bill.chooseGoodsList.length > 0 && !bill.formData.id && !bill.isSaved;
  onBack(() => {
    if (!isUnsaved()) return false;
    void _cfmBack(true);
    return true;
  });

  return proxyRefs({
    bill,
    fields,
    saving,
    goods,
    remark,
    lineCode,
    /** Known before the bill has arrived. */
    isStored: isStored(bill.source),
    may: (action: BillAction) => mayDo(kind, action),
    chooseGoods,
    scanCode,
    scanCodeMain,
    toAi: () => aiCommon(bill, saleType?.()),
    save,
    leave: () => _cfmBack(isUnsaved()),
  });
}
export type BillForm = ReturnType<typeof useBillForm>;
