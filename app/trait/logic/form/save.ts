import { billFacts, type BillKind } from "@contract/bills";
import { billScreen } from "@/config/billScreens";
import { cfgUiFeedback } from "@/config/feedback";
import { onceHere } from "@/platform/screens";
import { mayDo } from "../../auth";
import { endDraft } from "../../drafts";
import { _alert, _cfm, _err, _errRoot, _suc } from "../../feedback";
import { firstFault, refuse, type Rules } from "../../formSubmit";
import { handOver, leaveWord, tellBelow } from "../../handBacks";
import { askIsStored, tellIsStored } from "../../lostSaves";
import { jump } from "../../navigation";
import { postByToken, type Params } from "../../request";
import type { BillOnScreen } from "./head";

/** Part of a refusal: money bills have settled this one. */
const LINKED = "relButCan";

/** Where a line of a small phone may end, so that a long amount goes to the next one whole. */
const MAY_BREAK = "\u200b";

/** Asks before money bills are deleted with the one that they settled. The refusal names each on a line of its own. */
export function cfmLinked(refusal: string, wording: (titles: string) => string) {
  const bills = refusal.replace("此单据已关联", "").replace(LINKED, "").trim().split("\n");
  const kinds = [...new Set(bills.map((bill) => bill.split("【")[0]!))];
  const titles = kinds.join("、");
  // The question tells a single kind itself: so each bill fits on one line of a small phone.
  const named = kinds.length > 1 ? bills : bills.map((bill) => bill.slice(titles.length));
  return _cfm(`此单据已关联${titles}，${wording(titles)}吗？\n${named.join("\n").replaceAll("】", `】${MAY_BREAK}`)}`);
}
export const isLinked = (message: string) => message.includes(LINKED);

/** With the refusal that the user has agreed to: the server asks again when other bills would go by now. */
export const agreement = (agreed: string) => ({ forceAud: agreed ? 1 : 0, agreed });

interface RefusedSerials {
  /** From 1. */
  lineNumber: number;
  serialCodes: string[];
}

/** Which line and codes a refusal of serial numbers names. */
export function extractInfo(message: string): RefusedSerials | undefined {
  const found = /第(\d+)行串码【([^】]+)】/.exec(message);
  return found ? { lineNumber: Number(found[1]), serialCodes: found[2]!.split(",") } : undefined;
}
const isSerialRefusal = (message: string) => message.includes("串码") && message.includes("状态不正确");

export interface SubOptions {
  rules?: Rules;
  /** Title on the saved-bill screen. */
  title: string;
  showTotal?: 0 | 1;
  showTool?: 0 | 1;
  /** Further words for the saved-bill screen. */
  more?: Params;
  /** Finds the line whose serial numbers were refused, and tells how to open it. */
  toEditSerial?: (lineNumber: number) => (() => void) | undefined;
  /** Loads the list of the bills that it settles anew, also when nobody has heard whether it was saved. */
  settled?: "saleRefresh" | "purchaseRefresh";
  /** In place of the saved-bill screen. */
  callback?: () => void;
  /** The server has answered, and did not save it. */
  onRefused?: () => void;
}

/** A new bill that was opened while the network was away gets its number now. */
async function numbered(bill: BillOnScreen, form: Params): Promise<Params> {
  if (form.number || Number(form.id) || bill.formData.new_token !== undefined) return form;
  await bill.takeNumber();
  const { number, new_token } = bill.formData;
  return { ...form, number, new_token };
}

/** Posts a bill and follows it to the saved-bill screen; true when it was saved. */
export async function subCommon(bill: BillOnScreen, given: Params, options: SubOptions, agreed = ""): Promise<boolean> {
  const { serverModule, pkg } = billFacts(bill.kind);
  const { rules = {}, title, showTotal = 1, showTool = 0, more, settled, callback, toEditSerial, onRefused } = options;
  const form = await numbered(bill, given);
  const fault = firstFault(form, rules);
  if (fault) {
    refuse(fault);
    return false;
  }
  const { ok, message, reply, isLost } = await postByToken(`/${serverModule}/save`, {
    ...form,
    ...agreement(agreed),
  });
  if (ok || isLost) {
    const order = bill.source.made?.order;
    if (order) leaveWord(`${order}Refresh`, 1); // less of it is open now
    if (settled) leaveWord(settled, 1);
    tellBelow(bill.screen, `${bill.kind}Refresh`, 1);
  }
  if (ok) {
    _suc(message);
    bill.isSaved = true;
    endDraft(bill.screen);
    if (callback) callback();
    else {
      onceHere(
        cfgUiFeedback.toastTime,
        () =>
          jump("rt", "/pagesCfg/common/suc", {
            number: form.number,
            totalPrice: form.actual ?? form.total,
            module: bill.kind,
            title,
            showTotal,
            showTool,
            isEdit: Number(form.id) ? 1 : 0,
            pages: pkg,
            ...more,
          }),
        bill.screen,
      );
    }
    return true;
  }
  if (isLinked(message)) {
    const sure = await cfmLinked(message, (linked) => `确定先删除${linked}`);
    return sure && subCommon(bill, form, options, message);
  }
  if (reply?.code === "savedBefore") await openSaved(bill.kind, form);
  else if (isSerialRefusal(message)) await handleSerials(message, toEditSerial);
  else {
    _err(message);
    if (reply) onRefused?.();
  }
  return false;
}

