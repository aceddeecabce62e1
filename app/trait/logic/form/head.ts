import { billFacts, type BillKind } from "@contract/bills";
import type { BillHead as LoadedHeader } from "@contract/replies/loadedBills";
import type { FirstChoice } from "@contract/replies/records";
import { markRaw, onBeforeMount, reactive, ref, watch } from "vue";
import { cfgUiFeedback } from "@/config/feedback";
import { onShow, onUnload, onWake, stack, useQuery, useScreen } from "@/platform/screens";
import type { Waiting } from "../../asked";
import { getDateTime, type DateFormatCode } from "../../dateTime";
import { interruptedParts, isDraftChanged, keepPart, resumeDraft, resumeStored } from "../../drafts";
import { _alert, _err } from "../../feedback";
import { useSave } from "../../formSubmit";
import { takeBack, type PickedRecord } from "../../handBacks";
import { settleLostSave } from "../../lostSaves";
import { holdSaves } from "../../openQuestions";
import { getEditInfo } from "../../request";
import { getLoginUser, getNumber, getUpMoreInfo, isCanLy, type Named } from "../global";
import { isStored, loadCall, readSource, type BillSource, type LoadedBill } from "./source";

type Value = string | number;

export interface HeadOptions<Kind extends BillKind> {
  /** A saved bill, or the one to make a new one from, has come; its lines and the fields of its kind are taken here. */
  onLoaded?: (reply: LoadedBill<Kind>) => void;
  /** A new bill starts: what is asked for here fills only what is still empty when it comes. */
  onNew?: () => void;
  /** Other screens may have handed something back; the bill is there, and on top. */
  onHandBack?: () => void;
  /** What a sale starts as that is made from a bill without a sale type. */
  firstSaleType?: () => Promise<"xs" | "ls">;
  /** Its save changes what a new bill is held against: what is still owed for the one that it settles. */
  changesItsSource?: boolean;
}

/** The parts of a draft that know nothing of goods and money. */
const headParts = new Set(["form", "names", "pictures", "begun", "save", "salesman", "delivery", "customerDue"]);

