import { shallowReactive } from "vue";
import { cfgUiFeedback } from "@/config/feedback";

interface Toast {
  /** The same words told twice are two messages. */
  id: number;
  icon: "success" | "none";
  title: string;
}
export interface Question {
  title: string;
  content: string;
  confirmText: string;
  /** "" for a message with one button. */
  cancelText: string;
  answer: (yes: boolean) => void;
}
export interface ActionSheet {
  labels: readonly string[];
  choose: (index: number | undefined) => void;
}

export interface Preview {
  pictures: readonly string[];
  /** The one shown first. */
  start: number;
}

/** What stands over all screens now; drawn by FeedbackHost. */
export const feedback = shallowReactive({
  toast: undefined as Toast | undefined,
  loading: undefined as string | undefined,
  question: undefined as Question | undefined,
  sheet: undefined as ActionSheet | undefined,
  preview: undefined as Preview | undefined,
  /** Takes the code that the camera finds, or nothing. */
  scan: undefined as ((code?: string) => void) | undefined,
});

let toastTimer: ReturnType<typeof setTimeout> | undefined;
let lastToast = 0;

export function _toast(icon: Toast["icon"], title: string, duration: number = cfgUiFeedback.toastTime) {
  clearTimeout(toastTimer);
  feedback.toast = { id: ++lastToast, icon, title };
  toastTimer = setTimeout(() => {
    feedback.toast = undefined;
  }, duration);
}

/** An empty message is no message: a transport failure has already been told. */
function tell(icon: Toast["icon"], title: string, duration?: number) {
  _hideLoading();
  if (title) _toast(icon, title, duration);
}
export const _suc = (title: string, duration?: number) => tell("success", title, duration);
export const _err = (title: string, duration?: number) => tell("none", title, duration);

export const _loading = (title: string) => {
  feedback.loading = title;
};
export const _hideLoading = () => {
  feedback.loading = undefined;
};

export const _errRoot = () => _err(cfgUiFeedback.errRootTips);
export const _errSnAlready = () => _err(cfgUiFeedback.errSnAlreadyTips);
export const _errSnCfg = () => _err(cfgUiFeedback.errSnCfgTips);
export const _errWareChoose = () => _err(cfgUiFeedback.errWareChooseTips);
export const _errBatchChoose = () => _err(cfgUiFeedback.errBatchChooseTips);
export const _errSnChoose = () => _err(cfgUiFeedback.errSnChooseTips);

function ask(question: Omit<Question, "answer">): Promise<boolean> {
  feedback.question?.answer(false);
  return new Promise((done) => {
    feedback.question = {
      ...question,
      answer: (yes) => {
        feedback.question = undefined;
        done(yes);
      },
    };
  });
}

interface QuestionTexts {
  title?: string;
  confirmText?: string;
  cancelText?: string;
}

/** true when confirmed; Back counts as 取消. */
export const _cfm = (content: string, texts: QuestionTexts = {}) =>
  ask({ title: cfgUiFeedback.modalTitleDefault, confirmText: "确定", cancelText: "取消", ...texts, content });

export const _alert = (content: string, title: string = cfgUiFeedback.modalTitleDefault) =>
  ask({ title, content, confirmText: "确定", cancelText: "" });

/** The index of the chosen label, or undefined when the sheet was closed. */
export function _actionSheet(labels: readonly string[]): Promise<number | undefined> {
  feedback.sheet?.choose(undefined);
  return new Promise((done) => {
    feedback.sheet = {
      labels,
      choose: (index) => {
        feedback.sheet = undefined;
        done(index);
      },
    };
  });
}

export async function _act<T>(labels: readonly string[], values: readonly T[]) {
  const index = await _actionSheet(labels);
  return index === undefined ? undefined : { label: labels[index]!, value: values[index]! };
}

/** Shows pictures in full size, to page through; Back or a tap closes them. */
export const previewPictures = (pictures: readonly string[], start = 0) => {
  feedback.preview = { pictures, start };
};
export const closePreview = () => {
  feedback.preview = undefined;
};

/** Back closes what stands over the screens before it leaves one. */
export function closeFeedback(): boolean {
  if (feedback.question) feedback.question.answer(false);
  else if (feedback.sheet) feedback.sheet.choose(undefined);
  else if (feedback.preview) closePreview();
  else if (feedback.scan) feedback.scan();
  else return false;
  return true;
}