/** The reply to an earlier save was lost, and the form has been changed since. */
async function openSaved(kind: BillKind, { id, number }: Params) {
  const question = "上次的内容已保存成功，后来的修改还没有保存。打开已保存的单据吗？";
  if (await _cfm(question, { confirmText: "打开" })) jump("rt", billScreen(kind), Number(id) ? { id } : { number });
}

async function handleSerials(message: string, toEditSerial: SubOptions["toEditSerial"]) {
  const refused = extractInfo(message);
  const open = refused && toEditSerial?.(refused.lineNumber);
  if (!open) {
    await _alert(message);
  } else if (await _cfm(`${message}\r\n点确定去处理`)) {
    handOver("serialStatusFail", refused.serialCodes);
    open();
  }
}

/** What loads a bill anew drops what was changed and not saved: then the question says so. */
export const cfmState = (bill: BillOnScreen, question: string) =>
  _cfm(bill.isChanged() ? `未保存的修改会丢失，${question}` : question);

/**
 * Approves, stops … a stored bill, which loads anew afterwards: it takes no changes meanwhile, for they would be lost
 * without a word. Gives why it was refused.
 */
export async function changeState(bill: BillOnScreen, verb: string, params: Params, done: string) {
  bill.state = "loading";
  const { ok, message, reply, isLost } = await postByToken(`/${billFacts(bill.kind).serverModule}/${verb}`, params);
  if (ok || isLost || reply?.code === "doneBefore") tellBelow(bill.screen, `${bill.kind}Refresh`, 1);
  if (ok) _suc(done);
  else if (reply?.code === "doneBefore") _err(message); // on another phone, or by a tap whose reply was lost
  else {
    bill.state = "ready";
    return message;
  }
  await bill.init();
  return undefined;
}

async function audit(bill: BillOnScreen, direction: "z" | "f", agreed = ""): Promise<void> {
  const { id, version } = bill.formData;
  const params = { idStr: id, version, direction, ...agreement(agreed) };
  const message = await changeState(bill, "auditing", params, direction === "z" ? "审核成功" : "反审核成功");
  if (message === undefined) return;
  if (isLinked(message)) {
    if (await cfmLinked(message, (linked) => `确定先删除${linked}`)) await audit(bill, direction, message);
  } else _err(message);
}

/**
 * The reply to his own save was lost: he sees what is stored before he approves it, and hears of no others. Gives whether
 * the approval has to wait, as it does while the server cannot be asked.
 */
async function showLostSave(bill: BillOnScreen): Promise<boolean> {
  const { own, again } = bill.ownSave;
  const isStored = own.isUnanswered ? await askIsStored(own) : false;
  if (!isStored) return isStored === undefined;
  await tellIsStored();
  again();
  await bill.init();
  return true;
}

async function auditCommon(bill: BillOnScreen, direction: "z" | "f", question: string) {
  // What is being saved is not yet seen as stored, and its save leads on: a tap does nothing, as a second one on 保存.
  if (bill.ownSave.saving.value || bill.isSaved) return;
  if (!mayDo(bill.kind, "auditing")) _errRoot();
  else if ((await cfmState(bill, question)) && !(await showLostSave(bill))) await audit(bill, direction);
}
export const exaCommon = (bill: BillOnScreen) => auditCommon(bill, "z", "确定进行审核操作吗?");
export const reverseExaCommon = (bill: BillOnScreen) => auditCommon(bill, "f", "确定进行反审核操作吗?");

export async function saveExaCommon(bill: BillOnScreen, save: (method: "exa") => void) {
  if (!mayDo(bill.kind, "exa")) _errRoot();
  else if (await _cfm("确定进行保存审核操作吗?")) save("exa");
}