/** What every bill has, those without goods too: number, date, maker, remark, pictures, and how it is loaded. */
export function useBillHead<Kind extends BillKind>(kind: Kind, own: HeadOptions<Kind> = {}) {
  const { numberPrefix, title, titleLy } = billFacts(kind);
  const source = readSource(kind, useQuery());
  const opened: { kind: BillKind; source: BillSource } = { kind, source };
  /** As text, what others had left of the bill that this one takes goods from when it was loaded; `useBill` writes it. */
  const basis = keepPart("basis", ref(""));
  const titleMain = source.made?.title ?? ((isCanLy() && titleLy) || title);
  const screen = useScreen();
  const ownSave = useSave(cfgUiFeedback.backLostContent);
  const bill = reactive({
    ...opened,
    basis,
    /** Delayed steps of this bill end with its screen. */
    screen: markRaw(screen),
    titleMain,
    title: source.made?.title ?? `${isStored(source) ? "编辑" : "新增"}${titleMain}`,
    formData: {
      id: source.made ? "" : source.id,
      number: "",
      time: "",
      user: "",
      data: "",
    } as Record<string, Value>,
    /** Names of the records whose ids stand in `formData`. */
    formDataDis: { user: "" } as Record<string, string>,
    /** Only a bill that is there is changed and saved. */
    state: "loading" as Waiting,
    /** Why it did not come, where the server has said so. */
    fault: "",
    isExa: false,
    isEdit: false,
    isSaved: false,
    /** Something was changed that only a save keeps. */
    isChanged: () => isDraftChanged(screen),
    /** By which its form saves it. */
    ownSave: markRaw(ownSave),
    /** Its save has begun, and takes what is on it then. */
    isSaving: () => ownSave.saving.value,
    isLeft: false,
    moreShow: true,
    pictures: { thumbs: [] as string[], bigs: [] as string[] },
    ...getUpMoreInfo(),
    init,
    takeNumber,
    dateToday,
    setDate,
    set,
    preset,
    presetOnly,
    takePicked,
  });
  keepPart("form", bill.formData);
  keepPart("names", bill.formDataDis);
  keepPart("pictures", bill, { fields: ["pictures"] });
  // Saved again after a reload, it is known to the server.
  keepPart("save", ownSave.own);
  /** The dates that the phone has given a new bill, by their fields. */
  const begun: Record<string, string> = keepPart("begun", {});
  let loads = 0;
  onUnload(() => {
    bill.isLeft = true;
  });

  function set(field: string, named: Named | null | undefined) {
    if (!named) return;
    bill.formData[field] = named.id;
    bill.formDataDis[field] = named.name;
  }
  /** Defaults arrive late; what the user has chosen meanwhile stays. */
  function preset(field: string, named: Named | null | undefined) {
    if (!bill.formData[field]) set(field, named);
  }
  /** A new bill takes the record that is the only one of its kind. */
  function presetOnly(field: string, asked: Promise<FirstChoice | undefined>) {
    const taken = asked.then((found) => {
      if (found?.info.id) preset(field, found.info);
    });
    holdSaves(taken, screen);
  }
  /** Puts a record that was picked on another screen into the bill. */
  function takePicked(field: PickedRecord | "towarehouse") {
    const picked = takeBack(`${field}ChooseRet`);
    set(field, picked);
    return picked;
  }

  async function takeNumber() {
    const next = await getNumber(numberPrefix);
    if (!next || bill.formData.new_token !== undefined) return;
    bill.formData.number ||= next.number;
    bill.formData.new_token = next.newToken;
  }
  function dateToday(field: string, code: DateFormatCode) {
    begun[field] = getDateTime(code);
    bill.formData[field] = begun[field];
  }
  /** A person has dated it, perhaps as the phone had: then it stays so. */
  function setDate(field: string, date: string) {
    delete begun[field];
    bill.formData[field] = date;
  }
  function startNew() {
    dateToday("time", "nyrsfm");
    holdSaves(takeNumber(), screen);
  }

  /** It was taken up again while its date had to stay. */
  let isDateDue = false;
  /**
   * A new bill that is taken up again is one of this moment, unless a person has dated it. One that may be stored stays
   * as it was sent: only so the server knows it again.
   */
  function redate() {
    isDateDue = bill.isSaving() || bill.isSaved || ownSave.own.isUnanswered;
    if (isDateDue) return;
    const now = getDateTime("nyrsfm");
    for (const [field, given] of Object.entries(begun)) {
      if (bill.formData[field] !== given) continue;
      // Some dates are only a day.
      begun[field] = now.slice(0, given.length);
      bill.formData[field] = begun[field];
    }
  }
  onWake(redate);
  watch(ownSave.saving, (isRunning) => {
    if (!isRunning && isDateDue) redate();
  });

  function takeHeader(header: LoadedHeader) {
    const { formData } = bill;
    if (source.made) startNew();
    else {
      formData.id ||= header.id;
      formData.number = header.number ?? "";
      formData.time = header.time ?? "";
      formData.version = header.version ?? "";
    }
    set("user", header.userinfo);
    formData.data = header.data;
    const { filesThumbArr, filesBigArr, file, fileThumb } = header;
    bill.pictures = bill.imgUpMult
      ? { thumbs: filesThumbArr, bigs: filesBigArr }
      : { thumbs: file ? [fileThumb || file] : [], bigs: file ? [file] : [] };
    bill.moreShow = bill.moreShow || !!formData.data || bill.pictures.thumbs.length > 0;
    bill.isExa = header.type.nod === 1;
    bill.isEdit = !source.made;
  }

  /** Goes on with what was begun before a reload, as far as it still fits the bill that has been loaded now. */
  function resume() {
    const begunParts = interruptedParts(screen);
    if (!begunParts) return resumeDraft(screen);

    // Somebody else has saved this bill meanwhile: changes to the one before could not be saved any more.
    const begunForm = begunParts.form as typeof bill.formData | undefined;
    if (begunForm?.version !== bill.formData.version) {
      void _alert("此单据已有新的修改，现显示最新内容；未保存的内容请重新录入");
      return resumeDraft(screen, () => false);
    }

    // Somebody else has delivered from the same order meanwhile, or is about to: goods and money are what is left now.
    const begunBasis = begunParts.basis as typeof basis | undefined;
    if (begunBasis && begunBasis.value !== basis.value) {
      _err("原单据已有变动，商品和金额已更新");
      return resumeDraft(screen, (name) => headParts.has(name));
    }

    return isStored(source) ? resumeStored(screen) : resumeDraft(screen);
  }

  /** The reply to the latest question counts; undefined for an earlier one, and when there is none. */
  async function load() {
    const turn = ++loads;
    Object.assign(bill, { state: "loading", fault: "" });
    const { path, params } = loadCall(kind, source, String(bill.formData.id));
    if (source.made?.asksSaleType) params.saleType = await own.firstSaleType?.();
    const reply = await getEditInfo(path, params, (why) => {
      bill.fault = why;
    });
    if (turn !== loads || bill.isLeft) return undefined;
    if (!reply) bill.state = "failed";
    return reply;
  }

  /** Its save changes what it is loaded from: the stored bill itself, or what is left of the order that it delivers. */
  const changesItsSource = isStored(source) || !!source.made?.saved || !!own.changesItsSource;

  /** Loads the bill, also anew, or starts an empty one. */
  async function init() {
    if (bill.isLeft) return;

    // Saved before a reload, and the reply was lost: the server is asked whether it has stored the bill.
    const askingForLostSave = settleLostSave(screen, changesItsSource);
    let isLostSaveSettled = false;
    if (askingForLostSave) {
      bill.state = "loading";
      isLostSaveSettled = await askingForLostSave;
      if (bill.isLeft) return;
      // Without an answer such a bill is not loaded: if the server has stored it, the user's own save would look like
      // somebody else's, and cost him what he has entered.
      if (!isLostSaveSettled && changesItsSource) {
        bill.state = "failed";
        return;
      }
    }

    if (source.made || isStored(source)) {
      const reply = await load();
      if (!reply) return;
      takeHeader(reply.info.class);
      own.onLoaded?.(reply.info);
    } else {
      startNew();
      const user = getLoginUser();
      if (user) preset("user", { id: user.userId, name: user.userName });
      own.onNew?.();
    }

    const resuming = resume();
    if (resuming) {
      await resuming;
      // What was put back with the form says that its save is unanswered: the server has answered since.
      if (isLostSaveSettled) ownSave.own.isUnanswered = false;
      redate();
    }
    bill.state = "ready";
    takeHandBacks();
  }

  /** What was picked for this bill waits until the bill is there, else its load would write over it. */
  function takeHandBacks() {
    if (bill.state !== "ready" || stack.top() !== screen) return;
    takePicked("user");
    own.onHandBack?.();
  }
  onShow(takeHandBacks);
  // The screen has set itself up by then, and is not drawn yet.
  onBeforeMount(() => void init());
  return bill;
}

export type LoadedHead = ReturnType<typeof useBillHead>;

/** What the parts of a bill's screen read, whatever else it holds. */
export type BillOnScreen = Pick<
  LoadedHead,
  | "kind"
  | "screen"
  | "source"
  | "state"
  | "fault"
  | "title"
  | "titleMain"
  | "formData"
  | "formDataDis"
  | "isExa"
  | "isEdit"
  | "isSaved"
  | "isChanged"
  | "ownSave"
  | "moreShow"
  | "pictures"
  | "isCanUpMoreImg"
  | "imgUpMult"
  | "imgUpLimit"
  | "init"
  | "takeNumber"
  | "setDate"
>;
