/*
 * Holds the receipt settings for one kind of bill and saves each change to the server as it is
 * made. load fetches the receipt rows and the company's settings together and sets state to ready
 * or failed. Changes to rows, pictures and the two switches pass through one queue, and the local
 * rows change only after the server has accepted. Store words and the template are saved outside
 * that queue.
 */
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
import { createTurns } from "@/platform/turns";
import { _act, _cfm, _err, _suc, getInfo, getSysCfg, postByToken, type Params, type Waiting } from "@/trait";
import { getLinkPart } from "@/trait/print/direct";

type StoreField = "name" | "tel" | "add";
/** These rows print what the store is called and where it is; its words are kept beside the settings. */
export const storeFields: Partial<Record<string, StoreField>> = { mname: "name", mtel: "tel", maddress: "add" };

/**
 * Names the field of SysCfg that fills isBeside for each kind of bill.
 */
const besideSwitch = { sale: "isSaleHx", reSale: "isReSaleHx", purchase: "isPurchaseHx" } as const;

/** The receipts of one kind of bill, as the company wants them. Every change is saved when it is made. */
export function usePrintSet(kind: ReceiptKind) {
  const part = `/${getLinkPart(kind)}` as const;
  // Starts from the defaults for this kind, so rows can be looked up before getSet has answered.
  const printset = ref<ReceiptField[]>(printsetOf(kind));
  const pictures = ref({ imgs: [] as string[], imgsBig: [] as string[] });
  const company = reactive({
    isCanSalesman: false,
    isCanBatch: false,
    isCanSerial: false,
    isCanQuality: false,
    isCanPurchasePrint: false,
    isPf: false,
    isBeside: false,
    store: { name: "", tel: "", add: "" },
    template: { id: "", name: "" },
  });

  const state = ref<Waiting>("loading");
  const problem = ref("");

  const fieldOf = (id: string) => printset.value.find(({ fieldid }) => fieldid === id);

  // On false the rows and pictures stay as they were; problem is filled only when a reason is
  // handed to onRefused.
  async function getSet(): Promise<boolean> {
    const onRefused = (why: string) => {
      problem.value = why;
    };
    const found = await getInfo(`${part}/getSet`, {}, { onRefused, isQuiet: true });
    if (!found) return false;
    printset.value = printsetOf(kind, found.info.cfg);
    pictures.value = found.info.imgInfo;
    return true;
  }

  /** What receipts say of the store: its own words, or the company's. */
  const takeStore = ({ merchantInfo }: SysCfg) => void Object.assign(company.store, merchantInfo);

  async function getSysCfgInfo(): Promise<boolean> {
    const sysCfg = await getSysCfg();
    if (!sysCfg) return false;
    // A kind with no entry in m_remote_tpl keeps the template held so far.
    Object.assign(company, {
      isCanSalesman: isNotOff(sysCfg.isCanSalesman),
      isCanBatch: isOn(sysCfg.enable_batch),
      isCanSerial: isOn(sysCfg.enable_serial),
      isCanQuality: isOn(sysCfg.enable_quality),
      isCanPurchasePrint: isOn(sysCfg.isCanPurchasePrint),
      isPf: isOn(sysCfg.is_pf),
      isBeside: isOn(sysCfg[besideSwitch[kind]]),
      template: (sysCfg.m_remote_tpl as Partial<Record<string, object>>)?.[kind] ?? company.template,
    });
    takeStore(sysCfg);
    return true;
  }

  async function load() {
    state.value = "loading";
    problem.value = "";
    // Both run side by side, and one false is enough for "failed".
    const found = await Promise.all([getSet(), getSysCfgInfo()]);
    state.value = found.every(Boolean) ? "ready" : "failed";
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
    // Puts a copy of the saved field in place of the row with the same id; where no row matches,
    // the rows keep their contents.
    if (isSaved) printset.value = printset.value.map((one) => (one.fieldid === fieldId ? { ...field } : one));
    return isSaved;
  }

  /** Thumbs are faster than replies: each change begins with what the one before has left. */
  const inTurn = createTurns();
  const change = (id: string, what: (now: ReceiptField) => Partial<ReceiptField>) =>
    inTurn(() => {
      // Read when the turn comes, not when the tap happens. Two quick taps on a shown row send 2,
      // then 1; if the first is refused, the row still has 1 and the second sends 2. The id must
      // have a row in printset.
      const now = fieldOf(id)!;
      return upSet({ ...now, ...what(now) });
    });
  const rename = (id: string, text: string) => change(id, () => ({ text }));

  async function choose(id: "width" | "wordSize", labels: readonly string[], values: readonly string[]) {
    const chosen = await _act(labels, values);
    // Closing the menu without a choice saves nothing.
    if (chosen) await rename(id, chosen.value);
  }

  /** Shown becomes hidden; whatever else it was, shown. */
  const flipped = ({ ifshow }: ReceiptField) => ({ ifshow: ifshow === 1 ? 2 : 1 });

  return {
    kind,
    state,
    problem,
    printset,
    pictures,
    company,
    fieldOf,
    rename,
    load,
    toggle: ({ fieldid }: ReceiptField) => change(fieldid, flipped),
    choosePaper: () =>
      choose(
        "width",
        paperWidths.map((width) => `${width}mm`),
        paperWidths,
      ),
    chooseSize: () => choose("wordSize", [STANDARD_SIZE, LARGER_SIZE], [STANDARD_SIZE, LARGER_SIZE]),
    // Pictures are saved through upSet like a row, under the fixed id "img", and wait in the same
    // queue as the other changes.
    savePictures: (text: string) => inTurn(() => upSet({ fieldid: "img", fieldname: "img", text, ifshow: 1 })),
    async saveStore(field: StoreField, val: string): Promise<boolean> {
      const isSaved = await save("/prints/updateMerchant", { field, val });
      if (!isSaved) return false;
      company.store[field] = val;
      // Settings that come back override the word just set; if none come, the empty object leaves
      // it standing.
      takeStore((await getSysCfg()) ?? {});
      return true;
    },
    // The switch is read when its turn comes, so the caller sets company.isPf first; after two
    // quick flips both requests may carry the last state.
    savePf: () => inTurn(() => save("/prints/updatePf", { isPf: company.isPf ? 1 : 0 })),
    saveBeside: () => inTurn(() => save("/prints/updateHx", { module: kind, val: company.isBeside ? 1 : 0 })),
    async chooseTemplate(id: string, name: string): Promise<boolean> {
      const isSaved = await save("/prints_new/setRemoteTpl", { tplId: id, tplName: name, module: kind });
      // Changed only after the save, so a refused choice leaves the former template on show.
      if (isSaved) company.template = { id, name };
      return isSaved;
    },
    // Restores the receipt rows and reads them back through getSet along with the pictures; store
    // words, switches and template are not reloaded here.
    async reset() {
      if (!(await _cfm("确定还原成默认模板吗?"))) return;
      const { ok, message } = await postByToken(`${part}/resetSet`);
      if (!ok) return _err(message);
      _suc("还原成功");
      if (!(await getSet())) state.value = "failed"; // what stands there is no longer so
    },
  };
}
export type PrintSet = ReturnType<typeof usePrintSet>;
