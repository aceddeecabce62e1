import type { BillAction } from "@contract/billRights";
import { proxyRefs, type ShallowUnwrapRef } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import { mayDo } from "@/trait/auth";
import { _err, _errRoot } from "@/trait/feedback";
import type { FieldsCfg } from "@/trait/fieldsCfg";
import { refuse } from "@/trait/formSubmit";
import { isStored, subCommon, type BillOnScreen, type LoadedHead, type SubOptions } from "@/trait/logic/form";
import { askBeforeBack } from "@/trait/navigation";
import type { Params } from "@/trait/request";

/** "direct" the first save, "btn" a further one, "exa" save and approve. */
type SaveMethod = "direct" | "btn" | "exa";

const actions = { direct: "add", btn: "edit", exa: "exa" } as const;

interface HeadFormOptions {
  fields: FieldsCfg;
  /** Something was entered that leaving would lose. */
  isEntered: () => boolean;
  /**
   * A save may wait for answers that change the bill. What a person has entered or agreed must be stored as he saw it
   * when he tapped: that is told here, in one text, and a change of it stops the save once. What follows by itself may
   * grow without a second tap: goods that were scanned just before, and payments, deductions and deposits that nobody
   * has entered.
   */
  agreed?: () => string | undefined;
  /** What the kind adds to the bill as it is posted, or what is wrong with it; "" once the user has been told. */
  record: () => Params | string | Promise<Params | string>;
  saved?: () => Partial<SubOptions>;
}

/** The working parts of `useHeadForm`, for forms that add their own. */
export function headFormParts(bill: LoadedHead, { fields, isEntered, agreed, record, saved }: HeadFormOptions) {
  const { kind, source } = bill;
  const { saving, once, own: sent } = bill.ownSave;

  async function post(method: SaveMethod, save_key: string, seen: string | undefined): Promise<boolean> {
    if (bill.isLeft) return false; // while it waited for answers
    if (agreed?.() !== seen) {
      _err("金额有变动，请核对后再保存");
      return false;
    }
    const own = bill.formData.user ? await record() : "请选择制单人";
    if (typeof own === "string") {
      if (own) refuse(own);
      return false;
    }
    const { made, id } = source;
    const form: Params = {
      ...bill.formData,
      method,
      [bill.isCanUpMoreImg ? "files" : "file"]: bill.pictures.bigs.join(","),
      ...(made?.saved && { [made.saved]: id }),
      ...own,
    };
    const options: SubOptions = {
      rules: { number: "请输入单号", time: "请选择单据日期" },
      title: bill.titleMain,
      ...saved?.(),
    };
    return subCommon(bill, { save_key, ...form }, options);
  }
  async function save(method: SaveMethod) {
    if (!mayDo(kind, actions[method])) return _errRoot();
    if (bill.state !== "ready") return _err("请等待数据加载完毕");
    const seen = agreed?.();
    await once((save_key) => post(method, save_key, seen));
  }

  const isUnsaved = () => isEntered() && !bill.formData.id && !bill.isSaved;
  askBeforeBack(
    () => !saving.value && isUnsaved(),
    () => (sent.isUnanswered ? cfgUiFeedback.backLostContent : undefined),
  );

  return {
    bill,
    fields,
    saving,
    /** Known before the bill has arrived. */
    isStored: isStored(source),
    may: (action: BillAction) => mayDo(kind, action),
    save,
  };
}
export type HeadForm = ShallowUnwrapRef<ReturnType<typeof headFormParts>>;

/** What the buttons of a bill work on. */
export type SavedForm = Pick<HeadForm, "isStored" | "may" | "saving" | "save"> & { bill: BillOnScreen };

/** What the screens of all bills do alike, those without goods too: rights, pictures, the save, and the way out. */
export const useHeadForm = (bill: LoadedHead, options: HeadFormOptions): HeadForm =>
  proxyRefs(headFormParts(bill, options));
