import { isNotOff, isOn, type SysCfg } from "@contract/sysCfg";
import {
  LARGER_SIZE,
  paperWidths,
  printsetOf,
  STANDARD_SIZE,
  type ReceiptField,
  type ReceiptKind,
} from "@contract/receipt/fields";
import { reactive, ref } from "vue";
import { _act, _cfm, _err, _suc, getInfo, getSysCfg, postByToken, type Params } from "@/trait";
import { getLinkPart } from "@/trait/print/direct";

type StoreField = "name" | "tel" | "add";
/** These rows print what the store is called and where it is; its words are kept beside the settings. */
export const storeFields: Partial<Record<string, StoreField>> = { mname: "name", mtel: "tel", maddress: "add" };

const besideSwitch = { sale: "isSaleHx", reSale: "isReSaleHx", purchase: "isPurchaseHx" } as const;

/** The receipts of one kind of bill, as the company wants them. Every change is saved when it is made. */
export function usePrintSet(kind: ReceiptKind) {
  const part = `/${getLinkPart(kind)}` as const;
  const printset = ref<ReceiptField[]>(printsetOf(kind));
  const pictures = ref({ imgs: [] as string[], imgsBig: [] as string[] });
  const company = reactive({
    ...{ isCanSalesman: false, isCanBatch: false, isCanSerial: false, isCanQuality: false },
    ...{ isCanPurchasePrint: false, isPf: false, isBeside: false },
    store: { name: "", tel: "", add: "" },
    template: { id: "", name: "" },
  });

  const fieldOf = (id: string) => printset.value.find(({ fieldid }) => fieldid === id);

  async function getSet() {
    const found = await getInfo(`${part}/getSet`);
    if (!found) return;
    printset.value = printsetOf(kind, found.info.cfg);
    pictures.value = found.info.imgInfo;
  }

  async function getSysCfgInfo() {
    const sysCfg: SysCfg = (await getSysCfg()) ?? {};
    Object.assign(company, {
      isCanSalesman: isNotOff(sysCfg.isCanSalesman),
      isCanBatch: isOn(sysCfg.enable_batch),
      isCanSerial: isOn(sysCfg.enable_serial),
      isCanQuality: isOn(sysCfg.enable_quality),
      isCanPurchasePrint: isOn(sysCfg.isCanPurchasePrint),
      isPf: isOn(sysCfg.is_pf),
      isBeside: isOn(sysCfg[besideSwitch[kind]]),
      store: { ...company.store, ...(sysCfg.merchantInfo as object) },
      template: (sysCfg.m_remote_tpl as Partial<Record<string, object>>)?.[kind] ?? company.template,
    });
  }

  /** true once it is saved; else the person has been told why not. */
  async function save(path: string, params: Params): Promise<boolean> {
    const { ok, message } = await postByToken(path, params);
    if (ok) _suc("设置成功");
    else _err(message);
    return ok;
  }

  async function upSet(field: ReceiptField): Promise<boolean> {
    const { fieldid: fieldId, text, ifshow: ifShow, fieldname } = field;
    const isSaved = await save(`${part}/upSet`, { fieldId, text, ifShow, fieldname });
    if (isSaved) printset.value = printset.value.map((one) => (one.fieldid === fieldId ? { ...field } : one));
    return isSaved;
  }

  let lastChange: Promise<boolean> = Promise.resolve(true);
  /** Thumbs are faster than replies: each change begins with what the one before has left. */
  const change = (id: string, what: (now: ReceiptField) => Partial<ReceiptField>) =>
    (lastChange = lastChange.then(() => {
      const now = fieldOf(id)!;
      return upSet({ ...now, ...what(now) });
    }));
  const rename = (id: string, text: string) => change(id, () => ({ text }));

  async function choose(id: "width" | "wordSize", labels: readonly string[], values: readonly string[]) {
    const chosen = await _act(labels, values);
    if (chosen) await rename(id, chosen.value);
  }

  return {
    ...{ kind, printset, pictures, company, fieldOf, rename },
    load: () => Promise.all([getSet(), getSysCfgInfo()]),
    /** Shown becomes hidden; whatever else it was, shown. */
    toggle: ({ fieldid }: ReceiptField) => change(fieldid, ({ ifshow }) => ({ ifshow: ifshow === 1 ? 2 : 1 })),
    choosePaper: () =>
      choose(
        "width",
        paperWidths.map((width) => `${width}mm`),
        paperWidths,
      ),
    chooseSize: () => choose("wordSize", [STANDARD_SIZE, LARGER_SIZE], [STANDARD_SIZE, LARGER_SIZE]),
    savePictures: (text: string) => upSet({ fieldid: "img", fieldname: "img", text, ifshow: 1 }),
    async saveStore(field: StoreField, val: string): Promise<boolean> {
      const isSaved = await save("/prints/updateMerchant", { field, val });
      if (isSaved) company.store[field] = val;
      return isSaved;
    },
    savePf: () => save("/prints/updatePf", { isPf: company.isPf ? 1 : 0 }),
    saveBeside: () => save("/prints/updateHx", { module: kind, val: company.isBeside ? 1 : 0 }),
    async chooseTemplate(id: string, name: string): Promise<boolean> {
      const isSaved = await save("/prints_new/setRemoteTpl", { tplId: id, tplName: name, module: kind });
      if (isSaved) company.template = { id, name };
      return isSaved;
    },
    async reset() {
      if (!(await _cfm("确定还原成默认模板吗?"))) return;
      const { ok, message } = await postByToken(`${part}/resetSet`);
      if (!ok) return _err(message);
      _suc("还原成功");
      await getSet();
    },
  };
}
export type PrintSet = ReturnType<typeof usePrintSet>;
